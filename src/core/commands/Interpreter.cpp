/*
 * Runs command texts through a subclass and builds such texts from values. Interpret raises the
 * interpreting flag, calls DoInterpret, stores the elapsed time, calls AfterInterpret and lowers
 * the flag, notifying the activity observers at both changes. In the other direction,
 * MakeCommandText joins a command name with arguments that VarRecToCommandText and
 * ObjectToCommandText turn into text. Predictions go straight to the subclass, without timing or
 * notification.
 */
#include "core/commands/Interpreter.h"

#include "core/objects/ObjectNames.h"
#include "core/properties/IntrinsicProperty.h"
#include "core/properties/IntrinsicPropertyAccess.h"
#include "core/text/NumberText.h"

#include <QElapsedTimer>

#include <cmath>

namespace {
// A whole number beyond 32 bits gets an exponent, so that it is not read as an integer.
QString FloatToCommandText(double Value)
{
    const QString Text = FloatToStrDot(Value);
    int Integer = 0;
    // 3000000000 is whole but does not fit an int, so it is written with an exponent; 2.5 is not
    // whole and keeps its plain text.
    const bool IsWhole = std::abs(Value - std::trunc(Value)) < 1e-12;
    return IsWhole && !TryStrToInt(Text, Integer) ? FloatToStrFDot(Value, ffExponent, 18, 3) : Text;
}

QString PropertyToCommandText(const TPropertyAccess& Property)
{
    // A property without a strategy of its own is written by the default one.
    const TAccessStrategyIP_Virtual* Own = Property.AccessStrategyClass();
    return (Own ? *Own : GetDefaultAccessStrategyClass()).GetAsCommandParam(Property);
}
} // namespace

bool TSvkInterpreter_Virtual::Interpret(const QString& Code, TInterpreterMessages& Messages)
{
    Messages = {};
    FLastRunMilliSeconds = 0;
    QElapsedTimer Timer;
    Timer.start();

    bool Success = false;
    std::exception_ptr Failure;
    // Every step runs even if an earlier one threw; the first exception is passed on.
    const auto Try = [&](const auto& Step) {
        try {
            Step();
        } catch (...) {
            if (!Failure)
                Failure = std::current_exception();
        }
    };
    // The flag and the run share one step, so an observer that throws at the start keeps
    // DoInterpret from running, and Success stays false.
    Try([&] {
        SetInterpreting(true);
        Success = DoInterpret(Code, Messages);
    });
    // Taken before AfterInterpret, so that an override can read the time of this run and its own
    // work is not counted.
    FLastRunMilliSeconds = Timer.elapsed();
    Try([&] { AfterInterpret(Code, Success, Messages); });
    Try([&] { SetInterpreting(false); });
    // Rethrown last, after the step that lowers the flag, so that a failed run does not leave the
    // interpreter marked as running.
    if (Failure)
        std::rethrow_exception(Failure);
    return Success;
}

bool TSvkInterpreter_Virtual::Interpret(const QString& Code)
{
    TInterpreterMessages Messages;
    return Interpret(Code, Messages);
}

bool TSvkInterpreter_Virtual::PredictExecuteMaySucceed(const QString& Code, TInterpreterMessages& Messages)
{
    Messages = {};
    return DoPredictExecuteMaySucceed(Code, Messages);
}

bool TSvkInterpreter_Virtual::PredictExecuteMaySucceed(const QString& Code)
{
    TInterpreterMessages Messages;
    return PredictExecuteMaySucceed(Code, Messages);
}

void TSvkInterpreter_Virtual::SetInterpreting(bool Value)
{
    // Set before the notification, because observers may ask Interpreting, and so that one that
    // throws cannot keep the old value in place.
    FInterpreting = Value;
    FActivityObservable.NotifyObservers();
}

QString TSvkInterpreter_Virtual::MakeCommandText(const QString& CommandName,
                                                 const std::vector<TVarRec>& Arguments) const
{
    // Both "set" and "_set" give "_set".
    QString Text = CommandName.startsWith(u'_') ? CommandName : u'_' + CommandName;
    for (const TVarRec& Argument : Arguments)
        Text += GetParameterSeparator() + VarRecToCommandText(Argument);
    return Text;
}

QString TSvkInterpreter_Virtual::MakeCommandText(const QString& CommandName, TTarget Target,
                                                 const TVarRec& Value) const
{
    // The target is either a property or an object. A property pointer must not be null, as it is
    // dereferenced at once.
    const auto* const* Property = std::get_if<const TPropertyAccess*>(&Target);
    const QStringList Parts = {MakeCommandText(CommandName, {}),
                               Property ? PropertyToCommandText(**Property)
                                        : ObjectToCommandText(std::get<const TSvkObject*>(Target)),
                               VarRecToCommandText(Value)};
    return Parts.join(GetParameterSeparator());
}

QString TSvkInterpreter_Virtual::VarRecToCommandText(const TVarRec& Value) const
{
    if (const auto* Flag = std::get_if<bool>(&Value))
        return *Flag ? "True" : "False";
    if (const auto* Integer = std::get_if<int>(&Value))
        return QString::number(*Integer);
    if (const auto* Number = std::get_if<double>(&Value))
        return FloatToCommandText(*Number);
    if (const auto* Text = std::get_if<QString>(&Value))
        return QuoteText(*Text);
    if (const auto* Object = std::get_if<TSvkObject*>(&Value))
        return ObjectToCommandText(*Object);
    // The number in the message is the position of the held type within the variant.
    throw EConvertError(FormatText(u"MakeCommandText: unknown VType encountered (%d)!", Value.index()));
}

QString TSvkInterpreter_Virtual::ObjectToCommandText(const TSvkObject* Object) const
{
    if (!Object)
        throw EConvertError(FormatText(u"Cannot handle objects of class %s", "nil"));
    // The access object can also write; here it only reads.
    if (const auto* Property = dynamic_cast<const TSvkIntrinsicProperty*>(Object))
        return PropertyToCommandText(TIntrinsicPropertyAccess(const_cast<TSvkIntrinsicProperty&>(*Property)));
    return Object->Name();
}
