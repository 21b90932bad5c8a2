/*
 * Opens the window of curves over a distance and tells the user when its document, once read,
 * refuses to be shown.
 */
#include "charts/FormCSCurves.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "windows/ViewHost.h"

TFormCSCurves::TFormCSCurves(TViewHost& Host, std::unique_ptr<TVisualizationDataCSCurves> ADocument)
    : TChartWindow(Host, std::move(ADocument))
{
    for (const THostCommand Command : {THostCommand::SaveView, THostCommand::ShowSavedViews})
        if (QAction* Action = Host.Command(Command))
            FViewMenu->addAction(Action);
    AddHostCommands();
}

void TFormCSCurves::Initialize()
{
    TChartWindow::Initialize();
    const TKeepViewsOpen KeepOpen;
    // Asked only after the base has initialized. A refusal after a stop or with unreadable files
    // gives no message here.
    if (!CanShowForm() && !Document().Outcome().IsStopped && Document().Outcome().UnreadableFiles.isEmpty())
        ShowInfoMessage(Refusal(), TranslateText("Note"));
}
