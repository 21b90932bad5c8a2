/*
 * Checks a list of formulas that may use contour quantities, state parameters and one another. The
 * first tests stay in memory: they build lists, change them through Put, Delete and Append, and
 * evaluate with NumberOf, so that expected values follow from the enumeration numbers. In memory
 * formulas refer to each other by name, while the file also holds positions for programs that know
 * nothing else. The tests on TCalculatedResultsFile cover that translation, with a temporary
 * folder and the FORMULA_EDITOR toggle switched on before each of them.
 */
#include "core/program/Toggles.h"
#include "model/DataModel.h"
#include "model/FormulasText.h"

#include "support/PeerProgram.h"
#include "support/Printers.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <cmath>

namespace {

// The text serves as the formula and as part of the description. Formulas are known by their
// descriptions, so another one would refer to this one as "Name of " followed by the text.
TCalculatedResult Formula(const QString& Text, std::vector<TExtendedContourType> Variables)
{
    return {std::move(Variables), "Name of " + Text, "F/L^2", Text, true};
}

// A reference to another formula holds its name and no position, so it can be made before that
// formula exists.
TExtendedContourType Use(const QString& Name)
{
    return {ctCalcParameter, TResultParameter(Name)};
}

// Stands in for a mesh: the value of a quantity is its own enumeration number. With ctUx being 4,
// as the file tests read it, "2*A" over ctUx gives 8.
double NumberOf(const TExtendedContourType& Variable)
{
    return Variable.ContourType;
}

struct TCalculatedResultsFile : testing::Test
{
    QTemporaryDir Folder;
    // Must stay below Folder, because members are initialised in the order of their declaration.
    // The folder "New" does not exist at first, so a save has to create it.
    const QString FileName = Folder.filePath("New/GlobalCalcDB.XML");

    void SetUp() override { OverrideToggle("FORMULA_EDITOR", true); }
    void TearDown() override { OverrideToggle("FORMULA_EDITOR", {}); }
    // The folder must exist already. A failed assertion leaves this helper and not the test that
    // called it.
    static void Write(const QString& FileName, const QByteArray& Text)
    {
        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Text);
    }
    // The text "no file" makes a comparison fail with a readable message when the file can't be
    // opened.
    static QByteArray Read(const QString& FileName)
    {
        QFile File(FileName);
        return File.open(QIODevice::ReadOnly) ? File.readAll() : "no file";
    }
};

} // namespace

TEST(CalculatedResults, FormulasMayUseEachOtherButNotThemselves)
{
    // Letters stand for the variables in their order: in "Sum", A is the result of "Twice" and B
    // is ctUy. "Long" has 27 variables, one more than there are letters.
    const TCalculatedResults Results({
        {{{ctUx}}, "Twice", "", "2*A"},
        {{Use("Twice"), {ctUy}}, "Sum", "", "A+B"},
        {{Use("Itself")}, "Itself", "", "A"},
        {{Use("Second")}, "First", "", "A+1"},
        {{Use("First")}, "Second", "", "A+1"},
        {{Use("Nothing")}, "Of nothing", "", "A"},
        {{{ctUx}}, "Wrong", "", "A+"},
        {std::vector<TExtendedContourType>(27, {ctUx}), "Long", "", "A"},
    });
    EXPECT_DOUBLE_EQ(Results.Evaluate(Results.At(0), NumberOf), 2 * ctUx);
    EXPECT_DOUBLE_EQ(Results.Evaluate(Results.At(1), NumberOf), 2 * ctUx + ctUy);
    // Positions -1 and 8 lie outside the list, 2 uses itself, 3 and 4 use each other, 5 uses a
    // name that is not there, 6 can't be parsed and 7 has too many variables. They give NaN and
    // neither throw nor recurse without end.
    for (const int Position : {-1, 2, 3, 4, 5, 6, 7, 8})
        EXPECT_TRUE(std::isnan(Results.Evaluate(Results.At(Position), NumberOf))) << Position;
    EXPECT_EQ(Results.ProblemOf(1), "");
    EXPECT_EQ(Results.ProblemOf(2), "Error in formula.");
    // "Twice" is followed down to the quantity it is made of, so the answer names ctUx and not the
    // formula between.
    EXPECT_EQ(Results.GetCalcContourTypes(Results.At(1)), (TContourTypeArray{ctUx, ctUy}));
    // Duplicates stay: ctUx comes from "Twice" and again from "Sum". "Wrong" and "Long" name ctUx
    // too but add nothing, since they can't be computed.
    EXPECT_EQ(Results.GetAllCalcContourTypes(), (TContourTypeArray{ctUx, ctUx, ctUy}));

    // Each doubles the work of the one before: nobody waits for the last.
    std::vector<TCalculatedResult> Doubling{{{{ctUx}}, "0", "", "A"}};
    for (int Index = 0; Index < 60; ++Index) {
        const TExtendedContourType Before = Use(QString::number(Index));
        // Formula 1 reads formula 0 twice, formula 2 reads it four times, and formula 60 would
        // read it 2^60 times if each use were computed anew.
        Doubling.push_back({{Before, Before}, QString::number(Index + 1), "", "A+B"});
    }
    // The expected NaN shows that the evaluation gives up, although the formula is valid and has
    // no circle.
    EXPECT_TRUE(std::isnan(TCalculatedResults(Doubling).Evaluate(TResultParameter("60"), NumberOf)));
}

TEST(CalculatedResults, ACopyComputesTheSameInAnotherList)
{
    const TCalculatedResults Own({{{{ctUx}}, "Twice", "", "2*A"},
                                  {{Use("Twice")}, "More", "", "A+1"},
                                  {{Use("Twice"), Use("More")}, "Product", "", "A*B"},
                                  {{Use("Endless")}, "Endless", "", "A"}});
    // "More" exists here with another meaning, while "Twice" is the same formula as in Own. The
    // copy must reuse the second and must not fall for the first.
    TCalculatedResults Other({{{{ctUy}}, "More", "", "A"}, Own[0]});
    // Append brings along what the formula needs and returns the name under which the copy is
    // known here. The "More" of Own lands at position 2 and the product at 3. With ctUx as 4 both
    // lists compute 8 * 9 = 72.
    const TResultParameter Copy = Other.Append(Own, 2);
    EXPECT_EQ(Other.PositionOf(Copy), 3) << "One that it uses was there, the other one comes first.";
    EXPECT_DOUBLE_EQ(Other.Evaluate(Copy, NumberOf), Own.Evaluate(Own.At(2), NumberOf));
    // Copying a formula that uses itself has to come to an end, and the copy is as useless as its
    // source.
    EXPECT_TRUE(std::isnan(Other.Evaluate(Other.Append(Own, 3), NumberOf)));
}

TEST(CalculatedResults, AreKnownByNamesOfTheirOwn)
{
    TCalculatedResults Formulas(
        {Formula("7", {}), {{{ctUx}}, "Twice", "", "2*A"}, {{Use("Twice")}, "User", "", "A+1"}});
    // Looks "User" up by name at each call, because its position changes with the deletions below.
    const auto Value = [&] { return Formulas.Evaluate(TResultParameter("User"), NumberOf); };
    // Moves "Twice" from position 1 to 0. A reference kept as a position would now point at "User"
    // itself.
    Formulas.Delete(0);
    EXPECT_EQ(Value(), 2 * ctUx + 1);
    // Put at a position in use replaces that formula, and references to the old name follow to the
    // new one: 3 * 4 + 1 = 13.
    Formulas.Put({{{ctUx}}, "Thrice", "", "3*A"}, 0);
    EXPECT_EQ(Value(), 3 * ctUx + 1) << "It uses the renamed one.";
    Formulas.Delete(0);
    EXPECT_TRUE(std::isnan(Value()));
    // "User" alone is left, at position 0, so position 1 is the end of the list and Put appends.
    // "User" still holds the name "Thrice" and finds it again.
    Formulas.Put({{{ctUx}}, "Thrice", "", "3*A"}, 1); // the user has seen his mistake
    EXPECT_EQ(Value(), 3 * ctUx + 1);

    // A name that is taken gets a number, starting from its place counted from 1. The second "A"
    // is in place 3, but "A 3" exists, so it becomes "A 4". The two without a description are
    // named after places 4 and 5.
    Formulas = TCalculatedResults({{{}, "A 3", "", ""}, {{}, "A", "", ""}, {{}, "A", "", ""}, {}, {}});
    for (const char* Name : {"A 3", "A", "A 4", "Calculated result 4", "Calculated result 5"})
        EXPECT_TRUE(Formulas.Find(TResultParameter(Name))) << Name;

    // The second "A" is in place 2 and becomes "A 2", which is the one that "User" refers to.
    Formulas = TCalculatedResults({{{{ctUx}}, "A", "", "A"},
                                   {{{ctUx}}, "A", "", "2*A"},
                                   {{Use("A 2")}, "User", "", "A+1"},
                                   {{{ctUx}}, "B", "", "3*A"}});
    Formulas.Delete(0);
    EXPECT_EQ(Value(), 2 * ctUx + 1) << "It does not use the first.";
    // Position 2 holds "B" after the deletion. Giving it a name that exists must not draw the
    // references of "User" to it.
    Formulas.Put({{{ctUx}}, "A 2", "", "3*A"}, 2);
    EXPECT_EQ(Value(), 2 * ctUx + 1) << "The name is taken.";
    // Position 0 is the formula that "User" does use, so the change reaches it: 4 * 4 + 1 = 17.
    Formulas.Put({{{ctUx}}, "A", "", "4*A"}, 0);
    EXPECT_EQ(Value(), 4 * ctUx + 1);
}

TEST_F(TCalculatedResultsFile, KeepsFormulas)
{
    // The "<" has to be escaped in XML, and the second formula is empty to show that it keeps its
    // place in the list.
    const TCalculatedResults Saved(
        {Formula("A<B", {{ctStateParameter, TResultParameter("[Clay] Void ratio")}, {ctSigxxE}}), {}});
    ASSERT_TRUE(Saved.SaveToFile(FileName, {}));
    const TCalculatedResults Loaded = TCalculatedResults::LoadFromFile(FileName, {}).value();
    ASSERT_EQ(Loaded.Count(), 2);
    EXPECT_EQ(Loaded[0].Description, "Name of A<B");
    EXPECT_EQ(Loaded[0].Units, "F/L^2");
    EXPECT_EQ(Loaded[0].Formula, "A<B");
    // Loading gives a formula with Enabled off, whatever was set before the save.
    EXPECT_FALSE(Loaded[0].Enabled);
    ASSERT_EQ(Loaded[0].Variables.size(), 2u);
    EXPECT_EQ(Loaded[0].Variables[0].ContourType, ctStateParameter);
    // No state parameters were passed to the load, so the name can come from the file alone.
    EXPECT_EQ(Loaded[0].Variables[0].Parameter, TResultParameter("[Clay] Void ratio"));

    // Without the toggle a load gives an empty list, and saving that list reports success but
    // leaves the file alone. Otherwise a session without the editor would wipe out the two
    // formulas, which the last load finds again.
    OverrideToggle("FORMULA_EDITOR", false);
    EXPECT_EQ(TCalculatedResults::LoadFromFile(FileName, {})->Count(), 0);
    EXPECT_TRUE(TCalculatedResults().SaveToFile(FileName, {}));
    OverrideToggle("FORMULA_EDITOR", true);
    EXPECT_EQ(TCalculatedResults::LoadFromFile(FileName, {})->Count(), 2);
}

// Other programs know positions only, those of a step that another project may lack.
TEST_F(TCalculatedResultsFile, RefersByPositionAndKeepsNamesBeside)
{
    const auto State = [](const char* Name) { return TStateParameterRec{Name, "", TResultParameter(Name)}; };
    const TStateParameters Present{{State("[Clay] e"), State("[Clay] p")}, {}, {}};
    // Gathers the positions in the order of the file. The match is not greedy, so that two
    // elements on one line stay two matches.
    const auto Indices = [this] {
        static const QRegularExpression Index("<Index>(.*?)</Index>");
        QStringList Found;
        for (const auto& Match : Index.globalMatch(Read(FileName)))
            Found += Match.captured(1);
        return Found.join(' ').toStdString();
    };
    // Positions without names, as the other program writes them: a plain quantity, state parameter
    // 1 and formula 7, which is not in the list.
    const QByteArray Theirs = "<CalculatedResults><CalculatedResult><Formula>A+B+C</Formula><Variables>"
                              "<Variable><ContourType>4</ContourType><Index>0</Index></Variable>"
                              "<Variable><ContourType>" +
                              QByteArray::number(ctStateParameter) +
                              "</ContourType><Index>1</Index></Variable>"
                              "<Variable><ContourType>" +
                              QByteArray::number(ctCalcParameter) +
                              "</ContourType><Index>7</Index></Variable>"
                              "</Variables></CalculatedResult></CalculatedResults>";
    // Write does not create folders, unlike SaveToFile.
    QDir(Folder.path()).mkdir("New");
    Write(FileName, Theirs);
    // The first step knows no state parameters, so position 1 can't be given a name but must
    // survive the save. The second finds "[Clay] p" there, and the third reads the file back with
    // that name in it.
    for (const TStateParameters& Step : {TStateParameters(), Present, Present}) {
        const TCalculatedResults Loaded = TCalculatedResults::LoadFromFile(FileName, Step).value();
        EXPECT_EQ(Loaded[0].Variables[1].Parameter == TResultParameter("[Clay] p"),
                  !Step.Descriptions.empty());
        // A position that leads nowhere is kept as a name made of its digits, which lets the save
        // write 7 again.
        EXPECT_EQ(Loaded[0].Variables[2].Parameter, TResultParameter("7"));
        ASSERT_TRUE(Loaded.SaveToFile(FileName, Step));
        EXPECT_EQ(Indices(), "0 1 7");
    }
    // Position 1 exists in this step too, but is "[Sand] r". The name in the file wins over the
    // position, and the save writes -1 because "[Clay] p" has no position here.
    const TStateParameters Others{{State("[Sand] q"), State("[Sand] r")}, {}, {}};
    const TCalculatedResults Named = TCalculatedResults::LoadFromFile(FileName, Others).value();
    EXPECT_EQ(Named[0].Variables[1].Parameter, TResultParameter("[Clay] p"));
    ASSERT_TRUE(Named.SaveToFile(FileName, Others));
    EXPECT_EQ(Indices(), "0 -1 7") << "The other program would take another parameter.";
}

// The other program knows state parameters and formulas by their positions.
TEST_F(TCalculatedResultsFile, HoldsTheSameForAnotherProgramWhenBothSaveInTurn)
{
    TStateParameters Present;
    for (const char* Name : {"[Clay] Void ratio", "[Clay] Strength", "[Sand] Void ratio"})
        Present.Descriptions.push_back({Name, "", TResultParameter(Name)});
    // Describes a formula in the same form as PeerTexts, with references turned into positions, so
    // that the lists of both programs can be compared as text. A plain quantity has no parameter
    // and counts as position 0.
    const auto TextOf = [&](const TCalculatedResults& Formulas, const TCalculatedResult& Formula) {
        QString Text = Formula.Description + Formula.Formula;
        for (const auto& [Quantity, Parameter] : Formula.Variables) {
            const int Position =
                Quantity == ctCalcParameter ? Formulas.PositionOf(Parameter) : Present.PositionOf(Parameter);
            Text += QString(" %1 %2").arg(Quantity).arg(Parameter ? Position : 0);
        }
        return Text;
    };
    const auto PeerTexts = [](const TPeerXmlList& Peer) {
        QStringList Texts;
        for (int Index = 0; Index < Peer.Items().count(); ++Index) {
            const QDomElement Item = Peer.Items().at(Index).toElement();
            Texts += FindElement(Item, "Description").text() + FindElement(Item, "Formula").text();
            const QDomNodeList Variables = Item.elementsByTagName("Variable");
            for (int Place = 0; Place < Variables.count(); ++Place)
                for (const char* Name : {"ContourType", "Index"})
                    Texts.back() += ' ' + FindElement(Variables.at(Place), Name).text();
        }
        return Texts;
    };
    QStringList Expected;
    for (int Number = 0; Number < 3; ++Number) {
        SCOPED_TRACE(Number);
        // In the first round there is no file yet, and the load must still give a list to add to.
        TCalculatedResults Formulas = TCalculatedResults::LoadFromFile(FileName, Present).value();
        Formulas.Put(Formula("A<B", {{ctUx}, {ctStateParameter, Present.At(2 - Number)}}), Formulas.Count());
        // The reference goes to a formula of this program in rounds 0 and 1, and in round 2 to
        // position 2, which the other program added in round 0.
        Formulas.Put(Formula("2*A", {{ctCalcParameter, Formulas.At(Number)}}), Formulas.Count());
        QStringList Items;
        for (const TCalculatedResult& Item : Formulas.Items())
            Items += TextOf(Formulas, Item);
        // Compares the older formulas alone, as the last two are new in this round. Expected is
        // still empty in round 0.
        EXPECT_EQ(Items.mid(0, Expected.size()), Expected) << "this program";
        ASSERT_TRUE(Formulas.SaveToFile(FileName, Present));

        TPeerXmlList Peer(FileName, "CalculatedResults",
                          "<CalculatedResult><Description/><Units/><Formula/><Variables><Variable>"
                          "<ContourType>200</ContourType><Index>0</Index></Variable></Variables>"
                          "</CalculatedResult>");
        EXPECT_EQ(PeerTexts(Peer), Items) << "the other program";
        Peer.Add(QString("<Any><Description>Its own</Description><Formula>A</Formula><Variables><Variable>"
                         "<ContourType>210</ContourType><Index>%1</Index></Variable></Variables></Any>")
                     .arg(Number));
        Peer.Save();
        // Taken after the other program has added its own, so the next round also checks that this
        // one was read and not disturbed.
        Expected = PeerTexts(Peer);
    }
}

TEST_F(TCalculatedResultsFile, ReadsWhatOthersWrote)
{
    const QString Other = Folder.filePath("Other.xml");
    // Element names such as Any, X and V don't matter, nor does the order of Index and
    // ContourType. A type that is absent or unknown becomes ctNone, and the variable stays so that
    // the letters after it keep their meaning.
    Write(Other, "<Any><X><Formula>A</Formula><Variables><V/><V><ContourType>9999</ContourType></V>"
                 "<V><Index>2</Index><ContourType>4</ContourType></V></Variables></X></Any>");
    const TCalculatedResults Loaded = TCalculatedResults::LoadFromFile(Other, {}).value();
    ASSERT_EQ(Loaded.Count(), 1);
    ASSERT_EQ(Loaded[0].Variables.size(), 3u);
    EXPECT_EQ(Loaded[0].Variables[0].ContourType, ctNone);
    EXPECT_EQ(Loaded[0].Variables[1].ContourType, ctNone);
    EXPECT_EQ(Loaded[0].Variables[2].ContourType, ctUx);

    // What can't be read is kept beside the new file.
    const QByteArray Broken = "<CalculatedResults><CalculatedResult><Formula>A</Formula>";
    for (const char* Copy : {".bak", ".2.bak"}) {
        Write(Other, Broken + Copy);
        EXPECT_FALSE(TCalculatedResults::LoadFromFile(Other, {}));
        // The save has to move the unreadable file aside first. In the second round ".bak" is
        // taken, so the copy goes to ".2.bak" and the older one is not overwritten.
        EXPECT_TRUE(Loaded.SaveToFile(Other, {}));
        EXPECT_EQ(TCalculatedResults::LoadFromFile(Other, {})->Count(), 1);
    }
    for (const char* Copy : {".bak", ".2.bak"})
        EXPECT_EQ(Read(Other + Copy), Broken + Copy);

    // Other is a file, so no folder can be made beneath it and the save reports failure.
    EXPECT_FALSE(Loaded.SaveToFile(Other + "/no folder/File.xml", {}));
}
