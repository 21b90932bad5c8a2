#include "core/properties/EnumerationProperty.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/ObjectManager.h"
#include "core/objects/ObjectNames.h"

#include <unordered_map>

QStringList TIPEnumeration::CreateEnumerationStrings() const
{
    return {};
}

const TIPEnumeration::TStrings& TIPEnumeration::Strings() const
{
    if (FStrings)
        return *FStrings;
    static std::unordered_map<const TClassInfo*, TStrings> Known;
    const auto Found = Known.find(&Class());
    if (Found != Known.end())
        return *(FStrings = &Found->second);

    TStrings Strings{CreateEnumerationStrings(), {}};
    if (Strings.Original.isEmpty())
        throw EObjectModel(FormatText(
            u"Class %s is implemented incorrectly (doesn't specify its enumerated strings)", Class().Name()));
    for (const QString& Text : Strings.Original) {
        const QString Compact = CompactObjectName(Text);
        if (Strings.Compact.contains(Compact))
            throw EObjectModel(FormatText(u"Enumeration class %s contains the string %s more than once",
                                          Class().Name(), Text));
        // A text that reads as a number would be taken for an ordinal.
        bool IsNumber;
        Text.toInt(&IsNumber);
        if (IsNumber)
            throw EObjectModel(
                FormatText(u"Enumeration of type %s is not allowed to have string values that look as "
                           u"integer, but found value \"%s\" at position %d",
                           Class().Name(), Compact, Strings.Compact.size()));
        Strings.Compact.append(Compact);
    }
    return *(FStrings = &Known.emplace(&Class(), std::move(Strings)).first->second);
}

int TIPEnumeration::GetStrValueAsIndexIfValid(const QString& Text) const
{
    bool IsNumber;
    const int Ordinal = Text.toInt(&IsNumber);
    if (IsNumber)
        return Ordinal < EnumerationCount() ? Ordinal : -1;
    return int(Strings().Compact.indexOf(CompactObjectName(Text)));
}

int TIPEnumeration::GetEnabledStrValueAsIndex(const QString& Text) const
{
    const int Ordinal = GetStrValueAsIndexIfValid(Text);
    return Ordinal < 0 || IsDisabledIntValue(Ordinal) ? -1 : Ordinal;
}

void TIPEnumeration::SetIntValue(int Ordinal)
{
    SetInitialized();
    if (Ordinal < 0 || Ordinal >= EnumerationCount())
        throw EIntrinsicPropertyAssign(FormatText(u"Invalid value %d for %s, value from 0 to %d expected",
                                                  Ordinal, Name(), EnumerationCount() - 1));
    // Undo may bring a disabled value back, and readers without a manager may set one.
    const TSvkObjectManager* Manager = ObjectManager();
    if (Manager && !Manager->IsRevertingOrLocked() && IsDisabledIntValue(Ordinal))
        throw EIntrinsicPropertyAssign(
            FormatText(u"Invalid value %d for %s, value is disabled", Ordinal, Name()));
    if (Ordinal != FIntValue)
        ChangeValue([&] { return FormatText(u"%s(%d)", EnumerationStringOriginal(Ordinal), Ordinal); },
                    [&] { FIntValue = Ordinal; });
}

void TIPEnumeration::SetStrValue(const QString& Text)
{
    const int Ordinal = GetEnabledStrValueAsIndex(Text);
    if (Ordinal < 0)
        throw EIntrinsicPropertyAssign(FormatText(
            u"Invalid value: \"%s\". Allowed values are: %s or ordinal value.", Text, AllowedStringValues()));
    SetIntValue(Ordinal);
}

void TIPEnumeration::ChangeDisabled(std::set<int> Disabled)
{
    if (Disabled == FDisabled)
        return;
    const TUndoSnapshot Snapshot(*this);
    FDisabled = std::move(Disabled);
}

void TIPEnumeration::DisableIntValue(int Ordinal)
{
    std::set<int> Disabled = FDisabled;
    Disabled.insert(Ordinal);
    ChangeDisabled(std::move(Disabled));
}

void TIPEnumeration::EnableIntValue(int Ordinal)
{
    std::set<int> Disabled = FDisabled;
    Disabled.erase(Ordinal);
    ChangeDisabled(std::move(Disabled));
}

void TIPEnumeration::DisableAllValues()
{
    EnableValuesExclusively({});
}

void TIPEnumeration::EnableAllValues()
{
    ChangeDisabled({});
}

void TIPEnumeration::EnableValuesExclusively(std::initializer_list<int> Ordinals)
{
    std::set<int> Disabled;
    for (int Ordinal = 0; Ordinal < EnumerationCount(); ++Ordinal)
        if (std::ranges::find(Ordinals, Ordinal) == Ordinals.end())
            Disabled.insert(Ordinal);
    ChangeDisabled(std::move(Disabled));
}

void TIPEnumeration::DisableStrValue(const QString& Text)
{
    if (const int Ordinal = GetEnabledStrValueAsIndex(Text); Ordinal >= 0)
        DisableIntValue(Ordinal);
}

void TIPEnumeration::EnableStrValue(const QString& Text)
{
    if (const int Ordinal = GetStrValueAsIndexIfValid(Text); Ordinal >= 0)
        EnableIntValue(Ordinal);
}

void TIPEnumeration::EnableValuesExclusively(const QStringList& Texts)
{
    if (Texts.isEmpty())
        return;
    const TUndoSnapshot Snapshot(*this);
    DisableAllValues();
    for (const QString& Text : Texts)
        EnableStrValue(Text);
}

QString TIPEnumeration::AllowedStringValues() const
{
    QStringList Result;
    for (int Ordinal = 0; Ordinal < EnumerationCount(); ++Ordinal)
        if (!IsDisabledIntValue(Ordinal))
            Result.append(EnumerationStringCompact(Ordinal));
    return Result.join(", ");
}

bool TIPEnumeration::AlternativesArePossible() const
{
    int Enabled = 0;
    for (int Ordinal = 0; Ordinal < EnumerationCount(); ++Ordinal)
        Enabled += !IsDisabledIntValue(Ordinal);
    return Enabled > 1;
}

bool TIPEnumeration::HasSameValueAs(const TSvkIntrinsicProperty& Other) const
{
    const auto* Same = dynamic_cast<const TIPEnumeration*>(&Other);
    return Same && Same->FIntValue == FIntValue;
}

bool TIPEnumeration::SaveValue(TVarRec& Record) const
{
    Record = FIntValue;
    return true;
}

bool TIPEnumeration::LoadValue(const TVarRec& Record)
{
    if (const int* Ordinal = std::get_if<int>(&Record))
        SetIntValue(*Ordinal);
    else if (const QString* Text = std::get_if<QString>(&Record))
        SetStrValue(*Text);
    else
        return false;
    return true;
}

int TIPEnumeration::CompareValue(const TVarRec& Record) const
{
    if (const int* Ordinal = std::get_if<int>(&Record))
        return *Ordinal != FIntValue;
    if (const QString* Text = std::get_if<QString>(&Record))
        return GetEnabledStrValueAsIndex(*Text) != FIntValue;
    return 0;
}

void TIPEnumeration::AssignSettingsFrom(const TSvkIntrinsicProperty& Source)
{
    TSvkIntrinsicProperty::AssignSettingsFrom(Source);
    if (const auto* Enumeration = dynamic_cast<const TIPEnumeration*>(&Source))
        ChangeDisabled(Enumeration->FDisabled);
}

void TIPEnumeration::DoAssign(const TSvkObject& Source)
{
    // The source's value may be disabled here, or there.
    EnableAllValues();
    SetIntValue(dynamic_cast<const TIPEnumeration&>(Source).FIntValue);
    TSvkIntrinsicProperty::DoAssign(Source);
}

int TIPClassEnum::OrdinalOf(const TClassInfo& Class) const
{
    const auto Classes = GetEnumerationClasses();
    const auto Found = std::ranges::find(Classes, &Class);
    return Found == Classes.end() ? -1 : int(Found - Classes.begin());
}

QStringList TIPClassEnum::CreateEnumerationStrings() const
{
    QStringList Texts;
    for (const TClassInfo* Class : GetEnumerationClasses())
        Texts += ClassToString(*Class);
    return Texts;
}
