/*
 * Draws the loads of a 2D model as arrows, joined at their far ends by an outline, with moments
 * and letters where they apply. DrawLoads2D makes a new TLoadDrawer for each row of LoadKinds, so
 * the loads of one kind share a scale, a colour and a spacing, and do not thin out the arrows of
 * another kind. The spacing remembers the places it has accepted, so the order of the loads
 * decides which arrows remain.
 */
#include "builders/model2d/Loads2D.h"

#include "builders/glyphs/Spacing.h"
#include "builders/model2d/Points2D.h"
#include "core/math/FieldSize.h"

namespace {

struct TLoadKind
{
    TStructureType Type;
    TScaleGroup ScaleGroup;
    TContourType Vector;
    TColorIndex Color;
};
constexpr TLoadKind LoadKinds[] = {
    {fsPointLoad, sgLoadPoint, ctPointLoad, clPointLoad},
    {fsLineLoad, sgLoadLine, ctLineLoad, clLineLoad},
    {fsWDistLoad, sgWaterLoad, ctWaterLoad, clWaterLoad},
    {fsPrediscDispl, sgPrescDispl, ctPrescribedDisplacement, clPrescribedDisplacements},
};

// The length of the largest arrow of a kind, as a fraction of the mesh diagonal.
constexpr double RelativeLength = 0.03;
constexpr double ArrowWidth = 2;

// Draws the loads of one kind.
class TLoadDrawer
{
public:
    // FScale turns a vector into a drawn length: with a scale factor of 1 and a mesh diagonal of
    // 50, a vector of length 1 gets an arrow of 1 * 50 * 0.03 = 1.5.
    TLoadDrawer(const TPlotContext& Context, const TLoadKind& Kind)
        : FContext(Context), FKind(Kind), FLoads(Context.DataModel.Structures.Items(Kind.Type)),
          FVectors(Context.ResultData, Kind.Vector, {.IsSmoothed = false, .InStorageUnits = true}),
          FColor(Context.Color(Kind.Color)),
          FScale(Context.DisplayManager.ScaleFactors().GetScaleFactor(Kind.ScaleGroup) *
                 Context.MeshDiagonal() * RelativeLength),
          FLargestMoment(FieldSize(Context.DataModel.Structures.Kind(fsPointLoad).Forces.Field(ffM11))),
          FSpacing(Context.MeshDiagonal())
    {
    }

    void DrawAll()
    {
        for (std::size_t Index = 0; Index < FLoads.size(); ++Index)
            if (FContext.IsStructureVisible(FLoads[Index]))
                DrawLoad(Index);
    }

private:
    void DrawLoad(std::size_t Index)
    {
        const TStructure& Load = FLoads[Index];
        const bool IsDisplacement = FKind.Type == fsPrediscDispl;
        TShortList<TSvkPoint, TStructure::MaxNodes> FarEnds;
        // A water load gets an outline only once one of its nodes has a vector other than zero;
        // the other kinds start with one.
        bool HasOutline = FKind.Type != fsWDistLoad;
        for (int Local = 0; Local < Load.NodeCount; ++Local) {
            const TSvkPoint Vector = FVectors.Vector(TResultEntity::StructureNode(Load.GlobalID, Local));
            // Such a node adds no far end either, so the outline runs straight between its
            // neighbours.
            if (!Vector.IsFinite())
                continue;
            const TSvkPoint Node = NodePosition2D(FContext, Load.Nodes[Local]);
            // For a node at (4, 10), a vector (0, -1) and an FScale of 1.5, the far end of a load
            // is (4, 11.5) and that of a displacement (4, 8.5).
            const TSvkPoint FarEnd = Node + (IsDisplacement ? FScale : -FScale) * Vector;
            FarEnds.Add(FarEnd);
            // The far end has already been added, so the outline of a water load comes down to the
            // node where its vector is zero.
            if (FKind.Type == fsWDistLoad && Vector.GetLength() == 0)
                continue;
            HasOutline = true;
            // This precedes the test of the arrow's length, so a point load that has only a moment
            // still shows it.
            if (FKind.Type == fsPointLoad)
                DrawMoment(Load, Node);
            // Takes reserves the place, so the length is tested first: an arrow that is not drawn
            // must not keep others away. Two line loads that meet at a node both get their arrow
            // there, as Takes does not refuse the same place twice.
            if (FarEnd != Node && (FSpacing.Takes(Node) || FKind.Type == fsPointLoad))
                FContext.PlotData.AddArrow(IsDisplacement ? Node : FarEnd, IsDisplacement ? FarEnd : Node,
                                           layerStructures, {.Color = FColor, .Width = ArrowWidth});
            // The letter stands a fifth of the arrow's length beyond its far end, and does not
            // depend on whether the arrow was thinned out.
            if (HasLetter(Index, Local))
                DrawLetter(Load, Node + 1.2 * (FarEnd - Node));
        }
        // A load with a single far end has nothing to join and gets no line.
        for (int End = 1; HasOutline && End < FarEnds.Count(); ++End)
            FContext.PlotData.AddLine(FarEnds[End - 1], FarEnds[End], layerMain, {.Color = FColor});
    }

    void DrawMoment(const TStructure& Load, const TSvkPoint& Node) const
    {
        const TStructureForces& Forces = FContext.DataModel.Structures.Kind(fsPointLoad).Forces;
        const double Moment = Forces.Get(Load.FirstForces, ffM11);
        if (!IsNothingBeside(FLargestMoment, Moment))
            FContext.PlotData.AddRotationArrow(Node, -Moment, FColor, ArrowWidth, layerStructures);
    }

    // Projects with load systems name them at point loads and at both ends of line loads.
    bool HasLetter(std::size_t Index, int Local) const
    {
        if (FContext.DisplayManager.ProjectType() == ptSorvik2DX)
            return false;
        if (FKind.Type != fsLineLoad)
            return FKind.Type == fsPointLoad;
        const TStructure& Load = FLoads[Index];
        // The loads of a chain must be neighbours in FLoads. With chain numbers 1 1 1 2, load 0
        // starts the first chain, load 2 ends it, and load 3 does both for the second.
        const bool StartsChain = Index == 0 || FLoads[Index - 1].ChainNo != Load.ChainNo;
        const bool EndsChain = Index + 1 == FLoads.size() || FLoads[Index + 1].ChainNo != Load.ChainNo;
        return (StartsChain && Local == 0) || (EndsChain && Local == Load.NodeCount - 1);
    }

    // The blanks keep the letters of two systems at one node apart.
    void DrawLetter(const TStructure& Load, const TSvkPoint& Position) const
    {
        const TLoadType System = Load.Get<TLoadFacts>().LoadType;
        if (System != LoadTypeNone)
            FContext.PlotData.AddText(Position,
                                      System == LoadTypeA ? QStringLiteral("A  ") : QStringLiteral("  B"),
                                      layerStructures,
                                      {.Color = FColor,
                                       .Background = FContext.Color(clHintBoxBg),
                                       .IsTransparent = true,
                                       .Font = {.Size = 8, .Bold = true}});
    }

    // The drawer holds references and a view of the structures, so it must not outlive the context
    // or the kind it was made with.
    const TPlotContext& FContext;
    const TLoadKind& FKind;
    const std::span<const TStructure> FLoads;
    const TResultQuery FVectors;
    const TColor FColor;
    const double FScale;
    const double FLargestMoment;
    TSpacing FSpacing;
};

} // namespace

void DrawLoads2D(const TPlotContext& Context)
{
    for (const TLoadKind& Kind : LoadKinds)
        TLoadDrawer(Context, Kind).DrawAll();
}
