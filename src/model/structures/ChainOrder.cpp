/*
 * Sorts structures by kind, chain and ID, then cuts the list into chains and lets JoinToPaths
 * arrange the line elements of a chain by their end points. Elements with faces, or without shape
 * data, keep the order of their IDs.
 */
#include "model/structures/ChainOrder.h"

#include "core/math/Paths.h"

#include <algorithm>

std::vector<TChainElement> InOrderOfChains(const TMesh& Mesh, std::vector<const TStructure*> Structures)
{
    const auto ChainOf = [](const TStructure* Structure) {
        return std::pair(Structure->StructureType(), Structure->ChainNo);
    };
    std::ranges::stable_sort(Structures, {}, [&](const TStructure* Structure) {
        return std::tuple_cat(ChainOf(Structure), std::tuple(Structure->ID));
    });
    // Relative to the size of the model: with a diagonal of 100, end points within 0.00001 count
    // as joined.
    const double Tolerance = 1e-7 * Mesh.Bounds().Diagonal();
    std::vector<TChainElement> Result;
    for (auto First = Structures.begin(); First != Structures.end();) {
        const auto End = std::find_if(First, Structures.end(), [&](const TStructure* Structure) {
            return ChainOf(Structure) != ChainOf(*First);
        });
        if (const TShapeData* Shape = (*First)->ShapeData(); !Shape || Shape->Faces.Count() > 0) {
            for (; First != End; ++First)
                Result.push_back({*First});
            continue;
        }
        std::vector<std::array<TSvkPoint, 2>> Ends;
        for (const TStructure* Structure : std::span(First, End))
            Ends.push_back({Mesh.Coords()[Structure->FirstNode()], Mesh.Coords()[Structure->LastNode()]});
        // Piece.Index counts from the start of this chain, as Ends does, so First must not move
        // before the loop is done.
        for (const TPathPiece& Piece : JoinToPaths(Ends, Tolerance))
            Result.push_back({First[Piece.Index], Piece.IsReversed, Piece.StartsPath});
        First = End;
    }
    return Result;
}
