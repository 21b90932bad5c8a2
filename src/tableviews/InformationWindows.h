#pragma once

class QWidget;
class TOutputProjectManager;

// Each function opens a modeless window with information about the project, as it is at this moment. The
// window closes with Owner and with the project.

// --- Tables
void ShowInputNodes(TOutputProjectManager& Project, QWidget* Owner);
void ShowNodeFixities(TOutputProjectManager& Project, QWidget* Owner);
void ShowClusterVolumes(TOutputProjectManager& Project, QWidget* Owner);
void ShowPhaseResults(TOutputProjectManager& Project, QWidget* Owner);
void ShowStepResults(TOutputProjectManager& Project, QWidget* Owner);
void ShowStepInfo(TOutputProjectManager& Project, QWidget* Owner);

// --- Tables that show a warning instead when they have no rows
void ShowLoadInformation(TOutputProjectManager& Project, QWidget* Owner);
void ShowWaterLoads(TOutputProjectManager& Project, QWidget* Owner);
void ShowPrescribedDisplacements(TOutputProjectManager& Project, QWidget* Owner);
void ShowActiveStructures(TOutputProjectManager& Project, QWidget* Owner);

// --- Trees
void ShowGeneralInformation(TOutputProjectManager& Project, QWidget* Owner);
void ShowCalculationInformation(TOutputProjectManager& Project, QWidget* Owner);
void ShowVolumeInformation(TOutputProjectManager& Project, QWidget* Owner);
void ShowConnectionsInformation(TOutputProjectManager& Project, QWidget* Owner);

// --- Material sets
enum class TMaterialWindowKind { OneSet, SideBySide };
void ShowMaterialInformation(TOutputProjectManager& Project, TMaterialWindowKind Kind, QWidget* Owner);
// Call it before material properties are listed: which there are depends on the project, and another may have
// been loaded since.
void PrepareMaterialClient(const TOutputProjectManager& Project);
