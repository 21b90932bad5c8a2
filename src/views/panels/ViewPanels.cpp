/*
 * Arranges the panels of a view around its plot: two rulers, legend, title and an optional model
 * explorer in a splitter. The document supplies the drawers, and the callbacks set in the
 * constructor call them when a panel is painted. UpdatePanelLayout decides from the project's step
 * and the view flags what is visible, HandleDrawPanels repaints, and resizeEvent scales the panels
 * and folds the explorer in a small view. All of this reads the document through one pointer, so
 * Detach has to cut the callbacks before it clears that pointer.
 */
#include "views/panels/ViewPanels.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "project/OutputProjectManager.h"
#include "views/panels/Plot.h"
#include "views/panels/SvkDrawPanel.h"
#include "visualization/drawers/PanelPainting.h"
#include "widgets/Pictures.h"

#include <QGridLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QToolButton>

namespace {

constexpr int MinExplorerWidth = 30;
constexpr QSize RoomForExplorer(500, 350); // of the whole view
constexpr QSize ViewIconSize(32, 32);

// The explorer is never narrower than its minimum: dragging it open starts there, and dragging it below
// closes it. Qt alone would close it only at the edge of the window.
class TExplorerHandle final : public QSplitterHandle
{
public:
    using QSplitterHandle::QSplitterHandle;

protected:
    void mousePressEvent(QMouseEvent* Event) override
    {
        // The first size is the explorer's, which is inserted at index 0. A drag that starts from
        // the folded state must not be caught below, or the explorer could not be opened.
        FWasOpen = splitter()->sizes().first() > 0;
        QSplitterHandle::mousePressEvent(Event);
    }
    void mouseMoveEvent(QMouseEvent* Event) override
    {
        // Measured in the splitter, since the handle itself moves during the drag. An open
        // explorer dragged to 20, below the minimum of 30, is folded to 0.
        const int Position = splitter()->mapFromGlobal(Event->globalPosition().toPoint()).x();
        if (FWasOpen && Event->buttons().testFlag(Qt::LeftButton) && Position < MinExplorerWidth)
            moveSplitter(0);
        else
            QSplitterHandle::mouseMoveEvent(Event);
    }

private:
    bool FWasOpen = false;
};

} // namespace

TViewPanels::TViewPanels(TVisualizationData& Document, QWidget* Parent)
    : QSplitter(Parent), FDocument(&Document), FPlotPanel(new TPlot),
      FHorizontalRuler(new TSvkDrawPanel("HorizontalRuler")),
      FVerticalRuler(new TSvkDrawPanel("VerticalRuler")), FLegendPanel(new TSvkDrawPanel("LegendPanel")),
      FBottomPanel(new TSvkDrawPanel("TitlePanel")), FImgViewType(new QLabel)
{
    addWidget(CreateClientArea());
    CreateLockButtons();

    // The callbacks look up the document when they run, not now, so they must be gone before
    // Detach clears it.
    FHorizontalRuler->OnPaint = std::bind_front(&TViewPanels::PaintHorizontalRuler, this);
    FVerticalRuler->OnPaint = std::bind_front(&TViewPanels::PaintVerticalRuler, this);
    FBottomPanel->OnPaint = [this](QPainter& Painter, const QRect& Frame) {
        FDocument->TitleDrawer().DrawToCanvas(Painter, Frame);
    };
    FLegendPanel->OnPaint = [this](QPainter& Painter, const QRect& Frame) {
        FDocument->LegendDrawer().DrawToCanvas(Painter, Frame, true);
    };
    FLegendPanel->OnDrag = std::bind_front(&TViewPanels::LegendMouseMove, this);
    FLegendPanel->OnDoubleClick = [this] { Q_EMIT LegendDoubleClicked(); };
}

// QSplitter calls this whenever it needs a handle for an inserted widget.
QSplitterHandle* TViewPanels::createHandle()
{
    return new TExplorerHandle(orientation(), this);
}

QWidget* TViewPanels::CreateClientArea()
{
    FImgViewType->setContentsMargins(8, 0, 0, 0);

    auto* Title = new QHBoxLayout;
    Title->addWidget(FImgViewType);
    Title->addWidget(FBottomPanel, 1);

    auto* Frame = new QFrame;
    Frame->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    (new QHBoxLayout(Frame))->addWidget(FPlotPanel);
    Frame->layout()->setContentsMargins({});

    auto* Client = new QWidget;
    // The plot is in the middle cell, with a ruler above and to the left, the legend to the right
    // and the title below plot and legend. Only row 1 and column 1 stretch, so the plot gets the
    // spare room.
    auto* Layout = new QGridLayout(Client);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addWidget(FHorizontalRuler, 0, 1);
    Layout->addWidget(FVerticalRuler, 1, 0);
    Layout->addWidget(Frame, 1, 1);
    Layout->addWidget(FLegendPanel, 1, 2);
    Layout->addLayout(Title, 2, 1, 1, 2);
    Layout->setRowStretch(1, 1);
    Layout->setColumnStretch(1, 1);
    return Client;
}

void TViewPanels::SetModelExplorer(QWidget* Explorer)
{
    FModelExplorer = Explorer;
    Explorer->setMinimumWidth(MinExplorerWidth);
    // Moves the client area to index 1, which the next lines and every use of sizes() rely on.
    insertWidget(0, Explorer);
    setCollapsible(1, false);
    setStretchFactor(1, 1);
    // Starts folded. The preferred width is kept for the first time that resizeEvent opens the
    // explorer.
    setSizes({0, 1});
    FExplorerWidth = Explorer->sizeHint().width();
    connect(this, &QSplitter::splitterMoved, this, &TViewPanels::UpdateExplorer);
}

void TViewPanels::resizeEvent(QResizeEvent* Event)
{
    // The panels grow with the texts of the desktop, as far as the view has room for what they show.
    constexpr double StandardPoints = 9 /* those of Windows */, StandardWidth = 300, StandardHeight = 160;
    // With a font of 12 points in a view of 1200 by 800, the smallest of 1.33, 4 and 5 counts, so
    // 96 dots per inch become 128. In a view 330 wide it would be 1.1. The maximum below keeps
    // panels from shrinking under their standard size, also when the font is set in pixels and its
    // point size is -1.
    const double Growth =
        std::min({font().pointSizeF() / StandardPoints, width() / StandardWidth, height() / StandardHeight});
    const double PixelsPerInch = logicalDpiY() * std::max(1.0, Growth);
    for (TSvkDrawPanel* Panel : {FHorizontalRuler, FVerticalRuler, FLegendPanel, FBottomPanel})
        Panel->PixelsPerInch = PixelsPerInch;
    const auto Pixels = [&](int At96) { return qRound(At96 * PixelsPerInch / 96); };
    FVerticalRuler->setFixedWidth(Pixels(VerticalRulerWidth));
    FHorizontalRuler->setFixedHeight(Pixels(HorizontalRulerHeight));
    FLegendPanel->setFixedWidth(Pixels(LegendPanelWidth));
    // The title shrinks its text to its frame. In a small view the plot needs the room more.
    FBottomPanel->setFixedHeight(std::clamp(height() / 4, ViewIconSize.height(),
                                            TTitleDrawer::CalculateHeight(PanelFont(PixelsPerInch))));
    // Comes after the fixed sizes, so that they count in this layout, and before sizes() is read
    // below.
    QSplitter::resizeEvent(Event);
    const bool IsSmall = width() < RoomForExplorer.width() || height() < RoomForExplorer.height();
    // Acts only when the view crosses the limit, so a user can still open or fold the explorer
    // while the view stays small or large. Without an explorer the state is not updated.
    if (!FModelExplorer || std::exchange(FIsSmall, IsSmall) == IsSmall)
        return;
    const int Former = sizes().first();
    if (IsSmall) {
        // A width of 0 is remembered too: an explorer that the user had folded stays folded when
        // the view grows again.
        FExplorerWidth = Former;
        setSizes({0, width()});
    } else if (Former == 0) { // otherwise the user has opened it meanwhile
        // Asks for at most a quarter of the window and half of the view. A remembered 260 in a
        // window of 800 and a view of 600 becomes 200.
        setSizes({std::min({FExplorerWidth, window()->width() / 4, width() / 2}), width()});
    }
    // setSizes does not emit splitterMoved, so the connection made in SetModelExplorer would miss
    // this change.
    UpdateExplorer();
}

void TViewPanels::SetViewIcon(const QString& Name)
{
    FImgViewType->setPixmap(SvkPicture(Name, ViewIconSize, devicePixelRatio()));
}

void TViewPanels::Detach()
{
    FPlotPanel->SetRenderData(nullptr);
    FPlotPanel->SetManipulatorList(nullptr);
    for (TSvkDrawPanel* Panel : {FHorizontalRuler, FVerticalRuler, FLegendPanel, FBottomPanel})
        Panel->OnPaint = {};
    FLegendPanel->OnDrag = {};
    // Also disables the lock buttons, which are children of this panel and whose handlers use the
    // document.
    FLegendPanel->setEnabled(false);
    // The member is null before the deletion starts, so UpdateExplorer returns early if it is
    // called meanwhile.
    delete std::exchange(FModelExplorer, nullptr);
    FDocument = nullptr;
}

// --- Layout

bool TViewPanels::ShowsLegend() const
{
    const TDisplayManager& Display = FDocument->DisplayManager();
    return Display.CallType() != catMeshPointSelection && Display.FlagManager().IsViewFlagSet(vfLegend) &&
           Display.CanDisplayLegend();
}

void TViewPanels::UpdatePanelLayout()
{
    const bool HasStep = FDocument->ProjectManager().HasStep();
    const TFlagManager& Flags = FDocument->DisplayManager().FlagManager();
    FPlotPanel->SetRenderData(HasStep ? &FDocument->Renderer() : nullptr);
    // A perspective has no scale.
    const bool ShowsRulers = HasStep && Flags.IsViewFlagSet(vfRulers) && !FDocument->PlotWorld().Is3D();
    FHorizontalRuler->setVisible(ShowsRulers);
    FVerticalRuler->setVisible(ShowsRulers);
    FLegendPanel->setVisible(HasStep && ShowsLegend());
    FBottomPanel->setVisible(HasStep && Flags.IsViewFlagSet(vfTitle));
    // Asks isHidden because isVisible is also false as long as the window itself has not been
    // shown.
    FImgViewType->setVisible(!FBottomPanel->isHidden());
    FLegendPanel->parentWidget()->layout()->activate(); // else the plot is drawn once more in its new size
    UpdateExplorer();
    UpdateLockButtons();
}

// While it is folded, the keys would change what nobody sees.
void TViewPanels::UpdateExplorer()
{
    if (!FModelExplorer)
        return;
    const bool IsUsable = FDocument->ProjectManager().HasStep() && sizes().first() > 0;
    if (!IsUsable && FModelExplorer->isAncestorOf(window()->focusWidget()))
        FPlotPanel->setFocus(); // or nothing would have it
    FModelExplorer->setEnabled(IsUsable);
}

void TViewPanels::HandleDrawPanels(bool HasAllChanged)
{
    FPlotPanel->Redraw();
    FHorizontalRuler->update();
    FVerticalRuler->update();
    // In distance mode the legend is repainted on each call, in the other modes only when
    // everything has changed.
    if (HasAllChanged || FDocument->DisplayManager().GetLegendMode() == lmDistance)
        FLegendPanel->update();
    if (HasAllChanged)
        FBottomPanel->update();
}

// --- Rulers

void TViewPanels::PaintHorizontalRuler(QPainter& Painter, const QRect& Frame) const
{
    const TRRect View = FDocument->PlotWorld().GetViewRect();
    const double Factor = FDocument->LengthFactor();
    // Converts model lengths to display units: with a factor of 100, a view from -2 to 8 gives a
    // ruler from -200 to 800.
    FDocument->RulerDrawer().SetParameters(rHorz, View.Left * Factor, View.Right * Factor);
    FDocument->RulerDrawer().DrawToCanvas(Painter, Frame);
}

void TViewPanels::PaintVerticalRuler(QPainter& Painter, const QRect& Frame) const
{
    // The horizontal ruler chooses the step for both, and Qt may paint it later: draw it out of sight first.
    const QSize Horizontal = FHorizontalRuler->size() * devicePixelRatio();
    // At a height of 30 the frame covers -60 to -30, wholly above this panel. Both rulers share
    // one drawer, so the vertical parameters must be set after this call.
    PaintHorizontalRuler(Painter, QRect({0, -2 * Horizontal.height()}, Horizontal));

    const TRRect View = FDocument->PlotWorld().GetViewRect();
    const double Factor = FDocument->LengthFactor();
    FDocument->RulerDrawer().SetParameters(rVert, View.Top * Factor, View.Bottom * Factor);
    FDocument->RulerDrawer().DrawToCanvas(Painter, Frame);
}

// --- Legend

void TViewPanels::LegendMouseMove(const QPoint& Position)
{
    const TLegendMode Mode = FDocument->DisplayManager().GetLegendMode();
    const std::optional<double> Value = FDocument->LegendDrawer().PosToValue(Position.y());
    // Positions without a value are ignored, and only these two modes have an iso value to drag.
    if (!Value || (Mode != lmShadingIso && Mode != lmQuality))
        return;
    FDocument->DisplayManager().LegendData().SetIsoValue(*Value);
    // The new value must be set and the old picture discarded before the redraw is requested.
    FDocument->Visualization().Invalidate();
    Q_EMIT RedrawNeeded();
}

QToolButton* TViewPanels::CreateLockButton(const QString& Name, const QString& Icon)
{
    auto* Button = new QToolButton;
    Button->setObjectName(Name);
    Button->setIcon(SvkIcon(Icon));
    Button->setToolTip(TranslateText("Lock the legend"));
    Button->setAutoRaise(true);
    Button->setFixedSize(24, 24);
    // Needs the layout that CreateLockButtons installs first. Adding the button to it also makes
    // the legend panel its parent.
    FLegendPanel->layout()->addWidget(Button);
    return Button;
}

void TViewPanels::CreateLockButtons()
{
    auto* Layout = new QHBoxLayout(FLegendPanel);
    Layout->setContentsMargins(6, 6, 6, 6);
    Layout->setAlignment(Qt::AlignRight | Qt::AlignBottom);
    FLockLegend = CreateLockButton("sbLockLegend", "locked");
    FUnLockLegend = CreateLockButton("sbUnLockLegend", "unlocked");

    // Each button shows the present state, and a click leaves it. Unlocking resets the limits and
    // so needs a new picture, while locking requests none.
    connect(FLockLegend, &QToolButton::clicked, this, [this] {
        FDocument->DisplayManager().UnlockMinMax();
        FDocument->DisplayManager().ResetMinMaxValues();
        FDocument->Visualization().Invalidate();
        UpdateLockButtons();
        Q_EMIT RedrawNeeded();
    });
    connect(FUnLockLegend, &QToolButton::clicked, this, [this] {
        FDocument->DisplayManager().LockMinMax();
        UpdateLockButtons();
    });
}

void TViewPanels::UpdateLockButtons()
{
    // At most one button is visible, and none if the legend cannot be locked.
    const TDisplayManager& Display = FDocument->DisplayManager();
    FLockLegend->setVisible(Display.CanLockLegend() && Display.LegendLocked());
    FUnLockLegend->setVisible(Display.CanLockLegend() && !Display.LegendLocked());
}
