#pragma once

#include "model/phases/PhaseData.h"
#include "model/phases/PlaceOfStep.h"
#include "project/views/VisualizationDataManager.h"

#include <QByteArray>

// A snapshot of a view: its document with a description and the step that it showed. It stays XML until it is
// opened, so it holds no results, and nothing in it is lost that this program does not understand.
class TStoredView
{
public:
    // Takes step and phase from the document's project. A temporary view (for a report) never reaches the
    // file.
    TStoredView(const TVisualizationDataBase& Document, const QString& Description, bool Temporary);
    // This view of the document for the next version of the project. What the document was read with, and
    // this version lacks, stays as it was stored: the next one may have it again.
    TStoredView ForNextVersion(const TVisualizationDataBase& Document) const;
    // Xml is a "StoredView" element. What is missing or malformed reads as 0, empty or TViewKind::None.
    static TStoredView LoadFromXML(const QByteArray& Xml);
    const QByteArray& Xml() const { return FXml; }

    const QString& Description() const { return FDescription; }
    const TPlaceOfStep& PlaceOfStep() const { return FPlace; }
    // The same step and phase in the present calculation. The step is -1 if it is gone, and in previews.
    TStep StepIn(const TPhaseDataList& Phases) const;
    bool Temporary() const { return FTemporary; }
    TViewKind Kind() const { return FKind; }

    TViewIcon IconID() const { return TVisualizationDataManager::GetIconID(FKind, true); }
    QString TypeDescription() const { return TVisualizationDataManager::GetDescription(FKind); }
    // "Step 7 (phase 2)", with the present number of the step if it is still there.
    QString StepPhaseDescription(const TPhaseDataList& Phases) const;

    // A new document, not yet initialized. Null when the kind is not registered or the document fails to
    // load.
    std::unique_ptr<TVisualizationDataBase> CreateDocument(TOutputProjectManager& ProjectManager) const;
    // Whether it has all that the user has typed or drawn for the document's view alone.
    bool HasOwnWorkOf(const TVisualizationDataBase& Document) const;

private:
    TStoredView() = default;

    QString FDescription;
    int FStep = 0;
    int FPhase = 0;
    TPlaceOfStep FPlace;
    bool FTemporary = false;
    TViewKind FKind = TViewKind::None;
    QByteArray FXml;
};
