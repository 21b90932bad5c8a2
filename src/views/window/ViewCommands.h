#pragma once

#include "catalogue/ReportInformation.h"
#include "views/menus/MenuItems.h"
#include "visualization/annotations/PlotAnnotations.h"
#include "visualization/settings/DisplayManager.h"

class QKeyEvent;
class TFrmVisualization;

class EInvalidScope : public ESvkException
{
    using ESvkException::ESvkException;
};

class EInvalidPlotAnnotation : public ESvkException
{
    using ESvkException::ESvkException;
};

// What the menu items, keys and text commands of every plot window do.
class TViewCommands
{
public:
    explicit TViewCommands(TFrmVisualization& View) : FView(View) {}

    // Binds the commands that all kinds of view have.
    void BindMenuItems();
    // Makes the item switch this flag.
    void BindGeometryFlag(TViewMenuItem Item, TGeometryFlag Flag);
    // Sets Result only for a command that it does not know. Throws EConvertError for a malformed ID.
    void HandleCommand(const QString& Command, QString& Result);
    // Enter and Esc; returns false for other keys.
    bool FormKeyDown(const QKeyEvent& Event);

    // --- What is shown
    void UpdatePlotType(TPlotType PlotType);
    // An entry of the result menus. The index selects the state parameter or formula.
    void HandleReportInformationClicked(const TReportInformation& Entry, TResultParameter Parameter);
    // The former plot stays if the user cancels the loading.
    void HandlePlotReportInformationClicked(const TReportInformation& Entry, TResultParameter Parameter);
    // Switching on a numbering of the elements switches the others off.
    void SwitchGeometryFlag(TGeometryFlag Flag);
    void Explode(TExplodeType Type, TExplodeDir Direction);

    // --- The selected structures
    // Whether any is of a kind that a structures view shows.
    bool HasSelectedStructures() const;
    // Opens the table, chart or view that suits their kind.
    void HandleStructureAction();

    // --- Annotations
    // Ties it to the current phase or step, as its scope says, and moves it to the view's or the project's
    // list. It must be in one of them.
    void HandleUpdateAnnotation(TPlotAnnotation& Annotation);
    void HandleDeleteAnnotation(const TPlotAnnotation& Annotation);

private:
    TDisplayManager& Display() const;
    void BindViewMenu();
    void BindFlags();
    void BindEntities();
    void BindTools();
    void AddKeys();
    void SwitchResultType(const QStringList& Words);
    void ToggleStressPoints();
    void ShowHeatpipeTable();
    std::unique_ptr<TPlotAnnotation> ExtractAnnotation(const TPlotAnnotation& Annotation);

    TFrmVisualization& FView;
};
