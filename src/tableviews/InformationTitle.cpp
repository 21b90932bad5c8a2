/*
 * Keeps a window's title up to date and marks it as outdated once the project no longer matches
 * what was recorded at construction. PhaseName() reads FProject and FStep, so both must be
 * initialized before FPhaseName.
 */
#include "tableviews/InformationTitle.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

#include <QWidget>

TInformationTitle::TInformationTitle(QWidget& Window, TOutputProjectManager& Project, const QString& Text,
                                     TSubject Subject)
    : QObject(&Window), FProject(Project), FSubject(Subject), FVersion(Project.Watch().Version()),
      FPhasesRevision(Project.PhasesRevision()), FStep{Project.Step(), Project.Phase()},
      FPhaseName(PhaseName())
{
    // Text is copied, because the handler runs long after the constructor has returned.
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
    // For all phases the loaded step plays no part. Otherwise a renamed phase is enough to make
    // the window outdated.
    return FSubject == TSubject::AllPhases
               ? FPhasesRevision != FProject.PhasesRevision()
               : FVersion.StateOf(FStep, FProject.Watch().Version()) != TProjectState::Same ||
                     FPhaseName != PhaseName();
}

QString TInformationTitle::PhaseName() const
{
    const TPhaseData* Phase = FProject.PhaseList().GetPhase(FStep.Phase);
    return Phase ? Phase->Description() : QString();
}
