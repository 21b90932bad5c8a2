/*
 * Lets the user choose a scaling type and factor for one or more scale groups, with one page for
 * each group. A frame keeps a factor per type in FFactors, so that switching between types brings
 * back what was entered for each. The manager is not changed until OK or Apply, when ApplyFrames
 * first lets all frames check their text and then lets them write. The edit, its range and
 * FFactors are tied together: ShowScalingType and the factor buttons go through SetFactor, and the
 * edit reports back to RememberFactor.
 */
#include "views/dialogs/ScaleFactorDialog.h"

#include "catalogue/ReportInformation.h"
#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "widgets/PushButtons.h"
#include "widgets/SinglePage.h"
#include "widgets/ValueEdit.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QRadioButton>

namespace {

// For these groups the two logarithmic types are shown but disabled.
const TScaleGroupSet LinearGroups{sgUndefined,  sgConnectivityPlot, sgLoadPoint, sgWaterLoad,
                                  sgPrescDispl, sgLoadLine,         sgLoadArea};

bool IsManual(TScalingType Type)
{
    return Type == stManualScaling || Type == stLogManualScaling;
}

// The automatic type of the same kind: logarithmic types give stLogAutoScaling, all others, true
// scale included, give stAutoScaling.
TScalingType AutomaticOf(TScalingType Type)
{
    return Type == stLogAutoScaling || Type == stLogManualScaling ? stLogAutoScaling : stAutoScaling;
}

} // namespace

TFrameScaleFactor::TFrameScaleFactor(TScaleFactorManager& Manager, TScaleGroup Group,
                                     bool IsTrueScalingPossible)
    : FManager(Manager), FGroup(Group), FMaximum(Manager.GetMaximumManualScaleFactor(Group)),
      FTypes(new QButtonGroup(this)), FManualControls(new QWidget), FScaleFactor(new TSvkValueEdit)
{
    auto* Layout = new QVBoxLayout(this);
    const auto AddType = [&](TScalingType Type, const char* Name, const QString& Text, bool IsEnabled) {
        auto* Button = new QRadioButton(Text);
        Button->setObjectName(Name);
        Button->setEnabled(IsEnabled);
        // The button's id is the type itself, which is what lets ScalingType cast the checked id
        // back.
        FTypes->addButton(Button, Type);
        Layout->addWidget(Button);
        FFactors[Type] = Type == stTrueScaling ? 1 : Manager.GetScaleFactorOfType(Group, Type);
    };
    const bool CanBeLogarithmic = !LinearGroups.Has(Group);
    AddType(stTrueScaling, "rbTrueScale", TranslateText("True scale"), IsTrueScalingPossible);
    AddType(stAutoScaling, "rbAutoScale", TranslateText("Auto scale"), true);
    AddType(stManualScaling, "rbManualScale", TranslateText("Manual scale"), true);
    AddType(stLogAutoScaling, "rbLogAutoScale", TranslateText("Auto scale (logarithmic)"), CanBeLogarithmic);
    AddType(stLogManualScaling, "rbLogManualScale", TranslateText("Manual scale (logarithmic)"),
            CanBeLogarithmic);
    // A manual factor of 0 in a type that is not in use is replaced by the automatic one, so
    // choosing manual scaling starts from the size the user already sees. A type in use keeps its
    // 0.
    for (const TScalingType Type : {stManualScaling, stLogManualScaling})
        if (FFactors[Type] == 0 && Manager.GetScalingType(Group) != Type)
            FFactors[Type] = FFactors[AutomaticOf(Type)];

    FScaleFactor->setObjectName("seScaleFactor");
    FScaleFactor->SetRange(0, FMaximum);
    FScaleFactor->SetIncrement(0.1);
    auto* Buttons = new QHBoxLayout;
    // The factor is applied to the edit's present value: 2.5 becomes 0.5 with the first button.
    const auto AddTimes = [&](const char* Name, const QString& Text, double Times) {
        AddPushButton(*Buttons, Name, Text, [this, Times] { SetFactor(Times * FScaleFactor->Value()); });
    };
    AddTimes("btnFifth", WithDecimalSeparator(TranslateText("X 0.2")), 0.2);
    AddTimes("btnHalf", WithDecimalSeparator(TranslateText("X 0.5")), 0.5);
    // Fetches the automatic factor as a number; the scaling type stays manual.
    AddPushButton(*Buttons, "btnAuto", TranslateText("Auto"),
                  [this] { SetFactor(FFactors[AutomaticOf(ScalingType())]); });
    AddTimes("btnDouble", TranslateText("X 2"), 2);
    AddTimes("btnFiveTimes", TranslateText("X 5"), 5);
    auto* Manual = new QFormLayout(FManualControls);
    Manual->setContentsMargins({});
    Manual->addRow(TranslateText("Scale factor"), FScaleFactor);
    Manual->addRow(Buttons);
    Layout->addWidget(FManualControls);
    Layout->addStretch();
    // In a dialog, push buttons are auto-default and would catch the Return key. The loop must
    // follow the addWidget call above, which makes the buttons descendants of this frame.
    for (QPushButton* Button : findChildren<QPushButton*>())
        Button->setAutoDefault(false); // Return stays OK

    FTypes->button(Manager.GetScalingType(Group))->setChecked(true);
    // Called directly because setChecked does not emit idClicked. It also comes before the
    // connections, so filling in the first value is not taken for an entry by the user.
    ShowScalingType();
    connect(FTypes, &QButtonGroup::idClicked, this, &TFrameScaleFactor::ShowScalingType);
    connect(FScaleFactor, &TSvkValueEdit::ValueChanged, this, &TFrameScaleFactor::RememberFactor);
}

TScalingType TFrameScaleFactor::ScalingType() const
{
    return TScalingType(FTypes->checkedId());
}

void TFrameScaleFactor::ShowScalingType()
{
    FManualControls->setEnabled(IsManual(ScalingType()));
    SetFactor(FFactors[ScalingType()]);
}

void TFrameScaleFactor::SetFactor(double Value)
{
    // The limit is for what the user enters. The factor in use may be larger: it was typed for another step,
    // or it is automatic.
    const TScalingType Type = ScalingType();
    // With a limit of 10, an automatic factor of 0.5 and a factor of 80 in use, the range ends at
    // the largest of 10, 50 and 80. It is set before the value, so that the value meets the range
    // of the type now chosen.
    FScaleFactor->SetRange(0, std::max({FMaximum, 100 * FFactors[AutomaticOf(Type)],
                                        FManager.GetScaleFactorOfType(FGroup, Type)}));
    FScaleFactor->SetValue(Value);
}

// Automatic and true scale keep the factors they started with. A manual 0 is remembered as 1, so
// coming back to that type shows 1.
void TFrameScaleFactor::RememberFactor()
{
    if (IsManual(ScalingType()))
        FFactors[ScalingType()] = FScaleFactor->Value() == 0 ? 1 : FScaleFactor->Value();
}

bool TFrameScaleFactor::ApplyText()
{
    return FScaleFactor->ApplyText();
}

// Expects that ApplyText has succeeded, since it uses the edit's value. Only a manual type sends
// its factor to the manager.
void TFrameScaleFactor::Apply()
{
    const TScalingType Type = ScalingType();
    if (IsManual(Type))
        FManager.SetScaleFactorOfType(FGroup, Type, FScaleFactor->Value());
    FManager.SetScalingType(FGroup, Type);
    // Logarithmic manual scaling then continues from the automatic factor, both in the manager and
    // in this frame, which may stay open after Apply.
    if (Type == stLogAutoScaling) {
        FFactors[stLogManualScaling] = FFactors[stLogAutoScaling];
        FManager.SetScaleFactorOfType(FGroup, stLogManualScaling, FFactors[stLogAutoScaling]);
    }
}

TScaleFactorDialogForm::TScaleFactorDialogForm(QWidget* Owner, const TReportInformation& DisplayType,
                                               TScaleFactorManager& Manager,
                                               std::function<void()> ScaleChanged, TScaleGroupSet Groups)
    : TPlacedDialog(Owner)
{
    setWindowTitle(TranslateText("Scale factor"));
    // Without an explicit choice the dialog has a single page, for the group of the plot itself.
    if (Groups.IsEmpty())
        Groups.Include(DisplayType.ScaleGroup);
    auto* Pages = new QTabWidget;
    Pages->setObjectName("pgScales");
    HideSingleTab(*Pages);
    for (int Ordinal = 0; Ordinal < ScaleGroupCount; ++Ordinal) {
        const auto Group = TScaleGroup(Ordinal);
        if (!Groups.Has(Group))
            continue;
        // True scale is offered for the plot's own group at most, because the manager's answer is
        // about that plot.
        FFrames.push_back(new TFrameScaleFactor(
            Manager, Group, Group == DisplayType.ScaleGroup && Manager.IsTrueScalingPossible(DisplayType)));
        Pages->addTab(FFrames.back(), CaptionOf(Group));
    }

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);
    // The callback may be empty. It runs only after all frames have been applied; OK closes the
    // dialog without calling it.
    AddPushButton(*Buttons, "btnApply", TranslateText("&Apply"), [this, ScaleChanged] {
        if (ApplyFrames() && ScaleChanged)
            ScaleChanged();
    });
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Pages);
    Layout->addLayout(Buttons);
    FinishConstruction();
}

// Two passes, so that it is all or nothing: if one page refuses its text, no page has changed the
// manager yet.
bool TScaleFactorDialogForm::ApplyFrames()
{
    if (!std::ranges::all_of(FFrames, &TFrameScaleFactor::ApplyText))
        return false;
    std::ranges::for_each(FFrames, &TFrameScaleFactor::Apply);
    return true;
}

void TScaleFactorDialogForm::accept()
{
    if (ApplyFrames())
        TPlacedDialog::accept();
}
