#pragma once

#include "render/batches/Batch.h"
#include "render/batches/Frame.h"

#include <QHash>
#include <QImage>
#include <QRect>

#include <functional>

// The texts of a view as pictures, gathered in one image that goes to the card.
class TLabelAtlas
{
public:
    // RGBA8888; grows in height, so what has its place keeps it.
    const QImage& Image() const { return FImage; }
    // Where the label's picture is; it is painted when it is new. Null when there is no room left.
    QRect Find(const TLabel& Label, double PixelRatio);
    void Clear() { *this = {}; }

private:
    QImage FImage;
    QHash<QString, QRect> FPlaces;
    // Pictures stand side by side in rows.
    QPoint FNext;
    int FRowHeight = 0;
};

// Triangles that show labels on the screen: window coordinates and places in the atlas.
struct TPlacedLabels
{
    std::vector<float> Vectors;
    std::vector<float> TexCoords;
    std::vector<std::uint32_t> Ids; // one per corner
};

// Hands Draw all labels whose point is in the view; in several goes when the atlas can't hold them together.
void PlaceLabels(std::span<const TLabel* const> Labels, const TFrame& Frame, TLabelAtlas& Atlas,
                 const std::function<void(TPlacedLabels& Placed)>& Draw);
