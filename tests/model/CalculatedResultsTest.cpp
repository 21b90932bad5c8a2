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

TCalculatedResult Formula(const QString& Text, std::vector<TExtendedContourType> Variables)
{
    return {std::move(Variables), "Name of " + Text, "F/L^2", Text, true};
}

double NumberOf(const TExtendedContourType& Variable)
{
    return Variable.ContourType;
}

struct TCalculatedResultsFile : testing::Test
{
    QTemporaryDir Folder;
    const QString FileName = Folder.filePath("New/GlobalCalcDB.XML");

    void SetUp() override { OverrideToggle("FORMULA_EDITOR", true); }
    void TearDown() override { OverrideToggle("FORMULA_EDITOR", {}); }
    static void Write(const QString& FileName, const QByteArray& Text)
    {
        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Text);
    }
    static QByteArray Read(const QString& FileName)
    {
        QFile File(FileName);
        return File.open(QIODevice::ReadOnly) ? File.readAll() : "no file";
    }
};

} // namespace

TEST(CalculatedResults, FormulasMayUseEachOtherButNotThemselves)
{
    const TCalculatedResults Results({
        Formula("2*A", {{ctUx}}),
        Formula("A+B", {{ctCalcParameter, TResultParameter::Formula(0)}, {ctUy}}),
        Formula("A", {{ctCalcParameter, TResultParameter::Formula(2)}}),   // itself
        Formula("A+1", {{ctCalcParameter, TResultParameter::Formula(4)}}), // each other
        Formula("A+1", {{ctCalcParameter, TResultParameter::Formula(3)}}),
        Formula("A", {{ctCalcParameter, TResultParameter::Formula(99)}}), // nothing
        Formula("A+", {{ctUx}}),
        Formula("A", std::vector<TExtendedContourType>(27, {ctUx})),
    });
    EXPECT_DOUBLE_EQ(Results.Evaluate(0, NumberOf), 2 * ctUx);
    EXPECT_DOUBLE_EQ(Results.Evaluate(1, NumberOf), 2 * ctUx + ctUy);
    for (const int Index : {-1, 2, 3, 4, 5, 6, 7, 8})
        EXPECT_TRUE(std::isnan(Results.Evaluate(Index, NumberOf))) << Index;
    EXPECT_EQ(Results.ProblemOf(1), "");
    EXPECT_EQ(Results.ProblemOf(2), "Error in formula.");
    EXPECT_EQ(Results.GetCalcContourTypes(1), (TContourTypeArray{ctUx, ctUy}));
    EXPECT_EQ(Results.GetAllCalcContourTypes(), (TContourTypeArray{ctUx, ctUx, ctUy}));

    // Each doubles the work of the one before: nobody waits for the last.
    std::vector<TCalculatedResult> Doubling{Formula("A", {{ctUx}})};
    for (int Index = 0; Index < 60; ++Index)
        Doubling.push_back(Formula("A+B", {{ctCalcParameter, TResultParameter::Formula(Index)},
                                           {ctCalcParameter, TResultParameter::Formula(Index)}}));
    EXPECT_TRUE(std::isnan(TCalculatedResults(Doubling).Evaluate(60, NumberOf)));
}

TEST(CalculatedResults, ACopyComputesTheSameInAnotherList)
{
    const auto Use = [](int Index) {
        return TExtendedContourType{ctCalcParameter, TResultParameter::Formula(Index)};
    };
    const TCalculatedResults Own({Formula("2*A", {{ctUx}}), Formula("A+1", {Use(0)}),
                                  Formula("A*B", {Use(0), Use(1)}), Formula("A", {Use(3)})});
    TCalculatedResults Other({Formula("7", {}), Formula("2*A", {{ctUx}})});
    const int Copy = AppendFormula(Other, Own, 2);
    EXPECT_EQ(Copy, 3) << "One that it uses was there, the other one comes first.";
    EXPECT_DOUBLE_EQ(Other.Evaluate(Other.IndexAt(Copy), NumberOf), Own.Evaluate(2, NumberOf));
    const int Endless = AppendFormula(Other, Own, 3);
    EXPECT_TRUE(std::isnan(Other.Evaluate(Other.IndexAt(Endless), NumberOf)));
}

TEST(CalculatedResults, AnIndexMeansTheSameFormulaWhateverIsDeletedAddedAndEdited)
{
    const TCalculatedResult Base = Formula("2*A", {{ctUx}});
    TCalculatedResults Formulas(
        {Formula("7", {}), Base, Formula("A+1", {{ctCalcParameter, TResultParameter::Formula(1)}})});
    const auto Expect = [&](double Value) {
        EXPECT_THAT(Formulas.Evaluate(1, NumberOf), testing::NanSensitiveDoubleEq(Value));
        EXPECT_THAT(Formulas.Evaluate(2, NumberOf), testing::NanSensitiveDoubleEq(Value + 1));
    };
    Formulas.Delete(0);
    Expect(2 * ctUx);
    const QString Definition = Formulas.DefinitionOf(1);
    Formulas.Delete(0);
    Expect(NAN);
    EXPECT_EQ(Formulas.DefinitionOf(1), Definition);
    Formulas.Put(Formula("3*A", {{ctUx}}), 1);
    Expect(NAN);
    Formulas.Put(Base, 1); // the user has seen his mistake
    Expect(2 * ctUx);
    Formulas.Put(Formula("5*A", {{ctUx}}), 1);
    Expect(5 * ctUx);

    const int Later = Formulas.IndexOf(Definition); // of a stored view
    EXPECT_TRUE(std::isnan(Formulas.Evaluate(Later, NumberOf)));
    Formulas.Put(Base, 2);
    EXPECT_DOUBLE_EQ(Formulas.Evaluate(Later, NumberOf), 2 * ctUx);
    Expect(5 * ctUx);
}

TEST_F(TCalculatedResultsFile, KeepsFormulas)
{
    const TCalculatedResults Saved(
        {Formula("A<B", {{ctStateParameter, TResultParameter::State("[Clay] Void ratio")}, {ctSigxxE}}), {}});
    ASSERT_TRUE(Saved.SaveToFile(FileName, {}));
    const TCalculatedResults Loaded = TCalculatedResults::LoadFromFile(FileName, {}).value();
    ASSERT_EQ(Loaded.Count(), 2);
    EXPECT_EQ(Loaded[0].Description, "Name of A<B");
    EXPECT_EQ(Loaded[0].Units, "F/L^2");
    EXPECT_EQ(Loaded[0].Formula, "A<B");
    EXPECT_FALSE(Loaded[0].Enabled);
    ASSERT_EQ(Loaded[0].Variables.size(), 2u);
    EXPECT_EQ(Loaded[0].Variables[0].ContourType, ctStateParameter);
    EXPECT_EQ(Loaded[0].Variables[0].Parameter, TResultParameter::State("[Clay] Void ratio"));

    OverrideToggle("FORMULA_EDITOR", false);
    EXPECT_EQ(TCalculatedResults::LoadFromFile(FileName, {})->Count(), 0);
    EXPECT_TRUE(TCalculatedResults().SaveToFile(FileName, {}));
    OverrideToggle("FORMULA_EDITOR", true);
    EXPECT_EQ(TCalculatedResults::LoadFromFile(FileName, {})->Count(), 2);
}

// Other programs know positions only, those of a step that another project may lack.
TEST_F(TCalculatedResultsFile, RefersByPositionAndKeepsNamesBeside)
{
    const auto State = [](const char* Name) {
        return TStateParameterRec{Name, "", TResultParameter::State(Name)};
    };
    const TStateParameters Present{{State("[Clay] e"), State("[Clay] p")}, {}, {}};
    const auto Indices = [this] {
        static const QRegularExpression Index("<Index>(.*?)</Index>");
        QStringList Found;
        for (const auto& Match : Index.globalMatch(Read(FileName)))
            Found += Match.captured(1);
        return Found.join(' ').toStdString();
    };
    const QByteArray Theirs = "<CalculatedResults><CalculatedResult><Formula>A+B+C</Formula><Variables>"
                              "<Variable><ContourType>4</ContourType><Index>0</Index></Variable>"
                              "<Variable><ContourType>" +
                              QByteArray::number(ctStateParameter) +
                              "</ContourType><Index>1</Index></Variable>"
                              "<Variable><ContourType>" +
                              QByteArray::number(ctCalcParameter) +
                              "</ContourType><Index>7</Index></Variable>"
                              "</Variables></CalculatedResult></CalculatedResults>";
    QDir(Folder.path()).mkdir("New");
    Write(FileName, Theirs);
    for (const TStateParameters& Step : {TStateParameters(), Present, Present}) {
        const TCalculatedResults Loaded = TCalculatedResults::LoadFromFile(FileName, Step).value();
        EXPECT_EQ(Loaded[0].Variables[1].Parameter == TResultParameter::State("[Clay] p"),
                  !Step.Descriptions.empty());
        EXPECT_EQ(Loaded[0].Variables[2].Parameter, TResultParameter::Formula(7));
        ASSERT_TRUE(Loaded.SaveToFile(FileName, Step));
        EXPECT_EQ(Indices(), "0 1 7");
    }
    const TStateParameters Others{{State("[Sand] q"), State("[Sand] r")}, {}, {}};
    const TCalculatedResults Named = TCalculatedResults::LoadFromFile(FileName, Others).value();
    EXPECT_EQ(Named[0].Variables[1].Parameter, TResultParameter::State("[Clay] p"));
    ASSERT_TRUE(Named.SaveToFile(FileName, Others));
    EXPECT_EQ(Indices(), "0 -1 7") << "The other program would take another parameter.";
}

// The other program knows state parameters and formulas by their positions.
TEST_F(TCalculatedResultsFile, HoldsTheSameForAnotherProgramWhenBothSaveInTurn)
{
    TStateParameters Present;
    for (const char* Name : {"[Clay] Void ratio", "[Clay] Strength", "[Sand] Void ratio"})
        Present.Descriptions.push_back({Name, "", TResultParameter::State(Name)});
    const auto TextOf = [&](const TCalculatedResult& Formula) {
        QString Text = Formula.Description + Formula.Formula;
        for (const auto& [Quantity, Parameter] : Formula.Variables) {
            const int Position =
                Quantity == ctCalcParameter ? Parameter.FormulaIndex() : Present.PositionOf(Parameter);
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
        std::vector<TCalculatedResult> Formulas =
            TCalculatedResults::LoadFromFile(FileName, Present)->Items();
        Formulas.push_back(Formula("A<B", {{ctUx}, {ctStateParameter, Present.At(2 - Number)}}));
        Formulas.push_back(Formula("2*A", {{ctCalcParameter, TResultParameter::Formula(Number)}}));
        QStringList Items;
        std::ranges::transform(Formulas, std::back_inserter(Items), TextOf);
        EXPECT_EQ(Items.mid(0, Expected.size()), Expected) << "this program";
        ASSERT_TRUE(TCalculatedResults(Formulas).SaveToFile(FileName, Present));

        TPeerXmlList Peer(FileName, "CalculatedResults",
                          "<CalculatedResult><Description/><Units/><Formula/><Variables><Variable>"
                          "<ContourType>200</ContourType><Index>0</Index></Variable></Variables>"
                          "</CalculatedResult>");
        EXPECT_EQ(PeerTexts(Peer), Items) << "the other program";
        Peer.Add(QString("<Any><Description>Its own</Description><Formula>A</Formula><Variables><Variable>"
                         "<ContourType>210</ContourType><Index>%1</Index></Variable></Variables></Any>")
                     .arg(Number));
        Peer.Save();
        Expected = PeerTexts(Peer);
    }
}

TEST_F(TCalculatedResultsFile, ReadsWhatOthersWrote)
{
    const QString Other = Folder.filePath("Other.xml");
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
        EXPECT_TRUE(Loaded.SaveToFile(Other, {}));
        EXPECT_EQ(TCalculatedResults::LoadFromFile(Other, {})->Count(), 1);
    }
    for (const char* Copy : {".bak", ".2.bak"})
        EXPECT_EQ(Read(Other + Copy), Broken + Copy);

    EXPECT_FALSE(Loaded.SaveToFile(Other + "/no folder/File.xml", {}));
}
