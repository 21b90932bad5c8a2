#pragma once

#include "render/scene/PlotRec.h"

#include <span>
#include <vector>

// One entry of an instance buffer, as the GPU reads it: where a unit shape is drawn, in what colour and size.
struct TSymbolInstance
{
    // Place is relative to the origin of the collection or batch.
    TSymbolInstance(const TSvkPoint& Place, TColor Color, double RelativeSize, int ID = 0)
        : X(float(Place.X)), Y(float(Place.Y)),
          Z(float(Place.Z)), RGBA{std::uint8_t(Color), std::uint8_t(Color >> 8), std::uint8_t(Color >> 16),
                                  255},
          RelativeSize(float(RelativeSize)), ID(ID)
    {
    }

    TSvkPoint Place() const { return {X, Y, Z}; }
    TColor Color() const { return RGBA[0] | RGBA[1] << 8 | RGBA[2] << 16; }

    float X, Y, Z;
    std::uint8_t RGBA[4];
    float RelativeSize;
    std::int32_t ID; // number of the node or stress point
};
static_assert(sizeof(TSymbolInstance) == 24);

// A result beside its point. Plots have millions, so the text is made only for those that are seen.
struct TLabelValue
{
    double Value = 0;
    int Digits = 0; // significant ones; 0: there is no value
};

// The label of one symbol of a collection.
struct TSymbolLabel
{
    int Index; // of the symbol
    int Digits;
    double Value;
    TSvkPoint Normal; // direction of the leader line in 3D, for nodes

    QString Script() const; // empty: the symbol's number
};

// All nodes, stress points or plastic points of one kind in a layer: one unit shape drawn many times.
class TPlotRecSymbolCollection : public TPlotRec
{
public:
    // Kind is symNode, symStressPoint or one of the four plastic-point symbols.
    explicit TPlotRecSymbolCollection(TSymbol Kind = symNode, const TSvkPoint& Origin = {})
        : FSymbolType(Kind), FOrigin(Origin)
    {
    }

    bool AsPointSprite = false; // nodes of a 2D view: unlit discs instead of spheres

    void Add(const TSvkPoint& P, int ID, double RelativeSize, TColor Color);
    // Shows the value, or else the number, beside the last symbol.
    void LabelLast(const TSvkPoint& Normal, const TLabelValue& Value);
    void Reserve(int Symbols) { FInstances.reserve(Symbols); }

    TSymbol SymbolType() const { return FSymbolType; }
    int Count() const { return int(FInstances.size()); }
    const TSvkPoint& Origin() const { return FOrigin; }
    std::span<const TSymbolInstance> Instances() const { return FInstances; }
    std::span<const TSymbolLabel> Labels() const { return FLabels; }
    TSvkPoint Position(int Index) const;
    // One symbol as a record of its own.
    TPlotRecSymbol Symbol(int Index) const;

    int ItemCount() const { return Count(); }
    int SubItemCount() const { return Count(); }
    T3DElemSide SubItem(int Index) const;
    QString ShortDescription(int Index) const { return Symbol(Index).ShortDescription(); }
    std::optional<TSvkPoint> PointOn(int Index, const TPickRay&) const { return Position(Index); }
    void ExpandBoundingBox(TBox& Box) const;

private:
    TSymbol FSymbolType;
    TSvkPoint FOrigin;
    std::vector<TSymbolInstance> FInstances;
    std::vector<TSymbolLabel> FLabels;
};
