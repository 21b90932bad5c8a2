/*
 * Adds the developers' items to the test menu of a plot window and carries them out. The
 * constructor adds four groups, and each item goes through Add, which wraps its action in a check
 * that the model is ready. Actions look up the project, document and scene through the window when
 * they run, so they work on what it holds then. Exports redraw the scene or load the results they
 * need before they write. Items that read data or open a modal dialog mostly hold a TKeepViewsOpen
 * for that time, and subdividing the mesh ends by closing the project's views.
 */
#include "devtools/DevelopMenus.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/TextFile.h"
#include "core/text/Translate.h"
#include "devtools/CatalogueTexts.h"
#include "devtools/Histogram.h"
#include "devtools/windows/DisplayManForm.h"
#include "devtools/windows/FormHistogram.h"
#include "devtools/windows/GridResultSizeForm.h"
#include "devtools/windows/PhaseTreeForm.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "exporters/model/CodeExporter.h"
#include "exporters/model/JSONExporter.h"
#include "exporters/model/STLExporter.h"
#include "exporters/model/VolumeDumpers.h"
#include "exporters/scene/CanvasRenderer.h"
#include "exporters/scene/PovRenderer.h"
#include "exporters/scene/SilverlightRenderer.h"
#include "exporters/scene/VisualizationGeometryRenderer.h"
#include "exporters/scene/WebGLRenderer.h"
#include "exporters/submesh/SubMeshExporter.h"
#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "selftest/BuiltInTests.h"
#include "selftest/TestCoverage.h"
#include "storage/project/FileParts.h"
#include "views/window/FrmVisualization.h"
#include "widgets/Clipboard.h"
#include "widgets/LoadingNotice.h"
#include "widgets/MessageBoxes.h"
#include "windows/OutputViewList.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"
#include "windows/steps/SelectSteps.h"

#include <QDir>
#include <QMainWindow>

void TDevelopMenus::FillMenus(TFrmVisualization& OwnerForm)
{
    // The pointer can be dropped because the window is the QObject parent and deletes it. Nothing
    // guards against a second call, which would append the items again.
    new TDevelopMenus(OwnerForm);
}

// The menu is fetched while the members are initialized, so the window must have its menus by
// then.
TDevelopMenus::TDevelopMenus(TFrmVisualization& OwnerForm)
    : QObject(&OwnerForm), FOwnerForm(OwnerForm), FMenu(OwnerForm.ViewMenus().Menu(mnuTest)),
      FCommands(OwnerForm)
{
    // The order here is the order in the menu. A separator precedes the first group too, which
    // sets it apart from items that are already there.
    for (const auto AddGroup : {&TDevelopMenus::AddViewItems, &TDevelopMenus::AddExports,
                                &TDevelopMenus::AddTexts, &TDevelopMenus::AddTools}) {
        FMenu.addSeparator();
        (this->*AddGroup)();
    }
}

// --- The items. Their captions are not translated.

void TDevelopMenus::Add(const char* Name, const char* Caption, std::function<void()> Run)
{
    // Readiness is tested at each trigger and not when the menu is filled, since the model may
    // become ready later. Until then the item silently does nothing.
    FCommands.Add(FMenu, {.Name = Name, .Text = Caption, .Run = [this, Run = std::move(Run)] {
                              if (FOwnerForm.IsModelReady())
                                  Run();
                          }});
}

void TDevelopMenus::AddViewItems()
{
    Add("mnuDisplayView", "Display view", [this] { ShowDisplayManager(); });
    Add("mnuGridSize", "Grid size", [this] { EditGridSize(); });
    // Thrown on purpose and not caught here, so that it travels the same way as a real failure in
    // an item.
    Add("mnuException", "Exception", [] { throw ESvkException("Test if exception handling works"); });
}

void TDevelopMenus::AddExports()
{
    Add("mnuExportPOV", "Export POV", [this] { TPovRenderer(Scene(), WorkFile(".pov")).Render(); });
    Add("mnuExportVisualizationData", "Export Visualization Data", [this] {
        // The option must be set before Render, which is why this renderer has a name while the
        // others are temporaries.
        TVisualizationGeometryRenderer Renderer(Scene());
        Renderer.SkipLines = false;
        Renderer.Render();
    });
    Add("mnuExportSilverlight", "Export Silverlight",
        [this] { TSilverlightRenderer(Scene(), WorkFile(".xaml")).Render(); });
    Add("mnuExportWebGL", "Export WebGL", [this] { TWebGLRenderer(Scene(), WorkFile(".txt")).Render(); });
    Add("mnuExportJSON", "Export JSON", [this] {
        // The name is taken from the project file itself: its folder and stem with another
        // extension.
        const TFileParts Parts(Project().ProjectDir().Project());
        // The project type is tested first, so a 3D project does not load results for nothing. The
        // export starts only if the three quantities could be prepared.
        if (!Project().Is3D() && Project().PrepareResultData({ctUx, ctdUx, ctPUx}))
            TJSONExporter::Export(Project(), Parts.Folder + Parts.Stem + ".json");
    });
    Add("mnuExportCanvas", "Export HTML Canvas",
        [this] { TCanvasRenderer(Scene(), WorkFile(".html")).Render(); });
    Add("mnuExportSTL", "Export STL", [this] {
        // Needs the model but no results, so nothing is prepared first.
        if (Project().Is3D())
            TSTLExporter::Export(Project().DataModel(), ProjectFile(Project().ProjectName() + ".stl"));
    });
    Add("mnuDumpRaw", "Dump raw", [this] { Dump<TRawDumper>(".raw"); });
    Add("mnuDumpDF3", "Dump df3", [this] { Dump<TDF3Dumper>(".df3x"); });
    Add("mnuCodeExport", "Code export", [this] {
        TCodeExporter::Export(ProjectFile(Project().ProjectName() + TCodeExporter::Extension), Project());
    });
}

void TDevelopMenus::AddTexts()
{
    Add("mnuStructureToText", "Structure to text", [this] { StructureToText(); });
    // The catalogue is the same for each project, but the units in the text come from the open
    // one.
    Add("mnuContourInMenu", "Contour in Menu", [this] {
        PutOnClipboard(ContourInMenuText(ReportCatalogue().Entries(), Project().DataModel().GenInfo));
    });
    Add("mnuContourOptions", "Contour options",
        [this] { PutOnClipboard(ContourOptionsText(Project().DataModel().GenInfo)); });
    Add("mnuTestPrepareContourType", "Test prepare countourtype", [this] { PrepareAllQuantities(); });
    // Uses nothing of the project, yet Add still makes it wait for a model that is ready.
    Add("mnuExportResultsToWiki", "Export possible results to wiki",
        [] { PutOnClipboard(PossibleResultsWikiText(ReportCatalogue().Entries())); });
}

void TDevelopMenus::AddTools()
{
    Add("mnuHistogram", "Histogram", [this] { ShowHistogram(FOwnerForm.Document().GetValues()); });
    // Corners and other nodes get separate histograms, because their counts lie in different
    // ranges: a mid node is shared by fewer elements.
    Add("mnuCornerNodeHistogram", "Corner node influences histogram",
        [this] { ShowHistogram(NodeInfluenceCounts(Project().DataModel().Mesh, TNodeKind::Corner)); });
    Add("mnuMidNodeHistogram", "Mid node influences histogram",
        [this] { ShowHistogram(NodeInfluenceCounts(Project().DataModel().Mesh, TNodeKind::Other)); });
    Add("mnuStructureChart", "Structure chart", [this] { ShowStructureChart(); });
    Add("mnuTestCoverage", "Result used in unittests", [] {
        // Without a coverage object the clipboard keeps what it had.
        if (const TTestCoverage* Coverage = TestCoverage())
            PutOnClipboard(Coverage->ToString());
    });
    Add("mnuPhaseTree", "Phase tree", [this] {
        const TKeepViewsOpen KeepOpen;
        TPhaseTreeForm(&FOwnerForm, Project().PhaseList()).exec();
    });
    // It shows nothing: a place for a breakpoint.
    Add("mnuTestMat", "test mat",
        [this] { GetUDSMStateVariable(GetSoilMaterial(*Project().DataModel().Materials, 2), 1); });
    // This item and the next one run the same action.
    Add("mnu4NMesh", "4N Mesh", [this] { SubdivideMesh(); });
    Add("mnuSubdivideMesh", "Subdivide Mesh", [this] { SubdivideMesh(); });
}

TOutputProjectManager& TDevelopMenus::Project() const
{
    return FOwnerForm.ProjectManager();
}

// --- Files

const TRenderedView& TDevelopMenus::Scene() const
{
    // Drawn first, so that an export shows the present settings. The view returned belongs to the
    // document's renderer; the exporters use it at once and do not own it.
    FOwnerForm.DrawPlot();
    return FOwnerForm.Document().Renderer().View();
}

QString TDevelopMenus::WorkFile(const char* Extension) const
{
    return QDir::current().filePath(Project().ProjectName() + Extension);
}

QString TDevelopMenus::ProjectFile(const QString& Name) const
{
    return QDir(Project().ProjectDir().HomeProjectDir()).filePath(Name);
}

template <typename TDumper> void TDevelopMenus::Dump(const char* Extension)
{
    // Dumps the quantity that the window shows at this moment.
    const TReportInformation& Entry = FOwnerForm.DisplayManager()->DisplayType();
    // The order matters: the entry must have a scalar before its primary quantity is asked for,
    // and the results must be loaded before the dumper reads them. If one test fails, no file is
    // written.
    if (Project().Is3D() && Entry.HasScalar() && Project().PrepareResultData({Entry.PrimaryContourType()}))
        TDumper(Project().ResultData()).Execute(WorkFile(Extension), Entry.PrimaryContourType());
}

void TDevelopMenus::StructureToText()
{
    TSvkTextFile File(ProjectFile("structures.txt"));
    File.OpenWrite(encUTF8);
    Project().DataModel().Structures.ForEach(
        [&](const TStructure& Structure) { File.WriteLine(Structure.ToString()); });
    File.Close();
}

// Replaces the calculation files by those of a finer mesh. Each way out before the last line
// leaves the views open: a refusal, user files that are not ready for closing, an export that
// returns false, or an ESubMesh.
void TDevelopMenus::SubdivideMesh()
{
    const QString Caption = TranslateText("Subdivide Mesh");
    TOutputViewList& Views = FOwnerForm.Host().ViewList(Project());
    try {
        // Lives until the end of the try block, so it is gone again when the views are closed
        // below.
        const TKeepViewsOpen KeepOpen;
        // Made before the question, so that an ESubMesh from here is reported without first asking
        // the user to confirm.
        TSubMeshExporter Exporter(Project().ProjectDir(), Project().DataModel());
        if (!AskOkCancelWarning(
                TranslateFormat(
                    "This rewrites the calculation files of %s with 8 times as many elements, and "
                    "closes the project. It must then be calculated again. The present files, with the "
                    "results, charts, annotations and saved views, are kept as backups in its data folder.",
                    Project().ProjectName()),
                Caption))
            return;
        if (!Project().UserFiles().PrepareClosing()) // or closing would bring back points of the old mesh
            return;
        // The notice exists just for the export. It is passed by reference, so that the exporter
        // reports to this object and not to a copy of it.
        if (TLoadingNotice Notice(&FOwnerForm.Host().MainForm()); !Exporter.Export(std::ref(Notice)))
            return;
    } catch (const ESubMesh& Error) {
        return ShowErrorMessage(Error.Message(), Caption);
    }
    // Reached only after a successful export, when the open views still show the old mesh.
    Views.CloseAllViews();
}

// --- The view

void TDevelopMenus::ShowDisplayManager()
{
    // Shown without blocking the window, so it cannot live on the stack; it deletes itself when it
    // is closed.
    auto* Form = new TDisplayManForm(&FOwnerForm);
    Form->setAttribute(Qt::WA_DeleteOnClose);
    TDisplayManager& Display = FOwnerForm.Document().DisplayManager();
    Form->SetDisplayMan(Display, TDisplayManager::FillDisplayManProjectData(Project().ResultData()));
    Form->DoDraw = [this, &Display] { // the caption and the menus follow too
        // A copy of the entry is passed, so that the handler does not hold a reference into the
        // manager while it changes the display type.
        FOwnerForm.Commands().HandlePlotReportInformationClicked(TReportInformation(Display.DisplayType()),
                                                                 Display.Parameter);
    };
    Form->show();
}

void TDevelopMenus::EditGridSize()
{
    const TKeepViewsOpen KeepOpen;
    TDisplayManager& Display = FOwnerForm.Document().DisplayManager();
    const TBox& Bounds = Project().DataModel().Mesh.Bounds();
    TGridResultSizeForm Form(&FOwnerForm);
    // The last argument is the size of the model in each direction, not its position.
    Form.SetGridData(Project().Is3D() ? grtxyz : grtxy, Display.ResultGridOffSet, Display.ResultGridStep,
                     Bounds.Max - Bounds.Min);
    // The settings are written after this test, so cancelling needs nothing to be restored.
    if (Form.exec() != QDialog::Accepted)
        return;
    Display.ResultGridOffSet = Form.GetResultGridOffSet();
    Display.ResultGridStep = Form.GetResultGridStep();
    FOwnerForm.Redraw(vcmAllChanged);
}

void TDevelopMenus::PrepareAllQuantities()
{
    const TKeepViewsOpen KeepOpen;
    for (int Number = 0; Number < ContourTypeCount; ++Number) {
        // The try stands inside the loop, so that one quantity that cannot be loaded does not keep
        // the later ones from being tried. Other exceptions do end the loop.
        try {
            Project().PrepareResultData({TContourType(Number)});
        } catch (const EDataLoader&) {
            // No view can ask for this one. The project reports by itself what it fails to read.
        }
    }
}

void TDevelopMenus::ShowHistogram(std::vector<double> Values)
{
    const TKeepViewsOpen KeepOpen;
    TFormHistogram Form(&FOwnerForm);
    Form.SetValues(std::move(Values));
    Form.exec();
}

void TDevelopMenus::ShowStructureChart()
{
    // Null for a window that shows something other than structures; the item then does nothing.
    const auto* Document = dynamic_cast<const TVisualizationDataStructures*>(&FOwnerForm.Document());
    if (!Document)
        return;
    const TKeepViewsOpen KeepOpen;
    // The phase results are read before the dialog opens. If that returns false, there is nothing
    // to choose from and the item stops.
    if (!ReadPhaseResults(&FOwnerForm, Project(), TStepNotes::All))
        return;
    TFormSelectSteps Dialog(&FOwnerForm, Project());
    // Accepting without a chosen step counts as cancelling.
    if (Dialog.exec() != QDialog::Accepted || Dialog.GetSelectedStep().empty())
        return;

    TViewFactory& Factory = FOwnerForm.Host().ViewFactory();
    const TStructureChoice Structures{
        ElementTypesToStructureTypes(Project().Is3D(), Document->StructureTypes()),
        Document->StructureIndices()};
    // A cut is also a structures document and has passed the cast above. It is told apart here
    // because its chart needs the points of the cross-section as well.
    if (const auto* Cut = dynamic_cast<const TVisualizationDataCSStructures*>(Document))
        Factory.AddStructureCSCurvesView(Project(), Document->DisplayManager(), Structures,
                                         Cut->CrossSectionData().GetCSPoints(), Dialog.GetSelectedStep());
    else
        Factory.AddStructureCurvesView(Project(), Document->DisplayManager(), Structures,
                                       Dialog.GetSelectedStep());
}
