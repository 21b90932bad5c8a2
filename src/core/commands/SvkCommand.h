#pragma once

#include "core/commands/CommandNames.h"
#include "core/commands/CommandOutput.h"
#include "core/commands/CommandParameters.h"
#include "platform/SvkException.h"

// Text commands on model objects. Unknown names and unsuitable parameters are reported in a TCommandOutput.
// The commands of menus and buttons are in widgets/Commands.h.

// A programming error: clashing names, or a pattern executed with parameters that it does not accept.
class ECommandError : public ESvkException
{
    using ESvkException::ESvkException;
};

// One sequence of parameters that a command accepts. A subclass does the work.
class TSvkParameterPattern
{
public:
    explicit TSvkParameterPattern(TCommandParameterClassList Classes = {})
        : ExpectedParameterClasses(std::move(Classes))
    {
    }
    virtual ~TSvkParameterPattern() = default;

    TCommandParameterClassList ExpectedParameterClasses;

    // The type names of the classes, or "<no parameters>".
    virtual QString AsText() const;
    // The classes consume all parameters.
    virtual bool Matches(TCommandParameters Parameters) const;
    // One parameter per class, and none of a subclass.
    bool MatchesExactly(TCommandParameters Parameters) const;

    // Here these only mark the output as OK; Execute throws ECommandError unless the parameters match.
    virtual bool Execute(TSvkObject* Target, TCommandParameters Parameters, TCommandOutput& Output) const;
    virtual bool PredictExecuteMaySucceed(TSvkObject* Target, TCommandParameters Parameters,
                                          TCommandOutput& Output) const;
};

// A named command with the patterns that it accepts. A call needs exactly one matching pattern.
class TSvkCommand
{
public:
    TSvkCommand(const QString& Name, const QString& ShortName, const QString& Caption = {});
    explicit TSvkCommand(const TCommandName& Names) : TSvkCommand(Names.Name, Names.ShortName, Names.Caption)
    {
    }

    const QString& Name() const { return FName; }
    const QString& ShortName() const { return FShortName; }
    const QString& Caption() const { return FCaption; }
    // By name or short name, case-insensitively and ignoring outer blanks.
    bool Matches(const QString& Name) const;

    std::vector<std::shared_ptr<const TSvkParameterPattern>> SupportedPatterns;
    bool HasPatternThatMatches(TCommandParameters Parameters) const;
    bool HasPatternThatMatchesExactly(TCommandParameters Parameters) const;

    bool Execute(TSvkObject* Target, TCommandParameters Parameters, TCommandOutput& Output) const;
    bool PredictExecuteMaySucceed(TSvkObject* Target, TCommandParameters Parameters,
                                  TCommandOutput& Output) const;
    bool PredictExecuteMaySucceed(TSvkObject* Target, TCommandParameters Parameters) const;

private:
    // Null unless exactly one matches. Leaves Output an error until the pattern says otherwise.
    const TSvkParameterPattern* FindPattern(TCommandParameters Parameters, TCommandOutput& Output) const;

    QString FName, FShortName, FCaption;
};

// The commands of one class of objects. Adding or removing one invalidates pointers to the others.
class TSvkCommandList
{
public:
    bool AllowDuplicateNames = false;

    std::span<const TSvkCommand> Items() const { return FCommands; }
    int Count() const { return int(FCommands.size()); }

    // Both throw ECommandError if the new command's name finds a listed one, unless AllowDuplicateNames is
    // set.
    void Add(TSvkCommand Command) { Insert(Count(), std::move(Command)); }
    void Insert(int Index, TSvkCommand Command);

    // Null, with the reason in ErrorCode, unless exactly one command matches.
    const TSvkCommand* GetByName(const QString& Name, TCommandErrorCode& ErrorCode) const;
    // Both return the index of that command, or -1.
    int GetIndexOfName(const QString& Name) const;
    int RemoveByName(const QString& Name);

private:
    std::vector<TSvkCommand> FCommands;
};
