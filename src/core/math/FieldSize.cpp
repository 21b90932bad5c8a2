/*
 * Finds the largest finite magnitude of a field in chunks, and clears values that are negligible
 * beside it.
 */
#include "core/math/FieldSize.h"

#include "core/tasks/Tasks.h"

#include <algorithm>

double FieldSize(std::span<const double> Field)
{
    std::mutex Lock;
    double Largest = 0;
    ParallelFor(
        std::ssize(Field),
        [&](std::int64_t First, std::int64_t End) {
            // A maximum per chunk keeps the lock out of the inner loop.
            double LargestHere = 0;
            // NaN fails the first comparison, infinity the second.
            for (const double Value : Field.subspan(First, End - First))
                if (const double Size = std::abs(Value); Size > LargestHere && Size < HUGE_VAL)
                    LargestHere = Size;
            const std::lock_guard Guard(Lock);
            Largest = std::max(Largest, LargestHere);
        },
        10'000);
    return Largest;
}

void RemoveRoundOff(std::span<double> Field)
{
    const double Size = FieldSize(Field);
    for (double& Value : Field)
        if (IsNothingBeside(Size, Value))
            Value = 0;
}
