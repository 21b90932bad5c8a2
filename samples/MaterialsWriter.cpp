/*
 * Writes the material sets of a project into named blocks of a binary file. WriteMaterials makes
 * one TWriter and has it go through the kinds of set in turn. For a kind, the names go into one
 * block and the numbers into others in the same order, and a kind without sets gets none. Further
 * values go into separate blocks that carry the unique ID of their set. What a number means
 * follows from its place in the record, so unused places are filled with 0.
 */
#include "samples/MaterialsWriter.h"

#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"
#include "storage/blocks/BinaryFile.h"

#include <algorithm>

namespace {
class TWriter
{
public:
    TWriter(const TSvkMaterialList& Materials, TBinaryFile& File) : FMaterials(Materials), FFile(File)
    {
        // Values are converted to these units, so they are set before any material is written and
        // must match the UNITS__ block.
        FUnits.SetProjectUnit(unForce, QStringLiteral("kN"));
        FUnits.SetProjectUnit(unTime, QStringLiteral("day"));
        Texts("UNITS__", {QStringLiteral("m"), QStringLiteral("kN"), QStringLiteral("day")});
        Integers("LOADCAN", {0});
    }

    void WriteSoils()
    {
        constexpr int ValueCount = 200;
        // Sets writes the name block as well as returning the sets; the value blocks below follow
        // its order.
        const auto Soils = Sets<TMatSoil>("SOILNAM");
        if (Soils.empty())
            return;
        // All sets' first value, then all sets' second value ...
        std::vector<double> Values(Soils.size() * ValueCount);
        std::vector<int> Codes, Drainage;
        QStringList Libraries, Models;
        for (std::size_t Set = 0; Set < Soils.size(); ++Set) {
            const TMatSoil& Soil = *Soils[Set];
            auto Record = Soil.SaveToArrayOfDoubles(ValueCount, FUnits);
            const TMatProperty* Table = Soil.GetParameter(ppTablePsiPermSat);
            // The table takes places 120 to 179 of the record. A table with more than 60 cells is
            // left out, since it would run into the places behind.
            if (Table && Table->Table().Cells.size() <= 60)
                std::ranges::copy(Table->Table().Cells, Record.begin() + 120);
            // With 3 sets, value 2 of set 1 lands at 2 * 3 + 1 = 7.
            for (std::size_t Index = 0; Index < ValueCount; ++Index)
                Values[Index * Soils.size() + Set] = Record[Index];
            // One code holds drainage and model: the hundreds are 1 for drained, 3 for non-porous
            // and 2 for the rest, so a drained set with model code 4 becomes 104. User-defined
            // models add their index to the model code.
            const int OldDrainage = Soil.Drainage() == dsDrained ? 1 : Soil.Drainage() == dsNonPorous ? 3 : 2;
            const bool IsUser = Soil.SoilModel() == smvUserDefined;
            Codes.push_back(100 * OldDrainage + SoilModelToFileCode(Soil.SoilModel()) +
                            (IsUser ? Soil.Choice(ppUserDefinedIndex) : 0));
            // The full drainage type, since the 2 above lumps several together.
            Drainage.push_back(Soil.Drainage());
            // These lists have an entry per user-defined set only, so their places don't match
            // those of the soil names.
            if (IsUser) {
                Libraries << Soil.Text(ppUserDLLName);
                Models << Soil.Text(ppUserModel);
            }
        }
        Integers("PROLAYS", Codes);
        Integers("PROLAYD", Drainage);
        // PROLAYS names both an integer block and a double block; they differ by type.
        Doubles("PROLAYS", Values);
        if (!Libraries.isEmpty()) {
            Names("DLLNAME", Libraries);
            Names("SMODNAM", Models);
        }
        Extra(Soils, "SOILXID", "SOILXVL", [this](const TMatSoil& Soil) {
            return std::vector{V(Soil, ppRInterRsdStrength), V(Soil, ppConsiderGapClosure)};
        });
    }

    template <typename T> void WriteArrays(const char* NameBlock, const char* ValueBlock, int Length)
    {
        std::vector<double> Values;
        // Sets follow one another whole here, Length values each, unlike the soils. The call to
        // Sets is also what writes the names.
        for (const T* Set : Sets<T>(NameBlock))
            Append(Values, Set->SaveToArrayOfDoubles(Length, FUnits));
        if (!Values.empty())
            Doubles(ValueBlock, Values);
    }

    void WritePlateEnds()
    {
        // The names went out with WriteArrays, so MaterialsOfType is used instead of Sets, which
        // would write them again. End bearing comes third, as in Write3DPlates, behind zeros in
        // the places of the Rayleigh values.
        Extra(MaterialsOfType<TMatPlate2D>(FMaterials), "PLATXID", "PLATXVL",
              [this](const TMatPlate2D& Plate) {
                  return std::vector{0.0, 0.0, V(Plate, ppIsEndBearing)};
              });
    }

    // Ground anchors also have a section, which lies behind those of the piles.
    void WriteAnchors()
    {
        const auto Anchors =
            FilterMaterials(FMaterials, {&TMatAnchor2D::StaticClass(), &TMatAnchor3D::StaticClass(),
                                         &TMatGroundAnchor::StaticClass()});
        if (Anchors.empty())
            return;
        QStringList Identifications;
        std::vector<double> Values;
        auto& Types = FFile.Add<TByteBlock>("ANCHTYP");
        for (const TSvkMaterial* Anchor : Anchors) {
            Identifications << Anchor->Identification();
            Types.Add(std::uint8_t(GetAnchorTypeID(Anchor->Class())));
            // Each anchor gets five values, with zeros to fill up those of ground anchors. For the
            // others, EA and the two limit forces are spread over the spacing: an EA of 100000 at
            // a spacing of 2.5 is written as 40000.
            if (const double Spacing = V(*Anchor, ppLSpacing); Anchor->Is<TMatGroundAnchor>())
                Append(Values, {V(*Anchor, ppEAAnchor), V(*Anchor, ppFmaxAnchor), 0, 0, 0});
            else
                Append(Values, {V(*Anchor, ppEA) / Spacing, V(*Anchor, ppMaxTens) / Spacing, Spacing,
                                V(*Anchor, ppMaxComp) / Spacing, V(*Anchor, ppAnchrResidualTens)});
        }
        Names("ANCHNAM", Identifications);
        Doubles("ANCHORS", Values);
        Extra(MaterialsOfType<TMatAnchor>(FMaterials), "ANCHXID", "ANCHXVL",
              [this](const TMatAnchor& Anchor) {
                  const double Spacing = V(Anchor, ppLSpacing);
                  return std::vector{V(Anchor, ppElasticity), V(Anchor, ppAnchrResidualTens) / Spacing,
                                     V(Anchor, ppAnchrResidualComp) / Spacing};
              });
    }

    void WriteSprings()
    {
        WriteCurveSets<TMatSpring>("FSSUP1N", "FSSUP1P", {ppXYListNu}, [this](const TMatSpring& Spring) {
            return std::vector{V(Spring, ppEAL)};
        });
    }
    void Write3DPlates()
    {
        // The order of the curves here sets the order of their row counts and cells. The 0 in
        // third place keeps the later values in position.
        const auto Plates = WriteCurveSets<TMatPlate3D>(
            "FSPLATN", "FSPLATP",
            {ppXYListNXXEpsilonXX, ppXYListNYYEpsilonYY, ppXYListQXYGammaXX, ppXYListQXZPsiXX,
             ppXYListQYZPsiYX, ppXYListMXXKappaXX, ppXYListMYYKappaYY, ppXYListMXYKappaXY},
            [this](const TMatPlate3D& Plate) {
                return std::vector{V(Plate, ppExx),  V(Plate, ppEyy),  0.0,
                                   V(Plate, ppNuxx), V(Plate, ppNuyy), V(Plate, ppNuxz),
                                   V(Plate, ppGxx),  V(Plate, ppGyy),  V(Plate, ppGxy),
                                   V(Plate, ppD),    V(Plate, ppW3d)};
            });
        Extra(Plates, "PLATXID", "PLATXVL", [this](const TMatPlate3D& Plate) {
            return std::vector{V(Plate, ppRayleighAlpha), V(Plate, ppRayleighBeta), V(Plate, ppIsEndBearing)};
        });
    }
    void WriteBeams()
    {
        // A beam's record is 7 values, 3 normal components and then the cells of its three curves,
        // which a linear beam leaves out.
        const auto Beams = WriteCurveSets<TMatBeam>(
            "FSBEAMN", "FSBEAMP", {ppXYListNEpsilon, ppXYListMYYKappa, ppXYListMZZKappa},
            [this](const TMatBeam& Beam) {
                return std::vector{V(Beam, ppE),   V(Beam, ppA),  V(Beam, ppIyy), V(Beam, ppIzz),
                                   V(Beam, ppIyz), V(Beam, ppNu), V(Beam, ppW3d)};
            });
        Extra(Beams, "BEAMXID", "BEAMXVL", [this](const TMatBeam& Beam) {
            return std::vector{V(Beam, ppRayleighAlpha), V(Beam, ppRayleighBeta)};
        });
    }

    void WritePilesAndGroundAnchors()
    {
        constexpr int Stride = 9;
        // Only this exact class: sets of classes derived from it are left out of the block.
        const auto Piles = Sets<TMatEmbeddedPile>("FSEPILN", false);
        const auto Anchors = Sets<TMatGroundAnchor>("FSANCHN");
        if (Piles.empty() && Anchors.empty())
            return;
        std::vector<int> Counts{int(Piles.size() + Anchors.size()), Stride};
        // The added places are 0, so ground anchors have no curve rows. Places 7 and 8 of each
        // stride are filled for a pile: with 2 piles and 1 anchor there are 36 integers, and the
        // second pile uses 16 and 17.
        Counts.resize(std::size_t(Stride) * (Piles.size() + Anchors.size()) + 9);
        std::vector<double> Values;
        for (std::size_t Set = 0; Set < Piles.size(); ++Set) {
            const TMatEmbeddedPile& Pile = *Piles[Set];
            const TMatTable Curve = Pile.GetParameter(ppXYListMultiLinear)->PresentationTable(FUnits);
            // Predefined types are moved up by 1, because 0 stands for user-defined.
            const double Type = Pile.PileType() == ptUserDefined ? 0 : Pile.PredefinedPileType() + 1;
            Counts[Set * Stride + 7] = Curve.RowCount();
            Counts[Set * Stride + 8] = Pile.Choice(ppSkinResistance) + 1;
            std::vector<double> Record{V(Pile, ppE),
                                       V(Pile, ppA),
                                       V(Pile, ppIyy),
                                       V(Pile, ppIzz),
                                       V(Pile, ppIyz),
                                       V(Pile, ppNu),
                                       V(Pile, ppW3d),
                                       V(Pile, ppTtop),
                                       V(Pile, ppTbottom),
                                       V(Pile, ppFmax),
                                       V(Pile, ppTmax),
                                       Type,
                                       V(Pile, ppRayleighAlpha),
                                       V(Pile, ppRayleighBeta)};
            // Each set has 18 fixed places, then the cells of its curve. Records therefore differ
            // in length, and the row counts are needed to find the next one.
            Record.resize(18);
            Append(Record, Curve.Cells);
            Append(Values, Record);
        }
        // The number of anchors and a 0, then the elasticity of each anchor.
        std::vector<int> Settings{int(Anchors.size()), 0};
        for (const TMatGroundAnchor* Anchor : Anchors) {
            // The two zeros stand where a pile has Nu and W3d, so that the values behind them keep
            // a pile's places.
            std::vector<double> Record{V(*Anchor, ppE),
                                       V(*Anchor, ppA),
                                       V(*Anchor, ppIyy),
                                       V(*Anchor, ppIzz),
                                       V(*Anchor, ppIyz),
                                       0,
                                       0,
                                       V(*Anchor, ppTtop),
                                       V(*Anchor, ppTbottom)};
            Record.resize(18);
            Append(Values, Record);
            Settings.push_back(Anchor->Elasticity());
        }
        Integers("FSEPILP", Counts);
        Doubles("FSEPILP", Values);
        if (!Anchors.empty())
            Integers("FSANCHP", Settings);
    }

    void WritePileRows()
    {
        // Nine integers and 21 values for each set. Length is also written into the record, so it
        // must change along with the list of values below.
        constexpr int Stride = 9, Length = 21;
        const auto Rows = Sets<TMatEmbeddedPile2D>("EBEANAM");
        if (Rows.empty())
            return;
        std::vector<int> Counts{int(Rows.size()), Stride};
        std::vector<double> Values;
        for (const TMatEmbeddedPile2D* Row : Rows) {
            const int Type = Row->PileType() == ptUserDefined ? 0 : Row->PredefinedPileType() + 1;
            // The last integer is 1 when the set has its own stiffness factors instead of the
            // default ones.
            const std::vector<int> Record{
                Length, 0, Type, 0, 0, 0, 0, 0, !Row->IsOn(ppDefaultStiffnessFactors)};
            Counts.insert(Counts.end(), Record.begin(), Record.end());
            Append(Values, {V(*Row, ppE),
                            V(*Row, ppW3d),
                            V(*Row, ppA),
                            V(*Row, ppI),
                            0,
                            0,
                            V(*Row, ppSize),
                            V(*Row, ppThickness),
                            V(*Row, ppLSpacing),
                            V(*Row, ppRayleighAlpha),
                            V(*Row, ppRayleighBeta),
                            V(*Row, ppTtop),
                            V(*Row, ppTbottom),
                            V(*Row, ppFmax),
                            0,
                            0,
                            0,
                            0,
                            V(*Row, ppAxialSkinStiffnessFactor),
                            V(*Row, ppLateralSkinStiffnessFactor),
                            V(*Row, ppPileBaseStiffnessfactor)});
        }
        Integers("EMBEAMN", Counts);
        Doubles("EMBEAMP", Values);
    }

    void WriteIdentity()
    {
        QStringList ObjectNames, Comments, IDs;
        std::vector<int> Colours;
        // Goes through the list as a whole and not by class. The four blocks share this order, so
        // an entry's place joins name, comment, ID and colour.
        for (const TSvkMaterial* Material : SortedMaterials(FMaterials)) {
            ObjectNames << Material->Name();
            Comments << Material->Comments();
            IDs << Material->UniqueID().AsText();
            Colours.push_back(Material->Choice(ppColor));
        }
        Texts("NAMES__", ObjectNames);
        Texts("COMMENT", Comments);
        Texts("GUIDS__", IDs);
        Integers("COLOURS", Colours);
    }

private:
    double V(const TSvkMaterial& Material, TMatPropKind Kind) const { return Material.ValueIn(FUnits, Kind); }
    static void Append(std::vector<double>& Values, const std::vector<double>& More)
    {
        Values.insert(Values.end(), More.begin(), More.end());
    }

    void Integers(const char* Block, const std::vector<int>& Values)
    {
        FFile.Add<TIntegerBlock>(Block).Append(Values);
    }
    void Doubles(const char* Block, const std::vector<double>& Values)
    {
        FFile.Add<TDoubleBlock>(Block).Append(Values);
    }
    void Texts(const char* Block, const QStringList& Values)
    {
        auto& Added = FFile.Add<TTextBlock>(Block);
        for (const QString& Value : Values)
            Added.Add(Value);
    }
    void Names(const char* Block, const QStringList& Values)
    {
        auto& Added = FFile.Add<TByteBlock>(Block);
        for (const QString& Value : Values)
            Added.AddStringToValues(Value);
    }

    // The sets of a class, whose names go into their own block.
    template <typename T> std::vector<T*> Sets(const char* NameBlock, bool AllowSubclasses = true)
    {
        // The order of Result is that of the names, and the callers' value blocks rely on it. With
        // AllowSubclasses off, a set's class must be T itself. Nothing is written when no set
        // fits.
        std::vector<T*> Result;
        QStringList Identifications;
        for (T* Set : MaterialsOfType<T>(FMaterials))
            if (AllowSubclasses || &Set->Class() == &T::StaticClass()) {
                Result.push_back(Set);
                Identifications << Set->Identification();
            }
        if (!Result.empty())
            Names(NameBlock, Identifications);
        return Result;
    }

    // Fifty values for each set, found by its ID.
    template <typename T, typename TValues>
    void Extra(const std::vector<T*>& Materials, const char* IDBlock, const char* ValueBlock,
               TValues ValuesOf)
    {
        if (Materials.empty())
            return;
        QStringList IDs;
        std::vector<double> Values;
        for (const T* Material : Materials) {
            std::vector<double> Record = ValuesOf(*Material);
            // Fills up with zeros, but would also cut off a record longer than 50.
            Record.resize(50);
            Append(Values, Record);
            IDs << Material->UniqueID().AsText();
        }
        Texts(IDBlock, IDs);
        Doubles(ValueBlock, Values);
    }

    template <typename T, typename TValues>
    std::vector<T*> WriteCurveSets(const char* NameBlock, const char* ValueBlock,
                                   const std::vector<TMatPropKind>& Curves, TValues ValuesOf)
    {
        const auto Materials = Sets<T>(NameBlock);
        if (Materials.empty())
            return Materials;
        const std::size_t Stride = Curves.size();
        // A header of count, stride and two zeros, then a row count for each curve of each set.
        // With 2 beams of 3 curves that makes 4 + 6 = 10 integers.
        std::vector<int> Counts{int(Materials.size()), int(Stride), 0, 0};
        std::vector<double> Values;
        for (const T* Material : Materials) {
            std::vector<double> Record = ValuesOf(*Material);
            // The normals lie between the fixed values and the curves, so ValuesOf must return the
            // same number of values for each set.
            Append(Record, {V(*Material, ppNormalX), V(*Material, ppNormalY), V(*Material, ppNormalZ)});
            for (const TMatPropKind Kind : Curves) {
                // A linear set still adds a row count for each curve, from an empty table, which
                // keeps the stride.
                const TMatTable Curve = Material->IsLinear()
                                            ? TMatTable()
                                            : Material->GetParameter(Kind)->PresentationTable(FUnits);
                Counts.push_back(Curve.RowCount());
                Append(Record, Curve.Cells);
            }
            Append(Values, Record);
        }
        Integers(ValueBlock, Counts);
        Doubles(ValueBlock, Values);
        return Materials;
    }

    // Held by reference, so the list and the file must outlive the writer.
    const TSvkMaterialList& FMaterials;
    TBinaryFile& FFile;
    TUnitConverter FUnits;
};
} // namespace

// Blocks are added in the order of these calls. Ground anchors pass through two of them:
// WriteAnchors for type and limit force, WritePilesAndGroundAnchors for the section.
void WriteMaterials(const TSvkMaterialList& Materials, TBinaryFile& File)
{
    TWriter Writer(Materials, File);
    Writer.WriteSoils();
    Writer.WriteArrays<TMatPlate2D>("BEAMNAM", "MINDLIN", 10);
    Writer.WritePlateEnds();
    Writer.WriteArrays<TMatGeoGrid>("GEOTNAM", "GEOTEXT", 6);
    Writer.WriteAnchors();
    Writer.WriteSprings();
    Writer.Write3DPlates();
    Writer.WriteBeams();
    Writer.WritePilesAndGroundAnchors();
    Writer.WritePileRows();
    Writer.WriteIdentity();
}
