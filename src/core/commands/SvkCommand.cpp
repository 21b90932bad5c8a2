/*
 * Finds and runs text commands. TSvkCommandList::GetByName resolves a name to one command, which
 * uses FindPattern to choose the one pattern that accepts the parameters and hands it the target
 * and the output. Both lookups count their matches, so an ambiguous call is an error of its own
 * kind and is not settled by order. The base pattern does no work beyond checking the parameters
 * and marking the output as OK.
 */
#include "core/commands/SvkCommand.h"

#include "core/objects/ObjectNames.h"
#include "core/text/Translate.h"

#include <algorithm>

QString TSvkParameterPattern::AsText() const
{
    if (ExpectedParameterClasses.empty())
        return u'<' + TranslateText("no parameters") + u'>';
    QStringList Names;
    for (const TCommandParameterClass* Class : ExpectedParameterClasses)
        Names += Class->TypeName();
    return Names.join(u' ');
}

bool TSvkParameterPattern::Matches(TCommandParameters Parameters) const
{
    // Leftover parameters fail: classes that consume 2 of 3 give 2, which differs from 3. A failed
    // match is nullopt and equals no size. Without classes the result is 0, so such a pattern
    // accepts just an empty parameter list.
    return MatchClasses(ExpectedParameterClasses, Parameters) == Parameters.size();
}

bool TSvkParameterPattern::MatchesExactly(TCommandParameters Parameters) const
{
    // Compares the addresses of the descriptors, so matchers are not consulted and a parameter of
    // a subclass differs. Sequences of different length are unequal.
    return std::ranges::equal(ExpectedParameterClasses, Parameters, {}, {},
                              [](const auto& Parameter) { return &Parameter->Class(); });
}

bool TSvkParameterPattern::Execute(TSvkObject*, TCommandParameters Parameters, TCommandOutput& Output) const
{
    if (!Matches(Parameters))
        throw ECommandError("Command Pattern Execute called for an unsupported parameter set!");
    // The output is reset after the check, so a call that throws leaves it as it was.
    Output.InitializeAsOK();
    return true;
}

bool TSvkParameterPattern::PredictExecuteMaySucceed(TSvkObject*, TCommandParameters,
                                                    TCommandOutput& Output) const
{
    Output.InitializeAsOK();
    return true;
}

// A caption of blanks becomes empty, but any other caption keeps its outer blanks.
TSvkCommand::TSvkCommand(const QString& Name, const QString& ShortName, const QString& Caption)
    : FName(Name), FShortName(ShortName.trimmed()),
      FCaption(Caption.trimmed().isEmpty() ? QString() : Caption)
{
}

bool TSvkCommand::Matches(const QString& Name) const
{
    // An empty name would select a command that has no short name.
    const QString Key = NormalizeObjectName(Name);
    return !Key.isEmpty() && (Key == NormalizeObjectName(FName) || Key == NormalizeObjectName(FShortName));
}

bool TSvkCommand::HasPatternThatMatches(TCommandParameters Parameters) const
{
    return std::ranges::any_of(SupportedPatterns,
                               [&](const auto& Pattern) { return Pattern->Matches(Parameters); });
}

bool TSvkCommand::HasPatternThatMatchesExactly(TCommandParameters Parameters) const
{
    return std::ranges::any_of(SupportedPatterns,
                               [&](const auto& Pattern) { return Pattern->MatchesExactly(Parameters); });
}

const TSvkParameterPattern* TSvkCommand::FindPattern(TCommandParameters Parameters,
                                                     TCommandOutput& Output) const
{
    Output.InitializeAsError();
    const auto Accepts = [&](const auto& Pattern) { return Pattern->Matches(Parameters); };
    // All patterns are counted instead of stopping at the first, because two that accept the same
    // parameters must give cecMultiplePatternMatches.
    const auto Count = std::ranges::count_if(SupportedPatterns, Accepts);
    if (Count == 1)
        return std::ranges::find_if(SupportedPatterns, Accepts)->get();
    Output.ErrorCode = Count == 0 ? cecZeroPatternMatches : cecMultiplePatternMatches;
    return nullptr;
}

bool TSvkCommand::Execute(TSvkObject* Target, TCommandParameters Parameters, TCommandOutput& Output) const
{
    // Without a pattern, Output already holds the reason, and the result is false.
    const TSvkParameterPattern* Pattern = FindPattern(Parameters, Output);
    return Pattern && Pattern->Execute(Target, Parameters, Output);
}

bool TSvkCommand::PredictExecuteMaySucceed(TSvkObject* Target, TCommandParameters Parameters,
                                           TCommandOutput& Output) const
{
    const TSvkParameterPattern* Pattern = FindPattern(Parameters, Output);
    return Pattern && Pattern->PredictExecuteMaySucceed(Target, Parameters, Output);
}

bool TSvkCommand::PredictExecuteMaySucceed(TSvkObject* Target, TCommandParameters Parameters) const
{
    // This output is discarded; the overload serves callers that need just the yes or no.
    TCommandOutput Output;
    return PredictExecuteMaySucceed(Target, Parameters, Output);
}

void TSvkCommandList::Insert(int Index, TSvkCommand Command)
{
    Q_ASSERT(Index >= 0 && Index <= Count());
    // The new name is compared with both the name and the short name of each listed command.
    const auto Clash = std::ranges::find_if(
        FCommands, [&](const TSvkCommand& Listed) { return Listed.Matches(Command.Name()); });
    if (!AllowDuplicateNames && Clash != FCommands.end())
        throw ECommandError(FormatText(
            u"Cannot add command \"%s\" to command list because it clashes with already existing \"%s\"",
            Command.Name(), Clash->Name()));
    // The command is moved last, since the message above still needs its name. An Index equal to
    // Count appends.
    FCommands.insert(FCommands.begin() + Index, std::move(Command));
}

const TSvkCommand* TSvkCommandList::GetByName(const QString& Name, TCommandErrorCode& ErrorCode) const
{
    const auto IsNamed = [&](const TSvkCommand& Command) { return Command.Matches(Name); };
    const auto Count = std::ranges::count_if(FCommands, IsNamed);
    ErrorCode = Count == 1 ? cecNoError : Count == 0 ? cecZeroCommandMatches : cecMultipleCommandMatches;
    // The pointer refers to an element of the vector, so it must not be kept across Insert or
    // RemoveByName.
    return Count == 1 ? &*std::ranges::find_if(FCommands, IsNamed) : nullptr;
}

int TSvkCommandList::GetIndexOfName(const QString& Name) const
{
    TCommandErrorCode ErrorCode = cecNoError;
    const TSvkCommand* Command = GetByName(Name, ErrorCode);
    // The commands lie contiguously, so the distance from the first element is the index.
    return Command ? int(Command - FCommands.data()) : -1;
}

int TSvkCommandList::RemoveByName(const QString& Name)
{
    // An ambiguous name gives -1 just as an unknown one does, so nothing is removed when several
    // commands share it.
    const int Index = GetIndexOfName(Name);
    if (Index >= 0)
        FCommands.erase(FCommands.begin() + Index);
    return Index;
}
