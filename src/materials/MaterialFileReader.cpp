/*
 * Turns the named blocks of a binary materials file into sets of a material list. TReader works in
 * stages: its constructor takes the units and the number of material cases, ReadSets creates the
 * sets class by class, and later stages add IDs, names, extra values and case references. Those
 * stages find a set by its ID or its place in class order, so the sets must exist first. Records
 * of material cases become values in a case of their set or, when expanding, sets of their own
 * that FBaseOf ties to the original. TMaterialFileReader runs the stages in order.
 */
#include "materials/MaterialFileReader.h"

#include "core/objects/ObjectManager.h"
#include "core/text/FormatText.h"
#include "materials/MaterialClient.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"
#include "materials/soil/UserLibraries.h"
#include "storage/blocks/BinaryFile.h"

#include <QFileInfo>
#include <QHash>
#include <QScopeGuard>

namespace {
// Values of a block. What lies beyond its end reads as 0, and a missing block is empty.
template <typename T> class TValues
{
public:
    // Takes a pointer because a search gives null for a missing block. The view does not own the
    // values, so the file must outlive it.
    template <typename TBlock> explicit TValues(const TBlock* Block)
    {
        if (Block)
            FValues = Block->Values();
    }

    qint64 Count() const { return qint64(FValues.size()); }
    T operator[](qint64 Index) const
    {
        // Lets the record readers compute positions from counts in the file without checking each
        // one. Where 0 is a real setting, such as dsDrained, they compare with Count() to tell it
        // from a missing value.
        return Index >= 0 && Index < Count() ? FValues[std::size_t(Index)] : T{};
    }

private:
    std::span<const T> FValues;
};

// One record of a block: the base values of a new set, or its values in a material case.
struct TRecord
{
    // The set to fill. For a record of a material case that is not expanded, it is the same object
    // as Base.
    TSvkMaterial& Material;
    const TSvkMaterial& Base; // another one for a set that was made of a material case
    // The position among all records of the block, those of the material cases included.
    qint64 Index;
    qint64 BaseIndex; // of the record with the set's base values
    // BaseValue for a set of its own, also for an expanded one; otherwise the case, counted from
    // 0.
    int MaterialCase;
    bool IsBase() const { return MaterialCase == TSvkMaterial::BaseValue; }
    // Sets made of material cases have the limit that stands for no strength divided by a partial factor.
    bool IsElasticByItsBase() const { return &Material != &Base && Base.Choice(ppElasticity) == esElastic; }
};

// Pairs of a position in the record and the parameter stored there; positions left out, such as 2
// for plates, are not read. They must ascend, as ReadCurveSets takes the last one to find where
// the normal begins.
constexpr std::pair<qint64, TMatPropKind> SpringValues[] = {{0, ppEAL}};
constexpr std::pair<qint64, TMatPropKind> PlateValues[] = {{0, ppExx},  {1, ppEyy}, {3, ppNuxx}, {4, ppNuyy},
                                                           {5, ppNuxz}, {6, ppGxx}, {7, ppGyy},  {8, ppGxy},
                                                           {9, ppD},    {10, ppW3d}};
constexpr std::pair<qint64, TMatPropKind> BeamValues[] = {{0, ppE},   {1, ppA},  {2, ppIyy}, {3, ppIzz},
                                                          {4, ppIyz}, {5, ppNu}, {6, ppW3d}};
// Position 11 is left out because ReadPiles handles it apart, as the pile type.
constexpr std::pair<qint64, TMatPropKind> PileValues[] = {{0, ppE},
                                                          {1, ppA},
                                                          {2, ppIyy},
                                                          {3, ppIzz},
                                                          {4, ppIyz},
                                                          {5, ppNu},
                                                          {6, ppW3d},
                                                          {7, ppTtop},
                                                          {8, ppTbottom},
                                                          {9, ppFmax},
                                                          {10, ppTmax},
                                                          {12, ppRayleighAlpha},
                                                          {13, ppRayleighBeta}};
// These come from a section behind the piles in FSEPILP, whereas stiffness and strength come from
// ANCHORS.
constexpr std::pair<qint64, TMatPropKind> GroundAnchorValues[] = {
    {0, ppE}, {1, ppA}, {2, ppIyy}, {3, ppIzz}, {4, ppIyz}, {7, ppTtop}, {8, ppTbottom}};
constexpr std::pair<qint64, TMatPropKind> PileRowValues[] = {
    {0, ppE},        {1, ppW3d},           {2, ppA},
    {3, ppI},        {6, ppSize},          {7, ppThickness},
    {8, ppLSpacing}, {9, ppRayleighAlpha}, {10, ppRayleighBeta},
    {11, ppTtop},    {12, ppTbottom},      {13, ppFmax}};
// Kept apart because records of 18 values or fewer end before them.
constexpr std::pair<qint64, TMatPropKind> PileRowFactors[] = {
    {18, ppAxialSkinStiffnessFactor}, {19, ppLateralSkinStiffnessFactor}, {20, ppPileBaseStiffnessfactor}};
constexpr std::pair<qint64, TMatPropKind> DampingValues[] = {{0, ppRayleighAlpha}, {1, ppRayleighBeta}};

constexpr TMatPropKind SpringCurves[] = {ppXYListNu};
// In the order in which the points follow each other in the file. ReadCurveSets finds a curve by
// adding up the lengths of those before it, so another order would mix up their points.
constexpr TMatPropKind PlateCurves[] = {ppXYListNXXEpsilonXX, ppXYListNYYEpsilonYY, ppXYListQXYGammaXX,
                                        ppXYListQXZPsiXX,     ppXYListQYZPsiYX,     ppXYListMXXKappaXX,
                                        ppXYListMYYKappaYY,   ppXYListMXYKappaXY};
constexpr TMatPropKind BeamCurves[] = {ppXYListNEpsilon, ppXYListMYYKappa, ppXYListMZZKappa};
constexpr TMatPropKind Normals[] = {ppNormalX, ppNormalY, ppNormalZ};

class TReader
{
public:
    // Units named in the file replace those passed in, in the order length, force, time; with two
    // names, the time unit passed in stays. Without LOADCAN there are no material cases.
    TReader(const TBinaryFile& File, TSvkMaterialList& Materials, const TUnitConverter& Units, bool Expand)
        : FFile(File), FMaterials(Materials), FUnits(Units), FExpand(Expand)
    {
        if (const auto* Names = File.Find<TTextBlock>("UNITS__")) {
            static constexpr TUnit Quantities[] = {unLength, unForce, unTime};
            for (qint64 Index = 0; Index < std::min<qint64>(Names->Count(), std::size(Quantities)); ++Index)
                FUnits.SetProjectUnit(Quantities[Index], Names->GetStringValue(Index));
        }
        FLoadCases = std::max(Integers("LOADCAN")[0], 0);
    }

    qint64 LoadCases() const { return FLoadCases; }
    void ReadSets();
    // Returns the sets whose stored ID was already taken; they keep their own.
    std::vector<TSvkMaterial*> ReadUniqueIDs();
    void ReadIdentity();
    void ReadExtraValues();
    void ReadMaterialCases();

private:
    // An empty block counts as absent here, unlike in the checks that only use Find.
    bool Has(const char* Block) const
    {
        const auto* Bytes = FFile.Find<TByteBlock>(Block);
        return Bytes && Bytes->Count() > 0;
    }
    // Blocks are found by name and type together: FSEPILP has integers with counts and doubles
    // with values.
    TValues<std::int32_t> Integers(const char* Block) const
    {
        return TValues<std::int32_t>(FFile.Find<TIntegerBlock>(Block));
    }
    TValues<double> Doubles(const char* Block) const
    {
        return TValues<double>(FFile.Find<TDoubleBlock>(Block));
    }
    QStringList Texts(const char* Block) const
    {
        const auto* Found = FFile.Find<TTextBlock>(Block);
        return Found ? Found->Strings() : QStringList();
    }

    // Of a table of short texts in bytes.
    QStringList ShortTexts(const char* Block) const
    {
        const auto* Found = FFile.Find<TByteBlock>(Block);
        return Found ? Found->StringsFromValues() : QStringList();
    }

    // Reads the records of one block: first one for each new set, then the same again for each material case.
    // ClassOf(Index) returns the class of a new set.
    template <typename TClassOf, typename TRead>
    void ForEachRecord(qint64 Count, const char* NameBlock, TClassOf ClassOf, TRead Read);
    template <typename T, typename TRead>
    void ForEachRecordOf(qint64 Count, const char* NameBlock, TRead Read)
    {
        ForEachRecord(
            Count, NameBlock, [](qint64) -> const TClassInfo& { return T::StaticClass(); }, Read);
    }

    void SetValue(const TRecord& Record, TMatPropKind Kind, double Value) const
    {
        Record.Material.SetValueInLoadCaseFromSaved(Kind, Value, FUnits, Record.MaterialCase);
    }
    void SetValues(const TRecord& Record, std::span<const std::pair<qint64, TMatPropKind>> Kinds,
                   const TValues<double>& Values, qint64 First) const
    {
        for (const auto& [Position, Kind] : Kinds)
            SetValue(Record, Kind, Values[First + Position]);
    }
    void SetCurve(TSvkMaterial& Material, TMatPropKind Kind, const TValues<double>& Values, qint64 First,
                  qint64 Points) const;

    void ReadSoils();
    void ReadSoilModel(TMatSoil& Soil, const TSvkMaterial& Base, int FileModel);
    template <typename T> void ReadArrays(const char* NameBlock, const char* ValueBlock, int Length);
    static constexpr qint64 AnchorLength = 5, PileLength = 18;
    void ReadAnchors();
    void ReadAnchor(const TRecord& Record);
    void ReadGroundAnchor(const TRecord& Record, qint64 Number, qint64 Section);
    // The limit is compared in default units, so a force from the file is converted first.
    bool IsUnlimitedForce(double Force) const
    {
        return IsUnlimited(FUnits.ToDefault(unForce, Force), NoForceLimit);
    }
    template <typename T>
    void ReadCurveSets(const char* NameBlock, const char* ValueBlock,
                       std::span<const std::pair<qint64, TMatPropKind>> Kinds,
                       std::span<const TMatPropKind> Curves);
    void ReadPiles();
    static constexpr int StrideWithoutPoints = 5;
    // Points of the skin resistance behind a pile's values.
    qint64 SkinPoints(qint64 Pile) const
    {
        // A stride of 5 leaves no room for a count of points, so such piles have none.
        const auto Counts = Integers("FSEPILP");
        return Counts[1] == StrideWithoutPoints ? 0 : std::max(Counts[Counts[1] * Pile + 7], 0);
    }
    void ReadPileRows();
    void SetPileType(TSvkMaterial& Pile, int Code) const;

    // The set that the file names and identifies: the material itself, or the base of a material case.
    TSvkMaterial& BaseOf(TSvkMaterial& Material) const { return *FBaseOf.value(&Material, &Material); }
    // Every set with its place in the blocks that go through the classes of the file.
    std::vector<std::pair<TSvkMaterial*, qsizetype>> SetsInFileOrder() const;
    QHash<TUniqueID, TSvkMaterial*> SetsByID() const;
    template <typename T, typename TRead>
    void ForEachExtraRecord(const char* IDBlock, const char* ValueBlock, TRead Read);

    const TBinaryFile& FFile;
    TSvkMaterialList& FMaterials;
    TUnitConverter FUnits;
    bool FExpand;
    qint64 FLoadCases = 0;
    // Filled by ForEachRecord when expanding. ReadSets empties it if the file has enough IDs for
    // the whole list; BaseOf then returns the material itself, and each set has its own place in
    // the file.
    QHash<const TSvkMaterial*, TSvkMaterial*> FBaseOf; // of sets made of material cases

    // User-defined soils: texts are taken in turn, and a model's name is stored once per library.
    const QStringList FLibraryTexts = ShortTexts("DLLNAME"), FModelTexts = ShortTexts("SMODNAM");
    // How many texts have been taken. They follow the order of the soils, so soils must be read in
    // that order.
    int FUsedLibraryTexts = 0, FUsedModelTexts = 0;
    QHash<QString, QString> FModelNames;
};

// Count includes the records of material cases. With 2 cases and 12 records there are 4 sets, and
// record 9 holds the values of set 1 (9 % 4) in case 1 (9 / 4 - 1). When expanding, record 9
// becomes a set of its own with set 1 as its base. Records are passed to Read in ascending order,
// on which callers with records of varying length rely.
template <typename TClassOf, typename TRead>
void TReader::ForEachRecord(qint64 Count, const char* NameBlock, TClassOf ClassOf, TRead Read)
{
    const QStringList Texts = ShortTexts(NameBlock);
    // Rounds down, so records left over after the last full round are ignored unless expanding.
    const qint64 SetsInFile = Count / (FLoadCases + 1);
    const qint64 Sets = FExpand ? Count : SetsInFile;
    if (Sets <= 0)
        return;
    // Sets that were in the list before keep their places; the new ones start here.
    const int First = FMaterials.Count();
    for (qint64 Index = 0; Index < Sets * (FExpand ? 1 : FLoadCases + 1); ++Index) {
        const bool IsBase = Index < Sets;
        // If there are fewer records than one full round, each record is its own base.
        const qint64 BaseIndex = SetsInFile > 0 ? Index % SetsInFile : Index;
        if (IsBase)
            FMaterials.CreateMaterial(ClassOf(Index));
        // Exists by now, as BaseIndex is at most Index and a new set is created just before.
        TSvkMaterial& Base = *FMaterials.GetMaterial(First + int(BaseIndex));
        TSvkMaterial& Material = IsBase ? *FMaterials.GetMaterial(First + int(Index)) : Base;
        if (&Material != &Base)
            FBaseOf.insert(&Material, &Base);
        // An expanded set without a text of its own gets the name of its base.
        if (const QString Name = Texts.value(Index, Texts.value(BaseIndex)); IsBase && !Name.isEmpty())
            Material.SetIdentification(Name);
        Read(TRecord{Material, Base, Index, BaseIndex,
                     IsBase ? TSvkMaterial::BaseValue : int(Index / Sets) - 1});
    }
}

void TReader::SetCurve(TSvkMaterial& Material, TMatPropKind Kind, const TValues<double>& Values, qint64 First,
                       qint64 Points) const
{
    const auto [X, Y] = CurveUnits(Kind);
    TMatTable Curve;
    // Cuts a count that goes beyond the block to whole pairs: with 10 values, First at 4 and 5
    // points claimed, (10 - 4) / 2 = 3 are read.
    Points = std::clamp<qint64>(Points, 0, std::max<qint64>(Values.Count() - First, 0) / 2);
    for (qint64 At = First; At < First + 2 * Points; At += 2) {
        // Cells hold x and y in turn, each converted by the unit of its own axis.
        Curve.Cells.push_back(FUnits.ToDefault(X, Values[At]));
        Curve.Cells.push_back(FUnits.ToDefault(Y, Values[At + 1]));
    }
    Material.SetTable(Kind, std::move(Curve));
}

// ReadAnchors must run before ReadPiles, which counts the ground anchors in the list to know how
// many records are piles. Plates of the 2D class are read only if the file names no 3D plates.
void TReader::ReadSets()
{
    ReadSoils();
    if (!Has("FSPLATN"))
        ReadArrays<TMatPlate2D>("BEAMNAM", "MINDLIN", 10);
    ReadArrays<TMatGeoGrid>("GEOTNAM", "GEOTEXT", 6);
    ReadAnchors();
    ReadCurveSets<TMatSpring>("FSSUP1N", "FSSUP1P", SpringValues, SpringCurves);
    ReadCurveSets<TMatPlate3D>("FSPLATN", "FSPLATP", PlateValues, PlateCurves);
    ReadCurveSets<TMatBeam>("FSBEAMN", "FSBEAMP", BeamValues, BeamCurves);
    ReadPiles();
    ReadPileRows();
    // A file may identify the sets of material cases, too.
    if (Texts("GUIDS__").size() >= FMaterials.Count())
        FBaseOf.clear();
}

// --- Soils: value k of record r lies at k times the number of records, plus r.

// Older files know three types of drainage; the first one counts that the soil model allows.
TDrainageSetting DrainageOfCode(const TMatSoil& Soil, int Code)
{
    // The row is the code less 1, and the first supported entry wins: code 2 means undrained (A),
    // failing that non-porous, then drained. With any other code the soil keeps its present
    // setting.
    static constexpr TDrainageSetting Candidates[][3] = {{dsDrained, dsNonPorous, dsUndrainedA},
                                                         {dsUndrainedA, dsNonPorous, dsDrained},
                                                         {dsNonPorous, dsDrained, dsUndrainedA}};
    if (Code >= 1 && Code <= 3)
        for (const TDrainageSetting Setting : Candidates[Code - 1])
            if (Soil.SupportsDrainage(Setting))
                return Setting;
    return Soil.Drainage();
}

void TReader::ReadSoils()
{
    constexpr int ValueCount = 200, TableAt = 120, TableCells = 20 * 3;
    // One number per record: the drainage code times 100 plus the file code of the soil model. 206
    // is drainage code 2 with hardening soil.
    const auto Codes = Integers("PROLAYS");
    const auto Block = Doubles("PROLAYS");
    const auto Drainage = Integers("PROLAYD"), Colours = Integers("DBASEID");
    const qint64 Count = Codes.Count();
    std::vector<double> Values(ValueCount);
    ForEachRecordOf<TMatSoil>(Count, "SOILNAM", [&](const TRecord& Record) {
        auto& Soil = static_cast<TMatSoil&>(Record.Material);
        const int Code = Codes[Record.Index], Stored = Drainage[Record.Index];
        // The count is checked because a missing value reads as 0, which is dsDrained.
        const bool IsStored = Record.Index < Drainage.Count() && Stored >= dsDrained && Stored <= dsNonPorous;
        // Comes before the drainage, because DrainageOfCode asks the soil which types it supports.
        if (Record.IsBase())
            ReadSoilModel(Soil, Record.Base, Code % 100);
        // Gathers the values of one record from all over the block: with 3 records, value 2 of
        // record 1 is at 2 * 3 + 1 = 7.
        for (int Index = 0; Index < ValueCount; ++Index)
            Values[std::size_t(Index)] = Block[Index * Count + Record.Index];
        Soil.Read([&] {
            const auto Table = std::span(Values).subspan(TableAt, TableCells);
            // 20 rows of 3 columns. The table belongs to the set and not to a case, so records of
            // cases leave it alone.
            if (Record.IsBase())
                Soil.SetTable(ppTablePsiPermSat, {3, {Table.begin(), Table.end()}});
            // Undrained values only last in a soil that is undrained already.
            if (Record.IsBase())
                Soil.SetDrainage(IsStored ? TDrainageSetting(Stored) : DrainageOfCode(Soil, Code / 100));
            Soil.LoadFromArrayOfDoubles(Values, FUnits, Record.MaterialCase);
            // A residual strength of its own comes with the extra values.
            Soil.SetValue(ppRInterRsdStrength, Soil.Value(ppRInter));
        });
        // The code of an older file only served while the values were loaded. Now that the soil
        // has them, its own recommendation replaces that setting.
        if (Record.IsBase() && !IsStored)
            Soil.SetDrainage(Soil.GetRecommendedDrainageSetting());
        // Uses BaseIndex, so that an expanded set takes the colour of its base. ReadIdentity may
        // replace it later.
        if (Record.BaseIndex < Colours.Count())
            Soil.SetColorValue(Colours[Record.BaseIndex]);
    });
}

// Library texts are taken once per set, model texts once per library and code: two soils with
// model 21 of the same library use up two of the former and one of the latter. An expanded set
// copies the library from its base; if it took a text, the soils after it would get the wrong
// ones.
void TReader::ReadSoilModel(TMatSoil& Soil, const TSvkMaterial& Base, int FileModel)
{
    constexpr int FirstUserDefined = 21;
    Soil.SetSoilModel(FileCodeToSoilModel(FileModel));
    if (Soil.SoilModel() != smvUserDefined)
        return;
    const QString Library =
        &Soil == &Base ? TUserDLLs::Installed().UnMangleFileName(FLibraryTexts.value(FUsedLibraryTexts++))
                       : Base.Text(ppUserDLLName);
    // A reference into the hash, so that a name found now also serves later soils with the same
    // library and code.
    QString& Model = FModelNames[Library + QString::number(FileModel)];
    if (Model.isEmpty()) {
        Model = FModelTexts.value(FUsedModelTexts);
        FUsedModelTexts += !Model.isEmpty();
    }
    Soil.SetText(ppUserDLLName, Library);
    Soil.SetText(ppUserModel, Model);
    // Counted from 0: code 23 is index 2.
    Soil.SetValue(ppUserDefinedIndex, FileModel - FirstUserDefined);
}

// --- Structural sets

template <typename T> void TReader::ReadArrays(const char* NameBlock, const char* ValueBlock, int Length)
{
    // Both blocks must be there; values without a block of names create no sets.
    const auto* Block = FFile.Find<TDoubleBlock>(ValueBlock);
    if (!Block || !FFile.Find<TByteBlock>(NameBlock))
        return;
    const auto Values = Block->Values();
    ForEachRecordOf<T>(Block->Count() / Length, NameBlock, [&](const TRecord& Record) {
        // Index stays below Count() / Length, so the part taken lies within the block.
        Record.Material.LoadFromArrayOfDoubles(Values.subspan(std::size_t(Record.Index) * Length, Length),
                                               FUnits, Record.MaterialCase);
        // Set after loading, so that the choice of the base stands whatever the divided limits
        // gave.
        if (Record.IsElasticByItsBase())
            Record.Material.SetValue(ppElasticity, esElastic);
    });
}

void TReader::ReadAnchors()
{
    const auto* Types = FFile.Find<TByteBlock>("ANCHTYP");
    const TValues<std::uint8_t> TypeIDs(Types);
    // Files without types have anchors of one class: ground anchors have names and a count of their own.
    const bool HasGroundAnchors = Has("FSANCHN"), IsOldForm = HasGroundAnchors && !Types;
    const char* NameBlock = IsOldForm ? "FSANCHN" : "ANCHNAM";
    if (!FFile.Find<TByteBlock>(NameBlock))
        return;
    const int DefaultType = GetAnchorTypeID(IsOldForm          ? TMatGroundAnchor::StaticClass()
                                            : HasGroundAnchors ? TMatAnchor3D::StaticClass()
                                                               : TMatAnchor2D::StaticClass());
    const auto ClassOf = [&](qint64 Index) -> const TClassInfo& {
        // The file may give types for the sets alone, which are then repeated for the cases: with
        // 4 types, record 9 uses the one at 1.
        return GetAnchorClass(TypeIDs.Count() > 0 ? TypeIDs[Index % TypeIDs.Count()] : DefaultType);
    };
    qint64 Count = Doubles("ANCHORS").Count() / AnchorLength;
    // The stored count can lower the number of anchors but not raise it above the values present.
    if (IsOldForm)
        Count = std::clamp<qint64>(Integers("FSANCHP")[0], 0, Count);

    // Counts records and not sets, since a ground anchor has a section in FSEPILP for each
    // material case, too.
    qint64 GroundAnchors = 0;
    for (qint64 Index = 0; Index < Count; ++Index)
        GroundAnchors += &ClassOf(Index) == &TMatGroundAnchor::StaticClass();
    // Their sections lie behind those of the piles.
    const qint64 SectionValues = Doubles("FSEPILP").Count();
    qint64 Sections = 0;
    // The first integer of FSEPILP covers piles and ground anchors together. A pile takes 18
    // values and two more per skin point, so two piles with 0 and 3 points put the first anchor
    // section at 18 + 24 = 42 and the next at 60. The loop also ends once the sum reaches the
    // number of values, however large the stored count is.
    for (qint64 Pile = Integers("FSEPILP")[0] - GroundAnchors; Pile-- > 0 && Sections < SectionValues;)
        Sections += PileLength + 2 * SkinPoints(Pile);

    // Advances for records of cases as well, to keep in step with the sections.
    qint64 GroundAnchor = 0;
    ForEachRecord(Count, NameBlock, ClassOf, [&](const TRecord& Record) {
        if (!Record.Material.Is<TMatGroundAnchor>())
            return ReadAnchor(Record);
        ReadGroundAnchor(Record, GroundAnchor, Sections + GroundAnchor * PileLength);
        ++GroundAnchor;
    });
}

// Works on a copy of the record, as both limits must be multiplied by the spacing before they are
// judged and loaded: 50 kN/m at a spacing of 2 m is 100 kN per anchor.
void TReader::ReadAnchor(const TRecord& Record)
{
    const auto Values = Doubles("ANCHORS");
    double Anchor[AnchorLength];
    for (qint64 Index = 0; Index < AnchorLength; ++Index)
        Anchor[Index] = Values[Record.Index * AnchorLength + Index];
    // Forces are stored per length of the wall.
    const double Spacing = Anchor[2];
    Anchor[1] *= Spacing;
    Anchor[3] *= Spacing;
    // Elastic needs both limits to be unlimited; a single finite one makes the set elastoplastic.
    // Records of cases leave the choice as it is.
    if (Record.IsBase())
        Record.Material.SetValue(ppElasticity, Record.IsElasticByItsBase() || (IsUnlimitedForce(Anchor[1]) &&
                                                                               IsUnlimitedForce(Anchor[3]))
                                                   ? esElastic
                                                   : esElastoPlastic);
    Record.Material.LoadFromArrayOfDoubles(Anchor, FUnits, Record.MaterialCase);
}

// Number counts the ground anchors only.
void TReader::ReadGroundAnchor(const TRecord& Record, qint64 Number, qint64 Section)
{
    const auto Anchors = Doubles("ANCHORS");
    const auto Settings = Integers("FSANCHP");
    const double Stiffness = Anchors[Record.Index * AnchorLength],
                 Strength = Anchors[Record.Index * AnchorLength + 1];
    Record.Material.Read([&] {
        // The record of the base comes first, so its choice is already known.
        if (&Record.Material != &Record.Base)
            Record.Material.SetValue(ppElasticity, Record.Base.Choice(ppElasticity));
        else if (Record.IsBase()) {
            // Settings start behind two leading integers. One beyond the block would read as 0,
            // which is esElastic, so the count is checked as well. Without a usable setting the
            // strength decides.
            const int Setting = Settings[2 + Number];
            const bool IsStored =
                2 + Number < Settings.Count() && Setting >= esElastic && Setting <= esElastoPlastic;
            Record.Material.SetValue(ppElasticity, IsStored                     ? Setting
                                                   : IsUnlimitedForce(Strength) ? esElastic
                                                                                : esElastoPlastic);
        }
        SetValue(Record, ppEAAnchor, Stiffness);
        SetValue(Record, ppFmaxAnchor, Strength);
        SetValues(Record, GroundAnchorValues, Doubles("FSEPILP"), Section);
    });
}

// Springs, beams and 3D plates: values, the normal, and the points of their curves.
template <typename T>
void TReader::ReadCurveSets(const char* NameBlock, const char* ValueBlock,
                            std::span<const std::pair<qint64, TMatPropKind>> Kinds,
                            std::span<const TMatPropKind> Curves)
{
    const auto Counts = Integers(ValueBlock);
    const auto Values = Doubles(ValueBlock);
    if (!FFile.Find<TByteBlock>(NameBlock) || Values.Count() == 0)
        return;
    // The last beam value is at 6, so the normal lies at 7 to 9 and the points start at 10.
    const qint64 NormalAt = Kinds.back().first + 1, CurvesAt = NormalAt + qint64(std::size(Normals));
    const qint64 Stride = Counts[1];
    qint64 First = 0;
    // A record has at least CurvesAt values, which limits a stored count that is too high for the
    // block.
    ForEachRecordOf<T>(
        std::min<qint64>(Counts[0], Values.Count() / CurvesAt), NameBlock, [&](const TRecord& Record) {
            Record.Material.Read([&] {
                SetValues(Record, Kinds, Values, First);
                qint64 Position = First + CurvesAt;
                for (std::size_t Curve = 0; Curve < Curves.size(); ++Curve) {
                    // With a stride of 8, the count for curve 1 of record 2 is at 8 * 2 + 4 + 1 =
                    // 21.
                    const qint64 Points = std::max(Counts[Stride * Record.Index + 4 + qint64(Curve)], 0);
                    if (Record.IsBase()) {
                        SetCurve(Record.Material, Curves[Curve], Values, Position, Points);
                        Record.Material.SetValue(ppIsLinear, Points == 0);
                    }
                    // Records of cases use no points, but theirs must be stepped over, too, to
                    // reach the next record.
                    Position += 2 * Points;
                }
                if (Record.IsBase())
                    for (std::size_t Axis = 0; Axis < std::size(Normals); ++Axis)
                        Record.Material.SetValue(Normals[Axis], Values[First + NormalAt + qint64(Axis)]);
                // Records vary in length, so the next one starts where the last curve of this one
                // ended.
                First = Position;
            });
        });
}

// Codes 1 to 3 follow the enum, so 2 is pptCircularTube (1). Any other code, 0 included, means
// user-defined and leaves the predefined type as it was.
void TReader::SetPileType(TSvkMaterial& Pile, int Code) const
{
    const bool Predefined = Code >= 1 && Code <= 3;
    Pile.SetValue(ppPileType, Predefined ? ptPredefined : ptUserDefined);
    if (Predefined)
        Pile.SetValue(ppPredefinedPileType, Code - 1);
}

void TReader::ReadPiles()
{
    const auto Counts = Integers("FSEPILP");
    const auto Values = Doubles("FSEPILP");
    if (!FFile.Find<TByteBlock>("FSEPILN"))
        return;
    // The count in FSEPILP includes these records, so they are subtracted to leave the piles. When
    // expanding, each record is a set; otherwise a set stands for its base record and one per
    // case, so 2 anchors with 2 cases make 6.
    const qint64 GroundAnchors =
        qint64(FilterMaterials(FMaterials, {&TMatGroundAnchor::StaticClass()}).size()) *
        (FExpand ? 1 : FLoadCases + 1);
    qint64 First = 0;
    ForEachRecordOf<TMatEmbeddedPile>(
        std::min<qint64>(Counts[0] - GroundAnchors, Values.Count() / PileLength), "FSEPILN",
        [&](const TRecord& Record) {
            Record.Material.Read([&] {
                SetValues(Record, PileValues, Values, First);
                const qint64 Points = SkinPoints(Record.Index);
                if (Record.IsBase()) {
                    const double Type = Values[First + 11];
                    // The range is tested before rounding, so a stray large number is not
                    // converted to an int. 0 leads to a user-defined pile.
                    SetPileType(Record.Material, Type > 0 && Type < 4 ? int(std::lround(Type)) : 0);
                    // Files without room for points know linear resistance only, hence the 1.
                    const int Resistance =
                        Counts[1] == StrideWithoutPoints ? 1 : Counts[Counts[1] * Record.Index + 8];
                    Record.Material.SetValue(ppSkinResistance, Resistance == 1   ? ipsrLinear
                                                               : Resistance == 2 ? ipsrMultiLinear
                                                                                 : ipsrLayerDepended);
                    SetCurve(Record.Material, ppXYListMultiLinear, Values, First + PileLength, Points);
                }
                // Also done for records of cases, or the next pile would be read from the wrong
                // place.
                First += PileLength + 2 * Points;
            });
        });
}

void TReader::ReadPileRows()
{
    constexpr qint64 MinLength = 14, LengthWithoutFactors = 18, IntegersAt = 2, StrideWithFactors = 9;
    // The variable hides the method of the same name, hence the qualified call.
    const auto Integers = TReader::Integers("EMBEAMN");
    const auto Values = Doubles("EMBEAMP");
    if (!FFile.Find<TByteBlock>("EBEANAM"))
        return;
    const qint64 Stride = Integers[1];
    qint64 First = 0;
    ForEachRecordOf<TMatEmbeddedPile2D>(
        std::min<qint64>(Integers[0], Values.Count() / MinLength), "EBEANAM", [&](const TRecord& Record) {
            const qint64 At = IntegersAt + Stride * Record.Index;
            // Two integers add up to the length of the record: 18 and 3 give 21 values, which is
            // enough to include the stiffness factors. A negative sum becomes 0, so that First
            // cannot move back.
            const qint64 Length = std::max<qint64>(qint64(Integers[At]) + Integers[At + 1], 0);
            Record.Material.Read([&] {
                if (Record.IsBase()) {
                    const int Type = Integers[At + 2];
                    // Unlike in ReadPiles, an unknown code ends the loading with an exception.
                    if (Type < 0 || Type > 3)
                        throw EMaterial(FormatText(u"Unexpected pile type: %d", Type));
                    SetPileType(Record.Material, Type);
                    // The flag at 8 exists from a stride of 9 on; shorter entries mean default
                    // factors.
                    Record.Material.SetValue(ppDefaultStiffnessFactors,
                                             Stride < StrideWithFactors || Integers[At + 8] == 0);
                }
                SetValues(Record, PileRowValues, Values, First);
                // The value read as ppI also serves as ppIyy and ppIzz.
                for (const TMatPropKind Kind : {ppIyy, ppIzz})
                    SetValue(Record, Kind, Values[First + 3]);
                if (Length > LengthWithoutFactors)
                    SetValues(Record, PileRowFactors, Values, First);
                First += Length;
            });
        });
}

// --- What belongs to sets of every class, in the fixed order of the classes

std::vector<std::pair<TSvkMaterial*, qsizetype>> TReader::SetsInFileOrder() const
{
    // Numbers the bases as they first appear; an expanded set shares the number of its base,
    // because the file has one entry for both. For A, a set made of A, and B, the places are 0, 0
    // and 1.
    std::vector<std::pair<TSvkMaterial*, qsizetype>> Result;
    QHash<const TSvkMaterial*, qsizetype> Places;
    for (TSvkMaterial* Material : SortedMaterials(FMaterials)) {
        const TSvkMaterial* Base = &BaseOf(*Material);
        if (!Places.contains(Base))
            Places.insert(Base, Places.size());
        Result.emplace_back(Material, Places.value(Base));
    }
    return Result;
}

QHash<TUniqueID, TSvkMaterial*> TReader::SetsByID() const
{
    QHash<TUniqueID, TSvkMaterial*> Result;
    for (TSvkMaterial* Material : MaterialsOfType<TSvkMaterial>(FMaterials))
        Result.insert(Material->UniqueID(), Material);
    return Result;
}

std::vector<TSvkMaterial*> TReader::ReadUniqueIDs()
{
    std::vector<TSvkMaterial*> Known;
    // Starts with the IDs of the sets in the list and grows as IDs are given out, so an ID
    // repeated within the file is noticed, too.
    QHash<TUniqueID, TSvkMaterial*> Owners = SetsByID();
    const QStringList IDs = Texts("GUIDS__");
    for (const auto& [Material, Place] : SetsInFileOrder()) {
        const TSvkMaterial* Base = &BaseOf(*Material);
        const TUniqueID ID{QUuid(IDs.value(Place))};
        if (ID.IsEmpty())
            continue;
        // An expanded set finds its base as the owner; it then keeps its own ID and is not
        // reported. Another owner means that the ID was taken.
        if (const TSvkMaterial* Owner = Owners.value(ID); !Owner) {
            Material->SetUniqueID(ID);
            Owners.insert(ID, Material);
        } else if (Owner != Base)
            Known.push_back(Material);
    }
    return Known;
}

void TReader::ReadIdentity()
{
    const auto Sets = SetsInFileOrder();
    const QStringList Names = Texts("NAMES__"), Comments = Texts("COMMENT"), Indices = Texts("MATINDX");
    const auto Colours = Integers("COLOURS");
    // The number of sets less that of expanded ones is the number of places. With fewer colours
    // than places none is used, as the missing ones would read as 0.
    const bool HasColours =
        !FFile.Find<TIntegerBlock>("COLORS_") && Colours.Count() >= std::ssize(Sets) - FBaseOf.size();
    for (const auto& [Material, Place] : Sets) {
        if (const QString Name = Names.value(Place); !Name.isEmpty())
            Material->SetName(Name);
        if (const QString Comment = Comments.value(Place); !Comment.isEmpty())
            Material->SetComments(Comment);
        if (HasColours)
            Material->SetColorValue(Colours[Place]);
    }
    const auto ByID = SetsByID();
    // The position in MATINDX is the index, and the text is the ID of its set. An index is marked
    // even if its set is not in the list.
    for (qsizetype Number = 0; Number < Indices.size(); ++Number) {
        FMaterials.MarkMatIndexAsUsed(int(Number));
        if (TSvkMaterial* Material = ByID.value(TUniqueID{QUuid(Indices[Number])}))
            Material->SetMatIndex(int(Number));
    }
}

template <typename T, typename TRead>
void TReader::ForEachExtraRecord(const char* IDBlock, const char* ValueBlock, TRead Read)
{
    constexpr qint64 Length = 50;
    const QStringList IDs = Texts(IDBlock);
    const auto Values = Doubles(ValueBlock);
    QHash<TUniqueID, qint64> Records;
    // If an ID occurs twice, its last record counts.
    for (qint64 Index = 0; Index < std::min<qint64>(IDs.size(), Values.Count() / Length); ++Index)
        Records.insert(TUniqueID{QUuid(IDs[Index])}, Index);
    for (T* Material : MaterialsOfType<T>(FMaterials)) {
        const TSvkMaterial& Base = BaseOf(*Material);
        // Searched by the ID of the base, so that expanded sets share the extra values of their
        // base.
        const qint64 Index = Records.value(Base.UniqueID(), -1);
        if (Index < 0)
            continue;
        Material->Read([&] {
            Read(TRecord{*Material, Base, Index, Index, TSvkMaterial::BaseValue}, Values, Index * Length);
        });
    }
}

void TReader::ReadExtraValues()
{
    using TDoubles = TValues<double>;
    const auto ReadEndBearing = [](const TRecord& Record, const TDoubles& Values, qint64 First) {
        Record.Material.SetValue(ppIsEndBearing, std::trunc(Values[First + 2]) == 1);
    };
    const auto ReadDamping = [this](const TRecord& Record, const TDoubles& Values, qint64 First) {
        SetValues(Record, DampingValues, Values, First);
    };
    // 2D and 3D plates share these blocks; the ID tells which record belongs to which plate.
    ForEachExtraRecord<TMatPlate2D>("PLATXID", "PLATXVL", ReadEndBearing);
    ForEachExtraRecord<TMatPlate3D>("PLATXID", "PLATXVL",
                                    [&](const TRecord& Record, const TDoubles& Values, qint64 First) {
                                        ReadDamping(Record, Values, First);
                                        ReadEndBearing(Record, Values, First);
                                    });
    ForEachExtraRecord<TMatBeam>("BEAMXID", "BEAMXVL", ReadDamping);
    ForEachExtraRecord<TMatSoil>(
        "SOILXID", "SOILXVL", [&](const TRecord& Record, const TDoubles& Values, qint64 First) {
            // Replaces the copy of ppRInter that ReadSoils put here. Soils without a record keep
            // that copy.
            SetValue(Record, ppRInterRsdStrength, Values[First]);
            Record.Material.SetValue(ppConsiderGapClosure, std::round(Values[First + 1]) != 0);
        });
    ForEachExtraRecord<TMatAnchor>(
        "ANCHXID", "ANCHXVL", [&](const TRecord& Record, const TDoubles& Values, qint64 First) {
            TSvkMaterial& Anchor = Record.Material;
            const double Setting = std::trunc(Values[First]);
            // This can also choose residual strength (2), which ReadAnchors does not give. A
            // number outside the choices leaves the setting as it was.
            if (Setting >= 0 && Setting < double(ChoiceTexts(ppElasticity).size()))
                Anchor.SetValue(ppElasticity, Setting);
            SetValue(Record, ppAnchrResidualTensPerLength, Values[First + 1]);
            SetValue(Record, ppAnchrResidualCompPerLength, Values[First + 2]);
            // Taken from the set, so the anchors must have been loaded before. The residual forces
            // in the file are per length of wall: 30 kN/m at a spacing of 2.5 m gives 75 kN per
            // anchor.
            const double Spacing = Anchor.Value(ppLSpacing);
            Anchor.SetValue(ppAnchrResidualTens, Spacing * Anchor.Value(ppAnchrResidualTensPerLength));
            Anchor.SetValue(ppAnchrResidualComp, Spacing * Anchor.Value(ppAnchrResidualCompPerLength));
        });
}

void TReader::ReadMaterialCases()
{
    const QStringList IDs = Texts("MATCASE");
    const auto ByID = SetsByID();
    // A row is the ID of a set followed by one ID per case: with 2 cases, the sets are at 0, 3, 6
    // and so on. The full number of cases counts here even if it exceeds MaxMaterialCases, or
    // later rows would be misread.
    const qsizetype Length = FLoadCases + 1;
    // An incomplete row at the end is ignored.
    for (qsizetype Row = 0; Row + Length <= IDs.size(); Row += Length)
        if (TSvkMaterial* Material = ByID.value(TUniqueID{QUuid(IDs[Row])}))
            for (int Case = 0; Case < std::min<qint64>(FLoadCases, TSvkMaterial::MaxMaterialCases); ++Case)
                if (const TUniqueID ID{QUuid(IDs[Row + 1 + Case])}; !ID.IsEmpty())
                    Material->SetLoadCaseRef(Case, ID.AsText());
}
} // namespace

TMaterialFileReader::TMaterialFileReader(const QString& MaterialFileName, const TUnitConverter& Units)
    : FMaterialFileName(MaterialFileName), FStorageUnitConverter(Units)
{
}

// A missing file is not an error: the list is cleared if asked, and the number of project cases
// stays as it is.
void TMaterialFileReader::Read(TSvkMaterialList& Materials, bool ClearMaterials,
                               TMaterialFileReaderSettings Settings)
{
    if (QFileInfo::exists(FMaterialFileName))
        return Read(TBinaryFile(FMaterialFileName), Materials, ClearMaterials, Settings);
    if (ClearMaterials)
        Materials.Clear();
}

void TMaterialFileReader::Read(const TBinaryFile& File, TSvkMaterialList& Materials, bool ClearMaterials,
                               TMaterialFileReaderSettings Settings)
{
    // Comes before the list is touched, so an exception from here would leave it as it was.
    File.CheckProblems();
    // Nobody wants to undo what a file said.
    TSvkObjectManager* Manager = Materials.ObjectManager();
    if (Manager)
        Manager->LockRevert();
    // Also runs if reading throws, for instance on an unexpected pile type.
    const auto Unlock = qScopeGuard([Manager] {
        if (Manager)
            Manager->UnlockRevert();
    });
    // Ends before the guard above runs, as locals are destroyed in reverse order, so the update is
    // closed while reverting is still locked.
    const TUpdateBlock Block(Materials);
    if (ClearMaterials)
        Materials.Clear();
    TReader Reader(File, Materials, FStorageUnitConverter, Settings.Has(frsExpandLoadCases));
    Reader.ReadSets();
    std::vector<TSvkMaterial*> Known;
    // frsDontReadGUIDs only has an effect if the list is not cleared. Without this step Known
    // stays empty, and no set is removed at the end.
    if (ClearMaterials || !Settings.Has(frsDontReadGUIDs))
        Known = Reader.ReadUniqueIDs();
    Reader.ReadIdentity();
    // Finds its records by ID, so it has to follow ReadUniqueIDs.
    Reader.ReadExtraValues();
    if (!Settings.Has(frsDontSetNumberOfLoadCases)) {
        // Sets the number in the instance of this thread if it has one, otherwise in the shared
        // one, and caps it at what a set can hold.
        GetMaterialClient().ProjectMaterialCases.SetNumber(
            int(std::min<qint64>(Reader.LoadCases(), TSvkMaterial::MaxMaterialCases)));
        Reader.ReadMaterialCases();
    }
    // Removal comes last, because the places by which ReadIdentity finds names and colours count
    // these sets as well.
    if (Settings.Has(frsIgnoreMaterialsWithAlreadyUsedUniqueIDs))
        for (const TSvkMaterial* Material : Known)
            Materials.Remove(*Material);
}
