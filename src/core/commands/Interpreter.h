#pragma once

#include "core/objects/Observable.h"
#include "core/properties/AccessStrategy.h"

// What a run or a prediction reports besides its success.
struct TInterpreterMessages
{
    int ErrorPos = 0; // in the command text
    QString ErrorMessage;
    QString AdditionalComments;
};

// The base of interpreters of command texts: it builds such texts, times each run, and notifies observers
// before and after it. A subclass parses and executes.
class TSvkInterpreter_Virtual : public TPropertyInterpreter
{
public:
    bool Interpret(const QString& Code, TInterpreterMessages& Messages);
    bool Interpret(const QString& Code) override;
    bool PredictExecuteMaySucceed(const QString& Code, TInterpreterMessages& Messages);
    bool PredictExecuteMaySucceed(const QString& Code) override;

    bool Interpreting() const { return FInterpreting; }
    qint64 LastRunMilliSeconds() const { return FLastRunMilliSeconds; }
    void AttachActivityObserver(TObserver& Observer) { FActivityObservable.AttachObserver(Observer); }
    void DetachActivityObserver(TObserver& Observer) { FActivityObservable.DetachObserver(Observer); }

    // _set Soil_1.Name "Clay". Throws EConvertError for an argument that has no text: no value, bytes or a
    // null object.
    QString MakeCommandText(const QString& CommandName, const std::vector<TVarRec>& Arguments) const;
    QString MakeCommandText(const QString& CommandName, TTarget Target, const TVarRec& Value) const override;

protected:
    virtual bool DoInterpret(const QString& Code, TInterpreterMessages& Messages) = 0;
    virtual bool DoPredictExecuteMaySucceed(const QString& Code, TInterpreterMessages& Messages) = 0;
    // Also called, without success, when DoInterpret throws.
    virtual void AfterInterpret(const QString& /*Code*/, bool /*Success*/, const TInterpreterMessages&) {}

    virtual QString GetParameterSeparator() const { return QStringLiteral(" "); }
    virtual QString VarRecToCommandText(const TVarRec& Value) const;
    virtual QString ObjectToCommandText(const TSvkObject* Object) const;

private:
    void SetInterpreting(bool Value);

    TObservable FActivityObservable;
    qint64 FLastRunMilliSeconds = 0;
    bool FInterpreting = false;
};
