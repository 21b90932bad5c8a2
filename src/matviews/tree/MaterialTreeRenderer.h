#pragma once

#include "matviews/tree/MaterialTreeModel.h"
#include "widgets/tree/SvkVirtualTree.h"

// Draws a property tree: a colored band for every group, markup captions, check boxes and color swatches.
class TMaterialTreeRenderer : public TSvkVirtualTreeRenderer_Virtual
{
public:
    explicit TMaterialTreeRenderer(const TMaterialTreeModel& Model) : FModel(Model) {}

    // Behind everything that cannot be edited.
    static QColor Background(const QPalette& Palette);

    void paint(QPainter* Painter, const QStyleOptionViewItem& Option, const QModelIndex& Cell) const override;
    QSize sizeHint(const QStyleOptionViewItem& Option, const QModelIndex& Cell) const override;

private:
    const TMaterialTreeModel& FModel;
};
