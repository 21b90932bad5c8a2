#include "catalogue/EntryData.h"

#include <algorithm>

bool HasData(const TReportInformation& Entry, const std::function<bool(TContourType)>& IsPresent)
{
    switch (Entry.OutputType) {
    case otTable:
        return std::ranges::any_of(Entry.ContourTypes, [&](TContourType ContourType) {
            return ContourType != ctX && ContourType != ctY && ContourType != ctZ && IsPresent(ContourType);
        });
    case otImage:
        // Without a quantity a plot would always say "No results", which reads as an answer.
        return !Entry.ContourTypes.empty() && (!Entry.HasVector || IsPresent(Entry.VectorContour()[0])) &&
               (!Entry.HasScalar() || IsPresent(Entry.ScalarContours().front()));
    default:
        return true;
    }
}
