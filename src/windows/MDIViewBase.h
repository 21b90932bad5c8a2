#pragma once

#include "widgets/MergedMenus.h"

#include <QWidget>

class TProjectManager;

// A window inside the main window that shows something of one project, with a tab that has its title and
// icon. It never outlives the project.
class TFrmMDIViewBase : public QWidget
{
    Q_OBJECT
public:
    explicit TFrmMDIViewBase(TProjectManager& ProjectManager) : FProjectManager(ProjectManager) {}

    TProjectManager& ProjectManager() const { return FProjectManager; }

    // Its own menus, owned by the view; they join those of the main window while it is active.
    virtual std::vector<TPlacedMenu> Menus() const { return {}; }
    // The model was read anew, or a setting changed.
    virtual void ReInitializeDisplay() = 0;
    // The display units are others now.
    virtual void UnitsChanged() = 0;

Q_SIGNALS:
    // For the status bar: what lies under the mouse.
    void HintChanged(const QString& Text);

private:
    TProjectManager& FProjectManager;
};
