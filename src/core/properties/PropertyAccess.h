#pragma once

#include "core/properties/VarRec.h"

#include <utility>
#include <vector>

class TAccessStrategyIP_Virtual;
class TObservable;
class TSvkIntrinsicProperty;

// Decides how a property is shown and edited, and what its TVarRec holds.
enum class TPropertyKind : std::uint8_t {
    Boolean,     // bool
    Integer,     // int
    Color,       // int, a TColor
    Double,      // double, in display units
    Text,        // QString
    LargeText,   // QString
    Enumeration, // int, the ordinal
    Object,      // TSvkObject*
    XYList,
    Table,
    Other
};

struct TPropertyChoice
{
    int Ordinal;
    QString Text; // untranslated
    bool Enabled;
};

// One property of one object as trees, editors and commands see it. Intrinsic properties and the properties
// of material sets are stored differently; both are reached through this interface. It owns nothing.
class TPropertyAccess
{
public:
    virtual ~TPropertyAccess() = default;

    // False once the property or its owner is gone. Nothing else may be called then.
    virtual bool Exists() const = 0;
    virtual TSvkObject* Owner() const = 0;
    // Notifies when the value or the state of the property may have changed. May be null.
    virtual TObservable* Observable() const = 0;

    virtual TPropertyKind Kind() const = 0;
    virtual QString Name() const = 0;
    // Markup, untranslated.
    virtual QString Caption() const = 0;
    // Markup; empty without a unit.
    virtual QString UnitSymbol() const { return {}; }

    virtual bool IsPublished() const = 0;
    virtual bool ReadOnly() const = 0;
    // False when the user has nothing to choose.
    virtual bool AlternativesArePossible() const = 0;
    // Null for the default strategy.
    virtual const TAccessStrategyIP_Virtual* AccessStrategyClass() const { return nullptr; }

    // False when the kind has no value record.
    [[nodiscard]] virtual bool SaveValue(TVarRec& Value) const = 0;
    // False, and nothing changed, when the record is of another kind. A refused value throws.
    [[nodiscard]] virtual bool LoadValue(const TVarRec& Value) = 0;
    // 0 when there is nothing to store.
    virtual int CompareValue(const TVarRec& Value) const = 0;
    // std::monostate when the kind has no value record.
    TVarRec Value() const;

    // The values of an enumeration, disabled ones included.
    virtual std::vector<TPropertyChoice> Choices() const { return {}; }
    // The untranslated text of an enumeration's current value.
    virtual QString ChoiceText() const { return {}; }
    // Minimum and maximum of a number; both 0 when it has none.
    virtual std::pair<double, double> Limits() const { return {}; }
};
