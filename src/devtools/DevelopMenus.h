#pragma once

#include "widgets/Commands.h"

#include <QObject>

class TFrmVisualization;
class TOutputProjectManager;
struct TRenderedView;

// The developers' items in the "Develop" menu of a plot window. Nothing makes that menu visible; its actions
// work when they are triggered. An item that does not apply to the project does nothing, and a failure is
// left to the application's handler.
class TDevelopMenus : public QObject
{
public:
    // Appends the items to the menu of an initialized window, which owns this object.
    static void FillMenus(TFrmVisualization& OwnerForm);

private:
    explicit TDevelopMenus(TFrmVisualization& OwnerForm);

    void Add(const char* Name, const char* Caption, std::function<void()> Run);
    void AddViewItems();
    void AddExports();
    void AddTexts();
    void AddTools();

    TOutputProjectManager& Project() const;
    // Up to date.
    const TRenderedView& Scene() const;
    // The project's name with this extension, in the current folder or beside the project file.
    QString WorkFile(const char* Extension) const;
    QString ProjectFile(const QString& Name) const;

    void ShowDisplayManager();
    void EditGridSize();
    template <typename TDumper> void Dump(const char* Extension);
    void StructureToText();
    void PrepareAllQuantities();
    void ShowHistogram(std::vector<double> Values);
    void ShowStructureChart();
    void SubdivideMesh();

    TFrmVisualization& FOwnerForm;
    QMenu& FMenu;
    TCommands FCommands;
};
