#include "model/ModelPlaces.h"
#include "model/mesh/SoilElem.h"
#include "support/OpenedSample.h"

namespace {

// Where the soil of a node lies along a direction: above 0 on that side.
double SoilAlong(const TMesh& Mesh, int Node, const TSvkPoint& Direction)
{
    double Sum = 0;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (std::ranges::count(Mesh.ElementNodes(Element), Node))
            Sum += TSvkPoint::InProd(Mesh.Element(Element).CenterPoint() - Mesh.Coords()[Node], Direction);
    return Sum;
}

// The nodes that lie on one side only, with the normal of the wall that points into their soil.
std::map<int, TSvkPoint> NodesBesideWalls(const TDataModel& Model)
{
    std::map<int, TSvkPoint> Nodes;
    for (const TStructure& Interface : Model.Structures.Items(fsInterface))
        for (int Local = 0; Local < Interface.NodeCount; ++Local)
            if (const int Node = Interface.Nodes[Local]; Interface.NodeW(Local) != Node) {
                const TSvkPoint Normal = Interface.NormalAtNode(Model.Mesh, Node);
                Nodes[Node] = (SoilAlong(Model.Mesh, Node, Normal) > 0 ? 1. : -1.) * Normal;
            }
    return Nodes;
}

class SidesOfWalls : public testing::TestWithParam<TSampleKind>
{
};

} // namespace

TEST_P(SidesOfWalls, StayApartInAnotherMesh)
{
    const TOpenedSample Usual(GetParam());
    const TDataModel& Old = Usual.Model();
    ASSERT_FALSE(NodesBesideWalls(Old).empty());
    for (const TSampleOptions& Options :
         {TSampleOptions{.Numbering = 7}, TSampleOptions{.Numbering = 8}, TSampleOptions{.NodeCount = 4000},
          TSampleOptions{.NodeCount = 9000, .Numbering = 7}}) {
        SCOPED_TRACE(std::to_string(Options.NodeCount) + ", " + std::to_string(Options.Numbering));
        const QTemporaryDir Folder;
        TSampleOptions OfKind = Options;
        OfKind.Kind = GetParam();
        OfKind.StepCount = 1;
        TProjectManager Other(WriteSampleProject(Folder.path(), OfKind), catCalculationResults);
        ASSERT_TRUE(Other.InitializeProject(Usual.Project.Step())) << Other.Problems().toStdString();
        const TDataModel& New = Other.DataModel();

        // Both ways, so that the other mesh is a finer and a coarser one.
        const auto Compare = [](const TDataModel& From, const TDataModel& To) {
            const TModelPlaces Stored(From), Places(To);
            const std::map<int, TSvkPoint> Beside = NodesBesideWalls(To); // the others are below the wall
            int Wrong = 0;
            for (const auto& [Node, IntoSoil] : NodesBesideWalls(From)) {
                const int Found = Places.FindNode(Stored.OfNode(Node));
                ASSERT_GE(Found, 0);
                Wrong += Beside.contains(Found) && TSvkPoint::InProd(Beside.at(Found), IntoSoil) < 0;
            }
            EXPECT_EQ(Wrong, 0);
            for (const TStructure& Interface : From.Structures.Items(fsInterface)) {
                TPlaceInModel Place = Stored.OfStructure(Interface.GlobalID);
                const int Chain = Place.ChainNo;
                Place.Thing.Name.clear(); // where a curved wall stands is enough, too
                for (Place.ChainNo = 1; Place.ChainNo <= 2; ++Place.ChainNo) { // another one was added before
                    const TStructure* Found = Places.FindStructure(fsInterface, Place).Element;
                    ASSERT_TRUE(Found);
                    ASSERT_EQ(Found->ChainNo, Chain);
                }
            }
        };
        Compare(Old, New);
        Compare(New, Old);
    }
}

INSTANTIATE_TEST_SUITE_P(Samples, SidesOfWalls,
                         testing::Values(skFooting, skBlock, skWedges, skTunnel, skDewatering),
                         [](const auto& Info) { return std::string(InfoOf(Info.param).Name); });
