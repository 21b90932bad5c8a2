#pragma once

#include "builders/VisualizationBase.h"
#include "builders/cuts/CutScale.h"
#include "builders/structures/ViewStructures.h"
#include "crosssections/CrossSection.h"

// The builder of the view of structures on a cross section: the pieces that the cut meets, with diagrams in
// the plane of the cut.
class TVisualizationCSStructures : public TVisualizationBase
{
public:
    // Structures and CrossSectionData belong to the document; call Initialize after one of them changed.
    TVisualizationCSStructures(TOutputProjectManager& ProjectManager, const TViewParts& Parts,
                               const TViewStructures& Structures, TBaseCrossSection& CrossSectionData)
        : TVisualizationBase(ProjectManager, Parts), FStructures(Structures),
          FCrossSectionData(CrossSectionData)
    {
    }

    // Whether the cut meets a visible structure of the view.
    bool HasStructures() const { return !ShownPieces().empty(); }

    // Cuts again.
    void Initialize() override;
    bool HasCorrectData() const override { return HasStructures(); }
    void ProcessHitData(THitData& HitData) const override;
    bool IsStructureVisible(const TStructure& Structure) const override;

protected:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    void DoDrawPlot(const TPlotContext& Context) override;
    void DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color) override;
    std::vector<double> CollectValues(const TPlotContext& Context) const override;
    double ValueAtHit(TContourType Quantity, const THitData& HitData) const override;

private:
    struct TPiece
    {
        const TStructure& Structure;
        const TCrossSectionStructure& Cut;
    };
    using TPiecePositions = TShortList<TSvkPoint, 3>;

    // Cuts the visible structures of the view as if there were no others.
    void BuildPieces();
    std::vector<TPiece> ShownPieces() const;
    TCutQuery Query(const TPlotContext& Context, TContourType Quantity) const;
    std::vector<double> ValuesOf(const TPlotContext& Context, TContourType Quantity) const;
    // The displayed vectors at its points; zero unless the plot shows displaced structures.
    TPiecePositions Displacements(const TPlotContext& Context, const TCrossSectionStructure& Piece) const;
    // Before and after them.
    TPiecePositions Positions(const TPlotContext& Context, const TCrossSectionStructure& Piece) const;
    TPiecePositions DisplacedPositions(const TPlotContext& Context,
                                       const TCrossSectionStructure& Piece) const;
    TCrossSectionStructure InPosition(const TPlotContext& Context, TCrossSectionStructure Piece) const;

    void DrawPieces(const TPlotContext& Context) const;
    void DrawDeformations(const TPlotContext& Context) const;
    void DrawDiagrams(const TPlotContext& Context) const;
    void DrawStructureAxes(const TPlotContext& Context) const;

    const TViewStructures& FStructures;
    TBaseCrossSection& FCrossSectionData;
    TCutScale FScale;
};
