#include "app/StepsBar.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectManager.h"
#include "widgets/Pictures.h"

#include <QComboBox>
#include <QStandardItemModel>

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

    connect(FSteps, &QComboBox::activated, this, &TStepsBar::Choose);
    ShowProject(nullptr);
}

// Filling the list takes a while when there are thousands of steps.
void TStepsBar::ShowItems(std::vector<TItem> Items)
{
    if (Items == FItems)
        return;
    FItems = std::move(Items);
    FSteps->clear();
    for (const TItem& Item : FItems) {
        FSteps->addItem(Item.Text);
        static_cast<QStandardItemModel*>(FSteps->model())
            ->item(FSteps->count() - 1)
            ->setEnabled(Item.HasData);
    }
}

void TStepsBar::ShowProject(const TProjectManager* Project)
{
    std::vector<TItem> Items;
    int Current = -1;
    const TCallType CallType = Project ? Project->CallType() : catUndefined;
    if (CallType == catCalculationResults || CallType == catPreviewIntermediateResults) {
        for (const TStep& Step : Project->ExistingSteps()) {
            const TPhaseData* Phase = Project->PhaseList().GetPhase(Step.Phase);
            if (Step.Step == Project->Step())
                Current = int(Items.size());
            Items.push_back(
                {TranslateFormat("Step %d (%s)", Step.Step, Phase ? Phase->Description() : QString()),
                 Step.Step, Step.Phase});
        }
    } else if (CallType == catPreview || CallType == catWaterPreview) {
        for (int Index = 0; Index < Project->PhaseList().Count(); ++Index) {
            const TPhaseData& Phase = Project->PhaseList()[Index];
            if (Phase.ID() == Project->Phase())
                Current = Index;
            Items.push_back({Phase.Description(), -1, Phase.ID(), Phase.HasPreviewData});
        }
    }
    ShowItems(std::move(Items));
    FSteps->setCurrentIndex(Current);
    FSteps->setEnabled(FSteps->count() > 0);
    UpdateButtons();
}

int TStepsBar::ItemBeside(int Way) const
{
    int Item = FSteps->currentIndex() + Way;
    while (Item >= 0 && Item < FSteps->count() && !FItems[Item].HasData)
        Item += Way;
    return Item < FSteps->count() ? Item : -1;
}

void TStepsBar::UpdateButtons()
{
    FPrevious->setEnabled(ItemBeside(-1) >= 0);
    FNext->setEnabled(ItemBeside(1) >= 0);
}

void TStepsBar::ChooseBeside(int Way)
{
    if (const int Item = ItemBeside(Way); Item >= 0)
        Choose(Item);
}

void TStepsBar::Choose(int Item)
{
    FSteps->setCurrentIndex(Item);
    UpdateButtons();
    Q_EMIT StepChosen(FItems[Item].Step, FItems[Item].Phase);
}
