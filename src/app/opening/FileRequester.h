#pragma once

#include "app/opening/FileReaders.h"
#include "app/opening/ProjectFolders.h"
#include "app/opening/ProjectOutline.h"

#include <QFileDialog>

class TFrmProjectListView;
class TFrmProjectPreview;

// Asks the user for a project, and for a step or phase of it.
struct TFileRequester
{
    std::vector<TFileReader> FileReaders = AllFileReaders();
    bool ListviewerIsVisible = true;
    bool PreviewIsVisible = true;
    bool ShowSteps = true;

    // Before Execute: the folder or file to start at. Afterwards: the chosen file, which may also be a packed
    // project or any other file of a project. Empty when cancelled.
    QString Filename{};
    // The chosen row of the phase list, else the last thing that the project has to show, if any.
    std::optional<TStepChoice> Step{};

    bool Execute(QWidget* Owner);
    // The first one offers all kinds at once.
    QStringList Filters() const;
    // Null for a file that no reader supports.
    std::unique_ptr<TProjectOutline> LoadOutline(const QString& FileName) const;
};

// Qt's file dialog with two more panes: the project's picture and its phases.
class TProjectFileDialog : public QFileDialog
{
    Q_OBJECT
public:
    TProjectFileDialog(QWidget* Owner, const TFileRequester& Requester);

    QString SelectedFile() const;
    // Returns nullopt if the phase list is hidden or shows another file.
    std::optional<TStepChoice> SelectedOutputStep() const;
    void accept() override;

private:
    void AddPanes();
    void AddCodePages();
    void ShowProject(const QString& FileName);

    const TFileRequester& FRequester;
    TProjectIconProvider FIcons;
    QString FShownFile;
    TFrmProjectPreview* FPreviewViewer;
    TFrmProjectListView* FListViewer;
};
