#pragma once

#include "core/tasks/Tasks.h"

// Splits the items 0 .. Count - 1 into consecutive blocks and calls Fill(Part, First, End) for them in
// parallel, each with its own copy of Empty. Joined in order, the parts equal the result of one plain loop.
//
//   for (const auto& Part : FillBlocks(Count, TPlotRecTris(Scene.Origin()), AddFaces))
//       Faces.Append(Part);
template <typename TPart, typename F>
std::vector<TPart> FillBlocks(int Count, const TPart& Empty, F Fill, int MinimumPerBlock = 2000)
{
    const std::vector<TLoopRange> Blocks = SplitLoop(Count, LogicalProcessorCount(), MinimumPerBlock);
    std::vector<TPart> Parts(Blocks.size(), Empty);
    ParallelFor(std::ssize(Blocks), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Block = First; Block < End; ++Block) {
            // Not in place: neighbouring parts share cache lines.
            TPart Part = std::move(Parts[Block]);
            Fill(Part, int(Blocks[Block].First), int(Blocks[Block].End));
            Parts[Block] = std::move(Part);
        }
    });
    return Parts;
}
