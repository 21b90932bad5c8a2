/*
 * Command line program that writes one sample project, or one of each kind, and prints where it
 * went. main collects the keywords of both tables in one list, checks the arguments against it,
 * fills the options and finds the table from the position in that list. For "all" it hands over to
 * WriteAll, which goes through both tables. The exit code is 0 on success, 1 if writing fails with
 * an exception and 2 for wrong arguments.
 */
#include "platform/SvkException.h"
#include "samples/OlderProjects.h"

#include <QCommandLineParser>
#include <QCoreApplication>

#include <cstdio>

namespace {

// In a folder for each kind. Prints its name and the project file.
void WriteAll(const QString& Folder, TSampleOptions Options)
{
    const auto Print = [](const QString& Name, const QString& Project) {
        std::puts(qUtf8Printable(Name + ' ' + Project));
    };
    // Options is a copy, so setting the kind here doesn't reach the caller. The keyword also names
    // the subfolder, so keywords have to differ between the two tables.
    for (const TSampleKindInfo& Info : SampleKinds) {
        Options.Kind = Info.Kind;
        Print(Info.Keyword, WriteSampleProject(Folder + '/' + Info.Keyword, Options));
    }
    for (const TOlderSampleInfo& Info : OlderSamples)
        Print(Info.Keyword, WriteOlderSampleProject(Folder + '/' + Info.Keyword, Info, Options));
}

} // namespace

// Writes a sample project and prints its project file.
int main(int ArgumentCount, char** Arguments)
{
    // Has to exist before the parser runs, which takes the arguments from it.
    const QCoreApplication Application(ArgumentCount, Arguments);
    // The order matters: the position in this list tells below which table a keyword comes from.
    // "all" goes last so that it shifts no index.
    QStringList Kinds;
    for (const TSampleKindInfo& Info : SampleKinds)
        Kinds += Info.Keyword;
    for (const TOlderSampleInfo& Info : OlderSamples)
        Kinds += Info.Keyword;
    Kinds += "all";

    QCommandLineParser Parser;
    Parser.setApplicationDescription(
        "Writes a calculated sample project and prints its project file.\n"
        "The program opens the kinds old-2d, old-dynamics, old-flow and old-classic only with\n"
        "--OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS.");
    Parser.addHelpOption();
    Parser.addPositionalArgument("kind", Kinds.join(", "));
    Parser.addPositionalArgument("folder", "where the project goes");
    const QCommandLineOption Size("size", "about how many nodes", "number", "5000");
    const QCommandLineOption Nodes("nodes-per-element", "3, 6 or 15 (2D), 4 or 10 (3D), 15 (wedges)",
                                   "number", "0");
    const QCommandLineOption Steps("steps", "write the results of the last steps only", "number", "0");
    const QCommandLineOption Older("older-blocks", "write the blocks of older kernels");
    const QCommandLineOption Numbering("numbering", "number nodes and elements at random", "seed", "0");
    const QCommandLineOption Roughness("roughness", "let results jump between neighbouring elements", "seed",
                                       "0");
    Parser.addOptions({Size, Nodes, Steps, Older, Numbering, Roughness});
    // Ends the program itself after --help or an unknown option.
    Parser.process(Application);

    const QStringList Given = Parser.positionalArguments();
    // Doesn't return. The count is tested first, so Given[0] is read only if it exists.
    if (Given.size() != 2 || !Kinds.contains(Given[0]))
        Parser.showHelp(2);
    try {
        // Text that isn't a number becomes 0 in these conversions, without a message.
        TSampleOptions Options{.NodeCount = Parser.value(Size).toLongLong(),
                               .NodesPerElement = Parser.value(Nodes).toInt(),
                               .StepCount = Parser.value(Steps).toInt(),
                               .HasOlderBlocks = Parser.isSet(Older),
                               .Numbering = Parser.value(Numbering).toUInt(),
                               .Roughness = Parser.value(Roughness).toUInt()};
        // Must leave before the index is used, as "all" has no entry in either table.
        if (Given[0] == "all") {
            WriteAll(Given[1], Options);
            return 0;
        }
        // Negative for a kind of the first table, otherwise the index in OlderSamples. If the
        // first table had 10 entries, position 11 would give 1.
        const qsizetype Kind = Kinds.indexOf(Given[0]), Older = Kind - std::ssize(SampleKinds);
        // The cast needs SampleKinds to be in the order of the enumeration, starting at zero.
        // WriteAll reads Info.Kind and doesn't depend on that.
        if (Older < 0)
            Options.Kind = TSampleKind(Kind);
        const QString Project = Older < 0 ? WriteSampleProject(Given[1], Options)
                                          : WriteOlderSampleProject(Given[1], OlderSamples[Older], Options);
        std::puts(qUtf8Printable(Project));
    } catch (const std::exception& Problem) {
        std::fprintf(stderr, "%s\n", Problem.what());
        return 1;
    }
    return 0;
}
