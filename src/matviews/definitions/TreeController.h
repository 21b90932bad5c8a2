#pragma once

#include "materials/Material.h"
#include "matviews/definitions/TreeDefinition.h"

struct TTreeLayout;

// The pages of a material view: one for a structural set, five for a soil.
enum class TControllerFamily : std::uint8_t {
    NonSoil,
    SoilGeneral,
    SoilParameters,
    SoilFlowParameters,
    SoilInterfaces,
    SoilInitial
};

// The tree definition of one page for one material class or soil model.
class TMaterialTreeController
{
public:
    // Base is the controller whose definition this one extends, or null.
    TMaterialTreeController(const TTreeLayout& Layout, const TMaterialTreeController* Base);

    TControllerFamily Family() const;
    const TTreeDefinitionGroup& TreeDefinition() const { return FRoot; }
    // The page's caption, untranslated.
    const QString& RootCaption() const { return FRoot.Caption(); }
    // Steps from the set's class or soil model up to the one that this controller serves; -1 if unrelated.
    int Supports(const TSvkMaterial& Material) const;
    bool Extends(const TMaterialTreeController& Other) const;

    static QString ParameterName(TMatPropKind Kind) { return MatPropKindInfo(Kind).Description; }

private:
    void RegisterMaterialTreeDefinitions();

    const TTreeLayout& FLayout;
    const TMaterialTreeController* FBase;
    TTreeDefinitionGroup FRoot;
};

// All controllers. They are built on first use and never change.
namespace TMaterialTreeControllers {
// The family's controller that is nearest to the set, or null.
const TMaterialTreeController* GetAssociatedObjectFor(const TSvkMaterial& Material, TControllerFamily Family);
// Every controller that supports the set, except those that another one of them extends.
std::vector<const TMaterialTreeController*> GetAssociatedObjectListFor(const TSvkMaterial& Material);
} // namespace TMaterialTreeControllers
