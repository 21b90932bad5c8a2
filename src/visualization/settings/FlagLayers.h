#pragma once

#include <array>
#include <cstddef>

// Why flags of a view are overridden. A later reason prevails over an earlier one.
enum class TFlagOverride {
    Quantity,          // the catalogue entry that is shown wants them so
    StressPointsShown, // the soil would cover the points that the user wants to see
    PointSelection,    // or those that he may click on
    Count
};

// Flags that are switched on or off; nothing is said about the others.
template <typename TSet> struct TFlagLayer
{
    TSet On{}, Off{};

    TSet Mask() const { return On | Off; }
    TSet Over(const TSet& Below) const { return (Below | On) - Off; }
    void Set(const TSet& Mask, const TSet& Flags)
    {
        On = (On - Mask) | (Mask & Flags);
        Off = (Off - Mask) | (Mask - Flags);
    }
    void Copy(const TSet& Mask, const TFlagLayer& Source)
    {
        On = (On - Mask) | (Source.On & Mask);
        Off = (Off - Mask) | (Source.Off & Mask);
    }
};

// A set of flags in layers. An override prevails over what the user chose, and that over the default.
template <typename TSet> class TFlagLayers
{
public:
    const TSet& Shown() const { return FShown; }
    // What is shown without the overrides from First on.
    TSet ShownWithout(TFlagOverride First) const
    {
        TSet Flags = FUser.Over(FDefault);
        for (std::size_t Reason = 0; Reason < std::size_t(First); ++Reason)
            Flags = FOverrides[Reason].Over(Flags);
        return Flags;
    }

    const TSet& Default() const { return FDefault; }
    void SetDefault(const TSet& Flags)
    {
        FDefault = Flags;
        Update();
    }

    const TFlagLayer<TSet>& User() const { return FUser; }
    void SetUser(const TFlagLayer<TSet>& Layer)
    {
        FUser = Layer;
        Update();
    }
    // Makes the flags within Mask look like those of Flags. A flag that is overridden changes for as long as
    // the override, any other in the user's layer, which does not repeat the default. Returns the latter.
    TSet Choose(const TSet& Mask, const TSet& Flags)
    {
        TSet Changed = Mask & ((Flags - FShown) | (FShown - Flags));
        for (TFlagLayer<TSet>& Layer : FOverrides) {
            const TSet Overridden = Layer.Mask() & Changed;
            Layer.Set(Overridden, Flags);
        }
        for (const TFlagLayer<TSet>& Layer : FOverrides)
            Changed = Changed - Layer.Mask();
        FUser.Set(Changed, Flags);
        FUser.On = FUser.On - (Changed & FDefault);
        FUser.Off = FUser.Off - (Changed - FDefault);
        Update();
        return Changed;
    }

    const TFlagLayer<TSet>& Overridden(TFlagOverride Reason) const { return FOverrides[std::size_t(Reason)]; }
    void Override(TFlagOverride Reason, const TFlagLayer<TSet>& Layer)
    {
        FOverrides[std::size_t(Reason)] = Layer;
        Update();
    }

private:
    void Update() { FShown = ShownWithout(TFlagOverride::Count); }

    TSet FDefault;
    TFlagLayer<TSet> FUser;
    std::array<TFlagLayer<TSet>, std::size_t(TFlagOverride::Count)> FOverrides;
    TSet FShown; // the result of all layers
};
