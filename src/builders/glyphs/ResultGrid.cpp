/*
 * Lays a regular grid over the bounds of the mesh and finds the grid points that lie in shown
 * soil. ResultGridStep supplies the user's step or one derived from the size of the model.
 * FindGridPoints counts the lines per axis, refuses a grid with too many points before doing any
 * search, and then looks up the element of each point in parallel.
 */
#include "builders/glyphs/ResultGrid.h"

#include "builders/stages/Blocks.h"
#include "catalogue/PlotTypeFacts.h"

#include <algorithm>

namespace {

// The grid lines along one axis. The numbers are doubles, because a tiny step would overflow integers.
struct TGridAxis
{
    double Step = 1, Offset = 0;
    double First = 0, Count = 1;

    TGridAxis() = default; // only the coordinate 0
    TGridAxis(double Min, double Max, double AStep, double AOffset) : Step(AStep), Offset(AOffset), Count(0)
    {
        // The negated comparison also catches a NaN step. Count stays 0, which gives an empty
        // grid.
        if (!(Step > 0) || !std::isfinite(Step) || !std::isfinite(Offset))
            return;
        constexpr double Rounding = 1e-9; // else the lines on the border of the mesh come and go
        // First is the number of the first line inside the bounds. For bounds 0 to 1, step 0.25
        // and offset 0.1, First is 0 and Count is 4: lines at 0.1, 0.35, 0.6 and 0.85.
        First = std::ceil((Min - Offset) / Step - Rounding);
        Count = std::floor((Max - Offset) / Step + Rounding) - First + 1;
    }
    double At(int Index) const { return (First + Index) * Step + Offset; }
};

} // namespace

bool IsGridPlotType(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::IsOnGrid);
}

TSvkPoint ResultGridStep(const TDisplayManager& DisplayManager, const TMesh& Mesh)
{
    if (DisplayManager.ResultGridStep.GetLength() > PointTolerance)
        return DisplayManager.ResultGridStep;
    const TSvkPoint Size = Mesh.Bounds().Max - Mesh.Bounds().Min;
    // A model whose largest size is 60 gets a step of 2 in 3D and of 0.6 in 2D.
    const double Step = std::max({Size.X, Size.Y, Size.Z}) / (Mesh.ElementType().Is3D() ? 30 : 100);
    return {Step, Step, Step};
}

void StoreResultGridStep(TDisplayManager& DisplayManager, const TMesh& Mesh)
{
    if (IsGridPlotType(DisplayManager.PlotType()))
        DisplayManager.ResultGridStep = ResultGridStep(DisplayManager, Mesh);
}

std::optional<std::vector<TGridPoint>> FindGridPoints(const TPlotContext& Context)
{
    const TMesh& Mesh = Context.Mesh;
    const TSvkPoint Step = ResultGridStep(Context.DisplayManager, Mesh);
    const TSvkPoint& Offset = Context.DisplayManager.ResultGridOffSet;
    const TSvkPoint Min = Mesh.Bounds().Min, Max = Mesh.Bounds().Max;
    const TGridAxis X(Min.X, Max.X, Step.X, Offset.X), Y(Min.Y, Max.Y, Step.Y, Offset.Y);
    const TGridAxis Z = Mesh.ElementType().Is3D() ? TGridAxis(Min.Z, Max.Z, Step.Z, Offset.Z) : TGridAxis();

    std::vector<TGridPoint> Points;
    // Has to precede the product, in which two negative counts would give a positive number.
    if (X.Count <= 0 || Y.Count <= 0 || Z.Count <= 0)
        return Points;
    const double Count = X.Count * Y.Count * Z.Count;
    // Written so that a NaN is refused as well. Each factor is at least 1 here, so none exceeds
    // the limit either, and the conversions to int below depend on that.
    if (!(Count <= MaxResultGridPoints))
        return std::nullopt;

    Context.DataModel.FindSoilElementAt(Min); // builds the search tree, on all processors
    const auto Rows = int(Y.Count), Layers = int(Z.Count);
    // A point on the border of hidden soil belongs to what is seen beside it.
    const auto FirstShown = [&](const TSoilElem& Kept, const TSoilElem& Next) {
        // The first shown element wins; a hidden candidate never replaces what is kept.
        return Kept || !Context.IsElementShown(Next.Index()) ? Kept : Next;
    };
    const auto Search = [&](std::vector<TGridPoint>& Found, int First, int End) {
        for (int Index = First; Index < End; ++Index) {
            // Z runs fastest, then Y, then X. With 2 layers and 3 rows, index 11 is layer 1, row
            // 2, column 1.
            const TSvkPoint Position{X.At(Index / Layers / Rows), Y.At(Index / Layers % Rows),
                                     Z.At(Index % Layers)};
            if (const TSoilElem Element = Context.DataModel.FindSoilElementAt(Position, FirstShown))
                Found.push_back({Position, Element});
        }
    };
    for (const auto& Part : FillBlocks(int(Count), std::vector<TGridPoint>(), Search))
        Points.insert(Points.end(), Part.begin(), Part.end());
    return Points;
}
