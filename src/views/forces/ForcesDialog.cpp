/*
 * Turns lists of geometry flags into check boxes and checkable groups that write each click
 * straight into the flag manager through SetFlag. OK therefore has nothing left to store, while
 * rejecting the dialog writes the earlier flags back.
 */
#include "views/forces/ForcesDialog.h"

#include "core/text/Translate.h"
#include "visualization/settings/FlagManager.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>

TFrmForcesDialog::TFrmForcesDialog(QWidget* Owner, TFlagManager& Flags) : TPlacedDialog(Owner), FFlags(Flags)
{
    setWindowTitle(TranslateText("Forces"));
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(AddGroup(gfForcesAsLoads, {gfWaterPressureForce, gfNormalSoilStress, gfShearSoilStress,
                                                 gfForcesLoadsLoad, gfForcesPresDisplLoad}));
    Layout->addWidget(
        AddGroup(gfForcesAsEquivalentForces, {gfForcesWaterPressureForce, gfForcesSoilStressForce,
                                              gfForcesLoadsForce, gfForcesPresDisplForce}));
    AddCheckBoxes(*Layout, {gfGravityForce, gfStructureForce, gfForcesTotalStress});
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    // Before is a copy made while the dialog is built, since the manager's flags change with each
    // click. Only the flags in ForceFlags are restored; others keep their present state.
    connect(this, &QDialog::rejected, this, [this, Before = Flags.GeometryFlags()] {
        ForceFlags().ForEach([&](TGeometryFlag Flag) { SetFlag(Flag, Before.Has(Flag)); });
    });
    FinishConstruction();
}

void TFrmForcesDialog::AddCheckBoxes(QBoxLayout& Column, std::initializer_list<TGeometryFlag> Flags)
{
    for (const TGeometryFlag Flag : Flags) {
        auto* Box = new QCheckBox(CaptionOf(Flag));
        Box->setObjectName(IdentifierOf(Flag));
        Box->setChecked(FFlags.IsGeometryFlagSet(Flag));
        // Connected after setChecked, so that showing the initial state writes no flag.
        connect(Box, &QCheckBox::toggled, this, [this, Flag](bool IsOn) { SetFlag(Flag, IsOn); });
        Column.addWidget(Box);
    }
}

QWidget* TFrmForcesDialog::AddGroup(TGeometryFlag Flag, std::initializer_list<TGeometryFlag> Members)
{
    auto* Group = new QGroupBox(CaptionOf(Flag));
    Group->setObjectName(IdentifierOf(Flag));
    Group->setCheckable(true);
    Group->setChecked(FFlags.IsGeometryFlagSet(Flag));
    AddCheckBoxes(*new QVBoxLayout(Group), Members);
    // Checking the boxes fires their own toggled signals, which set the member flags before the
    // group's flag follows. If one of four boxes is checked already, the other three stay as they
    // are. Switching the group off leaves the member flags alone.
    connect(Group, &QGroupBox::toggled, this, [this, Group, Flag](bool IsOn) {
        // Switching on an empty group would show nothing.
        if (const auto Boxes = Group->findChildren<QCheckBox*>();
            IsOn && std::ranges::none_of(Boxes, &QCheckBox::isChecked))
            for (QCheckBox* Box : Boxes)
                Box->setChecked(true);
        SetFlag(Flag, IsOn);
    });
    return Group;
}

void TFrmForcesDialog::SetFlag(TGeometryFlag Flag, bool IsOn)
{
    IsOn ? FFlags.AddGeometryFlag(Flag) : FFlags.RemoveGeometryFlag(Flag);
}
