/*
 * Checks how each kind of user file behaves when saving it fails. Two sample projects are opened,
 * one for calculation results and one for selecting points, and every section hands CheckFaults a
 * label, the path of a file, a step that changes the data and a step that saves it. The change
 * steps take a number, which most use to make each change distinct. Savers that throw are wrapped
 * so that each save step yields a plain success or failure.
 */
#include "project/UserFiles.h"
#include "core/program/Toggles.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "printing/Logos.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredViewList.h"
#include "report/ReportFlags.h"
#include "samples/SampleProject.h"
#include "storage/settings/Settings.h"
#include "support/NoteDocument.h"
#include "support/ProjectFolder.h"
#include "support/SavedFile.h"
#include "visualization/annotations/PlotAnnotations.h"

namespace {

// Turns a saver that reports failure by exception into a bool. Any return value of Save is
// dropped, and only exceptions derived from std::exception count as failure.
template <typename F> bool Succeeds(const F& Save)
{
    try {
        Save();
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace

TEST(UserFiles, KeepTheirContentsWhenADriveHasNoRoomAndTheUserIsTold)
{
    TNoteDocument::Register();
    const TProjectFolder Folder({"results/x", "selecting/x"});
    TOutputProjectManager Results(WriteSampleProject(Folder("results")), catCalculationResultsPhase);
    TOutputProjectManager Selecting(WriteSampleProject(Folder("selecting")), catMeshPointSelection);
    ASSERT_TRUE(Results.InitializeProject(-1) && Selecting.InitializeProject(0));
    const auto SaveAll = [&] { return Results.UserFiles().SaveAll(); };
    const TProjectDir& Files = Results.ProjectDir();
    CheckFaults({"stored views", Files.SVS(TProjectDir::fuWrite),
                 [&](int Number) {
                     const QString Name = QString::number(Number);
                     Results.StoredViewList().Add({TNoteDocument(Results, Name), Name, false});
                 },
                 SaveAll});
    CheckFaults({"annotations", Files.ANT(TProjectDir::fuWrite),
                 [&](int) { Results.GlobalPlotAnnotations().Add(std::make_unique<TLabelAnnotation>()); },
                 SaveAll});
    CheckFaults({"curve points", Files.NSL(TProjectDir::fuWrite),
                 [&](int Number) {
                     Results.CurvesManager().NodeStressPointList().Add(Results.DataModel().Mesh.Node(Number));
                 },
                 SaveAll});
    CheckFaults({"charts", Files.Charts(TProjectDir::fuWrite),
                 [&](int) {
                     TGraph Graph;
                     Results.CurvesManager().PrepareGraphs().Save(Graph);
                 },
                 SaveAll});
    // Points for the kernel come from the project opened for selecting, so this section saves
    // through that manager and not through SaveAll.
    const auto AddPoint = [&](int Number) { Selecting.SelectionManager().AddNode(Number); };
    CheckFaults({"points for the kernel", Selecting.ProjectDir().HIS(TProjectDir::fuWrite), AddPoint,
                 [&] { return Selecting.UserFiles().SaveAll(); }});

    TSvkSettingsWithDefault Form;
    // Succeeds sees a failure only as an exception, so the form has to report its errors and not
    // swallow them.
    Form.ReportPersistenceErrors = true;
    const QString FormFile = Folder("Form.settings.xml");
    CheckFaults({"settings of a form", FormFile,
                 [&](int Number) { Form.SetString(QString("Value%1").arg(Number), "text"); },
                 [&] { return Succeeds([&] { Form.SaveToFile(FormFile); }); }});

    TReportFlagsList Sets;
    CheckFaults({"report sets", TReportFlagsList::GetFileName("Faults"), [&](int) { Sets.Add({}); },
                 [&] { return Succeeds([&] { Sets.Save("Faults"); }); }});

    QImage Logo;
    CheckFaults({"company logo", GetCompanyBitmapFileName(),
                 [&](int Number) {
                     // The number changes the width, 51 by 50 pixels for 1, so successive logos
                     // differ. A new QImage has undefined pixels until it is filled.
                     Logo = QImage(50 + Number, 50, QImage::Format_RGB32);
                     Logo.fill(Qt::red);
                 },
                 [&] { return WriteCompanyLogo(Logo); }});

    OverrideToggle("FORMULA_EDITOR", true);
    std::vector<TCalculatedResult> Formulas;
    CheckFaults({"formulas", Folder("Formulas.xml"),
                 [&](int Number) {
                     Formulas.push_back({{}, QString::number(Number), "L", "1"});
                 },
                 [&] { return TCalculatedResults(Formulas).SaveToFile(Folder("Formulas.xml"), {}); }});
    // Ends the override set above, so that it does not outlast this test.
    OverrideToggle("FORMULA_EDITOR", {});
}
