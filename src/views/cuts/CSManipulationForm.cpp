/*
 * Moves a cross section and sets its extent and slices from a tool window that acts at once,
 * without an OK button. Each control's handler goes through Apply, which makes the change if
 * allowed, shows the resulting state again and then reports it. Location and slice spacing are
 * worked out from the borders that SetData reads, so SetData has to run again when those borders
 * change.
 */
#include "views/cuts/CSManipulationForm.h"

#include "core/text/Translate.h"
#include "model/phases/GenInfo.h"
#include "widgets/ValueEdit.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QSlider>

namespace {

// The slider has whole positions, so one step moves the cut by a hundredth of its range.
constexpr int SliderSteps = 100;

} // namespace

TCrossectionManipulationForm::TCrossectionManipulationForm(QWidget* Owner,
                                                           TBaseCrossSection& CrossSectionData,
                                                           const TGenInfo& Project)
    : TPlacedDialog(Owner, Qt::Tool), FCrossSectionData(CrossSectionData), FProject(Project),
      FLocation(new QSlider(Qt::Horizontal)), FInfinite(new QCheckBox(TranslateText("Infinte"))),
      FMultiple(new QCheckBox(TranslateText("Multiple cross sections"))), FSlices(new TSvkValueEdit),
      FDistance(new TSvkValueEdit), FDistanceUnit(new QLabel)
{
    setWindowTitle(TranslateText("Cross section"));
    FLocation->setObjectName("tbLocation");
    FLocation->setRange(0, SliderSteps);
    FLocation->setTickPosition(QSlider::TicksBelow);
    FLocation->setTickInterval(2);
    FLocation->setMinimumWidth(40 * fontMetrics().averageCharWidth());
    FInfinite->setObjectName("cbInfinite");
    FMultiple->setObjectName("cbMultiple");
    FSlices->setObjectName("pveSlices");
    FSlices->SetPrecision(0);
    FSlices->SetRoundoffDecimals(0);
    FSlices->SetRange(1, TBaseCrossSection::MaxSlices);
    FDistance->setObjectName("pveDistance");

    auto* Grid = new QGridLayout(this);
    Grid->setSizeConstraint(QLayout::SetFixedSize);
    const auto AddRow = [&](int Row, const QString& Caption, QWidget* Control, int Span) {
        Grid->addWidget(new QLabel(Caption), Row, 0);
        Grid->addWidget(Control, Row, 1, 1, Span);
    };
    AddRow(0, TranslateText("Location"), FLocation, 2);
    Grid->addWidget(FInfinite, 1, 0, 1, 3);
    Grid->addWidget(FMultiple, 2, 0, 1, 3);
    AddRow(3, TranslateText("Nr slices"), FSlices, 1);
    AddRow(4, TranslateText("Distance between"), FDistance, 1);
    Grid->addWidget(FDistanceUnit, 4, 2);
    Grid->setColumnStretch(2, 1);
    // Fills the controls before the signals are connected, so that opening the form does not alter
    // the cut.
    SetData();

    TBaseCrossSection& Cut = FCrossSectionData;
    connect(FLocation, &QSlider::valueChanged, this, [this, &Cut](int Position) {
        // Move takes a displacement, hence the subtraction. With a minimum of 10, a range of 50
        // and the slider at 40, the target is 30; a cut at 25 moves by 5.
        Apply([&] { Cut.Move(FBorders.Min + Range() * Position / SliderSteps - Cut.Gamma()); });
    });
    // clicked is not emitted by setChecked, so ShowSettings can set both check boxes without
    // blocking their signals.
    connect(FInfinite, &QCheckBox::clicked, this,
            [this, &Cut](bool IsOn) { Apply([&] { Cut.SetIsInfinite(IsOn); }); });
    connect(FMultiple, &QCheckBox::clicked, this, [this, &Cut](bool IsOn) {
        Apply([&] {
            Cut.SetMultiLayer(IsOn);
            if (Cut.LayerDistance() <= 0) // never set; the cut would take its smallest
                SetSliceCount(FSlices->Value());
        });
    });
    connect(FSlices, &TSvkValueEdit::ValueChanged, this,
            [this] { Apply([this] { SetSliceCount(FSlices->Value()); }); });
    connect(FDistance, &TSvkValueEdit::ValueChanged, this, [this] { Apply([this] { ApplyDistance(); }); });
    FinishConstruction();
}

void TCrossectionManipulationForm::SetData()
{
    // Read first, because the location and distances shown depend on the borders.
    FBorders = FCrossSectionData.GetBorders();
    ShowSettings();
}

void TCrossectionManipulationForm::ShowLocation()
{
    // Without this, rounding would move the cut. With a minimum of 10 and a range of 50, a cut at
    // 25.2 shows as position 30, which would send it back to 25.
    const QSignalBlocker Quiet(FLocation);
    // An empty range shows position 0, and the clamp below puts a cut outside the borders at the
    // nearest end.
    const double Share = Range() > 0 ? (FCrossSectionData.Gamma() - FBorders.Min) / Range() : 0;
    FLocation->setValue(qRound(SliderSteps * std::clamp(Share, 0.0, 1.0)));
}

void TCrossectionManipulationForm::ShowSettings()
{
    const TBaseCrossSection& Cut = FCrossSectionData;
    ShowLocation();
    // The other planes have no ends.
    FInfinite->setEnabled(Cut.CrossSectionType() == cstVertical || Cut.GetCSPoints().IsLine());
    // A plane without ends shows as infinite whatever its own flag says; the flag itself is left
    // alone.
    FInfinite->setChecked(Cut.IsInfinite() || !FInfinite->isEnabled());
    FMultiple->setChecked(Cut.MultiLayer());

    // A single cut without a distance is shown as one slice spanning the range. Otherwise the
    // distance is raised, if need be, to the smallest that keeps within MaxSlices.
    const bool IsUnset = Cut.LayerDistance() <= 0 && !Cut.MultiLayer();
    const double Distance =
        IsUnset ? Range() : std::max(Cut.LayerDistance(), Range() / TBaseCrossSection::MaxSlices);
    const QSignalBlocker QuietSlices(FSlices), QuietDistance(FDistance);
    // A range of 50 with a distance of 12.5 gives 4 slices. A distance of zero, as with an empty
    // range, shows 1 and avoids the division.
    FSlices->SetValue(Distance > 0 ? Range() / Distance : 1);
    // The cut holds the distance in internal units; ApplyDistance divides by the same factor on
    // the way back.
    FDistance->SetValue(Distance * FProject.GetConversionFactor(utDistance));
    FDistanceUnit->setText(FProject.UnitTypeToString(utDistance));
}

void TCrossectionManipulationForm::Apply(const std::function<void()>& Change)
{
    // Asked once, so that the change and the signal go together. When refused, ShowSettings puts
    // the controls back to the cut's actual state.
    const bool IsAllowed = CanChange();
    if (IsAllowed)
        Change();
    ShowSettings();
    // Emitted last, so listeners find both the cut and the form up to date.
    if (IsAllowed)
        Q_EMIT Changed();
}

void TCrossectionManipulationForm::ApplyDistance()
{
    // The lower limit stops a tiny or zero distance from asking for more than MaxSlices slices.
    FCrossSectionData.SetLayerDistance(std::max(FDistance->Value() / FProject.GetConversionFactor(utDistance),
                                                Range() / TBaseCrossSection::MaxSlices));
}
