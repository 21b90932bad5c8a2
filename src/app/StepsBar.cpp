#include "app/StepsBar.h"

#include "core/Translate.h"
#include "loading/ProjectManager.h"
#include "widgets/Pictures.h"

#include <QComboBox>
#include <QStandardItemModel>

namespace {

enum TItemData : int { StepRole = Qt::UserRole, PhaseRole };

} // namespace

TStepsBar::TStepsBar(QWidget* Parent) : QToolBar(TranslateText("Steps"), Parent), FSteps(new QComboBox)
{
    setObjectName("StepsBar");
    FSteps->setObjectName("cbSteps");
    FSteps->setToolTip(TranslateText("Displayed step"));
    FSteps->setMaxVisibleItems(12);
    FSteps->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    FSteps->setMinimumContentsLength(30);
    addWidget(FSteps);

    // Without a menu item they work all the same: their shortcuts belong to the window.
    FPrevious =
        addAction(SvkIcon("previous"), TranslateText("Previous Step/Phase"), this, &TStepsBar::PreviousStep);
    FPrevious->setShortcut(Qt::CTRL | Qt::Key_Up);
    FNext = addAction(SvkIcon("next"), TranslateText("Next Step/Phase"), this, &TStepsBar::NextStep);
    FNext->setShortcut(Qt::CTRL | Qt::Key_Down);
    for (QAction* Action : {FPrevious, FNext})
        Action->setToolTip(Action->text() + " (" + Action->shortcut().toString(QKeySequence::NativeText) +
                           ')');

    connect(FSteps, &QComboBox::activated, this, [this] {
        UpdateButtons();
        Q_EMIT StepChosen(FSteps->currentData(StepRole).toInt(), FSteps->currentData(PhaseRole).toInt());
    });
    ShowProject(nullptr);
}

void TStepsBar::AddItem(const QString& Text, int Step, int Phase, bool HasData)
{
    FSteps->addItem(Text, Step);
    const int Item = FSteps->count() - 1;
    FSteps->setItemData(Item, Phase, PhaseRole);
    static_cast<QStandardItemModel*>(FSteps->model())->item(Item)->setEnabled(HasData);
}

void TStepsBar::ShowProject(const TProjectManager* Project)
{
    FSteps->clear();
    const TCallType CallType = Project ? Project->CallType() : catUndefined;
    if (CallType == catCalculationResults || CallType == catPreviewIntermediateResults) {
        for (const TStep& Step : Project->ExistingSteps()) {
            const TPhaseData* Phase = Project->PhaseList().GetPhase(Step.Phase);
            AddItem(TranslateFormat("Step %d (%s)", Step.Step, Phase ? Phase->Description() : QString()),
                    Step.Step, Step.Phase, true);
        }
        FSteps->setCurrentIndex(FSteps->findData(Project->Step(), StepRole));
    } else if (CallType == catPreview || CallType == catWaterPreview) {
        for (int Index = 0; Index < Project->PhaseList().Count(); ++Index) {
            const TPhaseData& Phase = Project->PhaseList()[Index];
            AddItem(Phase.Description(), -1, Phase.ID(), Phase.HasPreviewData);
        }
        FSteps->setCurrentIndex(FSteps->findData(Project->Phase(), PhaseRole));
    }
    FSteps->setEnabled(FSteps->count() > 0);
    UpdateButtons();
}

int TStepsBar::ItemBeside(int Way) const
{
    const auto* Items = static_cast<const QStandardItemModel*>(FSteps->model());
    int Item = FSteps->currentIndex() + Way;
    while (Item >= 0 && Item < FSteps->count() && !Items->item(Item)->isEnabled())
        Item += Way;
    return Item < FSteps->count() ? Item : -1;
}

void TStepsBar::UpdateButtons()
{
    FPrevious->setEnabled(ItemBeside(-1) >= 0);
    FNext->setEnabled(ItemBeside(1) >= 0);
}

void TStepsBar::Choose(int Way)
{
    if (const int Item = ItemBeside(Way); Item >= 0) {
        FSteps->setCurrentIndex(Item);
        Q_EMIT FSteps->activated(Item);
    }
}
