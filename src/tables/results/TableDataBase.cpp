/*
 * Holds the choice of what a result table shows, builds the table from it, and writes the result
 * to text, reports and stored views. Initialize loads the results, lets the derived class create a
 * constructor, has that fill FTableManager, and then puts the user's layout back on the new
 * columns. The setters change just the choice; FBuiltWith remembers the settings of the last
 * successful build, so that a stopped load can return to them. Columns refer to the constructor,
 * so the two are replaced together.
 */
#include "tables/results/TableDataBase.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "model/FormulasText.h"
#include "printing/ReportResultData.h"
#include "project/OutputProjectManager.h"
#include "project/ResultMenuData.h"
#include "results/ResultInfo.h"
#include "results/SkippedResults.h"
#include "results/Smoothable.h"
#include "tablekit/TableText.h"

#include <QScopeGuard>

namespace {

constexpr int TableOfNodeLocations = 456; // in the catalogue; offered only where there are no results

void MergeSingleEntries(std::vector<TResultMenuItem>& Items)
{
    for (TResultMenuItem& Item : Items) {
        // Works from the inside out, so a chain of single entries collapses completely: A > B >
        // entry first becomes A > B, then A, which keeps the outermost caption.
        MergeSingleEntries(Item.Items);
        // A lone item without an entry is itself a submenu and is left as it is. The right-hand
        // side is complete before the assignment replaces the list it was read from.
        if (Item.Items.size() == 1 && Item.Items[0].Entry)
            Item = {Item.Caption, Item.Items[0].Entry, Item.Items[0].Parameter};
    }
}

bool Lists(const TReportInformation& Table, TContourType Quantity)
{
    return Table.OutputType == otTable && std::ranges::count(Table.ContourTypes, Quantity) > 0;
}

bool IsAboutElements(const TReportInformation& Entry)
{
    return IsMeshQualityOrGeometryContourType(Entry.PrimaryContourType());
}

} // namespace

TTableDataBase::TTableDataBase(TOutputProjectManager& ProjectManager)
    : TVisualizationDataBase(ProjectManager), FWantedResults(ProjectManager)
{
}

// --- What it shows

void TTableDataBase::SetTableType(const TReportInformation& Entry)
{
    FTableType = RelatedTable(Entry, {});
}

// Goes from the closest match to the last resort: the entry itself, its related table, another
// table with the same primary quantity, a table about elements, the node locations. The result
// refers to Entry or to the catalogue, so a caller that keeps it must copy it.
const TReportInformation& TTableDataBase::RelatedTable(const TReportInformation& Entry,
                                                       const TStructureTypeSet& StructureTypes) const
{
    // A table is taken as it is, without a test of the project type or call type.
    if (Entry.OutputType == otTable)
        return Entry;
    const TCallType CallType = ProjectManager().CallType();
    const TProjectType ProjectType = ProjectManager().ProjectType();
    const TReportInformation& Related =
        *ReportCatalogue().FindRelatedInformation(otTable, Entry, ProjectType, CallType, StructureTypes);
    // The table of a menu may list only some of the plots there.
    if (const TContourType Shown = Entry.PrimaryContourType(); !Lists(Related, Shown))
        for (const TReportInformation& Other : ReportCatalogue().Entries())
            if (Lists(Other, Shown) && Other.CallTypeSet.Has(CallType) &&
                Other.StructureTypeSet.Intersects(StructureTypes))
                return Other;
    // Not every plot of the mesh has a table of its own, but displacements say nothing about the mesh.
    if (Related.ID == riTableOfTotalDisplacements && IsAboutElements(Entry))
        for (const TReportInformation& Other : ReportCatalogue().Entries())
            if (Other.OutputType == otTable && IsAboutElements(Other) &&
                Other.IsAvailable(ProjectType, CallType) && Other.StructureTypeSet.Intersects(StructureTypes))
                return Other;
    const TReportInformation& Locations = *ReportCatalogue().FindID(TableOfNodeLocations);
    // Results that nobody has calculated would read as zeros: in a mesh or a preview, and displacements in a
    // groundwater-flow project, where their table is the last resort.
    const bool HasNoResults = !Related.CallTypeSet.Has(CallType) && Locations.CallTypeSet.Has(CallType);
    const bool HasNoDisplacements =
        Related.ID == riTableOfTotalDisplacements && !Related.ProjectTypeSet.Has(ProjectType);
    // If the node locations are not offered for this call type either, missing results alone do
    // not replace the related table.
    return HasNoResults || HasNoDisplacements ? Locations : Related;
}

std::vector<TResultMenuItem> TTableDataBase::ResultMenus() const
{
    TMenuVisibiltyData Current = ResultMenuDataOf(ProjectManager());
    Current.OutputTypes = {IsCrossection() ? otImage : otTable};
    Current.CSType = CrossSectionType();
    Current.StructureTypeSet = ElementTypesToStructureTypes(Is3D(), {FElementType});
    std::vector<TResultMenuItem> Menus = BuildResultMenus(Current);
    // Merging starts below the top level, so a main menu with a single item remains a menu.
    for (TResultMenuItem& Menu : Menus)
        MergeSingleEntries(Menu.Items);
    return Menus;
}

bool TTableDataBase::OffersNodesAndStressPoints() const
{
    // Relies on the order of the enumerators: a soil element type has to lie between these two to
    // be offered the choice.
    return !IsCrossection() && FElementType >= esSoil_Triangle_2D && FElementType <= esSoil_TSide_4 &&
           FTableType.NSPTypeSet.Has(nspNode) && FTableType.NSPTypeSet.Has(nspStressPoint);
}

// --- Building

void TTableDataBase::Clear()
{
    FIsInitialized = false;
    // The columns go before the constructor they refer to. FStoredLayout is left alone, as it may
    // still be waiting for a build that has columns.
    FTableManager.Reset();
    FTableConstructor.reset();
    FUsualLayout = {};
}

// Returns false only if the user stopped it. The project reports what it cannot read, and those cells have no
// value.
bool TTableDataBase::LoadResults(const TLoadProgress& Progress)
{
    TContourTypeArray Quantities = ContourTypes();
    // ctCalcParameter stands for the whole group of calculated quantities and is not requested
    // itself: a list of ctUtot and ctCalcParameter becomes ctUtot followed by what
    // GetAllCalcContourTypes returns.
    if (std::erase(Quantities, ctCalcParameter) > 0)
        std::ranges::copy(ProjectManager().DataModel().CalculatedResults.GetAllCalcContourTypes(),
                          std::back_inserter(Quantities));
    bool GoesOn = true;
    TLoadProgress Watched;
    // Keeps the latest answer of Progress for the return value. Without Progress the callback
    // stays empty and GoesOn stays true.
    if (Progress)
        Watched = [&](double Done, const QString& Activity) { return GoesOn = Progress(Done, Activity); };
    // The outcome is dropped on purpose, because a result that cannot be read must not count as a
    // stop by the user.
    std::ignore = FWantedResults.Set(Quantities, Watched);
    return GoesOn;
}

bool TTableDataBase::Initialize(const TTableBuildProgress& Progress)
{
    if (!LoadResults(Progress.Loading)) {
        // The former table is still in place, but the setters may have changed the settings since
        // it was built. They are put back first, because ContourTypes depends on the entry; then
        // the results of that table are requested again, this time without a way to stop.
        if (IsInitialized()) {
            FTableType = FBuiltWith.TableType;
            FDisplayType = FBuiltWith.DisplayType;
            FSmoothed = FBuiltWith.IsSmoothed;
            FParameter = FBuiltWith.Parameter;
            LoadResults({});
        }
        return false;
    }
    // Taken before Clear removes the columns, so that the user's arrangement survives a rebuild.
    const TTableLayout Layout(FTableManager);
    Clear();
    // An exception while the table is being filled, such as a cancelled report, would otherwise
    // leave half a table behind.
    auto ClearOnFailure = qScopeGuard([this] { Clear(); });
    const TOutputProjectManager& Project = ProjectManager();
    // Without a step there is no constructor and there are no columns, yet the build counts as
    // successful.
    if (Project.HasStep())
        FTableConstructor = CreateConstructor();
    if (FTableConstructor)
        FTableConstructor->Construct(FTableManager, Progress.Filling);
    FTableManager.ProjectFileName = Project.ProjectDir().Project();
    FTableManager.MoveFixedColumnsToFront();
    // Comes after the fixed columns have moved and before the user's layouts are applied.
    // SaveSettingsToXML compares with it, so an earlier or later copy would mistake one for the
    // other.
    FUsualLayout = TTableLayout(FTableManager);
    Layout.ApplyTo(FTableManager);
    // The layout from a stored view is applied last and therefore prevails over the former one. It
    // is used once; a build without columns keeps it for the next.
    if (FStoredLayout && FTableManager.ColumnCount() > 0) {
        FStoredLayout->ApplyColumnsTo(FTableManager);
        FStoredLayout.reset();
    }
    ClearOnFailure.dismiss();
    FBuiltWith = {FTableType, FDisplayType, FSmoothed, FParameter};
    FIsInitialized = true;
    return true;
}

QString TTableDataBase::CaptionWith(const QString& Subject) const
{
    // The phase description is plain text and gets escaped, whereas Subject is inserted as it is
    // and must already be markup. Empty parts are dropped below, so that no stray commas remain.
    QStringList Caption{CaptionOf(ProjectManager().CallType()), Subject,
                        EscapeMarkupText(ProjectManager().GetPhaseStepDescription()),
                        FTableType.DescriptionWithUnits()};
    Caption.removeAll(QString());
    return WithPlaceOfValues(Caption.join(", "), TableDataTypeToNSPType(FDisplayType));
}

QString TTableDataBase::WithPlaceOfValues(const QString& Caption, TNSPType Kind) const
{
    // Values stored per node gain nothing from a remark about place or smoothing.
    if (std::ranges::all_of(ContourTypes(), IsStoredPerNode))
        return Caption;
    QStringList Words{Caption};
    if (Kind == nspStressPoint || Kind == nspStructureStressPoint)
        Words += TranslateText("at stress points");
    if ((Kind == nspNode || Kind == nspStructureNode) && !IsCrossection())
        Words += TranslateText("at nodes");
    const TDataModel& Model = ProjectManager().DataModel();
    // One smoothable parameter of one quantity is enough to mention smoothing. A node table of
    // such a quantity ends in "at nodes, smoothed" or "at nodes, not smoothed"; in a cross section
    // "at nodes" is omitted.
    const auto IsChangedBySmoothing = [&](TContourType Quantity) {
        return std::ranges::any_of(ParametersOf(Model, Quantity), [&](TResultParameter Parameter) {
            return IsSmoothable(Model, {Quantity, Parameter}, ListedKinds());
        });
    };
    if ((Kind == nspNode || Kind == nspStructureNode) &&
        std::ranges::any_of(ContourTypes(), IsChangedBySmoothing))
        Words += FSmoothed ? TranslateText("smoothed") : TranslateText("not smoothed");
    return Words.join(", ");
}

int TTableDataBase::GetRowHint()
{
    Initialize();
    return FTableManager.RowCount();
}

QString TTableDataBase::GetDescription() const
{
    return MarkupToPlainText(Caption());
}

QStringList TTableDataBase::LeftOut() const
{
    QStringList Texts = HiddenParts();
    for (const TContourType Quantity : ContourTypes())
        if (Quantity != ctCalcParameter) // which may be several
            Texts += HiddenMaterials(ProjectManager().DataModel(), {Quantity});
    // Several quantities may hide the same materials, which need to be named once.
    Texts.removeDuplicates();
    if (const QString Rows = FTableManager.HiddenRowsText(); !Rows.isEmpty())
        Texts += Rows;
    return Texts;
}

// --- Text files

void TTableDataBase::SaveToFile(const QString& FileName) const
{
    if (IsInitialized())
        SaveTableText(FTableManager, FileName, {});
}

void TTableDataBase::AddTableToReport(TReportResultData& Report, const QString& ChapterNr, bool ConvertText,
                                      const QString& Subject)
{
    // Loading stops when its callback returns false. The callback for filling returns nothing, so
    // CheckCancelled has to throw to end it.
    Initialize({.Loading = [&](double, const QString&) { return Report.ShouldContinue(); },
                .Filling = [&](int, const QString&) { Report.CheckCancelled(); }});
    FTableManager.Resort([&](double) { Report.CheckCancelled(); });
    // Read after the build, since the text about hidden rows comes from the finished table.
    const QStringList LeftOut = this->LeftOut();
    QStringList Name{EscapeMarkupText(Subject), FTableManager.Caption};
    Name.removeAll(QString());
    const auto TitleOf = [&](const QStringList& Words) { return ChapterNr + ' ' + Words.join(", "); };
    // What was left out comes first here, so that a shortened file name still tells it. The title
    // in the report has the usual order: the name, then what was left out.
    const QString FileName = Report.ChapterFileName(TitleOf(LeftOut + Name), ".TXT"); // it may lose its end
    SaveTableText(FTableManager, FileName,
                  {.Formatted = ConvertText,
                   .ConvertHeader = ConvertText ? MarkupToReportText : MarkupToPlainText,
                   .Progress = [&](double) { Report.CheckCancelled(); }});
    Report.Add(ChapterNr, MarkupToReportText(TitleOf(Name + LeftOut)), FileName);
}

// --- Stored views

QString TTableDataBase::MeshOfNumbers() const
{
    return ProjectManager().Places().Mesh();
}

void TTableDataBase::SaveSettingsToXML(QXmlStreamWriter& Writer) const
{
    WriteXmlInteger(Writer, "TableType", FTableType.ID);
    WriteXmlInteger(Writer, "DisplayType", FDisplayType);
    WriteXmlBoolean(Writer, "Smoothed", FSmoothed);
    WriteXmlInteger(Writer, "StateParameterIndex",
                    PositionOf(ProjectManager().DataModel(), {FTableType.PrimaryContourType(), FParameter}));
    SaveParameterToXML(Writer, {FTableType.PrimaryContourType(), FParameter});
    const auto HasNoColumn = [&](const TColumnFilterChoice& Filter) {
        return !FTableManager.FindColumn(Filter);
    };
    // A copy, because the mesh is filled in for the file alone and the applied filter must not
    // change.
    for (TColumnFilterChoice Filter : FTableManager.AppliedFilters) {
        // Numbers of nodes or elements mean something in one mesh only, so filters on such columns
        // are stored with its fingerprint. A filter whose column is absent keeps the mesh it
        // already had.
        if (const TColumn* Column = FTableManager.FindColumn(Filter); Column && Column->HasMeshNumbers)
            Filter.Mesh = MeshOfNumbers();
        Filter.SaveToXML(Writer);
    }
    // While some filter finds no column, the hidden rows are stored as well as the filters.
    if (std::ranges::any_of(FTableManager.AppliedFilters, HasNoColumn))
        FTableManager.HiddenRows().SaveToXML(Writer);
    // A stored layout that still waits for columns is passed on unchanged. A layout with the same
    // columns as the usual one is not written.
    if (const TTableLayout Layout = FStoredLayout.value_or(TTableLayout(FTableManager));
        !Layout.HasSameColumns(FUsualLayout))
        Layout.SaveToXML(Writer);
}

void TTableDataBase::LoadSettingsFromXML(const TXmlNode& Root)
{
    if (Root.FindNode(u"TableType")) {
        const TReportInformation* Entry = ReportCatalogue().FindID(Root.Integer(u"TableType", -1));
        if (!Entry)
            throw EResultTable("Unable to find TableType");
        // Must precede the parameter, which is looked up for the primary quantity of the new
        // entry. The call is virtual, so the derived class also sets its display type here.
        SetTableType(*Entry);
    }
    FSmoothed = Root.Boolean(u"Smoothed", FSmoothed);
    FParameter = LoadParameterFromXML(Root, ProjectManager().DataModel(), FTableType.PrimaryContourType(),
                                      Root.Integer(u"StateParameterIndex", -1, -1));
    FTableManager.AppliedFilters = TColumnFilterChoice::LoadFromXML(Root);
    // A filter made in another mesh would pick the wrong numbers. If two of five are dropped,
    // FLostPlaces grows by two; filters without a mesh stay.
    FLostPlaces += int(std::erase_if(FTableManager.AppliedFilters, [&](const TColumnFilterChoice& Filter) {
        return !Filter.Mesh.isEmpty() && Filter.Mesh != MeshOfNumbers();
    }));
    FTableManager.SetHiddenRows(THiddenRows::LoadFromXML(Root));
    // Kept aside until Initialize has columns to apply it to.
    FStoredLayout = TTableLayout::LoadFromXML(Root);
}
