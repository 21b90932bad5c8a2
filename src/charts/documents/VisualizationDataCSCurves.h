#pragma once

#include "charts/documents/ChartDocument.h"
#include "curves/DistanceCurves.h"
#include "model/phases/PlaceOfStep.h"

struct TViewRequest;

// A result over a distance, with a curve per chosen step, or three of a tensor. This class follows a line
// through the soil.
class TVisualizationDataCSCurves : public TChartDocument
{
public:
    using TChartDocument::TChartDocument;
    static std::unique_ptr<TVisualizationDataCSCurves> CreateEmpty(TOutputProjectManager& ProjectManager);

    // Takes the quantity that the display manager shows, the points of the cut, the structures and the steps.
    void TakeRequest(const TViewRequest& Request);
    // Why there is nothing to show, for the user; empty when there is something. After Initialize.
    QString Refusal() const;

    void Initialize() override;
    QString GetDescription() const override;
    QString SubjectName() const override; // the names of the structures
    TChartData ChartData() const override;
    bool DependsOnUnits() const override { return FQuantity.Quantity == ctCalcParameter; }
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

protected:
    // Why the subject has no distance; empty when it has one.
    virtual QString WhyNoDistance() const;
    // In one of the cut's layers. Called on the thread of a task.
    virtual std::vector<TDistanceCurve> CurvesOf(const TResultData& Results,
                                                 const TDistanceQuantity& Quantity,
                                                 const TCrossSectionPoints& Layer) const;

    QString QuantityName() const;

    TDistanceQuantity FQuantity;
    TCrossSectionPoints FPoints;
    std::vector<int> FStructures; // ids

private:
    // What SideOfCut says of all curves; nothing if they differ, as when the soil in front of a wall is
    // excavated to its toe.
    std::optional<QString> CommonSide() const;

    struct TStepCurve
    {
        TStep Step;
        TContourType Quantity;
        TDistanceCurve Curve;
        TCrossSectionPoints Layer;
    };
    std::vector<TPlaceOfStep> FSteps;
    std::vector<TStepCurve> FCurves;
};

// Along each chain of line structures.
class TVisualizationDataStructureCurves final : public TVisualizationDataCSCurves
{
public:
    using TVisualizationDataCSCurves::TVisualizationDataCSCurves;
    static std::unique_ptr<TVisualizationDataStructureCurves>
    CreateEmpty(TOutputProjectManager& ProjectManager);
    QString GetDescription() const override;

private:
    QString WhyNoDistance() const override;
    std::vector<TDistanceCurve> CurvesOf(const TResultData& Results, const TDistanceQuantity& Quantity,
                                         const TCrossSectionPoints& Layer) const override;
};

// Along the pieces that a cut has in common with structures.
class TVisualizationDataStructureCSCurves final : public TVisualizationDataCSCurves
{
public:
    using TVisualizationDataCSCurves::TVisualizationDataCSCurves;
    static std::unique_ptr<TVisualizationDataStructureCSCurves>
    CreateEmpty(TOutputProjectManager& ProjectManager);
    QString GetDescription() const override;

private:
    QString WhyNoDistance() const override { return {}; }
    std::vector<TDistanceCurve> CurvesOf(const TResultData& Results, const TDistanceQuantity& Quantity,
                                         const TCrossSectionPoints& Layer) const override;
};
