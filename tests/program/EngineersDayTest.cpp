/*
 * Plays one long session with the running program and a short second one on the same home folder,
 * so that whatever the first one stored has to turn up in the second. The steps are functions that
 * take over the screen as the former one left it: they wait for window titles that name the phase,
 * step and quantity, and click such titles to return to a view. Their order therefore matters, and
 * a changed view in one step needs new titles in the next. Tables are read through the clipboard
 * and pictures are judged by counting pixels.
 */
#include "ShownPlot.h"

#include "samples/ClosedForm.h"
#include "samples/SampleProject.h"
#include "support/AviFile.h"
#include "support/PdfText.h"
#include "support/ProjectFolder.h"

#include <QDir>

#include <gtest/gtest.h>

#include <cmath>

// A geotechnical engineer's day with the built program, from its first start to the next morning. The numbers
// that it shows are compared with the sample's closed form.

namespace {

constexpr int Excavated = 11, Consolidated = 19, LastStep = 23; // steps of the sample

// --- What the engineer sees

bool HasTitle(TProgramUser& User, const QString& End)
{
    // Only the end of the title is compared, so callers can leave out what precedes it. While a
    // dialog blocks the main window, Look does not list that window and the title counts as
    // absent.
    return std::ranges::any_of(User.Look(), [&](const TOnScreen& Item) {
        return Item.Class == "TKnvOutMainForm" && Item.Value.endsWith(End + ']');
    });
}

void WaitForView(TProgramUser& User, const QString& End)
{
    User.WaitUntil("No view \"" + End + "\" comes up.", [&] { return HasTitle(User, End); });
}

// Where a point of the model is on the screen, by the coordinates that the status bar shows of the mouse.
QPoint PlaceOf(TProgramUser& User, const TSvkPoint& Point)
{
    const QRect Plot = User.Find("PlotPanel").Place;
    // The two places differ in both directions, otherwise Between would divide by zero for one of
    // the axes.
    const std::array Places{Plot.center(), Plot.center() - QPoint(Plot.width(), Plot.height()) / 5};
    std::array<QPointF, 2> Points;
    QString Shown;
    for (std::size_t Index = 0; Index < Places.size(); ++Index) {
        User.MoveTo(Places[Index]);
        User.WaitUntil("The status bar shows no coordinates.", [&] {
            // Shown is kept from one place to the next. For the second place the loop thus goes on
            // until the text differs from that of the first, since the status bar may lag behind
            // the mouse.
            const QString Former = std::exchange(Shown, User.Find("lblPosition").Text);
            return !Shown.isEmpty() && Shown != Former;
        });
        const QStringList Numbers = QString(Shown).remove('(').remove(')').split(' ');
        Points[Index] = {Numbers.value(0).toDouble(), Numbers.value(1).toDouble()};
    }
    const auto Between = [](double Value, double First, double Second, int FirstPlace, int SecondPlace) {
        // A straight line through both readings, which also holds outside them. If 10 m is at
        // pixel 500 and 5 m at pixel 300, then 8 m is at 500 + (8 - 10) / (5 - 10) * (300 - 500) =
        // 420. The upward Y axis of the model needs no special case, as the sign comes from the
        // readings.
        return qRound(FirstPlace + (Value - First) / (Second - First) * (SecondPlace - FirstPlace));
    };
    return {Between(Point.X, Points[0].x(), Points[1].x(), Places[0].x(), Places[1].x()),
            Between(Point.Y, Points[0].y(), Points[1].y(), Places[0].y(), Places[1].y())};
}

// The rows of the table in front, as they arrive in a spreadsheet. NaN stands for a cell without a number.
std::vector<std::vector<double>> CopyTable(TProgramUser& User, int ColumnCount, const QString& LastColumn)
{
    User.Press(Qt::Key_A, Qt::ControlModifier);
    User.Press(Qt::Key_C, Qt::ControlModifier);
    QStringList Lines;
    // The clipboard may still hold an earlier copy, so the heading of the last column tells when
    // the new table has arrived. As at least one line must follow the heading, the result is never
    // empty.
    User.WaitUntil("Ctrl+C copies no table that ends with " + LastColumn + '.', [&] {
        Lines = User.Clipboard().split('\n', Qt::SkipEmptyParts);
        return Lines.size() > 1 && Lines[0].trimmed().endsWith(LastColumn);
    });
    std::vector<std::vector<double>> Rows;
    for (const QString& Line : Lines.mid(1)) {
        std::vector<double>& Row = Rows.emplace_back();
        // Empty cells are kept here, as the callers address columns by their index.
        for (const QString& Cell : Line.split('\t')) {
            bool IsNumber = false;
            const double Number = Cell.trimmed().toDouble(&IsNumber);
            Row.push_back(IsNumber ? Number : NAN);
        }
        if (std::ssize(Row) != ColumnCount)
            User.Fail("The table has other columns: " + Lines[0]);
    }
    return Rows;
}

void ExpectClose(TProgramUser& User, const QString& What, double Shown, double Exact, double Tolerance)
{
    // Written as a negation so that NaN, a cell without a number, fails too: every comparison with
    // NaN is false.
    if (!(std::abs(Shown - Exact) <= Tolerance))
        User.Fail(QString("%1 is shown as %2 instead of %3.").arg(What).arg(Shown).arg(Exact));
}

// --- The day

void OpenForTheFirstTime(TProgramUser& User)
{
    User.Begin("choose a language and agree to the disclaimer");
    User.Click("English");
    User.Click("OK");
    User.Click("Do not show this message again");
    User.Click("I agree");
    User.Begin("open the project");
    // The brackets hold the phase and the step: phase 7, step 23.
    WaitForView(User, "Safety (7/23), Deformed mesh |u|");
}

void LookAtTwoPhases(TProgramUser& User)
{
    User.Begin("look at settlements and stresses in two phases");
    User.Choose({"Deformations", "Total displacements", "u_y"});
    WaitForView(User, "Safety (7/23), Total displacements u_y");
    // The title can change before the plot is drawn, and a picture taken too early would make the
    // comparison below meaningless.
    WaitForShading(User);
    const QImage Safety = PictureOfPlot(User);
    User.Choose({"cbSteps", "Excavation to -8 m (Step 11)"});
    WaitForView(User, "Excavation to -8 m (4/11), Total displacements u_y");
    User.WaitUntil("Both phases look alike.", [&] { return PictureOfPlot(User) != Safety; });
    WaitForShading(User);
    User.Choose({"Stresses", "Cartesian effective stresses", "σ'_yy"});
    WaitForView(User, "Excavation to -8 m (4/11), Cartesian effective stress σ'_yy");
    WaitForShading(User);
}

void HideALayer(TProgramUser& User)
{
    User.Begin("hide a layer and show it again");
    // The layer is recognised by how much of the plot it covers. With 100,000 pixels at first,
    // fewer than 80,000 mean that it is hidden, and more than 95,000 that it is back; the gap
    // leaves room for small differences in drawing.
    const int All = CountPixels(PictureOfPlot(User), 0, 359);
    const QRect Explorer = User.Find("TModelExplorer").Place;
    User.ClickAt(Explorer.topLeft() + QPoint(Explorer.width() / 2, 10)); // soils
    // Unfolds the soils. From their heading, as many steps down as there are clusters lead to the
    // last one.
    User.Press(Qt::Key_Right);
    for (int Row = 1; Row <= SampleClusterCount; ++Row) // the last one is sand
        User.Press(Qt::Key_Down);
    User.Press(Qt::Key_Space);
    User.WaitUntil("The layer stays.", [&] { return CountPixels(PictureOfPlot(User), 0, 359) < 0.8 * All; });
    // The row still has the focus, so the same key brings the layer back.
    User.Press(Qt::Key_Space);
    User.WaitUntil("The layer does not come back.",
                   [&] { return CountPixels(PictureOfPlot(User), 0, 359) > 0.95 * All; });
}

void CutASection(TProgramUser& User, const TSampleModel& Model)
{
    User.Begin("cut a section and read its table");
    User.Click("Cross section");
    for (const auto& [Field, Value] :
         {std::pair{"sePoint1X", "10"}, {"sePoint1Y", "0"}, {"sePoint2X", "10"}, {"sePoint2Y", "-20"}}) {
        User.Click(Field);
        User.Write(Value);
    }
    User.Click("OK");
    WaitForView(User, "cross section A-A*, Excavation to -8 m (4/11), Cartesian effective stress σ'_yy, "
                      "(10 / 0) - (10 / -20) m");
    User.Press(Qt::Key_T, Qt::ControlModifier);
    // The keys of CopyTable go to whatever has the focus, so the table must be up first.
    User.Find("TableGrid");
    // Must be the step of the view that was cut, step 11 here.
    const TClosedForm Exact(Model, Excavated);
    const auto Rows = CopyTable(User, 5, "σ'_yy [kN/m^2]");
    for (const std::vector<double>& Row : Rows) { // element, number, X, Y, stress
        const TSvkPoint Point{Row[2], Row[3], 0};
        ExpectClose(User, QString("The stress at a depth of %1 m").arg(-Point.Y), Row[4],
                    Exact.EffectiveStress(Point).Syy, 3);
    }
    // A table that is cut short would pass the comparison above, as its few rows may all be right.
    // The section ends at Y = -20, so the last row has to come within 0.1 m of that. The size is
    // tested first, which keeps back() away from an empty table.
    if (Rows.size() < 20 || Rows.back()[3] > -19.9)
        User.Fail("The table does not reach the bottom of the model.");
}

void CheckTheWall(TProgramUser& User, const TSampleModel& Model)
{
    User.Begin("show the wall's bending moments and their envelope");
    // Goes back from the section to the view that it was cut from, by its full title.
    User.Click("Footing - Calculation results, Excavation to -8 m (4/11), Cartesian effective stress σ'_yy");
    User.Choose({"cbSteps", "Safety (Step 23)"});
    WaitForView(User, "Calculation results, Safety (7/23), Cartesian effective stress σ'_yy");
    // A point on the wall, halfway between nothing in particular but its coordinates: X = 28, Y =
    // -6. The double click opens the view of the plate.
    User.DoubleClickAt(PlaceOf(User, {28, -6, 0}));
    User.Choose({"Forces", "Bending moment M"});
    WaitForView(User, "Plate, Safety (7/23), Bending moments M");
    const auto IsEnvelope = [&] { return CountPixels(PictureOfPlot(User), 40, 60) > 500; };
    // Makes sure that the colour counted is not in the plot anyway; otherwise the wait below would
    // succeed without any envelope.
    if (IsEnvelope())
        User.Fail("The envelope is there before it is chosen.");
    User.Click("Distribution envelope");
    User.WaitUntil("The plot shows no envelope.", IsEnvelope);

    User.Choose({"Forces", "Table of forces"});
    User.Find("TableGrid");
    const std::vector<TClosedForm> History = TClosedForm(Model, LastStep).History();
    for (const std::vector<double>& Row :
         CopyTable(User, 14, "M_max [kNm/m]")) { // X and Y in 3 and 4, M and its extremes from 11
        const TSvkPoint Point{Row[3], Row[4], 0};
        // Starting at zero means that the largest moment is never negative: moments of -5 and -2
        // give 0, while -5, 3 and 1 give 3.
        double Largest = 0;
        for (const TClosedForm& Step : History)
            Largest = std::max(Largest, Step.WallForces(Point).M);
        const QString Place = QString(" of the wall at a depth of %1 m").arg(-Point.Y);
        ExpectClose(User, "The moment" + Place, Row[11], History.back().WallForces(Point).M, 0.01);
        ExpectClose(User, "The largest moment" + Place, Row[13], Largest, 0.01);
    }
}

void ChartTheSettlement(TProgramUser& User, const TSampleModel& Model)
{
    User.Begin("chart the settlement of the footing over time");
    User.Click("Footing - Calculation results, Safety (7/23), Cartesian effective stress σ'_yy");
    User.Click("Curves manager");
    User.Click("edX");
    User.Write("14");
    User.Click("btnSearch");
    TOnScreen Node;
    // The number of the node is not known beforehand, so Find cannot be used; the first cell that
    // starts like a node is taken, and its text serves as its name from here on.
    User.WaitUntil("No node is found.", [&] {
        for (const TOnScreen& Item : User.Look())
            if (Item.Class == "cell" && Item.Text.startsWith("Node ")) {
                Node = Item;
                return true;
            }
        return false;
    });
    User.Tick(Node.Text);
    User.Click("btnNewChart");
    User.Choose({"cbQuantity", "End time [day]"});
    // The second box of that name, for the other axis; the first one has just been set to time.
    User.Click("cbQuantity", 1);
    User.Click("u_y [m]");
    User.Click("btnOK");
    WaitForView(User, "Footing - Chart 1");
    User.Click("Save chart");

    User.Click("Table");
    User.Click("TTableGrid");
    // The node found is only near the X that was searched for, so the exact settlement is
    // calculated at the node's own coordinates. Of the text in the example, section leaves "14.08
    // / 0.00)", chopped removes the bracket, and split gives 14.08 and 0.00.
    const QStringList Place = Node.Text.section('(', 1).chopped(1).split(" / "); // "Node 1287 (14.08 / 0.00)"
    const TSvkPoint Point{Place.value(0).toDouble(), Place.value(1).toDouble(), 0};
    const auto Rows = CopyTable(User, 3, "u_y [m]");       // step, time, settlement
    // Step 0 has a row too, so the number of rows equals the number of the first step left out:
    // steps 0 to 19 would make 20 rows.
    if (std::ssize(Rows) != Model.Phases.back().FirstStep) // the safety analysis is a curve of its own
        User.Fail("The chart does not have all steps.");
    for (const std::vector<double>& Row : Rows) {
        const TClosedForm Exact(Model, int(Row[0]));
        const QString When = QString(" in step %1").arg(Row[0]);
        ExpectClose(User, "The time" + When, Row[1], Exact.TotalDays(), 0.001);
        ExpectClose(User, "The settlement" + When, Row[2], Exact.TotalDisplacement(Point).Y, 0.001);
    }
    User.Press(Qt::Key_Escape);
}

void CheckTheMaterials(TProgramUser& User)
{
    User.Begin("check the material sets");
    User.Click("Footing - Calculation results, Safety (7/23), Cartesian effective stress σ'_yy");
    User.Choose({"Project", "Material information (all load cases)"});
    User.Choose({"Soft clay", "Copy"});
    // Until the copy arrives, the clipboard still has the table of the chart.
    User.WaitUntil("The properties of the clay are not on the clipboard.", [&] {
        const QString Copied = User.Clipboard();
        return Copied.contains("Soft clay") && Copied.contains("Undrained (A)") && Copied.contains("8000");
    });
    User.Click("Close");
}

// FindEverythingAgain looks for the caption, the description, the quantity and the point used
// here, so both functions have to change together.
void AnnotateAndStore(TProgramUser& User)
{
    User.Begin("annotate and store a view");
    User.Choose({"Deformations", "Total displacements", "u_y"});
    WaitForView(User, "Calculation results, Safety (7/23), Total displacements u_y");
    User.Click("Add label annotation");
    User.DoubleClickAt(PlaceOf(User, {10, -12, 0}));
    User.Click("edCaption");
    User.Write("Look here");
    User.Click("OK");
    // Leaves the annotation tool, so that later clicks in the plot add no further labels.
    User.Click("Select");
    User.Click("Save view");
    User.Click("edtDescription");
    User.Write("Settlement at the end");
    User.Click("OK");
}

void PrintAPage(TProgramUser& User, const QString& Home)
{
    User.Begin("print a page");
    User.Press(Qt::Key_P, Qt::ControlModifier);
    User.Find("Project description");
    User.Choose({"Print", "fileNameEdit"});
    User.Write(Home + "/Page");
    User.Click("Save");
    // The name was entered without an ending; the program has to add it.
    const QString File = Home + "/Page.pdf";
    User.WaitUntil("There is no PDF file.", [&] { return QFile::exists(File); });
    const QStringList Pages = PdfPages(File);
    if (Pages.size() != 1 || !Pages[0].contains("Total displacements") || !Pages[0].contains("Footing"))
        User.Fail("The page does not have the title and the project: " + Pages.join('\n'));
}

void RecordAnAnimation(TProgramUser& User, const QString& Folder)
{
    User.Begin("record an animation");
    User.Choose({"File", "Create animation..."});
    User.Find("edFilename");
    // The video is read right after this without another wait, so it must be complete by the time
    // the question appears.
    User.Choose({"OK", "No"}); // not to be played now
    const TAviFile Video(Folder + "/Footing.avi");
    // One frame per step, with step 0 included: 24 frames for 23 steps.
    if (Video.Frames.size() != LastStep + 1)
        User.Fail(QString("The video has %1 frames.").arg(Video.Frames.size()));
    if (CountPixels(QImage::fromData(Video.Frames.back()), 0, 40) < 300)
        User.Fail("The last frame shows no settlement.");
}

void RunAReport(TProgramUser& User, const QString& Folder)
{
    User.Begin("run a report");
    User.Choose({"File", "Report generator...", "btnNext"});
    User.Tick("Excavation to -8 m");
    User.Tick("Safety");
    User.Click("btnNext");
    User.Tick("Material information");
    User.Click("btnNext");
    User.Tick("u_y");
    // Five clicks, for pages 4 to 8. A page added to or removed from the wizard changes this
    // count.
    for (int Page = 4; Page <= 8; ++Page) // structures, saved views, charts, summary; the last click exports
        User.Click("btnNext");
    User.WaitUntil("The report does not end.", [&] {
        // Only the beginning is compared, so Find, which needs the whole text, would not do.
        return std::ranges::any_of(User.Look(), [](const TOnScreen& Item) {
            return Item.Text.startsWith("The report is complete");
        });
    });
    User.Click("OK");
    const QDir Report(Folder + "/Report");
    const QStringList Pictures = Report.entryList({"*.PNG"}), Texts = Report.entryList({"*.TXT"});
    // Two phases with one quantity ticked make two pictures.
    if (Pictures.size() != 2 || Texts.isEmpty())
        User.Fail("The report has other files: " + Report.entryList(QDir::Files).join(", "));
    for (const QString& Picture : Pictures)
        if (CountPixels(QImage(Report.filePath(Picture)), 0, 40) < 300)
            User.Fail("This picture shows no settlement: " + Picture);
    QFile Materials(Report.filePath(Texts[0]));
    if (!Materials.open(QFile::ReadOnly) || !Materials.readAll().contains("Soft clay"))
        User.Fail("This table does not have the clay: " + Texts[0]);
}

void Leave(TProgramUser& User)
{
    User.Begin("end the program");
    User.Choose({"File", "Exit"});
    User.WaitForEnd();
}

void FindEverythingAgain(TProgramUser& User)
{
    User.Begin("open the project again");
    // Neither the language nor the disclaimer is answered this time. If one of them came up again,
    // it would keep the main window out of reach and this wait would fail.
    WaitForView(User, "Safety (7/23), Deformed mesh |u|");
    User.Begin("find the stored view again");
    User.Choose({"View", "Show saved views"});
    User.Find("Settlement at the end\nModel view\nStep 23 (phase 7)");
    User.Choose({"Open view", "Close"});
    WaitForView(User, "Safety (7/23), Total displacements u_y");
    WaitForShading(User);
    User.Begin("find the annotation again");
    User.Click("Edit annotation");
    // The place is worked out anew from the model coordinates, as the plot need not be where it
    // was on the day before.
    User.ClickAt(PlaceOf(User, {10, -12, 0}));
    if (User.Find("edCaption").Value != "Look here")
        User.Fail("The annotation has another text.");
    User.Click("Cancel");
    User.Begin("find the chart again");
    User.Choose({"Curves manager", "Chart 1", "btnOpenChart"});
    WaitForView(User, "Footing - Chart 1");
}

} // namespace

TEST(Engineer, GetsThroughTheDayAndFindsEverythingTheNextMorning)
{
    const TProjectFolder Folder;
    const QString Home = Folder("Home"), Project = WriteSampleProject(Folder("Project"));
    ASSERT_TRUE(QDir().mkpath(Home));
    const TSampleModel Model(skFooting);
    {
        // The inner block ends the first program before the second one starts. Both get the same
        // home folder, which carries the settings over.
        TProgramUser User(Home, {Project});
        OpenForTheFirstTime(User);
        LookAtTwoPhases(User);
        HideALayer(User);
        CutASection(User, Model);
        CheckTheWall(User, Model);
        ChartTheSettlement(User, Model);
        CheckTheMaterials(User);
        AnnotateAndStore(User);
        PrintAPage(User, Home);
        RecordAnAnimation(User, Folder("Project"));
        RunAReport(User, Folder("Project"));
        Leave(User);
    }
    TProgramUser User(Home, {Project});
    FindEverythingAgain(User);
    Leave(User);
}
