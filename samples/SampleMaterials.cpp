/*
 * Fills the list with the sets of a sample: an unused soil if the model wants one, the model's
 * soils, then the structures of its kind. Structures are numbered by the order of creation within
 * their class, so the wall's plate has to precede the footing's. A last pass over the complete
 * list derives the IDs.
 */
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

void AddSoil(const TSampleSoil& Soil, TSvkMaterialList& Materials)
{
    TMatSoil& Material = Materials.CreateMaterial<TMatSoil>();
    Material.SetSoilModel(Soil.Model);
    // This model is always undrained B. For the others the permeability decides: 0 is non-porous,
    // 1e-4 undrained A and 1 drained.
    if (Soil.Model == smvAnisotropicShearStrength)
        Material.SetDrainage(dsUndrainedB);
    else
        Material.SetDrainage(Soil.Permeability == 0     ? dsNonPorous
                             : Soil.Permeability < 0.01 ? dsUndrainedA
                                                        : dsDrained);
    Material.SetColor(QColor(QString::fromLatin1(Soil.Colour)));
    const auto Add = [&](TValues Values) { Set(Material, Soil.Name, Values); };
    Add({{ppGammaUnsat, Soil.GammaUnsat}, {ppGammaSat, Soil.GammaSat}});

    const double E = Soil.YoungsModulus;
    switch (Soil.Model) {
    case smvHardeningSoil:
    case smvHSSmall:
        // E is the stiffness in unloading, and the other two are a third of it: 45000 gives 15000
        // for both.
        Add({{ppE50Ref, E / 3}, {ppEOedRef, E / 3}, {ppEUrRef, E}, {ppPower, 0.5}});
        // Dividing by 2.4, which is 2(1 + nu) for a nu of 0.2, turns E into G, and G0 is three
        // times that: 45000 gives 18750 and then 56250.
        if (Soil.Model == smvHSSmall)
            Add({{ppG0ref, SmallStrainStiffness * E / 2.4}, {ppGamma07, ThresholdStrain}});
        break;
    case smvSoftSoil:
        Add({{ppLambdaModified, 0.05}, {ppKappaModified, 0.01}});
        break;
    case smvAnisotropicShearStrength:
        // The ratio is a third of E over the shear strength, so the cohesion must not be zero
        // here: 8000 and 8 give 333.
        Add({{ppGurSu, E / 3 / Soil.Cohesion},
             {ppEps1fCTX, 1},
             {ppEps1fETX, 3},
             {ppGammafDSS, 3},
             {ppSuARef, Soil.Cohesion},
             {ppSuP, 0.6},
             {ppSuDSS, 0.8},
             {ppTau0, 0.3}});
        // Returning skips the values below: the strength of this model is complete with the
        // parameters above, and it gets no permeability.
        return;
    case smvUserDefined:
        Material.SetText(ppUserDLLName, QStringLiteral("LooseSand.dll"));
        Material.SetText(ppUserModel, QStringLiteral("Compacting sand"));
        Material.SetParameterValue(ppUser, E, 1);
        Material.SetParameterValue(ppUser, Soil.Nu, 2);
        break;
    default:
        Add({{ppERef, E}, {ppNu, Soil.Nu}});
    }
    if (Soil.Permeability > 0)
        Add({{ppCRef, Soil.Cohesion},
             {ppPhi, Soil.Phi},
             {ppPermPrimaryHorizontal, Soil.Permeability},
             {ppPermSecondaryHorizontal, Soil.Permeability},
             {ppPermVertical, Soil.Permeability},
             {ppInterfaceStrength, sevManual},
             {ppRInter, Soil.InterfaceShare}});
}

void Add3DStructures(TSampleKind Kind, TSvkMaterialList& Materials)
{
    const bool IsQuay = Kind == skPiles;
    Set(Materials.CreateMaterial<TMatPlate3D>(), "Sheet pile wall",
        {{ppIsIsotropic, 1}, {ppD, 0.4}, {ppW3d, 10}, {ppExx, 1.4e7}, {ppNuxx, 0.2}});
    Set(Materials.CreateMaterial<TMatPlate3D>(), IsQuay ? "Concrete slab" : "Concrete footing",
        {{ppIsIsotropic, 1}, {ppD, 0.8}, {ppW3d, 24}, {ppExx, 3e7}, {ppNuxx, 0.2}});
    Set(Materials.CreateMaterial<TMatGeoGrid>(), "Geogrid mattress", {{ppEA1, 2000}});
    // The skin resistances are the constants that the closed forms rely on; other numbers here
    // would part the results from the material.
    if (IsQuay)
        Set(Materials.CreateMaterial<TMatEmbeddedPile>(), "Bored pile",
            {{ppE, 3e7},
             {ppW3d, 24},
             {ppDiameter, 0.6},
             {ppTtop, PileSkinAtHead},
             {ppTbottom, PileSkinAtFoot},
             {ppFmax, 900}});
    else {
        Set(Materials.CreateMaterial<TMatAnchor3D>(), "Strand anchor", {{ppEA, 5e5}});
        Set(Materials.CreateMaterial<TMatSpring>(), "Strut", {{ppEAL, 2e5}});
    }
    Set(Materials.CreateMaterial<TMatBeam>(), IsQuay ? "Steel beam" : "Waler",
        {{ppE, 2.1e8}, {ppA, 0.02}, {ppIyy, 4e-4}, {ppIzz, 1.4e-4}, {ppW3d, 78}});
}

void Add2DStructures(TSampleKind Kind, TSvkMaterialList& Materials)
{
    // EA, EI and weight belong together: the base slab's 1.5e7 and 3.1e5 make a thickness of
    // sqrt(12 EI / EA), about 0.5 m, and its weight of 12 is then 24 per cubic metre.
    const auto AddPlate = [&](const char* Name, double EA, double EI, double Weight) {
        Set(Materials.CreateMaterial<TMatPlate2D>(), Name,
            {{ppEAy, EA}, {ppEI, EI}, {ppNu, 0.2}, {ppW2d, Weight}});
    };
    if (Kind == skTank) {
        AddPlate("Base slab", 1.5e7, 3.1e5, 12);
        Set(Materials.CreateMaterial<TMatGeoGrid>(), "Geogrid", {{ppEA1, 4000}});
        Set(Materials.CreateMaterial<TMatEmbeddedPile2D>(), "Driven piles",
            {{ppE, 3e7},
             {ppW3d, 24},
             {ppDiameter, 0.4},
             {ppLSpacing, 1},
             {ppTtop, PileSkinAtHead},
             {ppTbottom, PileSkinAtFoot},
             {ppFmax, 400}});
    } else if (Kind == skTunnel) {
        AddPlate("Segmental lining", 1.05e7, 1.07e5, 8.4);
        AddPlate("Road deck", 7.5e6, 3.9e4, 6);
    } else {
        // The facing of a slope and the sheet pile wall are equally stiff, but only the wall gets
        // plastic limits. Either is the first plate, which keeps the footing at number 2.
        const bool IsSlope = Kind == skSlope;
        if (IsSlope)
            AddPlate("Bored pile facing", 5e6, 7e4, 2);
        else // its largest moment comes near the plastic one
            Set(Materials.CreateMaterial<TMatPlate2D>(), "Sheet pile wall",
                {{ppEAy, 5e6},
                 {ppEI, 7e4},
                 {ppNu, 0.2},
                 {ppW2d, 2},
                 {ppElasticity, 1},
                 {ppNp, 3000},
                 {ppMp, 270}});
        AddPlate("Concrete footing", 2.4e7, 1.3e6, 19);
        Set(Materials.CreateMaterial<TMatGeoGrid>(), "Grout body", {{ppEA1, 1e5}});
        // The stiffness is spread over the spacing: 5e5 at 2.5 m is 2e5 per metre, and 2e6 at 5 m
        // is 4e5.
        Set(Materials.CreateMaterial<TMatAnchor2D>(), "Strand anchor", {{ppEA, 5e5}, {ppLSpacing, 2.5}});
        Set(Materials.CreateMaterial<TMatAnchor2D>(), IsSlope ? "Tie rod" : "Strut",
            {{ppEA, 2e6}, {ppLSpacing, 5}});
    }
}
} // namespace

void FillMaterials(const TSampleModel& Model, TSvkMaterialList& Materials)
{
    if (Model.HasUnusedSoil) {
        const auto OfUser = std::ranges::find(Model.Soils(), smvUserDefined, &TSampleSoil::Model);
        // A copy, so the model's own soil keeps its colour. Without a user-defined soil it is the
        // second one, so there must be at least two.
        TSampleSoil Unused = OfUser == Model.Soils().end() ? Model.Soils()[1] : *OfUser;
        // The colour also keeps the IDs apart: the copy has the name of its original, and an ID is
        // made of name and colour.
        Unused.Colour = "#FF0000";
        AddSoil(Unused, Materials);
        if (OfUser != Model.Soils().end()) {
            // The list has to come without soils, so that the first one is the set just added.
            TMatSoil& Soil = *MaterialsOfType<TMatSoil>(Materials)[0];
            Soil.SetText(ppUserDLLName, QStringLiteral("DamagedSand.dll"));
            Soil.SetText(ppUserModel, QStringLiteral("Damaged sand"));
        }
    }
    for (const TSampleSoil& Soil : Model.Soils())
        AddSoil(Soil, Materials);
    if (!Model.Is3D())
        Add2DStructures(Model.Kind, Materials);
    else if (Model.Kind != skHeatPipes)
        Add3DStructures(Model.Kind, Materials);
    // The same set in every version of the project.
    for (TSvkMaterial* Material : MaterialsOfType<TSvkMaterial>(Materials)) {
        // A version 5 UUID depends on its input alone, so equal names and colours give equal IDs
        // in each run, and two sets that agree in both would share one.
        const QString Name = Material->Identification() + QString::number(Material->Choice(ppColor));
        Material->SetUniqueID(TUniqueID(QUuid::createUuidV5(QUuid(), Name)));
    }
}
