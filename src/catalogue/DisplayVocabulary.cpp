/*
 * Maps geometry and view flags to and from their texts: a translated caption for display and a
 * fixed identifier for stored data and commands. A flag's ordinal is its row number in a table, so
 * one direction is an index and the other a search over the same rows. The state of a stress point
 * is also turned into the flag that shows such points, by arithmetic on consecutive ordinals. All
 * data is constant, so calls may come in any order.
 */
#include "catalogue/DisplayVocabulary.h"

#include "core/text/Translate.h"
#include "storage/quantities/PlasticPoints.h"

#include <iterator>
#include <span>

namespace {

struct TWord
{
    // Never translated, since stored data holds it. A spelling such as StrucutreForce has to stay,
    // although the enumerator is spelled otherwise.
    const char* Identifier;
    const char* Caption;
};

// In the order of the enumerators. Not every one has both texts.
// clang-format off
constexpr TWord GeometryFlags[] = {
    {"", ""},
    {"ElementContours", "Element contours"},
    {"ElementDeformationContours", "Element deformation contours"},
    {"Materials", "Materials"},
    {"PhreaticSurface", "Phreatic surface"},
    {"Loads", "Loads"},
    {"PrescribedDisplacements", "Prescribed displacements"},
    {"ViscousBoundary", "Viscous boundary"},
    {"Wells", "Wells"},
    {"Drains", "Drains"},
    {"Fixities", "Fixities"},
    {"", ""},
    {"InputNodes", "Input nodes"},
    {"", ""},
    {"CrossSectionSoilBoundries", "Cross section soil boundries"},
    {"ClusterContours", "Cluster contours"},
    {"CrossSectionContour", "CrossSection contour"},
    {"NodeNumbers", "Node numbers"},
    {"InputNodeNumbers", "Input node numbers"},
    {"StressPointNumbers", "Stress point numbers"},
    {"ElementNumbers", "Element numbers"},
    {"ChainNumbers", "Chain numbers"},
    {"GroupIds", "GroupIds"},
    {"ClusterNumbers", "Cluster numbers"},
    {"ClusterSubClusterNumbers", "Cluster/subcluster numbers"},
    {"Labels", "Labels"},
    {"MaterialNumbers", "Material numbers"},
    {"Interfaces", "Interfaces"},
    {"Beams", "Beams"},
    {"Walls", "Walls"},
    {"Plates", "Plates"},
    {"Plates2D", "Plates 2D"},
    {"GeoGrid", "Geogrid"},
    {"HeatPipes", "Heat pipes"},
    {"EmbeddedPiles", "Embedded piles"},
    {"VolumePiles", "Volume piles"},
    {"Springs", "Springs"},
    {"Anchors", "Anchors"},
    {"", ""},
    {"SignificantNodes", "Significant nodes"},
    {"PlasticPointsMohrCoulomb", "Plastic points: Failure"},
    {"PlasticPointsTensionCutoff", "Plastic points: Tension cutoff"},
    {"PlasticPointsCap", "Plastic points: Cap"},
    {"PlasticPointsHardening1", "Plastic points: Hardening 1"},
    {"PlasticPointsHardening2", "Plastic points: Hardening 2"},
    {"GravityForce", "Gravity force"},
    {"gfForcesLoadsLoad", "Load force load"},
    {"gfForcesPresDisplLoad", "Prescribed displacement force load"},
    {"StrucutreForce", "Structure force"},
    {"WaterPressureForce", "Water pressure"},
    {"NormalSoilStress", "Normal soil stress"},
    {"ShearSoilStress", "Shear soil stress"},
    {"ForcesAsLoads", "Forces as loads"},
    {"ForcesAsForces", "Forces as forces"},
    {"ForcesAsEquivilantForces", "Forces as equivalent forces"},
    {"ForcesAsTotalForces", "Forces as total forces"},
    {"gfForcesWaterPressureForce", "Water equivalent force"},
    {"gfForcesSoilStressForce", "Soil stress equivalent force"},
    {"gfForcesTotalStress", "Total stress"},
    {"gfForcesLoadsForce", "Loads equivalent force"},
    {"gfForcesPresDisplForce", "Prescribed displacement equivalent force"},
    {"CSElementContours", "Cross section element contours"},
    {"StructureAxes", "Structure axes"},
    {"ClosedBoundary", "Closed boundary"},
    {"SeepageBoundary", "Seepage boundary"},
    {"", "Infiltration boundary"},
    {"FluxBoundary", "Flux boundary"},
    {"HeadBoundary", "Head boundary"},
    {"StructuresInCrossSection", "Structures in cross section "},
    {"WholeStructuresInCrossSection", "WholeStructures in cross section"},
    {"", ""},
    {"Floors", "Plates"},
    {"GeoGrid2D", "Geogrid"},
    {"Hinge", "Hinge"},
    {"Frames", "Frames"},
    {"gfSelectionLabels", "selection labels"},
    {"PlasticPointsMohrCoulombInaccurate", "Plastic points: Failure (Inaccurate)"},
    {"PlasticPointsTensionCutoffInaccurate", "Plastic points: Tension cutoff (Inaccurate)"},
    {"PlasticPointsCapInaccurate", "Plastic points: Cap (Inaccurate)"},
    {"PlasticPointsHardening1Inaccurate", "Plastic points: Hardening 1 (Inaccurate)"},
    {"PlasticPointsHardening2Inaccurate", "Plastic points: Hardening 2 (Inaccurate)"},
    {"StructureMaterialNumbers", "Structure material numbers"},
    {"GroupClusters", "Group numbering"},
    {"ElementSides", "Element sides"},
    {"EmbeddedPileRows", "Embedded pile rows"},
    {"ElasticPoint", "Elastic point"},
    {"", ""},
};

// No gaps here: row 0 is vfAxes and row 4 vfTitle. The assertion below checks only the number of
// rows, so two swapped rows would compile and give both flags the wrong texts.
constexpr TWord ViewFlags[] = {
    {"vfAxes", "Axes"},
    {"vfModelContour", "Model contour"},
    {"vfRulers", "Rulers"},
    {"vfLegend", "Legend"},
    {"vfTitle", "Title"},
};

// clang-format on

static_assert(std::size(GeometryFlags) == GeometryFlagCount && std::size(ViewFlags) == ViewFlagCount);

// An ordinal past the table yields two empty texts: GeometryFlags has rows 0 to 86, so 200 is not
// looked up. There is no lower check, because the callers pass enumerators of an unsigned type.
TWord WordAt(std::span<const TWord> Words, int Index)
{
    return Index < std::ssize(Words) ? Words[Index] : TWord{"", ""};
}

// Backwards, because the last flag is stored with an empty name.
int IndexOfName(std::span<const TWord> Words, const QString& Name, int Default)
{
    // The index is signed so that the loop can end at -1. An empty Name stops at row 86,
    // gfFrostLine, before it reaches other rows without an identifier, such as 70 and 0. ViewFlags
    // has no empty identifier, so there it gives Default.
    for (int Index = std::ssize(Words) - 1; Index >= 0; --Index)
        if (Name.compare(QLatin1String(Words[Index].Identifier), Qt::CaseInsensitive) == 0)
            return Index;
    return Default;
}

// Only captions pass through translation; IdentifierOf returns the text of the table unchanged.
QString CaptionAt(std::span<const TWord> Words, int Index)
{
    return TranslateText(WordAt(Words, Index).Caption);
}

} // namespace

QString CaptionOf(TGeometryFlag GeometryFlag)
{
    return CaptionAt(GeometryFlags, GeometryFlag);
}

// Empty for the gaps, for gfFrostLine and for gfInfiltrationBoundary, which does have a caption.
QString IdentifierOf(TGeometryFlag GeometryFlag)
{
    return WordAt(GeometryFlags, GeometryFlag).Identifier;
}

// A gap such as ordinal 0 or 70 can't come back, since an empty name has already matched row 86.
TGeometryFlag GeometryFlagFromName(const QString& Name)
{
    return static_cast<TGeometryFlag>(IndexOfName(GeometryFlags, Name, gfElementContours));
}

// Built on the first call and shared from then on, so the reference stays valid. A new plastic
// point flag has to be added here by hand. gfElasticPoint belongs to the set because
// PlasticPointGeometryFlag falls back on it.
const TGeometryFlagSet& PlasticPointFlags()
{
    static const TGeometryFlagSet PlasticPoints{
        gfPlasticPointsMohrCoulomb,
        gfPlasticPointsTensionCutoff,
        gfPlasticPointsCap,
        gfPlasticPointsHardening1,
        gfPlasticPointsHardening2,
        gfPlasticPointsMohrCoulombInaccurate,
        gfPlasticPointsTensionCutoffInaccurate,
        gfPlasticPointsCapInaccurate,
        gfPlasticPointsHardening1Inaccurate,
        gfPlasticPointsHardening2Inaccurate,
        gfElasticPoint,
    };
    return PlasticPoints;
}

// Plain plastic codes go to the block that starts at gfPlasticPointsMohrCoulomb, inaccurate ones
// to the block that starts at gfPlasticPointsMohrCoulombInaccurate, and the rest to
// gfElasticPoint. Both blocks must stay free of gaps.
TGeometryFlag PlasticPointGeometryFlag(std::uint8_t State)
{
    const int Code = PlainPlasticCode(State);
    const int First = int(TPlasticState::Failure); // the flags are in the order of the states
    // The distance from Failure is added to the first flag: Failure itself gives 40,
    // gfPlasticPointsMohrCoulomb, and a code two higher gives 42, gfPlasticPointsCap.
    if (Code >= First && Code <= int(TPlasticState::Hardening))
        return static_cast<TGeometryFlag>(gfPlasticPointsMohrCoulomb + Code - First);
    // Taking off the offset brings the code back to the plain range, so Failure plus
    // InaccurateCodeOffset gives 76, gfPlasticPointsMohrCoulombInaccurate.
    if (IsInaccuratePlasticCode(Code))
        return static_cast<TGeometryFlag>(gfPlasticPointsMohrCoulombInaccurate + Code - InaccurateCodeOffset -
                                          First);
    return gfElasticPoint;
}

QString CaptionOf(TViewFlag ViewFlag)
{
    return CaptionAt(ViewFlags, ViewFlag);
}

// Every view flag has an identifier, so the result is empty only for an ordinal above vfTitle.
QString IdentifierOf(TViewFlag ViewFlag)
{
    return WordAt(ViewFlags, ViewFlag).Identifier;
}

TViewFlag ViewFlagFromName(const QString& Name)
{
    return static_cast<TViewFlag>(IndexOfName(ViewFlags, Name, vfAxes));
}
