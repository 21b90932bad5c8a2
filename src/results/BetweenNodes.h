#pragma once

#include "core/math/AxisAngle.h"
#include "model/DataModel.h"

#include <algorithm>
#include <cmath>

// Values of a quantity inside an element, from those at its nodes, in storage units.
class TBetweenNodes
{
public:
    TBetweenNodes(const TDataModel& Model, TContourType Quantity)
        : FIsDirection(IsPrincipalDirectionContourType(Quantity))
    {
        // The nodes have no more, and interpolation must not add suction.
        if (Quantity == ctPSteady || Quantity == ctPWater || Quantity == ctPActive)
            FTensionCutoff = Model.CalcInfo.SMWeight * Model.CalcInfo.TensionCutoffValue;
    }

    // The sum weighted with the element's shape functions, or the mean of directions.
    template <typename F> auto operator()(const TShapeArray& Weights, F ValueOfNode) const
    {
        using T = decltype(ValueOfNode(0));
        constexpr bool IsScalar = std::is_same_v<T, double>;
        T Sum{};
        TMeanAxisAngle Directions;
        double Highest = FTensionCutoff; // excess pressures may be higher
        for (int Node = 0; Node < std::ssize(Weights); ++Node)
            if (std::abs(Weights[Node]) >= NegligibleWeight) { // a node without weight may have no value
                const T Value = ValueOfNode(Node);
                if constexpr (IsScalar) {
                    Highest = std::max(Highest, Value);
                    if (FIsDirection)
                        Directions.Add(Weights[Node], Value);
                }
                Sum += Weights[Node] * Value;
            }
        if constexpr (IsScalar)
            return FIsDirection ? Directions.Mean() : std::min(Sum, Highest); // keeps NaN
        else
            return Sum;
    }

private:
    bool FIsDirection;
    double FTensionCutoff = INFINITY;
};
