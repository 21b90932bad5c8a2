#pragma once

#include "app/CrashReportWindow.h"
#include "core/text/Translate.h"

#include <QAction>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <QMessageBox>
#include <QPointer>
#include <QToolBar>

#include <algorithm>
#include <vector>

// What the main window offers its user now, for tests that use all of it or anything at random.

struct TPlacedAction
{
    QString Path; // the object name, or else the texts that lead to the item
    QPointer<QAction> Action;
    QString Menu{};
};

// These end the run, start other programs, slow down drawing or change the whole test program.
inline const QStringList ActionsToAvoid{
    "mnuExit",          "mnuCloseActiveProject", "mnuCloseAllProjects", "mnuCloseWindow", "btnInput",
    "mnuManuals",       "mnuInstructionMovies",  "mnuWebSite",          "ResetLanguage",  "MnuRunTests",
    "ToggleRenderSleep"};

inline void CollectActions(const QList<QAction*>& Actions, const QString& Path,
                           std::vector<TPlacedAction>& Found)
{
    for (QAction* Action : Actions) {
        if (!Action->isVisible() || !Action->isEnabled() || Action->isSeparator())
            continue;
        const QString Place = Path + '/' + Action->text().remove('&');
        if (QMenu* Menu = Action->menu()) {
            if (Menu->inherits("TRecentFilesMenu"))
                continue;
            Q_EMIT Menu->aboutToShow();
            CollectActions(Menu->actions(), Place, Found);
        } else if (!Action->objectName().isEmpty()) {
            if (!ActionsToAvoid.contains(Action->objectName()))
                Found.push_back({Action->objectName(), Action, Path});
        } else if (!Action->text().isEmpty() && Path != "/Window") { // not the list of open views
            Found.push_back({Place, Action, Path});
        }
    }
}

// The enabled ones of the menus, the tool bars, and the keys of the main window and of the view.
inline std::vector<TPlacedAction> OfferedActions(const QMainWindow& Form, const QWidget* View)
{
    std::vector<TPlacedAction> Found;
    CollectActions(Form.menuBar()->actions(), "", Found);
    for (const QToolBar* Bar : Form.findChildren<QToolBar*>())
        if (Bar->isVisible())
            CollectActions(Bar->actions(), "bar", Found);
    CollectActions(Form.actions(), "key", Found);
    if (View) {
        CollectActions(View->actions(), "key", Found);
        for (const QWidget* Child : View->findChildren<QWidget*>())
            if (Child->isVisible())
                CollectActions(Child->actions(), "key", Found);
    }
    return Found;
}

// What a dialog reports, if it tells of an error; otherwise empty.
inline QString ErrorIn(const QDialog& Dialog)
{
    if (dynamic_cast<const TFrmCrashReport*>(&Dialog))
        return "An unexpected exception.";
    const auto* Box = qobject_cast<const QMessageBox*>(&Dialog);
    const bool IsError = Box && (Box->icon() == QMessageBox::Critical || Box->icon() == QMessageBox::Warning);
    // Correct answers to a user who clicks at random.
    constexpr const char* Refusals[] = {"Cross section does not intersect any soil elements.",
                                        "Cross section does not intersect any structures",
                                        "There is no load information to show",
                                        "There is no water load information to show",
                                        "There is no prescribed displacement information to show"};
    const bool IsRefusal = IsError && std::ranges::any_of(Refusals, [&](const char* Refusal) {
                               return Box->text().contains(TranslateText(Refusal));
                           });
    return IsError && !IsRefusal ? Box->text() : QString();
}
