/*
 * Lists the items behind a catalogue entry that represents a whole group, taken from the current
 * menu data by the entry's ID.
 */
#include "catalogue/EntryParameters.h"

#include "catalogue/ReportCatalogue.h"

std::optional<std::vector<TEntryParameter>> ParametersOf(const TReportInformation& Entry,
                                                         const TMenuVisibiltyData& Current)
{
    // May stay empty: that means a group without items, whereas nullopt means an ordinary entry.
    std::vector<TEntryParameter> Parameters;
    if (Entry.ID == riStateParameter)
        for (const TStateParameterRec& Parameter : Current.StateParameters)
            Parameters.push_back({Parameter.Name, Parameter.Parameter});
    else if (Entry.ID == riCalculatedResults)
        Parameters = Current.CalcParameters;
    else
        return {};
    return Parameters;
}
