#include "views/animation/AnimationNotification.h"

#include "core/program/ProgramLaunch.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "views/animation/AnimationSettingsDialog.h"
#include "views/window/FrmVisualization.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PushButtons.h"
#include "windows/steps/SelectSteps.h"

#include <QCoreApplication>
#include <QDir>
#include <QLabel>
#include <QProgressBar>
#include <QScopeGuard>

namespace {

constexpr QSize PreviewSize{480, 360};

void OfferVideo(const TRecordedAnimation& Video, const QString& WantedName, bool OpensAtOnce)
{
    const auto& [FileName, ImageFolder] = Video;
    const QString Caption = TranslateText("Create animation");
    // On a line of its own, a usual path is not broken after "Z:".
    QString Text =
        TranslateFormat("Animation is finished and saved as %s.", u'\n' + QDir::toNativeSeparators(FileName));
    if (FileName != WantedName) {
        Text = AviFileInUseText() + u'\n' + Text;
        OpensAtOnce = false;
    }
    if (!ImageFolder.isEmpty())
        Text += u'\n' + TranslateFormat("Its frames are in %s.", QDir::toNativeSeparators(ImageFolder));
    if ((OpensAtOnce || AskYesNo(Text + u'\n' + TranslateText("Do you want to open it?"), Caption)) &&
        !ShellLaunch(FileName))
        ShowInfoMessage(Text + u'\n' + TranslateText("No program was found to open it."), Caption);
}

} // namespace

void TFrmAnimationNotification::CreateAnimation(TFrmVisualization& View)
{
    if (!View.IsModelReady())
        return;
    const TKeepViewsOpen KeepOpen;
    if (!ReadPhaseResults(&View, View.ProjectManager(), TStepNotes::All))
        return;
    View.DrawPlot(); // its legend and scale factor may be needed
    const TPlotWorld& World = View.Document().PlotWorld();
    TFrmAnimationSettings Settings(&View, View.ProjectManager(),
                                   {World.DrawingWidth(), World.DrawingHeight()});
    if (Settings.exec() != QDialog::Accepted)
        return;
    TAnimationJob Job = Settings.Job();
    Job.FontScaling = qRound(View.logicalDpiY() * View.devicePixelRatio());
    const QString Caption = TranslateText("Create animation");
    if (Job.StepList.empty())
        return ShowInfoMessage(TranslateText("No steps were selected, so no animation was created."),
                               Caption);

    const auto WithOutcome = [&](const QString& Reason) {
        return QFileInfo::exists(Job.AnimationFilename)
                   ? Reason + "\n\n" + TranslateText("The existing file was left as it was.")
                   : Reason;
    };
    try {
        const TRecordedAnimation Video =
            TFrmAnimationNotification(&View, {Job.Format.Width, Job.Format.Height})
                .Record(View.Document(), Job);
        OfferVideo(Video, Job.AnimationFilename, Settings.ShowAnimation());
    } catch (const EAnimationCancelled& Cancelled) {
        ShowInfoMessage(WithOutcome(Cancelled.Message()), Caption);
    } catch (const EAnimationStep& Error) {
        ShowErrorMessage(WithOutcome(Error.Message()), TranslateText("Error creating animations"));
    } catch (const EAviWriter& Error) {
        ShowErrorMessage(WithOutcome(Error.Message()), Caption);
    } catch (const std::bad_alloc&) {
        ShowErrorMessage(WithOutcome(TranslateText("Not enough memory for creating the animation.")),
                         Caption);
    } catch (const std::exception& Error) {
        ShowErrorMessage(WithOutcome(TranslateText("The rendering thread caused an exception. Message: ") +
                                     QString::fromUtf8(Error.what())),
                         Caption);
    }
}

TFrmAnimationNotification::TFrmAnimationNotification(QWidget* Parent, const QSize& FrameSize)
    : TPlacedDialog(Parent), FPreview(new QLabel), FStatus(new QLabel), FProgressBar(new QProgressBar)
{
    setWindowTitle(TranslateText("Processing animation"));
    setModal(true);
    FPreview->setFixedSize(FrameSize.scaled(PreviewSize, Qt::KeepAspectRatio).expandedTo({1, 1}));
    FStatus->setObjectName("lblStatus");
    FProgressBar->setMinimumWidth(PreviewSize.width());

    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(FPreview, 0, Qt::AlignCenter);
    Layout->addWidget(FStatus);
    Layout->addWidget(FProgressBar);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    FCancel =
        AddPushButton<TCancelButton>(*Buttons, "btnCancel", TranslateText("&Cancel"), [this] { reject(); });
    FinishConstruction();
}

TRecordedAnimation TFrmAnimationNotification::Record(const TVisualizationData& Document,
                                                     const TAnimationJob& Job)
{
    show();
    LetAppear(*this);
    const auto Hide = qScopeGuard([this] { hide(); });
    return RecordAnimation(
        Document, Job,
        {[this](const QString& Status, int Percent) { return ShowStatus(Status, Percent); },
         [this](const QImage& Frame) { ShowFrame(Frame); }});
}

bool TFrmAnimationNotification::ShowStatus(const QString& Status, int Percent)
{
    if (!FIsCancelled) {
        FStatus->setText(Status);
        FProgressBar->setValue(Percent);
    }
    QCoreApplication::processEvents();
    return !FIsCancelled;
}

void TFrmAnimationNotification::ShowFrame(const QImage& Frame)
{
    QPixmap Picture = QPixmap::fromImage(
        Frame.scaled(FPreview->size() * devicePixelRatio(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    Picture.setDevicePixelRatio(devicePixelRatio());
    FPreview->setPixmap(Picture);
}

void TFrmAnimationNotification::reject()
{
    FIsCancelled = true;
    FCancel->setEnabled(false);
}
