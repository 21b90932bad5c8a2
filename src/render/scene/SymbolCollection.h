#pragma once

#include "render/scene/PlotRec.h"

#include <span>
#include <vector>

// One symbol as the card reads it: 24 bytes of an instance buffer. Everything that is drawn as a unit shape
// at many places comes as these.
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

    float X, Y, Z;
    std::uint8_t RGBA[4];
    float RelativeSize;
    std::int32_t ID; // number of the node or stress point
};
static_assert(sizeof(TSymbolInstance) == 24);

// Only symbols that show a text have one of these.
struct TSymbolLabel
{
    int Index;        // of the symbol
    TSvkPoint Normal; // direction of the leader line in 3D, for nodes
    QString Script;   // empty: the symbol's number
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

    bool AsPointSprite = false; // nodes of a flat view: textured squares instead of spheres

    void Add(const TSvkPoint& P, int ID, double RelativeSize, TColor Color);
    // The same with a label, Script or else the number.
    void AddLabelled(const TSvkPoint& P, int ID, double RelativeSize, TColor Color, const TSvkPoint& Normal,
                     const QString& Script = {});
    void Append(const TPlotRecSymbolCollection& Other);
    void Reserve(int Symbols) { FInstances.reserve(Symbols); }

    TSymbol SymbolType() const { return FSymbolType; }
    int Count() const { return int(FInstances.size()); }
    const TSvkPoint& Origin() const { return FOrigin; }
    std::span<const TSymbolInstance> Instances() const { return FInstances; }
    std::span<const TSymbolLabel> Labels() const { return FLabels; }
    TSvkPoint Position(int Index) const;
    // The symbol as a record of its own, for whoever asks for one.
    TPlotRecSymbol Symbol(int Index) const;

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
