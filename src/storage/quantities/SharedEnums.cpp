/*
 * Turns the shared enumerators into stored identifiers and captions, and some identifiers back
 * into enumerators, by lookup in constant tables. Each table is indexed by the ordinal, so its
 * rows must stand in the order of the enumeration, and a new enumerator needs its row at the same
 * place. At checks the bounds of a lookup; its result goes through Text unchanged, or through
 * Caption to be translated. Find reverses IdentifierOf by trying the ordinals in turn, so no
 * second table has to be kept in step.
 */
#include "storage/quantities/SharedEnums.h"

#include "core/text/Translate.h"
#include "storage/quantities/PlasticPoints.h"

#include <span>

namespace {

// The stored name of an enumerator and what the user reads.
struct TTexts
{
    // Compared by Find without regard to case; changing one makes names stored earlier unreadable.
    const char* Identifier;
    const char* Caption;
};

// Ordinals 9 and 10 have the same identifier, so the order in which Find searches decides which of
// them a stored name gives back.
constexpr TTexts CallTypes[] = {
    {"catUndefined", ""},
    {"catGeneratedMesh", "Generated mesh"},
    {"catMeshPointSelection", "Select nodes and stress points"},
    {"catWaterPreview", "Water preview"},
    {"catPreview", "Staged construction preview"},
    {"catCalculationResults", "Calculation results"},
    {"catCurveResults", "Results for curves"},
    {"catSurface", "*** NO LONGER SUPPORTED ***"},
    {"catGeneratedMeshKNV2D", "Generated mesh"},
    {"", ""},
    {"", ""},
    {"catPreviewIntermediateResults", "Preview intermediate results"},
};

// Several kinds share a caption, such as fsPlate and fsPlate2D, so a caption can't be turned back
// into a kind.
constexpr const char* StructureTypeCaptions[] = {
    "None",
    "Soil",
    "Beam",
    "Plate",
    "Plate",
    "Wall",
    "Interface",
    "Geogrid",
    "Distributed load",
    "Line load",
    "Point load",
    "Fixed-end anchor",
    "Water load",
    "Prescribed displacements",
    "Well",
    "Drain",
    "Heat pipe",
    "Embedded pile",
    "Volume pile",
    "Fixed-end anchor",
    "Node-to-node anchor",
    "Grout body",
    "Floor",
    "Geogrid",
    "",
    "Surface drain", // its elements are listed with those of other drains, under the same numbers
    "Embedded pile row",
};
// Catches a missing or an extra row, but not two rows that have changed places.
static_assert(std::size(StructureTypeCaptions) == StructureTypeCount);

struct TElementTexts : TTexts
{
    // The kind depends on the project for plates, geogrids and embedded pile rows: esPlate is
    // fsPlate in 3D and fsPlate2D in 2D, while esEmbeddedPileRow has a kind in 2D only.
    TStructureType StructureType3D;
    TStructureType StructureType2D;
};

// The rows without texts fill the unused ordinals 33 and 38. Without the first, esPrescribedDispl
// (34) and all after it would read the row of their neighbour.
constexpr TElementTexts ElementTypes[] = {
    {"esNone", "None", fsNone, fsNone},
    {"esPhreaticSurface", "Phreatic surface", fsNone, fsNone},
    {"esModelSurface", "Model surface", fsNone, fsNone},
    {"esSoil_Triangle_2D", "Soil", fsSoil, fsSoil},
    {"esSoil_Tr_Front", "Soil", fsSoil, fsSoil},
    {"esSoil_Tr_Rear", "Soil", fsSoil, fsSoil},
    {"esSoil_Rect_SideA", "Soil", fsSoil, fsSoil},
    {"esSoil_Rect_SideB", "Soil", fsSoil, fsSoil},
    {"esSoil_Rect_SideC", "Soil", fsSoil, fsSoil},
    {"esSoil_TSide_1", "Soil", fsSoil, fsSoil},
    {"esSoil_TSide_2", "Soil", fsSoil, fsSoil},
    {"esSoil_TSide_3", "Soil", fsSoil, fsSoil},
    {"esSoil_TSide_4", "Soil", fsSoil, fsSoil},
    {"esDistWaterLoad", "Water load", fsNone, fsNone},
    {"esDistLoad", "Distributed load", fsDistLoad, fsDistLoad},
    {"esLineLoad", "Line load", fsLineLoad, fsLineLoad},
    {"esPointLoad", "Point load", fsPointLoad, fsPointLoad},
    {"esBeam", "Beam", fsBeam, fsBeam},
    {"esWall", "Wall", fsWall, fsWall},
    {"esPlate", "Plate", fsPlate, fsPlate2D},
    {"esPointSupport", "Fixed-end anchor", fsPointSupport, fsPointSupport},
    {"esInterface", "Interface", fsInterface, fsInterface},
    {"esGeoGrid", "Geogrid", fsGeoGrid, fsGeoGrid2D},
    {"esHeatpipe", "Heat pipe", fsHeatpipe, fsHeatpipe},
    {"esEmbeddedPile", "Embedded pile", fsEmbeddedPile, fsEmbeddedPile},
    {"esVolumePile", "Volume pile", fsVolumePile, fsVolumePile},
    {"esFixedNodeAnchor", "Fixed-end anchor", fsFixedAnchor, fsFixedAnchor},
    {"esNodeToNodeAnchor", "Node-to-node anchor", fsNodeToNodeAnchor, fsNodeToNodeAnchor},
    {"esAnchorGroutBody", "Grout body", fsAnchorGroutBody, fsAnchorGroutBody},
    {"esNode", "Node", fsNone, fsNone},
    {"esStressPoint", "Stress point", fsNone, fsNone},
    {"esDrain", "Drain", fsDrain, fsDrain},
    {"esWell", "Well", fsWell, fsWell},
    {"", "", fsNone, fsNone},
    {"esPrescribedDispl", "Prescribed displacements", fsNone, fsNone},
    {"esClusterBorder", "Cluster border", fsNone, fsNone},
    {"esHingePoint", "Hinge point", fsHingePoint, fsHingePoint},
    {"esEmbeddedPileRow", "Embedded pile row", fsNone, fsEmbeddedPileRow},
    {"", "", fsNone, fsNone},
};
static_assert(std::size(ElementTypes) == ElementTypeCount);

// This is not the exact reverse of the kinds in ElementTypes. Soil has many faces and so no single
// element type, which leaves esNone. Several kinds may also share one type: fsFloor gives esPlate,
// which leads back to fsPlate or fsPlate2D and never to fsFloor, and fsSurfaceDrain gives esDrain,
// which leads back to fsDrain.
constexpr TElementType StructureElementTypes[] = {
    esNone,             // fsNone
    esNone,             // fsSoil
    esBeam,             // fsBeam
    esPlate,            // fsPlate
    esPlate,            // fsPlate2D
    esWall,             // fsWall
    esInterface,        // fsInterface
    esGeoGrid,          // fsGeoGrid
    esNone,             // fsDistLoad
    esNone,             // fsLineLoad
    esNone,             // fsPointLoad
    esPointSupport,     // fsPointSupport
    esNone,             // fsWDistLoad
    esNone,             // fsPrediscDispl
    esWell,             // fsWell
    esDrain,            // fsDrain
    esHeatpipe,         // fsHeatpipe
    esEmbeddedPile,     // fsEmbeddedPile
    esVolumePile,       // fsVolumePile
    esFixedNodeAnchor,  // fsFixedAnchor
    esNodeToNodeAnchor, // fsNodeToNodeAnchor
    esAnchorGroutBody,  // fsAnchorGroutBody
    esPlate,            // fsFloor
    esGeoGrid,          // fsGeoGrid2D
    esHingePoint,       // fsHingePoint
    esDrain,            // fsSurfaceDrain
    esEmbeddedPileRow,  // fsEmbeddedPileRow
};
static_assert(std::size(StructureElementTypes) == StructureTypeCount);

constexpr const char* CrossSectionTypes[] = {"cstNone", "cstHorizontal", "cstVertical",
                                             "cstFree", "cst2D",         "cst3DLine"};

constexpr const char* AnalysisTypeCaptions[] = {"Plane strain", "Axisymmetric", "Plane strain 3D",
                                                "Axisymmetric 3D", ""};

// Indexed by TCalculationType; the first row belongs to calUndefined, which has no caption.
constexpr const char* CalculationTypeCaptions[] = {
    "",
    "Initial stage calculation",
    "Updated mesh calculation",
    "Elastic calculation",
    "Plastic calculation",
    "Consolidation calculation",
    "Viscous calculation",
    "Groundwater calculation",
    "Dynamic calculation",
    "Coupled analysis",
    "Transient",
    "Steady state",
};

constexpr TTexts ScaleGroups[] = {
    {"sgUndefined", "None"},
    {"sgDeformation", "Deformation"},
    {"sgConnectivityPlot", "Interface distance"},
    {"sgTotalDisplacement", "Total displacement"},
    {"sgIncrementalDisplacement", "Incremental displacement"},
    {"sgVelocity", "Velocity"},
    {"sgAcceleration", "Acceleration"},
    {"sgTotalStrain", "Total strain"},
    {"sgIncrementalStrain", "Incremental strain"},
    {"sgPhaseStrain", "Phase strain"},
    {"sgStress", "Stress"},
    {"sgFlow", "Flow"},
    {"sgOCR", "OCR"},
    {"sgGWHead", "Head"},
    {"sgSaturation", "Saturation"},
    {"sgTemperature", "Temperature"},
    {"sgForce", "Force"},
    {"sgMoment", "Moment"},
    {"sgE", "E"},
    {"sgC", "C"},
    {"sgPhi", "Phi"},
    {"sgVoidRatio", "Void ratio"},
    {"sgStateParameter", "State parameter"},
    {"sgPhaseDisplacement", "Phase displacement"},
    {"sgLoadPoint", "Point load"},
    {"sgWaterLoad", "Water load"},
    {"sgForcesLoad", "Load"},
    {"sgForcesForce", "Force"},
    {"sgAngle", "Angle"},
    {"sgPrescDispl", "Prescribed displacement"},
    {"sgAccelerationInG", "Acceleration in 'g'"},
    {"sgVolume", "Volume"},
    {"sgArea", "Area"},
    {"sgLoadLine", "Line load"},
    {"sgLoadArea", "Area load"},
    {"sgTemperaturePerLength", "Temperature per length"},
    {"sgStructuralForcesNormalForce", "Normal force"},
    {"sgStructuralForcesShearForce", "Shear force"},
    {"sgStructuralForcesBendingMoment", "Bending moment"},
};
static_assert(std::size(ScaleGroups) == ScaleGroupCount);

// The texts of one enumerator. An ordinal from a damaged file has none.
template <typename T, std::size_t N> T At(const T (&Table)[N], std::size_t Ordinal)
{
    // T{} is a null pointer for a plain text, a pair of null pointers for TTexts, and the
    // enumerator with ordinal 0 for an enumeration, such as fsNone or esNone. A negative int
    // becomes a huge std::size_t on the way in, so the one comparison rejects it as well.
    return Ordinal < N ? Table[Ordinal] : T{};
}

QString Text(const char* Text)
{
    // A null pointer, which At returns for an unknown ordinal, becomes a null QString, so callers
    // get an empty text.
    return QString::fromLatin1(Text);
}

QString Caption(const char* Caption)
{
    // The English text is all that TranslateText receives, so enumerators with equal captions also
    // share their translation.
    return TranslateText(Text(Caption));
}

// The last enumerator of that name, case-insensitive.
template <typename E> E Find(int Count, const QString& Identifier, E Unknown)
{
    // Going down from the end makes the higher ordinal win where identifiers are equal: of the
    // call types 9 and 10 it finds 10, catCalculationResultsPhase, and never catGenerateLines.
    for (int Ordinal = Count - 1; Ordinal >= 0; --Ordinal)
        if (IdentifierOf(E(Ordinal)).compare(Identifier, Qt::CaseInsensitive) == 0)
            return E(Ordinal);
    return Unknown;
}

} // namespace

QString CaptionOf(TCallType CallType)
{
    return Caption(At(CallTypes, CallType).Caption);
}

QString IdentifierOf(TCallType CallType)
{
    return Text(At(CallTypes, CallType).Identifier);
}

TCallType StrToCallType(const QString& Text)
{
    return Find(std::size(CallTypes), Text, catUndefined);
}

QString CaptionOf(TStructureType StructureType)
{
    return Caption(At(StructureTypeCaptions, StructureType));
}

QString CaptionOf(TElementType ElementType)
{
    return Caption(At(ElementTypes, ElementType).Caption);
}

QString IdentifierOf(TElementType ElementType)
{
    return Text(At(ElementTypes, ElementType).Identifier);
}

TElementType StructureTypeToElementType(TStructureType StructureType)
{
    return At(StructureElementTypes, StructureType);
}

TStructureType ElementTypeToStructureType(bool Is3D, TElementType ElementType)
{
    // For an ordinal outside the table both kinds are zero, which is fsNone, so the caller needs
    // no check of its own.
    const TElementTexts Texts = At(ElementTypes, ElementType);
    return Is3D ? Texts.StructureType3D : Texts.StructureType2D;
}

TStructureTypeSet ElementTypesToStructureTypes(bool Is3D, const TModelComponentSet& ElementTypes)
{
    TStructureTypeSet Result;
    // Several element types can fall together: esSoil_Tr_Front and esSoil_Tr_Rear both add just
    // fsSoil. A type without a kind, such as esNode, adds fsNone, so the result may contain fsNone
    // and be non-empty even if no structure was given.
    ElementTypes.ForEach([&](TElementType Type) { Result.Include(ElementTypeToStructureType(Is3D, Type)); });
    return Result;
}

QString IdentifierOf(TCrossSectionType CrossSectionType)
{
    return Text(At(CrossSectionTypes, CrossSectionType));
}

TCrossSectionType StrToCrossSectionType(const QString& Text)
{
    return Find(std::size(CrossSectionTypes), Text, cstNone);
}

QString CaptionOf(TAnalysisType AnalysisType)
{
    return Caption(At(AnalysisTypeCaptions, AnalysisType));
}

QString CaptionOf(TCalculationType CalculationType)
{
    return Text(At(CalculationTypeCaptions, CalculationType));
}

TNSPType TableDataTypeToNSPType(TTableDataType TableDataType)
{
    // Indexed by TTableDataType. The first row is for tdtUndefined, which counts as nodes, just
    // like an ordinal beyond the table, because nspNode is 0. No table type leads to
    // nspSoilParticles.
    static constexpr TNSPType Types[] = {nspNode,
                                         nspNode,
                                         nspStressPoint,
                                         nspStructureNode,
                                         nspStructureStressPoint,
                                         nspSoilElement,
                                         nspStructureElement};
    return At(Types, TableDataType);
}

QString CaptionOf(TScaleGroup ScaleGroup)
{
    return Caption(At(ScaleGroups, ScaleGroup).Caption);
}

QString IdentifierOf(TScaleGroup ScaleGroup)
{
    return Text(At(ScaleGroups, ScaleGroup).Identifier);
}

QString PlasticPointCaption(int State)
{
    // Indexed by the plain code itself; a code outside the table gives an empty caption through
    // At.
    static constexpr const char* Captions[] = {"Elastic", "Failure",         "Tension cut-off",
                                               "Cap",     "Cap + hardening", "Hardening"};
    // Starts at Failure, since there is no marked form of Elastic.
    static constexpr const char* Marked[] = {"Failure", "Tension cut-off", "Cap", "Cap + Hardening",
                                             "Hardening"};
    // Both the test and the two lookups below work on the code that PlainPlasticCode returns, so
    // it has to be replaced first.
    State = PlainPlasticCode(State);
    // The code InaccurateCodeOffset + Failure becomes index 0, "Failure", and the next one index
    // 1, "Tension cut-off". This lookup doesn't go through At, so it relies on
    // IsInaccuratePlasticCode accepting only the five codes that Marked covers. The asterisk is
    // added after translation and is not part of the text to translate.
    if (IsInaccuratePlasticCode(State))
        return Caption(Marked[State - InaccurateCodeOffset - int(TPlasticState::Failure)]) +
               QStringLiteral(" *");
    return Caption(At(Captions, State));
}
