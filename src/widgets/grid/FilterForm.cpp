/*
 * Runs a dialog that edits a list of filters, each in its own tab, and executes one of them.
 * SetFilters creates a frame per filter, EnterTab fills a frame from its filter on the first
 * visit, and Apply reads the current frame back before executing. Tabs, FFilterlist and FIsFilled
 * share one index, so tabs must not be moved or removed on their own.
 */
#include "widgets/grid/FilterForm.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"
#include "widgets/SvkLabel.h"
#include "widgets/grid/FilterFrames.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QTabBar>
#include <QTabWidget>

TFilterForm::TFilterForm(QWidget* Owner) : QDialog(Owner), FTabs(new QTabWidget)
{
    setWindowTitle(TranslateText("Filter"));
    FTabs->setObjectName("tcMain");
    auto* Buttons = new QHBoxLayout;
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FTabs);
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    FShowAll = AddPushButton(*Buttons, "btnEnableAll", TranslateText("&Show all"), [this] {
        FOnShowAll();
        accept();
    });
    AddPushButton(*Buttons, "btnApply", TranslateText("&Apply"), [this] { Apply(); })->setDefault(true);
    AddPushButton<TCancelButton>(*Buttons, "btnClose", TranslateText("&Cancel"), [this] { reject(); });
    // Hides the button until there is a handler, since calling an empty std::function throws.
    // FShowAll must exist by now.
    SetOnShowAll({});
    connect(FTabs, &QTabWidget::currentChanged, this, &TFilterForm::EnterTab);

    resize(560, 440);
    RestoreFormPosition(*this);
}

TFilterForm::~TFilterForm()
{
    // The tab widget is destroyed by the base class, after this class's members. A currentChanged
    // sent then would reach EnterTab with its lists gone.
    FTabs->disconnect(this);
    SaveFormPosition(*this);
}

void TFilterForm::SetFilters(TFilterList Filters)
{
    Q_ASSERT(FFilterlist.empty());
    FFilterlist = std::move(Filters);
    // Both lists must be complete before the first addTab, which already emits currentChanged and
    // so calls EnterTab.
    FIsFilled.resize(FFilterlist.size());
    for (const TFilter& Filter : FFilterlist) {
        const int Index = FTabs->addTab(CreateFilterFrame(Filter.Filter()).release(), {});
        // A tab cannot draw markup, but it can carry a label that does.
        auto* Label = new TSvkLabel(Frame(Index).Caption());
        Label->setAttribute(Qt::WA_TransparentForMouseEvents);
        Label->resize(Label->sizeHint());
        FTabs->tabBar()->setTabButton(Index, QTabBar::LeftSide, Label);
        FTabs->tabBar()->setAccessibleTabName(Index, MarkupToPlainText(Label->Caption()));
    }
    SetActiveIndex(FTabs->count() - 1);
    // The pages were created after the buttons, but come before them in the tab order.
    for (const char* Name : {"btnEnableAll", "btnApply", "btnClose"}) {
        // The focus chain is a ring, so the dialog's predecessor is its last widget. Each pass
        // moves one button to the end, which leaves the three in the order of the names.
        QWidget* Last = previousInFocusChain();
        while (Last != this && Last->focusPolicy() == Qt::NoFocus)
            Last = Last->previousInFocusChain();
        setTabOrder(Last, findChild<QWidget*>(Name));
    }
}

void TFilterForm::SetActiveIndex(int Index)
{
    FTabs->setCurrentIndex(Index);
}

void TFilterForm::SetOnShowAll(std::function<void()> OnShowAll)
{
    FOnShowAll = std::move(OnShowAll);
    FShowAll->setVisible(bool(FOnShowAll));
    FShowAll->setEnabled(bool(FOnShowAll));
}

TFilterBaseFrame& TFilterForm::Frame(int Index) const
{
    return *static_cast<TFilterBaseFrame*>(FTabs->widget(Index));
}

void TFilterForm::showEvent(QShowEvent* Event)
{
    QDialog::showEvent(Event);
    // Tab changes before the dialog was visible were skipped, so the current tab is filled now,
    // before its control gets the focus.
    EnterTab();
    if (CanShow())
        Frame(FTabs->currentIndex()).FocusMainControl();
}

void TFilterForm::EnterTab()
{
    const int Index = FTabs->currentIndex();
    if (!isVisible() || Index < 0 || FIsFilled[Index])
        return;
    // Marked first, so that a call arriving while Prepare runs returns at once.
    FIsFilled[Index] = true;
    FFilterlist[Index].Prepare();
    Frame(Index).FillFrame(FFilterlist[Index].Filter());
}

void TFilterForm::Apply()
{
    const int Index = FTabs->currentIndex();
    // When the frame reports bad input, the dialog stays open and nothing is executed.
    if (Index < 0 || !Frame(Index).ReadFrame(FFilterlist[Index].Filter()))
        return;
    FFilterlist[Index].ExecuteFilter();
    accept();
}
