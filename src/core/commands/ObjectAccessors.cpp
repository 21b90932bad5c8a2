/*
 * Keeps the registry that links classes of objects to the commands they understand.
 * GetAccessorCoupling pairs an object with the accessor that GetAccessorFor picks for its class,
 * and ExecuteCommand on that pair looks up the command by name and runs or predicts it. The
 * registry owns the accessors, so the pointers in couplings are valid only until
 * UnregisterAccessor.
 */
#include "core/commands/ObjectAccessors.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/SvkObject.h"
#include "core/text/TextFile.h"

#include <algorithm>

namespace {
// In the order of registration.
std::vector<std::unique_ptr<TBaseObjectAccessor>>& Accessors()
{
    // Created on first use, so registration also works from initializers of static objects in
    // other source files.
    static std::vector<std::unique_ptr<TBaseObjectAccessor>> Instance;
    return Instance;
}

quintptr IdentityOf(const TSvkObject& Object)
{
    return reinterpret_cast<quintptr>(&Object);
}
} // namespace

bool TBaseObjectAccessor::HasCommandByName(const QString& Name) const
{
    return std::ranges::any_of(FCommands.Items(),
                               [&](const TSvkCommand& Command) { return Command.Matches(Name); });
}

std::vector<TVarRec> TBaseObjectAccessor::SaveAsParameters(TSvkObject& Object,
                                                           bool SaveSelfAsFirstParameter) const
{
    if (SaveSelfAsFirstParameter)
        return {&Object};
    return {};
}

QString TBaseObjectAccessor::ObjectToText(const TSvkObject& Object, TObjectDetailLevel Detail,
                                          int Depth) const
{
    const QString Text = Indent(Depth) + FormatText(u"Instance of %s", Object.Class().Name());
    // Shallow and full detail give the same text here; debug detail appends the object's address
    // in decimal.
    return Detail == odlDebug ? FormatText(u"%s @ %d", Text, IdentityOf(Object)) : Text;
}

QString TBaseObjectAccessor::GetCommandsCompatibleObjectName(const TSvkObject& Object) const
{
    // The address is padded to 16 hexadecimal digits: an object at 0x1A2B gets its class name
    // followed by 0000000000001A2B.
    return Object.Class().Name() + QString::number(IdentityOf(Object), 16).toUpper().rightJustified(16, u'0');
}

bool TObjectAccessorCoupling::ExecuteCommand(const QString& CommandName, TCommandParameters Parameters,
                                             TCommandOutput& Output, bool PredictionOnly) const
{
    if (!Accessor)
        return false;
    // Clears what an earlier command left in Output. GetByName then replaces the error code, so an
    // unknown or ambiguous name is reported as such.
    Output.InitializeAsError();
    const TSvkCommand* Command = Accessor->Commands().GetByName(CommandName, Output.ErrorCode);
    return Command && (PredictionOnly ? Command->PredictExecuteMaySucceed(Object, Parameters, Output)
                                      : Command->Execute(Object, Parameters, Output));
}

const TBaseObjectAccessor& TObjectAccessors::RegisterAccessor(std::unique_ptr<TBaseObjectAccessor> Accessor)
{
    const QString Name = Accessor->GetTypeName();
    // When this throws, the rejected accessor is destroyed with the parameter that owns it.
    if (std::ranges::count(Accessors(), Name, &TBaseObjectAccessor::GetTypeName) > 0)
        throw EObjectModel(
            FormatText(u"An association object of type \"%s\" has already been registered", Name));
    return *Accessors().emplace_back(std::move(Accessor));
}

void TObjectAccessors::UnregisterAccessor(const TBaseObjectAccessor& Accessor)
{
    std::erase_if(Accessors(), [Address = &Accessor](const auto& Listed) { return Listed.get() == Address; });
}

const TBaseObjectAccessor* TObjectAccessors::GetAccessorFor(const TClassInfo& Class)
{
    // For a class two levels below one accessor's class and one below another's, the distances are
    // 2 and 1, so the second wins. The strict comparison keeps the earlier accessor on a tie,
    // which makes the order of registration matter.
    const TBaseObjectAccessor* Best = nullptr;
    for (const auto& Accessor : Accessors())
        if (const int Fitness = Accessor->Supports(Class);
            Fitness >= 0 && (!Best || Fitness < Best->Supports(Class)))
            Best = Accessor.get();
    return Best;
}

TObjectAccessorCoupling TObjectAccessors::GetAccessorCoupling(TSvkObject& Object)
{
    return {&Object, GetAccessorFor(Object.Class())};
}

void TObjectAccessors::SaveCommands(const QString& FileName)
{
    TSvkTextFile File(FileName);
    File.OpenWrite();
    int AccessorNr = 0;
    for (const auto& Accessor : Accessors()) {
        File.WriteLine(FormatText(u"%d. %s", ++AccessorNr, Accessor->GetTypeName()));
        // Command numbers start again at 1 for each accessor.
        int CommandNr = 0;
        for (const TSvkCommand& Command : Accessor->Commands().Items()) {
            File.WriteLine(FormatText(u"  %d. %s (%s)", ++CommandNr, Command.Name(), Command.ShortName()));
            for (const auto& Pattern : Command.SupportedPatterns)
                File.WriteLine(FormatText(u"    %s", Pattern->AsText()));
            File.WriteLine();
        }
        File.WriteLine();
    }
    File.Close();
}
