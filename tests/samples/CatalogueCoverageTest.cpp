/*
 * Opens each kind of sample project in all its phases, and again as generated mesh and as preview,
 * to see which catalogue entries yield real values. For each project the coverage object imitates
 * the menus of soil and of each structure type present, and tries the entries that are offered
 * there. What is covered accumulates over all samples, so the verdict can only be drawn after the
 * last one. Then each entry must either be covered or be listed as an exception, but not both.
 */
#include "support/OpenedSample.h"

#include "catalogue/ReportCatalogue.h"
#include "catalogue/ResultMenuTree.h"
#include "results/SkippedResults.h"

#include <set>

// Every window is tried on the samples, so between them they must offer all that the catalogue holds.

namespace {

struct TException
{
    const char* Reason;
    std::set<int> IDs;
};
// The list has to stay exact: an ID whose entry gains values in some sample makes the test fail
// until it is removed here. The reasons are for the reader only and are not printed.
const TException Exceptions[] = {
    {"Values on a cross section need a cut; the tensors that they are made of are covered.",
     {56, 57, 58, 74, 75, 76, 102, 103, 104, 105, 288, 289, 290, 356, 357, 358, 359}},
    {"Formulas are the user's; no loader fills them.", {527, 528}},
    {"It has no quantity, so no menu offers it.", {559}},
    {"Heat and vapour flow exist in 2D only, where nothing flows along Z.", {556, 573}},
    {"Files keep extremes of the phase for X and Y only.", {650, 651, 658, 659, 674, 675, 682, 683}},
    {"Only embedded piles have these, and only the menus of layered projects offer them there.",
     {219, 220, 221, 228}},
    {"Only offered in kinds of project that no sample has: layered, imported or flow-only ones.",
     {134, 158, 159, 382, 387, 453}},
};

bool IsCoordinate(TContourType Quantity)
{
    return Quantity == ctX || Quantity == ctY || Quantity == ctZ;
}

// What a view of soil or of one kind of structure may show an entry at, in the loaded step.
std::vector<TResultEntity> EntitiesOf(const TDataModel& Model, TStructureType Type, TNSPType At,
                                      TContourType Quantity)
{
    // Any location that is neither an element nor a stress point is treated as a node.
    const bool IsElement = At == nspSoilElement || At == nspStructureElement;
    const bool IsStressPoint = At == nspStressPoint || At == nspStructureStressPoint;
    std::vector<TResultEntity> Result;
    const TMesh& Mesh = Model.Mesh;
    // One entity stands for each soil element: the element itself, its first stress point or its
    // first node. Inactive elements and clusters whose display of this quantity is skipped are
    // left out, so their values cannot count for or against an entry.
    for (int Element = 0; Type == fsSoil && Element < Mesh.ElementCount(); ++Element)
        if (Mesh.IsActive(Element) &&
            !DoSkipResultDisplay(Model, {Quantity}, Model.Clusters[Mesh.ClusterOf(Element)], ssfnpAlways))
            Result.push_back(IsElement       ? TResultEntity::SoilElement(Element)
                             : IsStressPoint ? TResultEntity::SoilStressPoint(Element, 0)
                                             : TResultEntity::SoilNode(Element, 0));
    // Structures are sampled at all their nodes or stress points, or once per element. A disabled
    // item fails the loop condition at once and adds nothing.
    for (const TStructure& Item : Model.Structures.Items(Type))
        for (int Local = 0; Item.Enabled && Local < (IsElement       ? 1
                                                     : IsStressPoint ? Item.NrStressPoints()
                                                                     : Item.NodeCount);
             ++Local)
            Result.push_back(IsElement       ? TResultEntity::StructureElement(Item.GlobalID)
                             : IsStressPoint ? TResultEntity::StructureStressPoint(Item.GlobalID, Local)
                                             : TResultEntity::StructureNode(Item.GlobalID, Local));
    return Result;
}

// Reports and other commands open these, whatever the project.
bool IsInNoMenu(const TReportInformation& Entry)
{
    // Also true for a table without any quantities, since all_of holds for an empty list.
    const bool HasOnlyCoordinates =
        Entry.OutputType == otTable && std::ranges::all_of(Entry.ContourTypes, IsCoordinate);
    // An empty set can match no project, call or calculation type, so the menu test alone would
    // never let such an entry be tried.
    return Entry.ProjectTypeSet.Count() == 0 || Entry.CallTypeSet.Count() == 0 ||
           Entry.TestableCalculationTypeSet.Count() == 0 || HasOnlyCoordinates;
}

// Carries the outcome from one project to the next. An entry needs to succeed once, in any project
// and for any type.
class TCoverage
{
public:
    // Works on the phase that the project has loaded at the time of the call, so the caller
    // selects the phase first.
    void Add(TProjectManager& Project)
    {
        const TDataModel& Model = Project.DataModel();
        // Describes the project as the menus see it. The last member refers to the project by
        // reference, so the view must not outlive this call.
        TMenuVisibiltyData View{
            .ProjectType = Project.ProjectType(),
            .CallType = Project.CallType(),
            .StructureTypeSet = {},
            .OutputTypes = {otImage, otTable, otNameValuePair},
            .SoilModelTypes = Model.SoilModelTypes,
            .TestableCalculationType = Model.CalcInfo.TestableCalculationType(Model.GenInfo.Is3D),
            .IsAxissymetricDependent = Model.GenInfo.Is3D || Model.GenInfo.IsAxisymmetric(),
            .StateParameters = Model.StateParameters.Descriptions,
            .IsContourTypePresent = [&](TContourType Quantity) {
                return Project.ResultData().IsContourTypePresent(Quantity);
            }};
        for (int Number = fsSoil; Number < StructureTypeCount; ++Number) {
            const auto Type = TStructureType(Number);
            if (Type != fsSoil && !Model.Structures.Exists(Type))
                continue;
            // Entries tied to no structure are offered along with those of soil.
            View.StructureTypeSet =
                Type == fsSoil ? TStructureTypeSet{fsNone, fsSoil} : TStructureTypeSet{Type};
            // Entries already covered are passed over, which spares loading their results again.
            for (const TReportInformation& Entry : ReportCatalogue().Entries())
                if (!FCovered.contains(Entry.ID) && (IsOffered(Entry, View) || IsInNoMenu(Entry)))
                    Try(Project, Entry, Type);
        }
    }

    bool IsCovered(int ID) const { return FCovered.contains(ID); }
    // An entry without a recorded failure was never tried, hence the fallback text.
    std::string WhyNot(int ID) const { return FFailures.contains(ID) ? FFailures.at(ID) : "not offered"; }

private:
    // An image needs its own quantity, a table any column beyond the coordinates: which columns apply depends
    // on the project.
    void Try(TProjectManager& Project, const TReportInformation& Entry, TStructureType Type)
    {
        // A copy, because the steps below narrow the list down.
        std::vector<TContourType> Quantities(Entry.ContourTypes.begin(), Entry.ContourTypes.end());
        if (Entry.OutputType == otImage && Entry.HasScalar())
            Quantities = {Entry.PrimaryContourType()};
        // For these entries the kind of plastic point is queried instead of the listed quantities,
        // and at stress points whatever the entry's default location.
        const bool IsOfPlasticPoints = Entry.HasVector && Entry.HasPlasticPoints();
        if (IsOfPlasticPoints)
            Quantities = {ctPlasticPointTypeText};
        const TNSPType At = IsOfPlasticPoints ? nspStressPoint : Entry.DefaultNSPType;
        // Coordinates are rarely all zero, so in a long list they could cover the entry by
        // themselves. X, Y, Z and one result, for example, leave just the result; a list of up to
        // three stays as it is.
        if (Quantities.size() > 3)
            std::erase_if(Quantities, IsCoordinate);
        // An entry without quantities has nothing to query and counts as covered once it is
        // offered.
        bool HasValues = Quantities.empty();
        for (const TContourType Quantity : Quantities) {
            const auto Entities = EntitiesOf(Project.DataModel(), Type, At, Quantity);
            // Results are prepared before they are queried. A failure here leaves only this
            // function, so the entry stays uncovered while the test goes on with the next one.
            ASSERT_TRUE(Project.PrepareResultData({Quantity})) << Project.Problems().toStdString();
            std::vector<double> Values(Entities.size());
            // A state parameter has to be named in the query, and the first one of the model
            // stands for all. Other quantities take the default.
            const TResultParameter Parameter =
                Quantity == ctStateParameter ? Project.DataModel().StateParameters.At(0) : TResultParameter();
            TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true, .Parameter = Parameter})
                .Values(Entities, Values);
            // Only NaN is dropped, and only for this quantity; an infinite value still counts as a
            // failure.
            if (Quantity == ctSigmaTAngle) // no direction without stress, as at a free surface
                std::erase_if(Values, [](double Value) { return std::isnan(Value); });
            const bool IsFinite =
                std::ranges::all_of(Values, [](double Value) { return std::isfinite(Value); });
            // One quantity with finite values, at least one of them nonzero, covers the entry even
            // if others fail. Values of 0, 0 and 3e-5 pass, 0 and 1e-15 are reported as zero, and
            // a single NaN spoils the whole quantity. Without entities the list is empty, which
            // also reads as zero.
            if (IsFinite && std::ranges::any_of(Values, [](double Value) { return std::abs(Value) > 1e-12; }))
                HasValues = true;
            else
                FFailures[Entry.ID] =
                    IdentifierOf(Quantity).toStdString() + (IsFinite ? " is zero" : " is not finite");
        }
        if (HasValues)
            FCovered.insert(Entry.ID);
    }

    std::set<int> FCovered;
    // Holds the last failing quantity of each entry. A message may remain after the entry is
    // covered elsewhere, but it is only printed for uncovered ones.
    std::map<int, std::string> FFailures;
};

} // namespace

TEST(CatalogueCoverage, EveryEntryHasValuesInSomeSample)
{
    TCoverage Coverage;
    for (const TSampleKindInfo& Info : SampleKinds) {
        TOpenedSample Sample(Info.Kind);
        for (int Phase = 0; Phase < std::ssize(Sample.Drawn.Phases); ++Phase) {
            // The phase must be shown before it is added, because the values and the calculation
            // type are read from the loaded step.
            Sample.ShowPhase(Phase);
            Coverage.Add(Sample.Project);
        }
        // Some entries depend on the call type, so the same sample file is opened again for each
        // of these two in a project of its own.
        for (const TCallType CallType : {catGeneratedMesh, catPreview}) {
            TProjectManager Project(SampleFile(Info.Kind), CallType);
            ASSERT_TRUE(Project.InitializeProject(1));
            Coverage.Add(Project);
        }
    }
    for (const TReportInformation& Entry : ReportCatalogue().Entries()) {
        const bool IsExcepted = std::ranges::any_of(
            Exceptions, [&](const TException& Exception) { return Exception.IDs.contains(Entry.ID); });
        // Comparing for inequality checks both directions: an uncovered entry without an exception
        // fails, and so does a covered entry that still has one.
        EXPECT_NE(Coverage.IsCovered(Entry.ID), IsExcepted)
            << Entry.ID << ' ' << Entry.DescriptionText << ": "
            << (IsExcepted ? "needs no exception" : Coverage.WhyNot(Entry.ID));
    }
}
