/*
 * Checks that smoothed results don't depend on the numbering of a sample. The same sample is
 * written and opened twice, the second time with another Numbering, and PlacesIn lists the nodes
 * and stress points of both models, sorted by where they are. Equal positions in the two lists
 * then stand for the same spot under different numbers, so the values of a quantity can be
 * compared index by index. Directions and quantities that no result group accepts are left out.
 */
#include "model/mesh/SoilElem.h"
#include "support/OpenedSample.h"

#include <array>
#include <cmath>

namespace {

// The middle of an element, a point of it, and the chain.
using TPlace = std::array<double, 7>;

// The middle depends on the order of the nodes in its last digits.
TPlace PlaceOf(const TSvkPoint& Element, const TSvkPoint& Point, int Chain = 0)
{
    // The seventh number separates entries that share both an element middle and a point. Soil has
    // 0 there.
    TPlace Place{Element.X, Element.Y, Element.Z, Point.X, Point.Y, Point.Z, double(Chain)};
    // Whole millionths make the places of two numberings compare equal: 1.23456702 and 1.23456698
    // both become 1234567.
    for (double& Value : Place)
        Value = std::round(1e6 * Value);
    return Place;
}

// Where the others are zero or the same, directions are anything.
bool IsDirection(TContourType Quantity)
{
    constexpr std::array Directions{ctSigmaTAngle, ctSigmaTRotation, ctEpsAngle,  ctEpsRotation,
                                    ctdEpsAngle,   ctdEpsRotation,   ctPEpsAngle, ctPEpsRotation};
    return std::ranges::count(Directions, Quantity) > 0;
}

std::vector<std::pair<TPlace, TResultEntity>> PlacesIn(const TDataModel& Model)
{
    const TMesh& Mesh = Model.Mesh;
    std::vector<std::pair<TPlace, TResultEntity>> Result;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        const TSoilElem Soil = Mesh.Element(Element);
        for (int Local = 0; Local < Mesh.ElementType().NrNodes; ++Local)
            Result.emplace_back(PlaceOf(Soil.CenterPoint(), Mesh.Coords()[Mesh.ElementNodes(Element)[Local]]),
                                TResultEntity::SoilNode(Element, Local));
        for (int Local = 0; Local < Mesh.ElementType().NrStressPoints; ++Local)
            Result.emplace_back(PlaceOf(Soil.CenterPoint(), Soil.StressPoint(Local).Coord()),
                                TResultEntity::SoilStressPoint(Element, Local));
    }
    Model.Structures.ForEach([&](const TStructure& Structure) {
        if (Structure.StructureType() == fsHingePoint) // stands for one of its nodes
            return;
        // Structures of different types can share nodes, so type and chain are packed into one
        // number: type 3 in chain 2 gives 302. This is unambiguous while chain numbers stay below
        // 100.
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Result.emplace_back(PlaceOf(Structure.MP(Mesh), Mesh.Coords()[Structure.Nodes[Local]],
                                        100 * Structure.StructureType() + Structure.ChainNo),
                                TResultEntity::StructureNode(Structure.GlobalID, Local));
    });
    // Sorting by place takes the numbering out of the order. Entries with equal places stay in the
    // order in which they were added.
    std::ranges::stable_sort(Result, {}, [](const auto& Item) { return Item.first; });
    return Result;
}

class Numbering : public testing::TestWithParam<TSampleKindInfo>
{
};

} // namespace

TEST_P(Numbering, ChangesNoResultAtAnyPlace)
{
    const TSampleKind Kind = GetParam().Kind;
    // A StepCount of 1 writes just the last step, so that is the one to open.
    const int Step = TSampleModel(Kind).LastStep();
    const QTemporaryDir Folder, OtherFolder;
    // Rough, because what comes from a wrong element is the same in a smooth field. But a hinge stands for
    // one of its two nodes, and plates aren't smoothed there.
    TSampleOptions Options{.Kind = Kind, .StepCount = 1, .Roughness = Kind == skPiles ? 0u : 1u};
    TProjectManager Usual(WriteSampleProject(Folder.path(), Options), catCalculationResults);
    // Changed after the first project was written, so the two differ in nothing but the numbering.
    Options.Numbering = 7;
    TProjectManager Other(WriteSampleProject(OtherFolder.path(), Options), catCalculationResults);
    ASSERT_TRUE(Usual.InitializeProject(Step)) << Usual.Problems().toStdString();
    ASSERT_TRUE(Other.InitializeProject(Step)) << Other.Problems().toStdString();
    const auto Places = PlacesIn(Usual.DataModel()), OtherPlaces = PlacesIn(Other.DataModel());
    // The comparison by index below has a meaning only if both lists hold the same places in the
    // same order.
    ASSERT_TRUE(std::ranges::equal(
        Places, OtherPlaces, {}, [](const auto& Item) { return Item.first; },
        [](const auto& Item) { return Item.first; }));

    // Returns one value for each entry of At, in its order. The quantity is prepared in the
    // project before the query reads it.
    const auto ValuesOf = [](TProjectManager& Project, TContourType Quantity, const auto& At) {
        EXPECT_TRUE(Project.PrepareResultData({Quantity})) << Project.Problems().toStdString();
        std::vector<TResultEntity> Entities;
        for (const auto& [Place, Entity] : At)
            Entities.push_back(Entity);
        std::vector<double> Values(Entities.size());
        TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true}).Values(Entities, Values);
        return Values;
    };
    for (int Number = 0; Number < ContourTypeCount; ++Number) {
        const auto Quantity = TContourType(Number);
        if (IsDirection(Quantity))
            continue;
        // The groups themselves are not used; the call just tells by its exception whether the
        // quantity can be requested.
        try {
            ResultGroupsOfContourTypes({{Quantity}});
        } catch (const EDataLoader&) {
            continue; // no view can ask for it
        }
        const std::vector<double> Expected = ValuesOf(Usual, Quantity, Places),
                                  Found = ValuesOf(Other, Quantity, OtherPlaces);
        // Sets the scale of the tolerance. A comparison with NaN is false, so NaN never becomes
        // the largest value.
        double Largest = 0;
        for (const double Value : Expected)
            if (std::abs(Value) > Largest)
                Largest = std::abs(Value);
        // NaN must be met by NaN. Otherwise the difference may be a millionth of the largest
        // value, so about 0.0002 for a largest of 200. The added 1e-10 leaves room for rounding
        // when the whole quantity is zero.
        for (std::size_t Index = 0; Index < Expected.size(); ++Index) {
            const double A = Expected[Index], B = Found[Index];
            ASSERT_TRUE((std::isnan(A) && std::isnan(B)) || std::abs(A - B) <= 1e-6 * Largest + 1e-10)
                << "quantity " << Number << ": " << A << ", then " << B << " at "
                << testing::PrintToString(Places[Index].first);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(AllSamples, Numbering, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return std::string(Info.param.Name); });
