#include "visualization/settings/FlagManager.h"

#include "core/text/Xml.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/ViewSettingsGroups.h"

namespace {

const TViewFlagSet AllViewFlags{vfAxes, vfModelContour, vfRulers, vfLegend, vfTitle};

// The name in the settings and in XML.
QString StoredName(TViewFlag Flag)
{
    constexpr const char* Names[ViewFlagCount] = {"Axes", "ModelContour", "Rulers", "Legend", "Title"};
    return Names[Flag];
}

QString StoredName(TGeometryFlag Flag)
{
    return IdentifierOf(Flag);
}

TGeometryFlagSet FlagRange(int First, int Last)
{
    TGeometryFlagSet Flags;
    for (int Ordinal = First; Ordinal <= Last; ++Ordinal)
        Flags.Include(static_cast<TGeometryFlag>(Ordinal));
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
    TGeometryFlagSet Named;
    FlagRange(1, GeometryFlagCount - 1).ForEach([&](TGeometryFlag Flag) {
        if (!StoredName(Flag).isEmpty())
            Named.Include(Flag);
    });
    return Named - CrossSection - ForceFlags() -
           TGeometryFlagSet{gfStructureAxes, gfFrames, gfSelectionLabels};
}

// Sets each flag of Which to IsOn(its name, its present state).
template <typename TSet, typename F> void ReadFlags(TSet& Flags, const TSet& Which, F IsOn)
{
    Which.ForEach([&](auto Flag) {
        IsOn(StoredName(Flag), Flags.Has(Flag)) ? Flags.Include(Flag) : Flags.Exclude(Flag);
    });
}

} // namespace

const TGeometryFlagSet& ForceFlags()
{
    static const TGeometryFlagSet Flags = FlagRange(gfGravityForce, gfForcesPresDisplForce);
    return Flags;
}

TFlagManager::TFlagManager(TKind Kind, TCallType CallType, bool Is3D)
    : FKind(Kind), FStoredFlags(StoredFlagsOf(Kind))
{
    Reset(CallType, Is3D);
}

void TFlagManager::Reset(TCallType CallType, bool Is3D)
{
    UseRegistry =
        TCallTypeSet{catWaterPreview, catPreview, catCalculationResults, catPreviewIntermediateResults}.Has(
            CallType);
    SetDefaultFlags(CallType, Is3D);
    if (UseRegistry)
        ReadFromRegistry();
    GeometryFlags.Include(gfInputNodeNumbers).Include(gfSelectionLabels);
    Changed = true;
}

void TFlagManager::SetDefaultFlags(TCallType CallType, bool Is3D)
{
    ViewFlags = {vfAxes, vfModelContour, vfLegend, vfTitle};
    GeometryFlags = {gfElementContours, gfMaterials, gfClusterContours, gfFrames};
    switch (CallType) {
    case catGeneratedMesh:
    case catGeneratedMeshKNV2D:
    case catGenerateLines:
        break;
    case catMeshPointSelection:
        ViewFlags = {vfAxes, vfModelContour};
        if (Is3D && FKind != TKind::Structures)
            GeometryFlags.Exclude(gfMaterials); // they would hide the nodes inside
        break;
    case catWaterPreview:
    case catPreview:
        ViewFlags.Exclude(vfLegend);
        GeometryFlags.Include(gfPhreaticSurface).Include(gfFixities);
        break;
    case catCalculationResults:
    case catPreviewIntermediateResults:
        GeometryFlags.Include(gfPhreaticSurface);
        break;
    default:
        ViewFlags = {};
        GeometryFlags = {};
    }
}

void TFlagManager::Assign(const TFlagManager& Source)
{
    UseRegistry = Source.UseRegistry;
    ViewFlags = Source.ViewFlags;
    FHiddenViewFlags = Source.FHiddenViewFlags;
    if (FKind == Source.FKind)
        GeometryFlags = Source.GeometryFlags;
    else
        ReplaceGeometryFlags(FStoredFlags & Source.FStoredFlags, Source.GeometryFlags);
}

void TFlagManager::HideViewFlags(const TViewFlagSet& Flags)
{
    ViewFlags = ViewFlags | FHiddenViewFlags;
    FHiddenViewFlags = ViewFlags & Flags;
    ViewFlags = ViewFlags - Flags;
}

void TFlagManager::ReplaceGeometryFlags(const TGeometryFlagSet& Mask, const TGeometryFlagSet& Flags)
{
    GeometryFlags = (GeometryFlags - Mask) | (Flags & Mask);
}

TMaterialInfoText TFlagManager::GetMaterialInfoText() const
{
    constexpr std::pair<TGeometryFlag, TMaterialInfoText> ByPriority[] = {
        {gfGroupIds, mitGroup},         {gfChainNumbers, mitChain},
        {gfElementNumbers, mitElement}, {gfClusterSubClusterNumbers, mitClusterSubCluster},
        {gfClusterNumbers, mitCluster}, {gfMaterialNumbers, mitMaterial}};
    if (IsGeometryFlagSet(gfMaterials))
        for (const auto& [Flag, Text] : ByPriority)
            if (IsGeometryFlagSet(Flag))
                return Text;
    return mitNone;
}

// ---- Storage ----

bool TFlagManager::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    if (Store.ValueNames(ViewSettingsGroup).isEmpty() || Store.ValueNames(GeometrySettingsGroup).isEmpty())
        return false;
    // All kinds of view share these groups, so a missing value only means that no view of this kind was
    // closed yet.
    const auto From = [&](const char* Group) {
        return [&Store, Group](const QString& Name, bool IsOn) {
            return CheckedBoolean(Store.ReadString(Group, Name), IsOn);
        };
    };
    ReadFlags(ViewFlags, AllViewFlags, From(ViewSettingsGroup));
    ReadFlags(GeometryFlags, FStoredFlags, From(GeometrySettingsGroup));
    return true;
}

void TFlagManager::WriteToRegistry() const
{
    if (!UseRegistry)
        return;
    TSettingsStore& Store = TSettingsStore::User();
    if (FKind != TKind::Structures)
        AllViewFlags.ForEach([&](TViewFlag Flag) {
            Store.WriteBool(ViewSettingsGroup, StoredName(Flag),
                            IsViewFlagSet(Flag) || FHiddenViewFlags.Has(Flag));
        });
    FStoredFlags.ForEach([&](TGeometryFlag Flag) {
        Store.WriteBool(GeometrySettingsGroup, StoredName(Flag), IsGeometryFlagSet(Flag));
    });
}

void TFlagManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("Flags");
    (GeometryFlags & FStoredFlags).ForEach([&](TGeometryFlag Flag) {
        WriteXmlBoolean(Writer, StoredName(Flag), true);
    });
    AllViewFlags.ForEach(
        [&](TViewFlag Flag) { WriteXmlBoolean(Writer, StoredName(Flag), IsViewFlagSet(Flag)); });
    Writer.writeEndElement();
}

void TFlagManager::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Node = Root.FindNode(u"Flags");
    if (!Node)
        return;
    ReadFlags(GeometryFlags, FStoredFlags,
              [&](const QString& Name, bool) { return bool(Node.FindNode(Name)); });
    ReadFlags(ViewFlags, AllViewFlags, [&](const QString& Name, bool) { return Node.Boolean(Name, false); });
}
