/*
 * Builds the table of one quantity at the points of a soil cut, or of the stress points in the cut
 * elements. SetTableType settles which entry is shown, and ListsStressPoints derives the kind of
 * table from that entry. CreateConstructor cuts the soil, leaves out the elements that FSoil does
 * not mark, and then either passes on the remaining elements or queries a column of values for
 * each quantity from PointColumns. Values in clusters whose results are to be skipped become NaN,
 * so that each column keeps one value per point of the cut.
 */
#include "tables/cuts/TableDataCrossSection.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "project/views/CutCaption.h"
#include "results/ResultInfo.h"
#include "results/SkippedResults.h"
#include "storage/quantities/QuantityFacts.h"
#include "tables/cuts/TableConstructorCrossSection.h"
#include "tables/results/TableConstructorSoil.h"

namespace {

// True for plastic points, for quantities drawn as principal values, for ctCUx and for entries
// without a real quantity. SetTableType replaces a plot entry of these by its related table.
bool IsListedByItsTable(const TReportInformation& Entry)
{
    const TContourType Quantity = Entry.PrimaryContourType();
    return Entry.HasPlasticPoints() || IsPrincipal(FactsOf(Quantity).DrawnAs) || Quantity == ctCUx ||
           Quantity == ctUndefined || Quantity == ctNone;
}

// Empty unless the quantity is a state parameter or a user formula.
std::optional<TResultName> ParameterOf(const TDataModel& Model, TContourType Quantity,
                                       TResultParameter Parameter)
{
    if (Quantity == ctStateParameter)
        return GetStateParameterData(Model, Parameter);
    if (Quantity == ctCalcParameter)
        return GetCalcParameterData(Model, Parameter);
    return {};
}

// Values must hold one number per point of the cut, as each piece addresses its own range in it:
// FirstPoint 6 and PointCount 3 clear entries 6, 7 and 8.
void EraseSkippedValues(const TDataModel& Model, const TExtendedContourType& Quantity, const TSoilCut& Cut,
                        std::vector<double>& Values)
{
    // The decision is made once per cluster, in the order of Model.Clusters, so that the loop over
    // the pieces only needs a lookup by cluster index.
    std::vector<bool> IsSkipped;
    for (const TCluster& Cluster : Model.Clusters)
        IsSkipped.push_back(DoSkipResultDisplay(Model, Quantity, Cluster));
    for (const TCutPiece& Piece : Cut.Pieces)
        if (IsSkipped[Model.Mesh.ClusterOf(Piece.Element)])
            std::fill_n(Values.begin() + Piece.FirstPoint, Piece.PointCount, NAN);
}

} // namespace

TTableDataCrossSection::TTableDataCrossSection(TOutputProjectManager& ProjectManager,
                                               const TCrossSectionPoints& Points, TResultParameter Parameter,
                                               int CrossSectionNumber, const TReportInformation& Entry)
    : TTableDataBase(ProjectManager),
      FCrossSectionData(ProjectManager.DataModel(), CrossSectionNumber, Points, csdmSoil)
{
    FElementType = esSoil_Tr_Front;
    SetDisplayType(tdElementNodes);
    SetParameter(Parameter);
    // The qualified name shows that this virtual method is bound to this class: during
    // construction a call cannot reach an override further down.
    TTableDataCrossSection::SetTableType(Entry);
}

std::unique_ptr<TTableDataCrossSection>
TTableDataCrossSection::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    // The constructor needs some entry; total displacements serve until another one is set or
    // loaded.
    return std::make_unique<TTableDataCrossSection>(ProjectManager, TCrossSectionPoints(), TResultParameter(),
                                                    0, ReportCatalogue()[riTotalDisplacements]);
}

void TTableDataCrossSection::FollowView(const TBaseCrossSection& Cut, std::vector<int> VisibleSoil)
{
    FCrossSectionData.Assign(Cut);
    FSoil = {std::move(VisibleSoil), ProjectManager().DataModel().Mesh};
}

QStringList TTableDataCrossSection::HiddenParts() const
{
    const std::vector<int> Cut = FCrossSectionData.CrossSectionSoilElemList().Elements();
    return FSoil.LeftOut(ProjectManager().DataModel().Mesh, &Cut);
}

void TTableDataCrossSection::SetTableType(const TReportInformation& Entry)
{
    // Only plot entries can be replaced. A table entry is kept whatever its quantity, and may then
    // make ListsStressPoints true.
    FTableType = Entry.OutputType == otImage && IsListedByItsTable(Entry) ? RelatedTable(Entry, {}) : Entry;
}

// --- Building

QString TTableDataCrossSection::Caption() const
{
    // A state parameter or user formula is named by its chosen parameter, since the quantity alone
    // does not tell which one is listed.
    const auto Named =
        ParameterOf(ProjectManager().DataModel(), FTableType.PrimaryContourType(), Parameter());
    const QString Subject = Named ? Named->Name : FTableType.DescriptionWithUnits();
    const QString Side = SideOfCut(FCrossSectionData.CrossSectionSoilElemList().ShownSide);
    return WithPlaceOfValues(CutCaption(ProjectManager(), FCrossSectionData, Subject + Side),
                             ListsStressPoints() ? nspStressPoint : nspNode);
}

bool TTableDataCrossSection::ListsStressPoints() const
{
    // Both conditions count: a plot entry is always listed at points on the cut, even if its
    // quantity belongs to stress points.
    return FTableType.OutputType == otTable && FTableType.NSPTypeSet.Has(nspStressPoint);
}

std::vector<TResultColumn> TTableDataCrossSection::PointColumns() const
{
    if (FTableType.PrimaryContourType() == ctX)
        return {}; // the table lists the coordinates anyway
    const TDataModel& Model = ProjectManager().DataModel();
    const auto ColumnOf = [&](TContourType Quantity) -> TResultColumn {
        if (const auto Named = ParameterOf(Model, Quantity, Parameter()))
            return {Quantity, Parameter(), Named->Name, Named->Units};
        return {Quantity, Parameter(), ColumnCaptionOf(Quantity), GetUnit(Model, Quantity)};
    };
    std::vector Columns{ColumnOf(FTableType.PrimaryContourType())};
    // With three contours the first is the primary quantity, which already has its column, and the
    // other two are its extremes. A step that has just one of these gives two columns in all.
    if (const auto Scalars = FTableType.ScalarContours(); Scalars.size() == 3)
        for (const TContourType Extreme : Scalars.subspan(1))
            if (ProjectManager().ResultData().IsContourTypePresent(Extreme))
                Columns.push_back(ColumnOf(Extreme));
    return Columns;
}

std::unique_ptr<TTableConstructor> TTableDataCrossSection::CreateConstructor()
{
    const TResultData& Results = ProjectManager().ResultData();
    const TSoilCut& Cut = FCrossSectionData.BuildCrossSectionList();
    const std::vector<std::uint8_t> IsListed = FSoil.Marks(Results.Model().Mesh);
    // This branch returns before anything is interpolated: the table gets whole elements, and the
    // report constructor lists their stress points.
    if (ListsStressPoints()) {
        std::vector<int> Elements = Cut.Elements();
        std::erase_if(Elements, [&](int Element) { return !IsListed[Element]; });
        return std::make_unique<TTableConstructorReportSoilElement>(
            Results, TTableConstructorReport::TOptions{Caption(), ContourTypes()}, nspStressPoint,
            std::move(Elements));
    }
    // The cut itself is not shortened, so point indices stay valid for the values queried below.
    // If pieces lie in elements 4, 4 and 9 and element 4 is not marked, Pieces is {2}. If no
    // element is marked it is empty and the table has no rows, as only nullopt stands for all
    // pieces.
    std::vector<int> Pieces;
    for (int Piece = 0; Piece < Cut.Count(); ++Piece)
        if (IsListed[Cut.Pieces[Piece].Element])
            Pieces.push_back(Piece);

    std::vector<TTableConstructorCrossSection::TValueColumn> Columns;
    for (const auto& [Quantity, Parameter, Header, Unit] : PointColumns()) {
        // A missing state parameter gives NaN, the same mark that EraseSkippedValues sets.
        const TQueryOptions Options{
            .IsSmoothed = Smoothed(), .Parameter = Parameter, .NoStateParameterResult = NAN};
        Columns.push_back({Header, Unit, FCrossSectionData.Query(Results, Quantity, Options).Values(Cut)});
        EraseSkippedValues(Results.Model(), {Quantity, Parameter}, Cut, Columns.back().Values);
    }
    return std::make_unique<TTableConstructorCrossSection>(Results, Cut, Caption(), std::move(Columns),
                                                           std::move(Pieces));
}

// --- Stored views

void TTableDataCrossSection::SaveToXML(QXmlStreamWriter& Writer) const
{
    // QXmlStreamWriter accepts attributes only directly after the start of an element, so this has
    // to come before any child element is written.
    Writer.writeAttribute("Hint", "CrossSection Table");
    SaveSettingsToXML(Writer);
    FCrossSectionData.SaveToXML(Writer);
    FSoil.SaveToXML(Writer, ProjectManager());
}

void TTableDataCrossSection::LoadFromXML(const TXmlNode& Root)
{
    LoadSettingsFromXML(Root);
    // The current display type is the default if the view does not store one.
    SetDisplayType(Root.Ordinal(u"DisplayType", DisplayType()));
    FCrossSectionData.LoadFromXML(Root);
    // These defaults are the opposite of those of the other stored views; older files may rely on them.
    if (const auto Points = LoadCrossSectionPointsFromXML(Root, ProjectManager().DataModel().GenInfo,
                                                          {.IsYUP = false, .IsInfinite = true}))
        FCrossSectionData.SetCSPoints(*Points);
    const TModelPlaces Places = ProjectManager().Places();
    FSoil.LoadFromXML(Root, Places);
    // The count is read after FSoil has looked up its places, since it is that lookup which finds
    // the lost ones.
    FLostPlaces += Places.LostCount();
}
