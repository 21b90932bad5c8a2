#pragma once

#include "widgets/Commands.h"

class TOutputProjectManager;

// The "Project" menu of a view: tables and information about the whole project. The windows that it opens
// belong to the view.
class TProjectTables
{
public:
    TProjectTables(QWidget& OwnerForm, TOutputProjectManager& ProjectManager);

    // Appends the items of a model view.
    void FillModelMenus(QMenu& ParentMenu);

private:
    QWidget& FOwnerForm;
    TOutputProjectManager& FProjectManager;
    TCommands FCommands;
};

enum class TMaterialWindowKind { OneSet, SideBySide };

// Opens a "Material sets" window. It closes with Owner and with the project.
void ShowMaterialInformation(TOutputProjectManager& Project, TMaterialWindowKind Kind, QWidget* Owner);
