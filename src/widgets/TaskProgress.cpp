/*
 * Shows what runs while the main thread waits, and lets the user pause or stop it. The installed
 * handler waits a second by itself and then runs a modal window. A timer there drives the rest: a
 * tick asks the wait function whether it is over, accepts the dialog if so, and otherwise hands
 * the running tasks to the frames by position. A frame is therefore not bound to one task; for its
 * buttons it keeps the task of the latest refresh.
 */
#include "widgets/TaskProgress.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QProgressBar>
#include <QScreen>
#include <QScrollArea>
#include <QTimer>
#include <QToolButton>

using namespace std::chrono_literals;

namespace {

// Tasks younger than this end before anybody could read their names.
constexpr auto MinAge = 900ms;

QToolButton* IconButton(const QString& Picture, const QString& Hint, QWidget* Parent)
{
    auto* Button = new QToolButton(Parent);
    Button->setAutoRaise(true);
    Button->setIcon(SvkIcon(Picture));
    Button->setToolTip(Hint);
    return Button;
}

// Shortens to the label's width of this moment, so after a resize the text fits again from the
// next refresh on.
void ShowShortened(QLabel& Label, const QString& Text)
{
    Label.setText(Label.fontMetrics().elidedText(Text, Qt::ElideRight, Label.width()));
    Label.setToolTip(Text);
}

} // namespace

TframeTaskSimple::TframeTaskSimple(QWidget* Parent)
    : QWidget(Parent), FTaskNr(new QLabel(this)), FPicture(new QLabel(this)), FTaskName(new QLabel(this)),
      FActivity(new QLabel(this)), FProgressBar(new QProgressBar(this)),
      FPauseResume(IconButton("pause", TranslateText("Pause"), this)),
      FStop(IconButton("stop", TranslateText("Stop"), this))
{
    QFont Bold = font();
    Bold.setBold(true);
    FTaskNr->setFont(Bold);
    FPicture->setPixmap(SvkIcon("calculation").pixmap(32));
    FTaskName->setTextFormat(Qt::PlainText);
    FActivity->setTextFormat(Qt::PlainText);
    // Long names don't widen the window.
    FTaskName->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    FActivity->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    FProgressBar->setTextVisible(false);

    auto* Texts = new QVBoxLayout;
    Texts->addWidget(FTaskName);
    Texts->addWidget(FProgressBar);
    Texts->addWidget(FActivity);
    auto* Row = new QHBoxLayout(this);
    Row->addWidget(FTaskNr);
    Row->addWidget(FPicture);
    Row->addLayout(Texts, 1);
    Row->addWidget(FPauseResume);
    Row->addWidget(FStop);

    connect(FPauseResume, &QToolButton::clicked, this, &TframeTaskSimple::PauseOrResume);
    connect(FStop, &QToolButton::clicked, this, &TframeTaskSimple::Stop);
}

void TframeTaskSimple::UpdateUI(int TaskNr, int NrOfTasks, const TSvkTaskController::TTaskPointer& Task)
{
    FTask = Task;
    // One copy of the state for the whole refresh, since the task goes on meanwhile.
    const TSvkTaskInfo Info = Task->Info();
    FTaskNr->setNum(TaskNr);
    // NrOfTasks is the number of frames on show, not of running tasks: with the details hidden it
    // is 1, and the picture appears.
    FTaskNr->setVisible(NrOfTasks > 1);
    FPicture->setVisible(NrOfTasks <= 1);
    ShowShortened(*FTaskName, Info.Name);
    ShowShortened(*FActivity, Info.CurrentActivity);

    // A positive maximum also keeps the division below from dividing by zero. Progress 3 of 8
    // becomes 375 of 1000, and 9 of 8 is held at 1000.
    const bool HasProgress = Info.Flags.Has(tfHasProgress) && Info.MaxProgress > 0;
    FProgressBar->setRange(0, HasProgress ? 1000 : 0); // without a range it only shows that something goes on
    if (HasProgress)
        FProgressBar->setValue(
            int(std::lround(1000 * std::clamp(Info.CurrentProgress / Info.MaxProgress, 0., 1.))));
    FProgressBar->setEnabled(Info.State != tsPaused);
    // Starts from the frame's own palette, so the red goes once the state is left.
    QPalette Colors = palette();
    if (Info.State == tsWaitingToFinish)
        Colors.setColor(QPalette::Highlight, Qt::red);
    FProgressBar->setPalette(Colors);

    // A pause that was asked for but not reached counts too, so the user can take it back.
    const bool IsPaused = Info.State == tsPaused || Info.State == tsWaitingToPause;
    FPauseResume->setIcon(SvkIcon(IsPaused ? "resume" : "pause"));
    FPauseResume->setToolTip(TranslateText(IsPaused ? "Resume" : "Pause"));
    // A paused task keeps the button even without tfCanPause, or it could not be resumed here.
    FPauseResume->setVisible(IsPaused || Info.Flags.Has(tfCanPause));
    FStop->setVisible(Info.Flags.Has(tfCanStop));
    FStop->setEnabled(Info.State != tsWaitingToFinish);
}

void TframeTaskSimple::PauseOrResume()
{
    const TTaskState State = FTask->Info().State;
    State == tsPaused || State == tsWaitingToPause ? FTask->Resume() : FTask->Pause();
}

void TframeTaskSimple::Stop()
{
    // The task may end, and this frame with it, while the user thinks.
    const TSvkTaskController::TTaskPointer Task = FTask;
    const QString Question = Task->GetConfirmStopString();
    if (Question.isEmpty() || AskYesNo(Question, TranslateText("SORVIK")))
        Task->Stop();
}

void TfrmTaskProgress::Install()
{
    TSvkTaskController::SetOnWaitFor([](const TSvkTaskController::TWaitFor& WaitFor) {
        if (WaitFor(1000ms))
            return;
        QWidget* Owner = TopAppWindow();
        // Blocks until UpdateTaskList accepts the dialog. Owner may be null: the window then has
        // no Minimize link, and nobody is alerted.
        TfrmTaskProgress(WaitFor, Owner).exec();
        if (Owner)
            QApplication::alert(Owner); // for who went to do something else
    });
}

TfrmTaskProgress::TfrmTaskProgress(TSvkTaskController::TWaitFor WaitFor, QWidget* Parent)
    : QDialog(Parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      FWaitFor(std::move(WaitFor)), FArea(new QScrollArea), FActiveTasks(new QLabel(this)),
      FMoreInfo(new QLabel(this))
{
    setWindowTitle(TranslateText("Active tasks"));
    auto* List = new QWidget;
    FTasks = new QVBoxLayout(List);
    FTasks->setContentsMargins({});
    FArea->setWidget(List);
    FArea->setWidgetResizable(true);
    FArea->setFrameShape(QFrame::NoFrame);

    auto* Minimize = new QLabel("<a href='#'>" + TranslateText("Minimize").toHtmlEscaped() + "</a>");
    Minimize->setVisible(Parent);
    // Parent is used unchecked here; without one the link is hidden and can't be clicked.
    connect(Minimize, &QLabel::linkActivated, this, [Parent] { Parent->window()->showMinimized(); });
    auto* Bottom = new QHBoxLayout;
    Bottom->addWidget(Minimize);
    Bottom->addStretch();
    Bottom->addWidget(FActiveTasks);
    Bottom->addWidget(FMoreInfo);
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FArea, 1);
    Layout->addLayout(Bottom);
    setMinimumSize(300, 50);
    resize(417, 152);
    connect(FMoreInfo, &QLabel::linkActivated, this, [this] {
        FShowAllTasks = !FShowAllTasks;
        UpdateTaskList();
    });

    // One processor gives an interval of 250 ms and four give 105 ms; from seven on the floor of
    // 50 ms applies.
    auto* Timer = new QTimer(this);
    connect(Timer, &QTimer::timeout, this, &TfrmTaskProgress::UpdateTaskList);
    // The more processors, the less a refresh disturbs the tasks.
    Timer->start(std::max(50, int(std::lround(250 * std::pow(0.75, LogicalProcessorCount() - 1)))));
    UpdateTaskList();
}

void TfrmTaskProgress::UpdateTaskList()
{
    if (FWaitFor(0ms)) {
        accept();
        return;
    }
    auto Tasks = TSvkTaskController::RunningTasks();
    const auto Now = std::chrono::steady_clock::now();
    std::erase_if(Tasks, [&](const auto& Task) { return Now - Task->Info().StartTime < MinAge; });
    // Counted before the list is cut to one, so the texts below speak of all tasks that are older
    // than MinAge.
    const auto Count = int(Tasks.size());
    FActiveTasks->setText(Count == 1 ? TranslateText("1 task running")
                                     : TranslateFormat("%d tasks running", Count));
    FMoreInfo->setText("<a href='#'>" +
                       TranslateText(FShowAllTasks ? "(hide details)" : "(show details)").toHtmlEscaped() +
                       "</a>");
    FMoreInfo->setVisible(Count > 1);
    // The frames keep what they showed last, so the window doesn't collapse between two tasks. The
    // cut below also needs a first task.
    if (Tasks.empty())
        return;
    if (!FShowAllTasks)
        Tasks.resize(1);

    const bool NewHeight = FFrames.size() != Tasks.size();
    for (; FFrames.size() > Tasks.size(); FFrames.pop_back())
        delete FFrames.back();
    while (FFrames.size() < Tasks.size())
        FTasks->addWidget(FFrames.emplace_back(new TframeTaskSimple(this)));
    for (std::size_t Index = 0; Index < Tasks.size(); ++Index)
        FFrames[Index]->UpdateUI(int(Index) + 1, int(Tasks.size()), Tasks[Index]);
    // Left to the event loop, because the layout has yet to take in the new frames. While their
    // number stays the same, so does a height set by the user.
    if (NewHeight)
        QTimer::singleShot(0, this, &TfrmTaskProgress::FitHeight);
}

void TfrmTaskProgress::FitHeight()
{
    const QRect Screen = screen()->availableGeometry();
    QRect Place = geometry();
    // Negative when frames went away, which shrinks the window. Tasks that need 300 in a viewport
    // of 100 add 200 to the height.
    const int Missing = FTasks->sizeHint().height() - FArea->viewport()->height();
    Place.setHeight(std::min(height() + Missing, Screen.height() * 9 / 10));
    // Grows evenly up and down, but the title bar must not leave the screen at the top.
    Place.moveCenter(geometry().center());
    Place.moveTop(std::max(Place.top(), Screen.top()));
    setGeometry(Place);
}
