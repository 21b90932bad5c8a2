#pragma once

#include <array>

// The program-wide display options, kept in the user's settings. Each option has a changed flag, by which the
// settings dialog tells the open views what to refresh.
class TGlobalSettings
{
public:
    // The defaults, overwritten by the stored values.
    TGlobalSettings();

    bool DisplayClusterBorder() const { return FOptions[ClusterBorder].Value; }
    bool StressForNonporus() const { return FOptions[NonPorous].Value; }
    bool DisplayNodes() const { return FOptions[Nodes].Value; }
    bool DisplayStressPoints() const { return FOptions[StressPoints].Value; }
    bool DisplayDisabledStructures() const { return FOptions[DisabledStructures].Value; }

    void SetDisplayClusterBorder(bool Value) { Set(ClusterBorder, Value); }
    void SetStressForNonporus(bool Value) { Set(NonPorous, Value); }
    void SetDisplayNodes(bool Value) { Set(Nodes, Value); }
    void SetDisplayStressPoints(bool Value) { Set(StressPoints, Value); }
    void SetDisplayDisabledStructures(bool Value) { Set(DisabledStructures, Value); }

    // ---- Changed since the last read or write ----
    bool DisplayClusterBorderChanged() const { return FOptions[ClusterBorder].Changed; }
    bool StressForNonporusChanged() const { return FOptions[NonPorous].Changed; }
    bool DisplayNodesChanged() const { return FOptions[Nodes].Changed; }
    bool DisplayStressPointsChanged() const { return FOptions[StressPoints].Changed; }
    bool DisplayDisabledStructuresChanged() const { return FOptions[DisabledStructures].Changed; }

    // False, with nothing changed, if no option was ever stored.
    bool ReadFromRegistry();
    void WriteToRegistry();

private:
    enum TIndex { ClusterBorder, NonPorous, Nodes, StressPoints, DisabledStructures, Count };
    struct TOption
    {
        const char* Name;
        bool Value;
        bool Changed = false;
    };

    void Set(TIndex Index, bool Value);

    std::array<TOption, Count> FOptions{{{"DisplayClusterBorder", true},
                                         {"StressForNonporus", true},
                                         {"DisplayNodes", false},
                                         {"DisplayStressPoints", false},
                                         {"DisplayDisabledStructures", false}}};
};

// The program's instance, created on first use. Main thread only.
TGlobalSettings& GlobalSettings();
