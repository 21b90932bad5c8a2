#pragma once

#include "core/objects/ClassInfo.h"

#include <optional>
#include <span>
#include <vector>

class TCommandParameter;

using TCommandParameterList = std::vector<std::shared_ptr<const TCommandParameter>>;
using TCommandParameters = std::span<const std::shared_ptr<const TCommandParameter>>;

// The descriptor of a class of parameters. Its TypeName is the word that pattern texts show.
class TCommandParameterClass : public TClassInfo
{
public:
    // Returns how many of the leading parameters make one of this class, or nullopt. Parameters is not empty.
    using TMatcher = std::optional<std::size_t> (*)(TCommandParameters Parameters);

    // Without a matcher, the class matches one parameter of itself or of a subclass.
    constexpr TCommandParameterClass(const char* Name, const TCommandParameterClass* Parent,
                                     const char* TypeName = nullptr, TMatcher Matcher = nullptr)
        : TClassInfo(Name, Parent, nullptr, TypeName), FMatcher(Matcher)
    {
    }

    // The number of leading parameters that the class consumes; nullopt if they don't match.
    std::optional<std::size_t> Matches(TCommandParameters Parameters) const;

private:
    TMatcher FMatcher;
};

using TCommandParameterClassList = std::vector<const TCommandParameterClass*>;

// The number of leading parameters that the classes consume, one after the other; nullopt if they don't
// match.
std::optional<std::size_t> MatchClasses(const TCommandParameterClassList& Classes,
                                        TCommandParameters Parameters);

// One argument of a command. A subclass has a descriptor of its own and returns it from Class.
class TCommandParameter
{
public:
    virtual ~TCommandParameter() = default;

    static constexpr TCommandParameterClass AnyClass{"TCommandParameter", nullptr, "Any"};
    virtual const TCommandParameterClass& Class() const = 0;

    // As command text.
    virtual QString AsText() const = 0;
    // The texts are equal, and either class inherits from the other.
    virtual bool SameAs(const TCommandParameter& Other) const;
};

// The texts of the parameters, without a separator.
QString ParametersAsText(TCommandParameters Parameters);
// Keeps the first of parameters that are the same.
void RemoveDuplicates(TCommandParameterList& Parameters);
