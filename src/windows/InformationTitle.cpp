#include "windows/InformationTitle.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "widgets/tree/TreeDataForm.h"

#include <QVariant>

namespace {

using TKeepInformation = std::function<TShowInformation()>;
constexpr const char* KeptBy = "KeptBy";

} // namespace

TInformationTitle::TInformationTitle(QWidget& Window, TOutputProjectManager& Project, const QString& Text,
                                     TSubject Subject)
    : QObject(&Window), FProject(Project), FSubject(Subject), FVersion(Project.Watch().Version()),
      FPhasesRevision(Project.PhasesRevision()), FStep{Project.Step(), Project.Phase()},
      FPhaseName(PhaseName()), FFileName(Project.HomeProjectFileName())
{
    const auto Update = [this, &Window, Text] { Window.setWindowTitle(ProjectCaption() + " - " + Text); };
    FTitlesOutdated = Project.OnTitlesOutdated.AddHandler(Update);
    Update();
}

QString TInformationTitle::ProjectCaption() const
{
    return IsOutdated() ? FProject.WithFolder(TranslateFormat("%s (outdated)", FProject.ProjectName()))
                        : FProject.Caption();
}

bool TInformationTitle::IsOutdated() const
{
    if (FSubject == TSubject::AllPhases)
        return FPhasesRevision != FProject.PhasesRevision();
    return FVersion.StateOf(FStep, FProject.Watch().Version()) != TProjectState::Same ||
           FPhaseName != PhaseName() ||
           (FSubject == TSubject::LoadedStepAndFiles && FFileName != FProject.HomeProjectFileName());
}

QString TInformationTitle::PhaseName() const
{
    const TPhaseData* Phase = FProject.PhaseList().GetPhase(FStep.Phase);
    return Phase ? Phase->Description() : QString();
}

QWidget* NewInformationTree(QWidget* Owner, TOutputProjectManager& Project,
                            std::unique_ptr<TRootTreeNodeInfo> Root, TInformationTitle::TSubject Subject)
{
    auto* Window = new TTreeDataForm(Owner, std::move(Root), Project.OnClosing);
    const auto* Title = new TInformationTitle(*Window, Project, Window->windowTitle(), Subject);
    Window->ProjectCaption = [Title] { return Title->ProjectCaption(); };
    return Window;
}

void ShowInformationWindow(QWidget* Window, TKeepInformation Keep)
{
    Window->setProperty(KeptBy, QVariant::fromValue(std::move(Keep)));
    Window->show();
}

std::vector<TShowInformation> OpenInformation(const QWidget& Owner)
{
    std::vector<TShowInformation> Open;
    for (const QWidget* Window : Owner.findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        if (const QVariant Keep = Window->property(KeptBy); Keep.isValid() && Window->isVisible())
            Open.push_back(Keep.value<TKeepInformation>()());
    return Open;
}
