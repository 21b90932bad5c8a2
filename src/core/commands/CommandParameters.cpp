/*
 * Recognizes command arguments by class and compares them. MatchClasses walks the classes over the
 * parameters from left to right, and each class takes its share through Matches.
 */
#include "core/commands/CommandParameters.h"

#include <algorithm>

std::optional<std::size_t> TCommandParameterClass::Matches(TCommandParameters Parameters) const
{
    // Matchers rely on at least one parameter, so a class that finds nothing left fails here.
    if (Parameters.empty())
        return {};
    if (FMatcher)
        return FMatcher(Parameters);
    if (Parameters.front()->Class().InheritsFrom(*this))
        return 1;
    return {};
}

std::optional<std::size_t> MatchClasses(const TCommandParameterClassList& Classes,
                                        TCommandParameters Parameters)
{
    // With three parameters, a first class that takes 2 leaves subspan(2) to the next; if that
    // takes 1, the result is 3.
    std::size_t Position = 0;
    for (const TCommandParameterClass* Class : Classes) {
        const auto Consumed = Class->Matches(Parameters.subspan(Position));
        if (!Consumed)
            return {};
        Position += *Consumed;
        Q_ASSERT(Position <= Parameters.size());
    }
    // This may be less than the number of parameters; the caller has to check for leftovers.
    return Position;
}

bool TCommandParameter::SameAs(const TCommandParameter& Other) const
{
    return (Class().InheritsFrom(Other.Class()) || Other.Class().InheritsFrom(Class())) &&
           AsText() == Other.AsText();
}

QString ParametersAsText(TCommandParameters Parameters)
{
    QString Text;
    for (const auto& Parameter : Parameters)
        Text += Parameter->AsText();
    return Text.trimmed();
}

void RemoveDuplicates(TCommandParameterList& Parameters)
{
    TCommandParameterList Kept;
    for (const auto& Parameter : Parameters)
        if (std::ranges::none_of(Kept, [&](const auto& Earlier) { return Parameter->SameAs(*Earlier); }))
            Kept.push_back(Parameter);
    Parameters = std::move(Kept);
}
