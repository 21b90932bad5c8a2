#pragma once

#include "builders/VisualizationBase.h"
#include "builders/cuts/CutScale.h"
#include "builders/cuts/ShownCut.h"

// What the builders of a cut through the soil share: the range and the picks, and the picture of a line. They
// notice by themselves that the cut has changed, as soon as they are asked to rebuild.
class TVisualizationCrossSection : public TVisualizationBase
{
public:
    // The cut belongs to the document.
    TVisualizationCrossSection(TOutputProjectManager& ProjectManager, const TViewParts& Parts,
                               TBaseCrossSection& CrossSectionData);

    // Whether the cut meets any soil.
    bool HasCorrectData() const override { return FCrossSectionData.BuildCrossSectionList().Count() > 0; }
    // Moves a hit on the soil, or on a diagram, onto the cut. Its normal is the cut's.
    void ProcessHitData(THitData& HitData) const override;
    TSvkPoint CoordAtHit(const THitData& HitData, bool IsUpdatedMesh) const override;

protected:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    std::vector<double> CollectValues(const TPlotContext& Context) const override;
    double ValueAtHit(TContourType Quantity, const THitData& HitData) const override;

    // The line with its pieces and its diagram.
    void DrawLine(const TPlotContext& Context) const;
    // "A" and "A*", as the model views show them.
    void DrawLetters(const TPlotContext& Context) const;

    TBaseCrossSection& FCrossSectionData;
    TShownCut FShownCut{FCrossSectionData};
    TSvkPoint FMinPosition, FMaxPosition; // of the displayed extremes

private:
    std::uint64_t FCutRevision = 0; // of the surface
    TCutScale FScale;
};

// A line through a 2D model, in front of the outlines of its clusters and its structures.
class TVisualizationCrossSection2D final : public TVisualizationCrossSection
{
public:
    using TVisualizationCrossSection::TVisualizationCrossSection;

private:
    void DoDrawPlot(const TPlotContext& Context) override;
    void DrawModelContour(const TPlotContext& Context) override;
    void DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color) override;
};

// A plane or a line through a 3D model.
class TVisualizationCrossSection3D final : public TVisualizationCrossSection
{
public:
    using TVisualizationCrossSection::TVisualizationCrossSection;

    // Only while the view shows structures, whole or cut; loads never.
    bool IsStructureVisible(const TStructure& Structure) const override;

private:
    bool SurfaceFollowsLegend() const override;
    void DrawSurface(const TPlotContext& Context) override;
    void DoDrawPlot(const TPlotContext& Context) override;
    // Of a plane, where it meets the box around the model.
    void DrawModelContour(const TPlotContext& Context) override;
    TBox SceneBox() const override;
    void DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color) override;

    bool IsPlane() const { return !FCrossSectionData.GetCSPoints().IsLine(); }
    bool ShowsCutStructures() const;
    void DrawPlaneContourLines(const TPlotContext& Context);
    void DrawPhreaticTrace(const TPlotContext& Context) const;
};
