/*
 * Checks a list of XML items in one file that several programs, users and synchronising clients
 * change without knowing of each other. A TList reads its items when it is created; Save works out
 * what has changed since then and merges that into what the file holds by now. So the usual course
 * of a test is to load a list, change the file behind its back, save, and read the result with a
 * new TList. Helpers stand in for drives that misbehave and for programs that run as processes of
 * their own. Two rules run through the tests: nothing that somebody stored is lost, and nothing
 * that somebody deleted returns.
 */
#include "XmlListFixture.h"

#include "storage/project/XmlListContents.h"
#include "support/FileTimes.h"
#include "support/FullDisk.h"
#include "support/KilledPrograms.h"
#include "support/OtherDrive.h"

#include <QDir>
#include <QXmlStreamWriter>

#include <filesystem>
#include <future>
#include <thread>

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;

namespace {

TEST_F(XmlListFile, KeepsWhatItDoesNotUnderstandByteForByte)
{
    // Full of forms that an XML writer would normalise: two blanks, single quotes, CDATA, a
    // comment, a character reference and a blank in the end tag. Comparing bytes shows that the
    // element is copied and not written anew.
    const QByteArray Newer =
        "<n:B  x='>'>\r\n\t<![CDATA[<\xC3\xA9\xF0\x9F\x98\x80]]><!-- note -->&#13;</n:B >";
    const QByteArray Original =
        "\xEF\xBB\xBF<List v=\"2\" xmlns:n=\"n\"><A>1</A>" + Newer + "<A/><C/></List>";
    Folder.Write("list.xml", Original);
    TList List(Name);
    EXPECT_TRUE(List.IsIntact);
    // Only the A elements are items of this list. The others are kept aside and appear again when
    // it is saved.
    EXPECT_THAT(List.Items, ElementsAre("<A>1</A>", "<A/>"));
    List.Save();
    EXPECT_EQ(Bytes(), Original.toStdString()) << "an unchanged list was written";

    // A replaced item counts as one deleted and one added, so the new text lands at the end,
    // behind elements that the list doesn't know.
    List.Items[0] = WriteXmlItem([](QXmlStreamWriter& Writer) { Writer.writeTextElement("A", "<2>"); });
    List.Save();
    EXPECT_EQ(Bytes(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<List v=\"2\" xmlns:n=\"n\">\n  " +
                           Newer.toStdString() + "\n  <A/>\n  <C/>\n  <A>&lt;2&gt;</A>\n</List>\n");
    EXPECT_THAT(Folder.Contents(), ElementsAre("list.xml"));
}

TEST_F(XmlListFile, CutsOutStoredViewsWithoutReadingThem)
{
    // The entity is not declared, so a parser that read the content would stop with an error. The
    // items have to be found by their tags alone.
    const std::vector<QByteArray> Items{"<StoredView a=\"1\">&unread;</StoredView>",
                                        "<StoredView a=\"2\">3</StoredView>", "<StoredView a=\"4\"/>",
                                        "<Other/>"};
    Folder.Write("list.xml",
                 "<StoredViews>" + QByteArrayList(Items.begin(), Items.end()).join('\n') + "</StoredViews>");
    EXPECT_EQ(TXmlListContents::Read(Name, "StoredViews").Items, Items);
}

// Another program has put it there. It would replace the project's list when the copy is saved, and go with
// the copy when that is not.
TEST_F(XmlListFile, TakesOverTheListOfAWorkingCopy)
{
    Folder.Write("list.xml", "<List><A>home</A><A>both</A></List>");
    Folder.Write("work/list.xml", "<List><A>both</A><A>copy</A></List>");
    // The list of the copy is merged on loading: "both" is there once although each file has it.
    // Saving writes to Home and removes the file in the copy, or it would be merged again.
    TList List(TUserFilePlace{.Home = Name, .Copy = Folder("work/list.xml")});
    List.Items.push_back("<A>new</A>");
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>home</A>", "<A>both</A>", "<A>copy</A>", "<A>new</A>"));
    EXPECT_EQ(Bytes("work/list.xml"), "missing");
}

TEST_F(XmlListFile, KeepsDeletedWhatAColleagueDeletesAfterTheFileWasRenamed)
{
    Folder.Write("Dam.xml", "<List><A>1</A><A>2</A></List>");
    TList List(Folder("Dam.xml"));
    ASSERT_TRUE(QFile::remove(Folder("Dam.xml")));
    Folder.Write("list.xml", "<List><A>1</A></List>");
    // The list knows item 2 from the file under its former name. Since the file at the new place
    // lacks it, it counts as deleted by the colleague and isn't written again, though it is still
    // among the items in memory.
    List.Place.Home = Name;
    List.Items.push_back("<A>3</A>");
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>1</A>", "<A>3</A>"));
}

// Two users have saved at the same time, and the client that synchronises their folders has kept one list.
TEST_F(XmlListFile, TakesOverWhatOnlyAConflictCopyHas)
{
    const struct
    {
        // Each client marks its copies in its own way: before the extension, with a computer's
        // name or a date, and with a differing case of letters. The last row has a name with two
        // dots, where the mark stands before the last one.
        const char *List, *Copy;
    } Clients[] = {{"Dam.SVS", "Dam.sync-conflict-20261231-104500-ABCDEFG.SVS"},
                   {"Dam.SVS", "Dam-PC.SVS"},
                   {"dam.svs", "Dam (conflicted copy 2026-12-31 104500).SVS"},
                   {"Dam.SVS", "Dam_PC_Dec-31-104500-2026_Conflict.SVS"},
                   {"Dam.GXL.xml", "Dam.GXL (PC's conflicted copy 2026-12-31).xml"}};
    for (const auto& [ListName, CopyName] : Clients) {
        SCOPED_TRACE(CopyName);
        const TProjectFolder Data;
        const QByteArray Stayed = "<List><A>both</A><A>theirs</A></List>";
        Data.Write(ListName, "<List><A>both</A><A>mine</A></List>");
        // Loaded before the conflict appears, like a program that has been open all the time. It
        // knows "mine", which the file is about to lose.
        TList Open(Data(ListName));
        // The blank in the first tag must not make "both" a second item. B is no item and isn't
        // taken over.
        Data.Write(CopyName, "<List><A >both</A><A>mine</A><A>deleted</A><B/></List>");
        Data.Write(ListName, Stayed);

        TList Opened(Data(ListName));
        EXPECT_THAT(Opened.Items,
                    ElementsAre("<A>both</A>", "<A>theirs</A>", "<A>mine</A>", "<A>deleted</A>"));
        // The items were merged in memory only. As the user has changed nothing, saving writes
        // nothing and deletes no copy.
        Opened.Save();
        EXPECT_THAT(Data.Contents(), testing::UnorderedElementsAre(ListName, CopyName)) << "by opening";

        Open.Items.push_back("<A>new</A>");
        Open.Save();
        // The copy goes only now that its items are in the list.
        EXPECT_THAT(Data.Contents(), ElementsAre(ListName));
        TList Merged(Data(ListName));
        EXPECT_THAT(Merged.Items, ElementsAre("<A>both</A>", "<A>theirs</A>", "<A>mine</A>", "<A>deleted</A>",
                                              "<A>new</A>"));
        // Would come back with the next load if the copy were still there or were merged once
        // more.
        std::erase(Merged.Items, "<A>deleted</A>");
        Merged.Save();
        EXPECT_EQ(TList(Data(ListName)).Items, Merged.Items) << "it returns each time";
    }
}

TEST_F(XmlListFile, AConflictCopyGoesWhenAllThatItBroughtIsDeleted)
{
    Folder.Write("list.xml", "<List><A>1</A></List>");
    Folder.Write("list-PC.xml", "<List><A>2</A></List>");
    TList List(Name);
    // This leaves the same items as the file has, so by that comparison there is nothing to write.
    // The copy still has to go, or item 2 would return with it.
    List.Items.pop_back();
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>1</A>"));
    EXPECT_THAT(Folder.Contents(), ElementsAre("list.xml"));
}

TEST_F(XmlListFile, LeavesWhatIsNoConflictCopyOrNotCompleteYet)
{
    // One is cut off before its end, one is empty, one has another root element, one has another
    // name without a separator, and the last has another extension. The first two may still be
    // arriving, so they are neither merged nor deleted.
    const std::pair<const char*, QByteArray> Files[] = {
        {"list-PC.xml", "<List><A>2</A><A>3</A>"},
        {"list-PC2.xml", ""},
        {"list-settings.xml", "<Settings><A>4</A></Settings>"},
        {"lists.xml", "<List><A>5</A></List>"},
        {"list-PC.007", "<List><A>6</A></List>"}};
    for (const auto& [Other, Text] : Files)
        Folder.Write(Other, Text);
    TList List(Name);
    List.Items.push_back("<A>1</A>");
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>1</A>"));
    for (const auto& [Other, Text] : Files)
        EXPECT_EQ(Bytes(Other), Text.toStdString());

    // Once its end has arrived the same file is a complete conflict copy and is taken over.
    Folder.Write("list-PC.xml", Files[0].second + "</List>");
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>1</A>", "<A>2</A>", "<A>3</A>"));
}

TEST_F(XmlListFile, LeavesWhatTheUserHasCopiedHimself)
{
    const QByteArray Text = "<List><A>1</A></List>";
    // A name like those that Windows gives to copies made by hand. It is neither merged nor
    // deleted.
    Folder.Write("list - Copy.xml", Text);
    TList List(Name);
    EXPECT_THAT(List.Items, testing::IsEmpty());
    List.Items.push_back("<A>2</A>");
    List.Save();
    EXPECT_EQ(Bytes("list - Copy.xml"), Text.toStdString());
}

// A setting that differs from its default, for example.
TEST_F(XmlListFile, TakesOverWhatAConflictCopyHasAddedToAnItem)
{
    const QByteArray Extended = "<A><Curve>1</Curve><Smoothed>false</Smoothed></A>";
    Folder.Write("list.xml", "<List><A><Curve>1</Curve></A></List>");
    Folder.Write("list-PC.xml", "<List>" + Extended + "</List>");
    TList List(Name);
    // The item of the copy holds all that the other one has and a setting more. It takes the place
    // of the shorter one instead of standing beside it.
    EXPECT_THAT(List.Items, ElementsAre(Extended));
    List.Items.push_back("<A>new</A>");
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre(Extended, "<A>new</A>"));
}

// Another program has it open.
TEST_F(XmlListFile, TakesOverAConflictCopyOnceThatCannotBeDeleted)
{
    Folder.Write("list.xml", "<List><A>1</A></List>");
    Folder.Write("list-PC.xml", "<List><A>2</A></List>");
    const TOtherDrive Drive(Folder(""), {.FileInUse = Folder("list-PC.xml")});
    TList List(Name);
    List.Items.push_back("<A>3</A>");
    List.Save();
    // The copy is still there and still contains item 2. The list has to remember that it has
    // taken this copy over, or each save would bring the item back.
    std::erase(List.Items, "<A>2</A>");
    List.Save();
    List.Items.push_back("<A>4</A>");
    List.Save();
    EXPECT_THAT(Bytes(), testing::Not(HasSubstr("<A>2</A>")));
    EXPECT_TRUE(QFile::exists(Folder("list-PC.xml")));
}

TEST_F(XmlListFile, KeepsAConflictCopyThatArrivesWhileItIsSaved)
{
    QByteArray Arriving;
    // Called in the middle of saving, and each time the copy grows by an item: "<A>0</A>" has 8
    // characters, so the next one is "<A>8</A>". Whatever Save has read of the copy is out of date
    // by then.
    const TOtherDrive Drive(Folder(""), {.WhenFlushed = [&] {
                                Arriving += "<A>" + QByteArray::number(Arriving.size()) + "</A>";
                                Folder.Write("list-PC.xml", "<List>" + Arriving + "</List>");
                            }});
    TList List(Name);
    List.Items.push_back("<A>new</A>");
    List.Save();
    // A copy may be deleted only if it still has the content that was merged. This one has
    // changed, so its latest text must be left.
    EXPECT_TRUE(Bytes("list-PC.xml").ends_with(Arriving.toStdString() + "</List>"));
}

// On a slow drive, a client that synchronises folders has time to bring it.
TEST_F(XmlListFile, KeepsAColleaguesListThatArrivesWhileItIsSaved)
{
    for (const bool IsThere : {true, false}) {
        SCOPED_TRACE(IsThere);
        QFile::remove(Name);
        if (IsThere)
            Folder.Write("list.xml", "<List><A>old</A></List>");
        QByteArray Arriving = "<List><A>old</A><A>colleague's</A></List>";
        // The exchange empties the text, so the colleague's file arrives once. A second attempt of
        // Save can then succeed.
        const TOtherDrive Drive(Folder(""), {.WhenFlushed = [&] {
                                    if (!Arriving.isEmpty())
                                        Folder.Write("list.xml", std::exchange(Arriving, {}));
                                }});
        TList List(Name);
        List.Items.push_back("<A>new</A>");
        List.Save();
        // Save has to notice that the file is not the one it has read, or that there is one now,
        // and to merge again before replacing it.
        EXPECT_THAT(TList(Name).Items, ElementsAre("<A>old</A>", "<A>colleague's</A>", "<A>new</A>"));
    }
}

// Their clients exchange the lists late, and each computer takes the same copy over for itself.
TEST_F(XmlListFile, LosesNothingWhenTwoComputersTakeOverOneCopy)
{
    const TProjectFolder Computers[2];
    for (const auto& Computer : Computers) {
        Computer.Write("list.xml", "<List><A>1</A></List>");
        Computer.Write("list-PC.xml", "<List><A>2</A></List>");
    }
    for (const int Number : {0, 1}) {
        // Item 2 reaches both lists by way of each computer's own copy, so neither knows that the
        // other has it as well.
        TList List(Computers[Number]("list.xml"));
        List.Items.push_back("<A>new " + QByteArray::number(Number) + "</A>");
        List.Save();
    }
    // QFile::copy doesn't overwrite, so this also needs the first computer to have removed the
    // copy it had taken over.
    ASSERT_TRUE(QFile::copy(Computers[1]("list.xml"), Computers[0]("list-PC.xml")));
    // Item 2 is in both lists but was one item to begin with, so it has to be there once.
    EXPECT_THAT(TList(Computers[0]("list.xml")).Items,
                ElementsAre("<A>1</A>", "<A>2</A>", "<A>new 0</A>", "<A>new 1</A>"));
}

// A network drive shows the text of a colleague's new list cut to the size of the former one.
TEST_F(XmlListFile, WaitsForTheRestOfAFileThatWasJustSaved)
{
    const QByteArray Text = "<List><A>1</A><A>2</A></List>";
    // After 20 bytes the text ends inside the end tag of the second item: 6 for the root, 8 for
    // the first item and 6 of the second. Loading has to wait instead of calling the file damaged.
    for (const int Size : {0, 20}) {
        Folder.Write("list.xml", Text.first(Size));
        // The future has to be kept in a variable: its destructor waits for the task. Without the
        // variable it would wait right here, and the file would be complete before it is loaded.
        const auto Arrival = std::async([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            Folder.Write("list.xml", Text);
        });
        TList List(Name);
        EXPECT_TRUE(List.IsIntact);
        EXPECT_EQ(List.Items.size(), 2u);
    }
}

TEST_F(XmlListFile, IsSavedWhereNobodyCanReadALockedFile)
{
    const TOtherDrive Server(Folder(""), {.LocksHideFiles = true});
    TList List(Name);
    // The first save creates the file and the second replaces it, which are different situations
    // for a lock.
    for (const char* Item : {"<A>1</A>", "<A>2</A>"}) {
        List.Items.push_back(Item);
        EXPECT_NO_THROW(List.Save());
    }
    EXPECT_THAT(Folder.Contents(), ElementsAre("list.xml"));
}

TEST_F(XmlListFile, PutsADamagedFileAsideBeforeItIsReplaced)
{
    const struct
    {
        QByteArray Bytes;
        std::size_t Readable;
        // The rows build on each other, because each round leaves its copy behind and the next
        // needs a higher number. Readable is how many items are complete before the damage: in the
        // first row the second item is never closed, so it is 1.
        const char* Copy;
    } Rows[] = {{"<List><A>1</A><A>2", 1, "list.xml.bak"},
                {"no XML", 0, "list.xml.2.bak"},
                {"<List><A>1</A><B>\xFF</B></List>", 1, "list.xml.3.bak"},
                {"<!DOCTYPE List [<!ENTITY e 'x'>]><List><A>&e;</A></List>", 0, "list.xml.4.bak"}};
    for (const auto& Row : Rows) {
        SCOPED_TRACE(Row.Copy);
        Folder.Write("list.xml", Row.Bytes);
        TList List(Name);
        EXPECT_FALSE(List.IsIntact);
        EXPECT_EQ(List.Items.size(), Row.Readable);
        List.Save();
        // A save without changes leaves even a damaged file alone. It is put aside only when new
        // content is about to replace it.
        EXPECT_EQ(Bytes(), Row.Bytes.toStdString());
        List.Items.push_back("<A>new</A>");
        List.Save();
        EXPECT_EQ(Bytes(Row.Copy), Row.Bytes.toStdString());
        EXPECT_EQ(TList(Name).Items, List.Items);
    }
}

TEST_F(XmlListFile, MergesTheChangesOfTwoPrograms)
{
    Folder.Write("list.xml", "<List><A>same</A><A>same</A><A>old</A></List>");
    TList First(Name), Second(Name);
    // Against the file, this removes one of the two equal items and adds "first", while the other
    // program removes "old" and adds "second". Equal items are counted: 2 - 1 leaves one "same".
    First.Items = {"<A>same</A>", "<A>old</A>", "<A>first</A>"};
    Second.Items = {"<A>same</A>", "<A>same</A>", "<A>second</A>"};
    First.Save();
    Second.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>same</A>", "<A>first</A>", "<A>second</A>"));

    QFile::remove(Name);
    // A missing file must not be taken for one from which all items were deleted. Otherwise only
    // "last" would be left.
    First.Items.push_back("<A>last</A>");
    First.Save();
    EXPECT_THAT(TList(Name).Items, testing::UnorderedElementsAreArray(First.Items))
        << "after the file had gone";
}

TEST_F(XmlListFile, KeepsWhatAnotherProgramCreatedAfterTheNamesWereChosen)
{
    TList First(Name), Second(Name);
    const QString NotThere = Folder("data.xml"); // where a working copy or another layout would have it
    const TUserFilePlace Place{.Home = Name, .Copy = NotThere};
    // Preparing and writing are separate steps. Both are prepared while there is no file, so the
    // second write has to look again when it runs, or it would replace what the first has stored.
    const auto SaveFirst = First.File.PrepareSave(Place, {"<A>first</A>"}, {});
    const auto SaveSecond = Second.File.PrepareSave(Place, {"<A>second</A>"}, {});
    SaveFirst();
    SaveSecond();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>first</A>", "<A>second</A>"));
}

// The colleague was faster, or the drive was full, or away.
TEST_F(XmlListFile, ACopyElsewhereIsMergedWhenTheUserPutsItIntoTheProject)
{
    for (const bool IsInDataFolder : {true, false}) {
        SCOPED_TRACE(IsInDataFolder);
        const TProjectFolder Elsewhere({"x"});
        Folder.Write("list.xml", "<List><A>old</A><B/></List>");
        const std::string Before = Bytes();
        // In the second round the place has no conflict copies. A copy that the program itself has
        // put elsewhere must be recognised there all the same.
        const TUserFilePlace Place{.Home = Name, .HasConflictCopies = IsInDataFolder};
        TList List(Place);
        // With a folder as the last argument the list is written there under a name of its own,
        // and the file at home keeps its bytes.
        List.File.PrepareSave(Place, {"<A>old</A>", "<A>new</A>"}, Elsewhere(""))();
        EXPECT_EQ(Bytes(), Before);

        Folder.Write("list.xml", "<List><A>old</A><B/><A>colleague's</A></List>");
        const QString Copy = Elsewhere.Contents().value(0);
        ASSERT_TRUE(QFile::rename(Elsewhere(Copy), Folder(Copy)));
        TList Merged(Place);
        // The merged items alone are no change by the user. With this one the save writes them all
        // and removes the copy.
        Merged.Items.push_back("<A>last</A>");
        Merged.Save();
        EXPECT_THAT(TList(Place).Items,
                    ElementsAre("<A>old</A>", "<A>colleague's</A>", "<A>new</A>", "<A>last</A>"));
        EXPECT_THAT(Bytes(), HasSubstr("<B/>"));
        EXPECT_THAT(Folder.Contents(), ElementsAre("list.xml"));
    }
}

// With another indentation and other forms of numbers, and without what it doesn't know.
TEST_F(XmlListFile, KeepsDeletedWhatAnotherProgramHasRewritten)
{
    // The form in which this program stores an item. The step depends on the phases before it, so
    // it may differ between two texts of the same item.
    const auto Label = [](const QByteArray& Text, int Step) {
        return "<A metres=\"1\" type=\"label\"><ScopeId ofphase=\"2\" position=\"3\">" +
               QByteArray::number(Step) + "</ScopeId><Caption>" + Text +
               "</Caption><X>0.1</X><OnSoil>True</OnSoil></A>";
    };
    // The same item as another program writes it: with line breaks, 1.0E-1 for 0.1, and without
    // the attributes and the element that it doesn't know.
    const auto Rewritten = [](const QByteArray& Text) {
        return "<A type=\"label\">\n\t<ScopeId>7</ScopeId>\n\t<Caption>" + Text +
               "</Caption>\n\t<X>1.0E-1</X></A>";
    };
    const QByteArray Lists[] = {Rewritten("crest") + Rewritten("toe"),
                                // An earlier phase has more steps by now.
                                Label("crest", 9) + Label("toe", 9)};
    for (const QByteArray& Items : Lists) {
        Folder.Write("list.xml", "<List>" + Label("crest", 7) + Label("toe", 7) + "</List>");
        TList List(Name);
        Folder.Write("list.xml", "<List>" + Items + "</List>");
        // Deletes "crest" as it was loaded, though no text in the file equals that any more. Save
        // has to recognise the rewritten form, and must not add "toe" a second time because its
        // text looks new.
        List.Items.erase(List.Items.begin());
        List.Save();
        const std::vector<QByteArray> Left = TList(Name).Items;
        EXPECT_TRUE(Left.size() == 1 && Left[0].contains("toe")) << Bytes();
    }

    // In a working copy it has them all.
    Folder.Write("list.xml", "<List>" + Label("crest", 7) + Label("toe", 7) + "</List>");
    Folder.Write("work/list.xml", "<List>" + Lists[0] + "</List>");
    // Two labels in two forms each, and a new item, make 3 items. Comparing texts would give 5.
    TList List(TUserFilePlace{.Home = Name, .Copy = Folder("work/list.xml")});
    List.Items.push_back("<A>new</A>");
    List.Save();
    EXPECT_EQ(TList(Name).Items.size(), 3u);
}

TEST_F(XmlListFile, KeepsWhatAColleagueHasAddedToADeletedItem)
{
    Folder.Write("list.xml", "<List><A><Curve>1</Curve></A></List>");
    TList List(Name);
    // Unlike a mere rewriting, a second curve is the colleague's work. It weighs more than the
    // deletion, which was meant for the item without it.
    const QByteArray Extended = "<A><Curve>1</Curve><Curve>2</Curve></A>";
    Folder.Write("list.xml", "<List>" + Extended + "</List>");
    List.Items.clear();
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre(Extended));
}

TEST_F(XmlListFile, WhatTwoProgramsStoredAlikeIsDeletedOnce)
{
    TList First(Name), Second(Name);
    // Both start without a file and store the same three items. The second save finds them there
    // and adds none, while "twice" keeps its count of two, since each program has it twice.
    First.Items = Second.Items = {"<A>same</A>", "<A>twice</A>", "<A>twice</A>"};
    First.Save();
    Second.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>same</A>", "<A>twice</A>", "<A>twice</A>"));
    First.Items = {"<A>twice</A>"};
    First.Save();
    // This program still has all three items in memory. Two of them are gone from the file since
    // its last save, so they count as deleted and are not written again.
    Second.Items.push_back("<A>new</A>");
    Second.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>twice</A>", "<A>new</A>"));

    // As files have it from before. Some lists take only the first of them.
    Folder.Write("list.xml", "<List><A>old</A><A>old</A><A>old</A></List>");
    TXmlListFile File("List");
    int Taken = 0;
    // The reader may refuse an item by returning nothing. Here it accepts the first of three equal
    // ones.
    EXPECT_TRUE(File.Load({.Home = Name}, [&](const QByteArray& Item) {
        return Taken++ == 0 ? std::optional(Item) : std::nullopt;
    }));
    // The items that were refused equal the one that was taken, so deleting it has to remove all
    // three. Otherwise the next load would show the deleted item again.
    File.Save({.Home = Name}, {});
    EXPECT_THAT(TList(Name).Items, testing::IsEmpty());
}

// Users have no folder for locks in common but the project's own, which one of them reaches by a link.
constexpr int ItemsPerUser = 50;
// Runs as a process of its own, so locks and the replacing of files meet real competition. It gets
// nothing but the folder and a number; the file "no locks" tells it which kind of drive to
// imitate.
const TOtherProgram User("user", [](const QString& Folder, int Number) {
    const QString Name = Folder + "/list.xml", Own = QString("%1/user%2").arg(Folder).arg(Number);
    const bool HasLocks = !QFile::exists(Folder + "/no locks");
    const TOtherDrive Drive(Folder, {.HasLocks = HasLocks});
    QDir().mkpath(Own);
    // Gives each user a different folder for runtime files, so a lock kept there would not be seen
    // by the others.
    qputenv("XDG_RUNTIME_DIR", QFile::encodeName(Own));
    std::error_code HasNoLinks; // Windows
    const std::filesystem::path Link = QFileInfo(Own + "/list.xml").filesystemFilePath();
    std::filesystem::create_symlink(QFileInfo(Name).filesystemFilePath(), Link, HasNoLinks);
    // The third user takes the link if it could be made. A lock derived from the path as given
    // would then differ from that of the others, although the file is the same.
    TList List(Number == 3 && !HasNoLinks ? Own + "/list.xml" : Name);
    for (int Item = 0; Item < ItemsPerUser; ++Item) {
        List.Items.push_back("<A>" + QByteArray::number(Number) + '.' + QByteArray::number(Item) + "</A>");
        // The new item stays in the list when a save fails, so calling Save again is enough.
        // Leaving the loop earlier would make the number of items below depend on chance.
        for (bool IsSaved = false; !IsSaved;)
            try {
                List.Save();
                IsSaved = true;
            } catch (const EXmlListFile&) { // the others were always faster; the program tries again, too
            }
    }
});

TEST_F(XmlListFile, KeepsTheWorkOfUsersWhoSaveAtTheSameTime)
{
    // The order matters: the file that switches locks off is never removed, so the round with
    // locks has to come first.
    for (const bool HasLocks : {true, false}) {
        Folder.Write("list.xml", "<List/>");
        if (!HasLocks)
            Folder.Write("no locks");
        // All of them are started before the first is waited for, or they would save one after the
        // other.
        std::vector<std::unique_ptr<QProcess>> Users;
        for (const int Number : {1, 2, 3})
            Users.push_back(User.Start(Folder(""), Number));
        for (const auto& Each : Users) {
            EXPECT_TRUE(Each->waitForFinished(60'000));
            EXPECT_EQ(Each->exitCode(), 0);
        }
        // 3 users with 50 items each: one overwritten save would leave fewer than 150, and one
        // merged twice would leave more.
        EXPECT_EQ(TList(Name).Items.size(), Users.size() * ItemsPerUser) << HasLocks;
    }
}

// Stores and deletes items without end until it is killed, and logs what was confirmed to it. An
// item is logged as stored or deleted only after Save has returned, because a kill before that
// leaves its fate open.
const TOtherProgram KilledUser("killed user", [](const QString& Folder, int Program) {
    TWorkLog Log(Folder, Program);
    // The number of the program is the seed, so the choices of each program can be repeated. The
    // moment of the kill remains random.
    std::mt19937 Random(Program);
    TList List(Folder + "/list.xml");
    // The items found at the start may belong to other programs. This one deletes only behind
    // them, where its own are, so no program undoes what was confirmed to another.
    const std::size_t Former = List.Items.size();
    const auto Save = [&] {
        try {
            List.Save();
            return true;
        } catch (const EXmlListFile&) { // a killed program's lock may stay for a while
            return false;
        }
    };
    for (int Number = 0;; ++Number) {
        const std::size_t Own = List.Items.size() - Former;
        if (Own > 3 && Random() % 2 == 0) {
            const auto Item = List.Items.begin() + Former + Random() % Own;
            const QByteArray Deleted = *Item;
            // Logged before the save, since a program killed in between may have deleted the item
            // already. From here on its presence can't be demanded any more.
            Log.Deleting(Deleted);
            List.Items.erase(Item);
            if (Save())
                Log.Deleted(Deleted);
        } else {
            List.Items.push_back("<A>" + QByteArray::number(Program) + '.' + QByteArray::number(Number) +
                                 "</A>");
            if (Save())
                Log.Stored(List.Items.back());
        }
    }
});

TEST_F(XmlListFile, KeepsAllThatWasConfirmedToThreeProgramsThatAreKilledAtRandom)
{
    const TConfirmedWork Confirmed = WorkOfKilledPrograms(KilledUser, Folder(""), 40);
    // Without confirmed work of both kinds the checks below would pass without having checked
    // anything.
    EXPECT_FALSE(Confirmed.Stored.empty() || Confirmed.Deleted.empty());
    const TList List(Name);
    EXPECT_TRUE(List.IsIntact);
    // std::ranges::includes needs sorted ranges, which a set provides. Comparing its size with the
    // list's also shows that no item is stored twice.
    const std::set<QByteArray> Items(List.Items.begin(), List.Items.end());
    EXPECT_EQ(Items.size(), List.Items.size());
    EXPECT_TRUE(std::ranges::includes(Items, Confirmed.Stored));
    for (const QByteArray& Item : Confirmed.Deleted)
        EXPECT_FALSE(Items.contains(Item)) << Item.data();
}

TEST_F(XmlListFile, StaysAsItWasWhenTheDiskIsFull)
{
    const QByteArray Original = "<List><A>1</A></List>";
    Folder.Write("list.xml", Original);
    TList List(Name);
    List.Items.push_back("<A>" + QByteArray(2000, 'x') + "</A>");
    {
        // Has room for fewer bytes than the new item alone needs. It ends with the inner braces,
        // so the save after them finds space again.
        const TFullDisk Disk(1000);
        EXPECT_THAT([&] { List.Save(); },
                    testing::ThrowsMessage<EXmlListFile>(HasSubstr("could not be saved")));
    }
    EXPECT_EQ(Bytes(), Original.toStdString());
    // What was written before the space ran out has to be removed as well.
    EXPECT_THAT(Folder.Contents(), ElementsAre("list.xml"));
    // The failed save must not count the item as stored. The difference is still pending, so
    // repeating the call writes it.
    List.Save();
    EXPECT_EQ(TList(Name).Items, List.Items) << "the change was forgotten";
}

TEST(XmlItem, HasItsLengthsInTheUnitThatTheProjectHasNow)
{
    const QByteArray Item = WriteXmlItem(
        [](QXmlStreamWriter& Writer) {
            Writer.writeStartElement("View");
            Writer.writeTextElement("Description", "5 X");
            Writer.writeStartElement("Cut");
            Writer.writeAttribute("mesh", "12");
            Writer.writeAttribute("at", "1 -2.5 0");
            Writer.writeTextElement("X", "-4.5");
            Writer.writeTextElement("ZoomOffsetY", "2");
            Writer.writeTextElement("ZoomFactor", "2");
            Writer.writeTextElement("InvertX", "True");
            Writer.writeEndElement();
            Writer.writeStartElement("StaticOffset");
            Writer.writeTextElement("X", "7");
            Writer.writeEndElement();
            Writer.writeEndElement();
        },
        1);
    // With the unit unchanged the item comes back byte for byte, so it doesn't look like a change
    // to the list.
    EXPECT_EQ(WithLengthsIn(1, Item), Item);
    // From metres to millimetres each length is divided by 0.001: -4.5 becomes -4500, and each
    // number in "at" is converted by itself. Factors, mesh numbers and descriptions stay, and so
    // does the X inside StaticOffset, so the name of an element alone doesn't decide. Blanks are
    // reduced first, because only the content is compared.
    const std::string Converted = WithLengthsIn(0.001, Item).simplified().replace("> <", "><").toStdString();
    EXPECT_EQ(Converted,
              "<View><Description>5 X</Description><Cut mesh=\"12\" at=\"1000 -2500 0\"><X>-4500</X>"
              "<ZoomOffsetY>2000</ZoomOffsetY><ZoomFactor>2</ZoomFactor><InvertX>True</InvertX></Cut>"
              "<StaticOffset><X>7</X></StaticOffset></View>");
    EXPECT_EQ(WithLengthsIn(0.001, "<Old><X>1</X></Old>"), "<Old><X>1</X></Old>") << "Its unit is not known.";
}

} // namespace
