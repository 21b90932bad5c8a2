/*
 * Opens the tunnel and the pile sample, builds the entity tree of each and checks that every chain
 * has elements and that the structures drawn with results appear under their names.
 */
#include "entities/tree/EntityModel.h"
#include "support/OpenedSample.h"

TEST(ExplorerSamples, ListEveryChainWithItsElements)
{
    for (const TSampleKind Kind : {skTunnel, skPiles}) {
        const TOpenedSample Sample(Kind);
        TEntityModel Tree(Sample.Model(), Sample.Project.ProjectDir());
        EXPECT_EQ(Tree.Root().Description(), Sample.Drawn.Phases.back().Name);
        std::map<QString, int> ElementCounts;
        for (const TEntity& Group : Tree.Root().Children())
            for (const TEntity& Chain : Group.Children())
                if (Group != Tree.NodesEntity() && Group != Tree.StressPointsEntity()) {
                    EXPECT_GT(ElementCounts[Chain.Description()] = Chain.ChildCount(), 0)
                        << Chain.Description().toStdString();
                }
        for (const TDrawnStructure& Drawn : Sample.Drawn.Structures)
            if (Drawn.Type != fsVolumePile && (Drawn.Forces || Drawn.Discharge != 0)) {
                EXPECT_TRUE(ElementCounts.contains(Drawn.Name)) << Drawn.Name;
            }
        // Compares a count with a bool: one element in the pile sample, none in the tunnel, where
        // looking up the missing name yields 0.
        EXPECT_EQ(ElementCounts["Tie beam - Platform"], Kind == skPiles);
    }
}
