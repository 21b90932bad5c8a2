/*
 * Joins a chart, an editable grid and three buttons around one TXYListModel. Edits go through the
 * model, and its signals come back to PointsChanged, which redraws the chart and updates the
 * buttons. The local classes adapt the grid: a header that draws markup, a delegate that aligns
 * and edits numbers, and a view that moves on after Enter.
 */
#include "matviews/xylist/XYListFrame.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "widgets/CommandButton.h"
#include "widgets/ValueEdit.h"
#include "widgets/chart/SorvikChart.h"

#include <QHeaderView>
#include <QStyledItemDelegate>
#include <QTableView>

namespace {
// Two lines of markup.
class TPointsHeader : public QHeaderView
{
public:
    explicit TPointsHeader(QWidget* Parent) : QHeaderView(Qt::Horizontal, Parent) {}

protected:
    void initStyleOptionForIndex(QStyleOptionHeader* Option, int Section) const override
    {
        QHeaderView::initStyleOptionForIndex(Option, Section);
        // Without a text the base class paints only the section's background and frame; otherwise
        // the raw markup would show beneath the drawn lines.
        Option->text.clear();
    }
    void paintSection(QPainter* Painter, const QRect& Rect, int Section) const override
    {
        // Whatever the base class changes in the painter is undone before the two lines are drawn.
        Painter->save();
        QHeaderView::paintSection(Painter, Rect, Section);
        Painter->restore();
        Painter->setPen(palette().color(QPalette::ButtonText));
        // Each line gets half the height; the rectangle moves down by that half after the first
        // one.
        QRect Line(Rect.topLeft(), QSize(Rect.width(), Rect.height() / 2));
        for (const QString& Text : model()->headerData(Section, Qt::Horizontal).toString().split(u'\n')) {
            DrawMarkupTextInRect(*Painter, Line, Text, Qt::AlignHCenter);
            Line.translate(0, Line.height());
        }
    }
    QSize sectionSizeFromContents(int) const override { return {81, 2 * (fontMetrics().height() + 5)}; }
};

// Lines the numbers up at their decimal separator.
class TPointDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* Painter, const QStyleOptionViewItem& Option, const QModelIndex& Cell) const override
    {
        const bool Selected = Option.state.testFlag(QStyle::State_Selected);
        // The base class's paint is not called, so the background and the selection color have to
        // be drawn here.
        Painter->fillRect(Option.rect, Selected ? Option.palette.highlight() : Option.palette.base());
        Painter->setPen(Option.palette.color(Selected ? QPalette::HighlightedText : QPalette::Text));
        // The decimal separator is lined up relative to the middle of the cell, so it falls in the
        // same place in each row whatever the number of digits.
        DrawMarkupText(*Painter, QRectF(Option.rect).center(), Cell.data().toString(), maDecimalPoint, 0,
                       mmPlain);
    }
    QWidget* createEditor(QWidget* Parent, const QStyleOptionViewItem&, const QModelIndex&) const override
    {
        auto* Edit = new TSvkValueEdit(Parent);
        Edit->SetShowSpin(false);
        Edit->SetRange(0, 0);
        return Edit;
    }
    void setEditorData(QWidget* Editor, const QModelIndex& Cell) const override
    {
        // Takes the number of the edit role, not the formatted text, which may have fewer digits.
        static_cast<TSvkValueEdit*>(Editor)->SetValue(Cell.data(Qt::EditRole).toDouble());
    }
    void setModelData(QWidget* Editor, QAbstractItemModel* Model, const QModelIndex& Cell) const override
    {
        auto& Edit = *static_cast<TSvkValueEdit*>(Editor);
        if (Edit.isModified())
            Edit.SetText(Edit.text()); // non-numeric text becomes 0
        Model->setData(Cell, Edit.Value());
    }
};

// Enter moves on to the next cell, and from the last one to the next control.
class TPointsGrid : public QTableView
{
protected:
    void closeEditor(QWidget* Editor, QAbstractItemDelegate::EndEditHint Hint) override
    {
        QTableView::closeEditor(Editor, Hint);
        // Qt's delegate sends this hint for Enter. Tab and Escape come with other hints, which the
        // base class has already dealt with.
        if (Hint != QAbstractItemDelegate::SubmitModelCache)
            return;
        // The last cell is the y of the last point: row 2, column 1 in a list of three.
        if (currentIndex() == model()->index(model()->rowCount() - 1, 1))
            focusNextChild();
        else
            setCurrentIndex(moveCursor(MoveNext, {}));
    }
};
} // namespace

TMaterialPropertyXYList::TMaterialPropertyXYList(TSvkMaterial& Material, const QString& PropertyName,
                                                 const TUnitConverter& Units, bool ReadOnly, QWidget* Parent)
    : QWidget(Parent), FModel(new TXYListModel(Material, PropertyName, Units, ReadOnly, this)),
      FChart(new TSorvikChart), FGrid(new TPointsGrid)
{
    FChart->setObjectName("ChartNonLinear");
    FChart->setFixedHeight(209);
    FGrid->setObjectName("StringGridNonLinear");
    FGrid->setHorizontalHeader(new TPointsHeader(FGrid));
    FGrid->setItemDelegate(new TPointDelegate(FGrid));
    FGrid->setModel(FModel);
    // Tab leaves the grid for the next control instead of walking through its cells.
    FGrid->setTabKeyNavigation(false);
    FGrid->setSelectionMode(QAbstractItemView::SingleSelection);
    FGrid->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    FGrid->verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 6);
    FGrid->verticalHeader()->setDefaultAlignment(Qt::AlignCenter);
    FGrid->verticalHeader()->setMinimumWidth(32);

    auto* Buttons = new QHBoxLayout;
    // Registers the command with FCommands, so that PointsChanged can update it, and gives it a
    // button in the row.
    const auto AddButton = [&](const TCommand& Command) {
        Buttons->addWidget(new TCommandButton(*FCommands.Add(Command)));
    };
    const auto IsEditable = [this] { return FModel->IsEditable(); };
    AddButton({.Name = "btnInsert", .Text = TranslateText("&Insert"), .IsEnabled = IsEditable, .Run = [this] {
                   // Without a current cell the row is -1, which InsertPoint ignores, as
                   // DeletePoint does.
                   FModel->InsertPoint(FGrid->currentIndex().row());
               }});
    AddButton({.Name = "btnAdd", .Text = TranslateText("&Add"), .IsEnabled = IsEditable, .Run = [this] {
                   FModel->AddPoint();
               }});
    AddButton({.Name = "btnDelete",
               .Text = TranslateText("&Delete"),
               .IsEnabled = [this] { return FModel->CanDelete(); },
               .Run = [this] { FModel->DeletePoint(FGrid->currentIndex().row()); }});

    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->addWidget(FChart);
    Layout->addWidget(FGrid);
    Layout->addLayout(Buttons);

    // The new point becomes the current one, so a second click on Insert halves the segment before
    // it again. The signal comes from endInsertRows, before the model writes the property, so only
    // the model's own points may be used here.
    connect(FModel, &TXYListModel::rowsInserted, this, [this](const QModelIndex&, int Row) {
        FGrid->setCurrentIndex(FModel->index(Row, 0));
        PointsChanged();
    });
    connect(FModel, &TXYListModel::rowsRemoved, this, &TMaterialPropertyXYList::PointsChanged);
    connect(FModel, &TXYListModel::dataChanged, this, &TMaterialPropertyXYList::PointsChanged);
    // Sent by Reload, after which the number of points may be quite different.
    connect(FModel, &TXYListModel::modelReset, this, &TMaterialPropertyXYList::PointsChanged);
    // The model was filled in its constructor, before the connections existed, so the first chart
    // and button states are set here.
    PointsChanged();
}

void TMaterialPropertyXYList::PointsChanged()
{
    // Builds the chart anew from all points; the numbers are left off both axes, as the grid shows
    // them.
    TChart Chart = XYListChart(FModel->Points());
    Chart.BottomAxis.LabelsVisible = Chart.LeftAxis.LabelsVisible = false;
    FChart->SetChart(std::move(Chart));
    FCommands.Update();
}
