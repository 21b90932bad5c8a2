#include "views/explorer/ModelExplorer.h"

#include "core/program/ScopedTimer.h"
#include "entities/states/VisibilityManager.h"
#include "materials/Material.h"
#include "project/OutputProjectManager.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyleOption>
#include <QToolTip>

namespace {

constexpr int BranchWidth = 14; // also the indentation per level

QRect Centered(const QRect& Cell, int Size)
{
    return QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {Size, Size}, Cell);
}

QStyle::State CheckState(TTriState State)
{
    return State == sTrue ? QStyle::State_On : State == sMixed ? QStyle::State_NoChange : QStyle::State_Off;
}

} // namespace

TModelExplorer::TModelExplorer(TVisibilityManager& VisibilityManager, TOutputProjectManager& ProjectManager)
    : FVisibilityManager(VisibilityManager), FProjectManager(ProjectManager)
{
    setFocusPolicy(Qt::StrongFocus);
    horizontalScrollBar()->setSingleStep(BranchWidth);
    InitializeTree(ProjectManager.Model().EntityRegistry());
    FStateChanged = VisibilityManager.OnStateChanged.AddHandler([this] { viewport()->update(); });
    FModelChanged = ProjectManager.Model().OnModelChanged.AddHandler(
        [this](TEntityModel& Model) { InitializeTree(Model.EntityRegistry()); });
}

bool TModelExplorer::IsReady() const
{
    return !FProjectManager.IsLoading() && FRows.Registry()->IsCurrent();
}

void TModelExplorer::InitializeTree(std::shared_ptr<const TEntityRegistry> Registry)
{
    const TScopedTimer Timer("TModelExplorer.InitializeTree");
    FRows.SetRegistry(std::move(Registry));
    FSelected.clear();
    RowsChanged();
    Q_EMIT TreeRebuilt();
}

void TModelExplorer::RowsChanged()
{
    verticalScrollBar()->setPageStep(PageRows());
    verticalScrollBar()->setRange(0, std::max(0, FRows.Count() - PageRows()));
    horizontalScrollBar()->setRange(0, horizontalScrollBar()->value()); // painting widens it again
    viewport()->update();
}

// ---- Filter and selection ----

void TModelExplorer::SetFilter(const QString& Text)
{
    if (!IsReady())
        return;
    FRows.SetFilter(Text);
    FSelected.clear();
    RowsChanged();
    if (MatchCount() > 0)
        IncrementSearch(false);
    else
        SelectRow(0);
}

std::int64_t TModelExplorer::MatchCount() const
{
    return FRows.Filter() ? FRows.Filter()->MatchCount() : 0;
}

void TModelExplorer::IncrementSearch(bool Upward)
{
    if (MatchCount() == 0 || !IsReady())
        return;
    if (const auto Match = FRows.Filter()->FindMatch(FSelected, Upward)) {
        FRows.ExpandAncestors(*Match);
        RowsChanged();
        Select(*Match);
    } else {
        QApplication::beep();
    }
}

void TModelExplorer::Select(const TEntityPath& Path)
{
    FSelected = Path;
    const int Row = FRows.RowOf(Path);
    verticalScrollBar()->setValue(std::clamp(verticalScrollBar()->value(), Row - PageRows() + 1, Row));
    viewport()->update();
}

void TModelExplorer::SelectRow(int Row)
{
    if (FRows.Count() > 0)
        Select(FRows.PathOf(std::clamp(Row, 0, FRows.Count() - 1)));
}

bool TModelExplorer::SelectAt(const QPoint& Point)
{
    const int Row = RowAt(Point);
    if (Row >= 0)
        SelectRow(Row);
    return Row >= 0;
}

TEntity TModelExplorer::SelectedEntity() const
{
    return FSelected.empty() || !IsReady() ? TEntity() : FRows.EntityAt(FSelected);
}

void TModelExplorer::SetSelectedExpanded(bool Expanded)
{
    FRows.SetExpanded(FSelected, Expanded);
    RowsChanged();
}

void TModelExplorer::ToggleSelected()
{
    if (const TEntity Entity = SelectedEntity())
        FVisibilityManager.Visibilities.ToggleState(Entity);
}

// ---- Input ----

void TModelExplorer::mousePressEvent(QMouseEvent* Event)
{
    if (Event->button() != Qt::LeftButton || !SelectAt(Event->pos()))
        return;
    const auto IsOn = [&, X = Event->pos().x()](TCell Cell) {
        const QRect Rect = SelectedCell(Cell);
        return X >= Rect.left() && X <= Rect.right();
    };
    if (IsOn(TCell::Branch))
        SetSelectedExpanded(!FRows.IsExpanded(FSelected));
    else if (IsOn(TCell::Visibility))
        ToggleSelected();
}

void TModelExplorer::mouseDoubleClickEvent(QMouseEvent* Event)
{
    mousePressEvent(Event);
    if (Event->button() == Qt::LeftButton && RowAt(Event->pos()) >= 0 &&
        Event->pos().x() > SelectedCell(TCell::Visibility).right())
        SetSelectedExpanded(!FRows.IsExpanded(FSelected));
}

void TModelExplorer::keyPressEvent(QKeyEvent* Event)
{
    if (Event->key() == Qt::Key_F3)
        IncrementSearch(Event->modifiers().testFlag(Qt::ShiftModifier));
    else if (Event->key() == Qt::Key_Space)
        ToggleSelected();
    else if (!IsReady() || !Navigate(Event->key()))
        Event->ignore();
}

bool TModelExplorer::Navigate(int Key)
{
    const int Row = FRows.RowOf(FSelected);
    const bool IsOpen = FRows.IsExpanded(FSelected);
    switch (Key) {
    case Qt::Key_Up:
    case Qt::Key_Down:
        SelectRow(Row + (Key == Qt::Key_Up ? -1 : 1));
        return true;
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        SelectRow(Row + (Key == Qt::Key_PageUp ? -PageRows() : PageRows()));
        return true;
    case Qt::Key_Home:
    case Qt::Key_End:
        SelectRow(Key == Qt::Key_Home ? 0 : FRows.Count());
        return true;
    case Qt::Key_Right:
        if (IsOpen || Row < 0)
            SelectRow(Row + 1);
        else
            SetSelectedExpanded(true);
        return true;
    case Qt::Key_Left:
        if (IsOpen)
            SetSelectedExpanded(false);
        else if (FSelected.size() > 1)
            Select({FSelected.begin(), FSelected.end() - 1});
        return true;
    default:
        return false;
    }
}

bool TModelExplorer::viewportEvent(QEvent* Event)
{
    if (Event->type() != QEvent::ToolTip)
        return QAbstractScrollArea::viewportEvent(Event);
    const auto* Help = static_cast<QHelpEvent*>(Event);
    const int Row = RowAt(Help->pos());
    const QString Text = Row < 0 ? QString() : FRows.EntityAt(FRows.PathOf(Row)).Description();
    QToolTip::showText(Help->globalPos(), Row < 0 ? Text : "<nobr>" + Text.toHtmlEscaped() + "</nobr>", this);
    return true;
}

// ---- Layout and painting ----

void TModelExplorer::resizeEvent(QResizeEvent*)
{
    RowsChanged();
}

int TModelExplorer::RowHeight() const
{
    return std::max(fontMetrics().height(), style()->pixelMetric(QStyle::PM_IndicatorHeight)) + 4;
}

int TModelExplorer::PageRows() const
{
    return std::max(1, viewport()->height() / RowHeight());
}

int TModelExplorer::RowAt(const QPoint& Point) const
{
    const int Row = verticalScrollBar()->value() + Point.y() / RowHeight();
    return IsReady() && Point.y() >= 0 && Row < FRows.Count() ? Row : -1;
}

QRect TModelExplorer::CellRect(int Row, int Depth, TCell Cell) const
{
    const int BoxWidth = style()->pixelMetric(QStyle::PM_IndicatorWidth) + 3;
    const int Left = Depth * BranchWidth - horizontalScrollBar()->value();
    const int Top = (Row - verticalScrollBar()->value()) * RowHeight();
    return Cell == TCell::Branch ? QRect(Left - BranchWidth, Top, BranchWidth, RowHeight())
                                 : QRect(Left + (int(Cell) - 1) * BoxWidth, Top, BoxWidth, RowHeight());
}

QRect TModelExplorer::SelectedCell(TCell Cell) const
{
    return FSelected.empty() ? QRect() : CellRect(FRows.RowOf(FSelected), int(FSelected.size()), Cell);
}

QRect TModelExplorer::SelectedCheckBox() const
{
    return SelectedCell(TCell::Visibility);
}

void TModelExplorer::paintEvent(QPaintEvent*)
{
    if (!IsReady())
        return;
    QPainter Painter(viewport());
    const int First = verticalScrollBar()->value();
    int Width = 0;
    for (int Row = First; Row < std::min(FRows.Count(), First + PageRows() + 1); ++Row)
        Width = std::max(Width, DrawRow(Painter, Row));
    // Only the rows that are seen are ever measured.
    QScrollBar* Bar = horizontalScrollBar();
    if (const int Excess = Width - viewport()->width(); Excess > Bar->maximum()) {
        Bar->setPageStep(viewport()->width());
        Bar->setMaximum(Excess);
    }
}

int TModelExplorer::DrawRow(QPainter& Painter, int Row) const
{
    const TEntityPath Path = FRows.PathOf(Row);
    const TEntity Entity = FRows.EntityAt(Path);
    const int Depth = int(Path.size());
    QRect Text = CellRect(Row, Depth, TCell::Text);
    const bool IsSelected = Path == FSelected;
    if (IsSelected) {
        QColor Tint = palette().color(QPalette::Highlight);
        Tint.setAlpha(hasFocus() ? 110 : 60);
        Painter.fillRect(0, Text.top(), viewport()->width(), Text.height(), Tint);
    }
    if (Entity.ChildCount() > 0) {
        QStyleOption Branch;
        Branch.initFrom(this);
        Branch.rect = CellRect(Row, Depth, TCell::Branch);
        Branch.state |= QStyle::State_Children;
        Branch.state.setFlag(QStyle::State_Open, FRows.IsExpanded(Path));
        style()->drawPrimitive(QStyle::PE_IndicatorBranch, &Branch, &Painter, this);
    }
    DrawStates(Painter, Row, Depth, Entity);

    Painter.setPen(palette().color(QPalette::Text));
    if (const TSvkMaterial* Material = Entity.Material()) {
        const QRect Swatch = Centered(Text, Text.width() - 6);
        Painter.fillRect(Swatch, Material->Color());
        Painter.setBrush(Qt::NoBrush);
        Painter.drawRect(QRectF(Swatch).adjusted(0.5, 0.5, -0.5, -0.5));
        Text.translate(Text.width(), 0);
    }
    const QString Description = Entity.Description();
    Text.setWidth(fontMetrics().horizontalAdvance(Description) + 4);
    Painter.drawText(Text, Qt::AlignCenter | Qt::TextSingleLine, Description);
    return Text.right() + horizontalScrollBar()->value();
}

void TModelExplorer::DrawStates(QPainter& Painter, int Row, int Depth, const TEntity& Entity) const
{
    const auto DrawBox = [&](TCell Cell, TTriState State, bool IsEnabled) {
        QStyleOptionButton Box;
        Box.palette = palette();
        Box.palette.setCurrentColorGroup(IsEnabled ? QPalette::Active : QPalette::Disabled);
        Box.rect = Centered(CellRect(Row, Depth, Cell), style()->pixelMetric(QStyle::PM_IndicatorWidth));
        Box.state = CheckState(State) | (IsEnabled ? QStyle::State_Enabled : QStyle::State_None);
        Painter.setOpacity(IsEnabled ? 1 : 0.6);
        style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &Box, &Painter, this);
        Painter.setOpacity(1);
        return Box.rect;
    };
    const QRect Visibility =
        DrawBox(TCell::Visibility, FVisibilityManager.Visibilities.GetTriState(Entity), isEnabled());
    DrawBox(TCell::Activity, FVisibilityManager.ActiveStates.GetTriState(Entity), false);
    if (!FVisibilityManager.AutomaticStates.GetState(Entity)) {
        Painter.setPen(QPen(palette().color(QPalette::Active, QPalette::Highlight), 2));
        Painter.setBrush(Qt::NoBrush);
        Painter.drawRect(Visibility);
    }
}
