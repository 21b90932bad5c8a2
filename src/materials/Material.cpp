/*
 * Implements what the materials have in common: a list of properties, their values per material
 * case, undo, conversion from and to saved arrays, validation and copying. A setter stores the
 * value, brings the case values up to date and calls UpdateParameters, which lets the derived
 * class recalculate in DoUpdateParameters and then tells the observers. FSuspendedUpdates holds
 * this chain back during construction, reading and recalculation. FFirstOfKind gives quick access
 * to FProperties and has to be kept in line with it. Values are stored in standard units and
 * converted at the borders.
 */
#include "materials/Material.h"

#include "core/Colours.h"
#include "core/properties/ScalarProperties.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "materials/FactorTypes.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialColors.h"
#include "materials/Validation.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr TMatPropertyDeclaration BaseProperties[] = {{ppMaterialName}, {ppColor}};
// The two properties that belong to no kind follow them.
constexpr std::size_t CommentsIndex = std::size(BaseProperties);
// With two base properties, the comments are at index 2 and the number at index 3. The constructor
// must append them in this order, before any derived class adds its own.
constexpr std::size_t NumberIndex = CommentsIndex + 1;
} // namespace

QString TranslatedLines(std::initializer_list<const char*> Lines)
{
    QStringList Result;
    // The lines are translated one by one, so each is a separate entry for the translation and can
    // be reused in other messages.
    for (const char* Line : Lines)
        Result << TranslateText(QString::fromUtf8(Line));
    return Result.join(QLatin1Char('\n'));
}

TSvkMaterial::TSvkMaterial(TSvkObjectManager* Manager) : TSvkObject(Manager)
{
    // A negative entry means that no property has the kind. AddProperties tests for this, so the
    // array must be filled first.
    FFirstOfKind.fill(-1);
    AddProperties(BaseProperties);
    // These two bypass AddProperties and so get no entry in FFirstOfKind; they are reached by
    // position.
    FProperties.emplace_back("Comments", "Comments", mptLargeText);
    FProperties.emplace_back("MaterialNumber", "Identification number", mptInteger).FEditable = false;
}

TSvkMaterial::~TSvkMaterial()
{
    BeginDestruction();
}

void TSvkMaterial::AfterConstruction()
{
    TSvkObject::AfterConstruction();
    const TLock Lock(*this);
    // Virtual calls reach the derived class here, which they would not do from the base
    // constructor.
    InitializeMaterialProps();
    SetColor(NextMaterialColor(Class()));
    // Up to this point the setters ran without updates. The single update with ppInitialize then
    // derives the dependent values from a complete set of defaults, and the configurers get a
    // finished material.
    --FSuspendedUpdates;
    UpdateParameters(ppInitialize);
    for (const TMaterialIPConfigurer& Configure : GetMaterialClient().Configurers)
        Configure(*this);
}

void TSvkMaterial::InitializeMaterialProps()
{
    SetIdentification(QStringLiteral("<NoName>"));
}

// --- Who it is

QString TSvkMaterial::Identification() const
{
    return Text(ppMaterialName);
}

void TSvkMaterial::SetIdentification(const QString& Value)
{
    SetText(ppMaterialName, Value);
}

QString TSvkMaterial::IdentificationAndName() const
{
    return QStringLiteral("%1 [%2]").arg(Identification(), Name());
}

QColor TSvkMaterial::Color() const
{
    return ToQColor(TColor(quint32(TSvkMaterial::Value(ppColor))));
}

void TSvkMaterial::SetColor(const QColor& Value)
{
    SetValue(ppColor, ToTColor(Value));
}

QString TSvkMaterial::Comments() const
{
    return FProperties[CommentsIndex].FText;
}

void TSvkMaterial::SetComments(const QString& RawValue)
{
    const QString Value = TIPText::CleanText(RawValue);
    // Comments have no kind, so they cannot go through SetText. The snapshot is taken before the
    // change because it has to hold the old state.
    const TUndoSnapshot Snapshot(*this, SetActionName(FProperties[CommentsIndex], Value));
    FProperties[CommentsIndex].FText = Value;
    NotifyObservers(*this, ppNull);
}

int TSvkMaterial::Number() const
{
    return int(FProperties[NumberIndex].FValue);
}

void TSvkMaterial::SetNumber(int Value)
{
    FProperties[NumberIndex].FValue = Value;
    NotifyObservers(*this, ppNull);
}

// --- Properties

void TSvkMaterial::AddProperties(std::span<const TMatPropertyDeclaration> Declarations, bool OfSoilModel)
{
    for (const TMatPropertyDeclaration& Declaration : Declarations) {
        // What the soil has itself, a soil model only refers to; it may store it, though.
        if (TMatProperty* Known = OfSoilModel ? Find(Declaration.Kind, Declaration.Indexer) : nullptr;
            Known && Known->FIndexer == Declaration.Indexer) {
            // The soil's own property borrows its place in the array from the model. The flag lets
            // RemovePropertiesOfSoilModel take that place back.
            if (Known->FIndexInArray < 0 && Declaration.IndexInArray >= 0) {
                Known->FIndexInArray = std::int16_t(Declaration.IndexInArray);
                Known->FIndexOfSoilModel = true;
            }
            continue;
        }
        // Positions are kept instead of pointers because the vector may move its elements when it
        // grows. For the same reason a pointer from GetParameter must not be held across this
        // method.
        if (FFirstOfKind[Declaration.Kind] < 0)
            FFirstOfKind[Declaration.Kind] = std::int16_t(FProperties.size());
        FProperties.emplace_back(Declaration, OfSoilModel);
    }
}

void TSvkMaterial::RemovePropertiesOfSoilModel()
{
    const auto IsOfSoilModel = [](const TMatProperty& Property) { return Property.FOfSoilModel; };
    const bool HadModel = std::erase_if(FProperties, IsOfSoilModel) > 0;
    FFirstOfKind.fill(-1);
    // Erasing has shifted the positions, so the index is rebuilt. Going backwards makes the lowest
    // position win: for a kind at 4 and 7, 7 is written first and then replaced by 4.
    for (std::size_t Index = FProperties.size(); Index-- > 0;) {
        TMatProperty& Property = FProperties[Index];
        FFirstOfKind[Property.FKind] = std::int16_t(Index);
        // Which parameters take a factor depends on the soil model, so factors from the previous
        // model are dropped.
        Property.FFactors.clear();
        if (Property.FIndexOfSoilModel)
            Property.FIndexInArray = -1;
        // It may have hidden, locked or renamed what belongs to the soil.
        if (HadModel && Property.FKind != ppNull) {
            Property.FVisible = Property.FEditable = true;
            Property.FCaption = QString::fromUtf8(MatPropKindInfo(Property.FKind).UserDescription);
        }
    }
    // The loop has also entered the comments and the number under ppNull; this restores the state
    // that the constructor leaves.
    FFirstOfKind[ppNull] = -1; // of those that belong to no kind
}

const TMatProperty* TSvkMaterial::GetParameter(TMatPropKind Kind, int Indexer) const
{
    if (FFirstOfKind[Kind] < 0)
        return nullptr;
    const auto First = FProperties.begin() + FFirstOfKind[Kind];
    // A negative index asks for the first property of the kind, even if that one has an index
    // itself.
    if (Indexer < 0)
        return &*First;
    const auto Property = std::find_if(First, FProperties.end(), [=](const TMatProperty& Candidate) {
        return Candidate.FKind == Kind && Candidate.FIndexer == Indexer;
    });
    return Property == FProperties.end() ? nullptr : &*Property;
}

TMatProperty* TSvkMaterial::Find(TMatPropKind Kind, int Indexer)
{
    return const_cast<TMatProperty*>(GetParameter(Kind, Indexer));
}

const TMatProperty* TSvkMaterial::GetIntrinsicPropertyByName(const QString& Name) const
{
    for (const TMatProperty& Property : FProperties)
        if (Name.compare(Property.Description(), Qt::CaseInsensitive) == 0)
            return &Property;
    return nullptr;
}

double TSvkMaterial::Value(TMatPropKind Kind, int Indexer) const
{
    const TMatProperty* Property = GetParameter(Kind, Indexer);
    // A missing property reads as zero, so callers may ask for a kind that this material lacks.
    return Property ? Property->FValue : 0;
}

double TSvkMaterial::GetParameterValue(TMatPropKind Kind, int Indexer) const
{
    return ValueIn(PresentationUnitConverter(), Kind, Indexer);
}

double TSvkMaterial::ValueIn(const TUnitConverter& Units, TMatPropKind Kind, int Indexer) const
{
    const TMatProperty* Property = GetParameter(Kind, Indexer);
    return Property ? Property->PresentationValue(Units) : 0;
}

QString TSvkMaterial::Text(TMatPropKind Kind) const
{
    const TMatProperty* Property = GetParameter(Kind);
    return Property ? Property->FText : QString();
}

const TUnitConverter& TSvkMaterial::PresentationUnitConverter() const
{
    static const TUnitConverter StandardUnits;
    // Without a converter of its own, the material is presented in standard units.
    return FPresentationUnitConverter ? *FPresentationUnitConverter : StandardUnits;
}

// --- Changing

void TSvkMaterial::SetValue(TMatPropKind Kind, double Value, int Indexer)
{
    TMatProperty* Property = Find(Kind, Indexer);
    if (!Property)
        return;
    // Limits are applied before the comparison, so a value that is cut back to the present one
    // records no undo step and starts no update.
    Value = Property->WithinLimits(Value);
    if (Property->FValue == Value)
        return;
    if (Property->FType == mptChoice) {
        const int Count = Kind == ppSoilModel ? smvUserDefined + 1 : int(ChoiceTexts(Kind).size());
        // The negated range test also rejects a value that is not a number.
        if (!(Value >= 0 && Value < Count))
            throw EMaterial(FormatText(u"Invalid value %s for %s, value from 0 to %d expected",
                                       FloatToStrDot(Value), Property->Description(), Count - 1));
        // Disabled choices are refused only while undo is enabled; otherwise a disabled soil model
        // is accepted.
        if (RevertEnabled() && IsDisabledChoice(Kind, int(Value)))
            throw EMaterial(FormatText(u"Invalid value %d for %s, value is disabled", int(Value),
                                       Property->Description()));
    }
    // The order matters: the snapshot needs the old value, and the case values must follow the new
    // one before UpdateParameters informs the observers.
    const TUndoSnapshot Snapshot(*this, SetActionName(*Property, Value));
    Property->FValue = Value;
    BaseValueChanged(*Property);
    UpdateParameters(Kind);
}

void TSvkMaterial::SetParameterValue(TMatPropKind Kind, double PresentationValue, int Indexer)
{
    if (const TMatProperty* Property = GetParameter(Kind, Indexer))
        SetValue(Kind, Property->FromPresentation(PresentationUnitConverter(), PresentationValue), Indexer);
}

void TSvkMaterial::SetText(TMatPropKind Kind, const QString& RawValue)
{
    const QString Value = TIPText::CleanText(RawValue);
    TMatProperty* Property = Find(Kind);
    if (!Property || Property->FText == Value)
        return;
    const TUndoSnapshot Snapshot(*this, SetActionName(*Property, Value));
    Property->FText = Value;
    UpdateParameters(Kind);
}

void TSvkMaterial::SetTable(TMatPropKind Kind, TMatTable Value)
{
    if (TMatProperty* Property = Find(Kind)) {
        // Tables are not compared with the present one, so each call for a known kind takes a
        // snapshot and starts an update.
        const TUndoSnapshot Snapshot(*this);
        Property->FTable = std::move(Value);
        UpdateParameters(Kind);
    }
}

// The name of an undo step; empty if none is recorded.
QString TSvkMaterial::SetActionName(const TMatProperty& Property, const QString& NewValue) const
{
    return RevertEnabled() ? FormatText(u"Set %s.%s to \"%s\"", Name(), Property.Description(), NewValue)
                           : QString();
}

QString TSvkMaterial::SetActionName(const TMatProperty& Property, double NewValue) const
{
    if (!RevertEnabled())
        return {};
    const double Shown = Property.ToPresentation(PresentationUnitConverter(), NewValue);
    return SetActionName(Property,
                         Property.IsParameter() ? FormatMaterialValue(Shown) : FloatToStrDot(Shown));
}

bool TSvkMaterial::IsDisabledChoice(TMatPropKind Kind, int Value) const
{
    // A soil model that has no file code, shown by 0, counts as disabled.
    return Kind == ppSoilModel && SoilModelToFileCode(Value) == 0;
}

void TSvkMaterial::UpdateParameters(TMatPropKind Trigger)
{
    // This ends the recursion when DoUpdateParameters sets values itself, and it lets Read set
    // many values before one common update.
    if (FSuspendedUpdates > 0)
        return;
    {
        // The inner scope ends the suspension before the observers are told, so a value set by an
        // observer gets an update of its own.
        const TSuspendedUpdates Suspended(*this);
        DoUpdateParameters(Trigger);
    }
    NotifyObservers(*this, Trigger);
}

void TSvkMaterial::DoUpdateParameters(TMatPropKind)
{
    FProperties[CommentsIndex].FVisible = !GetMaterialClient().EditsTemplateFactors();
}

void TSvkMaterial::Read(const std::function<void()>& SetValues)
{
    {
        // Values can arrive in any order, and a recalculation halfway would work on a mixture of
        // old and new ones. The ppInitialize update afterwards sees the whole set.
        const TSuspendedUpdates Suspended(*this);
        SetValues();
    }
    UpdateParameters(ppInitialize);
}

void TSvkMaterial::SetVisible(TMatPropKind Kind, bool Value, int Indexer)
{
    if (TMatProperty* Property = Find(Kind, Indexer))
        Property->FVisible = Value;
}

void TSvkMaterial::SetEditable(TMatPropKind Kind, bool Value, int Indexer)
{
    if (TMatProperty* Property = Find(Kind, Indexer))
        Property->FEditable = Value;
}

void TSvkMaterial::SetVisible(std::initializer_list<TMatPropKind> Kinds, bool Value)
{
    for (const TMatPropKind Kind : Kinds)
        SetVisible(Kind, Value);
}

void TSvkMaterial::SetEditable(std::initializer_list<TMatPropKind> Kinds, bool Value)
{
    for (const TMatPropKind Kind : Kinds)
        SetEditable(Kind, Value);
}

void TSvkMaterial::SetCaption(TMatPropKind Kind, const QString& Value, int Indexer)
{
    if (TMatProperty* Property = Find(Kind, Indexer))
        Property->FCaption = Value;
}

void TSvkMaterial::HideAll(std::span<const TMatPropKind> Kinds)
{
    // Hides properties of the given kinds whatever their index, whereas SetVisible with a negative
    // index reaches just the first of a kind.
    for (TMatProperty& Property : FProperties)
        if (std::ranges::find(Kinds, Property.FKind) != Kinds.end())
            Property.FVisible = false;
}

void TSvkMaterial::SetTextChoices(TMatPropKind Kind, const QStringList& Choices)
{
    if (TMatProperty* Property = Find(Kind))
        Property->FTextChoices = Choices;
}

void TSvkMaterial::DescribeUserParameter(int Indexer, const QString& Caption, TUnit Units,
                                         const QString& UnitText)
{
    if (TMatProperty* Property = Find(ppUser, Indexer)) {
        Property->FCaption = Caption;
        Property->FUnits = Units;
        Property->FUnitText = UnitText;
    }
}

// --- Values as files have them

void TSvkMaterial::SetValueInLoadCaseFromSaved(TMatPropKind Kind, double SavedValue,
                                               const TUnitConverter& Units, int MaterialCase, int Indexer)
{
    if (TMatProperty* Property = Find(Kind, Indexer))
        SetSaved(*Property, SavedValue, Units, MaterialCase);
}

void TSvkMaterial::SetSaved(TMatProperty& Property, double SavedValue, const TUnitConverter& Units,
                            int MaterialCase)
{
    const double Value = PreprocessLoadValue(Property.FKind, Property.FromSaved(Units, SavedValue));
    // A case value is turned into a factor relative to the base value, so base values must be
    // loaded before those of the cases. A parameter that takes no factor is written to its base
    // value even when a case is given.
    if (MaterialCase >= 0 && FactorOf(Property, MaterialCase))
        SetFactoredValue(Property, MaterialCase, Value);
    else
        SetValue(Property.FKind, Value, Property.FIndexer);
}

void TSvkMaterial::LoadFromArrayOfDoubles(std::span<const double> Values, const TUnitConverter& Units,
                                          int MaterialCase)
{
    Read([&] {
        // Positions beyond the end of the array are skipped, so a shorter array leaves the
        // remaining properties unchanged.
        for (TMatProperty& Property : FProperties)
            if (Property.FIndexInArray >= 0 && std::size_t(Property.FIndexInArray) < Values.size())
                SetSaved(Property, Values[std::size_t(Property.FIndexInArray)], Units, MaterialCase);
    });
}

template <typename F> std::vector<double> TSvkMaterial::ArrayOf(int Count, F ValueOf) const
{
    // A negative count gives an empty array. Positions that no property claims stay zero.
    std::vector<double> Result(std::size_t(std::max(Count, 0)));
    for (const TMatProperty& Property : FProperties)
        if (Property.FIndexInArray >= 0 && Property.FIndexInArray < Count)
            Result[std::size_t(Property.FIndexInArray)] = ValueOf(Property);
    return Result;
}

std::vector<double> TSvkMaterial::SaveToArrayOfDoubles(int Count, const TUnitConverter& Units) const
{
    return ArrayOf(Count, [&](const TMatProperty& Property) {
        return Property.ToSaved(Units, PreprocessSaveValue(Property.FKind, Property.FValue));
    });
}

std::vector<double> TSvkMaterial::SaveToArrayOfDoubles(int Count, const TUnitConverter& Units,
                                                       int MaterialCase)
{
    return ArrayOf(Count, [&](const TMatProperty& Property) {
        // A property without a factor in this case is saved with its base value, so the array is
        // complete for any case.
        const auto* Factor = Property.FactorIn(MaterialCase);
        return Property.ToSaved(
            Units, PreprocessSaveValue(Property.FKind, Factor ? Factor->Value : Property.FValue));
    });
}

std::vector<double> TSvkMaterial::SaveToArrayOfPresentationValues(int Count) const
{
    return ArrayOf(Count, [this](const TMatProperty& Property) {
        return Property.PresentationValue(PresentationUnitConverter());
    });
}

void TSvkMaterial::LoadFromArrayOfPresentationValues(std::span<const double> Values)
{
    Read([&] {
        for (const TMatProperty& Property : FProperties)
            if (Property.FIndexInArray >= 0 && std::size_t(Property.FIndexInArray) < Values.size())
                SetParameterValue(Property.FKind, Values[std::size_t(Property.FIndexInArray)],
                                  Property.FIndexer);
    });
}

// --- Material cases

// The parameter's factor in a case, created on demand; null if the parameter takes no factor.
TMatProperty::TLoadCaseFactor* TSvkMaterial::FactorOf(TMatProperty& Property, int MaterialCase)
{
    if (MaterialCase < 0 || !LoadCaseFactorType(Class(), SoilModel(), Property.FKind, Property.FIndexer))
        return nullptr;
    // The list grows up to the requested case: asking for case 3 on an empty list makes four
    // entries, of which the first three stay empty. Growing may move the entries, so pointers to
    // other factors of this property become invalid.
    if (Property.FFactors.size() <= std::size_t(MaterialCase))
        Property.FFactors.resize(std::size_t(MaterialCase) + 1);
    auto& Factor = Property.FFactors[std::size_t(MaterialCase)];
    // A new factor is neutral: 1, with the base value as case value.
    if (!Factor)
        Factor = TMatProperty::TLoadCaseFactor{1, Property.FValue};
    return &*Factor;
}

// Factors apply to the value as it is shown, so to the angle and not to its sine.
void TSvkMaterial::ApplyFactorTo(TMatProperty& Property, TMatProperty::TLoadCaseFactor& Factor)
{
    // Type is used without a check, so callers must pass a property for which FactorOf has
    // returned a factor. The same holds for SetFactoredValue and ShareFactor.
    const auto Type = LoadCaseFactorType(Class(), SoilModel(), Property.FKind, Property.FIndexer);
    // The standard converter keeps the result independent of the units that the user has chosen.
    const TUnitConverter Standard;
    const double Base = Property.ToPresentation(Standard, Property.FValue);
    Factor.Value =
        Property.FromPresentation(Standard, ApplyFactor(Type->FactorOperator, Base, Factor.Factor));
}

void TSvkMaterial::SetFactoredValue(TMatProperty& Property, int MaterialCase, double StandardValue)
{
    const auto Type = LoadCaseFactorType(Class(), SoilModel(), Property.FKind, Property.FIndexer);
    const TUnitConverter Standard;
    // ShareFactor asks for the same case again, which then exists already. The list does not grow,
    // so this reference stays valid.
    auto& Factor = *FactorOf(Property, MaterialCase);
    // The factor follows from both values: for a divided parameter, a base of 100 and a case value
    // of 80 give 1.25, which then applies to the whole group.
    const double NewFactor =
        FactorBetween(Type->FactorOperator, Property.ToPresentation(Standard, Property.FValue),
                      Property.ToPresentation(Standard, StandardValue), Factor.Factor);
    if (NewFactor != Factor.Factor)
        ShareFactor(Property, MaterialCase, NewFactor);
    // Set last, because ShareFactor has recalculated this value from the factor. The given number
    // is kept without rounding, also when no factor could be derived because the base value is
    // zero.
    Factor.Value = StandardValue;
}

void TSvkMaterial::ShareFactor(TMatProperty& Property, int MaterialCase, double Value)
{
    const auto Type = LoadCaseFactorType(Class(), SoilModel(), Property.FKind, Property.FIndexer);
    // The property itself is one of the members, so its own case value is updated too. Members
    // that this material lacks are skipped.
    for (const TFactorMember& Member : Type->Members)
        if (TMatProperty* Sibling = Find(Member.Kind, Member.Indexer)) {
            auto& Factor = *FactorOf(*Sibling, MaterialCase);
            Factor.Factor = Value;
            ApplyFactorTo(*Sibling, Factor);
        }
}

void TSvkMaterial::BaseValueChanged(TMatProperty& Property)
{
    // True when an original factor is known, differs from the present one and the user agrees to
    // return to it. Without an original, value_or compares the factor with itself, so no question
    // is asked.
    const auto RestoresOriginal = [this](const TMatProperty::TLoadCaseFactor& Factor) {
        const auto& Confirm = GetMaterialClient().Confirm;
        // Only the value that the user changed asks, not those that follow from it.
        return Factor.OriginalFactor.value_or(Factor.Factor) != Factor.Factor && FSuspendedUpdates == 0 &&
               Confirm &&
               Confirm(TranslateFormat(QStringLiteral("Standard value has changed, use original factor %s "
                                                      "instead of %s?"),
                                       FormatMaterialValue(*Factor.OriginalFactor),
                                       FormatMaterialValue(Factor.Factor)),
                       TranslateText(QStringLiteral("Restore original factor")));
    };
    // Where the original factor is restored, the whole group follows. Otherwise the factor stays
    // and the case value moves with the base: with a factor of 1.25, a change from 10 to 12 takes
    // it from 8 to 9.6.
    for (std::size_t Case = 0; Case < Property.FFactors.size(); ++Case)
        if (auto& Factor = Property.FFactors[Case]; Factor && RestoresOriginal(*Factor))
            ShareFactor(Property, int(Case), *Factor->OriginalFactor);
        else if (Factor)
            ApplyFactorTo(Property, *Factor);
}

double TSvkMaterial::GetLoadCaseParameterValue(TMatPropKind Kind, int MaterialCase, int Indexer) const
{
    const TMatProperty* Property = GetParameter(Kind, Indexer);
    if (!Property)
        return 0;
    const auto* Factor = Property->FactorIn(MaterialCase);
    return Property->ToPresentation(PresentationUnitConverter(), Factor ? Factor->Value : Property->FValue);
}

std::optional<double> TSvkMaterial::LoadCaseFactor(TMatPropKind Kind, int MaterialCase, int Indexer) const
{
    const TMatProperty* Property = GetParameter(Kind, Indexer);
    if (!Property || MaterialCase < 0 ||
        !LoadCaseFactorType(Class(), SoilModel(), Property->FKind, Property->FIndexer))
        return std::nullopt;
    const auto* Factor = Property->FactorIn(MaterialCase);
    // Reading creates nothing: a parameter that may take a factor but has none yet reports 1.
    return Factor ? Factor->Factor : 1;
}

void TSvkMaterial::SetLoadCaseFactor(TMatPropKind Kind, int MaterialCase, double Factor, int Indexer)
{
    constexpr double MinFactor = 0.1, MaxFactor = 10;
    TMatProperty* Property = Find(Kind, Indexer);
    const TUndoSnapshot Snapshot(*this);
    // The factor is kept between 0.1 and 10, so a factor of 0 becomes 0.1 and ApplyFactor does not
    // divide by zero. The snapshot comes first because FactorOf may already add an entry.
    if (Property && FactorOf(*Property, MaterialCase))
        ShareFactor(*Property, MaterialCase, std::clamp(Factor, MinFactor, MaxFactor));
}

void TSvkMaterial::SetOriginalFactor(TMatPropKind Kind, int MaterialCase, double Factor, int Indexer)
{
    SetLoadCaseFactor(Kind, MaterialCase, Factor, Indexer);
    if (TMatProperty* Property = Find(Kind, Indexer))
        if (auto* Known = FactorOf(*Property, MaterialCase))
            Known->OriginalFactor = Known->Factor;
}

void TSvkMaterial::SetLoadCaseValue(TMatPropKind Kind, int MaterialCase, double PresentationValue,
                                    int Indexer)
{
    TMatProperty* Property = Find(Kind, Indexer);
    const TUndoSnapshot Snapshot(*this);
    if (Property && FactorOf(*Property, MaterialCase))
        SetFactoredValue(*Property, MaterialCase,
                         Property->FromPresentation(PresentationUnitConverter(), PresentationValue));
}

void TSvkMaterial::ResetMaterialCase(int MaterialCase)
{
    const TUndoSnapshot Snapshot(*this);
    for (TMatProperty& Property : FProperties)
        if (Property.FactorIn(MaterialCase))
            *FactorOf(Property, MaterialCase) = {1, Property.FValue};
    SetLoadCaseRef(MaterialCase, {});
}

void TSvkMaterial::SetLoadCaseRef(int MaterialCase, const QString& Value)
{
    const TUndoSnapshot Snapshot(*this);
    // A case number outside the range makes at() throw.
    FLoadCaseRefs.at(std::size_t(MaterialCase)) = Value;
}

// --- Validation

bool TSvkMaterial::Validate(int MaterialCase, const TValidateEventFunc& OnEvent) const
{
    TValidation Validation(*this, MaterialCase, OnEvent);
    DoValidate(Validation);
    return Validation.Result();
}

bool TSvkMaterial::Validate(const TValidateEventFunc& OnEvent) const
{
    // Base values come first, and the first failure ends the check, so later cases do not repeat
    // the same messages. Deleted cases are skipped but keep their number.
    bool Result = Validate(BaseValue, OnEvent);
    const TProjectLoadCases& Cases = GetMaterialClient().ProjectMaterialCases;
    for (int Case = 0; Case < Cases.Count() && Result; ++Case)
        if (!Cases.GetLoadCase(Case)->Deleted)
            Result = Validate(Case, OnEvent);
    return Result;
}

void TSvkMaterial::DoValidate(TValidation& Validation) const
{
    // A name that consists of spaces counts as empty.
    Validation.Error(Identification().trimmed().isEmpty(),
                     TranslateText(QStringLiteral("Please enter a model name.")), ppMaterialName);
}

// --- Copying

std::unique_ptr<TSvkMaterial> TSvkMaterial::CreateCopy(TSvkObjectManager* Manager) const
{
    // The copy is made through the class description, so it has the same derived class as this
    // object. That is what makes the static cast valid.
    std::unique_ptr<TSvkMaterial> Copy(static_cast<TSvkMaterial*>(Class().Create(Manager).release()));
    Copy->SetPresentationUnitConverter(FPresentationUnitConverter);
    if (FPresentationUnitConverter)
        GetMaterialClient().TempPresentationUnitConverter.CopyUnitsFrom(*FPresentationUnitConverter);
    Copy->Assign(*this);
    return Copy;
}

void TSvkMaterial::DoAssign(const TSvkObject& Source)
{
    TSvkObject::DoAssign(Source);
    // Throws std::bad_cast if the source is not a material.
    const auto& Other = dynamic_cast<const TSvkMaterial&>(Source);
    FMatIndex = Other.FMatIndex;
    FLoadCaseRefs = Other.FLoadCaseRefs;
    // Walks through the properties of the target, so two different classes exchange just the
    // parameters they have in common, and the rest of the target keeps its values.
    for (std::size_t Index = 0; Index < FProperties.size(); ++Index) {
        TMatProperty& Property = FProperties[Index];
        // Those that belong to no kind have the same place in every set.
        const TMatProperty* Same = Property.FKind == ppNull
                                       ? &Other.FProperties[Index]
                                       : Other.GetParameter(Property.FKind, Property.FIndexer);
        if (!Same || Same->FIndexer != Property.FIndexer)
            continue;
        Property.Assign(*Same);
        // Another class may group its factors differently or allow none, so they are not taken
        // over.
        if (&Class() != &Other.Class())
            Property.FFactors.clear();
    }
}

void TSvkMaterial::AfterAssign()
{
    // The copied values already agree with each other, so the observers are told without a new
    // calculation.
    NotifyObservers(*this, ppInitialize);
}
