/*
 * Compares texts generated from report entries with their exact expected form: a wiki page of
 * sorted tables, and two listings by contour type. Entry builds a plain report, and each test
 * changes just the fields whose effect it wants to see, so a difference in the text points to one
 * field.
 */
#include "devtools/CatalogueTexts.h"
#include "model/phases/GenInfo.h"

#include <gtest/gtest.h>

namespace {

// The defaults are the set that leaves the Exception cell empty, as the row of "a|b" shows.
// Narrowing or widening one of these sets is what makes an exception text appear.
TReportInformation Entry(const char* Description, TOutputType OutputType, TStructureType Type = fsSoil)
{
    TReportInformation Result;
    Result.DescriptionText = Result.CaptionText = Description;
    Result.OutputType = OutputType;
    Result.ProjectTypeSet = {ptSorvik2DVanilla};
    Result.CallTypeSet = {catCalculationResults};
    Result.StructureTypeSet = {Type};
    Result.CrossSectionModeSet = {cstNone};
    Result.SoilModelSet = {smLinearElastic, smMohrCoulomb, smHardeningSoil, smHSSmall, smUserDefined};
    return Result;
}

TEST(CatalogueTexts, TheWikiHasSortedTablesPerFamilyAndKind)
{
    std::vector Entries{Entry("Zeta", otImage), Entry("a|b", otImage), Entry("Empty", otTable),
                        Entry("Columns", otTable), Entry("Mesh only", otImage)};
    // Zeta belongs to a 2D and a 3D project type, so it is expected in two plot tables. The
    // remarks on dynamics and axisymmetry appear in the 2D table alone.
    Entries[0].ProjectTypeSet = {ptSorvik2DVibra, ptSorvik3DMerla};
    Entries[0].IsAxissymetricDependent = true;
    Entries[0].CrossSectionModeSet = {cst2D};
    Entries[0].CallTypeSet = {catPreviewIntermediateResults, catPreview};
    Entries[0].SoilModelSet.Exclude(smUserDefined).Include(smHoekBrown);
    Entries[3].ContourTypes = {ctUx, ctUy};
    Entries[4].CallTypeSet = {catGeneratedMesh};
    // Five entries of one structure type get tables of their own, while four do not: "Too few"
    // occurs nowhere in the expected text.
    Entries.insert(Entries.end(), 5, Entry("N", otImage, fsPlate2D));
    Entries.insert(Entries.end(), 4, Entry("Too few", otImage, fsInterface));

    EXPECT_EQ(
        PossibleResultsWikiText(Entries).toStdString(),
        QString(R"(===== 2D Plots =====
^ Plot name ^ Exception ^
| a**|**b |  |
| Zeta | Only dynamics \\ Axissymetric dependant \\ %2 |
===== 2D Tables =====
^ Table name ^ Fields ^
| Columns | u_x \\ u_y \\  |
| Empty |  |
===== 2D Structure Results =====
==== 2D %1 Plots ====
^ Plot name ^ Exception ^
| N |  |
| N |  |
| N |  |
| N |  |
| N |  |
==== 2D %1 Tables ====
^ Table name ^ Fields ^
===== Merla Plots =====
^ Plot name ^ Exception ^
| Zeta | %2 |
===== Merla Tables =====
^ Table name ^ Fields ^
===== Merla Structure Results =====
===== 3D Plots =====
^ Plot name ^ Exception ^
===== 3D Tables =====
^ Table name ^ Fields ^
===== 3D Structure Results =====)")
            .arg(CaptionOf(fsPlate2D), R"(Only crosssection \\ Preview Result \\ Not all materials \\ )")
            .toStdString());
}

TEST(CatalogueTexts, EveryQuantityHasItsLine)
{
    std::vector Entries{Entry("Table", otTable)};
    Entries[0].ID = 77;
    // The repeated ctUx must give two report lines below u_x. With the one below u_y that makes
    // three lines on top of one for each contour type.
    Entries[0].ContourTypes = {ctUy, ctUx, ctUx};
    const QStringList Lines = ContourInMenuText(Entries, {}).split('\n');
    EXPECT_EQ(Lines.size(), ContourTypeCount + 3);
    EXPECT_EQ(Lines.mid(ctUx, 3).join('\n'),
              "4\tu_x#\tu_x#\tm\n    77\tTable\tTable\t\n    77\tTable\tTable\t");

    const QStringList Options = ContourOptionsText({}).split('\n');
    ASSERT_EQ(Options.size(), ContourTypeCount);
    EXPECT_EQ(Options[ctUx],
              "| 4 | ctUx | %% u_x# %% | %% m %% | no min | no max | yes | yes |abs(max) = red | 1E-10 |");
}

} // namespace
