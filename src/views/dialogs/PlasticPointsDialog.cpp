/*
 * Translates between the geometry flags of a plot and a column of check boxes. ReInitialize
 * enables the kinds that the soil models can have, SetPlasticPointsOptions checks the boxes from
 * the flags, and GetPlasticPointsOptions builds the flags again. FKinds runs parallel to
 * PlasticPointKinds, so one index serves both.
 */
#include "views/dialogs/PlasticPointsDialog.h"

#include "core/text/Translate.h"
#include "visualization/settings/PlasticPointKinds.h"
#include "widgets/PushButtons.h"

#include <QCheckBox>
#include <QGroupBox>

TFrmPlasticPointsDialog::TFrmPlasticPointsDialog(QWidget* Owner, bool CamClay, bool Softening)
    : TPlacedDialog(Owner, Qt::Tool)
{
    setWindowTitle(TranslateText("Plastic points"));
    setAttribute(Qt::WA_ShowWithoutActivating); // it opens by itself with the plot, which keeps the keys
    auto* Group = new QGroupBox;
    Group->setObjectName("gbPlasticPoints");
    auto* Column = new QVBoxLayout(Group);
    const auto Add = [&](const char* Name, const QString& Text) {
        auto* Box = new QCheckBox(Text);
        Box->setObjectName(Name);
        Column->addWidget(Box);
        // Only clicks by the user are passed on; setChecked from the methods below does not emit
        // OnChange.
        connect(Box, &QCheckBox::clicked, this, &TFrmPlasticPointsDialog::OnChange);
        return Box;
    };
    FStress = Add("chkStress", TranslateText("Elastic points"));
    // The names must stay in the order of PlasticPointKinds, since the loop pairs them by index.
    constexpr std::array<const char*, PlasticPointKinds.size()> Names{
        "chkFailure", "chkTensionCutoff", "chkCap", "chkCapHardening", "chkHardening"};
    for (std::size_t Kind = 0; Kind < Names.size(); ++Kind)
        FKinds.push_back(Add(Names[Kind], PlasticPointKinds[Kind].Caption()));
    Column->addSpacing(fontMetrics().height() / 2);
    FInaccurate = Add("chkInaccurate", TranslateText("Show only inaccurate points"));
    ReInitialize(CamClay, Softening);

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnClose", TranslateText("&Close"), [this] { hide(); });
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(Group);
    Layout->addLayout(Buttons);
    FinishConstruction();
}

// Kinds for any soil keep their state. The others are checked exactly if they exist, which
// overrides an earlier choice; call SetPlasticPointsOptions afterwards to bring in flags.
void TFrmPlasticPointsDialog::ReInitialize(bool CamClay, bool Softening)
{
    FHasCamClay = CamClay;
    FHasSoftening = Softening;
    for (std::size_t Kind = 0; Kind < FKinds.size(); ++Kind) {
        if (PlasticPointKinds[Kind].Soil == TPlasticPointKind::Any)
            continue;
        const bool Exists = PlasticPointKinds[Kind].Exists(CamClay, Softening);
        FKinds[Kind]->setEnabled(Exists);
        FKinds[Kind]->setChecked(Exists);
    }
}

void TFrmPlasticPointsDialog::SetPlasticPointsOptions(const TGeometryFlagSet& Flags)
{
    FGiven = Flags;
    // isEnabledTo(this) looks at the box's own state, so the answer stays the same while the whole
    // dialog is disabled.
    for (std::size_t Kind = 0; Kind < FKinds.size(); ++Kind)
        FKinds[Kind]->setChecked(FKinds[Kind]->isEnabledTo(this) && PlasticPointKinds[Kind].IsIn(Flags));
    FStress->setChecked(Flags.Has(gfElasticPoint));
    FInaccurate->setChecked(ShowsOnlyInaccuratePoints(Flags, FHasCamClay, FHasSoftening));
}

// Each shown kind contributes its inaccurate flag, and its accurate flag as well unless only
// inaccurate points are wanted. A disabled box says nothing about the user's wish, so its kind
// follows the flags given last.
TGeometryFlagSet TFrmPlasticPointsDialog::GetPlasticPointsOptions() const
{
    TGeometryFlagSet Flags;
    for (std::size_t Kind = 0; Kind < FKinds.size(); ++Kind) {
        const TPlasticPointKind& Facts = PlasticPointKinds[Kind];
        // Another phase may have the soil for a kind that is disabled here.
        if (FKinds[Kind]->isEnabledTo(this) ? !FKinds[Kind]->isChecked() : !Facts.IsIn(FGiven))
            continue;
        Flags.Include(Facts.Inaccurate);
        if (!FInaccurate->isChecked())
            Flags.Include(Facts.Accurate);
    }
    if (FStress->isChecked())
        Flags.Include(gfElasticPoint);
    return Flags;
}
