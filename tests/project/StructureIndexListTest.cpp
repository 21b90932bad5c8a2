/*
 * Tests when a choice of structures counts as its whole kind: every element of the kind is chosen,
 * and they form more than three chains and, where they have groups, more than three groups. "1234"
 * with groups "1111" is thus one lining, not many walls.
 */
#include "project/views/StructureIndexList.h"

#include "model/DataModel.h"

#include <gtest/gtest.h>

TEST(ChosenStructures, AreTheirWholeKindIfTheyAreMany)
{
    const struct
    {
        const char *Structures, *Chains, *Groups; // a digit per element; group 0: none
        bool IsKind;
    } Cases[] = {
        {"three walls", "1123", "1123", false},
        {"four walls", "11234", "11234", true},
        {"four supports without groups", "1234", "0000", true},
        {"the lining of a tunnel in four pieces", "1234", "1111", false},
        {"one with a roof, a floor and two legs", "1111", "1234", false},
    };
    for (const auto& [Structures, Chains, Groups, IsKind] : Cases) {
        SCOPED_TRACE(Structures);
        TDataModel Model;
        std::vector<int> IDs;
        for (int Index = 0; Chains[Index]; ++Index) {
            TStructure Plate(scPlate2D, 0);
            Plate.ChainNo = Chains[Index] - '0';
            // Counts from 0, so that digit 0 gives -1, no group.
            Plate.CurvedGroup = Groups[Index] - '1';
            IDs.push_back(Model.Structures.Add(Plate, Model.Mesh).GlobalID);
        }
        EXPECT_EQ(TChosenStructures::Of(Model.Structures, IDs).WholeKinds.Has(esPlate), IsKind);
        // With one element left out, even many are not the whole kind.
        IDs.pop_back();
        EXPECT_TRUE(TChosenStructures::Of(Model.Structures, IDs).WholeKinds.IsEmpty());
    }
}
