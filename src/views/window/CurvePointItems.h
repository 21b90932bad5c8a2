#pragma once

class QMenu;
class QPoint;
class TFrmVisualization;

// Adds "Select for curves" and "Create chart" to the popup menu of a result view, if a node or a stress point
// is drawn at the pixel. For a node that structures use, each is a submenu that asks whose node is meant.
// A structures view offers only the points of its own kinds of structure.
void AddCurvePointItems(TFrmVisualization& View, QMenu& Popup, const QPoint& Pixel);
