/*
 * Fills a tree with the named colours below their groups and writes each change straight into the
 * colour manager it was given. A colour node carries its index in the manager as item data while a
 * group node carries none, so the code tells them apart by whether a node has a parent. Both ways
 * of changing colours end by repainting the swatches of the whole tree.
 */
#include "app/settings/ColorsPage.h"

#include "catalogue/ColorManager.h"
#include "core/text/Translate.h"
#include "widgets/PushButtons.h"

#include <QColorDialog>
#include <QPainter>
#include <QTreeWidget>

namespace {
constexpr int ColorIndexRole = Qt::UserRole;
}

TColorsPage::TColorsPage(TColorManager& Colors) : FColorManager(Colors), FTree(new QTreeWidget)
{
    FTree->setObjectName("TreeColors");
    FTree->setHeaderHidden(true);
    const int Height = fontMetrics().height();
    // With a font 16 pixels high the swatches are 39 by 14.
    FTree->setIconSize({3 * Height - 9, Height - 2});
    for (int Group = 0; Group < ColorGroupCount; ++Group) {
        auto* GroupNode = new QTreeWidgetItem(FTree, {CaptionOf(TColorGroups(Group))});
        for (int Index = 0; Index < ColorCount; ++Index)
            if (const QString Name = TColorManager::ColorName(Index);
                !Name.isEmpty() && TColorManager::ColorGroup(Index).Has(TColorGroups(Group)))
                (new QTreeWidgetItem(GroupNode, {Name}))->setData(0, ColorIndexRole, Index);
        GroupNode->sortChildren(0, Qt::AscendingOrder);
    }
    FTree->expandAll();
    UpdateSwatches();

    auto* Buttons = new QHBoxLayout;
    QPushButton* Change = AddPushButton(*Buttons, "btnChangeColor", TranslateText("Change..."),
                                        [this] { OnChangeColorClick(); });
    AddPushButton(*Buttons, "btnDefaultColors", TranslateText("Default colours"), [this] {
        FColorManager.SetDefaultColors();
        UpdateSwatches();
    });
    Buttons->addStretch();
    Change->setEnabled(false);
    connect(FTree, &QTreeWidget::currentItemChanged, this,
            [=, this] { Change->setEnabled(SelectedColor() >= 0); });
    // A double click on a group also ends up there, where the index of -1 stops it.
    connect(FTree, &QTreeWidget::itemDoubleClicked, this, &TColorsPage::OnChangeColorClick);

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FTree);
    Layout->addLayout(Buttons);
}

int TColorsPage::SelectedColor() const
{
    const QTreeWidgetItem* Node = FTree->currentItem();
    return Node && Node->parent() ? Node->data(0, ColorIndexRole).toInt() : -1;
}

void TColorsPage::OnChangeColorClick()
{
    const int Index = SelectedColor();
    if (Index < 0)
        return;
    // Cancelling the colour dialog gives an invalid colour, which leaves the manager as it was.
    const QColor Color =
        QColorDialog::getColor(FColorManager.Color(Index), this, TColorManager::ColorName(Index));
    if (Color.isValid()) {
        FColorManager.SetColor(Index, Color);
        UpdateSwatches();
    }
}

// A colour may stand in several groups.
void TColorsPage::UpdateSwatches()
{
    for (QTreeWidgetItemIterator Node(FTree); *Node; ++Node) {
        if (!(*Node)->parent())
            continue;
        // Sized in device pixels: at a ratio of 2, an icon of 39 by 14 gets a pixmap of 78 by 28.
        QPixmap Swatch(FTree->iconSize() * devicePixelRatio());
        Swatch.fill(FColorManager.Color((*Node)->data(0, ColorIndexRole).toInt()));
        {
            QPainter Painter(&Swatch);
            Painter.setPen(palette().color(QPalette::Text));
            // The pen paints one pixel beyond the right and bottom of a rectangle, so without the
            // -1 those two edges would fall outside the pixmap.
            Painter.drawRect(Swatch.rect().adjusted(0, 0, -1, -1));
        }
        QIcon Icon(Swatch);
        Icon.addPixmap(Swatch, QIcon::Selected); // not tinted
        (*Node)->setIcon(0, Icon);
    }
}
