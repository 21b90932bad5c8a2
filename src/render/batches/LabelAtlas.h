#pragma once

#include "render/batches/Batch.h"
#include "render/batches/Frame.h"

#include <QHash>
#include <QImage>
#include <QRect>

#include <functional>

// A texture atlas: the labels of a view, painted side by side into one image.
class TLabelAtlas
{
public:
    // RGBA8888; grows in height only, so labels keep their place.
    const QImage& Image() const { return FImage; }
    // Returns the place of the label, which is painted on first use. A long one is cut into parts, from left
    // to right. Empty when the atlas is full.
    std::span<const QRect> Find(const TLabel& Label, double PixelRatio);
    void Clear() { *this = {}; }

private:
    QImage FImage;
    // Null when it does not fit.
    QRect Reserve(const QSize& Size);

    QHash<QString, std::vector<QRect>> FPlaces;
    // Labels are packed in rows.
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

struct TLabelAnchor
{
    std::size_t Index;
    TSvkPoint Window;
};
// Of Count labels, returns those whose anchor is in view, in their order. Project returns the window
// coordinates of an anchor and is called in parallel. When thousands would cover each other, only as many
// remain as fit on the screen.
std::vector<TLabelAnchor>
FindVisibleLabels(std::size_t Count, const std::function<std::optional<TSvkPoint>(std::size_t)>& Project,
                  const TFrame& Frame);

// Calls Draw with the visible labels; several times when the atlas cannot hold them all.
void PlaceLabels(std::span<const TLabel* const> Labels, const TFrame& Frame, TLabelAtlas& Atlas,
                 const std::function<void(TPlacedLabels& Placed)>& Draw);
