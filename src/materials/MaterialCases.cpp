/*
 * Keeps captioned sets of partial factors, tied to a material class, soil model and drainage
 * setting, and carries them between a project's list and the numbered cases of a material. A new
 * set is filled from case 0 of a template material and is later found by caption and kind of
 * material. CopyToMaterial also leaves the set's unique ID in the material, and ProjectCaseOf
 * follows that text back to the set. Edits of a set open an undo snapshot before touching the data
 * and notify only once the data is complete.
 */
#include "materials/MaterialCases.h"

#include "materials/FactorTypes.h"
#include "materials/MaterialClient.h"
#include "materials/soil/SoilMaterial.h"

#include <algorithm>

namespace {
// Captions that differ only in case count as one, so "ULS" finds, deletes or merges with "uls".
bool IsSameCaption(const QString& A, const QString& B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}
} // namespace

// --- One case

void TLoadCase::SetCaption(const QString& Value)
{
    const TUndoSnapshot Snapshot(*this);
    FCaption = Value;
    NotifyChanged();
}

// A parameter without an entry has factor 1, so the map need not hold unfactored parameters.
double TLoadCase::GetFactor(TMatPropKind Parameter) const
{
    const auto Factor = FFactors.find(Parameter);
    return Factor == FFactors.end() ? 1 : Factor->second;
}

void TLoadCase::SetFactor(TMatPropKind Parameter, double Value)
{
    const TUndoSnapshot Snapshot(*this);
    FFactors[Parameter] = Value;
    // Parameters of one group share a factor, so setting one to 1.25 writes 1.25 to all members.
    // Without a material class there is no group to look up, and only the given parameter changes.
    if (FMaterialClass)
        for (const TFactorMember& Member : FactorGroupOf(*FMaterialClass, FSoilModel, Parameter))
            FFactors[Member.Kind] = Value;
    NotifyChanged();
}

// The undo snapshot is of the material, since this set does not change. Properties without an
// entry here are given 1, which replaces a factor left from an earlier set. The map has no
// indexer, so all instances of a repeated kind receive the same factor.
void TLoadCase::CopyToMaterial(TSvkMaterial& Material, int MaterialCase) const
{
    const TUndoSnapshot Snapshot(Material);
    if (auto* Soil = dynamic_cast<TMatSoil*>(&Material))
        Soil->SetDrainage(FDrainage);
    for (const TMatProperty& Property : Material.Properties())
        Material.SetLoadCaseFactor(Property.ParameterType(), MaterialCase,
                                   GetFactor(Property.ParameterType()), Property.Indexer());
    // ProjectCaseOf depends on this reference to find the set again.
    Material.SetLoadCaseRef(MaterialCase, UniqueID().AsText());
}

// Takes over drainage and factors but not the class or soil model, which the caller must set.
// Parameters that take no factor are skipped, and entries for kinds the material lacks stay as
// they were. Among instances of a repeated kind, the last one with a factor determines the entry.
void TLoadCase::CopyFromMaterial(const TSvkMaterial& Material, int MaterialCase)
{
    const TUndoSnapshot Snapshot(*this);
    if (const auto* Soil = dynamic_cast<const TMatSoil*>(&Material))
        FDrainage = Soil->Drainage();
    for (const TMatProperty& Property : Material.Properties())
        if (const auto Factor =
                Material.LoadCaseFactor(Property.ParameterType(), MaterialCase, Property.Indexer()))
            FFactors[Property.ParameterType()] = *Factor;
    NotifyChanged();
}

bool TLoadCase::IsFor(const TSvkMaterial& Material) const
{
    const auto* Soil = dynamic_cast<const TMatSoil*>(&Material);
    // The class must be identical; a derived class does not match. Drainage counts only for soils.
    return FMaterialClass == &Material.Class() && FSoilModel == Material.SoilModel() &&
           (!Soil || Soil->Drainage() == FDrainage);
}

bool TLoadCase::MatchesWith(const TSvkMaterial& Material, int MaterialCase) const
{
    // A parameter that takes no factor yields nullopt, and value_or then compares the set's factor
    // with itself, so it cannot prevent a match. Otherwise equality is exact: 1.25 against 1.3
    // fails.
    return IsFor(Material) && std::ranges::all_of(Material.Properties(), [&](const TMatProperty& Property) {
               const double Factor = GetFactor(Property.ParameterType());
               return Factor ==
                      Material.LoadCaseFactor(Property.ParameterType(), MaterialCase, Property.Indexer())
                          .value_or(Factor);
           });
}

void TLoadCase::DoAssign(const TSvkObject& Source)
{
    TSvkObservableObject::DoAssign(Source);
    const auto& Other = dynamic_cast<const TLoadCase&>(Source);
    FCaption = Other.FCaption;
    FMaterialClass = Other.FMaterialClass;
    FSoilModel = Other.FSoilModel;
    FDrainage = Other.FDrainage;
    FFactors = Other.FFactors;
    NotifyChanged();
}

// --- All cases of a project

TLoadCase& TDefaultLoadCases::AddCaseFor(const TSvkMaterial& NewMaterial, const QString& Caption)
{
    const TUndoSnapshot Snapshot(*this, ActionName(u"Add %s", Caption));
    std::shared_ptr<TLoadCase> Case = MakeObject<TLoadCase>(ObjectManager());
    Case->FCaption = Caption;
    // Class and soil model are set here because CopyFromMaterial leaves them alone.
    Case->FMaterialClass = &NewMaterial.Class();
    Case->FSoilModel = NewMaterial.SoilModel();
    Case->CopyFromMaterial(NewMaterial, 0);
    Add(Case);
    return *Case;
}

TLoadCase& TDefaultLoadCases::CreateLoadCase(const QString& Caption, const TClassInfo& MaterialClass)
{
    // The created material serves only as a template for the factors. A class that is not a
    // material makes the cast throw std::bad_cast.
    return AddCaseFor(dynamic_cast<const TSvkMaterial&>(*MaterialClass.Create()), Caption);
}

TLoadCase& TDefaultLoadCases::CreateLoadCase(const QString& Caption, int SoilModel, TDrainageSetting Drainage)
{
    const auto Soil = MakeObject<TMatSoil>();
    Soil->SetSoilModel(SoilModel);
    Soil->SetDrainage(Drainage);
    return AddCaseFor(*Soil, Caption);
}

// Only the type of Material is used, plus soil model and drainage for a soil. Its own factors are
// not copied; the set starts with those of a newly created material.
TLoadCase& TDefaultLoadCases::CreateLoadCase(const QString& Caption, const TSvkMaterial& Material)
{
    if (const auto* Soil = dynamic_cast<const TMatSoil*>(&Material))
        return CreateLoadCase(Caption, Soil->SoilModel(), Soil->Drainage());
    return CreateLoadCase(Caption, Material.Class());
}

QStringList TDefaultLoadCases::GetLoadCaseCaptions() const
{
    QStringList Captions = FCaptions;
    for (int Index = 0; Index < Count(); ++Index)
        Captions << Item(Index)->Caption();
    // std::unique removes only adjacent duplicates, so the sort must ignore case as IsSameCaption
    // does. "SLS", "ULS", "sls" ends as two captions.
    Captions.sort(Qt::CaseInsensitive);
    Captions.erase(std::unique(Captions.begin(), Captions.end(), IsSameCaption), Captions.end());
    return Captions;
}

void TDefaultLoadCases::AddNewCaption(const QString& Caption)
{
    const TUndoSnapshot Snapshot(*this);
    FCaptions << Caption;
    NotifyChanged();
}

// Removes the caption from the separate list only. GetLoadCaseCaptions still reports it while a
// set carries it.
void TDefaultLoadCases::DeleteCaption(const QString& Caption)
{
    const TUndoSnapshot Snapshot(*this);
    FCaptions.removeIf([&](const QString& Known) { return IsSameCaption(Known, Caption); });
    NotifyChanged();
}

QStringList TDefaultLoadCases::FilterLoadCases(const TClassInfo& MaterialClass, int SoilModel,
                                               TDrainageSetting Drainage) const
{
    QStringList Captions;
    for (int Index = 0; Index < Count(); ++Index)
        if (const TLoadCase& Case = *GetLoadCaseByIndex(Index); Case.MaterialClass() == &MaterialClass &&
                                                                Case.SoilModel() == SoilModel &&
                                                                Case.DrainageSetting() == Drainage)
            Captions << Case.Caption();
    return Captions;
}

// Returns the first match in list order, or nullptr if there is none.
template <typename F> TLoadCase* TDefaultLoadCases::FindCase(F Matches) const
{
    for (int Index = 0; Index < Count(); ++Index)
        if (TLoadCase* Case = GetLoadCaseByIndex(Index); Matches(*Case))
            return Case;
    return nullptr;
}

TLoadCase* TDefaultLoadCases::GetLoadCaseByMaterialClass(const QString& Caption,
                                                         const TClassInfo& MaterialClass) const
{
    return FindCase([&](const TLoadCase& Case) {
        return IsSameCaption(Case.Caption(), Caption) && Case.MaterialClass() == &MaterialClass;
    });
}

// Drainage is not compared; among sets that differ only in that, the first in the list is
// returned.
TLoadCase* TDefaultLoadCases::GetSoilLoadCase(const QString& Caption, int SoilModel) const
{
    return FindCase([&](const TLoadCase& Case) {
        return IsSameCaption(Case.Caption(), Caption) && Case.MaterialClass() == &TMatSoil::StaticClass() &&
               Case.SoilModel() == SoilModel;
    });
}

TLoadCase* TDefaultLoadCases::GetLoadCaseByMaterial(const QString& Caption,
                                                    const TSvkMaterial& Material) const
{
    return Material.Is<TMatSoil>() ? GetSoilLoadCase(Caption, Material.SoilModel())
                                   : GetLoadCaseByMaterialClass(Caption, Material.Class());
}

TLoadCase* TDefaultLoadCases::GetLoadCaseByUniqueID(const QString& Text) const
{
    return FindCase([&](const TLoadCase& Case) { return Case.UniqueID().AsText() == Text; });
}

// Writes into Material, which stays unchanged if no set is found. SetOriginalFactor also remembers
// the factors, so the user can return to them. Unlike CopyToMaterial, this sets neither drainage
// nor the case reference.
void TDefaultLoadCases::GetLoadCaseFactors(const QString& Caption, int MaterialCase,
                                           TSvkMaterial& Material) const
{
    if (const TLoadCase* Case = GetLoadCaseByMaterial(Caption, Material))
        for (const TMatProperty& Property : Material.Properties())
            Material.SetOriginalFactor(Property.ParameterType(), MaterialCase,
                                       Case->GetFactor(Property.ParameterType()), Property.Indexer());
}

// Source must be another list, because this one is emptied before the sets are read. The sets are
// duplicated into new objects under this list's object manager, not shared with Source.
void TDefaultLoadCases::Copy(const TDefaultLoadCases& Source)
{
    const TUndoSnapshot Snapshot(*this);
    const TUpdateBlock Block(*this);
    Clear();
    FCaptions = Source.FCaptions;
    for (int Index = 0; Index < Source.Count(); ++Index) {
        const std::shared_ptr<TLoadCase> Case = MakeObject<TLoadCase>(ObjectManager());
        Case->Assign(*Source.Item(Index));
        Add(Case);
    }
}

void TDefaultLoadCases::DoAssign(const TSvkObject& Source)
{
    TSvkObservableObjectList::DoAssign(Source);
    FCaptions = dynamic_cast<const TDefaultLoadCases&>(Source).FCaptions;
}

const TLoadCase* ProjectCaseOf(const TSvkMaterial& Material, int MaterialCase)
{
    const TProjectLoadCase* Project = GetMaterialClient().ProjectMaterialCases.GetLoadCase(MaterialCase);
    // The limit is tested before LoadCaseRef is called, whose at() would throw for case 10 or
    // higher.
    return Project && Project->MaterialCases && MaterialCase < TSvkMaterial::MaxMaterialCases
               ? Project->MaterialCases->GetLoadCaseByUniqueID(Material.LoadCaseRef(MaterialCase))
               : nullptr;
}
