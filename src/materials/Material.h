#pragma once

#include "core/objects/Observable.h"
#include "core/objects/SvkObject.h"
#include "materials/MaterialProperty.h"

#include <QColor>

#include <array>
#include <functional>
#include <span>

// A warning can be accepted, an error can't.
enum TValidateEventType : std::uint8_t { veWarning, veError };

// A material data set of the project: a soil, a plate, an anchor ... It has one property per row of the
// material windows; derived values are recomputed at every change.
//
// Values are stored in standard units (N, s, m, kg and their products), an angle as its sine and a void ratio
// as porosity. GetParameterValue returns display units, ValueIn any other units.
class TSvkMaterial : public TSvkObject, public TObservable
{
    SVK_CLASS(TSvkMaterial, TSvkObject, "Material")

public:
    static constexpr int BaseValue = -1; // in place of a material case
    static constexpr int MaxMaterialCases = 10;

    explicit TSvkMaterial(TSvkObjectManager* Manager = nullptr);
    ~TSvkMaterial() override;
    void AfterConstruction() override;

    // --- Identity
    QString Caption() const override { return Identification(); }
    QString Identification() const;
    void SetIdentification(const QString& Value);
    // "Sand [Soil_1]"
    QString IdentificationAndName() const;
    QColor Color() const;
    void SetColor(const QColor& Value);
    // In the files' form: red, green and blue from the lowest byte up.
    void SetColorValue(int Value) { SetValue(ppColor, Value & 0xFFFFFF); }
    QString Comments() const;
    void SetComments(const QString& Value);
    // Its position among the sets of its kind, as shown in the windows.
    int Number() const;
    void SetNumber(int Value);
    // The number that the list gave it; project files refer to it.
    int MatIndex() const { return FMatIndex; }
    void SetMatIndex(int Value) { FMatIndex = Value; }
    // Property trees offer no editors for a read-only set.
    bool ReadOnly() const { return FReadOnly; }
    void SetReadOnly(bool Value) { FReadOnly = Value; }
    // "Plate", and "Plates" for all of them; untranslated.
    virtual QString MaterialTypeName() const = 0;
    virtual QString MaterialGroupName() const = 0;
    // What ppSoilModel holds (TSoilModelValue); 0 for all but soils.
    int SoilModel() const { return Choice(ppSoilModel); }

    std::unique_ptr<TSvkMaterial> CreateCopy(TSvkObjectManager* Manager = nullptr) const;

    // --- Values; 0 if the material has no such property. Indexer selects among repeated kinds (jointed
    // rock's planes, user parameters), from 1; the default is the first.
    double Value(TMatPropKind Kind, int Indexer = -1) const;
    double GetParameterValue(TMatPropKind Kind, int Indexer = -1) const;
    double ValueIn(const TUnitConverter& Units, TMatPropKind Kind, int Indexer = -1) const;
    int Choice(TMatPropKind Kind) const { return int(Value(Kind)); }
    bool IsOn(TMatPropKind Kind) const { return Value(Kind) != 0; }
    QString Text(TMatPropKind Kind) const;

    // --- Properties in declaration order. A change of soil model invalidates references to them.
    std::span<const TMatProperty> Properties() const { return FProperties; }
    const TMatProperty* GetParameter(TMatPropKind Kind, int Indexer = -1) const;
    // By the name used in property trees ("cref", "cref2", "MaterialNumber"); case-insensitive.
    virtual const TMatProperty* GetIntrinsicPropertyByName(const QString& Name) const;

    // Whether a value of a choice does not apply to this set. It is not offered, and is rejected while undo
    // is recorded; files may still contain it.
    virtual bool IsDisabledChoice(TMatPropKind Kind, int Value) const;

    const TUnitConverter& PresentationUnitConverter() const;
    void SetPresentationUnitConverter(const TUnitConverter* Value) { FPresentationUnitConverter = Value; }

    // --- Changing. Dependent values are updated at once; observers are then notified with the kind that
    // changed, or ppInitialize if anything may have. With an object manager each change is an undo step.
    void SetValue(TMatPropKind Kind, double Value, int Indexer = -1);
    void SetParameterValue(TMatPropKind Kind, double PresentationValue, int Indexer = -1);
    // Texts are trimmed, and tabs and line breaks become blanks; the same holds for comments.
    void SetText(TMatPropKind Kind, const QString& Value);
    void SetTable(TMatPropKind Kind, TMatTable Value);
    // Computes the derived values, and which properties are shown and editable. ppInitialize does all of it.
    void UpdateParameters(TMatPropKind Trigger);
    // Runs SetValues with updates suspended, then computes the derived values once.
    void Read(const std::function<void()>& SetValues);

    // --- Values in the form of material files and the kernel
    // Element k goes to the parameter whose IndexInArray is k. A value of a material case sets the
    // parameter's factor for that case, if it takes one.
    void LoadFromArrayOfDoubles(std::span<const double> Values, const TUnitConverter& Units,
                                int MaterialCase = BaseValue);
    std::vector<double> SaveToArrayOfDoubles(int Count, const TUnitConverter& Units) const;
    // The factored values of a material case. A soil model may adjust them for consistency, which can also
    // change the set.
    virtual std::vector<double> SaveToArrayOfDoubles(int Count, const TUnitConverter& Units,
                                                     int MaterialCase);
    // The same layout, with display values.
    void LoadFromArrayOfPresentationValues(std::span<const double> Values);
    std::vector<double> SaveToArrayOfPresentationValues(int Count) const;
    void SetValueInLoadCaseFromSaved(TMatPropKind Kind, double SavedValue, const TUnitConverter& Units,
                                     int MaterialCase = BaseValue, int Indexer = -1);

    // --- Material cases: partial factors on parameters, for each design approach of the project
    // (TProjectLoadCases)
    // The factored value in display units, or the base value if there is no factor.
    double GetLoadCaseParameterValue(TMatPropKind Kind, int MaterialCase, int Indexer = -1) const;
    // 1 until it is set; nullopt for a parameter that takes no factor.
    std::optional<double> LoadCaseFactor(TMatPropKind Kind, int MaterialCase, int Indexer = -1) const;
    void SetLoadCaseFactor(TMatPropKind Kind, int MaterialCase, double Factor, int Indexer = -1);
    // Sets the factor and remembers it, so that the user can return to it after the parameter changes.
    void SetOriginalFactor(TMatPropKind Kind, int MaterialCase, double Factor, int Indexer = -1);
    void SetLoadCaseValue(TMatPropKind Kind, int MaterialCase, double PresentationValue, int Indexer = -1);
    void ResetMaterialCase(int MaterialCase);
    // The GUID text of the project's material case behind a case of this material.
    QString LoadCaseRef(int MaterialCase) const { return FLoadCaseRefs.at(std::size_t(MaterialCase)); }
    void SetLoadCaseRef(int MaterialCase, const QString& Value);

    // --- Validation
    struct TValidateEvent
    {
        TValidateEventType Type;
        QString Text;
        TMatPropKind Parameter;
        int MaterialCase = BaseValue;
        int Indexer = -1;
    };
    // Receives a warning or error and returns whether to continue.
    using TValidateEventFunc = std::function<bool(const TValidateEvent&)>;
    class TValidation;
    // Checks the base values and then every active material case. Returns true if the set can be used.
    bool Validate(const TValidateEventFunc& OnEvent = {}) const;
    bool Validate(int MaterialCase, const TValidateEventFunc& OnEvent = {}) const;

protected:
    // A class adds its properties in its constructor and sets their initial values in
    // InitializeMaterialProps.
    void AddProperties(std::span<const TMatPropertyDeclaration> Declarations, bool OfSoilModel = false);
    // Also removes their factors in all material cases.
    void RemovePropertiesOfSoilModel();
    virtual void InitializeMaterialProps();
    virtual void DoUpdateParameters(TMatPropKind Trigger);
    virtual void DoValidate(TValidation& Validation) const;
    // Convert between the file's value and the stored one, where they differ.
    virtual double PreprocessLoadValue(TMatPropKind, double Value) const { return Value; }
    virtual double PreprocessSaveValue(TMatPropKind, double Value) const { return Value; }
    void DoAssign(const TSvkObject& Source) override;
    void AfterAssign() override;

    TMatProperty* Find(TMatPropKind Kind, int Indexer = -1);
    void SetVisible(TMatPropKind Kind, bool Value, int Indexer = -1);
    void SetEditable(TMatPropKind Kind, bool Value, int Indexer = -1);
    void SetVisible(std::initializer_list<TMatPropKind> Kinds, bool Value);
    void SetEditable(std::initializer_list<TMatPropKind> Kinds, bool Value);
    void SetCaption(TMatPropKind Kind, const QString& Value, int Indexer = -1);
    void Hide(std::initializer_list<TMatPropKind> Kinds) { SetVisible(Kinds, false); }
    // Also hides every instance of a repeated kind.
    void HideAll(std::span<const TMatPropKind> Kinds);
    void SetTextChoices(TMatPropKind Kind, const QStringList& Choices);
    // UnitText is shown when the converter has no such unit.
    void DescribeUserParameter(int Indexer, const QString& Caption, TUnit Units, const QString& UnitText);

    friend class TMatSoilStrategy;
    friend class TSuspendedUpdates;

private:
    void SetSaved(TMatProperty& Property, double SavedValue, const TUnitConverter& Units, int MaterialCase);
    TMatProperty::TLoadCaseFactor* FactorOf(TMatProperty& Property, int MaterialCase);
    void ApplyFactorTo(TMatProperty& Property, TMatProperty::TLoadCaseFactor& Factor);
    void SetFactoredValue(TMatProperty& Property, int MaterialCase, double StandardValue);
    void ShareFactor(TMatProperty& Property, int MaterialCase, double Value);
    void BaseValueChanged(TMatProperty& Property);
    QString SetActionName(const TMatProperty& Property, const QString& NewValue) const;
    QString SetActionName(const TMatProperty& Property, double NewValue) const;
    template <typename F> std::vector<double> ArrayOf(int Count, F ValueOf) const;

    std::vector<TMatProperty> FProperties;
    std::array<std::int16_t, MatPropKindCount> FFirstOfKind; // index into FProperties, -1 for none
    std::array<QString, MaxMaterialCases> FLoadCaseRefs;
    const TUnitConverter* FPresentationUnitConverter = nullptr;
    bool FReadOnly = false;
    int FMatIndex = -1;
    int FSuspendedUpdates = 1; // until the defaults are set
};

// Scope guard: while it exists, derived values are not recomputed.
class TSuspendedUpdates
{
public:
    explicit TSuspendedUpdates(TSvkMaterial& Material) : FMaterial(Material)
    {
        ++FMaterial.FSuspendedUpdates;
    }
    ~TSuspendedUpdates() { --FMaterial.FSuspendedUpdates; }
    TSuspendedUpdates(const TSuspendedUpdates&) = delete;
    TSuspendedUpdates& operator=(const TSuspendedUpdates&) = delete;

private:
    TSvkMaterial& FMaterial;
};
