#pragma once

#include "core/properties/PropertyAccess.h"

class TSvkUserFeature;

// What assigning a value as a command needs of a command interpreter.
class TPropertyInterpreter
{
public:
    // The first argument of a command: a property, or the object that is renamed.
    using TTarget = std::variant<const TPropertyAccess*, const TSvkObject*>;

    virtual ~TPropertyInterpreter() = default;
    virtual QString MakeCommandText(const QString& CommandName, TTarget Target,
                                    const TVarRec& Value) const = 0;
    virtual bool PredictExecuteMaySucceed(const QString& Code) = 0;
    virtual bool Interpret(const QString& Code) = 0;
};

// Decides whether a property may be read and written, and how commands name it. Strategies have no state and
// live as long as the program.
class TAccessStrategyIP_Virtual
{
public:
    virtual ~TAccessStrategyIP_Virtual() = default;

    virtual bool GetIsValidForReading(const TPropertyAccess& Property) const = 0;
    virtual bool GetIsValidForWriting(const TPropertyAccess& Property) const = 0;
    virtual QString GetAsCommandParam(const TPropertyAccess& Property) const = 0;
    // The property stands for several values that differ.
    virtual bool HasVariousValues(const TPropertyAccess&, const TSvkObject* /*Phase*/ = nullptr) const
    {
        return false;
    }
    // Inheritance steps below this class; a subclass returns its base's plus one.
    virtual int Depth() const { return 0; }

    // False for null and for a read-only property; otherwise the property's own strategy decides.
    static bool AllowEdit(const TPropertyAccess* Property);
};

// Assigns values by "set" and "rename" commands, so that the interpreter can record and undo every edit.
class TASIP_Default : public TAccessStrategyIP_Virtual
{
public:
    // The property's own strategy if that is a TASIP_Default, else the plain one.
    static const TASIP_Default& Of(const TPropertyAccess& Property);

    bool GetIsValidForReading(const TPropertyAccess&) const override { return true; }
    bool GetIsValidForWriting(const TPropertyAccess& Property) const override { return !Property.ReadOnly(); }
    // "Owner.Property".
    QString GetAsCommandParam(const TPropertyAccess& Property) const override;
    int Depth() const override { return 1; }

    // 0 when the record holds the current value.
    virtual int CompareValue(const TPropertyAccess& Property, const TVarRec& Value) const;
    // Throws EObjectModel for a kind without a value record.
    virtual TVarRec GetValue(const TPropertyAccess& Property) const;
    // Untranslated; empty for tables.
    virtual QString GetValueText(const TPropertyAccess& Property) const;
    // A "set" that is predicted to fail is not executed.
    [[nodiscard]] virtual bool SetValue(TPropertyAccess& Property, const TVarRec& Value,
                                        TPropertyInterpreter& Interpreter) const;
};

// The strategy of properties without one of their own; TASIP_Default at first. A strategy of a lower Depth
// replaces it only with Force.
void RegisterDefaultAccessStrategyClass(const TAccessStrategyIP_Virtual& Strategy, bool Force = false);
const TAccessStrategyIP_Virtual& GetDefaultAccessStrategyClass();

class TSvkUserFeatureAccessStrategy_Virtual
{
public:
    virtual ~TSvkUserFeatureAccessStrategy_Virtual() = default;

    virtual bool IsDummy(const TSvkUserFeature&) const { return false; }
    virtual bool HasDeactivationAbility(const TSvkUserFeature&) const { return false; }
    virtual QString GetNameForCommand(const TSvkUserFeature& Feature) const = 0;
};
