#include "core/program/Toggles.h"
#include "model/DataModel.h"
#include "model/FormulasText.h"

#include "support/Printers.h"

#include <gtest/gtest.h>

#include <QFile>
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
    std::vector<TCalculatedResult> Other{Formula("7", {}), Formula("2*A", {{ctUx}})};
    const int Copy = AppendFormula(Other, Own, 2);
    EXPECT_EQ(Copy, 3) << "One that it uses was there, the other one comes first.";
    EXPECT_DOUBLE_EQ(TCalculatedResults(Other).Evaluate(Copy, NumberOf), Own.Evaluate(2, NumberOf));
    const int Endless = AppendFormula(Other, Own, 3);
    EXPECT_TRUE(std::isnan(TCalculatedResults(Other).Evaluate(Endless, NumberOf)));
}

TEST_F(TCalculatedResultsFile, KeepsFormulas)
{
    const TCalculatedResults Saved(
        {Formula("A<B", {{ctStateParameter, TResultParameter::State("[Clay] Void ratio")}, {ctSigxxE}}), {}});
    ASSERT_TRUE(Saved.SaveToFile(FileName));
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
    EXPECT_TRUE(TCalculatedResults().SaveToFile(FileName));
    OverrideToggle("FORMULA_EDITOR", true);
    EXPECT_EQ(TCalculatedResults::LoadFromFile(FileName, {})->Count(), 2);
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
        EXPECT_TRUE(Loaded.SaveToFile(Other));
        EXPECT_EQ(TCalculatedResults::LoadFromFile(Other, {})->Count(), 1);
    }
    for (const char* Copy : {".bak", ".2.bak"})
        EXPECT_EQ(Read(Other + Copy), Broken + Copy);

    EXPECT_FALSE(Loaded.SaveToFile(Other + "/no folder/File.xml"));
}
