/*
 * Turns the catalogue of results into plain strings for documentation: two tab-separated or wiki
 * lists that go through the quantities by number, and a set of wiki tables per project family. The
 * lines are collected in a string list and joined with newlines at the end, so nothing is written
 * to a file or kept between calls. For the wiki tables, each family and kind of structure passes
 * the same filter twice, once for plots and once for tables. Texts from the catalogue are cleaned
 * before they enter a cell of those tables.
 */
#include "devtools/CatalogueTexts.h"

#include "core/text/FormatText.h"
#include "core/text/MarkupText.h"
#include "model/phases/GenInfo.h"

namespace {

QString UnitOf(TContourType Quantity, const TGenInfo& GenInfo)
{
    return GenInfo.UnitTypeToString(ContourTypeUnitType(Quantity));
}

// --- Wiki

struct TFamily
{
    QString Name;
    // Switches on the two notes that make sense for 2D projects only.
    bool Is2D;
    // An entry belongs to the family if it shares at least one of these types.
    TProjectTypeSet ProjectTypes;
    // Soil is not among them; it gets its own tables before the structures.
    TStructureTypeSet Structures;
};

constexpr auto WikiLineBreak = R"( \\ )";
constexpr int FewestStructurePlots = 5; // a kind with fewer is left out
// Counted among the nine models in NotesOf: an entry for four of them gets the note, one for five
// does not.
constexpr std::size_t MostSoilModels = 5;

// Both characters would end a cell.
QString Cleaned(const QString& Markup)
{
    // The markup must go first, or the conversion would also see the asterisks added here. The
    // first replacement holds no ^, so the second leaves it intact.
    return MarkupToPlainText(Markup).replace('|', "**|**").replace('^', "**^**");
}

// Gives the notes that apply, each followed by a line break, also the last one. Without any the
// cell stays empty.
QString NotesOf(const TReportInformation& Plot, const TFamily& Family, bool IsSoil)
{
    // Other models in an entry's set do not count towards the limit, so four of these plus some
    // others still give the note.
    const TSoilModelTypeSet Models{smLinearElastic, smMohrCoulomb,     smHardeningSoil,
                                   smHSSmall,       smSoftSoil,        smSoftSoilCreep,
                                   smJointedRock,   smModifiedCamClay, smUserDefined};
    // WikiRows has already required a project type of the family. A 2D entry without
    // ptSorvik2DVanilla is therefore there for ptSorvik2DVibra alone, hence "Only dynamics".
    const std::pair<bool, const char*> Notes[] = {
        {Family.Is2D && !Plot.ProjectTypeSet.Has(ptSorvik2DVanilla), "Only dynamics"},
        {Family.Is2D && Plot.IsAxissymetricDependent, "Axissymetric dependant"},
        {IsSoil && !Plot.CrossSectionModeSet.Has(cstNone), "Only crosssection"},
        {IsSoil && Plot.CallTypeSet.Has(catPreview), "Preview Result"},
        {IsSoil && (Plot.SoilModelSet & Models).Count() < MostSoilModels, "Not all materials"}};
    QString Text;
    for (const auto& [Applies, Note] : Notes)
        if (Applies)
            Text += QString(Note) + WikiLineBreak;
    return Text;
}

// The captions are cleaned one by one: a backslash is a code of their markup too.
QString FieldsOf(const TReportInformation& Table)
{
    QString Text;
    for (const TContourType Column : Table.ContourTypes)
        Text += Cleaned(ColumnCaptionOf(Column)) + WikiLineBreak;
    return Text;
}

// Makes a row for each entry of this output type that knows the structure, the family and
// calculation results. The second cell holds notes for a plot and column captions for a table.
QStringList WikiRows(std::span<const TReportInformation> Entries, const TFamily& Family, TStructureType Type,
                     TOutputType OutputType)
{
    QStringList Rows;
    for (const TReportInformation& Entry : Entries)
        if (Entry.OutputType == OutputType && Entry.StructureTypeSet.Has(Type) &&
            Entry.ProjectTypeSet.Intersects(Family.ProjectTypes) &&
            Entry.CallTypeSet.Intersects({catCalculationResults, catPreviewIntermediateResults}))
            Rows +=
                FormatText(u"| %s | %s |", Cleaned(Entry.DescriptionWithUnits()),
                           OutputType == otImage ? NotesOf(Entry, Family, Type == fsSoil) : FieldsOf(Entry));
    // Whole rows are compared, so the description decides and the second cell matters only between
    // equal descriptions.
    Rows.sort(Qt::CaseInsensitive);
    return Rows;
}

} // namespace

QString ContourInMenuText(std::span<const TReportInformation> Entries, const TGenInfo& GenInfo)
{
    QStringList Lines;
    for (int Number = 0; Number < ContourTypeCount; ++Number) {
        const auto Quantity = TContourType(Number);
        Lines += FormatText(u"%d\t%s\t%s\t%s", Number, CaptionOf(Quantity), ColumnCaptionOf(Quantity),
                            UnitOf(Quantity, GenInfo));
        for (const TReportInformation& Entry : Entries) {
            // A table may show the quantity in several columns, so its columns are counted. Any
            // other entry has one primary quantity and gives 1 or 0.
            const auto Uses = Entry.OutputType == otTable ? std::ranges::count(Entry.ContourTypes, Quantity)
                                                          : Entry.PrimaryContourType() == Quantity;
            // The line is repeated per use: a table with the quantity in two columns gets two
            // equal lines.
            if (Uses > 0)
                Lines +=
                    QStringList(Uses, FormatText(u"    %d\t%s\t%s\t", Entry.ID, Entry.DescriptionWithUnits(),
                                                 Entry.MenuTextWithUnits()));
        }
    }
    return Lines.join('\n');
}

QString ContourOptionsText(const TGenInfo& GenInfo)
{
    QStringList Lines;
    for (int Number = 0; Number < ContourTypeCount; ++Number) {
        const auto Quantity = TContourType(Number);
        // Number, identifier, caption and unit vary; the remaining cells are the same defaults for
        // each quantity.
        Lines += FormatText(u"| %d | %s | %%%% %s %%%% | %%%% %s %%%% | no min | no max | yes | yes "
                            u"|abs(max) = red | 1E-10 |",
                            Number, IdentifierOf(Quantity), CaptionOf(Quantity), UnitOf(Quantity, GenInfo));
    }
    return Lines.join('\n');
}

QString PossibleResultsWikiText(std::span<const TReportInformation> Entries)
{
    const TStructureTypeSet Common{fsInterface, fsHingePoint, fsSurfaceDrain, fsEmbeddedPileRow},
        Of3D = Common | TStructureTypeSet{fsPlate, fsGeoGrid, fsEmbeddedPile};
    // 2D has its own plate and geogrid types, so these cannot be part of the common set.
    const TFamily Families[] = {{"2D",
                                 true,
                                 {ptSorvik2DVanilla, ptSorvik2DVibra},
                                 Common | TStructureTypeSet{fsPlate2D, fsGeoGrid2D}},
                                {"Merla", false, {ptSorvik3DMerla}, Of3D},
                                {"3D", false, {ptSorvik3DComplete}, Of3D}};

    QStringList Lines;
    for (const TFamily& Family : Families) {
        // Level is the heading mark and stands on both sides of the title. The number of plots
        // decides about both tables: a structure with four plots loses its table of tables too,
        // while soil is kept even without rows.
        const auto AddTables = [&](TStructureType Type, const QString& Level, const QString& Subject) {
            const QStringList Plots = WikiRows(Entries, Family, Type, otImage);
            if (Type == fsSoil || Plots.size() >= FewestStructurePlots)
                Lines << Level + ' ' + Subject + " Plots " + Level << "^ Plot name ^ Exception ^" << Plots
                      << Level + ' ' + Subject + " Tables " + Level << "^ Table name ^ Fields ^"
                      << WikiRows(Entries, Family, Type, otTable);
        };
        AddTables(fsSoil, "=====", Family.Name);
        Lines += "===== " + Family.Name + " Structure Results =====";
        Family.Structures.ForEach(
            [&](TStructureType Type) { AddTables(Type, "====", Family.Name + ' ' + CaptionOf(Type)); });
    }
    return Lines.join('\n');
}
