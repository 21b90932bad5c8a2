#pragma once

#include "catalogue/ReportCatalogue.h"
#include "widgets/Commands.h"

class TOutputProjectManager;
class TViewFactory;

// The "Project" menu of a view: tables and information about the whole project. The windows that it opens
// belong to the view, except the tables of structures, which are views of their own.
class TProjectTables
{
public:
    TProjectTables(QWidget& OwnerForm, TOutputProjectManager& ProjectManager, TViewFactory& ViewFactory);

    // A window calls one of these, once. They append the items that suit its kind and the project.
    void FillModelMenus(QMenu& ParentMenu);
    void FillStructureMenus(QMenu& ParentMenu);
    void FillCrossSectionMenus(QMenu& ParentMenu);
    void FillCSStructureMenus(QMenu& ParentMenu);
    // Enables the items by the structures of the loaded phase. Also runs before the menu opens.
    void Update() { FCommands.Update(); }

    // Each opens the results table of all such structures, or warns that there are none.
    void ShowDrains();
    void ShowWells();
    void ShowFixedAnchors(); // 2D only
    void ShowNodeToNodeAnchors();
    void ShowSpringForces();

private:
    // The item is enabled while the model has a structure of one of the types, if any are given.
    void AddItem(QMenu& Menu, const char* Name, const QString& Text, const char* Icon,
                 void (*Show)(TOutputProjectManager&, QWidget*), TStructureTypeSet Needs = {});
    void AddInputNodes(QMenu& Menu);
    void AddInterfaceThickness(QMenu& Menu);
    void AddMaterialsAndGeneralInformation(QMenu& Menu);
    void AddCalculationItems(QMenu& Menu, bool WithPhases);
    void AddActiveStructures(QMenu& Menu);
    bool HasAny(const TStructureTypeSet& Types) const;
    bool HasResults() const;
    bool IsMeshOnly() const;
    void ShowStructures(TFixedReportInformation Table, const TStructureTypeSet& Types,
                        const QString& Caption);

    QWidget& FOwnerForm;
    TOutputProjectManager& FProjectManager;
    TViewFactory& FViewFactory;
    TCommands FCommands;
};
