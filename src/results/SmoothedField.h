#pragma once

#include "results/NodeSmoothing.h"
#include "results/ResultQuery.h"

// The node values of one quantity over the whole mesh, for builders and tables that visit it element by
// element. Values that elements share are computed once, in parallel; reading one is a look-up. At always
// equals TResultQuery::Value with the same options. Valid until the results' revision changes.
class TSmoothedField
{
public:
    TSmoothedField(const TResultData& Results, TContourType Quantity, const TQueryOptions& Options);

    // NaN where the element has no value. Thread-safe.
    double At(int Element, int Local) const
    {
        const int Entry = FSmoothing ? FSmoothing->EntryOf(Element, Local) : -1;
        return Entry >= 0 && FSmoothing->IsMember(Entry, Element)
                   ? FShared[Entry]
                   : FQuery.Value(TResultEntity::SoilNode(Element, Local));
    }

    // The range (maximum minus minimum) of the finite shared values.
    double Spread() const;

private:
    TResultQuery FQuery;
    const TNodeSmoothing* FSmoothing; // null when every element has its own node values
    std::vector<double> FShared;
};
