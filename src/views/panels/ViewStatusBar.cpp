/*
 * Fills a one-line strip below a plot: a progress bar that is hidden while idle, and three labels
 * for the position, the viewpoint and the item under the mouse. Progress descriptions and mouse
 * positions share the position label, so the last writer wins. Each new mouse position starts from
 * empty labels, picks at the pixel and writes only what was found. Lengths are scaled to display
 * units just before they become text.
 */
#include "views/panels/ViewStatusBar.h"

#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "model/DataModel.h"
#include "tools/PickedPlace.h"
#include "visualization/drawers/PanelPainting.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QProgressBar>

namespace {

// "(1.000 2.000 3.000)"
QString CoordinatesText(const TVisualizationData& Document, std::initializer_list<double> Values)
{
    const double Length = Document.LengthFactor();
    // The decimals follow from the size of the whole model in display units, so their number stays
    // the same while the mouse moves.
    const int Decimals = PlaceDecimals(Document.DataModel().Mesh.Bounds().Diagonal() * Length);
    QStringList Texts;
    for (const double Value : Values)
        Texts += FormatFixed(Value * Length, Decimals);
    return '(' + Texts.join(' ') + ')';
}

} // namespace

// The callbacks capture this, so they must not be called after the bar is gone. They also use
// FPosition, which is set only in the body.
TViewStatusBar::TViewStatusBar(QWidget* Parent)
    : QWidget(Parent), FProgressBar(new QProgressBar),
      FProgressFuncs([this](int Max, const QString& Description) { StartProgress(Max, Description); },
                     [this](int Progress) { FProgressBar->setValue(Progress); }, [this] { EndProgress(); })
{
    setObjectName("StatusBar");
    auto* Layout = new QHBoxLayout(this);
    Layout->setContentsMargins(6, 3, 6, 3);
    Layout->setSpacing(18);
    FProgressBar->setTextVisible(false);
    FProgressBar->setFixedSize(120, fontMetrics().height());
    FProgressBar->hide();
    Layout->addWidget(FProgressBar);
    // Stretches of 2 and 3 share out the width that the others leave: 500 pixels become about 200
    // for the position and 300 for the item.
    FPosition = AddPanel("lblPosition", 2);
    FViewpoint = AddPanel("lblViewpoint", 0);
    // Replaces the Ignored policy of AddPanel, because a label without stretch needs its size hint
    // to get room.
    FViewpoint->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    // Lets the label shrink below its text in a narrow window. A minimum of 0 counts as unset in
    // Qt and would bring back the minimum of the text.
    FViewpoint->setMinimumWidth(1);
    FItem = AddPanel("lblItem", 3);
}

// Its text does not decide its width.
QLabel* TViewStatusBar::AddPanel(const QString& Name, int Stretch)
{
    auto* Label = new QLabel;
    Label->setObjectName(Name);
    // Otherwise QLabel could take a text with tags in it for rich text.
    Label->setTextFormat(Qt::PlainText);
    Label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    Label->setFixedHeight(fontMetrics().height());
    static_cast<QHBoxLayout*>(layout())->addWidget(Label, Stretch);
    return Label;
}

void TViewStatusBar::StartProgress(int Max, const QString& Description)
{
    // With a Max of 0 Qt shows a busy indicator instead of a share.
    FProgressBar->setRange(0, Max);
    FProgressBar->show();
    FPosition->setText(Description);
}

void TViewStatusBar::EndProgress()
{
    FProgressBar->hide();
    FPosition->clear();
}

void TViewStatusBar::ShowMousePosition(TVisualizationData& Document, const QPoint& Pixel)
{
    ClearMousePosition();
    // The plan of a 3D project has its own coordinates and leaves the item label empty.
    if (Document.Is3D() && !Document.Is3DView()) {
        ShowMousePositionOnPlane(Document, Pixel);
        return;
    }

    const TPickedPlace Place = TPickedPlace::At(Document, Pixel);
    const auto Items = Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y());
    // A structure attracts the mouse from the soil beside it, but not from an annotation.
    auto Item = !Items.empty() && !Items.front().ElemSide.IsSoilSide() ? Items.front() : Place.Item;
    // Beside the model it does so from as far as a click would select it.
    const auto IsStructure = [](const TPickedPlotRec& Near) { return Near.ElemSide.IsStructure(); };
    // The first structure in the order of Nearby is taken, and only if nothing was found at the
    // pixel itself.
    if (const auto Near = std::ranges::find_if(Place.Nearby, IsStructure);
        !Item && Near != Place.Nearby.end())
        Item = *Near;
    if (Item)
        FItem->setText(Item->ElemSide.IsStructure() // also where the mouse is on its arrow
                           ? Item->ElemSide.ShortDescription()
                           : MarkupToPlainText(Item->ShortDescription)); // a value label has a unit
    if (const auto& Point = Place.Updated)
        FPosition->setText(Document.Is3D() ? CoordinatesText(Document, {Point->X, Point->Y, Point->Z})
                                           : CoordinatesText(Document, {Point->X, Point->Y}));
}

// The plan of a layered model: x, z and the depth below its top. Nothing is shown beside the mesh.
void TViewStatusBar::ShowMousePositionOnPlane(TVisualizationData& Document, const QPoint& Pixel)
{
    const TPickedPlace Place = TPickedPlace::At(Document, Pixel);
    if (!Place.Item)
        return;
    const TSvkPoint& Point = *Place.Updated;
    // Y points upwards, so a top at 10 and a point at 7 give a depth of 3.
    FPosition->setText(
        CoordinatesText(Document, {Point.X, Point.Z, Document.DataModel().Mesh.Bounds().Max.Y - Point.Y}));
}

void TViewStatusBar::ClearMousePosition()
{
    // Wipes a progress description too, since it stands in the same label.
    FPosition->clear();
    FItem->clear();
}

void TViewStatusBar::ShowViewpointStatus(const TVisualizationData& Document)
{
    const TSvkPoint Camera = Document.PlotWorld().CamPosition();
    QStringList Texts;
    if (!Document.DisplayManager().FlagManager().IsViewFlagSet(vfTitle)) // which would say it
        Texts = Document.LeftOut();
    // The plan of a 3D project adds neither a viewpoint nor an analysis type.
    if (Document.Is3DView())
        Texts += TranslateText("Viewpoint") + ' ' + CoordinatesText(Document, {Camera.X, Camera.Y, Camera.Z});
    else if (!Document.Is3D())
        Texts += CaptionOf(Document.DataModel().GenInfo.AnalysisType);
    FViewpoint->setText(MarkupToPlainText(Texts.join("; ")));
}

void TViewStatusBar::paintEvent(QPaintEvent*)
{
    QPainter(this).fillRect(0, 0, width(), 1, palette().color(QPalette::Mid));
}

void TViewStatusBar::mousePressEvent(QMouseEvent* Event)
{
    if (Event->button() == Qt::LeftButton)
        Q_EMIT Clicked();
}
