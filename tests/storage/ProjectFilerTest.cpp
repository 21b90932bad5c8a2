/*
 * Runs TProjectFiler against real files to check which version of a project file it finds, changes
 * and saves while the project is edited through a working copy in a second folder. The copy holds
 * only changed files, and its __reference_project__ names the project and the files deleted so
 * far, so a lookup tries the copy first and then falls back to the project. Tests of the fixture
 * start from project Dam with unsaved changes in work, act through one or more filers and compare
 * paths, contents and listings. Many keep a Reader open while another filer or a simulated input
 * program changes the disk, since filers learn of each other only through files. The tests without
 * the fixture use a project kind whose project file lies inside its folder.
 */
#include "storage/project/ProjectFiler.h"

#include "platform/CodePage.h"
#include "platform/ExclusiveFile.h"
#include "support/FileTimes.h"
#include "support/ProjectFolder.h"
#include "support/UnreadableFile.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <thread>

using namespace std::chrono_literals;

namespace {
// A project and a working copy of it. Each file holds what it is.
struct TWorkingCopy : testing::Test
{
    // The project mixes the base names data and Dam, and DAM in capitals, because a lookup must
    // accept each of them. Where both data.L02 and Dam.L02 exist, the one named data counts, hence
    // "kept" against "leftover".
    TWorkingCopy()
    {
        Folder.Write("Dam.Q3D", "old project");
        Folder.Write("Dam.Q3DAT/data.Q3D", "old project");
        Folder.Write("Dam.Q3DAT/DAM.L01", "old phase");
        Folder.Write("Dam.Q3DAT/data.L02", "kept");
        Folder.Write("Dam.Q3DAT/Dam.L02", "leftover");
        Folder.Write("Dam.Q3DAT/Dam.HIS", "deleted");
        // Has to come before the writes into work, as OpenProject throws EProjectDir when that
        // folder already holds a changed copy.
        TProjectFiler::OpenProject(Folder("Dam.Q3D"), Folder("work"));
        Folder.Write("work/data.Q3D", "new project");
        Folder.Write("work/data.L01", "new phase");
    }
    // Gives a new filer at each call, so whatever it knows of earlier steps must have come from
    // the disk.
    TProjectFiler Open() const { return {Folder("work/data.Q3D"), ptSorvik3DComplete, pmFull}; }
    QByteArray Read(const QString& Name) const
    {
        // Answers "missing" for a file that cannot be opened, which lets one comparison check both
        // existence and content.
        QFile File(Folder(Name));
        return File.open(QIODevice::ReadOnly) ? File.readAll() : QByteArray("missing");
    }

    TProjectFolder Folder;
    QStringList Errors;
};
} // namespace

TEST_F(TWorkingCopy, SavingMovesItToItsProject)
{
    TProjectFiler Filer = Open();
    // The deletion is only noted in the copy. Dam.HIS stays in the project until the save,
    // although lookups no longer return it.
    Filer.DeleteFile(Filer.GetFileRead(".HIS"));
    EXPECT_EQ(Filer.GetFileRead(".HIS"), "");
    EXPECT_EQ(Read("Dam.Q3DAT/Dam.HIS"), "deleted");
    // The changed data.L01 hides DAM.L01 of the project, so the extension is listed once and not
    // twice.
    EXPECT_EQ(Filer.GetFilesReadEndingWithExtension(".L01"), QStringList{Folder("work/data.L01")});

    // A second filer saves, so it must read the deletion of .HIS from the reference file.
    EXPECT_TRUE(Open().SaveProject(Errors)) << Errors.join(' ').toStdString();
    // DAM.L01 gave way to data.L01 and Dam.HIS is gone, while the unused Dam.L02 stays. Of the
    // copy only the reference file is left, so there is nothing to restore below.
    EXPECT_EQ(Folder.Contents(), QStringList({"Dam.Q3D", "Dam.Q3DAT", "Dam.Q3DAT/Dam.L02",
                                              "Dam.Q3DAT/data.L01", "Dam.Q3DAT/data.L02",
                                              "Dam.Q3DAT/data.Q3D", "work", "work/__reference_project__"}));
    EXPECT_EQ(Read("Dam.Q3D"), "new project");
    EXPECT_EQ(Read("Dam.Q3DAT/data.L01"), "new phase");
    EXPECT_EQ(Read("Dam.Q3DAT/data.L02"), "kept");
    EXPECT_FALSE(TProjectFiler::FindRestorableProject(Folder("work"), ".Q3DAT"));
    // A new file is still directed to the copy after saving, under the base name data.
    EXPECT_EQ(Open().GetFileWrite(".HIS"), Folder("work/data.HIS"));
}

TEST_F(TWorkingCopy, SavingUnderAnotherNameLeavesTheProject)
{
    Folder.Write("Pit.Q3D", "replaced");
    Folder.Write("Pit.Q3DAT/data.L09", "replaced");
    TProjectFiler Filer = Open();
    EXPECT_TRUE(Filer.SaveProject(Folder("Pit.Q3D"), Errors, false, true)) << Errors.join(' ').toStdString();
    EXPECT_EQ(Filer.GetProjectName(), "Pit");
    EXPECT_EQ(Filer.GetFileRead(".L02"), Folder("Pit.Q3DAT/data.L02"));
    // The files of the former Pit must not mix with the saved ones: data.L09 would otherwise
    // appear as a result of this project.
    EXPECT_EQ(Filer.GetFileRead(".L09"), "");
    EXPECT_EQ(Read("Pit.Q3D"), "new project");
    EXPECT_EQ(Read("Pit.Q3DAT/data.L01"), "new phase");
    EXPECT_EQ(Read("Pit.Q3DAT/data.L02"), "kept");
    EXPECT_EQ(Read("Dam.Q3D"), "old project");
    EXPECT_EQ(Read("Dam.Q3DAT/DAM.L01"), "old phase");
    EXPECT_EQ(Read("work/data.L01"), "missing");
    EXPECT_EQ(Open().GetProjectName(), "Pit") << "also when it is opened again";
}

TEST_F(TWorkingCopy, AFailedSaveLosesNothing)
{
    Folder.Write("Pit.Q3DAT/data.L09", "there");
    const TUnreadableFile File(Folder("work/data.L01"));
    const QStringList Before = Folder.Contents();
    // With false as third argument one unreadable file fails the whole save. The next test passes
    // true and gets a success that still lists the file in Errors.
    EXPECT_FALSE(Open().SaveProject(Folder("Pit.Q3D"), Errors, false, true));
    EXPECT_EQ(Errors, QStringList{Folder("work/data.L01")});
    // The listing is unchanged, so no half-written Pit stays behind and data.L09 is still in its
    // place.
    EXPECT_EQ(Folder.Contents(), Before);

    // The project has moved.
    ASSERT_TRUE(QFile::rename(Folder("Dam.Q3DAT"), Folder("Moved.Q3DAT")));
    EXPECT_FALSE(Open().SaveProject(Errors));
    EXPECT_EQ(Read("work/data.Q3D"), "new project");
    // A folder made anew would hold only the changed files, yet pass for the whole project.
    EXPECT_FALSE(QFile::exists(Folder("Dam.Q3DAT")));
}

TEST_F(TWorkingCopy, AnIncompleteSaveKeepsTheProjectThatItReplaces)
{
    Folder.Write("Pit.Q3DAT/data.L09", "there");
    const TUnreadableFile File(Folder("work/data.L01"));
    EXPECT_TRUE(Open().SaveProject(Folder("Pit.Q3D"), Errors, true, true));
    EXPECT_EQ(Errors, QStringList{Folder("work/data.L01")});
    // The replaced files are set aside in a folder named old, as the new project lacks a file and
    // cannot fully take their place.
    EXPECT_EQ(Folder.Contents().filter("/old/data.L09").size(), 1);
}

TEST_F(TWorkingCopy, AFileIsCopiedBeforeItChanges)
{
    const TProjectFiler Filer = Open();
    // GetFileWrite only names the place for a file that will be written from scratch.
    // GetFileModify below also brings the present content there.
    EXPECT_EQ(Filer.GetFileWrite(".L02"), Folder("work/data.L02"));
    EXPECT_EQ(Read("work/data.L02"), "missing");
    // A plain copy takes over the permissions of its source, so a read-only project file would
    // give a copy that nobody can change.
    ASSERT_TRUE(QFile::setPermissions(Folder("Dam.Q3DAT/data.L02"), QFile::ReadOwner));
    EXPECT_EQ(Filer.GetFileModify(".L02"), Folder("work/data.L02"));
    EXPECT_EQ(Read("work/data.L02"), "kept");
    EXPECT_TRUE(QFileInfo(Folder("work/data.L02")).isWritable());
}

TEST_F(TWorkingCopy, IsOnlyEmptiedOnRequest)
{
    EXPECT_EQ(TProjectFiler::FindRestorableProject(Folder("work"), ".Q3DAT"), Folder("Dam"));
    // Opening the project again would discard unsaved work, so it throws and leaves data.L01 as it
    // was.
    EXPECT_THROW(TProjectFiler::OpenProject(Folder("Dam.Q3D"), Folder("work")), EProjectDir);
    EXPECT_EQ(Read("work/data.L01"), "new phase");
    EXPECT_TRUE(Open().EmptyTempDir());
    EXPECT_EQ(Read("work/data.L01"), "missing");
    // Emptying keeps the link to the project: .L01 now falls back to DAM.L01. RemoveTreeTempDir
    // then takes the folder with the reference file as well.
    EXPECT_EQ(Open().GetFileRead(".L01"), Folder("Dam.Q3DAT/DAM.L01"));
    EXPECT_TRUE(Open().RemoveTreeTempDir());
    EXPECT_FALSE(QFile::exists(Folder("work")));

    TProjectFiler Project(Folder("Dam.Q3D"), ptSorvik3DComplete, pmFull);
    // This filer is opened on the project itself and has no copy. Both calls must refuse, or they
    // would delete the project's own files.
    EXPECT_FALSE(Project.EmptyTempDir() || Project.RemoveTreeTempDir());
    EXPECT_EQ(Read("Dam.Q3DAT/data.L02"), "kept");
}

// Others store labels in the project meanwhile.
TEST_F(TWorkingCopy, IsSavedBesideTheLocksAndUnfinishedFilesOfOthers)
{
    // The second name has the form that QSaveFile gives a file until it is committed.
    const QStringList OfOthers = {"Dam.Q3DAT/Dam.ANT.lock", "Dam.Q3DAT/Dam.ANT.XbcdeF"};
    for (const QString& Name : OfOthers)
        Folder.Write(Name);
    EXPECT_TRUE(Open().SaveProject(Errors));
    for (const QString& Name : OfOthers)
        EXPECT_TRUE(Folder.Contents().contains(Name)) << Name.toStdString();
    // Under another name these two are left out, since they belong to work going on in Dam and
    // would never be finished or released in Pit.
    EXPECT_TRUE(Open().SaveProject(Folder("Pit.Q3D"), Errors));
    EXPECT_TRUE(Folder.Contents().filter(QRegularExpression("^Pit.*ANT")).isEmpty());
}

// Seen from a filer that has had it open all the time.
TEST_F(TWorkingCopy, IsFollowedAsItIsSavedAndEnds)
{
    const TProjectFiler Reader = Open();
    // Asks Reader afresh each time. Nobody tells it of the changes made by Editor, so it has to
    // notice them on disk.
    const auto Found = [&](const QString& Extension) { return Reader.GetFileRead(Extension); };
    EXPECT_EQ(Found(".HIS"), Folder("Dam.Q3DAT/Dam.HIS"));
    TProjectFiler Editor = Open();
    Editor.DeleteFile(Found(".HIS"));
    EXPECT_EQ(Found(".HIS"), "");
    EXPECT_EQ(Found(".L01"), Folder("work/data.L01"));
    EXPECT_TRUE(Editor.SaveProject(Errors));
    // The save has moved data.L01 out of work, so the path found a moment ago is no longer valid.
    EXPECT_EQ(Found(".L01"), Folder("Dam.Q3DAT/data.L01"));
    EXPECT_TRUE(Editor.SaveProject(Folder("Pit.Q3D"), Errors));
    EXPECT_EQ(Reader.GetProjectName(), "Pit");
    EXPECT_EQ(Found(".L01"), Folder("Pit.Q3DAT/data.L01"));

    Folder.Write("work/data.L01", "unsaved");
    // Only the copy's reference file records this, so the deletion vanishes with the folder below
    // and .L02 is found again.
    Editor.DeleteFile(Folder("Pit.Q3DAT/data.L02"));
    EXPECT_EQ(Found(".L02"), "");
    EXPECT_EQ(Found(".L01"), Folder("work/data.L01"));
    EXPECT_TRUE(Editor.RemoveTreeTempDir());
    EXPECT_EQ(Found(".L01"), Folder("Pit.Q3DAT/data.L01"));
    EXPECT_EQ(Found(".L02"), Folder("Pit.Q3DAT/data.L02")) << "The deletion was never saved.";
    EXPECT_TRUE(Reader.HasLeftCopy());
}

// The input program opens one project after the other in the same folder.
TEST_F(TWorkingCopy, IsNotTakenForTheNextProjectInItsFolder)
{
    Folder.Write("Pit.Q3D", "another project");
    Folder.Write("Pit.Q3DAT/data.L01", "another phase");
    // Makes the files of Pit that exist now look 600 seconds old. The list is taken here, so
    // data.ANT, written afterwards, keeps its fresh time and must not make Pit look as if the copy
    // had just been saved there.
    const TShiftedFileTimes Older([Old = Folder.Contents(), this](const QString& Path) {
        return Path.contains("Pit") && Old.contains(QDir(Folder("")).relativeFilePath(Path)) ? -600 : 0;
    });
    Folder.Write("Pit.Q3DAT/data.ANT", "what a colleague has stored just now");
    // Imitates the input program: the former changes go and the reference file names the next
    // project, or "*" for one without a saved project, whose name is empty.
    const auto OpenNext = [&](const QByteArray& Base) {
        QFile::remove(Folder("work/data.L01"));
        Folder.Write("work/__reference_project__", "[Version:1.0]\r\n" + Base + "\r\n");
    };
    // Three changes get tested: Dam to Pit, Dam to "*", and "*" to Pit. From "*" to "*" the
    // reference file would stay the same.
    for (const QByteArray& Next : {Folder("Pit").toUtf8(), QByteArray("*")})
        for (const bool IsSaved : {true, false}) {
            OpenNext(IsSaved ? Folder("Dam").toUtf8() : QByteArray("*"));
            const TProjectFiler Reader = Open();
            EXPECT_EQ(Reader.GetProjectName(), IsSaved ? "Dam" : "");
            if (!IsSaved && Next == "*")
                continue; // nothing tells them apart
            OpenNext(Next);
            // Reader holds on to its former project instead of serving the files of the next one.
            // As data.L01 has left work, .L01 comes from Dam, or is not found if there was no
            // saved project.
            EXPECT_EQ(Reader.GetProjectName(), IsSaved ? "Dam" : "");
            EXPECT_EQ(Reader.GetFileRead(".L01"), IsSaved ? Folder("Dam.Q3DAT/DAM.L01") : "");
            EXPECT_TRUE(Reader.HasLeftCopy());
        }
}

// A client that synchronises folders has brought the next one just now, with its former times.
TEST_F(TWorkingCopy, IsNotTakenForAProjectThatHasJustArrived)
{
    Folder.Write("Dam.Q3DAT/data.ZMS", "mesh");
    // The same save runs in both rounds and only the time of the mesh differs. A mesh made after
    // Reader was opened shows that the copy itself was saved, so Reader follows to Dyke. One dated
    // a day back may have come with another project, so Reader stays with Dam.
    for (const bool IsSavedHere : {true, false}) {
        // Points back to Dam, because the first round leaves the copy at Dyke.
        Folder.Write("work/__reference_project__", "[Version:1.0]\r\n" + Folder("Dam").toUtf8() + "\r\n");
        const TProjectFiler Reader = Open();
        EXPECT_EQ(Reader.GetProjectName(), "Dam");
        Folder.Write("work/data.ZMS", "another mesh");
        if (!IsSavedHere) {
            QFile Mesh(Folder("work/data.ZMS"));
            ASSERT_TRUE(Mesh.open(QIODevice::ReadWrite));
            ASSERT_TRUE(Mesh.setFileTime(QDateTime::currentDateTime().addDays(-1),
                                         QFileDevice::FileModificationTime));
        }
        const QString Next = IsSavedHere ? "Dyke" : "Pit";
        EXPECT_TRUE(Open().SaveProject(Folder(Next + ".Q3D"), Errors));
        EXPECT_EQ(Reader.GetProjectName(), IsSavedHere ? Next : "Dam");
    }
}

// Nobody has asked for its mesh since it made another one.
TEST_F(TWorkingCopy, IsFollowedWhenItIsSavedAWhileAfterMeshing)
{
    Folder.Write("Dam.Q3DAT/data.ZMS", "mesh");
    const TProjectFiler Reader = Open();
    Folder.Write("work/data.ZMS", "another mesh");
    {
        // The inner block closes the mesh before the save has to move it.
        QFile Mesh(Folder("work/data.ZMS")); // a minute passes in a second
        ASSERT_TRUE(Mesh.open(QIODevice::ReadWrite) &&
                    Mesh.setFileTime(QDateTime::currentDateTime().addMSecs(-59'500),
                                     QFileDevice::FileModificationTime));
    }
    // The mesh starts 59.5 seconds old and is 60.5 seconds old after the sleep, so it passes the
    // minute while Reader is open.
    std::this_thread::sleep_for(1s);
    EXPECT_EQ(Reader.GetProjectName(), "Dam");
    EXPECT_TRUE(Open().SaveProject(Folder("Pit.Q3D"), Errors));
    EXPECT_EQ(Reader.GetProjectName(), "Pit");
}

// It opens the next one before a file is deleted, or while that waits for the reference file.
TEST_F(TWorkingCopy, ChangesNothingOfTheNextProjectInItsFolder)
{
    const QByteArray Next = "[Version:1.0]\r\n" + Folder("Pit").toUtf8() + "\r\n";
    Folder.Write("Pit.Q3D", "another project");
    const TShiftedFileTimes Older([](const QString& Path) { return Path.contains("Pit") ? -600 : 0; });
    // Covers a copy with and without a saved project, each with the change done before DeleteFile
    // or during it. The reference file is written anew every round because the last one left it
    // naming Pit.
    for (const QByteArray& Own : {Folder("Dam").toUtf8(), QByteArray("*")})
        for (const bool IsBefore : {true, false}) {
            Folder.Write("work/__reference_project__", "[Version:1.0]\r\n" + Own + "\r\n");
            TProjectFiler Filer = Open();
            // Found while the folder still belongs to the former project. The same path will soon
            // mean a file of the next one.
            const QString File = Filer.GetFileRead(".L01");
            auto Note = std::make_unique<TExclusiveFile>(Folder("work/__reference_project__"));
            // Holds the reference file for 300 ms, then writes the next project and releases it.
            // The thread is declared after Note and therefore joined before Note is destroyed, so
            // its reference stays valid.
            std::jthread InputProgram([&] {
                std::this_thread::sleep_for(300ms);
                EXPECT_EQ(Note->Write(Next), "");
                Note.reset();
            });
            if (IsBefore)
                InputProgram.join();
            // Without the early join DeleteFile has to wait for the reference file, and must
            // compare the project after the wait. A check made only before it would delete
            // data.L01 of the next project.
            EXPECT_THROW(Filer.DeleteFile(File), EProjectDir);
            EXPECT_EQ(Read("work/data.L01"), "new phase");
            EXPECT_EQ(Read("work/__reference_project__"), Next);
        }
}

TEST_F(TWorkingCopy, IsFollowedToAServerWhoseClockIsOff)
{
    // Ten minutes slow and ten minutes fast. The second round starts at Pit, where the first has
    // left the copy, and must arrive at Dyke.
    for (const int Seconds : {-600, 600}) {
        const TShiftedFileTimes Server(
            [&](const QString& Path) { return Path.contains("Pit") || Path.contains("Dyke") ? Seconds : 0; });
        const TProjectFiler Reader = Open();
        const QString Name = Seconds < 0 ? "Pit" : "Dyke";
        EXPECT_TRUE(Open().SaveProject(Folder(Name + ".Q3D"), Errors));
        EXPECT_EQ(Reader.GetProjectName(), Name) << Seconds;
        EXPECT_FALSE(Reader.HasLeftCopy());
    }
}

// It copies the project file first, and the results for minutes.
TEST_F(TWorkingCopy, IsFollowedWhenSavingTookLong)
{
    const TProjectFiler Reader = Open();
    EXPECT_EQ(Reader.GetProjectName(), "Dam");
    // Only the project file looks 600 seconds old, the rest is fresh. One early file must not make
    // the new project look like one that was there before.
    const TShiftedFileTimes Early(
        [](const QString& Path) { return Path.endsWith("Pit.Q3DAT/data.Q3D") ? -600 : 0; });
    EXPECT_TRUE(Open().SaveProject(Folder("Pit.Q3D"), Errors));
    EXPECT_EQ(Reader.GetProjectName(), "Pit");
}

// The input program reads a reference file by its signature, else in the system's code page.
TEST_F(TWorkingCopy, MayLieInAFolderWithForeignLetters)
{
    ASSERT_TRUE(QDir().mkpath(Folder("Dämme")));
    ASSERT_TRUE(QFile::rename(Folder("Dam.Q3DAT"), Folder("Dämme/Dam.Q3DAT")));
    const QString Base = Folder("Dämme/Dam");
    const QByteArray Signature = "\xEF\xBB\xBF";
    // The letter ä is C3 A4 in UTF-8 but E4 in code page 1252. E4 followed by m is not valid
    // UTF-8, so the last form can be told from the second.
    for (const QByteArray& Text : {Signature + Base.toUtf8(), Base.toUtf8(), ToCodePage("1252", Base)}) {
        Folder.Write("work/__reference_project__", Text + "\r\n");
        TProjectFiler Filer = Open();
        EXPECT_EQ(Filer.GetFileRead(".L02"), Folder("Dämme/Dam.Q3DAT/data.L02"));
        Filer.DeleteFile(Filer.GetFileRead(".L02"));
        // However it was read, the file is written back as UTF-8 with the signature, so that the
        // input program reads it rightly too. Deleted names follow the project, one per line.
        EXPECT_EQ(Read("work/__reference_project__"),
                  Signature + QDir::toNativeSeparators(Base).toUtf8() + "\r\ndata.L02\r\n");
    }
}

TEST(ProjectFiler, AWorkingCopyCanBeGivenAnotherProject)
{
    const TProjectFolder Folder({"Dam.DK3/Dam.L01", "Dyke.DK3/Dyke.QK3", "Dyke.DK3/Dyke.L01",
                                 "Dyke.DK3/Dyke.L02", "up/copy/XXVNKXX.QK3"});
    Folder.Write("up/copy/__reference_project__", Folder("Dam").toUtf8() + "\r\nDam.L02\r\n");
    const auto Open = [&] { return TProjectFiler(Folder("up/copy/XXVNKXX.QK3"), ptSorvik3DKanvo, pmFull); };
    TProjectFiler Filer = Open();
    // A blank name and the copy's own project file are accepted but change nothing, as the lookup
    // in Dam below shows.
    EXPECT_TRUE(Filer.SetProject(" ") && Filer.SetProject(Folder("up/copy/XXVNKXX.QK3")));
    EXPECT_EQ(Open().GetFileRead(".L01"), Folder("Dam.DK3/Dam.L01"));
    EXPECT_TRUE(Filer.SetProject(Folder("Dyke.DK3/Dyke.QK3")));
    EXPECT_EQ(Filer.GetProjectName(), "Dyke");
    EXPECT_EQ(Open().GetFileRead(".L01"), Folder("Dyke.DK3/Dyke.L01"));
    // The reference file lists Dam.L02, but the deletion counts for the extension and so hides
    // Dyke.L02 as well.
    EXPECT_EQ(Open().GetFileRead(".L02"), "") << "stays deleted";

    // The copy has no .L01, so there is nothing to copy up.
    EXPECT_FALSE(Filer.CopyTempProjectFileUp(".L01"));
    EXPECT_TRUE(Filer.CopyTempProjectFileUp(".QK3"));
    EXPECT_TRUE(QFile::exists(Folder("up/XXVNKXX.QK3")));
}

// The input program of this kind copies the project file up, so that it lies beside the working copy.
TEST(ProjectFiler, KnowsAWorkingCopyThatLooksLikeAProject)
{
    const TProjectFolder Folder({"Dam.DK3/Dam.QK3", "Dam.DK3/Dam.L01", "Dam.DK3/Dam.L02", "XXVNKXX.QK3",
                                 "XXVNKXX.DK3/XXVNKXX.QK3", "XXVNKXX.DK3/XXVNKXX.L01"});
    Folder.Write("XXVNKXX.DK3/__reference_project__", Folder("Dam").toUtf8() + "\r\n");
    // Both paths must lead to the same copy. The outer file with its folder has the shape of a
    // project, and only the reference file inside tells that it belongs to Dam.
    for (const char* Given : {"XXVNKXX.QK3", "XXVNKXX.DK3/XXVNKXX.QK3"}) {
        const TProjectFiler Filer(Folder(Given), ptSorvik3DKanvo, pmFull);
        EXPECT_EQ(Filer.GetProjectName(), "Dam");
        EXPECT_EQ(Filer.GetFileRead(".L01"), Folder("XXVNKXX.DK3/XXVNKXX.L01"));
        EXPECT_EQ(Filer.GetFileRead(".L02"), Folder("Dam.DK3/Dam.L02"));
    }
}

TEST(ProjectFiler, ForgetsTheNamesOfTheFormerProject)
{
    // The folder Dyke.DK3 holds a project file named Renamed, so that name has to be accepted for
    // its files too. Dam.L02 in it would match only if the filer still kept the base name of its
    // first project.
    const TProjectFolder Folder(
        {"Dam.DK3/Dam.QK3", "Dyke.DK3/Renamed.QK3", "Dyke.DK3/Renamed.L01", "Dyke.DK3/Dam.L02"});
    TProjectFiler Filer(Folder("Dam.DK3/Dam.QK3"), ptSorvik3DKanvo, pmFull);
    ASSERT_TRUE(Filer.SetProject(Folder("Dyke.DK3/Renamed.QK3")));
    EXPECT_EQ(Filer.GetFileRead(".L01"), Folder("Dyke.DK3/Renamed.L01"));
    EXPECT_EQ(Filer.GetFileRead(".L02"), "");
    // No working copy is involved here, so new files go straight into the project folder.
    EXPECT_EQ(Filer.GetFileWrite(".L03"), Folder("Dyke.DK3/Renamed.L03"));
}
