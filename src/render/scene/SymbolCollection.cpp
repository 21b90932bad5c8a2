/*
 * Stores symbols as instances relative to an origin, with labels in a separate list for those that
 * have one. A single symbol is put together as a full record only when Symbol is called.
 */
#include "render/scene/SymbolCollection.h"

#include "core/text/SignificantDigits.h"
#include "render/scene/PackedPoints.h"

#include <algorithm>

QString TSymbolLabel::Script() const
{
    return Digits > 0 ? FormatSignificant(Digits, Value) : QString();
}

void TPlotRecSymbolCollection::Add(const TSvkPoint& P, int ID, double RelativeSize, TColor Color)
{
    FInstances.emplace_back(P - FOrigin, Color, RelativeSize, ID);
}

void TPlotRecSymbolCollection::LabelLast(const TSvkPoint& Normal, const TLabelValue& Value)
{
    // Call right after Add. Labels then stand in rising order of their symbols, which the search
    // in Symbol needs.
    FLabels.push_back({Count() - 1, Value.Digits, Value.Value, Normal});
}

TSvkPoint TPlotRecSymbolCollection::Position(int Index) const
{
    Q_ASSERT(Index >= 0 && Index < Count());
    return FOrigin + FInstances[Index].Place();
}

TPlotRecSymbol TPlotRecSymbolCollection::Symbol(int Index) const
{
    const TSymbolInstance& Instance = FInstances[Index];
    TPlotRecSymbol Symbol;
    // Copies only the TPlotRec part, which the symbol shares with the collection.
    static_cast<TPlotRec&>(Symbol) = *this;
    Symbol.ElemSide = SubItem(Index);
    Symbol.Color = Instance.Color();
    Symbol.Position = Position(Index);
    Symbol.SymbolType = FSymbolType;
    Symbol.RelativeSize = Instance.RelativeSize;
    // Finds the first label at or after Index, so the index must be compared as well: with labels
    // on 2 and 7, symbol 5 finds that of 7 and gets no text.
    const auto Label = std::ranges::lower_bound(FLabels, Index, {}, &TSymbolLabel::Index);
    Symbol.Text = Label != FLabels.end() && Label->Index == Index;
    if (Symbol.Text) {
        Symbol.Normal = Label->Normal;
        Symbol.Script = Label->Script();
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
    // 24 bytes make 6 floats from one X to the next.
    constexpr std::size_t Stride = sizeof(TSymbolInstance) / sizeof(float);
    if (!FInstances.empty())
        ExpandByPackedPoints(Box, &FInstances[0].X, FInstances.size(), Stride, FOrigin);
}
