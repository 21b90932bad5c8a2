#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "core/MulticastEvent.h"
#include "render/scene/PlotRec.h"
#include "storage/project/ProjectTypes.h"
#include "storage/quantities/SharedEnums.h"
#include "visualization/settings/FlagLayers.h"

class QXmlStreamWriter;
class TXmlNode;

// The flags that choose the components of a forces plot, and those that it starts with.
const TGeometryFlagSet& ForceFlags();
const TGeometryFlagSet& DefaultForceFlags();

// Which parts of a view's picture are switched on.
//
// Each flag has three layers, and the first that says something is shown: an override, which lasts as long as
// its reason; what the user chose; the default of this call type and kind of view. Only the user's choices
// are stored in his settings and handed to new views.
//
// Each kind of view stores only the geometry flags that are its own business; reading replaces only those.
class TFlagManager
{
public:
    enum class TKind { Model, CrossSection, Structures, Forces };

    TFlagManager(TKind Kind, TCallType CallType, TProjectType ProjectType);

    TKind Kind() const { return FKind; }
    // Copies what the user chose in another view of the project; from another kind only the geometry flags
    // that both store. Views that keep their flags in the user's settings do not mix with others.
    void TakeChoices(const TFlagManager& Source);
    // For a picture that does not depend on what the user switched in his windows.
    void ForgetChoices();

    // Whether the flags are kept in the user's settings: in views of results and previews.
    bool UseRegistry() const { return FUseRegistry; }
    bool Changed = true; // since the last redraw
    // After a flag was added, removed or switched.
    TMulticastEvent<TFlagManager&> OnChange;

    // ---- What is shown ----
    const TViewFlagSet& ViewFlags() const { return FViewFlags.Shown(); }
    const TGeometryFlagSet& GeometryFlags() const { return FGeometryFlags.Shown(); }
    bool IsViewFlagSet(TViewFlag Flag) const { return ViewFlags().Has(Flag); }
    bool IsGeometryFlagSet(TGeometryFlag Flag) const { return GeometryFlags().Has(Flag); }
    // Which number is written on the elements.
    TMaterialInfoText GetMaterialInfoText() const;

    // ---- What the user wants. While a flag is overridden, this holds only as long as the override. ----
    void AddViewFlag(TViewFlag Flag) { ChangeViewFlag(Flag, true); }
    void RemoveViewFlag(TViewFlag Flag) { ChangeViewFlag(Flag, false); }
    void SwitchViewFlag(TViewFlag Flag) { ChangeViewFlag(Flag, !IsViewFlagSet(Flag)); }
    void AddGeometryFlag(TGeometryFlag Flag) { ChangeGeometryFlag(Flag, true); }
    void RemoveGeometryFlag(TGeometryFlag Flag) { ChangeGeometryFlag(Flag, false); }
    void SwitchGeometryFlag(TGeometryFlag Flag) { ChangeGeometryFlag(Flag, !IsGeometryFlagSet(Flag)); }
    // These neither fire OnChange nor set Changed. ReplaceGeometryFlags takes the flags within Mask from
    // Flags and keeps the others.
    void SetViewFlags(const TViewFlagSet& Flags);
    void SetGeometryFlags(const TGeometryFlagSet& Flags);
    void ReplaceGeometryFlags(const TGeometryFlagSet& Mask, const TGeometryFlagSet& Flags);
    void SetForceFlags(const TGeometryFlagSet& Flags) { ReplaceGeometryFlags(ForceFlags(), Flags); }

    // ---- Overrides ----
    struct TOverridden
    {
        TFlagLayer<TGeometryFlagSet> GeometryFlags{};
        TFlagLayer<TViewFlagSet> ViewFlags{};
    };
    // Replaces what this reason overrides. What the user changed since stays if the same flags are named
    // again.
    void Override(TFlagOverride Reason, const TOverridden& Flags);
    void EndOverride(TFlagOverride Reason) { Override(Reason, {}); }

    // ---- The user's settings, and the element "Flags" ----
    bool IsGeometryFlagStored(TGeometryFlag Flag) const { return FStoredFlags.Has(Flag); }
    // Writes what the user changed here since the last call: his latest choice in any view counts.
    void WriteToRegistry();
    // What is shown, but for the selection of points.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    void LoadFromXML(const TXmlNode& Root);

private:
    void SetDefaultFlags(TCallType CallType, TProjectType ProjectType);
    void ReadFromRegistry();
    void ChangeViewFlag(TViewFlag Flag, bool IsOn);
    void ChangeGeometryFlag(TGeometryFlag Flag, bool IsOn);
    void NotifyChange();

    const TKind FKind;
    const TGeometryFlagSet FStoredFlags;
    const TGeometryFlagSet FFlagsInSettings;
    const TViewFlagSet FViewFlagsInSettings;
    const bool FUseRegistry;
    TFlagLayers<TViewFlagSet> FViewFlags;
    TFlagLayers<TGeometryFlagSet> FGeometryFlags;
    // Chosen here, and not in the user's settings yet.
    TViewFlagSet FUnsavedViewFlags;
    TGeometryFlagSet FUnsavedGeometryFlags;
};
