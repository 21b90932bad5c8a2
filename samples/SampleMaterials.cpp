#include "samples/SampleMaterials.h"

#include "materials/MaterialClient.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"

namespace {
// Values in kN, m and day.
using TValues = std::initializer_list<std::pair<TMatPropKind, double>>;

void Set(TSvkMaterial& Material, const char* Name, TValues Values)
{
    Material.SetIdentification(QString::fromLatin1(Name));
    for (const auto& [Kind, Value] : Values)
        Material.SetParameterValue(Kind, Value);
}
} // namespace

void FillMaterials(const TSampleModel& Model, TSvkMaterialList& Materials)
{
    for (const TSampleSoil& Soil : Model.Soils()) {
        TMatSoil& Material = Materials.CreateMaterial<TMatSoil>();
        Material.SetSoilModel(smvMohrCoulomb);
        Material.SetDrainage(Soil.Permeability < 0.01 ? dsUndrainedA : dsDrained);
        Set(Material, Soil.Name,
            {{ppGammaUnsat, Soil.GammaUnsat},
             {ppGammaSat, Soil.GammaSat},
             {ppERef, Soil.YoungsModulus},
             {ppNu, Soil.Nu},
             {ppCRef, Soil.Cohesion},
             {ppPhi, Soil.Phi},
             {ppPermPrimaryHorizontal, Soil.Permeability},
             {ppPermSecondaryHorizontal, Soil.Permeability},
             {ppPermVertical, Soil.Permeability},
             {ppInterfaceStrength, sevManual},
             {ppRInter, 0.67}});
        Material.SetColor(QColor(QString::fromLatin1(Soil.Colour)));
    }

    if (Model.Is3D()) {
        Set(Materials.CreateMaterial<TMatPlate3D>(), "Sheet pile wall",
            {{ppIsIsotropic, 1}, {ppD, 0.4}, {ppW3d, 10}, {ppExx, 1.4e7}, {ppNuxx, 0.2}});
        Set(Materials.CreateMaterial<TMatPlate3D>(), "Concrete footing",
            {{ppIsIsotropic, 1}, {ppD, 0.8}, {ppW3d, 24}, {ppExx, 3e7}, {ppNuxx, 0.2}});
        Set(Materials.CreateMaterial<TMatGeoGrid>(), "Geogrid mattress", {{ppEA1, 2000}});
        Set(Materials.CreateMaterial<TMatAnchor3D>(), "Strand anchor", {{ppEA, 5e5}});
        Set(Materials.CreateMaterial<TMatSpring>(), "Strut", {{ppEAL, 2e5}});
        Set(Materials.CreateMaterial<TMatBeam>(), "Waler",
            {{ppE, 2.1e8}, {ppA, 0.02}, {ppIyy, 4e-4}, {ppIzz, 1.4e-4}, {ppW3d, 78}});
    } else {
        const bool IsSlope = Model.Kind == skSlope;
        Set(Materials.CreateMaterial<TMatPlate2D>(), IsSlope ? "Bored pile facing" : "Sheet pile wall",
            {{ppEAy, 5e6}, {ppEI, 7e4}, {ppNu, 0.2}, {ppW2d, 2}});
        Set(Materials.CreateMaterial<TMatPlate2D>(), "Concrete footing",
            {{ppEAy, 2.4e7}, {ppEI, 1.3e6}, {ppNu, 0.2}, {ppW2d, 19}});
        Set(Materials.CreateMaterial<TMatGeoGrid>(), "Grout body", {{ppEA1, 1e5}});
        Set(Materials.CreateMaterial<TMatAnchor2D>(), "Strand anchor", {{ppEA, 5e5}, {ppLSpacing, 2.5}});
        Set(Materials.CreateMaterial<TMatAnchor2D>(), IsSlope ? "Tie rod" : "Strut",
            {{ppEA, 2e6}, {ppLSpacing, 5}});
    }
}
