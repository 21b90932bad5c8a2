/*
 * Builds a column of toggle buttons from a view's menu actions. The constructor leaves the window
 * empty; LinkMenuItems fills it by sections, wraps the column in a scrolling pane and finishes the
 * construction. After that, a button and its action keep each other up to date through signals,
 * and the action remains the one that holds the state.
 */
#include "views/dialogs/QuickSettings.h"

#include "core/text/Mnemonic.h"
#include "core/text/Translate.h"
#include "widgets/FormPosition.h"

#include <QAction>
#include <QLabel>
#include <QScrollArea>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

// Scrolls only if the window is lower than all buttons.
class TButtonPane final : public QScrollArea
{
public:
    explicit TButtonPane(QWidget* Buttons)
    {
        setFrameShape(NoFrame);
        setWidgetResizable(true);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setWidget(Buttons);
    }
    // QScrollArea limits its own size hint; the full hint of the contents lets the window open
    // without a scroll bar.
    QSize sizeHint() const override { return widget()->sizeHint(); }
};

} // namespace

TFormQuickSettings::TFormQuickSettings(QWidget* Owner)
    : TPlacedDialog(Owner, Qt::Tool), FButtons(new QVBoxLayout)
{
    setWindowTitle(TranslateText("Quick settings"));
    FButtons->setSpacing(0);
}

void TFormQuickSettings::LinkMenuItems(const std::function<QAction*(TSwitchedFlag)>& MenuItemOf)
{
    const auto AddSection = [&](const QString& Heading, std::initializer_list<TSwitchedFlag> Flags) {
        AddHeading(Heading);
        for (const TSwitchedFlag Flag : Flags)
            AddButton(MenuItemOf(Flag));
    };
    AddSection(TranslateText("View"), {vfRulers, vfTitle, vfLegend, gfStructureAxes, vfAxes});
    // Belongs to the View section above. It gets a button even when its menu item is hidden.
    AddButton(MenuItemOf(gfClusterContours), /*EvenIfHidden*/ true);
    AddSection(TranslateText("Geometry"), {gfElementContours, gfElementDeformationContours,
                                           gfStructuresInCrossSection, gfWholeStructuresInCrossSection});
    AddSection(TranslateText("Other"), {gfMaterials, gfPhreaticSurface, gfFixities, gfHinge, gfInputNodes});
    AddSection(TranslateText("Labels"),
               {gfNodeNumbers, gfStressPointNumbers, gfElementNumbers, gfMaterialNumbers, gfClusterNumbers,
                gfClusterSubClusterNumbers, gfStructureMaterialNumbers, gfGroupClusters});

    auto* Buttons = new QWidget;
    Buttons->setLayout(FButtons);
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->addWidget(new TButtonPane(Buttons));
    SetStartSize(*this, 0, 0);
    // Fixes both the minimum and the maximum size. Since the minimum height is taken away again at
    // the end, the window can be made lower but neither higher nor wider.
    setFixedSize(size());
    FinishConstruction();
    setMinimumHeight(0); // for small screens
}

void TFormQuickSettings::AddHeading(const QString& Text)
{
    auto* Heading = new QLabel(Text);
    Heading->setAlignment(Qt::AlignCenter);
    Heading->setForegroundRole(QPalette::Link); // a blue that suits light and dark
    // The gap above a heading separates it from the section before, so the first one has none.
    Heading->setContentsMargins(0, FButtons->isEmpty() ? 0 : 8, 0, 4);
    FButtons->addWidget(Heading);
}

// Visibility is looked at once, here; an action hidden later keeps its button.
void TFormQuickSettings::AddButton(QAction* MenuItem, bool EvenIfHidden)
{
    if (!MenuItem || !(MenuItem->isVisible() || EvenIfHidden))
        return;
    auto* Button = new QToolButton;
    Button->setObjectName(MenuItem->objectName());
    Button->setText(CaptionOfMenuText(MenuItem->text()));
    Button->setAutoRaise(true);
    Button->setCheckable(true);
    Button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    FButtons->addWidget(Button);

    const auto UpdateButton = [Button, MenuItem] {
        Button->setChecked(MenuItem->isChecked());
        Button->setEnabled(MenuItem->isEnabled());
    };
    UpdateButton();
    // The button is the context object, so the connection ends with it. setChecked does not emit
    // clicked, so the update cannot trigger the action again.
    connect(MenuItem, &QAction::changed, Button, UpdateButton);
    // A click has already toggled the button by itself. If the action does not change, for example
    // because it is the checked one of an exclusive group, no changed signal comes, and the second
    // call sets the button right.
    connect(Button, &QToolButton::clicked, MenuItem, [MenuItem, UpdateButton] {
        MenuItem->trigger();
        UpdateButton();
    });
}
