#include "render/scene/SymbolCollection.h"

#include "render/scene/PackedPoints.h"

#include <algorithm>

void TPlotRecSymbolCollection::Add(const TSvkPoint& P, int ID, double RelativeSize, TColor Color)
{
    FInstances.emplace_back(P - FOrigin, Color, RelativeSize, ID);
}

void TPlotRecSymbolCollection::AddLabelled(const TSvkPoint& P, int ID, double RelativeSize, TColor Color,
                                           const TSvkPoint& Normal, const QString& Script)
{
    FLabels.push_back({Count(), Normal, Script});
    Add(P, ID, RelativeSize, Color);
}

void TPlotRecSymbolCollection::Append(const TPlotRecSymbolCollection& Other)
{
    const int First = Count();
    const TSvkPoint Shift = Other.FOrigin - FOrigin;
    FInstances.reserve(FInstances.size() + Other.FInstances.size());
    for (TSymbolInstance Instance : Other.FInstances) {
        Instance.X = float(Instance.X + Shift.X);
        Instance.Y = float(Instance.Y + Shift.Y);
        Instance.Z = float(Instance.Z + Shift.Z);
        FInstances.push_back(Instance);
    }
    for (TSymbolLabel Label : Other.FLabels) {
        Label.Index += First;
        FLabels.push_back(Label);
    }
}

TSvkPoint TPlotRecSymbolCollection::Position(int Index) const
{
    const TSymbolInstance& Instance = FInstances[Index];
    return FOrigin + TSvkPoint{Instance.X, Instance.Y, Instance.Z};
}

TPlotRecSymbol TPlotRecSymbolCollection::Symbol(int Index) const
{
    const TSymbolInstance& Instance = FInstances[Index];
    TPlotRecSymbol Symbol;
    static_cast<TPlotRec&>(Symbol) = *this;
    Symbol.ElemSide = SubItem(Index);
    Symbol.Color = Instance.RGBA[0] | Instance.RGBA[1] << 8 | Instance.RGBA[2] << 16;
    Symbol.Position = Position(Index);
    Symbol.SymbolType = FSymbolType;
    Symbol.RelativeSize = Instance.RelativeSize;
    const auto Label = std::ranges::lower_bound(FLabels, Index, {}, &TSymbolLabel::Index);
    Symbol.Text = Label != FLabels.end() && Label->Index == Index;
    if (Symbol.Text) {
        Symbol.Normal = Label->Normal;
        Symbol.Script = Label->Script;
    }
    return Symbol;
}

T3DElemSide TPlotRecSymbolCollection::SubItem(int Index) const
{
    const int Number = FInstances[Index].ID;
    return FSymbolType == symNode ? T3DElemSide::Node(Number) : T3DElemSide::StressPoint(Number);
}

void TPlotRecSymbolCollection::ExpandBoundingBox(TBox& Box) const
{
    constexpr std::size_t Stride = sizeof(TSymbolInstance) / sizeof(float);
    if (!FInstances.empty())
        ExpandByPackedPoints(Box, &FInstances[0].X, FInstances.size(), Stride, FOrigin);
}
