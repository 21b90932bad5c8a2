#pragma once

#include "builders/PlotContext.h"

// What belongs to the work plane that a view shows. In every other view, everything does. Thread-safe.
class TWorkplaneFilter
{
public:
    explicit TWorkplaneFilter(const TPlotContext& Context)
        : TWorkplaneFilter(Context.DataModel, Context.DisplayManager)
    {
    }
    TWorkplaneFilter(const TDataModel& Model, const TDisplayManager& Display) : FMesh(Model.Mesh)
    {
        if (IsValidIndex(Display.CurrentWorkplane(), Model.Workplanes.Count()))
            FLevel = Model.Workplanes.Level(Display.CurrentWorkplane());
    }

    // Whether the view shows a work plane.
    explicit operator bool() const { return FLevel.has_value(); }
    double Level() const { return FLevel.value(); }

    bool HasNode(int Node) const
    {
        return !FLevel || std::abs(FMesh.Coords()[Node].Y - *FLevel) < TWorkplanes::Tolerance;
    }
    // With a face on the plane.
    bool HasElement(int Element) const
    {
        return !FLevel || FMesh.Element(Element).TestOnWorkplane(*FLevel) != wppNotOnWorkplane;
    }
    // Next to such a face.
    bool HasStressPoint(const TStressPoint& Point) const
    {
        return !FLevel ||
               (HasElement(Point.ElementIndex()) &&
                std::ranges::count(FMesh.Element(Point.ElementIndex()).WorkplaneStressPoints(*FLevel),
                                   Point.LocalIndex()) > 0);
    }
    // With a node on the plane.
    bool HasStructure(const TStructure& Structure) const
    {
        return !FLevel || std::ranges::any_of(std::span(Structure.Nodes).first(Structure.NodeCount),
                                              [this](int Node) { return HasNode(Node); });
    }

private:
    const TMesh& FMesh;
    std::optional<double> FLevel;
};
