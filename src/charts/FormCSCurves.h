/*
 * Ties a chart window to a document that can refuse: an empty refusal text is what lets the form
 * be shown.
 */
#pragma once

#include "charts/ChartWindow.h"
#include "charts/documents/VisualizationDataCSCurves.h"

// The window of curves over a distance.
class TFormCSCurves final : public TChartWindow
{
    Q_OBJECT
public:
    TFormCSCurves(TViewHost& Host, std::unique_ptr<TVisualizationDataCSCurves> Document);

    template <typename TDocument>
    static std::unique_ptr<TDocument> CreateDocument(TOutputProjectManager& Project,
                                                     const TViewRequest& Request)
    {
        // Works for a TDocument that has a static CreateEmpty and a TakeRequest; the caller owns
        // the result.
        auto Document = TDocument::CreateEmpty(Project);
        Document->TakeRequest(Request);
        return Document;
    }

    // Tells the user when there is nothing to show.
    void Initialize() override;
    bool CanShowForm() const override { return Refusal().isEmpty(); }

private:
    // The cast holds because the constructor takes no other document type.
    QString Refusal() const { return static_cast<TVisualizationDataCSCurves&>(Document()).Refusal(); }
};
