#pragma once

#include "builders/PlotContext.h"

#include <map>
#include <memory>

// Draws a connection between structures: its leading and slave node and, with the flag gfHinge, an arrow for
// each translation and a ring segment for each rotation. Free axes have the colours of the axes.
class TConnectionBuilder
{
public:
    // Null for a structure that is no 3D connection.
    static std::unique_ptr<TConnectionBuilder> GetBuilder(const TPlotContext& Context,
                                                          const TStructure& Connection);
    virtual ~TConnectionBuilder() = default;

    // Draws nothing while the connection is hidden.
    void AddPlotData() const;

protected:
    using TAxes = std::array<TSvkPoint, 3>;

    // Fixed axes are grey, unless they are skipped.
    TConnectionBuilder(const TPlotContext& Context, const TStructure& Connection, bool SkipsFixedAxes)
        : FContext(Context), FStructure(Connection), FSkipsFixedAxes(SkipsFixedAxes)
    {
    }

    virtual void Draw() const = 0;

    std::span<const TConnectionNodePair> NodePairs() const;
    // Structure is an id; -1 for a node by itself.
    TSvkPoint Position(int Structure, int Node) const;
    // The axes may have any length.
    void DrawSymbols(const TConnectionNodePair& Pair, TAxes Axes) const;

    const TPlotContext& FContext;
    const TStructure& FStructure;

private:
    std::optional<TColor> AxisColor(const TConnectionAxis& Axis, int Index) const;

    const bool FSkipsFixedAxes;
};

// The end of a beam on a plate. Its axes follow the deformed beam.
class TConnectionBeamPlateBuilder final : public TConnectionBuilder
{
public:
    TConnectionBeamPlateBuilder(const TPlotContext& Context, const TStructure& Connection)
        : TConnectionBuilder(Context, Connection, false)
    {
    }

private:
    void Draw() const override;
};

// A common edge of two plates: pipes along it, and the symbols in the middle of each plate element's part.
class TConnectionPlatePlateBuilder final : public TConnectionBuilder
{
public:
    using TEdge = std::vector<const TConnectionNodePair*>;

    TConnectionPlatePlateBuilder(const TPlotContext& Context, const TStructure& Connection)
        : TConnectionBuilder(Context, Connection, true)
    {
    }

    // By the id of each leading plate element that has two pairs or more: those pairs, in order along it.
    std::map<int, TEdge> GroupConnectionNodePairsByPlate() const;

private:
    void Draw() const override;
    void DrawPipes(const TEdge& Edge) const;
    void DrawEdgeSymbols(const TStructure& Plate, const TEdge& Edge) const;
};

// All connections of a 3D model.
void DrawStructureConnections(const TPlotContext& Context);
