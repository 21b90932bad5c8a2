/*
 * Opens a sample project in the many ways the main window offers and checks what is then open,
 * what the user is told and which files have changed. The fixture writes the project to a folder,
 * and each test damages, removes, renames or packs its files before it opens them. What a dialog
 * shall be answered is registered with User before the action that brings it up, because that
 * action does not return until the dialog has closed. TakeOpened then describes the one open
 * project as a short text and closes it, so that the next way starts from an empty window.
 */
#include "MainWindowFixture.h"
#include "app/opening/CallTypeDialog.h"
#include "app/opening/FileRequester.h"
#include "app/opening/ProjectPanes.h"
#include "app/opening/RecentFilesMenu.h"
#include "app/settings/DisplayUnits.h"
#include "core/text/TextCodecs.h"
#include "documents/VisualizationData.h"
#include "loading/projects/ProjectLoader.h"
#include "samples/SampleModel.h"
#include "storage/blocks/BinaryFile.h"
#include "support/FolderHashes.h"
#include "support/KernelAtWork.h"
#include "support/ZipFile.h"
#include "widgets/MessageBoxes.h"

#include <QComboBox>
#include <QLineEdit>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QTreeView>
#include <QtEndian>

#include <filesystem>
#include <future>
#include <set>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// The step numbers that the tests expect come from the sample model and not from the files, so a
// test still knows them after it has damaged or removed the files.
class Opening : public TMainWindowFixture
{
protected:
    // What is open, which is then closed: "catPreview 2", with the phase of a preview and else the step.
    std::string TakeOpened()
    {
        // Any other count is returned as text and not asserted here, so a test can also expect "0
        // projects". Nothing is closed in that case.
        if (Form.Projects().Count() != 1)
            return std::to_string(Form.Projects().Count()) + " projects";
        const TOutputProjectManager& Project = Form.ActiveProject()->Manager;
        // The project must bear the name of File whichever way it came, also through a link or its
        // data folder. A test that opens another project therefore cannot use this method.
        EXPECT_EQ(Project.HomeProjectFileName(), File);
        // An automated preview of phase 2 gives "catPreview 2 automation", step 7 of the results
        // gives "catCalculationResults 7".
        const QString Text = QString("%1 %2%3")
                                 .arg(IdentifierOf(Project.CallType()))
                                 .arg(Project.CallType() == catPreview ? Project.Phase() : Project.Step())
                                 .arg(Project.OpenMode() == smAutomation ? " automation" : "");
        // Project refers into what is closed here, so the text must be complete before.
        Form.CloseAllProjects();
        return Text.toStdString();
    }
    // The text of TakeOpened for a step of the results. Tests add " automation" themselves where a
    // request came from another program.
    static std::string Results(int Step) { return "catCalculationResults " + std::to_string(Step); }

    // Types the name, then double-clicks a row of the phase list, or without one clicks "Open".
    void ExpectOpenDialog(const QString& Name, int Phase = -1, int Step = -1)
    {
        // The arguments are captured by value, since the dialog appears only after this function
        // has returned.
        User.Expect<TProjectFileDialog>([=](TProjectFileDialog& Dialog) {
            Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(Name);
            // "Open" leaves the choice of the step to the program. Phase and Step are rows counted
            // from 0 and not step numbers: 2 and 0 mean the first step of the third phase.
            if (Phase < 0)
                return TModalUser::Click(Dialog, "Open");
            auto* List = Dialog.findChild<TFrmProjectListView*>();
            const QModelIndex PhaseRow = List->model()->index(Phase, 0);
            const QModelIndex Row = Step < 0 ? PhaseRow : List->model()->index(Step, 0, PhaseRow);
            // The clicks go to a position in the viewport, so the row must have been scrolled into
            // it.
            List->scrollTo(Row);
            QTest::mouseClick(List->viewport(), Qt::LeftButton, {}, List->visualRect(Row).center());
            QTest::mouseDClick(List->viewport(), Qt::LeftButton, {}, List->visualRect(Row).center());
        });
    }
    // With Shift, file managers propose to move the file, and delete it if the answer is the same.
    static void DropWithShift(const QString& Name, QWidget& Target,
                              Qt::DropActions Offered = Qt::CopyAction | Qt::MoveAction)
    {
        QMimeData Data;
        Data.setUrls({QUrl::fromLocalFile(Name)});
        QDragEnterEvent Enter({9, 9}, Offered, &Data, Qt::LeftButton, Qt::ShiftModifier);
        QDropEvent Release({9, 9}, Offered, &Data, Qt::LeftButton, Qt::ShiftModifier);
        for (QDropEvent* Event : {static_cast<QDropEvent*>(&Enter), &Release}) {
            // Makes sure that the events really propose a move, without which the check of the
            // drop action would prove nothing.
            EXPECT_EQ(Event->proposedAction(), Qt::MoveAction);
            QApplication::sendEvent(&Target, Event);
            EXPECT_TRUE(Event->isAccepted());
            // Must also hold when Offered contains nothing but the move. The target then has to
            // accept the drop and still name another action.
            EXPECT_NE(Event->dropAction(), Qt::MoveAction) << Target.metaObject()->className();
        }
    }
    static QByteArray Record(qint32 Code, qint32 Step, const QByteArray& Name)
    {
        // The numbers are little-endian on every machine. With the length byte, a name of 20 bytes
        // makes a record of 4 + 4 + 1 + 20 = 29 bytes.
        const qint32_le Numbers[] = {qint32_le(Code), qint32_le(Step)};
        // The length has a single byte, so a name may have at most 255 bytes in the local
        // encoding.
        return QByteArray(reinterpret_cast<const char*>(Numbers), sizeof Numbers) + char(Name.size()) + Name;
    }
    // As another program does; -1 without an answer.
    static int Send(const QByteArray& Data, int Message = TMessageChannel::CopyDataMessage)
    {
        QApplication::processEvents(); // Windows sends nothing to a program that was busy for five seconds
        // Sends from a second thread, because the receiver is this same program: its event loop
        // has to run here while the sender waits. A direct call would block the thread that must
        // answer.
        auto Answer =
            std::async([=] { return TMessageChannel::Send(TMessageChannel::OwnName(), Message, Data); });
        // Each round waits at most a millisecond for the answer and then handles events, among
        // them the message itself.
        while (Answer.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
            QApplication::processEvents();
        return Answer.get().value_or(-1);
    }
    // Needs at least one entry, as first() must not be called on an empty list. The entry keeps
    // the step that was shown, so this does not simply open the last one.
    void Reopen() { Form.findChild<TRecentFilesMenu*>()->actions().first()->trigger(); }
    void RemoveFiles(const QString& Pattern) const
    {
        // Looks in the folder of the mesh file, thus not at the project file. Name filters of QDir
        // ignore case, so "*.MSH" also finds "Former.msh".
        for (const QFileInfo& Info : QFileInfo(Dir.MSH()).dir().entryInfoList({Pattern}))
            QFile::remove(Info.filePath());
    }

    // A bar also separates a project from its step, but Windows has none in names.
    const QString File = Write(skFooting, QSysInfo::kernelType() == "linux" ? "Dam (old) | caf\xC3\xA9"
                                                                            : "Dam (old) caf\xC3\xA9");
    // Must stay below File, from which it is made: members are initialised in the order of their
    // declaration. The same holds for LastStep and Phases.
    const TProjectDir Dir{File};
    const std::vector<TSamplePhase> Phases = TSampleModel(skFooting).Phases;
    const int LastStep = Phases.back().LastStep;
};

TEST_F(Opening, EveryWayLeadsToTheSameProjectAndChangesNoFile)
{
    // Covers the whole folder and is compared at the very end, so everything that the test itself
    // adds must be gone by then.
    const auto Before = FolderHashes(Folder(""));
    ExpectOpenDialog(File);
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), Results(LastStep)) << "dialog";
    // Row 0 below phase row 2 is the first step of that phase, and so tells a chosen step from the
    // default, which is the last step.
    ExpectOpenDialog(File, 2, 0);
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), Results(Phases[2].FirstStep)) << "dialog, a step row";
    ExpectOpenDialog(QFileInfo(Dir.MSH()).path() + '/', 2, 0);
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), Results(Phases[2].FirstStep)) << "dialog, the data folder";
    // The expected step is the one opened just before and not LastStep, which shows that the list
    // remembers the step as well as the file.
    Reopen();
    EXPECT_EQ(TakeOpened(), Results(Phases[2].FirstStep)) << "recent list";

    Form.HandleStartupMessage({File});
    EXPECT_EQ(TakeOpened(), Results(LastStep)) << "command line";
    Form.HandleStartupMessage({QUrl::fromLocalFile(File).toString()});
    EXPECT_EQ(TakeOpened(), Results(LastStep)) << "command line, a URL";
    // The second argument comes back as the phase of the preview, the third selects the call type.
    // Three arguments also turn on automation, one alone does not.
    Form.HandleStartupMessage({File, "2", "4"});
    EXPECT_EQ(TakeOpened(), "catPreview 2 automation") << "command line of the input program";
    // Seven openings so far, among them a URL, the data folder and several steps, must have left a
    // single entry.
    EXPECT_EQ(TRecentFilesMenu::Entries().size(), 1u) << "a preview or a duplicate was listed";

    // Lies in another folder than the project and has no data folder next to it, so the project is
    // found only if the link is followed to its target.
    const QString Link = Folder("Current.Q2DX");
    std::error_code HasNoLinks; // Windows
    std::filesystem::create_symlink(QFileInfo(File).filesystemFilePath(),
                                    QFileInfo(Link).filesystemFilePath(), HasNoLinks);
    if (!HasNoLinks) {
        ExpectOpenDialog(Link, 2, 0);
        Run("mnuOpenProject");
        EXPECT_EQ(TakeOpened(), Results(Phases[2].FirstStep)) << "dialog, a link";
        Form.HandleStartupMessage({Link});
        EXPECT_EQ(TakeOpened(), Results(LastStep)) << "command line, a link";
        // Otherwise the comparison of the hashes at the end would find one file too many.
        QFile::remove(Link);
    }

    DropWithShift(File, Form);
    // The drop may be answered before the project is open. The same is true of the message further
    // down.
    WaitForProjects(1);
    EXPECT_EQ(TakeOpened(), Results(LastStep)) << "drop";
    const QPlainTextEdit Notes; // takes the name
    DropWithShift(File, *Notes.viewport());
    // Neither drop on the text field may open a project: together with the one from the message
    // there would be more than one, and TakeOpened would say so.
    DropWithShift(File, *Notes.viewport(), Qt::MoveAction);
    // The answer 0 means that the request was taken. Code 2 with step 3 comes back as
    // "catCalculationResults 3 automation".
    EXPECT_EQ(Send(Record(2, 3, File.toLocal8Bit())), 0);
    WaitForProjects(1);
    EXPECT_EQ(TakeOpened(), Results(3) + " automation") << "socket";
    // Preset to show that a successful command leaves the answer alone. The name is quoted for its
    // spaces, and the call type is understood in capitals too.
    QString Answer = "unchanged";
    Form.HandleCommand("openproject \"" + File + "\" CATCALCULATIONRESULTS 4", Answer);
    EXPECT_EQ(TakeOpened(), Results(4)) << "text command";
    EXPECT_EQ(Answer, "unchanged");
    EXPECT_EQ(FolderHashes(Folder("")), Before);
}

TEST_F(Opening, ShowsTheLastReadableStepWhenTheLastOneIsDamaged)
{
    // Cuts both files to 500 bytes, so the two last steps exist but cannot be read.
    for (const int Step : {LastStep, LastStep - 1})
        QFile(Dir.XXX(Step)).resize(500);
    ExpectOpenDialog(File);
    Run("mnuOpenProject");
    // Two replacements are accepted: the step before the damaged ones, or the end of the phase
    // before. If the last phase has steps 20 to 25 and the one before ends at 19, these are 23 and
    // 19. If the last phase has only the two damaged steps, -1 matches nothing, and LastStep - 2
    // alone is right.
    const int Shown = Phases.back().FirstStep < LastStep - 1 ? Phases[Phases.size() - 2].LastStep : -1;
    EXPECT_THAT(User.TakeMessages(),
                HasSubstr("Step " + std::to_string(LastStep) + " cannot be shown. This is step "));
    EXPECT_THAT(TakeOpened(), testing::AnyOf(Results(Shown), Results(LastStep - 2)));
}

// Neither why other steps did not take its place, nor anything twice when the plot asks again.
TEST_F(Opening, TellsOnceWhyTheStepCannotBeShownAndWhatItsReplacementLacks)
{
    // Every step of the last phase is damaged below, which leaves the end of the phase before as
    // the replacement.
    const int Shown = Phases[Phases.size() - 2].LastStep;
    for (int Step = Shown + 1; Step <= LastStep; ++Step)
        QFile(Dir.XXX(Step)).resize(500);
    {
        // The block ends before the project is opened, so the file is closed by then. One value
        // less leaves the step readable but without a usable UTOT.
        TBinaryFile Results(Dir.XXX(Shown));
        auto* Block = Results.Find<TDoubleBlock>("UTOT___");
        Block->Delete(Block->Count() - 1);
        Results.Save();
    }
    ASSERT_TRUE(Open(File));
    // Each round makes the views ask for their data again, and the wait lets them paint. A message
    // that is not remembered would come again here.
    for (int Redraw = 0; Redraw < 3; ++Redraw) {
        Form.ActiveProject()->Manager.ReInitializeViews();
        QTest::qWait(50);
    }
    const QStringList Told = QString::fromStdString(User.TakeMessages()).split("Data model status: ");
    // Two messages make three parts, the first being the text before them. Part 1 names the
    // damaged file, part 2 tells what the replacement lacks.
    ASSERT_EQ(Told.size(), 3) << Told.join('|').toStdString();
    EXPECT_THAT(Told[1].toStdString(), HasSubstr(AsShown(Dir.XXX(LastStep))));
    EXPECT_TRUE(Told[2].contains("UTOT")) << Told[2].toStdString();
    EXPECT_EQ(Told[2].count(QString("This is step %1.").arg(Shown)), 1) << Told[2].toStdString();
}

TEST_F(Opening, TellsOnceWhatKeepsEveryStepFromBeingRead)
{
    // All steps need this file, so each attempt fails for the same reason. That reason may be told
    // once, not once for each step.
    WriteBytes(Dir.MAT(0), "no materials");
    EXPECT_FALSE(Open(File));
    EXPECT_EQ(QString::fromStdString(User.TakeMessages()).count("Data model status: "), 1);
}

TEST_F(Opening, SaysOnceWhichStepTakesThePlaceOfARecentOne)
{
    // Puts the last step into the recent list, which is the one that Reopen asks for after its
    // files are gone.
    Open(File);
    Form.CloseAllProjects();
    // The extension is the step with at least three digits: step 7 removes "*.007".
    RemoveFiles(QString::asprintf("*.%03d", LastStep));
    // The next candidate exists but is damaged, so the search goes past it. The message must name
    // the step finally shown and not this one.
    QFile(Dir.XXX(LastStep - 1)).resize(500);
    Reopen();
    EXPECT_THAT(
        User.TakeMessages(),
        testing::AllOf(HasSubstr("Step " + std::to_string(LastStep) + " cannot be shown. This is step " +
                                 std::to_string(Form.ActiveProject()->Manager.Step())),
                       testing::Not(HasSubstr("This is step " + std::to_string(LastStep - 1)))));
    TakeOpened();
}

TEST_F(Opening, ReopensThePhaseAlsoWhenItsStepsHaveOtherNumbers)
{
    constexpr int Phase = 3;
    // The recent entry is made for the first step of the phase, under the numbers that hold before
    // the project is written again.
    ASSERT_TRUE(Form.Opener().LoadProject({File, Phases[Phase].FirstStep, catCalculationResults}));
    Form.CloseAllProjects();
    TSampleModel Now(skFooting);
    WriteSampleProject(QFileInfo(File).path(), {.Kind = skFooting, .Edit = [&](TSampleModel& Model) {
                                                    // Four more steps in phase 1 move the numbers of the
                                                    // later phases, so the number in the recent entry no
                                                    // longer belongs to the start of phase 3.
                                                    Model.Phases[1].StepCount += 4;
                                                    Now = Model;
                                                }});
    // The copy was taken while the model was being edited, so its steps have to be numbered before
    // FirstStep can be used.
    Now.NumberSteps();
    Reopen();
    EXPECT_EQ(TakeOpened(), Results(Now.Phases[Phase].FirstStep));
}

TEST_F(Opening, ReopensTheMomentThoughTheStepsAreLarger)
{
    const QString Tank = Write(skTank, "Tank");
    const TKernelAtWork Kernel(Tank, 3);
    // Index 5 is the sixth step. After the calculation in larger steps the same moment is expected
    // at index 2, the third: with steps of twice the size, 6 / 2 = 3.
    ASSERT_TRUE(Form.Opener().LoadProject({Tank, Kernel.Steps.at(5), catCalculationResults}));
    Form.CloseAllProjects();
    Kernel.CalculateInLargerSteps();
    Reopen();
    // TakeOpened would compare the name with File, and this is another project, so the step is
    // read directly.
    ASSERT_TRUE(Form.ActiveProject());
    EXPECT_EQ(Form.ActiveProject()->Manager.Step(), Kernel.Steps.at(2));
}

TEST_F(Opening, AsksWhatToShowOfAProjectThatHasNotGotSoFar)
{
    Open(File);
    Form.CloseAllProjects();
    // From here on each part removes more of the project, so the parts depend on their order:
    // first the last phase, then all results, the phases, the mesh, the data folder and the
    // project itself.
    for (int Step = Phases.back().FirstStep; Step <= LastStep; ++Step)
        RemoveFiles(QString::asprintf("*.%03d", Step));
    Reopen();
    EXPECT_EQ(TakeOpened(), Results(Phases.back().FirstStep - 1)) << "results of fewer steps";
    EXPECT_THAT(User.TakeMessages(), HasSubstr("cannot be shown. This is step "));

    // Matches the files of steps below 100. What remains can be shown as a preview of a phase, but
    // no longer as results.
    RemoveFiles("*.0??");
    ExpectOpenDialog(File, 2);
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), "catPreview 2") << "a phase without results";

    User.ExpectAndClick<TFrmOutputCallTypeDialog>("Open preview");
    Reopen();
    EXPECT_EQ(TakeOpened(), "catPreview 0");
    // To close the question is an answer too: nothing is opened, and no message follows.
    User.Expect<TFrmOutputCallTypeDialog>(&QWidget::close);
    Reopen();
    EXPECT_EQ(TakeOpened(), "0 projects");

    // A bad choice brings the dialog back.
    RemoveFiles("*.L??");
    // Registers two rounds in the order in which they come up: the dialog, "No", the dialog again,
    // "Yes". Only the second opens the generated mesh, which has no step and gives -1.
    for (const char* Answer : {"No", "Yes"}) {
        ExpectOpenDialog(File);
        User.ExpectAndClick(Answer);
    }
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), "catGeneratedMesh -1");

    const QString Mesh = TProjectDir(File).MSH();
    // The data folder now holds the mesh under another name, and the message must tell the user
    // that name.
    ASSERT_TRUE(QFile::rename(Mesh, QFileInfo(Mesh).path() + "/Former.msh"));
    Reopen();
    EXPECT_THAT(User.TakeMessages(), HasSubstr("the files of a project named \"Former\""));
    RemoveFiles("*.MSH");
    Reopen();
    EXPECT_THAT(User.TakeMessages(), HasSubstr("The mesh has not been generated for this project."));
    ASSERT_TRUE(QFileInfo(Mesh).dir().removeRecursively());
    Reopen();
    EXPECT_THAT(User.TakeMessages(), HasSubstr("is missing"));
    QDir(QFileInfo(File).path()).removeRecursively();
    Reopen();
    EXPECT_EQ(User.TakeMessages(), "Warning: Unable to find project.\n" + AsShown(File));
}

TEST_F(Opening, ShowsThePictureOfTheNearestPhaseThatHasOne)
{
    RemoveFiles("*.png");
    const auto Paint = [&](const QString& Extension) {
        // Drops what follows the last dot of the project name and puts the extension of the
        // picture there.
        QImage(4, 4, QImage::Format_RGB32).save(Dir.Project().section('.', 0, -2) + Extension);
    };
    Paint(".geometry.png");
    Paint(".stage2.png");
    // The test rests on this: phase 3 has no picture of its own, but its parent has one. Row 1
    // finds none and falls back to that of the project.
    ASSERT_EQ(Phases[3].Parent, 2);
    Folder.Write("notes.Q3D", "no project");

    const TFileRequester Requester;
    // Is off only while the dialog is constructed and on again before the dialog is used.
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs, false); // as the program does on Windows
    TProjectFileDialog Dialog(nullptr, Requester);
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    auto* Name = Dialog.findChild<QLineEdit*>("fileNameEdit");
    auto* List = Dialog.findChild<TFrmProjectListView*>();
    const auto* Preview = Dialog.findChild<TFrmProjectPreview*>();
    Name->setText(File);
    List->setCurrentIndex(List->model()->index(3, 0));
    EXPECT_EQ(Preview->PreviewCaption(), Phases[2].Name + QString(':'));
    List->setCurrentIndex(List->model()->index(1, 0));
    EXPECT_EQ(Preview->PreviewCaption(), "Project preview");

    // Has the extension of a project but not the content. The list must be emptied, or a step of
    // the project before could be opened with this file.
    Name->setText(Folder("notes.Q3D"));
    EXPECT_EQ(Preview->Message(), "Not a Sorvik project file");
    EXPECT_EQ(List->model()->rowCount(), 0);
    EXPECT_FALSE(Dialog.SelectedOutputStep()) << "the step of the former file";
}

TEST_F(Opening, TheDialogListsProjectsWithoutTheirDataFolders)
{
    // A data folder is hidden only where its project stands next to it. This one has none, so it
    // must stay visible.
    QDir(Folder("")).mkpath("Lost.Q2DXDAT"); // its project file may be in it
    const QString Home = QFileInfo(File).path();
    const TFileRequester Requester{.Filename = Folder("")};
    TProjectFileDialog Dialog(nullptr, Requester);
    const auto* List = Dialog.findChild<QTreeView*>("treeView");
    const auto Names = [&](const QString& Folder) {
        Dialog.setDirectory(Folder);
        std::set<std::string> Names;
        const auto* Files = dynamic_cast<const QAbstractItemModel*>(List->model());
        // The file dialog fills its model in the background, so rows have to be awaited before
        // they are read.
        EXPECT_TRUE(QTest::qWaitFor([&] { return Files->rowCount(List->rootIndex()) > 0; }));
        for (int Row = 0; Row < Files->rowCount(List->rootIndex()); ++Row)
            Names.insert(Files->index(Row, 0, List->rootIndex()).data().toString().toStdString());
        return Names;
    };
    // The folder holds the project and its data folder, and exactly the project may be listed.
    EXPECT_THAT(Names(Home), ElementsAre(QFileInfo(File).fileName().toStdString()));
    EXPECT_THAT(Names(Folder("")), testing::Contains("Lost.Q2DXDAT"));
}

TEST_F(Opening, TheDialogKeepsACodePageOnlyForAProjectThatOpens)
{
    // The code page is a stored setting that outlives the test, so it is reset however the test
    // ends.
    const auto Restore = qScopeGuard([] { StoreCodePage({}); });
    for (const bool Opens : {false, true}) {
        const TFileRequester Requester;
        TProjectFileDialog Dialog(nullptr, Requester);
        auto* CodePages = Dialog.findChild<QComboBox*>("CodePages");
        CodePages->setCurrentIndex(CodePages->findData("932"));
        // Setting the index does not emit this signal, which Qt keeps for choices of the user, so
        // the test emits it itself.
        CodePages->activated(CodePages->currentIndex());
        EXPECT_EQ(StoredCodePage(), "932") << "the list shows its texts";
        // Called through the base class, since QFileDialog makes done() protected. False rejects
        // the dialog and true accepts it.
        static_cast<QDialog&>(Dialog).done(Opens);
        EXPECT_EQ(StoredCodePage(), Opens ? "932" : "");
    }
}

// That project does not tell which units the user wants for others.
TEST(DisplayUnits, StayChosenWhenAnotherOneIsChangedInAProjectThatHasThemByItself)
{
    TOutputProjectManager Project("Dam.Q2D", catCalculationResultsPhase);
    TGenInfo& Info = Project.DataModel().GenInfo;
    Info.PresentationUnits.SetProjectUnit(unLength, "mm");
    StoreDisplayUnits(Project);
    // From now on the project itself has millimetres, so display and storage no longer differ in
    // length. The stored "mm" must survive this when only the force is changed.
    Info.StorageUnits.SetProjectUnit(unLength, "mm");
    Info.PresentationUnits.SetProjectUnit(unForce, "MN");
    StoreDisplayUnits(Project);
    EXPECT_EQ(StoredDisplayUnits(), (TDisplayUnits{"mm", "MN", ""}));

    // A unit that is set back to that of the project is no longer a choice, so its entry becomes
    // empty while the length keeps its own.
    Info.PresentationUnits.SetProjectUnit(unForce, Info.StorageUnits.ProjectUnit(unForce));
    StoreDisplayUnits(Project);
    EXPECT_EQ(StoredDisplayUnits(), (TDisplayUnits{"mm", "", ""}));

    // The length now changes to a unit that is also the project's, which takes back the last
    // choice. Compare the second step, where "mm" was equal too but had not changed.
    for (TUnitConverter* Units : {&Info.StorageUnits, &Info.PresentationUnits})
        Units->SetProjectUnit(unLength, "m");
    StoreDisplayUnits(Project);
    EXPECT_EQ(StoredDisplayUnits(), TDisplayUnits());
}

// With it the desktop's file manager opens a project by a double click.
TEST(FileTypes, TheDesktopKnowsEveryFileThatTheDialogOffers)
{
    QFile List(FILE_TYPES);
    ASSERT_TRUE(List.open(QFile::ReadOnly));
    const QString Text = List.readAll();
    std::set<QString> Known, Offered;
    // Captures what follows the asterisk, dot included: "*.abc" gives ".abc".
    const QRegularExpression Pattern("glob pattern=\"\\*(.*)\"");
    for (const QRegularExpressionMatch& Match : Pattern.globalMatch(Text))
        Known.insert(Match.captured(1));
    for (const TFileReader& Reader : AllFileReaders())
        for (const QString& Extension : Reader.Extensions())
            Offered.insert(Extension.toLower());
    // Compares in both directions: an extension that only the desktop knows is a failure as well.
    EXPECT_EQ(Known, Offered);
}

TEST(FileTypes, TheDialogOffersEveryKindOfProjectThatCanBeRead)
{
    const std::vector<TFileReader> Readers = AllFileReaders();
    for (int Kind = 0; Kind < ProjectTypeCount; ++Kind) {
        // It is enough that one reader supports the extension. A kind without a loader cannot be
        // read and is excused below.
        const bool IsOffered = std::ranges::any_of(Readers, [&](const TFileReader& Reader) {
            return Reader.Supports(InfoOf(TProjectType(Kind)).ProjectExtension[pmFull]);
        });
        EXPECT_TRUE(IsOffered || !TProjectLoader::Find(TProjectType(Kind))) << Kind;
    }
}

TEST_F(Opening, UnpacksAPackedProjectAndAsksBeforeItReplacesOne)
{
    const QString Home = QFileInfo(File).path(), Zip = Home + "/Sent.SVKZIP";
    // The archive is written outside the folder that it packs and moved there afterwards, when it
    // is the only file left.
    ZipFolder(Home, Folder("Sent.SVKZIP"));
    QDir(Home).removeRecursively();
    QDir().mkpath(Home);
    QFile::rename(Folder("Sent.SVKZIP"), Zip);
    ExpectOpenDialog(Zip);
    User.ExpectAndClick("Unpack here"); // a folder for temporary files
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), Results(LastStep));

    // A file that the archive does not have. It changes the hashes if anything is replaced, and
    // its absence later proves that "Replace" took the old files away.
    WriteBytes(Dir.SVS(), "<StoredViews/>");
    const auto Before = FolderHashes(Home);
    // Neither answer may touch the folder, whether a project is opened afterwards or not.
    for (const auto& [Answer, Opened] :
         {std::pair("Cancel", std::string("0 projects")), {"Open existing project", Results(LastStep)}}) {
        User.ExpectAndClick(Answer);
        Form.Opener().OpenDroppedFiles({Zip});
        EXPECT_EQ(TakeOpened(), Opened) << Answer;
        EXPECT_EQ(FolderHashes(Home), Before) << Answer;
    }
    ASSERT_TRUE(Open(File)); // must not stay open on the new files
    User.ExpectAndClick("Replace");
    Form.Opener().OpenDroppedFiles({Zip});
    EXPECT_EQ(TakeOpened(), Results(LastStep));
    EXPECT_FALSE(QFile::exists(Dir.SVS()));

    // The default shows what the packed project holds, be it there already or not.
    const auto TakeDefault = [](QMessageBox& Box) { Box.defaultButton()->click(); };
    User.Expect<QMessageBox>(TakeDefault);
    Form.Opener().OpenDroppedFiles({Zip});
    EXPECT_EQ(TakeOpened(), Results(LastStep));
    // Nor does it leave behind what only one of them has.
    const auto Label = [&](const char* Text) {
        WriteBytes(Dir.ANT(), QByteArray("<PlotAnnotations><A>") + Text + "</A></PlotAnnotations>");
    };
    // The archive gets one annotation and the folder then another, so each side has something that
    // the other lacks. After the default answer the file must contain both.
    Label("checked");
    ZipFolder(Home, Folder("Sent.SVKZIP"));
    QFile::remove(Zip);
    QFile::rename(Folder("Sent.SVKZIP"), Zip);
    Label("own");
    User.Expect<QMessageBox>([&](QMessageBox& Box) {
        EXPECT_THAT(Box.text().toStdString(), HasSubstr("Plot-annotations: 1"));
        TakeDefault(Box);
    });
    Form.Opener().OpenDroppedFiles({Zip});
    EXPECT_EQ(TakeOpened(), Results(LastStep));
    EXPECT_TRUE(BytesOfFile(Dir.ANT()).contains("own") && BytesOfFile(Dir.ANT()).contains("checked"));

    // A damaged step makes the project in place differ from the packed one. The default answer now
    // asks for a folder and unpacks there.
    ASSERT_TRUE(QFile::resize(Dir.StepFile(LastStep), 100));
    const QString New = Folder("new");
    QDir().mkpath(New);
    User.Expect<QMessageBox>(TakeDefault);
    User.Expect<QFileDialog>([New](QDialog& Dialog) {
        Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(New);
        Dialog.accept();
    });
    Form.Opener().OpenDroppedFiles({Zip});
    // Checked here and not by TakeOpened, because the project lies in the new folder and no longer
    // bears the name of File.
    ASSERT_EQ(Form.Projects().Count(), 1);
    EXPECT_EQ(Form.ActiveProject()->Manager.HomeProjectFileName(), New + '/' + QFileInfo(File).fileName());
    Form.CloseAllProjects();

    WriteBytes(Zip, "no zip");
    Form.Opener().OpenDroppedFiles({Zip});
    EXPECT_THAT(User.TakeMessages(), StartsWith("Error: Error unpacking: " + AsShown(Zip)));
}

TEST_F(Opening, ReportsWhyAProjectDoesNotOpen)
{
    // Every case must end without an open project, and the messages are taken so that none is
    // counted for the next case.
    const auto MessageOf = [&](const QStringList& Arguments) {
        Form.HandleStartupMessage(Arguments);
        EXPECT_TRUE(Form.Projects().IsEmpty());
        return User.TakeMessages();
    };
    EXPECT_EQ(MessageOf({File, "1", "results"}), "Error: Unknown Calltype");
    // 261 is 256 + 5. Cut to one byte it would be 5, which the following cases use as a valid call
    // type.
    EXPECT_EQ(MessageOf({File, "1", "261"}), "Error: Unknown Calltype");
    EXPECT_EQ(MessageOf({Folder("notes.txt"), "1", "5"}), "Error: Unable to load this project");
    // The largest 32-bit number is a well-formed step that the project does not have, so it must
    // be reported and not replaced by another.
    EXPECT_THAT(MessageOf({File, "2147483647", "5"}),
                StartsWith("Data model status: The output step could not be found"));
    WriteBytes(Dir.MSH(), "no mesh");
    EXPECT_THAT(MessageOf({File}), HasSubstr(AsShown(Dir.MSH())));
    WriteBytes(Dir.OPI(), "no information");
    const std::string Reason = MessageOf({File});
    EXPECT_FALSE(Reason.empty());
    // The same cause must be told in the same words by the dialog and by the command line.
    ExpectOpenDialog(File);
    Run("mnuOpenProject");
    EXPECT_EQ(User.TakeMessages(), Reason) << "dialog";
    // None of the failed attempts may have entered the recent list.
    EXPECT_TRUE(TRecentFilesMenu::Entries().empty());

    const QString Renamed = QFileInfo(File).path() + "/Renamed.Q2DX";
    // Only the project file gets the new name, so there is no data folder to match it.
    ASSERT_TRUE(QFile::rename(File, Renamed));
    EXPECT_THAT(MessageOf({Renamed}), HasSubstr("Its data folder is missing."));

    Form.Opener().OpenDroppedFiles({Folder("gone.Q3D")});
    EXPECT_EQ(User.TakeMessages(), "Warning: Unable to find project.\n" + AsShown(Folder("gone.Q3D")));
    TIOCommunicationData Preview;
    Preview.ProjectName = Folder("gone.Q3D");
    Preview.CallType = 13;
    Form.InputProgram().OnInputProgramRequest(Preview);
    EXPECT_THAT(User.TakeMessages(), StartsWith("Preview intermediate results: The intermediate results"));
}

TEST_F(Opening, RefusesMalformedMessages)
{
    const QByteArray Whole = Record(2, 3, File.toLocal8Bit());
    // Nothing at all, the two numbers without a length, a length without its name, and a name that
    // lacks its last byte. The answer to each is 1.
    for (const qsizetype Size : {qsizetype(0), qsizetype(8), qsizetype(9), Whole.size() - 1})
        EXPECT_EQ(Send(Whole.first(Size)), 1) << Size << " bytes";
    EXPECT_EQ(Send(Whole, 1300), 1) << "another message";
    // 258 is 256 + 2 and would pass as the valid code 2 if only its low byte were read.
    for (const int Code : {12, 256 + 2}) {
        EXPECT_EQ(Send(Record(Code, 3, File.toLocal8Bit())), int(TMessageChannel::SenderWaitsForResult()));
        std::string Message;
        // The error appears after the answer has been given, so messages are collected until there
        // is one.
        EXPECT_TRUE(QTest::qWaitFor([&] { return !(Message += User.TakeMessages()).empty(); }));
        EXPECT_THAT(Message, testing::EndsWith("with call type " + std::to_string(Code)));
    }
    EXPECT_TRUE(Form.Projects().IsEmpty());
}

TEST_F(Opening, AGeneratedMeshNeedsNoFilesOfACalculation)
{
    const QString Model = Write(skBlock, "block");
    // Takes away an input of the calculation. Opening the mesh must not ask for it.
    ASSERT_TRUE(QFile::remove(TProjectDir(Model).ZIN()));
    TOpenProject* Project = Form.Opener().OpenProjectFile({Model, 0, catGeneratedMesh});
    ASSERT_TRUE(Project) << User.TakeMessages();
    EXPECT_EQ(Project->Manager.CallType(), catGeneratedMesh);
}

TEST_F(Opening, ServesTheInputProgramFromItsRequestToTheWayBack)
{
    std::vector<int> Heard;
    // Plays the input program under the name "Input" and notes each message that it receives, in
    // order.
    const TMessageChannel Input("Input",
                                [&](int Message, const QByteArray&) { return Heard.emplace_back(Message); });
    // Tells the program whom to return to with a project of this extension.
    TSettingsStore::User().WriteString("Output\\Input programs", ".Q2DX", "Input");

    // The open dialog gives way.
    User.Expect<TProjectFileDialog>([&](TProjectFileDialog&) { Send(Record(7, 0, File.toLocal8Bit())); });
    // The request arrives while the dialog is open, and its handler does not close the dialog.
    // This call can only return if the request does so.
    Run("mnuOpenProject");
    EXPECT_EQ(TakeOpened(), "catGeneratedMesh -1 automation");

    // Any other is finished first, in front of the other windows.
    Form.showMinimized();
    User.Expect<QMessageBox>([&](QMessageBox& Box) {
        // Both requests are answered while the box is still open: 1 for a project that does not
        // exist, 0 for one that will be opened later.
        EXPECT_EQ(Send(Record(7, 0, Folder("gone.Q3D").toLocal8Bit())), 1);
        EXPECT_EQ(Send(Record(7, 0, File.toLocal8Bit())), 0);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !Form.isMinimized() && Box.isActiveWindow(); }));
        // Gives a project that is opened too early the time to appear before the check that there
        // is none.
        QTest::qWait(200);
        EXPECT_TRUE(Form.Projects().IsEmpty());
        Box.accept();
    });
    ShowInfoMessage("?", "A dialog");
    WaitForProjects(1);
    EXPECT_EQ(TakeOpened(), "catGeneratedMesh -1 automation");

    TIOCommunicationData Request;
    Request.ProjectName = File;
    Request.CallType = 7;
    // The centre of these corners is ((2 + 6) / 2, (1 - 3) / 2) = (4, -1). Only the centre is
    // compared below, so the size of the visible part stays open.
    Request.ViewPort2D = T2DViewPort{{2, 1, 0}, {6, -3, 0}};
    Form.InputProgram().OnInputProgramRequest(Request);
    ASSERT_TRUE(Form.ActiveView());
    const TRRect Seen =
        dynamic_cast<TVisualizationData&>(*Form.ActiveView()->VisualizationData()).PlotWorld().GetViewRect();
    EXPECT_NEAR((Seen.Left + Seen.Right) / 2, 4, 1e-9);
    EXPECT_NEAR((Seen.Top + Seen.Bottom) / 2, -1, 1e-9);

    Form.InputProgram().ReturnToInputProgram(*Form.ActiveProject());
    EXPECT_FALSE(Form.isVisible());
    // The messages arrive through the event loop, so both have to be awaited before their order is
    // checked.
    EXPECT_TRUE(QTest::qWaitFor([&] { return Heard.size() == 2; }));
    EXPECT_THAT(Heard, testing::ElementsAre(1195, TMessageChannel::ComeToFrontMessage));
    TSettingsStore::User().DeleteGroup("Output\\Input programs");
}

} // namespace
