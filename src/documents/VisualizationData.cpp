/*
 * Holds one plot together: display settings, visibility states, annotations, camera, renderer, and
 * the builder that turns these into the scene. A change of visibility or quantity re-initialises
 * the builder, and the next UpdateScene does the work; the builder's events then bring legend and
 * title in line. The constructor makes no builder, so a subclass must call SetVisualization before
 * visibility changes or before Initialize, UpdateScene or GetValues runs. In 3D, stress points
 * inside the soil need its faces hidden, which is held as an override of the flags so that it can
 * be lifted again.
 */
#include "documents/VisualizationData.h"

#include "core/text/Xml.h"
#include "model/FormulasText.h"
#include "project/OutputProjectManager.h"
#include "storage/project/XmlListFile.h"
#include "visualization/annotations/PlotAnnotationPersister.h"
#include "visualization/settings/GlobalSettings.h"

namespace {

constexpr char16_t AnnotationsTag[] = u"PlotAnnotations";

// Two annotations count as the same when these texts are equal; HasOwnWorkBeside compares by them.
QByteArray TextOf(const TPlotAnnotation& Annotation, const TModelPlaces& Places)
{
    return WriteXmlItem(
        [&](QXmlStreamWriter& Writer) { TPlotAnnotationPersister::SaveToXML(Annotation, Writer, Places); });
}

std::unique_ptr<TPlotWorld> MakeCamera(bool Is3D, bool IsYUp)
{
    // The 2D case comes first, so the direction of the vertical axis matters only for 3D cameras.
    if (!Is3D)
        return std::make_unique<TPlotWorld2D>();
    if (IsYUp)
        return std::make_unique<TPlotWorldGimbleLock>();
    return std::make_unique<TPlotWorldGimbleLockZTop>();
}

// A typed scale factor is a length per value in these.
QString UnitsOf(const TGenInfo& Info)
{
    // With kN, m and day this gives "kN m day". A change of any one unit changes the text, which
    // is how LoadFromXML notices it.
    return QStringList{Info.UnitF(), Info.UnitL(), Info.UnitT()}.join(' ');
}

void ScaleAutomatically(TScaleFactorManager& Scales)
{
    // The cast relies on the groups being numbered without gaps from 0 to ScaleGroupCount - 1.
    for (int Ordinal = 0; Ordinal < ScaleGroupCount; ++Ordinal)
        if (const auto Group = TScaleGroup(Ordinal); Group != sgDeformation) { // which has no unit
            Scales.ForgetManualFactors(Group);
            Scales.SetScalingType(Group, stAutoScaling);
        }
}

} // namespace

// Members are built in the order of their declaration, not of this list. The renderer gets the
// addresses of scene data, camera and output settings, so it must stay declared after them. The
// base is ready by then, which lets Is3DView and DataModel work while the camera is chosen.
TVisualizationData::TVisualizationData(TOutputProjectManager& ProjectManager,
                                       std::unique_ptr<TDisplayManager> DisplayManager)
    : TVisualizationDataBase(ProjectManager), FDisplayManager(std::move(DisplayManager)),
      FTitleDrawer(ProjectManager.ColorManager()),
      FPlotWorld(MakeCamera(Is3DView(), DataModel().GenInfo.IsYUP)),
      FRenderer(std::make_unique<TOpenGLRenderer>(TRenderedView{
          &FPlotData, FPlotWorld.get(), &FPlotOutputSettings, &ProjectManager.RenderSettings(),
          [this](int Index) { return ToTColor(this->ProjectManager().ColorManager().Color(Index)); }}))
{
    FDisplayManager->SetPlotTypes();
    UpdatePlotSettings();

    InitializeDefaultVisibilities();
    // Connected only after the default visibilities are set: the handler uses the builder, which
    // does not exist until the subclass calls SetVisualization.
    FStateChanged = FVisibilityManager.OnStateChanged.AddHandler([this] { VisibleSelectionChanged(); });
    FStepChanged =
        ProjectManager.OnStepChanged.AddHandler([this](int, int) { FVisibilityManager.OnStepChanged(); });
    // The defaults may have switched the stress points on. No event hides the soil for them, since
    // VisibleSelectionChanged can only end the override.
    if (ShowsStressPointsInside())
        HideSoilForStressPoints();
}

// Members go in reverse order of declaration: first the event links, then the builder and the
// renderer, and only then the settings, camera and managers they work with.
TVisualizationData::~TVisualizationData() = default;

void TVisualizationData::InitializeDefaultVisibilities()
{
    // Groups the changes up to the end of the scope into one update.
    const TStateUpdate Update(FVisibilityManager, {auaPropagation});
    FVisibilityManager.Initialize(&ProjectManager().Model());

    // Showing and hiding use different states. A class that is switched on gets an automatic
    // state, so its entities still appear only while they are active; one that is switched off is
    // hidden outright, whatever the step.
    const auto ShowIfActive = [&](TEntityClass Class, bool Show) {
        if (Show)
            FVisibilityManager.AutomaticStates.SetStateByClass(Class, true);
        else
            FVisibilityManager.Visibilities.SetStateByClass(Class, false);
    };
    const TGlobalSettings& Settings = GlobalSettings();
    ShowIfActive(TEntityClass::NodeGroupEntity, Settings.IsOn(TGlobalSettings::DisplayNodes));
    ShowIfActive(TEntityClass::StressPointGroupEntity, Settings.IsOn(TGlobalSettings::DisplayStressPoints));
    DefaultStatesOf(TEntityKind::Structure).SetStateByClass(TEntityClass::StructureEntityAdapter, true);
}

// Only structures can get the plain visibilities, and only while the setting asks for disabled
// ones. Soil elements stay with the automatic states in either case.
TStateAccessor& TVisualizationData::DefaultStatesOf(TEntityKind Kind)
{
    return Kind == TEntityKind::Structure && GlobalSettings().IsOn(TGlobalSettings::DisplayDisabledStructures)
               ? FVisibilityManager.Visibilities
               : FVisibilityManager.AutomaticStates;
}

// The toggle must come first, as the test reads the new state. Nothing is needed here for
// switching off: the change of state leads to VisibleSelectionChanged, which ends the override.
void TVisualizationData::ToggleStressPoints()
{
    FVisibilityManager.Visibilities.ToggleState(FVisibilityManager.EntityRegistry()->StressPointsEntity());
    if (ShowsStressPointsInside())
        HideSoilForStressPoints();
}

// Hides nodes and stress points even if the global settings show them by default, unlike
// InitializeDefaultVisibilities.
void TVisualizationData::ForgetChoices()
{
    FDisplayManager->FlagManager().ForgetChoices();
    const TStateUpdate Update(FVisibilityManager, {auaPropagation});
    for (const TEntityClass Points : {TEntityClass::NodeGroupEntity, TEntityClass::StressPointGroupEntity})
        FVisibilityManager.Visibilities.SetStateByClass(Points, false);
}

// A group that is shown in part counts as shown, because its tri-state is not sFalse. Without a
// registry there is nothing to show, and the answer is false.
bool TVisualizationData::ShowsStressPointsInside() const
{
    const TEntityRegistry* Entities = FVisibilityManager.EntityRegistry();
    const bool HasSoil = FDisplayManager->FlagManager().Kind() != TFlagManager::TKind::Structures;
    return Is3D() && HasSoil && Entities &&
           FVisibilityManager.Visibilities.GetTriState(Entities->StressPointsEntity()) != sFalse;
}

// The key StressPointsShown ties this to the calls of EndOverride, which must name the same one.
void TVisualizationData::HideSoilForStressPoints()
{
    FDisplayManager->FlagManager().Override(TFlagOverride::StressPointsShown,
                                            {.GeometryFlags = {.Off = {gfMaterials}}});
}

// Ends the override but never starts one. Otherwise a user who switches the soil on again beside
// the stress points would lose it at the next change of any other entity.
void TVisualizationData::VisibleSelectionChanged()
{
    if (!ShowsStressPointsInside())
        FDisplayManager->FlagManager().EndOverride(TFlagOverride::StressPointsShown);
    FVisualization->Initialize();
}

// ---- Parts ----

const TDataModel& TVisualizationData::DataModel() const
{
    return ProjectManager().DataModel();
}

TPlotAnnotationList& TVisualizationData::GetGlobalPlotAnnotations() const
{
    return ProjectManager().GlobalPlotAnnotations();
}

double TVisualizationData::LengthFactor() const
{
    return DataModel().GenInfo.GetConversionFactor(utDistance);
}

bool TVisualizationData::Is3DView() const
{
    return ProjectManager().Is3D() && ProjectManager().CallType() != catGeneratedMeshKNV2D;
}

// The camera is left out, being the one part that SwitchPlotWorld can replace. The rest belongs to
// this document, so the builder must not outlive it.
TViewParts TVisualizationData::BuilderParts()
{
    return {*FDisplayManager, FVisibilityManager, FLocalPlotAnnotations, FPlotOutputSettings, *FRenderer};
}

// Takes ownership of the builder. Both of its events lead to UpdateDrawers, which is cheap enough
// to run twice for one scene.
void TVisualizationData::SetVisualization(std::unique_ptr<TVisualizationBase> Visualization)
{
    FVisualization = std::move(Visualization);
    // The window's handlers come later, and so find the drawers up to date.
    FRangeFound = FVisualization->OnMinMaxCalculated.AddHandler([this] { UpdateDrawers(); });
    FSceneBuilt = FVisualization->OnDrawPanels.AddHandler([this] { UpdateDrawers(); });
}

// The renderer must get the new camera first. The move destroys the old one, which the renderer
// would otherwise still refer to, and leaves NewPlotWorld empty. Null is not allowed.
void TVisualizationData::SwitchPlotWorld(std::unique_ptr<TPlotWorld> NewPlotWorld)
{
    FRenderer->SetPlotWorld(*NewPlotWorld);
    FPlotWorld = std::move(NewPlotWorld);
    FPlotWorld->SetChanged(true);
}

void TVisualizationData::ResetView()
{
    PlotWorld().ResetZoom();
}

// ResetView is virtual, so the last step out also restores the viewing direction of a subclass,
// such as the top view of a work plane.
void TVisualizationData::ZoomOut()
{
    if (!PlotWorld().ZoomPrevious())
        ResetView();
}

// ---- Keeping it up to date ----

void TVisualizationData::Initialize()
{
    // Stays false if one of the steps below throws.
    FIsInitialized = false;
    FVisualization->Initialize();
    UpdatePlotSettings();
    UpdateFilters();
    UpdateDrawers();
    FIsInitialized = true;
}

// The loads come first, so that Initialize already finds the maxima of the new step.
void TVisualizationData::ReInitialize()
{
    FDisplayManager->UpdateLoads(DataModel().MaximumLoads);
    Initialize();
}

// The drawers need no call here; the builder's events reach them through the handlers of
// SetVisualization.
void TVisualizationData::UpdateScene()
{
    FVisualization->UpdateScene();
}

void TVisualizationData::UpdatePlotSettings()
{
    FPlotOutputSettings.SmallestElement = DataModel().GenInfo.SmallestElem;
    FPlotWorld->SetMeshDiag(DataModel().Mesh.Bounds().Diagonal());
}

// The scale is in pixels per unit of length: 600 pixels for a view from 10 to 40 give 600 / 30 =
// 20. The absolute value makes the direction of the vertical axis irrelevant. View must have some
// height, as it is the divisor.
void TVisualizationData::SetLengthScale(TLegendDrawer& Legend, const TRRect& View, int Height) const
{
    Legend.SetLengthScaleParameters(FDisplayManager->GetScaleGroup(), FDisplayManager->ScaleFactors(),
                                    Height / std::abs(View.Bottom - View.Top));
}

void TVisualizationData::UpdateDrawers()
{
    const TDisplayManager& Display = *FDisplayManager;
    FLegendDrawer.SetLegendParameters(GetUnitText(), Display.LegendData().GetUnitExponent(),
                                      Display.GetLegendMode(), Display.LegendData(), Display.CanLockLegend());
    SetLengthScale(FLegendDrawer, FPlotWorld->GetViewRect(), FPlotWorld->DrawingHeight());

    FTitleDrawer.SetTitleText(TitleText());
    FTitleDrawer.IsPlasticPointsTitle = Display.DisplayType().HasPlasticPoints();
    // The Paint flags below then keep their former values, so they mean something only while
    // IsPlasticPointsTitle is true.
    if (!FTitleDrawer.IsPlasticPointsTitle)
        return;
    // The history is that of one state, whatever the user hides in the plot of all.
    const auto Shows = [&](TGeometryFlag Accurate, TGeometryFlag Inaccurate, TContourType History) {
        // With vectors, either flag is enough: hiding the accurate points while the inaccurate
        // ones are shown keeps the entry. Otherwise the quantity decides, so a history of the cap
        // gives only the cap entry.
        return Display.DisplayType().HasVector ? Display.FlagManager().IsGeometryFlagSet(Accurate) ||
                                                     Display.FlagManager().IsGeometryFlagSet(Inaccurate)
                                               : Display.Quantity() == History;
    };
    // Some entries also depend on the soils. A model with Cam-Clay but no softening soil can have
    // the cap entry, but neither of the two for hardening. Failure and tension cut-off need no
    // particular soil.
    const bool Softening = DataModel().AnySoilIs(MaterialIsSoftening);
    FTitleDrawer.UpdateColors(ProjectManager().ColorManager());
    FTitleDrawer.PaintFailurePoint = Shows(gfPlasticPointsMohrCoulomb, gfPlasticPointsMohrCoulombInaccurate,
                                           ctPlasticPointHistoryMohrCoulomb);
    FTitleDrawer.PaintCap = (Softening || DataModel().AnySoilIs(MaterialIsCamClay)) &&
                            Shows(gfPlasticPointsCap, gfPlasticPointsCapInaccurate, ctPlasticPointHistoryCap);
    FTitleDrawer.PaintTensionCutOff =
        Shows(gfPlasticPointsTensionCutoff, gfPlasticPointsTensionCutoffInaccurate,
              ctPlasticPointHistoryTensionCutOff);
    FTitleDrawer.PaintHardening =
        Softening &&
        Shows(gfPlasticPointsHardening2, gfPlasticPointsHardening2Inaccurate, ctPlasticPointHistoryHardening);
    FTitleDrawer.PaintCapHardening =
        Softening && Shows(gfPlasticPointsHardening1, gfPlasticPointsHardening1Inaccurate,
                           ctPlasticPointHistoryCapHardening);
}

// ---- Queries ----

std::vector<double> TVisualizationData::GetValues() const
{
    return FVisualization->GetValues();
}

// By default a plot offers no candidates; TVisualizationDataModel overrides this with a real
// search.
std::vector<TNodeStressPoint> TVisualizationData::GetClosestNodesandStressPoints(const TSvkPoint&) const
{
    return {};
}

// ---- Stored views ----

void TVisualizationData::SaveToXML(QXmlStreamWriter& Writer) const
{
    FDisplayManager->SaveToXML(Writer);
    // Written for this one quantity only. LoadFromXML makes the same test, so the two must change
    // together.
    if (FDisplayManager->Quantity() == ctCalcParameter)
        SaveParameterToXML(Writer, {ctCalcParameter, FDisplayManager->Parameter});
    // Lets LoadFromXML tell whether typed scale factors still fit the project's units.
    WriteXmlString(Writer, "ScaleUnits", UnitsOf(DataModel().GenInfo));
    FPlotWorld->SaveToXML(Writer);
    FVisibilityManager.SaveToXML(Writer);
    TPlotAnnotationListPersister::SaveToXML(FLocalPlotAnnotations, Writer, ProjectManager().Places(),
                                            QString::fromUtf16(AnnotationsTag));
}

void TVisualizationData::LoadFromXML(const TXmlNode& Root)
{
    // Of the stress points that new views show by default. The stored view may lack them, and its soil, too.
    FDisplayManager->FlagManager().EndOverride(TFlagOverride::StressPointsShown);
    // Must precede the test below, because it restores the quantity that decides whether a
    // parameter is read.
    FDisplayManager->LoadFromXML(Root);
    if (FDisplayManager->Quantity() == ctCalcParameter)
        FDisplayManager->Parameter = LoadParameterFromXML(Root, DataModel(), ctCalcParameter, -1);
    // A factor typed under "kN m day" would mean something else under "kN cm day", so all groups
    // but the deformations return to automatic scaling. A view without this entry keeps its
    // factors.
    if (const QString Units = Root.String(u"ScaleUnits");
        !Units.isEmpty() && Units != UnitsOf(DataModel().GenInfo))
        ScaleAutomatically(FDisplayManager->ScaleFactors());
    FPlotWorld->LoadFromXML(Root);
    // One object serves both loads, so LostCount is read only after the second.
    const TModelPlaces Places = ProjectManager().Places();
    FVisibilityManager.LoadFromXML(Root, Places);
    TPlotAnnotationListPersister::LoadFromXML(FLocalPlotAnnotations, Root, Places, AnnotationsTag);
    FLostPlaces += Places.LostCount();

    TFlagManager& Flags = FDisplayManager->FlagManager();
    // Needs the visibilities loaded above. The stored soil flag is plainly off, with no trace of
    // the reason. Setting it and then hiding the soil by the override lets the faces return once
    // the stress points are switched off.
    if (ShowsStressPointsInside() && !Flags.IsGeometryFlagSet(gfMaterials)) {
        Flags.ReplaceGeometryFlags({gfMaterials}, {gfMaterials}); // it was off only for them
        HideSoilForStressPoints();
    }
}

// Only local annotations count as own work; a changed camera, quantity or visibility does not.
bool TVisualizationData::HasOwnWorkBeside(const TXmlNode& Stored) const
{
    if (FLocalPlotAnnotations.Count() == 0)
        return false;
    const TModelPlaces Places = ProjectManager().Places();
    // A trial load into a separate list, which leaves the document's annotations and FLostPlaces
    // untouched.
    TPlotAnnotationList Kept;
    TPlotAnnotationListPersister::LoadFromXML(Kept, Stored, Places, AnnotationsTag);
    const auto IsKept = [&](const auto& Own) {
        // The own text is made once for each annotation and compared with each stored one. One
        // stored annotation can answer for several equal own ones.
        return std::ranges::any_of(Kept, [&, Text = TextOf(*Own, Places)](const auto& Annotation) {
            return TextOf(*Annotation, Places) == Text;
        });
    };
    return !std::ranges::all_of(FLocalPlotAnnotations, IsKept);
}
