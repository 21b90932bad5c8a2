/*
 * Checks the way from a typed command to its effect: words become parameters with a class,
 * patterns compare these classes, a command list finds the command by name, and the accessor of
 * the object's class runs the one pattern that fits. TWord and Parse form a tiny language for
 * this. TRenamer has overlapping patterns and two commands with one short name, so that ambiguous
 * input can be tested. Accessors are registered for the whole process, so the test that adds them
 * has to remove them.
 */
#include "core/commands/ObjectAccessors.h"
#include "core/objects/CoreErrors.h"
#include "core/objects/ObservableObject.h"

#include <QFile>
#include <QScopeGuard>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {
constexpr TCommandParameterClass NumberClass("TNumber", &TCommandParameter::AnyClass, "Number");
// With NumberClass as its parent, an integer also fits where a number is wanted, though not
// exactly.
constexpr TCommandParameterClass IntegerClass("TInteger", &NumberClass, "Integer");
constexpr TCommandParameterClass TextClass("TText", &TCommandParameter::AnyClass, "Text");
// Has a function to match with, so one PointClass in a pattern takes two words of the line, each a
// number or an integer.
constexpr TCommandParameterClass PointClass("TPoint", &TCommandParameter::AnyClass, "Point",
                                            [](TCommandParameters Parameters) {
                                                return MatchClasses({&NumberClass, &NumberClass}, Parameters);
                                            });

struct TWord : TCommandParameter
{
    explicit TWord(const QString& TheText) : Text(TheText) {}
    const TCommandParameterClass& Class() const override
    {
        // "Dam" is a text, "1.5" a number and "1" an integer. The word must not be empty since its
        // first character is read; Parse makes sure of that by skipping empty parts.
        return Text[0].isLetter() ? TextClass : Text.contains('.') ? NumberClass : IntegerClass;
    }
    QString AsText() const override { return Text; }

    QString Text;
};

TCommandParameterList Parse(const QString& Line)
{
    TCommandParameterList Parameters;
    for (const QString& Word : Line.split(' ', Qt::SkipEmptyParts))
        Parameters.push_back(std::make_shared<TWord>(Word));
    return Parameters;
}

struct TRenamePattern : TSvkParameterPattern
{
    using TSvkParameterPattern::TSvkParameterPattern;
    bool Execute(TSvkObject* Target, TCommandParameters Parameters, TCommandOutput& Output) const override
    {
        // Comes before the renaming because the base method throws ECommandError for parameters
        // that don't fit, which leaves the target as it was.
        TSvkParameterPattern::Execute(Target, Parameters, Output);
        Target->SetName(ParametersAsText(Parameters));
        Output.ResultObjects.push_back(Target);
        return true;
    }
};

struct TRenamer : TBaseObjectAccessor
{
    TRenamer() : TBaseObjectAccessor("TRenamer", TSvkObservableObject::StaticClass())
    {
        TSvkCommand Rename("rename", "rn");
        // One pattern for each class. "1" is an integer and thereby also a number, so two patterns
        // fit it, while "Dam" fits only the first.
        for (const auto* Class : {&TextClass, &NumberClass, &IntegerClass})
            Rename.SupportedPatterns.push_back(
                std::make_shared<TRenamePattern>(TCommandParameterClassList{Class}));
        FCommands.Add(Rename);
        // Has to be set before the next two calls: both commands have the short name "cut", and a
        // list without this setting refuses a name it already has.
        FCommands.AllowDuplicateNames = true;
        FCommands.Add({"cutpoly", "cut"});
        FCommands.Add({"intersect", "cut"});
    }
};
} // namespace

TEST(SvkCommand, PatternsConsumeAllParameters)
{
    const struct
    {
        TCommandParameterClassList Classes;
        const char* Line;
        // Matches accepts derived classes, Exactly only the classes named. "a 1" fits text and
        // number because an integer is a number, but not exactly. In both cases words left over or
        // missing mean no match.
        bool Matches, Exactly;
    } Rows[] = {{{}, "", true, true},
                {{}, "a", false, false},
                {{&TextClass}, "", false, false},
                {{&TextClass, &NumberClass}, "a 1.5", true, true},
                {{&TextClass, &NumberClass}, "a 1", true, false},
                {{&TextClass, &IntegerClass}, "a 1.5", false, false},
                {{&TextClass, &NumberClass}, "a 1 2", false, false},
                {{&PointClass, &TextClass}, "1 2.5 a", true, false},
                {{&PointClass}, "1", false, false}};
    for (const auto& Row : Rows) {
        const TSvkParameterPattern Pattern(Row.Classes);
        SCOPED_TRACE((Pattern.AsText() + ": " + Row.Line).toStdString());
        EXPECT_EQ(Pattern.Matches(Parse(Row.Line)), Row.Matches);
        EXPECT_EQ(Pattern.MatchesExactly(Parse(Row.Line)), Row.Exactly);
    }
    TCommandOutput Output;
    // A pattern without classes takes no parameters, so a single one is an error.
    EXPECT_THROW(TSvkParameterPattern().Execute(nullptr, Parse("a"), Output), ECommandError);

    // Parse makes a new object for each word, so duplicates are recognized by content and not by
    // address. They needn't be neighbors, and the first of them stays.
    TCommandParameterList Parameters = Parse("x y x x");
    RemoveDuplicates(Parameters);
    EXPECT_EQ(ParametersAsText(Parameters), "xy");
}

TEST(SvkCommand, ListsFindCommandsByEitherName)
{
    TSvkCommandList List;
    // Names are compared without outer blanks and letter case, but as a whole, so "sa" doesn't
    // find "Save". An empty text finds nothing, not even "close" with its empty short name.
    List.Add({"Save", " s "});
    List.Add({"close", ""});
    for (const auto& [Name, Index] : {std::pair(" SAVE ", 0), {"S", 0}, {"sa", -1}, {"close", 1}, {"", -1}})
        EXPECT_EQ(List.GetIndexOfName(Name), Index) << Name;
    // A full name must not equal the short name of another command either, or "s" would have two
    // meanings.
    EXPECT_THROW(List.Add({"s", ""}), ECommandError);
    EXPECT_EQ(List.RemoveByName("s"), 0);
    // Removing a command moves the later ones up, so an index found earlier is no longer valid.
    EXPECT_EQ(List.GetIndexOfName("close"), 0);

    // Counts the rows of the built-in name table that answer to a text. More than one means that
    // the text alone doesn't settle the command.
    const auto Named = [](const char* Text) {
        return std::ranges::count_if(CommandNames(),
                                     [&](const TCommandName& Row) { return MatchesCommandName(Row, Text); });
    };
    for (const auto& [Text, Count] : {std::pair("EX", 1), {"add", 3}, {"cut", 2}, {"", 0}})
        EXPECT_EQ(Named(Text), Count) << Text;
}

TEST(SvkCommand, OutputsCollectLinesUntilInitialized)
{
    TCommandOutput Output;
    // The empty line is left out, and the others get their mark and are joined by a line break.
    // The last one ends with a backslash and the letter n, which must not turn into a line break.
    for (const char* Line : {"a", "", "b\\n"})
        Output.AddAdditionalCommentLine(Line);
    EXPECT_EQ(Output.AdditionalComments, "@@ a\r\n@@ b\\n");
    Output.InitializeAsError("first");
    Output.AddAdditionalInfoLine("second");
    // Adding both texts shows that InitializeAsError also removed the earlier comments.
    EXPECT_EQ(Output.AdditionalInfo + Output.AdditionalComments, "first\r\nsecond");
}

TEST(SvkCommand, RunsThroughTheNearestAccessor)
{
    using namespace TObjectAccessors;
    const auto Object = MakeObject<TSvkObservableObject>();
    TCommandOutput Output;
    // Has to come before the registrations: without an accessor for the class, the coupling just
    // reports failure.
    EXPECT_FALSE(GetAccessorCoupling(*Object).ExecuteCommand("rename", Parse("Dam"), Output));

    const auto& Base =
        RegisterAccessor(std::make_unique<TBaseObjectAccessor>("Accessor", TSvkObject::StaticClass()));
    const auto& Renamer = RegisterAccessor(std::make_unique<TRenamer>());
    // The ASSERT_TRUE below can leave the test early, and accessors left behind would change what
    // later tests find.
    const auto Cleanup = qScopeGuard([&] {
        UnregisterAccessor(Base);
        UnregisterAccessor(Renamer);
    });
    EXPECT_THROW(RegisterAccessor(std::make_unique<TRenamer>()), EObjectModel);
    // A class without an accessor of its own gets that of its nearest ancestor, here the one for
    // TSvkObject.
    EXPECT_EQ(GetAccessorFor(TSvkObjectList::StaticClass()), &Base);

    const TObjectAccessorCoupling Coupling = GetAccessorCoupling(*Object);
    // In turn: an unknown name, a short name shared by two commands, no pattern for an empty line,
    // two patterns for "1", and a short name in capitals that works. Each call must replace the
    // error code of the one before.
    for (const auto& [Name, Line, Code] : {std::tuple("nothing", "Dyke", cecZeroCommandMatches),
                                           {"cut", "Dyke", cecMultipleCommandMatches},
                                           {"rename", "", cecZeroPatternMatches},
                                           {"rename", "1", cecMultiplePatternMatches},
                                           {"RN", "Dam", cecNoError}}) {
        EXPECT_EQ(Coupling.ExecuteCommand(Name, Parse(Line), Output), Code == cecNoError)
            << Name << ' ' << Line;
        EXPECT_EQ(Output.ErrorCode, Code) << Name << ' ' << Line;
    }
    EXPECT_EQ(Output.LastResultObject(), Object.get());
    // With the last argument true the command is only tried: it reports success, but the object
    // keeps its name.
    EXPECT_TRUE(Coupling.ExecuteCommand("rename", Parse("Predicted"), Output, true));
    EXPECT_EQ(Object->Name(), "Dam");

    const QTemporaryDir Folder;
    QFile File(Folder.filePath("commands.txt"));
    SaveCommands(File.fileName());
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    // The file starts with the UTF-8 byte order mark and ends its lines with CR LF, shown here as
    // a bar. "TRenamer" is listed without its T.
    EXPECT_EQ(File.readAll().replace("\r\n", "|").toStdString(),
              "\xEF\xBB\xBF"
              "1. Accessor||2. Renamer|  1. rename (rn)|    Text|    Number|    Integer||"
              "  2. cutpoly (cut)||  3. intersect (cut)|||");
}
