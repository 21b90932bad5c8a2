/*
 * Opens a sample project for a test and drives one plot of it from code. A TView owns the project
 * and the document built on it; both Show methods choose a result and a plot type and then rebuild
 * the scene. Filter sets up and runs a filter but leaves the scene alone, so the caller updates it
 * where that matters.
 */
#pragma once

#include "catalogue/ReportCatalogue.h"
#include "documents/VisualizationDataModel.h"
#include "project/OutputProjectManager.h"
#include "support/OpenedSample.h"

inline std::unique_ptr<TOutputProjectManager> Open(TSampleKind Kind, const QString& File = {})
{
    auto Project = std::make_unique<TOutputProjectManager>(File.isEmpty() ? SampleFile(Kind) : File,
                                                           catCalculationResults);
    if (!Project->InitializeProject(TSampleModel(Kind).LastStep()))
        throw std::runtime_error(Project->Problems().toStdString());
    return Project;
}

// A model view of a sample at its last step.
struct TView
{
    explicit TView(TSampleKind Kind, const QString& File = {}) : Project(Open(Kind, File))
    {
        Document.Initialize();
    }

    void Show(const TReportInformation& Entry, TPlotType PlotType)
    {
        Display.SetDisplayType(Entry);
        Display.SetPlotTypes();
        Display.SetPlotType(PlotType);
        Document.Initialize();
        Document.UpdateScene();
    }
    void Show(TContourType Quantity, TPlotType PlotType = ptShadings)
    {
        Show(*ReportCatalogue().FindInformationOfContourType(otImage, Quantity), PlotType);
    }
    std::string Title(int Line) const { return Document.DetermineTitleText()[Line].toStdString(); }
    void ShowInMillimetres()
    {
        Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
        Project->DisplayUnitsChanged();
        Document.ReInitialize();
        Document.UpdateScene();
    }
    template <typename T = TValueFilter> void Filter(int Index, const std::function<void(T&)>& SetUp)
    {
        const TFilterList Filters = Document.GetFilters();
        // The cast to a reference throws std::bad_cast when the filter at Index is no T, so a
        // wrong Index stops the test.
        SetUp(dynamic_cast<T&>(Filters.at(Index).Filter()));
        Filters[Index].ExecuteFilter();
    }

    // Comes first because the members below are initialized from it in this order, and are
    // destroyed before it.
    std::unique_ptr<TOutputProjectManager> Project;
    TVisualizationDataModel Document{*Project, nullptr, nullptr};
    TDisplayManager& Display = Document.DisplayManager();
    const TMesh& Mesh = Project->DataModel().Mesh;
};
