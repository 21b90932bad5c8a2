#pragma once

#include "core/properties/IntrinsicProperty.h"

#include <QStringList>

#include <initializer_list>
#include <set>

// One of a fixed set of values, each with a text. A class supplies the texts; values can be disabled per
// property.
class TIPEnumeration : public TSvkIntrinsicProperty
{
    SVK_CLASS(TIPEnumeration, TSvkIntrinsicProperty, "Enumeration")

public:
    // --- The values of the class, by ordinal
    int EnumerationCount() const { return int(Strings().Original.size()); }
    QString EnumerationStringOriginal(int Ordinal) const { return Strings().Original.at(Ordinal); }
    QString EnumerationStringCompact(int Ordinal) const { return Strings().Compact.at(Ordinal); }
    // The ordinal for a number or a value's text; case-insensitive, ignoring blanks, hyphens and brackets.
    // Negative if nothing matches.
    int GetStrValueAsIndexIfValid(const QString& Text) const;
    // The same, without disabled values.
    int GetEnabledStrValueAsIndex(const QString& Text) const;
    bool WouldAcceptStringValue(const QString& Text) const { return GetEnabledStrValueAsIndex(Text) >= 0; }

    // --- The value. The setters throw EIntrinsicPropertyAssign for a value that is out of range, unknown or
    // (while editing) disabled.
    int IntValue() const { return FIntValue; }
    void SetIntValue(int Ordinal);
    QString StrValueOriginal() const { return EnumerationStringOriginal(FIntValue); }
    QString StrValueCompact() const { return EnumerationStringCompact(FIntValue); }
    void SetStrValue(const QString& Text);

    // --- Disabled values
    virtual bool IsDisabledIntValue(int Ordinal) const { return FDisabled.contains(Ordinal); }
    void DisableIntValue(int Ordinal);
    void EnableIntValue(int Ordinal);
    void DisableAllValues();
    void EnableAllValues();
    void EnableValuesExclusively(std::initializer_list<int> Ordinals);
    // The same by text; an unknown text is ignored.
    void DisableStrValue(const QString& Text);
    void EnableStrValue(const QString& Text);
    void EnableValuesExclusively(const QStringList& Texts);
    QString AllowedStringValues() const;

    bool AlternativesArePossible() const override;
    bool HasSameValueAs(const TSvkIntrinsicProperty& Other) const override;
    bool SaveValue(TVarRec& Value) const override;
    bool LoadValue(const TVarRec& Value) override;
    int CompareValue(const TVarRec& Value) const override;

protected:
    // The value texts in the order of their ordinals. Called once per class.
    virtual QStringList CreateEnumerationStrings() const;
    void AssignSettingsFrom(const TSvkIntrinsicProperty& Source) override;
    void DoAssign(const TSvkObject& Source) override;

private:
    struct TStrings
    {
        QStringList Original;
        QStringList Compact;
    };
    const TStrings& Strings() const;
    void ChangeDisabled(std::set<int> Disabled);

    int FIntValue = 0;
    std::set<int> FDisabled;
    mutable const TStrings* FStrings = nullptr; // shared per class; looked up on first use
};

// An enumeration whose values stand for classes.
class TIPClassEnum : public TIPEnumeration
{
    SVK_CLASS(TIPClassEnum, TIPEnumeration, "ClassEnumeration")

public:
    const TClassInfo& ClassValue() const { return *GetEnumerationClasses().at(std::size_t(IntValue())); }
    void SetClassValue(const TClassInfo& Class) { SetIntValue(OrdinalOf(Class)); }
    // Returns -1 if the class is not among the values.
    int OrdinalOf(const TClassInfo& Class) const;

protected:
    // In the order of their ordinals.
    virtual std::vector<const TClassInfo*> GetEnumerationClasses() const { return {}; }
    virtual QString ClassToString(const TClassInfo& Class) const { return Class.TypeName(); }
    QStringList CreateEnumerationStrings() const override;
};
