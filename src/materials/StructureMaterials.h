/*
 * Declares the material sets of structural elements as a tree below TSvkMaterial. A shared base
 * reads common choices as typed values, and the classes below it supply display names and override
 * the hooks that set up, derive and check properties. The values are reached by property kind
 * through the base, so these classes declare no data members. Sets that differ only in names and
 * initial properties derive from another set and inherit its calculation and checks.
 */
#pragma once

#include "materials/Material.h"

// A strength at or above these values means unlimited, and its field is hidden.
inline constexpr double NoForceLimit = 1e15;       // N, Nm
// Lower than NoForceLimit, so a caller has to pass the limit that fits the unit of the strength:
// 1e12 N/m is unlimited, but a force of 1e12 N is still a real limit.
inline constexpr double NoNormalForceLimit = 1e10; // N/m, of plates and geogrids

// Files store the limit in their own units, so allow for the round-off of the conversion.
inline bool IsUnlimited(double Strength, double Limit)
{
    // The margin is relative: for NoNormalForceLimit it is 10, so 9999999990 and above count as
    // unlimited. A NaN compares false and so counts as limited.
    return Strength >= Limit * (1 - 1e-9);
}

// The base of all sets but soils. Each class computes its derived values in DoUpdateParameters.
class TMatNonSoil : public TSvkMaterial
{
    SVK_CLASS(TMatNonSoil, TSvkMaterial)

public:
    using TSvkMaterial::TSvkMaterial;

    TElasticitySetting Elasticity() const { return TElasticitySetting(Choice(ppElasticity)); }
    bool IsIsotropic() const { return IsOn(ppIsIsotropic); }
    bool IsLinear() const { return IsOn(ppIsLinear); }
    bool IsEndBearing() const { return IsOn(ppIsEndBearing); }

    // Only node-to-node anchors have a residual strength.
    bool IsDisabledChoice(TMatPropKind Kind, int Value) const override
    {
        // Blocks this one choice of ppElasticity and leaves the choices of all other properties
        // open. TMatAnchor overrides it to lift the ban.
        return Kind == ppElasticity && Value == esElstPlstcWithResidualStrength;
    }
};

// Shares its display names with TMatPlate3D, so only the class or the string given to SVK_CLASS
// tells the two apart.
class TMatPlate2D : public TMatNonSoil
{
    SVK_CLASS(TMatPlate2D, TMatNonSoil, "PlateMat2D")

public:
    explicit TMatPlate2D(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Plate"); }
    QString MaterialGroupName() const override { return QStringLiteral("Plates"); }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    // The method is const, so it can report but not correct. Validation.Value looks up the values
    // of the material case being checked. Once the callback has asked to stop, further reports are
    // dropped, but the method runs on unless it tests Continues().
    void DoValidate(TValidation& Validation) const override;
};

class TMatGeoGrid : public TMatNonSoil
{
    SVK_CLASS(TMatGeoGrid, TMatNonSoil, "GeogridMat")

public:
    explicit TMatGeoGrid(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Geogrid"); }
    QString MaterialGroupName() const override { return QStringLiteral("Geogrids"); }
    // "EA" and "Np" are the values of the first direction.
    const TMatProperty* GetIntrinsicPropertyByName(const QString& Name) const override;

    // The weaker direction governs: stiffnesses of 1000 and 600 give 300. If one is zero and the
    // other isn't negative, the result is zero.
    double GetDefaultShearStiffness() const { return std::min(Value(ppEA1), Value(ppEA2)) / 2; }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;
};

class TMatSpring : public TMatNonSoil
{
    SVK_CLASS(TMatSpring, TMatNonSoil, "SpringMat")

public:
    explicit TMatSpring(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Spring"); }
    QString MaterialGroupName() const override { return QStringLiteral("Springs"); }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;
};

class TMatPlate3D : public TMatNonSoil
{
    SVK_CLASS(TMatPlate3D, TMatNonSoil, "PlateMat3D")

public:
    explicit TMatPlate3D(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Plate"); }
    QString MaterialGroupName() const override { return QStringLiteral("Plates"); }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;
};

// Uses the calculation and checks of TMatPlate3D unchanged, so an edit there also affects walls
// and floors. A test by inheritance for TMatPlate3D accepts them too.
class TMatWall : public TMatPlate3D
{
    SVK_CLASS(TMatWall, TMatPlate3D, "WallMat")

public:
    using TMatPlate3D::TMatPlate3D;
    QString MaterialTypeName() const override { return QStringLiteral("Wall"); }
    QString MaterialGroupName() const override { return QStringLiteral("Walls"); }

protected:
    void InitializeMaterialProps() override;
};

class TMatFloor : public TMatPlate3D
{
    SVK_CLASS(TMatFloor, TMatPlate3D, "FloorMat")

public:
    using TMatPlate3D::TMatPlate3D;
    QString MaterialTypeName() const override { return QStringLiteral("Floor"); }
    QString MaterialGroupName() const override { return QStringLiteral("Floors"); }

protected:
    void InitializeMaterialProps() override;
};

class TMatBeam : public TMatNonSoil
{
    SVK_CLASS(TMatBeam, TMatNonSoil, "BeamMat")

public:
    explicit TMatBeam(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Beam"); }
    QString MaterialGroupName() const override { return QStringLiteral("Beams"); }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;
};

// Base of the node-to-node anchors.
class TMatAnchor : public TMatNonSoil
{
    SVK_CLASS(TMatAnchor, TMatNonSoil)

public:
    explicit TMatAnchor(TSvkObjectManager* Manager = nullptr);
    // Lifts the ban of TMatNonSoil for 2D and 3D anchors. Ground anchors derive from TMatNonSoil
    // directly, so residual strength stays disabled for them.
    bool IsDisabledChoice(TMatPropKind, int) const override { return false; }
    QString MaterialTypeName() const override { return QStringLiteral("Anchor"); }
    QString MaterialGroupName() const override { return QStringLiteral("Anchors"); }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;

private:
    void SetUnlimited();
};

class TMatAnchor2D : public TMatAnchor
{
    SVK_CLASS(TMatAnchor2D, TMatAnchor, "AnchorMat2D")

public:
    using TMatAnchor::TMatAnchor;

protected:
    // Replaces the check of TMatAnchor for 2D anchors; the common checks run for them only when
    // this body calls the base method.
    void DoValidate(TValidation& Validation) const override;
};

class TMatAnchor3D : public TMatAnchor
{
    SVK_CLASS(TMatAnchor3D, TMatAnchor, "AnchorMat3D")

public:
    using TMatAnchor::TMatAnchor;
};

// Not a TMatAnchor, although GetAnchorClass numbers it with the anchors: code that handles all
// three can't rely on a cast to TMatAnchor.
class TMatGroundAnchor : public TMatNonSoil
{
    SVK_CLASS(TMatGroundAnchor, TMatNonSoil, "GroundAnchorMat")

public:
    explicit TMatGroundAnchor(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Ground anchor"); }
    QString MaterialGroupName() const override { return QStringLiteral("Ground anchors"); }

protected:
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;
};

class TMatEmbeddedPile : public TMatNonSoil
{
    SVK_CLASS(TMatEmbeddedPile, TMatNonSoil, "EmbeddedPileMat")

public:
    explicit TMatEmbeddedPile(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Embedded pile"); }
    QString MaterialGroupName() const override { return QStringLiteral("Embedded piles"); }

    TPileType PileType() const { return TPileType(Choice(ppPileType)); }
    TPredefinedPileType PredefinedPileType() const
    {
        return TPredefinedPileType(Choice(ppPredefinedPileType));
    }
    // The skin resistance varies along the pile.
    bool IsNonLinear() const { return Choice(ppSkinResistance) == ipsrMultiLinear; }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;

private:
    // Private steps of the base class: TMatEmbeddedPile2D can't call them and gets their results
    // only through methods it inherits.
    void SizeFromSection();
    void SectionFromSize();
};

// A row of piles in a 2D project.
class TMatEmbeddedPile2D : public TMatEmbeddedPile
{
    SVK_CLASS(TMatEmbeddedPile2D, TMatEmbeddedPile, "EmbeddedPile2DMat")

public:
    explicit TMatEmbeddedPile2D(TSvkObjectManager* Manager = nullptr);
    QString MaterialTypeName() const override { return QStringLiteral("Embedded pile row"); }
    QString MaterialGroupName() const override { return QStringLiteral("Embedded pile row"); }

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;

private:
    void CalcDefaultStiffnessFactors();
};

// Materials files number the anchor classes: 0 2D, 1 3D, 2 ground anchors. An unknown number or class throws
// EMaterial.
const TClassInfo& GetAnchorClass(int ID);
// The inverse of GetAnchorClass. The numbers are stored in files, so an existing one must keep its
// meaning, and a new class has to be added to both functions.
int GetAnchorTypeID(const TClassInfo& Class);
