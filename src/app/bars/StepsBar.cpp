#include "app/bars/StepsBar.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectManager.h"
#include "widgets/Pictures.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QScrollBar>
#include <QStandardItemModel>

namespace {

// Its list is as wide as its texts, and is brought up to date before it drops down.
class TStepsComboBox : public QComboBox
{
public:
    explicit TStepsComboBox(std::function<void()> OnDropDown) : FOnDropDown(std::move(OnDropDown)) {}

    void showPopup() override
    {
        FOnDropDown();
        constexpr int MeasuredItems = 100;
        int Width = 0;
        for (int Item = 0; Item < std::min(count(), MeasuredItems); ++Item)
            Width = std::max(Width, fontMetrics().horizontalAdvance(itemText(Item)));
        view()->setMinimumWidth(Width + 3 * view()->verticalScrollBar()->sizeHint().width());
        QComboBox::showPopup();
    }

private:
    std::function<void()> FOnDropDown;
};

} // namespace

TStepsBar::TStepsBar(QWidget* Parent)
    : QToolBar(TranslateText("Steps"), Parent),
      FSteps(new TStepsComboBox([this] { RefreshIntermediateSteps(); }))
{
    setObjectName("StepsBar");
    addAction(FCommands.Add(
        {.Name = "tbStepPhases",
         .IsEnabled = [this] { return FProject && FProject->CallType() == catCalculationResults; },
         .IsChecked = [this] { return ListsPhases(); },
         .Run = [this] { SwitchStepsAndPhases(); }}));

    FSteps->setObjectName("cbSteps");
    FSteps->setToolTip(TranslateText("Displayed step"));
    FSteps->setMaxVisibleItems(12);
    FSteps->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    FSteps->setMinimumContentsLength(24);
    FSteps->setFocusPolicy(Qt::TabFocus); // the keys stay with the view
    addWidget(FSteps);
    connect(FSteps, &QComboBox::activated, this, &TStepsBar::Choose);

    addAction(FCommands.Add({.Name = "mnuPreviousStep",
                             .Text = TranslateText("Previous Step/Phase"),
                             .Shortcuts = {Qt::CTRL | Qt::Key_Up},
                             .Icon = "previous",
                             .IsEnabled = [this] { return ItemBeside(-1) >= 0; },
                             .Run = [this] { PreviousStep(); }}));
    addAction(FCommands.Add({.Name = "mnuNextStep",
                             .Text = TranslateText("Next Step/Phase"),
                             .Shortcuts = {Qt::CTRL | Qt::Key_Down},
                             .Icon = "next",
                             .IsEnabled = [this] { return ItemBeside(1) >= 0 || IsCalculating(); },
                             .Run = [this] { NextStep(); }}));
    FLoaded.setSingleShot(true);
    FLoaded.setInterval(50); // by then the waiting presses have come, and the step is drawn
    connect(&FLoaded, &QTimer::timeout, this, [this] { FDropsRepeats = false; });
    QCoreApplication::instance()->installEventFilter(this);
    ShowProject(nullptr);
    setMinimumWidth(sizeHint().width()); // in a narrow window the other bars give way
}

void TStepsBar::ShowProject(TProjectManager* Project)
{
    FProject = Project;
    Refill();
}

bool TStepsBar::IsCalculating() const
{
    return FProject && FProject->CallType() == catPreviewIntermediateResults;
}

bool TStepsBar::ListsPhases() const
{
    return !FProject || FProject->CallType() == catCalculationResults ? FPrefersPhases : !IsCalculating();
}

std::vector<TStepsBar::TItem> TStepsBar::PhaseItems() const
{
    const bool HasSteps = FProject->CallType() == catCalculationResults;
    std::vector<TItem> Items;
    for (int Index = 0; Index < FProject->PhaseList().Count(); ++Index) {
        const TPhaseData& Phase = FProject->PhaseList()[Index];
        // The current phase may be shown at another step than its last.
        const int Step = Phase.ID() == FProject->Phase() ? FProject->Step() : Phase.LastStep;
        QString Text = Phase.Description();
        if (HasSteps && Phase.NrSteps() > 0)
            Text += u' ' + TranslateFormat("(Step %d)", Step);
        Items.push_back({Text, -1, Phase.ID(), HasSteps ? Phase.HasResults : Phase.HasPreviewData});
    }
    return Items;
}

std::vector<TStepsBar::TItem> TStepsBar::StepItems() const
{
    std::vector<TItem> Items;
    for (const TStep& Step : FProject->ExistingSteps()) {
        const TPhaseData* Phase = FProject->PhaseList().GetPhase(Step.Phase);
        Items.push_back({TranslateFormat("Step %d (%s)", Step.Step, Phase ? Phase->Description() : QString()),
                         Step.Step, Step.Phase});
    }
    return Items;
}

void TStepsBar::Refill()
{
    const TCallTypeSet WithSteps{catWaterPreview, catPreview, catCalculationResults,
                                 catPreviewIntermediateResults};
    std::vector<TItem> Items;
    if (FProject && WithSteps.Has(FProject->CallType()))
        Items = ListsPhases() ? PhaseItems() : StepItems();
    // Filling the list takes a while when there are thousands of steps.
    if (Items != FItems) {
        FItems = std::move(Items);
        FSteps->clear();
        for (const TItem& Item : FItems) {
            FSteps->addItem(Item.Text);
            static_cast<QStandardItemModel*>(FSteps->model())
                ->item(FSteps->count() - 1)
                ->setEnabled(Item.HasData);
        }
    }
    const auto Current = std::ranges::find_if(FItems, [&](const TItem& Item) {
        return Item.Step < 0 ? Item.Phase == FProject->Phase() : Item.Step == FProject->Step();
    });
    FSteps->setCurrentIndex(Current == FItems.end() ? -1 : int(Current - FItems.begin()));
    FSteps->setEnabled(!FItems.empty());
    UpdateStepsHint();
    FCommands.Update();
}

void TStepsBar::RefreshIntermediateSteps()
{
    if (!IsCalculating() || FProject->IsLoading())
        return;
    FProject->ReloadPhaseData();
    Refill();
}

void TStepsBar::SwitchStepsAndPhases()
{
    FPrefersPhases = !FPrefersPhases;
    Refill();
    if (FPrefersPhases && FSteps->currentIndex() >= 0)
        Choose(FSteps->currentIndex());
}

void TStepsBar::UpdateStepsHint()
{
    const bool Phases = ListsPhases();
    QAction* Switch = FCommands.Find("tbStepPhases");
    Switch->setIcon(SvkIcon(Phases ? "phases" : "steps"));
    Switch->setText(Phases ? TranslateText("Switch between phases") : TranslateText("Switch between steps"));

    const QStringList Lines =
        Phases
            ? QStringList{TranslateText("Change current phase"), TranslateText("Ctrl+Up for previous phase"),
                          TranslateText("Ctrl+Down for next phase")}
            : QStringList{TranslateText("Change current step"), TranslateText("Ctrl+Up for previous step"),
                          TranslateText("Ctrl+Down for next step")};
    for (QAction* Action : {PreviousAction(), NextAction()})
        Action->setToolTip(FItems.size() < 2 ? QString() : Lines.join(u'\n'));
}

int TStepsBar::ItemBeside(int Way) const
{
    int Item = FSteps->currentIndex() + Way;
    while (Item >= 0 && Item < FSteps->count() && !FItems[Item].HasData)
        Item += Way;
    return Item < FSteps->count() ? Item : -1;
}

void TStepsBar::NextStep()
{
    if (ItemBeside(1) < 0)
        RefreshIntermediateSteps();
    ChooseBeside(1);
}

void TStepsBar::ChooseBeside(int Way)
{
    if (const int Item = ItemBeside(Way); Item >= 0)
        Choose(Item);
}

void TStepsBar::Choose(int Item)
{
    FSteps->setCurrentIndex(Item);
    FDropsRepeats = true;
    Q_EMIT StepChosen(FItems[Item].Step, FItems[Item].Phase);
    FLoaded.start();
}

bool TStepsBar::eventFilter(QObject* Watched, QEvent* Event)
{
    if (Event->type() == QEvent::ShortcutOverride || Event->type() == QEvent::KeyPress) {
        const auto* Key = static_cast<QKeyEvent*>(Event);
        for (const QAction* Action : {PreviousAction(), NextAction()}) {
            if (Action->shortcut() != QKeySequence(Key->keyCombination()))
                continue;
            if (!Key->isAutoRepeat())
                FHeldKeyIsOurs = Action->isEnabled();
            else if (FHeldKeyIsOurs && (FDropsRepeats || !Action->isEnabled())) {
                Event->accept();
                return true;
            }
        }
    }
    return QToolBar::eventFilter(Watched, Event);
}
