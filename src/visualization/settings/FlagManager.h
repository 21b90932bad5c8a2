#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "core/MulticastEvent.h"
#include "render/scene/PlotRec.h"
#include "storage/quantities/SharedEnums.h"

class QXmlStreamWriter;
class TXmlNode;

// The flags that choose the components of a forces plot.
const TGeometryFlagSet& ForceFlags();

// Which parts of a view's picture are switched on.
//
// Result views start with the flags that the user last had, other views with the defaults of their call type.
// Each kind of view stores only the geometry flags that are its own business; reading replaces only those.
class TFlagManager
{
public:
    enum class TKind { Model, CrossSection, Structures, Forces };

    TFlagManager(TKind Kind, TCallType CallType, bool Is3D);

    // The state of a new manager for that call type. Handlers of OnChange stay.
    void Reset(TCallType CallType, bool Is3D);
    // Copies UseRegistry and the view flags. From the same kind it copies all geometry flags, from another
    // those that both store.
    void Assign(const TFlagManager& Source);

    // Writing these directly neither fires OnChange nor sets Changed.
    TViewFlagSet ViewFlags;
    TGeometryFlagSet GeometryFlags;
    bool UseRegistry = false; // the flags are kept in the user's settings
    bool Changed = false;     // since the last redraw
    // After a flag was added, removed or switched.
    TMulticastEvent<TFlagManager&> OnChange;

    bool IsViewFlagSet(TViewFlag Flag) const { return ViewFlags.Has(Flag); }
    void AddViewFlag(TViewFlag Flag) { Change(ViewFlags, Flag, true); }
    void RemoveViewFlag(TViewFlag Flag) { Change(ViewFlags, Flag, false); }
    void SwitchViewFlag(TViewFlag Flag) { Change(ViewFlags, Flag, !IsViewFlagSet(Flag)); }
    // Switches them off until the next call, as silently as a direct write. The user's settings keep them.
    void HideViewFlags(const TViewFlagSet& Flags);

    bool IsGeometryFlagSet(TGeometryFlag Flag) const { return GeometryFlags.Has(Flag); }
    void AddGeometryFlag(TGeometryFlag Flag) { Change(GeometryFlags, Flag, true); }
    void RemoveGeometryFlag(TGeometryFlag Flag) { Change(GeometryFlags, Flag, false); }
    void SwitchGeometryFlag(TGeometryFlag Flag) { Change(GeometryFlags, Flag, !IsGeometryFlagSet(Flag)); }

    // Takes the flags within Mask from Flags and keeps the others; as silent as a direct write.
    void ReplaceGeometryFlags(const TGeometryFlagSet& Mask, const TGeometryFlagSet& Flags);
    void SetForceFlags(const TGeometryFlagSet& Flags) { ReplaceGeometryFlags(ForceFlags(), Flags); }

    // Which number is written on the elements.
    TMaterialInfoText GetMaterialInfoText() const;

    // ---- The user's settings, and the element "Flags" ----
    bool IsGeometryFlagStored(TGeometryFlag Flag) const { return FStoredFlags.Has(Flag); }
    // False, with nothing changed, unless both view and geometry flags were stored before.
    bool ReadFromRegistry();
    void WriteToRegistry() const;
    void SaveToXML(QXmlStreamWriter& Writer) const;
    void LoadFromXML(const TXmlNode& Root);

private:
    void SetDefaultFlags(TCallType CallType, bool Is3D);
    template <typename TSet, typename TFlag> void Change(TSet& Set, TFlag Flag, bool IsOn)
    {
        if (Set.Has(Flag) == IsOn)
            return;
        IsOn ? Set.Include(Flag) : Set.Exclude(Flag);
        Changed = true;
        OnChange.Notify(*this);
    }

    const TKind FKind;
    const TGeometryFlagSet FStoredFlags;
    TViewFlagSet FHiddenViewFlags;
};
