/*
 * Puts links, a pipe, narrow rights and a deadly signal in the way of a list and checks what
 * loading and saving make of them. Loading reports a file that is no list through IsIntact, and
 * saving then throws EXmlListFile and leaves the file as it was. What a link leads to is written
 * only if it is a list already. Most tests compare the bytes on disk with those from before.
 */
#include "../XmlListFixture.h"

#include "support/FullDisk.h"

#include <atomic>
#include <csignal>
#include <thread>

#include <sys/stat.h>

using testing::ElementsAre;
using testing::HasSubstr;

// What Windows doesn't have: links to files that anybody can make, pipes among the files, rights that a file
// doesn't take over from its folder, and signals.

namespace {

// Anybody who can write in a common folder can put it there.
TEST_F(XmlListFile, ALinkLeadsToAListOrIsLeftAlone)
{
    const QString Private = Folder("home/private");
    ASSERT_TRUE(QFile::link(Private, Name));
    // No XML at all, an empty file, and sound XML with another root than List: even the "A" in the
    // last one must not be taken over.
    for (const char* Contents : {"-----BEGIN KEY-----", "", "<Settings><A>1</A></Settings>"}) {
        SCOPED_TRACE(Contents);
        Folder.Write("home/private", Contents);
        TList List(Name);
        EXPECT_FALSE(List.IsIntact);
        EXPECT_THAT(List.Items, testing::IsEmpty());
        List.Items.push_back("<A>2</A>");
        EXPECT_THAT([&] { List.Save(); }, testing::ThrowsMessage<EXmlListFile>(HasSubstr("link")));
        EXPECT_EQ(Bytes("home/private"), Contents);
    }
    // Now the link leads nowhere, and saving must not create its target.
    ASSERT_TRUE(QFile::remove(Private));
    TList New(Name);
    New.Items.push_back("<A>2</A>");
    EXPECT_THROW(New.Save(), EXmlListFile);
    EXPECT_FALSE(QFile::exists(Private));

    Folder.Write("home/private", "<List><A>1</A></List>");
    TList Real(Name);
    Real.Items.push_back("<A>2</A>");
    Real.Save();
    EXPECT_THAT(TList(Private).Items, ElementsAre("<A>1</A>", "<A>2</A>"));
    // The link must still be one: the list was written at its target, not in its place.
    EXPECT_TRUE(QFileInfo(Name).isSymLink());
}

TEST_F(XmlListFile, ANamedPipeIsNoList)
{
    // Opening a pipe to read normally blocks until somebody writes to it, so a list that did so
    // would hang here rather than fail.
    ASSERT_EQ(mkfifo(qPrintable(Name), 0666), 0);
    TList List(Name);
    EXPECT_FALSE(List.IsIntact);
    List.Items.push_back("<A>1</A>");
    EXPECT_THROW(List.Save(), EXmlListFile);
}

TEST_F(XmlListFile, ALinkThatComesWhileItIsSavedIsNotFollowed)
{
    Folder.Write("home/private", "secret");
    std::atomic<bool> IsOver = false;
    std::thread Stranger([&] {
        const QString Link = Folder("link"), File = Folder("file");
        // Renaming replaces Name in one step, so it turns from link to file and back at any
        // moment, even between a check and the write that follows it.
        while (!IsOver) {
            QFile::link(Folder("home/private"), Link);
            std::rename(qPrintable(Link), qPrintable(Name));
            Folder.Write("file", "<List/>");
            std::rename(qPrintable(File), qPrintable(Name));
        }
    });
    // A round may save or throw, as the link or the file happens to be there. All that counts is
    // the private file afterwards.
    for (int Time = 0; Time < 300; ++Time)
        try {
            TList List(Name);
            List.Items.push_back("<A>1</A>");
            List.Save();
        } catch (const EXmlListFile&) {
        }
    // Must come before join, or the thread would never end.
    IsOver = true;
    Stranger.join();
    EXPECT_EQ(Bytes("home/private"), "secret");
}

TEST_F(XmlListFile, CanBeWrittenByAllWhoCanWriteItsFolder)
{
    const QFile::Permissions Folders = QFile::permissions(Folder(""));
    for (const QFile::Permission Writer : {QFile::WriteOwner, QFile::WriteGroup, QFile::WriteOther}) {
        // Without the old file, each round creates a new one, whose rights depend on those of the
        // folder.
        QFile::remove(Name);
        ASSERT_TRUE(QFile::setPermissions(Folder(""), Folders | Writer));
        TList List(Name);
        List.Items = {"<A/>"};
        List.Save();
        EXPECT_TRUE(QFile::permissions(Name).testFlag(Writer));
        // Others may write only in the third round, so rights are not simply given to everybody.
        EXPECT_EQ(QFile::permissions(Name).testFlag(QFile::WriteOther), Writer == QFile::WriteOther);
    }
}

// At a certain byte, by the signal of a full disk.
TEST_F(XmlListFile, StaysAsItWasWhenTheProgramIsKilled)
{
    const QByteArray Original = "<List><A>1</A></List>";
    Folder.Write("list.xml", Original);
    TList List(Name);
    List.Items.push_back("<A>" + QByteArray(2000, 'x') + "</A>");
    const auto KilledWhileSaving = [&] {
        // The new item alone has 2007 bytes, so writing the list reaches the limit of 1000
        // partway.
        const TFullDisk Disk(1000);
        // Set after the disk is made, so that this handler is the one in force. SIGKILL can't be
        // caught, so nothing is tidied up.
        std::signal(SIGXFSZ, [](int) { std::raise(SIGKILL); });
        List.Save();
    };
    // Runs in a child process: the limit, the handler and the death don't touch this one, whose
    // list still has both items to save below.
    EXPECT_EXIT(KilledWhileSaving(), testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(Bytes(), Original.toStdString());
    List.Save();
    EXPECT_EQ(TList(Name).Items, List.Items) << "the change was forgotten";
}

} // namespace
