#include "core/properties/AccessStrategy.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/SvkObject.h"
#include "core/text/SignificantDigits.h"

namespace {
const TASIP_Default PlainStrategy{};
const TAccessStrategyIP_Virtual* DefaultStrategy = &PlainStrategy;
} // namespace

bool TAccessStrategyIP_Virtual::AllowEdit(const TPropertyAccess* Property)
{
    if (!Property || Property->ReadOnly())
        return false;
    const TAccessStrategyIP_Virtual* Strategy = Property->AccessStrategyClass();
    return !Strategy || Strategy->GetIsValidForWriting(*Property);
}

const TASIP_Default& TASIP_Default::Of(const TPropertyAccess& Property)
{
    const auto* Own = dynamic_cast<const TASIP_Default*>(Property.AccessStrategyClass());
    return Own ? *Own : PlainStrategy;
}

QString TASIP_Default::GetAsCommandParam(const TPropertyAccess& Property) const
{
    return Property.Owner() ? Property.Owner()->Name() + u'.' + Property.Name() : Property.Name();
}

int TASIP_Default::CompareValue(const TPropertyAccess& Property, const TVarRec& Value) const
{
    return Property.CompareValue(Value);
}

TVarRec TASIP_Default::GetValue(const TPropertyAccess& Property) const
{
    TVarRec Result;
    if (!Property.SaveValue(Result))
        throw EObjectModel("TASIP_Default.DoGetValue called with wrong var type");
    return Result;
}

QString TASIP_Default::GetValueText(const TPropertyAccess& Property) const
{
    using enum TPropertyKind;
    const TVarRec Value = Property.Value();
    switch (Property.Kind()) {
    case Boolean:
        return std::get<bool>(Value) ? "True" : "False";
    case Text:
    case LargeText:
        return std::get<QString>(Value);
    case Enumeration:
        return Property.ChoiceText();
    case Integer:
    case Color:
        return QString::number(std::get<int>(Value));
    case Double:
        return FormatSignificant(4, std::get<double>(Value));
    case Object: {
        const TSvkObject* Target = std::get<TSvkObject*>(Value);
        return Target ? Target->Name() : "<not assigned>";
    }
    default:
        return {};
    }
}

bool TASIP_Default::SetValue(TPropertyAccess& Property, const TVarRec& Value,
                             TPropertyInterpreter& Interpreter) const
{
    const bool IsRename = Property.Name() == "Name";
    const QString Code = IsRename ? Interpreter.MakeCommandText("rename", Property.Owner(), Value)
                                  : Interpreter.MakeCommandText("set", &Property, Value);
    return (Interpreter.PredictExecuteMaySucceed(Code) || IsRename) && Interpreter.Interpret(Code);
}

void RegisterDefaultAccessStrategyClass(const TAccessStrategyIP_Virtual& Strategy, bool Force)
{
    if (Force || Strategy.Depth() >= DefaultStrategy->Depth())
        DefaultStrategy = &Strategy;
}

const TAccessStrategyIP_Virtual& GetDefaultAccessStrategyClass()
{
    return *DefaultStrategy;
}
