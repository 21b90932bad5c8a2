#include "views/dialogs/QuickSettings.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"

#include <QAction>
#include <QLabel>
#include <QToolButton>
#include <QVBoxLayout>

TFormQuickSettings::TFormQuickSettings(QWidget* Owner) : TPlacedDialog(Owner, Qt::Tool)
{
    setWindowTitle(TranslateText("Quick settings"));
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->setSpacing(0);
}

void TFormQuickSettings::LinkMenuItems(const std::function<QAction*(TViewFlag)>& ViewFlagMenuItem,
                                       const std::function<QAction*(TGeometryFlag)>& GeometryFlagMenuItem)
{
    const auto AddSection = [&](const QString& Heading, std::initializer_list<TGeometryFlag> Flags) {
        AddHeading(Heading);
        for (const TGeometryFlag Flag : Flags)
            AddButton(GeometryFlagMenuItem(Flag));
    };
    AddHeading(TranslateText("View"));
    for (const TViewFlag Flag : {vfRulers, vfTitle, vfLegend})
        AddButton(ViewFlagMenuItem(Flag));
    AddButton(GeometryFlagMenuItem(gfStructureAxes));
    AddButton(ViewFlagMenuItem(vfAxes));
    AddButton(GeometryFlagMenuItem(gfClusterContours), /*EvenIfHidden*/ true);
    AddButton(ViewFlagMenuItem(vfModelContour));
    AddSection(TranslateText("Geometry"), {gfElementContours, gfElementDeformationContours,
                                           gfStructuresInCrossSection, gfWholeStructuresInCrossSection});
    AddSection(TranslateText("Other"), {gfMaterials, gfPhreaticSurface, gfFixities, gfHinge, gfInputNodes});
    AddSection(TranslateText("Labels"),
               {gfNodeNumbers, gfStressPointNumbers, gfElementNumbers, gfMaterialNumbers, gfChainNumbers,
                gfClusterNumbers, gfClusterSubClusterNumbers, gfStructureMaterialNumbers, gfGroupClusters,
                gfElementSides});
    FinishConstruction();
}

void TFormQuickSettings::AddHeading(const QString& Text)
{
    auto* Heading = new QLabel(Text);
    Heading->setAlignment(Qt::AlignCenter);
    Heading->setForegroundRole(QPalette::Link); // a blue that suits light and dark
    Heading->setContentsMargins(0, layout()->isEmpty() ? 0 : 8, 0, 4);
    layout()->addWidget(Heading);
}

void TFormQuickSettings::AddButton(QAction* MenuItem, bool EvenIfHidden)
{
    if (!MenuItem || !(MenuItem->isVisible() || EvenIfHidden))
        return;
    auto* Button = new QToolButton;
    Button->setObjectName(MenuItem->objectName());
    Button->setText(StripAccelerators(MenuItem->text()));
    Button->setAutoRaise(true);
    Button->setCheckable(true);
    Button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    layout()->addWidget(Button);

    const auto UpdateButton = [Button, MenuItem] {
        Button->setChecked(MenuItem->isChecked());
        Button->setEnabled(MenuItem->isEnabled());
    };
    UpdateButton();
    connect(MenuItem, &QAction::changed, Button, UpdateButton);
    connect(Button, &QToolButton::clicked, MenuItem, [MenuItem, UpdateButton] {
        MenuItem->trigger();
        UpdateButton();
    });
}
