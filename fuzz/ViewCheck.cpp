/*
 * Builds a view's document a second time, reduces both to text lines and, for plots, a picture,
 * and reports the first difference. CheckViews() goes through the projects, and CheckProject()
 * first clears what is shown but not stored. Compare() then gets the second document from
 * OpenAgain(), evens out the scale of cuts and the layout of tables, and compares what
 * AppearanceOf() makes of both. This happens with the project's own manager and, if it opens, with
 * a newly initialized one; the text of a find tells which.
 */
#include "ViewCheck.h"

#include "WindowUser.h"
#include "app/MainWindow.h"
#include "charts/documents/VisualizationDataCurves.h"
#include "documents/PlotOutput.h"
#include "documents/VisualizationData.h"
#include "documents/cuts/CutOfDocument.h"
#include "entities/selection/SelectionManager.h"
#include "project/OpenCuts.h"
#include "project/views/StoredView.h"
#include "tablekit/TableLayout.h"
#include "tablekit/TableText.h"
#include "tables/results/TableDataBase.h"
#include "views/window/FrmVisualization.h"

#include <QCoreApplication>

namespace {

// Tables and charts leave the picture null, and two null pictures are equal, so their lines alone
// decide.
struct TAppearance
{
    QStringList Lines; // title, legend, rows
    QImage Picture{};
};

TAppearance AppearanceOf(TVisualizationDataBase& Document)
{
    TAppearance Result{{Document.DescriptionWithSubject()}};
    if (auto* Plot = dynamic_cast<TVisualizationData*>(&Document)) {
        Plot->UpdateScene();
        for (const QString& Line : Plot->DetermineTitleText())
            Result.Lines += Line;
        // arg() writes floating-point numbers with six significant digits, so limits of 0.1234561
        // and 0.1234564 count as equal.
        const TLegendData& Legend = Plot->DisplayManager().LegendData();
        Result.Lines += QString("Legend from %1 to %2 %3, %4 intervals%5")
                            .arg(Legend.MinValue())
                            .arg(Legend.MaxValue())
                            .arg(Plot->GetUnitText())
                            .arg(Legend.NumberIntervals())
                            .arg(Legend.Up() ? "" : ", reversed");
        // A fixed size, whatever the size of the window, makes both pictures comparable pixel by
        // pixel.
        Result.Picture = PlotToBitmap(*Plot, {600, 450}, {.PrintFrame = false, .FontScaling = 80});
    } else if (auto* Table = dynamic_cast<TTableDataBase*>(&Document)) {
        for (const QString& Row : GetContentAsFormattedText(Table->TableManager()))
            Result.Lines += Row.simplified(); // columns are as wide as their widest text
    } else if (auto* Chart = dynamic_cast<TChartDocument*>(&Document)) {
        for (const TChartData::TSeries& Series : Chart->ChartData().Series) {
            Result.Lines += Series.Title;
            for (const TChartData::TPoint& Point : Series.Points)
                Result.Lines += QString("%1 %2 %3").arg(Point.Step).arg(Point.X).arg(Point.Y);
        }
    }
    return Result;
}

// Null when this view is made anew from the project each time.
std::unique_ptr<TVisualizationDataBase> OpenAgain(TVisualizationDataBase& Document,
                                                  TOutputProjectManager& Project)
{
    // Curves are rebuilt from their graph without a stored view, so this test comes before the one
    // that gives up on kind None.
    if (const auto* Chart = dynamic_cast<const TVisualizationDataCurves*>(&Document))
        return std::make_unique<TVisualizationDataCurves>(Project, Chart->Graph());
    const TStoredView Stored(Document, "", true);
    if (Stored.Kind() == TViewKind::None)
        return nullptr;
    auto Result = Stored.CreateDocument(Project);
    if (!Result)
        ReportFind("its stored view does not open: " + Document.DescriptionWithSubject());
    return Result;
}

// The automatic scale of a cut isn't stored: it suits the place where the cut was when it was chosen.
void ScaleAs(TVisualizationData& Shown, TVisualizationData& Again)
{
    Shown.UpdateScene();
    const TScalingType Type = Shown.DisplayManager().GetScaleType();
    if (Type != stAutoScaling && Type != stLogAutoScaling)
        return;
    // Logarithmic stays logarithmic: stLogAutoScaling becomes stLogManualScaling with the factor
    // of the shown cut. The change goes to the second document alone; the shown one keeps its
    // type.
    const TScalingType Manual = Type == stAutoScaling ? stManualScaling : stLogManualScaling;
    TDisplayManager& Display = Again.DisplayManager();
    Display.ScaleFactors().SetScaleFactorOfType(Display.GetScaleGroup(), Manual,
                                                Shown.DisplayManager().GetScaleFactor());
    Display.SetScalingType(Manual);
}

// Does nothing unless the variable names a folder. The process number and a count that runs on
// through the process keep names apart, as in 4711-1-shown.png and 4711-1-again.png. The null
// pictures of tables and charts write no file.
void KeepPictures(const TAppearance& Shown, const TAppearance& Again)
{
    static int Count = 0;
    const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
    if (Folder.isEmpty())
        return;
    const QString Name =
        QString("%1/%2-%3-").arg(Folder).arg(QCoreApplication::applicationPid()).arg(++Count);
    Shown.Picture.save(Name + "shown.png");
    Again.Picture.save(Name + "again.png");
}

void Compare(TVisualizationDataBase& Document, TOutputProjectManager& Project, const QString& With)
{
    const auto Other = OpenAgain(Document, Project);
    if (!Other)
        return;
    Other->Initialize();
    if (CutOf(&Document))
        ScaleAs(dynamic_cast<TVisualizationData&>(Document), dynamic_cast<TVisualizationData&>(*Other));
    const QString Start = QString("differs from %1: %2: ").arg(With, Document.DescriptionWithSubject());
    if (const auto* Table = dynamic_cast<TTableDataBase*>(&Document)) {
        TTableManager& Again = dynamic_cast<TTableDataBase&>(*Other).TableManager();
        // A different number of rows is reported by itself, and the comparison goes on, so one
        // table can give two finds.
        if (Again.RowCount() != Table->TableManager().RowCount())
            ReportFind(
                Start +
                QString("%1 rows, but %2").arg(Table->TableManager().RowCount()).arg(Again.RowCount()));
        TTableLayout(Table->TableManager()).ApplyTo(Again); // which isn't stored
        // Rows are compared in order, so the second table has to be sorted again after it took
        // over the layout.
        Again.Resort();
    }

    const TAppearance Shown = AppearanceOf(Document), Again = AppearanceOf(*Other);
    if (Shown.Lines != Again.Lines) {
        // Finds the first line that differs. When one list ends early, its side is reported as an
        // empty text.
        const auto [A, B] = std::ranges::mismatch(Shown.Lines, Again.Lines);
        ReportFind(Start + QString("\"%1\", but \"%2\"")
                               .arg(A == Shown.Lines.end() ? "" : *A, B == Again.Lines.end() ? "" : *B));
    } else if (Shown.Picture != Again.Picture) {
        int Count = 0;
        for (int Y = 0; Y < Shown.Picture.height(); ++Y)
            for (int X = 0; X < Shown.Picture.width(); ++X)
                Count += Shown.Picture.pixel(X, Y) != Again.Picture.pixel(X, Y);
        ReportFind(Start + QString("%1 pixels").arg(Count));
    } else
        return;
    KeepPictures(Shown, Again);
}

void CheckProject(TOpenProject& Project)
{
    TOutputProjectManager& Manager = Project.Manager;
    if (!Manager.HasStep() || Manager.IsOutdated() || Manager.State() != TProjectState::Same)
        return;
    // These aren't stored: a selection, and what a tool shows while it is active.
    Manager.SelectionManager().RemoveAllElements();
    for (TFrmMDIViewBase* View : Project.Views.Views())
        if (auto* Plot = qobject_cast<TFrmVisualization*>(View)) {
            Plot->Tools().ResetManipulator();                        // also ends choosing curve points
            Plot->Document().VisibilityManager().EndShowingPoints(); // where choosing points has no end
        } else {
            View->SetCovered(false); // a covered table is of the step at which it was last seen
        }
    // Lets updates that the resets have posted run before anything is compared.
    QCoreApplication::processEvents();
    const std::unique_ptr<TOutputProjectManager> Fresh = Manager.GetWorkProject();
    // Without a step, the phase is opened instead: step 12 opens 12, step -1 in phase 3 opens 3.
    // If this fails, the comparison with the stored view still takes place.
    const bool IsOpen = Fresh->InitializeProject(Manager.Step() < 0 ? Manager.Phase() : Manager.Step());
    // Declared after Fresh and therefore destroyed before it; they must last until the comparisons
    // are done.
    std::vector<std::unique_ptr<TCutNumber>> Cuts; // the planes of open cuts widen the box of a 3D view
    for (const TOpenCut& Cut : Manager.OpenCuts().Cuts())
        Cuts.emplace_back(Fresh->OpenCuts().ReserveCrossSectionNumber())->Publish(Cut.Points);
    for (const TFrmMDIViewBase* View : Project.Views.Views())
        if (TVisualizationDataBase* Document = View->VisualizationData()) {
            Compare(*Document, Manager, "its stored view");
            if (IsOpen)
                Compare(*Document, *Fresh, "a fresh one");
        }
}

} // namespace

void CheckViews(TKnvOutMainForm& Form)
{
    // The try stands inside the loop, so an exception costs the remaining views of one project but
    // not the other projects.
    for (const auto& Project : Form.Projects())
        try {
            CheckProject(*Project);
        } catch (const std::exception& Error) {
            ReportFind(QString("While views are compared: ") + Error.what());
        }
}
