#pragma once

#include "core/RawVector.h"
#include "core/math/SvkPoint.h"
#include "core/tasks/Tasks.h"

#include <algorithm>
#include <array>
#include <vector>

// The arrays that blocks are made of. Functions of places run in parallel.

// Some values at each of many places, in the order of the places (xyxy...) or of the values (xx..yy..).
// ValuesAt returns a number or an array of numbers.
enum TTableOrder { toByPlace, toByValue };
template <typename F> auto Tabulate(std::int64_t PlaceCount, TTableOrder Order, const F& ValuesAt)
{
    const auto ArrayAt = [&](std::int64_t Place) {
        if constexpr (std::is_arithmetic_v<decltype(ValuesAt(0))>)
            return std::array{ValuesAt(Place)};
        else
            return ValuesAt(Place);
    };
    using TValues = decltype(ArrayAt(0));
    constexpr std::int64_t Count = std::tuple_size_v<TValues>;
    TRawVector<typename TValues::value_type> Result(std::size_t(PlaceCount * Count));
    ParallelFor(PlaceCount, [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Place = First; Place < End; ++Place) {
            const TValues Values = ArrayAt(Place);
            for (std::int64_t Index = 0; Index < Count; ++Index)
                Result[Order == toByPlace ? Place * Count + Index : Index * PlaceCount + Place] =
                    Values[Index];
        }
    });
    return Result;
}

// The same for the items of a list.
template <typename T, typename F>
auto Tabulate(const std::vector<T>& Items, const F& ValuesOf, TTableOrder Order = toByPlace)
{
    return Tabulate(std::ssize(Items), Order, [&](std::int64_t Index) { return ValuesOf(Items[Index]); });
}

// A number or an array of numbers, times a factor.
template <typename T> T Scaled(double Factor, T Values)
{
    if constexpr (std::is_arithmetic_v<T>)
        Values *= Factor;
    else
        for (double& Value : Values)
            Value *= Factor;
    return Values;
}

inline std::array<double, 3> Components(const TSvkPoint& V)
{
    return {V.X, V.Y, V.Z};
}

// Vectors as the files of the project's dimension have them.
template <typename F> TRawVector<double> Vectors(bool Is3D, std::int64_t PlaceCount, const F& VectorAt)
{
    if (Is3D)
        return Tabulate(PlaceCount, toByPlace,
                        [&](std::int64_t Place) { return Components(VectorAt(Place)); });
    return Tabulate(PlaceCount, toByPlace, [&](std::int64_t Place) {
        const TSvkPoint V = VectorAt(Place);
        return std::array{V.X, V.Y};
    });
}

// The smallest and the largest of each value over some steps: min, max, min, max ...
template <typename TSteps, typename F> auto Extremes(const TSteps& Steps, const F& ValuesIn)
{
    constexpr std::size_t Count = std::tuple_size_v<decltype(ValuesIn(Steps[0]))>;
    std::array<double, 2 * Count> Result{};
    for (std::size_t Step = 0; Step < Steps.size(); ++Step) {
        const auto Values = ValuesIn(Steps[Step]);
        for (std::size_t Index = 0; Index < Count; ++Index) {
            double &Min = Result[2 * Index], &Max = Result[2 * Index + 1];
            Min = Step == 0 ? Values[Index] : std::min(Min, Values[Index]);
            Max = Step == 0 ? Values[Index] : std::max(Max, Values[Index]);
        }
    }
    return Result;
}

template <typename T, typename TMore> void Append(std::vector<T>& Values, const TMore& More)
{
    Values.insert(Values.end(), More.begin(), More.end());
}
