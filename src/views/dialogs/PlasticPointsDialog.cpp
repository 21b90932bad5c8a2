#include "views/dialogs/PlasticPointsDialog.h"

#include "core/text/Translate.h"
#include "widgets/PushButtons.h"

#include <QCheckBox>
#include <QGroupBox>

namespace {

enum TKind { Failure, TensionCutoff, Cap, CapHardening, Hardening, KindCount };

constexpr struct
{
    TGeometryFlag Accurate, Inaccurate;
} KindFlags[KindCount] = {{gfPlasticPointsMohrCoulomb, gfPlasticPointsMohrCoulombInaccurate},
                          {gfPlasticPointsTensionCutoff, gfPlasticPointsTensionCutoffInaccurate},
                          {gfPlasticPointsCap, gfPlasticPointsCapInaccurate},
                          {gfPlasticPointsHardening1, gfPlasticPointsHardening1Inaccurate},
                          {gfPlasticPointsHardening2, gfPlasticPointsHardening2Inaccurate}};

} // namespace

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
        connect(Box, &QCheckBox::clicked, this, &TFrmPlasticPointsDialog::OnChange);
        return Box;
    };
    FStress = Add("chkStress", TranslateText("Elastic points"));
    FKinds = {Add("chkFailure", TranslateText("Failure points")),
              Add("chkTensionCutoff", TranslateText("Tension cut-off points")),
              Add("chkCap", TranslateText("Cap points")),
              Add("chkCapHardening", TranslateText("Cap + hardening points")),
              Add("chkHardening", TranslateText("Hardening points"))};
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

void TFrmPlasticPointsDialog::ReInitialize(bool CamClay, bool Softening)
{
    for (const TKind Kind : {Cap, CapHardening, Hardening}) {
        const bool Exists = Softening || (Kind == Cap && CamClay);
        FKinds[Kind]->setEnabled(Exists);
        FKinds[Kind]->setChecked(Exists);
    }
}

void TFrmPlasticPointsDialog::SetPlasticPointsOptions(const TGeometryFlagSet& Flags)
{
    FGiven = Flags;
    bool HasAccurate = false, HasInaccurate = false;
    for (int Kind = 0; Kind < KindCount; ++Kind) {
        const auto [Accurate, Inaccurate] = KindFlags[Kind];
        FKinds[Kind]->setChecked(FKinds[Kind]->isEnabledTo(this) &&
                                 (Flags.Has(Accurate) || Flags.Has(Inaccurate)));
        HasAccurate |= Flags.Has(Accurate);
        HasInaccurate |= Flags.Has(Inaccurate);
    }
    FStress->setChecked(Flags.Has(gfElasticPoint));
    FInaccurate->setChecked(HasInaccurate && !HasAccurate);
}

TGeometryFlagSet TFrmPlasticPointsDialog::GetPlasticPointsOptions() const
{
    TGeometryFlagSet Flags;
    for (int Kind = 0; Kind < KindCount; ++Kind) {
        if (!FKinds[Kind]->isEnabledTo(this)) // no soil here can have it; another phase may
            Flags = Flags | (FGiven & TGeometryFlagSet{KindFlags[Kind].Accurate, KindFlags[Kind].Inaccurate});
        if (!FKinds[Kind]->isChecked())
            continue;
        Flags.Include(KindFlags[Kind].Inaccurate);
        if (!FInaccurate->isChecked())
            Flags.Include(KindFlags[Kind].Accurate);
    }
    if (FStress->isChecked())
        Flags.Include(gfElasticPoint);
    return Flags;
}
