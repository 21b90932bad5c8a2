#pragma once

#include "visualization/settings/DisplayManager.h"
#include "widgets/Commands.h"
#include "widgets/PlacedDialog.h"

class QButtonGroup;
class QCheckBox;
class QComboBox;
class QListWidget;

// Shows and edits a display manager directly, past the rules of the menus. TCommands::StopAll on its owner
// ends its use of the manager.
class TDisplayManForm : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TDisplayManForm(QWidget* Owner);

    // Call it before showing the window. ProjectData is that of the manager's view.
    void SetDisplayMan(TDisplayManager& DisplayManager, const TDisplayManProjectData& ProjectData);
    // Called after "Update" has written everything back.
    std::function<void()> DoDraw;

private:
    QWidget* CreatePlotTypeBox();
    QLayout* CreateSwitches();
    const TReportInformation& ChosenEntry() const;
    void ShowPlotTypes(const TDisplayManager& DisplayManager);
    void DisplayTypeChanged();
    void WriteBack();

    TDisplayManager* FDisplayManager = nullptr;
    TDisplayManProjectData FProjectData;
    TCommands FCommands{*this};
    QComboBox* FDisplayType;
    QListWidget *FGeometryFlags, *FViewFlags;
    QButtonGroup* FPlotTypes;
    std::vector<QCheckBox*> FSwitches;
};
