/*
 * Builds folders of project files and checks which path TProjectDir gives for each kind of file. A
 * project file such as Dam.Q2D has a data folder Dam.Q2DAT, whose files are named "data" or after
 * the project, in whatever case the disk has. CanGetProjectFile leads from such a file to its
 * project, and a TProjectDir then names the files of phases, steps and the user. Two variations
 * run through the later tests: a working copy, tied to its project by the note
 * __reference_project__, and omSyncToTemp, which reads from temporary copies while a calculation
 * runs.
 */
#include "storage/project/ProjectDir.h"

#include "platform/ProjectFs.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/FileParts.h"
#include "support/FullDisk.h"
#include "support/ProjectFolder.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

#include <optional>

namespace {
QString NameIn(const TProjectFolder& Folder, const QString& FileName)
{
    // Folder("x") ends in a separator and one character, so its size less 1 is the length of what
    // comes before the name: with "/t/x" that is 3, and "/t/Dam.Q2D" becomes "Dam.Q2D".
    return FileName.mid(Folder("x").size() - 1);
}
} // namespace

TEST(ProjectDir, ExtensionsGiveKindAndMode)
{
    const struct
    {
        const char* Extension;
        TProjectType Type;
        TProjectMode Mode;
    } Cases[] = {
        {".svk", ptSorvik2DVanilla, pmFull},   {".Q3DI", ptSorvik3DComplete, pmIntroductory},
        {".q2dx", ptSorvik2DX, pmFull},        {".GIQ", ptSorvik3DMerla, pmFull},
        {".TXT", ptUndefined, pmIntroductory}, {"", ptUndefined, pmIntroductory},
    };
    for (const auto& Case : Cases) {
        EXPECT_EQ(TProjectDir::DetermineProjectTypeFromFileExtension(Case.Extension), Case.Type)
            << Case.Extension;
        EXPECT_EQ(TProjectDir::DetermineProjectModeFromFileExtension(Case.Extension), Case.Mode)
            << Case.Extension;
    }
}

TEST(ProjectDir, AnyFileOfAProjectLeadsToIt)
{
    // The project file inside the data folder wins over the one beside it, so Dam leads to
    // DAM.Q2DAT/data.Q2D. Flat has none inside and keeps Flat.Q3D, and Pit has no data folder at
    // all.
    const TProjectFolder Folder({"Dam.q2d", "DAM.Q2DAT/data.Q2D", "DAM.Q2DAT/data.L03", "Old/Pit.SVK",
                                 "Flat.Q3D", "Flat.Q3DAT/Flat.ZMS"});
    const struct
    {
        // The given file need not exist: there is no dam.005, yet its extension gives step 5. The
        // same can follow a bar, as in "Dam.Q2D|005". Where the extension holds no number, the
        // step is -1.
        const char* Given;
        const char* Project;
        int Step;
        TCallType CallType;
    } Cases[] = {
        {"Dam.Q2D", "DAM.Q2DAT/data.Q2D", -1, catCalculationResultsPhase},
        {"dam.005", "DAM.Q2DAT/data.Q2D", 5, catCalculationResults},
        {"Dam.L03", "DAM.Q2DAT/data.Q2D", 3, catPreview},
        {"Dam.W01", "DAM.Q2DAT/data.Q2D", 1, catWaterPreview},
        {"Dam.N12", "DAM.Q2DAT/data.Q2D", 12, catCalculationResults},
        {"Dam.MSH", "DAM.Q2DAT/data.Q2D", -1, catGeneratedMesh},
        {"Dam.Q2D|005", "DAM.Q2DAT/data.Q2D", 5, catCalculationResults},
        {"Dam.Q2D|L03", "DAM.Q2DAT/data.Q2D", 3, catPreview},
        {"Dam.Q2DAT/data.L03", "DAM.Q2DAT/data.Q2D", 3, catPreview},
        {"old\\pit.svk", "Old/Pit.SVK", -1, catCalculationResultsPhase},
        {"Flat.Q3DAT/Flat.ZMS", "Flat.Q3D", -1, catGeneratedMesh},
    };
    for (const auto& Case : Cases) {
        SCOPED_TRACE(Case.Given);
        // FileName goes in as the given file and comes out as the project file. Step and CallType
        // start with values that no case expects, so a call that left them alone would be noticed.
        QString FileName = Folder(Case.Given);
        int Step = 0;
        TCallType CallType = catUndefined;
        ASSERT_TRUE(TProjectDir::CanGetProjectFile(FileName, Step, CallType));
        EXPECT_EQ(NameIn(Folder, FileName).toStdString(), Case.Project);
        EXPECT_EQ(Step, Case.Step);
        EXPECT_EQ(CallType, Case.CallType);
    }
    QString FileName = Folder("none.005");
    int Step = 0;
    TCallType CallType = catUndefined;
    EXPECT_FALSE(TProjectDir::CanGetProjectFile(FileName, Step, CallType));
}

TEST(ProjectDir, ADataFolderAndItsFilesLeadToTheProjectOfTheirKind)
{
    // Dam exists as both Q3D and Q2DX, so the kind must come from the folder's extension.
    // Pit.Q2DXDAT has only a Q3D project beside it, which is not accepted: the call fails and
    // leaves the name as given.
    const TProjectFolder Folder({"Dam.Q3D", "Dam.Q3DAT/data.ZMS", "Dam.Q2DX", "Dam.Q2DXDAT/Dam.MSH",
                                 "Pit.Q3D", "Pit.Q2DXDAT/Pit.MSH"});
    for (const auto& [Given, Project] : {std::pair{"Dam.Q2DXDAT", "Dam.Q2DX"},
                                         {"dam.q2dxdat/", "Dam.Q2DX"},
                                         {"Dam.Q2DXDAT/Dam.MSH", "Dam.Q2DX"},
                                         {"Dam.Q3DAT", "Dam.Q3D"},
                                         {"Dam.Q3DAT/data.ZMS", "Dam.Q3D"},
                                         {"Pit.Q2DXDAT/Pit.MSH", ""}}) {
        QString FileName = Folder(Given);
        int Step = 0;
        TCallType CallType = catUndefined;
        EXPECT_EQ(TProjectDir::CanGetProjectFile(FileName, Step, CallType), *Project != 0) << Given;
        EXPECT_EQ(NameIn(Folder, FileName).toStdString(), *Project != 0 ? Project : Given);
    }
}

TEST(ProjectDir, NamesTheFilesOfPhasesAndSteps)
{
    const TProjectFolder Folder({"Dam.Q2D", "Dam.Q2DAT/data.Q2D", "Dam.Q2DAT/Data.calc.m03",
                                 "Dam.Q2DAT/DAM.L07", "Dam.Q2DAT/data.014.C02", "Dam.Q2DAT/data.MAT"});
    TProjectDir Dir(Folder("dam.Q2D"));
    const auto Name = [&](const QString& FileName) { return NameIn(Folder, FileName).toStdString(); };
    EXPECT_EQ(Dir.HomeProject(), "Dam");
    EXPECT_EQ(Dir.HomeProjectDir(), Folder("") + '/');
    // An existing file is found under either name and in any case. Without one the path is made up
    // from "data" and a number of at least two digits for LXX and three for XXX.
    EXPECT_EQ(Name(Dir.LXX(7)), "Dam.Q2DAT/DAM.L07");
    EXPECT_EQ(Name(Dir.LXX(123)), "Dam.Q2DAT/data.L123");
    EXPECT_EQ(Name(Dir.XXX(12)), "Dam.Q2DAT/data.012");
    EXPECT_EQ(Name(Dir.XXX(1234)), "Dam.Q2DAT/data.1234");
    EXPECT_EQ(Name(Dir.XXX(-1)), "Dam.Q2DAT/data.XXX");
    // The file of phase 2 is there and so is named. For phase 3 there is none, and the name falls
    // back to the general .CXX of step 14.
    EXPECT_EQ(Name(Dir.XXXCXX(2, 14)), "Dam.Q2DAT/data.014.C02");
    EXPECT_EQ(Name(Dir.XXXCXX(3, 14)), "Dam.Q2DAT/data.014.CXX");
    EXPECT_EQ(Name(Dir.StepFile(3)), "Dam.Q2DAT/data.003");
    EXPECT_EQ(Name(Dir.MAT(3)), "Dam.Q2DAT/data.MAT");
    // This changes what MAT returns from now on: phase 3 has a calculated file and gets it, while
    // phase 4 has none and still gets data.MAT.
    Dir.ReadAfterCalculation();
    EXPECT_EQ(Name(Dir.MAT(3)), "Dam.Q2DAT/Data.calc.m03");
    EXPECT_EQ(Name(Dir.MAT(4)), "Dam.Q2DAT/data.MAT");
    // From here on, steps are looked for as N files and phases as W files, which is why Dir cannot
    // be const.
    Dir.ForceSorvFlow();
    EXPECT_EQ(Name(Dir.StepFile(3)), "Dam.Q2DAT/data.N03");
    EXPECT_EQ(Name(Dir.PhaseFile(3)), "Dam.Q2DAT/data.W03");
}

TEST(ProjectDir, TheUsersFilesLieInTheFolderThatIsThereAndAreNamedAfterTheProjectFile)
{
    const struct
    {
        QStringList Files;
        const char* Project;
        const char* Expected;
    } Cases[] = {
        {{"dam.q2d", "DAM.q2dat/DATA.L01"}, "Dam.Q2D", "DAM.q2dat/dam.SVS"},
        {{"Dam.Q2DX", "Dam.Q2DXDAT/Dam.MSH"}, "Dam.Q2DX", "Dam.Q2DXDAT/Dam.SVS"},
        {{"Dam.Q2DX", "Dam.Q2DXDAT/data.SVS"}, "Dam.Q2DX", "Dam.Q2DXDAT/data.SVS"},
        // The input program leaves copies under the other name.
        {{"Dam.Q2DX", "Dam.Q2DXDAT/data.SVS", "Dam.Q2DXDAT/DAM.svs"}, "Dam.Q2DX", "Dam.Q2DXDAT/DAM.svs"},
        {{"Dam.Q3D", "Dam.Q3DAT/data.Q3D"}, "Dam.Q3D", "Dam.Q3DAT/data.SVS"},
        {{"Dam.Q3D", "Dam.Q3DAT/data.Q3D", "Dam.Q3DAT/Dam.SVS", "Dam.Q3DAT/data.SVS"},
         "Dam.Q3D",
         "Dam.Q3DAT/data.SVS"}};
    for (const auto& Case : Cases) {
        const TProjectFolder Folder(Case.Files);
        const TProjectDir Dir(Folder(Case.Project));
        EXPECT_EQ(Dir.SVS(TProjectDir::fuWrite), Folder(Case.Expected));
        // The suffix also matches a project file inside the data folder, so both go in the Q3D
        // cases. The same Dir must still give the same path, or a later save would land under
        // another name.
        for (const QString& File : Case.Files)
            if (File.endsWith(QFileInfo(Case.Project).suffix(), Qt::CaseInsensitive))
                QFile::remove(Folder(File));
        EXPECT_EQ(Dir.SVS(TProjectDir::fuWrite), Folder(Case.Expected)) << "after the project file had gone";
    }
}

TEST(ProjectDir, KnowsWhichOtherListsHoldWorkOfTheProject)
{
    const struct
    {
        const char *Folder, *List, *Other;
        bool IsOfProject;
    } Cases[] = {
        {"Dam.Q2DAT/", "Dam.SVS", "Dam 2.SVS", true},
        {"", "Dam.SVS", "Dam 2.SVS", false}, // of another project
        {"", "Dam.SVS", "Dam.unsaved-20261231-104500.SVS", true},
        // A colleague had no connection when the input program renamed the files.
        {"Dam.Q2DAT/", "data.SVS", "dam.svs", true},
        {"Dam.Q2DAT/", "data.SVS", "Dam.sync-conflict-20261231-104500-ABCDEFG.SVS", true},
        {"Dam.Q2DAT/", "data.SVS", "Dammit.SVS", false},
        // Other programs leave it behind each time.
        {"Dam.Q2DAT/", "Dam.SVS", "data.SVS", false},
    };
    for (const auto& Case : Cases) {
        SCOPED_TRACE(Case.Other);
        const QString Data = Case.Folder, Other = Data + Case.Other;
        // The project file gets the stem of the list and lies next to it, which makes that list
        // the current one and Other the candidate for a copy.
        const TProjectFolder Folder(
            {"Dam.Q2D", Data + TFileParts(Case.List).Stem + ".Q2D", Data + Case.List, Other});
        EXPECT_EQ(TProjectDir(Folder("Dam.Q2D")).PlaceOf(".SVS").ConflictCopies(),
                  Case.IsOfProject ? QStringList(Folder(Other)) : QStringList());
    }
    // The extension is taken as a whole, both dots included. The current list is data.GXL.xml,
    // after data.Q2D, which leaves Dam.GXL.xml as the copy.
    const TProjectFolder Folder(
        {"Dam.Q2D", "Dam.Q2DAT/data.Q2D", "Dam.Q2DAT/data.GXL.xml", "Dam.Q2DAT/Dam.GXL.xml"});
    EXPECT_EQ(TProjectDir(Folder("Dam.Q2D")).PlaceOf(".GXL.xml").ConflictCopies(),
              QStringList(Folder("Dam.Q2DAT/Dam.GXL.xml")));
    // Two projects in a folder that has the name of one.
    const TProjectFolder Plain({"Pit/data.Q2D", "Pit/Pit.Q2D", "Pit/Pit.unsaved-20261231-104500.SVS"});
    EXPECT_EQ(TProjectDir(Plain("Pit/data.Q2D")).PlaceOf(".SVS").ConflictCopies(), QStringList());
}

TEST(ProjectDir, DeletesAFileOfTheUserUnderBothOfItsNames)
{
    const TProjectFolder Folder({"Dam.Q2D", "Dam.Q2DAT/Dam.HIS", "Dam.Q2DAT/data.HIS", "Dam.Q2DAT/data.SIS"});
    TProjectDir Dir(Folder("Dam.Q2D"));
    EXPECT_EQ(Dir.HIS(), Folder("Dam.Q2DAT/Dam.HIS"));
    // Deleting only Dam.HIS would bring data.HIS to light as the next HIS(). Both go, while
    // data.SIS stays.
    Dir.DeleteFile(Dir.HIS());
    EXPECT_EQ(Folder.Contents(), QStringList({"Dam.Q2D", "Dam.Q2DAT", "Dam.Q2DAT/data.SIS"}));
}

TEST(ProjectDir, ReadsAWorkingCopyBeforeItsProjectAndLeavesBothAlone)
{
    const TProjectFolder Folder({"Dam.Q3D", "Dam.Q3DAT/data.Q3D", "Dam.Q3DAT/data.L01", "Dam.Q3DAT/data.L02",
                                 "Dam.Q3DAT/data.SVS", "Dam.Q3DAT/data.HIS", "work/data.Q3D",
                                 "work/data.L01"});
    // After the version line comes the path of the project without its extension, then the files
    // that were deleted in the copy. "data.his" therefore hides the project's data.HIS below,
    // where HIS() gives a path in the copy at which nothing exists.
    Folder.Write("work/__reference_project__",
                 "[Version:1.0]\r\n" + Folder("Dam").toUtf8() + "\r\ndata.ZMS\r\ndata.his\r\n");
    const QStringList Before = Folder.Contents();
    {
        // The block ends the life of Dir before the contents are compared, so its destructor is
        // covered too.
        TProjectDir Dir(Folder("work/data.Q3D"));
        const auto Name = [&](const QString& FileName) { return NameIn(Folder, FileName).toStdString(); };
        EXPECT_EQ(Dir.HomeProject(), "Dam");
        EXPECT_EQ(Dir.HomeProjectDir(), Folder("") + '/');
        // Phase 1 has a file in the copy, which comes first. Phase 2 has none there and is read
        // from the project.
        EXPECT_EQ(Name(Dir.LXX(1)), "work/data.L01");
        EXPECT_EQ(Name(Dir.LXX(2)), "Dam.Q3DAT/data.L02");
        EXPECT_EQ(Name(Dir.SVS()), "Dam.Q3DAT/data.SVS");
        EXPECT_EQ(Name(Dir.SVS(TProjectDir::fuWrite)), "Dam.Q3DAT/data.SVS") << "The copy may not be saved.";
        EXPECT_EQ(Name(Dir.ANT(TProjectDir::fuWrite)), "Dam.Q3DAT/data.ANT");
        EXPECT_EQ(Name(Dir.SIS(TProjectDir::fuWrite)), "work/data.SIS"); // the kernel's input
        EXPECT_EQ(Name(Dir.HIS()), "work/data.HIS");                     // deleted in the copy
    }
    EXPECT_EQ(Folder.Contents(), Before);

    // Its project has moved: the copy is all there is, and stays.
    QFile::remove(Folder("work/__reference_project__"));
    // This path leads nowhere, but the name of the project is still taken from it. Files are then
    // found in the copy alone.
    Folder.Write("work/__reference_project__", "[Version:1.0]\nC:\\Projects\\Dam\n");
    EXPECT_EQ(TProjectDir(Folder("work/data.Q3D")).HomeProject(), "Dam");
    EXPECT_EQ(TProjectDir(Folder("work/data.Q3D")).LXX(1), Folder("work/data.L01"));
    EXPECT_EQ(Folder.Contents(), Before);
}

TEST(ProjectDir, AFileDeletedInAWorkingCopyStaysInTheProject)
{
    const TProjectFolder Folder({"Dam.Q3DAT/data.HIS", "work/data.Q3D", "work/data.HIS"});
    Folder.Write("work/__reference_project__", "[Version:1.0]\n" + Folder("Dam").toUtf8());
    TProjectDir(Folder("work/data.Q3D")).DeleteFile(Folder("work/data.HIS"));
    // A new TProjectDir is asked, so the deletion must have outlived the object that made it.
    // Otherwise HIS() would fall back to the file of the project.
    EXPECT_FALSE(ProjectFs::Exists(TProjectDir(Folder("work/data.Q3D")).HIS()));
    EXPECT_TRUE(QFile::exists(Folder("Dam.Q3DAT/data.HIS")));
}

TEST(ProjectDir, ALeftoverNoteNamesNoOtherProject)
{
    const TProjectFolder Folder({"New.Q3D", "New.Q3DAT/data.Q3D", "Old.Q3DAT/data.L01"});
    Folder.Write("New.Q3DAT/__reference_project__", "[Version:1.0]\n" + Folder("Old").toUtf8());
    // New.Q3DAT is the data folder of New.Q3D and no working copy, so the note is ignored. The
    // result is a path without a file, although Old has a data.L01.
    EXPECT_EQ(TProjectDir(Folder("New.Q3DAT/data.Q3D")).LXX(1), Folder("New.Q3DAT/data.L01"));
}

TEST(ProjectDir, KanvoProjectsKeepTheirFileInTheDataFolder)
{
    // Here the data folder is Dam.DK3 and its files carry the name of the project instead of
    // "data". Dam.QK3 beside the folder does not exist, yet it leads to the one inside.
    const TProjectFolder Folder(
        {"Dam.DK3/Dam.QK3", "Dam.DK3/Dam.L01", "work/XXVNKXX.QK3", "Dam.DK3/Dam.SVS"});
    EXPECT_EQ(TProjectDir(Folder("Dam.QK3")).Project(), Folder("Dam.DK3/Dam.QK3"));
    EXPECT_EQ(TProjectDir(Folder("Dam.DK3/Dam.QK3")).LXX(1), Folder("Dam.DK3/Dam.L01"));
    EXPECT_EQ(TProjectDir(Folder("Dam.DK3/Dam.QK3")).LXX(2), Folder("Dam.DK3/Dam.L02"));

    // What the user stores while a working copy is open belongs in the project, from where nothing else
    // would take it.
    Folder.Write("work/__reference_project__", Folder("Dam").toUtf8());
    Folder.Write("work/XXVNKXX.SVS", "of somebody else");
    const TProjectDir Dir(Folder("work/XXVNKXX.QK3"));
    EXPECT_EQ(Dir.LXX(1), Folder("Dam.DK3/Dam.L01"));
    EXPECT_EQ(Dir.SVS(), Folder("Dam.DK3/Dam.SVS"));
    EXPECT_EQ(Dir.SVS(TProjectDir::fuWrite), Folder("Dam.DK3/Dam.SVS"));
}

TEST(ProjectDir, CopiesTheFilesOfARunningCalculation)
{
    const TProjectFolder Folder({"Dam.Q3D", "Dam.Q3DAT/data.Q3D"});
    TBinaryFile File;
    File.SetIntValue("GENERAL", 0, 4);
    File.SaveAsBinary(Folder("Dam.Q3DAT/data.001.CXX"));

    // The optional allows the object to be destroyed halfway through the test, to see that its
    // copies go with it.
    std::optional<TProjectDir> Dir(std::in_place, Folder("Dam.Q3D"), omSyncToTemp);
    EXPECT_EQ(Dir->HomeProjectDir(), Folder("Dam.Q3DAT") + '/') << "which goes when the calculation ends";
    EXPECT_EQ(Dir->PreviewIntermediateResultsPhaseID(), 4);
    const QString Copy = Dir->XXXCXX(-1, 1);
    EXPECT_NE(Copy, Folder("Dam.Q3DAT/data.001.CXX"));
    EXPECT_FALSE(QFile::exists(Dir->MSH()));

    File.SetIntValue("GENERAL", 0, 5);
    File.SaveAsBinary(Folder("Dam.Q3DAT/data.001.CXX"));
    {
        // While Disk lives, the changed file cannot be copied. The phase must still be the new 5
        // and not the 4 of the copy made earlier.
        const TFullDisk Disk(100);
        EXPECT_EQ(Dir->PreviewIntermediateResultsPhaseID(), 5) << "cannot be copied";
    }
    EXPECT_EQ(Dir->PreviewIntermediateResultsPhaseID(), 5);
    Dir.reset();
    EXPECT_FALSE(QFile::exists(Copy));
    EXPECT_EQ(TProjectDir(Folder("none.Q3D")).PreviewIntermediateResultsPhaseID(), -1);
}

TEST(ProjectDir, DeterminesTheProjectStatus)
{
    const TProjectFolder Folder;
    const auto Status = [&](int Step, TCallType CallType) {
        return TProjectDir::CheckProjectStatus(Folder("Dam.Q2D"), Step, CallType);
    };
    EXPECT_EQ(Status(-1, catPreview), psUndefined);
    const struct
    {
        const char* NewFile;
        int Step;
        TCallType CallType;
        TProjectStatus Status;
    } Stages[] = {
        {"Dam.Q2D", 1, catPreview, psGeneratedModel},
        {"Dam.Q2DAT/data.MSH", 1, catPreview, psGeneratedModel},
        {"Dam.Q2DAT/data.INP", 1, catPreview, psGenerated3DMesh},
        {"Dam.Q2DAT/data.L00", 1, catPreview, psGenerated3DMesh},
        {"Dam.Q2DAT/data.W00", 1, catPreview, psStagedConstruction},
        {"Dam.Q2DAT/data.L01", 1, catPreview, psStagedConstruction},
        {"Dam.Q2DAT/data.W01", 1, catPreview, psPhaseDef},
        {"Dam.Q2DAT/data.N05", 5, catCalculationResults, psCalculated},
    };
    for (const auto& Stage : Stages) {
        Folder.Write(Stage.NewFile);
        EXPECT_EQ(Status(Stage.Step, Stage.CallType), Stage.Status) << Stage.NewFile;
    }
}

TEST(StepFiles, AreListedWhereverTheyAreLookedFor)
{
    const TProjectFolder Folder({"Dam.Q2DX", "Dam.007", "Other.008", "Dam.Q2DXDAT/DATA.002",
                                 "Dam.Q2DXDAT/dam.002", "Dam.Q2DXDAT/Dam.1234", "Dam.Q2DXDAT/Dam.000",
                                 "Dam.Q2DXDAT/Dam.05", "Dam.Q2DXDAT/Dam.L03", "Dam.Q2DXDAT/Dam.004.CXX",
                                 "Dam.Q2DXDAT/Dam.n09"});
    TProjectDir Dir(Folder("Dam.Q2DX"));
    // Dam.007 beside the project counts, Other.008 does not, and step 2 appears once despite two
    // files. At least three digits are needed, so Dam.05 is left out, as are L03 and 004.CXX. The
    // steps come in ascending order.
    EXPECT_EQ(Dir.StepsWithFiles(), (std::vector{0, 2, 7, 1234}));
    Dir.ForceSorvFlow();
    EXPECT_EQ(Dir.StepsWithFiles(), std::vector{9});
}

TEST(ProjectDir, RemovesTheCopiesThatAKilledProgramHasLeft)
{
    const TProjectFolder Folder({"Dam.Q3D"});
    const QDir Left(QDir::tempPath() + "/SorvikOutputTemp-killed");
    ASSERT_TRUE(Left.mkpath("."));
    QFile Lock(Left.filePath("in use.lock"));
    ASSERT_TRUE(Lock.open(QIODevice::WriteOnly));
    // 1 << 30 is 1073741824, far above the process ids in use, so the owner of the lock counts as
    // gone.
    constexpr int NoProcess = 1 << 30;
    Lock.write(QByteArray::number(NoProcess) + "\nsorvik\n\n"); // on this computer
    // Closing writes the buffered text to disk, where the next TProjectDir has to find it.
    Lock.close();

    const TProjectDir Running(Folder("Dam.Q3D"), omSyncToTemp);
    EXPECT_FALSE(Left.exists());
    // A second object in the same mode must tell a folder in use from one left behind, and spare
    // that of Running.
    const TProjectDir Other(Folder("Dam.Q3D"), omSyncToTemp);
    EXPECT_TRUE(QFileInfo(Running.Project()).dir().exists()) << "It is in use.";
}
