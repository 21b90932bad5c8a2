/*
 * Keeps the switches of a view's picture in layers and moves the user's part of them to and from
 * his settings and XML. The constructor works out which flags this kind of view stores, sets the
 * defaults and, for views of results and previews, reads the user's choices. Changes go through
 * Choose, whose result is gathered in the unsaved sets; WriteToRegistry empties these, so the
 * choices it writes are those made since the last call. Loading XML goes through Choose as well
 * but leaves the unsaved sets alone.
 */
#include "visualization/settings/FlagManager.h"

#include "core/text/Xml.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/OfferedFlags.h"
#include "visualization/settings/ViewSettingsGroups.h"

namespace {

const TViewFlagSet AllViewFlags{vfAxes, vfModelContour, vfRulers, vfLegend, vfTitle};

// The name in the settings and in XML.
QString StoredName(TViewFlag Flag)
{
    // The flag is the index, so the order must be that of TViewFlag. A changed name would no
    // longer match what is stored.
    constexpr const char* Names[ViewFlagCount] = {"Axes", "ModelContour", "Rulers", "Legend", "Title"};
    return Names[Flag];
}

QString StoredName(TGeometryFlag Flag)
{
    return IdentifierOf(Flag);
}

// Both ends are included. Callers rely on the order in which TGeometryFlag is declared: a flag
// inserted between two ends joins the range.
TGeometryFlagSet FlagRange(int First, int Last)
{
    TGeometryFlagSet Flags;
    for (int Ordinal = First; Ordinal <= Last; ++Ordinal)
        Flags.Include(static_cast<TGeometryFlag>(Ordinal));
    return Flags;
}

// Some flags have no name, such as that of the frost line.
QString NameOrNumber(TGeometryFlag Flag)
{
    const QString Name = StoredName(Flag);
    // The number is the flag's ordinal; renumbering TGeometryFlag would change what it means in
    // stored views.
    return Name.isEmpty() ? QString::number(Flag) : Name;
}

QString NamesOf(const TGeometryFlagSet& Flags)
{
    QStringList Names;
    Flags.ForEach([&](TGeometryFlag Flag) { Names += NameOrNumber(Flag); });
    return Names.join(' ');
}

TGeometryFlagSet FlagsWithNames(const QString& Text)
{
    const QStringList Names = Text.split(' ', Qt::SkipEmptyParts);
    TGeometryFlagSet Flags;
    // Goes through the flags, not the words, so unknown or repeated words have no effect. A
    // nameless flag with the ordinal 12 matches the word "12". Flag 0 is left out.
    FlagRange(1, GeometryFlagCount - 1).ForEach([&](TGeometryFlag Flag) {
        if (Names.contains(NameOrNumber(Flag)))
            Flags.Include(Flag);
    });
    return Flags;
}

TGeometryFlagSet StoredFlagsOf(TFlagManager::TKind Kind)
{
    const TGeometryFlagSet CrossSection{gfCrossSectionContour, gfCSElementContours,
                                        gfStructuresInCrossSection, gfWholeStructuresInCrossSection};
    switch (Kind) {
    case TFlagManager::TKind::CrossSection:
        return CrossSection;
    case TFlagManager::TKind::Structures:
        return {gfStructureAxes};
    case TFlagManager::TKind::Forces:
        return ForceFlags();
    case TFlagManager::TKind::Model:
        break;
    }
    // The model stores the named flags except those of the other kinds and the last two in the
    // list below.
    TGeometryFlagSet Named;
    FlagRange(1, GeometryFlagCount - 1).ForEach([&](TGeometryFlag Flag) {
        if (!StoredName(Flag).isEmpty())
            Named.Include(Flag);
    });
    return Named - CrossSection - ForceFlags() -
           TGeometryFlagSet{gfStructureAxes, gfFrames, gfSelectionLabels};
}

// Only what a menu item can undo in any such project.
TGeometryFlagSet FlagsInSettingsOf(TFlagManager::TKind Kind, TProjectType ProjectType)
{
    // Returned before the filter at the end, so force flags are kept whatever the project offers.
    if (Kind == TFlagManager::TKind::Forces)
        return ForceFlags();
    TGeometryFlagSet Flags = StoredFlagsOf(Kind);
    if (Kind == TFlagManager::TKind::Model) {
        Flags.Include(gfFrostLine); // which stored views keep as an attribute
        if (!InfoOf(ProjectType).Is2D)
            Flags.Exclude(gfMaterials); // the colours of all later results would be missing, too
    }
    return Flags & OfferedGeometryFlags(ProjectType);
}

// The accurate and the inaccurate states look the same, but structures show only the former by default.
TGeometryFlagSet DefaultPlasticPoints(TFlagManager::TKind Kind)
{
    if (Kind != TFlagManager::TKind::Structures)
        return PlasticPointFlags() - TGeometryFlagSet{gfElasticPoint};
    return FlagRange(gfPlasticPointsMohrCoulomb, gfPlasticPointsHardening2);
}

// ---- The user's settings ----

QString NameInSettings(TViewFlag Flag)
{
    return StoredName(Flag);
}

QString NameInSettings(TGeometryFlag Flag)
{
    // The frost line has no stored name; without this one its value would be kept under an empty
    // name.
    return Flag == gfFrostLine ? QStringLiteral("FrostLine") : StoredName(Flag);
}

template <typename TSet> TFlagLayer<TSet> ReadChoices(const char* Group, const TSet& Flags)
{
    const TSettingsStore& Store = TSettingsStore::User();
    TFlagLayer<TSet> Choices;
    Flags.ForEach([&](auto Flag) {
        // The value is checked twice with opposite fallbacks. A missing or unreadable one gives
        // false, then true, and so lands in neither set; a clear "off" gives false both times and
        // lands in Off.
        const QString Value = Store.ReadString(Group, NameInSettings(Flag));
        if (CheckedBoolean(Value, false))
            Choices.On.Include(Flag);
        else if (!CheckedBoolean(Value, true))
            Choices.Off.Include(Flag);
    });
    return Choices;
}

template <typename TSet>
void WriteChoices(const char* Group, const TSet& Flags, const TFlagLayer<TSet>& Choices)
{
    TSettingsStore& Store = TSettingsStore::User();
    // A flag that was switched back to its default is in neither set; deleting its value lets
    // later views use their own default.
    Flags.ForEach([&](auto Flag) {
        if (Choices.Mask().Has(Flag))
            Store.WriteBool(Group, NameInSettings(Flag), Choices.On.Has(Flag));
        else
            Store.DeleteValue(Group, NameInSettings(Flag));
    });
}

// Older versions take a flag that is missing in its group for one that is off, and any number but 0 for one
// that is on. Here, this one is no choice of the user.
template <typename TSet> void WriteDefaults(const char* Group, const TSet& Flags)
{
    constexpr int OnByDefault = 2;
    TSettingsStore& Store = TSettingsStore::User();
    Flags.ForEach([&](auto Flag) {
        // Only fills gaps, so a value that holds a choice is not overwritten.
        if (Store.ReadString(Group, StoredName(Flag)).isEmpty())
            Store.WriteInteger(Group, StoredName(Flag), OnByDefault);
    });
}

} // namespace

const TGeometryFlagSet& ForceFlags()
{
    static const TGeometryFlagSet Flags = FlagRange(gfGravityForce, gfForcesPresDisplForce);
    return Flags;
}

const TGeometryFlagSet& DefaultForceFlags()
{
    static const TGeometryFlagSet Flags{gfForcesAsLoads,      gfGravityForce,     gfStructureForce,
                                        gfForcesLoadsLoad,    gfNormalSoilStress, gfWaterPressureForce,
                                        gfForcesPresDisplLoad};
    return Flags;
}

TFlagManager::TFlagManager(TKind Kind, TCallType CallType, TProjectType ProjectType)
    : FKind(Kind), FStoredFlags(StoredFlagsOf(Kind)), FFlagsInSettings(FlagsInSettingsOf(Kind, ProjectType)),
      FViewFlagsInSettings(OfferedViewFlags(ProjectType)),
      FUseRegistry(
          TCallTypeSet{catWaterPreview, catPreview, catCalculationResults, catPreviewIntermediateResults}.Has(
              CallType))
{
    SetDefaultFlags(CallType, ProjectType);
    // Other call types start from the defaults alone, and WriteToRegistry does nothing for them.
    if (FUseRegistry)
        ReadFromRegistry();
}

void TFlagManager::SetDefaultFlags(TCallType CallType, TProjectType ProjectType)
{
    TViewFlagSet ViewFlags{vfAxes, vfModelContour, vfLegend, vfTitle};
    TGeometryFlagSet GeometryFlags{gfElementContours, gfMaterials, gfClusterContours, gfFrames};
    switch (CallType) {
    case catGeneratedMesh:
    case catGeneratedMeshKNV2D:
    case catGenerateLines:
        break;
    case catMeshPointSelection:
        ViewFlags = {vfAxes, vfModelContour};
        if (FKind != TKind::Structures) {
            GeometryFlags.Include(gfElasticPoint);
            if (!InfoOf(ProjectType).Is2D)
                GeometryFlags.Exclude(gfMaterials); // they would hide the nodes inside
        }
        break;
    case catWaterPreview:
    case catPreview:
        GeometryFlags.Include(gfPhreaticSurface).Include(gfFixities);
        break;
    case catCalculationResults:
    case catPreviewIntermediateResults:
        GeometryFlags = GeometryFlags | DefaultPlasticPoints(FKind);
        GeometryFlags.Include(gfPhreaticSurface);
        break;
    default:
        // Other call types start empty, but the additions below the switch still apply to them.
        ViewFlags = {};
        GeometryFlags = {};
    }
    if (!OfferedGeometryFlags(ProjectType).Has(gfPhreaticSurface))
        GeometryFlags.Exclude(gfPhreaticSurface);
    if (FKind == TKind::Forces)
        GeometryFlags = GeometryFlags | DefaultForceFlags();
    FViewFlags.SetDefault(ViewFlags);
    FGeometryFlags.SetDefault(GeometryFlags.Include(gfInputNodeNumbers).Include(gfSelectionLabels));
}

// ---- Copying ----

void TFlagManager::TakeChoices(const TFlagManager& Source)
{
    if (FUseRegistry != Source.FUseRegistry)
        return;
    // Nothing here is marked as unsaved, so WriteToRegistry does not write choices that were
    // merely taken over.
    FViewFlags.SetUser(Source.FViewFlags.User());
    if (FKind == Source.FKind)
        return FGeometryFlags.SetUser(Source.FGeometryFlags.User());
    // Starts from this view's own choices, so flags outside the common set stay as they are.
    // Within it, a flag for which the source has no choice loses its choice here, too.
    TFlagLayer<TGeometryFlagSet> Choices = FGeometryFlags.User();
    Choices.Copy(FStoredFlags & Source.FStoredFlags, Source.FGeometryFlags.User());
    FGeometryFlags.SetUser(Choices);
}

void TFlagManager::ForgetChoices()
{
    FViewFlags.SetUser({});
    FGeometryFlags.SetUser({});
}

// ---- Changes ----

void TFlagManager::ChangeViewFlag(TViewFlag Flag, bool IsOn)
{
    if (IsViewFlagSet(Flag) == IsOn)
        return;
    // Choose returns only the flags that changed in the user's layer. One that an override holds
    // is not among them, so switching it does not reach the settings.
    FUnsavedViewFlags =
        FUnsavedViewFlags | FViewFlags.Choose({Flag}, IsOn ? TViewFlagSet{Flag} : TViewFlagSet());
    NotifyChange();
}

void TFlagManager::ChangeGeometryFlag(TGeometryFlag Flag, bool IsOn)
{
    if (IsGeometryFlagSet(Flag) == IsOn)
        return;
    ReplaceGeometryFlags({Flag}, IsOn ? TGeometryFlagSet{Flag} : TGeometryFlagSet());
    NotifyChange();
}

void TFlagManager::NotifyChange()
{
    Changed = true;
    OnChange.Notify(*this);
}

void TFlagManager::SetViewFlags(const TViewFlagSet& Flags)
{
    // The mask covers the whole set: a flag missing from Flags is switched off.
    FUnsavedViewFlags = FUnsavedViewFlags | FViewFlags.Choose(AllViewFlags, Flags);
}

void TFlagManager::SetGeometryFlags(const TGeometryFlagSet& Flags)
{
    ReplaceGeometryFlags(FlagRange(0, GeometryFlagCount - 1), Flags);
}

void TFlagManager::ReplaceGeometryFlags(const TGeometryFlagSet& Mask, const TGeometryFlagSet& Flags)
{
    FUnsavedGeometryFlags = FUnsavedGeometryFlags | FGeometryFlags.Choose(Mask, Flags);
}

void TFlagManager::Override(TFlagOverride Reason, const TOverridden& Flags)
{
    const auto Replace = [Reason](auto& Layers, const auto& Layer) {
        // Only the masks are compared, not the states. If an override switches gfMaterials off and
        // the user switches it on, Choose turns it within the override; naming gfMaterials again
        // finds the same mask and leaves it on.
        const bool IsOther = !(Layers.Overridden(Reason).Mask() == Layer.Mask());
        if (IsOther)
            Layers.Override(Reason, Layer);
        return IsOther;
    };
    // Kept in a variable so that both replacements run; as the right operand of || one of them
    // could be skipped.
    const bool AreViewFlagsOther = Replace(FViewFlags, Flags.ViewFlags);
    if (Replace(FGeometryFlags, Flags.GeometryFlags) || AreViewFlagsOther)
        Changed = true;
}

TMaterialInfoText TFlagManager::GetMaterialInfoText() const
{
    constexpr std::pair<TGeometryFlag, TMaterialInfoText> ByPriority[] = {
        {gfGroupIds, mitGroup},         {gfChainNumbers, mitChain},
        {gfElementNumbers, mitElement}, {gfClusterSubClusterNumbers, mitClusterSubCluster},
        {gfClusterNumbers, mitCluster}, {gfMaterialNumbers, mitMaterial}};
    // The first flag that is set wins: with gfClusterNumbers and gfMaterialNumbers both on, the
    // text is mitCluster. Without gfMaterials there is none.
    if (IsGeometryFlagSet(gfMaterials))
        for (const auto& [Flag, Text] : ByPriority)
            if (IsGeometryFlagSet(Flag))
                return Text;
    return mitNone;
}

// ---- Storage ----

// All kinds of view share these groups.
void TFlagManager::ReadFromRegistry()
{
    // Replaces the whole layer, so flags without a stored choice fall back to the defaults.
    FViewFlags.SetUser(ReadChoices(ViewSettingsGroup, FViewFlagsInSettings));
    FGeometryFlags.SetUser(ReadChoices(GeometrySettingsGroup, FFlagsInSettings));
}

void TFlagManager::WriteToRegistry()
{
    if (!FUseRegistry)
        return;
    // Emptied even of flags that are not kept in the settings, so a second call without changes
    // writes no choices.
    const TGeometryFlagSet GeometryFlags = std::exchange(FUnsavedGeometryFlags, {});
    WriteChoices(GeometrySettingsGroup, GeometryFlags & FFlagsInSettings, FGeometryFlags.User());
    const TViewFlagSet ViewFlags = std::exchange(FUnsavedViewFlags, {});
    // Structure views read these flags but do not write them; their changes leave the unsaved set
    // all the same.
    if (FKind != TKind::Structures)
        WriteChoices(ViewSettingsGroup, ViewFlags & FViewFlagsInSettings, FViewFlags.User());
    if (TSettingsStore::AreSharedWithOlderVersions()) {
        const TGeometryFlagSet StoredFlags = StoredFlagsOf(TKind::Model) | FStoredFlags;
        WriteDefaults(GeometrySettingsGroup, FGeometryFlags.Default() & (StoredFlags - PlasticPointFlags()));
        WriteDefaults(ViewSettingsGroup, FViewFlags.Default());
    }
}

void TFlagManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("Flags");
    // What the user switched in this view beside the flags of its kind. They are attributes because other
    // programs take every element for a flag that is on.
    const TFlagLayer<TGeometryFlagSet>& Choices = FGeometryFlags.User();
    // In a model view, gfSelectionLabels is on by default but not a stored flag, so switching it
    // off puts its name into switchedOff. An empty list writes no attribute.
    for (const auto& [Name, Flags] : {std::pair("switchedOn", Choices.On), {"switchedOff", Choices.Off}})
        if (const QString Names = NamesOf(Flags - FStoredFlags); !Names.isEmpty())
            Writer.writeAttribute(Name, Names);
    (FGeometryFlags.ShownWithout(TFlagOverride::PointSelection) & FStoredFlags)
        .ForEach([&](TGeometryFlag Flag) { WriteXmlBoolean(Writer, StoredName(Flag), true); });
    const TViewFlagSet ViewFlags = FViewFlags.ShownWithout(TFlagOverride::PointSelection);
    AllViewFlags.ForEach(
        [&](TViewFlag Flag) { WriteXmlBoolean(Writer, StoredName(Flag), ViewFlags.Has(Flag)); });
    Writer.writeEndElement();
}

void TFlagManager::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Node = Root.FindNode(u"Flags");
    if (!Node)
        return;
    TGeometryFlagSet GeometryFlags;
    FStoredFlags.ForEach([&](TGeometryFlag Flag) {
        // The element's presence is enough; its text is not read.
        if (Node.FindNode(StoredName(Flag)))
            GeometryFlags.Include(Flag);
    });
    TViewFlagSet ViewFlags;
    AllViewFlags.ForEach([&](TViewFlag Flag) {
        if (Node.Boolean(StoredName(Flag), false))
            ViewFlags.Include(Flag);
    });
    const TGeometryFlagSet On = FlagsWithNames(Node.Attribute(u"switchedOn")) - FStoredFlags;
    // Off only widens the mask below, so a name in both lists ends up on. A flag of the settings
    // that is named nowhere is switched off.
    const TGeometryFlagSet Off = FlagsWithNames(Node.Attribute(u"switchedOff")) - FStoredFlags;
    // Opening a stored view is no choice for later ones, and what the user chose since is none for this one.
    FGeometryFlags.Choose(FStoredFlags | FFlagsInSettings | On | Off, GeometryFlags | On);
    FViewFlags.Choose(AllViewFlags, ViewFlags);
}
