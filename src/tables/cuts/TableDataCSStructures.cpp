/*
 * Builds a table of structure results along a cut and puts its rows in walking order.
 * CreateConstructor asks the base class which structures to list, lets the cut collect their
 * pieces, and passes these through InOrder before handing them to the table constructor. InOrder
 * groups the pieces by layer, structure type and chain, turns each piece to run along the
 * direction from WayAlong, and then joins the pieces of a chain end to end. Saving and loading
 * handle the base settings first and the cut second, on the same XML element.
 */
#include "tables/cuts/TableDataCSStructures.h"

#include "core/math/Paths.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "project/views/CutCaption.h"
#include "tables/cuts/TableConstructorCSStructure.h"

#include <map>

namespace {

// Down a wall, and else from the start of the cut to its end.
TSvkPoint WayAlong(const TCrossSectionPoints& Cut)
{
    const TSvkPoint Down = Cut.IsYUP ? -TSvkPoint::UnitY() : -TSvkPoint::UnitZ();
    const TSvkPoint Along = Cut.CSType == cstHorizontal ? TSvkPoint::UnitX() : (Cut.P2 - Cut.P1).Normalized();
    // The small downward share decides only between points that are nearly level along the cut. On
    // a vertical wall from height 0 to -10 the places are 0 and 0.01, so the top comes first; on a
    // slope, 1 unit along the cut outweighs anything less than 1000 units of height.
    return Along + 0.001 * Down;
}

// Layer by layer and chain by chain, in the order in which one walks along the cut.
TCrossSectionStructureList InOrder(TCrossSectionStructureList Pieces, const TDataModel& Model,
                                   const TSvkPoint& Way)
{
    // The map sorts by its key, which gives the order of the result: layer first, then structure
    // type, then chain number.
    std::map<std::tuple<int, TStructureType, int>, TCrossSectionStructureList> Chains;
    for (TCrossSectionStructure& Piece : Pieces) {
        const TStructure& Structure = *Model.Structures.Find(Piece.Structure);
        // Pieces without points are dropped here, because the code below reads the first and last
        // point of each piece.
        if (Piece.NrPoints() > 0)
            Chains[{Piece.Layer, Structure.StructureType(), Structure.ChainNo}].push_back(std::move(Piece));
    }
    TCrossSectionStructureList Result;
    for (auto& [Key, Chain] : Chains) {
        std::vector<std::array<TSvkPoint, 2>> Ends;
        for (TCrossSectionStructure& Piece : Chain) {
            const auto Place = [&](int Point) { return TSvkPoint::InProd(Piece.GetPoint(Point).Coord, Way); };
            if (Place(Piece.NrPoints() - 1) < Place(0))
                std::ranges::reverse(Piece.Points);
            // Ends must stay parallel to Chain, one entry per piece and taken after any reversal,
            // since Next.Index and Next.IsReversed below are applied to Chain.
            Ends.push_back({Piece.GetPoint(0).Coord, Piece.GetPoint(Piece.NrPoints() - 1).Coord});
        }
        // The tolerance grows with the model: a diagonal of 100 gives 1e-5.
        for (const TPathPiece& Next : JoinToPaths(Ends, 1e-7 * Model.Mesh.Bounds().Diagonal())) {
            if (Next.IsReversed) // where the chain turns back
                std::ranges::reverse(Chain[Next.Index].Points);
            Result.push_back(std::move(Chain[Next.Index]));
        }
    }
    return Result;
}

} // namespace

TTableDataCSStructures::TTableDataCSStructures(TOutputProjectManager& ProjectManager,
                                               const TCrossSectionPoints& Points, int CrossSectionNumber,
                                               std::optional<std::vector<int>> Structures,
                                               const TModelComponentSet& StructureTypes,
                                               const TReportInformation& Entry)
    : TTableDataStructures(ProjectManager, std::move(Structures), StructureTypes, Entry),
      FCrossSectionData(ProjectManager.DataModel(), CrossSectionNumber, Points, csdmStructure)
{
}

TTableDataCSStructures::TTableDataCSStructures(TOutputProjectManager& ProjectManager)
    : TTableDataStructures(ProjectManager),
      FCrossSectionData(ProjectManager.DataModel(), 0, {}, csdmStructure)
{
}

// --- Building

QString TTableDataCSStructures::Caption() const
{
    const QString Call = CaptionOf(ProjectManager().CallType()), Kinds = StructureTypesText(),
                  Step = EscapeMarkupText(ProjectManager().GetPhaseStepDescription()),
                  Subject = FTableType.DescriptionWithUnits(),
                  Place = EscapeMarkupText(
                      PlaceOfCut(FCrossSectionData.GetCSPoints(), ProjectManager().DataModel()));
    // The step has its own format, so that a missing description leaves no empty place between two
    // commas.
    return WithPlaceOfValues(
        (Step.isEmpty() ? TranslateFormat("%s, %s cross section, %s", Call, Kinds, Subject)
                        : TranslateFormat("%s, %s cross section, %s, %s", Call, Kinds, Step, Subject)) +
            ", " + Place,
        nspStructureNode);
}

QString TTableDataCSStructures::SubjectName() const
{
    return NameOnCut(TTableDataStructures::SubjectName(), FCrossSectionData.ID());
}

std::unique_ptr<TTableConstructor> TTableDataCSStructures::CreateConstructor()
{
    std::vector<int> Listed = BuildStructureList();
    // The filter below uses binary_search, which needs the IDs in ascending order.
    std::ranges::sort(Listed);
    TCrossSectionStructureList Pieces = FCrossSectionData.BuildStructureList(
        ProjectManager().DataModel().Structures,
        [&](const TStructure& Structure) { return std::ranges::binary_search(Listed, Structure.GlobalID); });
    return std::make_unique<TTableConstructorCSStructure>(
        ProjectManager().ResultData(),
        InOrder(std::move(Pieces), ProjectManager().DataModel(), WayAlong(FCrossSectionData.GetCSPoints())),
        ConstructorOptions());
}

// --- Stored views

void TTableDataCSStructures::SaveToXML(QXmlStreamWriter& Writer) const
{
    TTableDataStructures::SaveToXML(Writer);
    FCrossSectionData.SaveToXML(Writer);
}

void TTableDataCSStructures::LoadFromXML(const TXmlNode& Root)
{
    TTableDataStructures::LoadFromXML(Root);
    FCrossSectionData.LoadFromXML(Root);
}
