#pragma once

#include "builders/HitData.h"
#include "render/batches/PlotRecRenderer.h"

#include <QPoint>

class TVisualizationData;

// Where the mouse is, for every tool, the hint box and the status bar.
//
//   const TPickedPlace Place = TPickedPlace::At(Document, Mouse.Position);
//   if (Place.Updated)
//       CutThrough(*Place.Updated);
//
// Steps on an updated mesh have moved the model, and a plot may draw it deformed or exploded. Therefore a
// place has three points: take Updated for cuts, coordinates and searches, Undeformed for what sticks to the
// material in all steps, and Drawn for what the tool draws and for the camera. Beside the model all three are
// the point of the drawing plane (2D) or of the scene's hit plane (3D); they are missing where the line of
// sight does not meet that plane.
//
// A place is a value that outlives redraws and step changes.
struct TPickedPlace
{
    enum TPlane { ScenePlane, GroundPlane }; // what to hit beside a 3D model
    static TPickedPlace At(const TVisualizationData& Document, const QPoint& Pixel,
                           TPlane Plane = ScenePlane);

    // What is under the mouse. In a 2D view a node or structure attracts the mouse from the soil beside it,
    // and annotations hide nothing.
    std::optional<TPickedPlotRec> Item = {};
    // The soil, structure, node or stress point there. It may lie below the item, such as a cluster border.
    std::optional<TPickedPlotRec> Material = {};
    std::optional<TSvkPoint> Drawn = {}, Undeformed = {}, Updated = {};
    // All items within TScreenSize::Reach, nearest first, for tools that look for one kind.
    std::vector<TPickedPlotRec> Nearby = {};

    // The node's number; 0 if the place is none.
    int NodeNumber() const
    {
        return Material && Material->ElemSide.Side == esNode ? Material->ElemSide.Elem : 0;
    }
    // The material in the loaded step and the position in it, completed by the view's builder for reading
    // results. ComponentType is esNone beside the model, on symbols without results along them, and for what
    // the step no longer has.
    THitData Hit(const TVisualizationData& Document) const;
};

// Sizes on the screen. All are in logical pixels, so that they are the same to the hand on every display.
struct TScreenSize
{
    static constexpr double PickRadius = 1;     // how near the mouse must be to an item
    static constexpr double Reach = 4;          // within which something to the side may still be meant
    static constexpr double ClickTolerance = 2; // how far a hand that clicks moves the mouse
    static constexpr double LineWidth = 1;      // a rectangle that is no wider is a line

    static int InPixels(const TVisualizationData& Document, double Size);
    // Whether the mouse moved no further between two pixels than a click does.
    static bool IsClick(const TVisualizationData& Document, const QPoint& From, const QPoint& To);
};
