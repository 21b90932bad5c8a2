#pragma once

#include "core/MulticastEvent.h"
#include "loading/projects/ProjectVersion.h"

#include <QObject>
#include <QString>

#include <functional>
#include <memory>
#include <vector>

class QWidget;
class TOutputProjectManager;
class TRootTreeNodeInfo;

// The title of a window that goes on showing the information of the moment when it was opened: "Dam - Step
// info". When the project has newer information than that, it is "Dam (outdated) - Step info".
class TInformationTitle : public QObject
{
public:
    enum class TSubject {
        LoadedStep,
        LoadedStepAndFiles, // where they are, too: the input program saves them elsewhere
        AllPhases
    };

    // Window owns it.
    TInformationTitle(QWidget& Window, TOutputProjectManager& Project, const QString& Text, TSubject Subject);
    // The project's name in the title, for pages, too.
    QString ProjectCaption() const;

private:
    bool IsOutdated() const;
    QString PhaseName() const;

    TOutputProjectManager& FProject;
    const TSubject FSubject;
    const TProjectVersion FVersion;
    const int FPhasesRevision;
    const TStep FStep;
    const QString FPhaseName;
    const QString FFileName;
    TEventLink FTitlesOutdated;
};

// The window of an information tree, with such a title. It deletes itself when it is closed.
QWidget* NewInformationTree(QWidget* Owner, TOutputProjectManager& Project,
                            std::unique_ptr<TRootTreeNodeInfo> Root,
                            TInformationTitle::TSubject Subject = TInformationTitle::TSubject::LoadedStep);

// Shows the information of a window for a later version of the project.
using TShowInformation = std::function<void(TOutputProjectManager& Project, QWidget* Owner)>;
// Shows Window, which OpenInformation of its parent finds. That calls Keep, while the project is still open.
void ShowInformationWindow(QWidget* Window, std::function<TShowInformation()> Keep);
// The functions that show the open windows of Owner again.
std::vector<TShowInformation> OpenInformation(const QWidget& Owner);
