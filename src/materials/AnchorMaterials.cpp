/*
 * Holds the parameters of anchors, ground anchors and embedded piles, and keeps derived values in
 * step with those that are entered or loaded. The constructors add their declarations to the
 * property list of the base class. DoUpdateParameters then receives the kind that changed, or
 * ppInitialize once a new or loaded material is filled, and recalculates forces per length, pile
 * sections and stiffness factors. The base class suspends updates around that call, so a SetValue
 * inside it starts no further update and a dependent value changes only where the method sets it
 * itself. DoValidate reports values that cannot be calculated with.
 */
#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "materials/ParameterTolerances.h"
#include "materials/StructureMaterials.h"
#include "materials/Validation.h"

#include <cmath>
#include <numbers>

// Anchors, ground anchors and embedded piles.
namespace {
constexpr double Pi = std::numbers::pi;
}

// --- Anchors

TMatAnchor::TMatAnchor(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    // The force limits start hidden because they depend on ppElasticity; DoUpdateParameters shows
    // those that the chosen setting uses.
    static constexpr TMatPropertyDeclaration Properties[] = {{ppLSpacing, 2},
                                                             Hidden(ppEAPerLength, 0),
                                                             Hidden(ppMaxTensPerLength),
                                                             Hidden(ppMaxCompPerLength),
                                                             {ppEA},
                                                             Hidden(ppMaxTens, 1, true),
                                                             Hidden(ppMaxComp, 3, true),
                                                             Hidden(ppAnchrResidualTens, 4, true),
                                                             Hidden(ppAnchrResidualComp, 5, true),
                                                             Hidden(ppAnchrResidualTensPerLength),
                                                             Hidden(ppAnchrResidualCompPerLength),
                                                             {ppElasticity}};
    AddProperties(Properties);
}

void TMatAnchor::SetUnlimited()
{
    // Totals and per-length values get the same marker directly. Dividing the totals by the
    // spacing would turn the marker into an ordinary number for the per-length values.
    for (const TMatPropKind Kind :
         {ppMaxTens, ppMaxComp, ppMaxTensPerLength, ppMaxCompPerLength, ppAnchrResidualTens,
          ppAnchrResidualComp, ppAnchrResidualTensPerLength, ppAnchrResidualCompPerLength})
        SetValue(Kind, NoForceLimit);
}

void TMatAnchor::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    // A spacing of 1 makes per-length values equal to the totals. With a spacing of zero,
    // SetPerLength would skip its division.
    SetValue(ppLSpacing, 1);
    SetUnlimited();
}

void TMatAnchor::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    const double Spacing = Value(ppLSpacing);
    // Divides a total by the spacing, so a force of 500 at a spacing of 2.5 gives 200 per length.
    // For a spacing of 1e-5 or less the per-length value stays as it was, which avoids a division
    // by zero.
    const auto SetPerLength = [&](TMatPropKind PerLength, TMatPropKind Total) {
        if (Spacing > 1e-5)
            SetValue(PerLength, Value(Total) / Spacing);
    };
    if (Trigger == ppInitialize) {
        // Loaded data may hold the stiffness in one form only, so the missing one is filled from
        // the other: 50000 per length at a spacing of 2 gives an EA of 100000. If both are zero
        // they stay zero, and DoValidate reports EA.
        if (Value(ppEA) < 1e-5)
            SetValue(ppEA, Spacing * Value(ppEAPerLength));
        if (Value(ppEAPerLength) < 1e-5)
            SetPerLength(ppEAPerLength, ppEA);
        // While template factors are edited, the general parameters of a 2D anchor are hidden. The
        // test uses InheritsFrom, so it also holds for classes derived from TMatAnchor2D.
        if (GetMaterialClient().EditsTemplateFactors() && Class().InheritsFrom(TMatAnchor2D::StaticClass()))
            Hide({ppMaterialName, ppColor, ppElasticity, ppEA, ppLSpacing});
    }
    if (Trigger == ppEA || Trigger == ppLSpacing)
        SetPerLength(ppEAPerLength, ppEA);
    // A new spacing changes the per-length strength although the total stays the same. A change of
    // ppMaxTens or ppMaxComp itself is handled by the loop at the end.
    if (Trigger == ppInitialize || Trigger == ppEA || Trigger == ppLSpacing) {
        SetPerLength(ppMaxTensPerLength, ppMaxTens);
        SetPerLength(ppMaxCompPerLength, ppMaxComp);
    }

    const TElasticitySetting Setting = Elasticity();
    SetVisible({ppMaxTens, ppMaxComp}, Setting != esElastic);
    SetVisible({ppAnchrResidualTens, ppAnchrResidualComp}, Setting == esElstPlstcWithResidualStrength);
    // An elastic anchor has no strength, so its limits are reset on any trigger and limits entered
    // earlier are overwritten. The early return keeps the steps below from working on the marker
    // values.
    if (Setting == esElastic)
        return SetUnlimited();
    // On loading, or on a switch to this setting, the residual forces are made equal to the
    // maximum forces, so that nothing is lost after yielding. The per-length values are set here
    // as well, because the loop below does not react to ppInitialize or ppElasticity.
    if (Setting == esElastoPlastic && (Trigger == ppInitialize || Trigger == ppElasticity)) {
        SetValue(ppAnchrResidualComp, Value(ppMaxComp));
        SetValue(ppAnchrResidualTens, Value(ppMaxTens));
        SetPerLength(ppAnchrResidualCompPerLength, ppAnchrResidualComp);
        SetPerLength(ppAnchrResidualTensPerLength, ppAnchrResidualTens);
    }
    // What remains is no more than what there was. Files are taken as they are.
    if (Setting == esElstPlstcWithResidualStrength && Trigger != ppInitialize) {
        // The limit has to be applied before the loop below, which divides the result. A residual
        // force of 150 entered with a maximum of 100 becomes 100, and at a spacing of 2 its
        // per-length value becomes 50.
        SetValue(ppAnchrResidualTens, std::min(Value(ppAnchrResidualTens), Value(ppMaxTens)));
        SetValue(ppAnchrResidualComp, std::min(Value(ppAnchrResidualComp), Value(ppMaxComp)));
    }
    static constexpr std::pair<TMatPropKind, TMatPropKind> Forces[] = {
        {ppMaxTens, ppMaxTensPerLength},
        {ppMaxComp, ppMaxCompPerLength},
        {ppAnchrResidualTens, ppAnchrResidualTensPerLength},
        {ppAnchrResidualComp, ppAnchrResidualCompPerLength}};
    // A trigger matches at most one total, so just the partner of the changed force is
    // recalculated.
    for (const auto& [Total, PerLength] : Forces)
        if (Trigger == Total)
            SetPerLength(PerLength, Total);
}

void TMatAnchor::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    // The first argument is the condition for an error, and the last names the parameter to which
    // the message belongs. Values are read through Validation, which was made for one material
    // case, and not from the material directly.
    Validation.Error(Validation.Value(ppEA) < MinPositiveParameter,
                     TranslatedLines({"Normal stiffness is zero!", "Enter proper EA value."}), ppEA);
    Validation.Error(Validation.Value(ppMaxComp) < MinPositiveParameter,
                     TranslatedLines({"Strength is zero!", "Enter proper FMax value."}), ppMaxComp);
}

void TMatAnchor2D::DoValidate(TValidation& Validation) const
{
    TMatAnchor::DoValidate(Validation);
    // The per-length values come from a division by the spacing, so a 2D anchor needs a positive
    // one.
    Validation.Error(Validation.Value(ppLSpacing) < MinPositiveParameter,
                     TranslatedLines({"Spacing is zero!", "Enter proper spacing."}), ppLSpacing);
}

TMatGroundAnchor::TMatGroundAnchor(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    // The area and the moments of inertia are hidden because they follow from the diameter, which
    // is what the user enters.
    static constexpr TMatPropertyDeclaration Properties[] = {
        {ppEAAnchor}, {ppFmaxAnchor}, {ppE},         {ppD},         Hidden(ppA),   {ppTtop},
        {ppTbottom},  Hidden(ppIyy),  Hidden(ppIzz), Hidden(ppIyz), {ppElasticity}};
    AddProperties(Properties);
}

void TMatGroundAnchor::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    // Loaded data gives the area, from which the diameter is recovered: an area of 0.7854 gives a
    // diameter of 1. Setting ppD here does not run the branch below, since Trigger keeps its
    // value, so loaded moments of inertia stay as they were read.
    if (Trigger == ppInitialize || Trigger == ppA)
        SetValue(ppD, std::sqrt(4 * Value(ppA) / Pi));
    if (Trigger == ppD) {
        // These are the formulas for a solid circle. A diameter of 2 gives an area of 3.1416 and
        // moments of inertia of 16 * Pi / 64 = 0.7854; the product of inertia is zero by symmetry.
        const double D2 = Value(ppD) * Value(ppD);
        SetValue(ppA, Pi * D2 / 4);
        SetValue(ppIyy, Pi * D2 * D2 / 64);
        SetValue(ppIzz, Value(ppIyy));
        SetValue(ppIyz, 0);
    }
    SetVisible(ppFmaxAnchor, Elasticity() != esElastic);
    if (Elasticity() == esElastic)
        SetValue(ppFmaxAnchor, NoForceLimit);
}

void TMatGroundAnchor::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    Validation.Error(Validation.Value(ppEAAnchor) < MinPositiveParameter,
                     TranslatedLines({"EA is zero!", "Enter proper EA value."}), ppEAAnchor);
}

const TClassInfo& GetAnchorClass(int ID)
{
    // These IDs are also listed in GetAnchorTypeID, so a new type has to be added in both places.
    switch (ID) {
    case 0:
        return TMatAnchor2D::StaticClass();
    case 1:
        return TMatAnchor3D::StaticClass();
    case 2:
        return TMatGroundAnchor::StaticClass();
    default:
        throw EMaterial(FormatText(u"Unexpected Anchor type ID: %d", ID));
    }
}

int GetAnchorTypeID(const TClassInfo& Class)
{
    // Finds the ID by trying the forward mapping, which keeps both directions consistent. Class
    // descriptions are compared by address, so a class derived from one of the three is not
    // recognised and ends in the exception.
    for (const int ID : {0, 1, 2})
        if (&GetAnchorClass(ID) == &Class)
            return ID;
    throw EMaterial(FormatText(u"Unexpected Anchor class: %s", Class.Name()));
}

// --- Embedded piles

TMatEmbeddedPile::TMatEmbeddedPile(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    static constexpr TMatPropertyDeclaration Properties[] = {{ppE},
                                                             {ppW3d},
                                                             Hidden(ppSize),
                                                             {ppWidth},
                                                             {ppDiameter},
                                                             Hidden(ppThickness, -1, true),
                                                             {ppA},
                                                             {ppIyy},
                                                             {ppIzz},
                                                             {ppIyz},
                                                             {ppTtop},
                                                             {ppTbottom},
                                                             {ppTmax},
                                                             {ppFmax},
                                                             Hidden(ppNu),
                                                             {ppRayleighAlpha},
                                                             {ppRayleighBeta},
                                                             {ppPileType},
                                                             {ppPredefinedPileType},
                                                             {ppSkinResistance},
                                                             {ppXYListMultiLinear}};
    AddProperties(Properties);
    // Visibility of the damping parameters is decided once, at construction; a later change of
    // Dynamics does not reach existing piles through this line.
    SetVisible({ppRayleighAlpha, ppRayleighBeta}, GetMaterialClient().Dynamics);
}

void TMatEmbeddedPile::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    SetTable(ppXYListMultiLinear, {2, {0, 0, 1, 1}});
}

// The kernel stores only the section of a pile.
void TMatEmbeddedPile::SizeFromSection()
{
    // Inverts SectionFromSize for the chosen profile. The absolute values keep the square roots
    // defined when the stored numbers are slightly negative.
    const double A = Value(ppA);
    double Size = 0, Thickness = 0;
    switch (PredefinedPileType()) {
    case pptMassiveCircularPile:
        Size = std::sqrt(std::abs(4 * A / Pi));
        break;
    case pptMassiveSquarePile:
        Size = std::sqrt(std::abs(A));
        break;
    case pptCircularTube:
        // Without an area the formulas below would divide by zero. A tube that has a size but no
        // area must have a wall of zero thickness; if the size is missing too, the stored
        // thickness is kept.
        if (std::abs(A) < 1e-15) {
            Size = std::max(Value(ppSize), 0.0);
            Thickness = Size > 0 ? 0 : Value(ppThickness);
            break;
        }
        // With outer diameter D and inner diameter d, 8 * I / A is (D² + d²) / 2 and 2 * A / Pi is
        // (D² - d²) / 2, so their difference is d². For D = 1 and d = 0.8 this is 0.82 - 0.18 =
        // 0.64, which leads back to a size of 1 and a thickness of 0.1.
        const double InnerSquared = 8 * Value(ppIyy) / A - 2 * A / Pi;
        Size = std::sqrt(std::abs(4 * A / Pi + InnerSquared));
        Thickness = (Size - std::sqrt(std::abs(InnerSquared))) / 2;
        break;
    }
    SetValue(ppSize, Size);
    SetValue(ppThickness, Thickness);
}

void TMatEmbeddedPile::SectionFromSize()
{
    const double D = Value(ppSize), D2 = D * D;
    double A = 0, I = 0;
    switch (PredefinedPileType()) {
    case pptMassiveCircularPile:
        A = Pi * D2 / 4;
        I = Pi * D2 * D2 / 64;
        break;
    case pptMassiveSquarePile:
        A = D2;
        I = D2 * D2 / 12;
        break;
    case pptCircularTube:
        // A wall thicker than the radius leaves area and inertia at zero, which DoValidate then
        // reports. A size of 1 with a thickness of 0.6, for example, gives an inner diameter of
        // -0.2.
        if (const double Inner = D - 2 * Value(ppThickness); Inner >= 0) {
            const double Inner2 = Inner * Inner;
            A = Pi * (D2 - Inner2) / 4;
            I = Pi * (D2 * D2 - Inner2 * Inner2) / 64;
        }
        break;
    }
    // Diameter and width both receive the size, so the dimension survives a switch between round
    // and square profiles.
    SetValue(ppDiameter, D);
    SetValue(ppWidth, D);
    SetValue(ppA, A);
    SetValue(ppIyy, I);
    SetValue(ppIzz, I);
    SetValue(ppIyz, 0);
}

void TMatEmbeddedPile::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    const bool Predefined = PileType() == ptPredefined;
    const TPredefinedPileType Type = PredefinedPileType();
    // The edited dimension must reach ppSize first. SectionFromSize writes ppSize back to both
    // fields and would otherwise undo the edit.
    if (Trigger == ppDiameter || Trigger == ppWidth)
        SetValue(ppSize, Value(Trigger));
    // On loading, the size is recovered before the section is calculated from it; in the opposite
    // order a missing size would wipe out the loaded area. The section of a user-defined pile is
    // left alone.
    if (Predefined) {
        if (Trigger == ppInitialize)
            SizeFromSection();
        SectionFromSize();
    }
    // Template editing hides fields once, on ppInitialize, so this block must not show them again
    // on a later trigger.
    if (!GetMaterialClient().EditsTemplateFactors()) {
        SetVisible(ppPredefinedPileType, Predefined);
        SetVisible(ppDiameter, Predefined && Type != pptMassiveSquarePile);
        SetVisible(ppWidth, Predefined && Type == pptMassiveSquarePile);
        SetVisible(ppThickness, Predefined && Type == pptCircularTube);
    }
    SetEditable({ppA, ppIyy, ppIzz, ppIyz}, !Predefined);
    // The three ways to describe skin resistance exclude each other, so at most one group of
    // inputs is editable at a time.
    const int SkinResistance = Choice(ppSkinResistance);
    SetEditable({ppTtop, ppTbottom}, SkinResistance == ipsrLinear);
    SetEditable(ppXYListMultiLinear, SkinResistance == ipsrMultiLinear);
    SetEditable(ppTmax, SkinResistance == ipsrLayerDepended);
}

void TMatEmbeddedPile::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    const auto Positive = [&](TMatPropKind Kind, const char* Problem, const char* Advice) {
        Validation.Error(Validation.Value(Kind) <= 0, TranslatedLines({Problem, Advice}), Kind);
    };
    Positive(ppE, "E is zero", "Enter proper value for E.");
    // A user-defined pile is checked by its section values, as its dimensions play no part in
    // them. The return skips the checks on dimensions.
    if (PileType() == ptUserDefined) {
        Positive(ppA, "A is zero", "Enter proper value for A.");
        Positive(ppIyy, "I2 is zero", "Enter proper value for I2.");
        Positive(ppIzz, "I3 is zero", "Enter proper value for I3.");
        return;
    }
    const TPredefinedPileType Type = PredefinedPileType();
    Validation.Error(Type == pptCircularTube && Validation.Value(ppThickness) >= Validation.Value(ppSize) / 2,
                     TranslatedLines({"Thickness is too large!",
                                      "Enter proper thickness value or make the pile diameter larger."}),
                     ppThickness);
    // The negated comparison also catches a value that is not a number. The message goes to the
    // dimension field that is visible for the profile.
    Validation.Error(!(Validation.Value(ppA) > 0),
                     TranslatedLines({"The pile has zero surface area.", "Enter proper pile dimensions."}),
                     Type == pptMassiveSquarePile ? ppWidth : ppDiameter);
}

TMatEmbeddedPile2D::TMatEmbeddedPile2D(TSvkObjectManager* Manager) : TMatEmbeddedPile(Manager)
{
    static constexpr TMatPropertyDeclaration Properties[] = {{ppI},
                                                             {ppLSpacing},
                                                             {ppAxialSkinStiffnessFactor},
                                                             {ppLateralSkinStiffnessFactor},
                                                             {ppPileBaseStiffnessfactor},
                                                             {ppDefaultStiffnessFactors}};
    AddProperties(Properties);
}

void TMatEmbeddedPile2D::InitializeMaterialProps()
{
    TMatEmbeddedPile::InitializeMaterialProps();
    SetValue(ppLSpacing, 1);
    SetValue(ppDefaultStiffnessFactors, true);
}

void TMatEmbeddedPile2D::DoUpdateParameters(TMatPropKind Trigger)
{
    // The entered ppI is copied before the base class runs, because the line after that call reads
    // ppIyy back into ppI and would restore the old value.
    if (Trigger == ppI) {
        SetValue(ppIyy, Value(ppI));
        SetValue(ppIzz, Value(ppI));
    }
    TMatEmbeddedPile::DoUpdateParameters(Trigger);
    SetValue(ppI, Value(ppIyy));
    SetEditable(ppI, GetParameter(ppIyy)->Editable());
    if (Trigger == ppInitialize && GetMaterialClient().EditsTemplateFactors())
        Hide({ppMaterialName, ppColor, ppE, ppWidth, ppThickness, ppDiameter, ppPileType,
              ppPredefinedPileType, ppSize, ppA, ppI, ppLSpacing, ppRayleighAlpha, ppRayleighBeta,
              ppDefaultStiffnessFactors, ppAxialSkinStiffnessFactor, ppLateralSkinStiffnessFactor,
              ppPileBaseStiffnessfactor});

    // This comes after ppI has been refreshed, since the calculation reads it. The loop serves as
    // a membership test: Trigger equals at most one of the kinds, so the factors are calculated at
    // most once.
    const bool Defaults = IsOn(ppDefaultStiffnessFactors);
    for (const TMatPropKind Kind :
         {ppInitialize, ppLSpacing, ppA, ppDiameter, ppI, ppDefaultStiffnessFactors})
        if (Trigger == Kind && Defaults)
            CalcDefaultStiffnessFactors();
    SetEditable({ppAxialSkinStiffnessFactor, ppLateralSkinStiffnessFactor, ppPileBaseStiffnessfactor},
                !Defaults);
}

void TMatEmbeddedPile2D::CalcDefaultStiffnessFactors()
{
    const double Spacing = Value(ppLSpacing);
    double Factor = 0;
    // A spacing of zero gives factors of zero, which DoValidate rejects when all three are
    // affected.
    if (Spacing != 0) {
        double Diameter = Value(ppDiameter);
        // Without a real diameter, the one of a solid circle with the same ratio of inertia to
        // area is used, as I / A = D² / 16 there. A square pile of width 1 has I / A = 1 / 12 and
        // so counts as 1.155 wide.
        if (PileType() != ptPredefined || PredefinedPileType() == pptMassiveSquarePile)
            Diameter = Value(ppI) == 0 || Value(ppA) == 0 ? 0 : std::sqrt(16 * Value(ppI) / Value(ppA));
        // If no diameter can be found, the factors keep their previous values.
        if (Diameter == 0)
            return;
        // With a spacing of 8 and a diameter of 0.5 the ratio is 16, and 2.5 * 16^-0.75 = 0.3125.
        // The pile base then gets 3.125.
        Factor = 2.5 * std::pow(Spacing / Diameter, -0.75);
    }
    SetValue(ppAxialSkinStiffnessFactor, Factor);
    SetValue(ppLateralSkinStiffnessFactor, Factor);
    SetValue(ppPileBaseStiffnessfactor, 10 * Factor);
}

void TMatEmbeddedPile2D::DoValidate(TValidation& Validation) const
{
    TMatEmbeddedPile::DoValidate(Validation);
    // One or two factors may be zero; it is an error only when no stiffness is left in any
    // direction or at the base.
    Validation.Error(
        Validation.Value(ppAxialSkinStiffnessFactor) < MinPositiveParameter &&
            Validation.Value(ppLateralSkinStiffnessFactor) < MinPositiveParameter &&
            Validation.Value(ppPileBaseStiffnessfactor) < MinPositiveParameter,
        TranslatedLines({"All stiffness factors are zero!", "Enter proper stiffness factor value."}),
        ppAxialSkinStiffnessFactor);
}
