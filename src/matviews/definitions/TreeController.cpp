/*
 * Builds a definition tree from each layout and finds the trees that fit a material set.
 * Construction applies the base's rows, then the layout's own, then the header and the set's
 * number. Lookups go by Supports, where a smaller distance is a closer match and a negative one
 * rules the controller out. The controllers point at each other and at the static layouts, so
 * their addresses must not change.
 */
#include "matviews/definitions/TreeController.h"

#include "materials/soil/SoilStrategies.h"
#include "matviews/definitions/TreeLayout.h"

#include <deque>

namespace {
void AddRows(TTreeDefinitionGroup& Parent, const TLayoutRows& Rows)
{
    for (const TLayoutRow& Row : Rows)
        if (Row.IsGroup) {
            // Reusing a group of the same caption lets a layout add to its base's group instead of
            // creating a second one.
            TTreeDefinitionGroup* Known = Parent.GetGroup(Row.Name);
            AddRows(Known ? *Known : Parent.AddGroup(Row.Name, Row.IsAdvanced), Row.Rows);
        } else if (Row.Reference.isEmpty())
            Parent.AddIntrinsicProperty(Row.Name, Row.Identification);
        else {
            // The call stays outside Q_ASSERT, which does nothing in release builds; inside it,
            // the row would not be added there.
            [[maybe_unused]] const bool Found =
                Parent.AddIntrinsicProperty(Row.Name, Row.Reference, Row.Identification);
            Q_ASSERT(Found);
        }
}

const std::deque<TMaterialTreeController>& Controllers()
{
    static const auto All = [] {
        // A deque leaves its elements in place as it grows at the end. FBase and the parent
        // pointers into FRoot depend on that.
        std::deque<TMaterialTreeController> Result;
        const std::vector<TTreeLayout>& Soils = SoilLayouts();
        for (const TTreeLayout& Layout : Soils) {
            const auto Base = std::ranges::find_if(Soils, [&](const TTreeLayout& Other) {
                return Other.Family == Layout.Family && Other.SoilModel == Layout.BaseModel;
            });
            // Result holds one controller per earlier soil layout, so its indexes match those of
            // Soils. A base that is missing or comes later makes at() throw.
            Result.emplace_back(Layout, Layout.BaseModel == smvNone
                                            ? nullptr
                                            : &Result.at(std::size_t(Base - Soils.begin())));
        }
        for (const TTreeLayout& Layout : StructureLayouts())
            Result.emplace_back(Layout, nullptr);
        return Result;
    }();
    return All;
}
} // namespace

TMaterialTreeController::TMaterialTreeController(const TTreeLayout& Layout,
                                                 const TMaterialTreeController* Base)
    : FLayout(Layout), FBase(Base), FRoot(FamilyCaption(Layout.Family))
{
    if (Base)
        AddRows(FRoot, Base->FLayout.Rows);
    // Own rows come second because they may refer to base rows. A base's own base is not applied,
    // so layouts extend one level deep.
    AddRows(FRoot, Layout.Rows);
    RegisterMaterialTreeDefinitions();
}

// Every page starts with the set's number, and the further pages of a soil repeat who the set is.
void TMaterialTreeController::RegisterMaterialTreeDefinitions()
{
    if (Family() != TControllerFamily::NonSoil && Family() != TControllerFamily::SoilGeneral) {
        TTreeDefinitionGroup& Header = FRoot.InsertGroup("Material set");
        Header.IsHeader = true;
        AddRows(Header, {ppMaterialName, ppSoilModel, ppDrainage, ppColor});
    }
    // GetItem gives const access only, so the first group is fetched again by its caption.
    FRoot.GetGroup(FRoot.GetItem(0).AsGroup()->Caption())->InsertIntrinsicProperty(0, "MaterialNumber");
}

TControllerFamily TMaterialTreeController::Family() const
{
    return FLayout.Family;
}

int TMaterialTreeController::Supports(const TSvkMaterial& Material) const
{
    const int Distance = Material.Class().DistanceTo(*FLayout.MaterialClass);
    const auto* Soil = dynamic_cast<const TMatSoil*>(&Material);
    // For a soil the class distance is just a test; the position in Models replaces it as the
    // result.
    if (Distance < 0 || !Soil)
        return Distance;
    // The set's model, the model that this extends, then any soil.
    std::vector<TSoilModelValue> Models{smvNone};
    if (const TMatSoilStrategy* Strategy = Soil->Strategy())
        Models = {Strategy->Traits().SoilModel, Strategy->Traits().BaseModel, smvNone};
    // For a model based on smvSoftSoil, layouts for the model itself, smvSoftSoil and smvNone
    // score 0, 1 and 2.
    const auto Found = std::ranges::find(Models, FLayout.SoilModel);
    return Found == Models.end() ? -1 : int(Found - Models.begin());
}

bool TMaterialTreeController::Extends(const TMaterialTreeController& Other) const
{
    return FBase == &Other;
}

namespace TMaterialTreeControllers {
const TMaterialTreeController* GetAssociatedObjectFor(const TSvkMaterial& Material, TControllerFamily Family)
{
    const TMaterialTreeController* Best = nullptr;
    // On equal distances the earlier controller is kept.
    for (const TMaterialTreeController& Controller : Controllers())
        if (const int Distance = Controller.Supports(Material);
            Controller.Family() == Family && Distance >= 0 && (!Best || Distance < Best->Supports(Material)))
            Best = &Controller;
    return Best;
}

std::vector<const TMaterialTreeController*> GetAssociatedObjectListFor(const TSvkMaterial& Material)
{
    std::vector<const TMaterialTreeController*> Result;
    for (const TMaterialTreeController& Controller : Controllers())
        if (Controller.Supports(Material) >= 0) {
            // A base precedes its extensions in Controllers, so it is already in Result when one
            // of them arrives.
            std::erase_if(Result,
                          [&](const TMaterialTreeController* Other) { return Controller.Extends(*Other); });
            Result.push_back(&Controller);
        }
    return Result;
}
} // namespace TMaterialTreeControllers
