#pragma once

#include "../render/BenchWindow.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/VisualizationDataModel.h"
#include "project/OutputProjectManager.h"
#include "samples/SampleProject.h"

#include <QDir>
#include <QTemporaryDir>

// The 3D sample with about so many nodes and its last two steps. Samples are written again with every run,
// unless SORVIK_SAMPLES names a folder to keep them in.
inline QString LargeSample(std::int64_t NodeCount)
{
    EnsureApplication();
    static const QTemporaryDir Temporary;
    const QDir Folder(qEnvironmentVariable("SORVIK_SAMPLES", Temporary.path()) +
                      QString("/%1").arg(NodeCount));
    const QStringList Written = Folder.entryList({"*.Q3D"}, QDir::Files);
    return Written.isEmpty()
               ? WriteSampleProject(Folder.path(), {.Kind = skBlock, .NodeCount = NodeCount, .StepCount = 2})
               : Folder.filePath(Written[0]);
}

// A model view of a large project, without its window.
class TBenchView
{
public:
    explicit TBenchView(std::int64_t NodeCount) : FProjectFile(LargeSample(NodeCount)) {}

    // The progress of a user who waits. Without one, no other thread looks whether the files are here.
    static bool Wait(double, const QString&) { return true; }

    void Open()
    {
        FProject = std::make_unique<TOutputProjectManager>(FProjectFile, catCalculationResultsPhase);
        if (!FProject->InitializeProject(-1, Wait))
            throw std::runtime_error(FProject->Problems().toStdString());
        FDocument = TVisualizationDataModel::CreateEmpty(*FProject);
    }
    void Close()
    {
        FDocument.reset();
        FProject.reset();
    }

    TOutputProjectManager& Project() { return *FProject; }
    TVisualizationDataModel& Document() { return *FDocument; }
    TDisplayManager& Display() { return FDocument->DisplayManager(); }

    void Show(const TReportInformation& Entry, TPlotType PlotType)
    {
        Display().SetDisplayType(Entry);
        Display().SetPlotTypes();
        Display().SetPlotType(PlotType);
        Document().GetFilters(); // as the menus do
        Redraw();
    }
    void Show(TContourType Quantity, TPlotType PlotType = ptShadings)
    {
        Show(*ReportCatalogue().FindInformationOfContourType(otImage, Quantity), PlotType);
    }
    void SetIntervals(int Count)
    {
        TLegendData& Legend = Display().LegendData();
        Legend.SetManual(Legend.MinValue(), Legend.MaxValue(), Count);
    }
    // From a change up to the finished picture.
    void Redraw()
    {
        FDocument->Visualization().Invalidate();
        const auto Start = std::chrono::steady_clock::now();
        FDocument->UpdateScene();
        FSceneTime = std::chrono::steady_clock::now() - Start;
        Draw();
    }
    void Draw() { FWindow.Draw(FDocument->Renderer()); }
    void Rotate()
    {
        FDocument->PlotWorld().Rotate(0.01, 0);
        FDocument->UpdateScene();
        Draw();
    }
    // Of the last change: what remains of the time where a GPU draws the frame.
    double SceneMilliseconds() const { return FSceneTime.count(); }

private:
    QString FProjectFile;
    std::chrono::duration<double, std::milli> FSceneTime{};
    TBenchWindow FWindow;
    std::unique_ptr<TOutputProjectManager> FProject;
    std::unique_ptr<TVisualizationDataModel> FDocument;
};
