#pragma once

#include "core/Colours.h"

class QRectF;
class TVisualizationData;

// Adds the outline and the transparent area of a dragged rectangle to layerInteraction. Rect is in pixels.
void DrawOverlayRectangle(TVisualizationData& Document, const QRectF& Rect, TColor Color);
