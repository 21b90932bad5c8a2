/*
 * Carries out what menus, keys and text commands ask of a plot window. Requests to show another
 * result meet in HandlePlotReportInformationClicked, which loads the data before it changes the
 * display settings and redraws. The display manager holds the state that most of the display
 * commands change, and the view turns it into a new frame. Structure commands choose a table,
 * dialog or view by the kinds of the selected elements. Annotation commands take the object out of
 * its list first, then add it again or let it be destroyed.
 */
#include "views/window/ViewCommands.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "model/phases/PlaceOfStep.h"
#include "project/OutputProjectManager.h"
#include "views/structures/InformationDialogs.h"
#include "views/window/FrmVisualization.h"
#include "widgets/MessageBoxes.h"
#include "widgets/WaitCursor.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

#include <QKeyEvent>
#include <QProcess>

TDisplayManager& TViewCommands::Display() const
{
    return FView.Document().DisplayManager();
}

// --- Text commands and keys

void TViewCommands::HandleCommand(const QString& Command, QString& Result)
{
    // Double quotes keep words with spaces together. A missing word reads as an empty string, so
    // an empty command ends as unknown. The verb may be in any case; the name is passed on as
    // typed.
    const QStringList Words = QProcess::splitCommand(Command);
    const QString Verb = Words.value(0).toUpper(), Name = Words.value(1);
    TFlagManager& Flags = Display().FlagManager();
    // A plot type that the current set lacks is ignored without setting Result. SWITCHRESULTTYPE
    // with too few or too many words, however, falls through to the unknown command.
    if (Verb == "SWITCHPLOTTYPE") {
        if (const TPlotType Type = PlotTypeFromName(Name); Display().PlotTypeSet().Has(Type))
            UpdatePlotType(Type);
    } else if (Verb == "SWITCHRESULTTYPE" && (Words.size() == 2 || Words.size() == 3))
        SwitchResultType(Words);
    else if (Verb == "SETVIEWFLAG")
        Flags.AddViewFlag(ViewFlagFromName(Name));
    else if (Verb == "CLEARVIEWFLAG")
        Flags.RemoveViewFlag(ViewFlagFromName(Name));
    else if (Verb == "SETGEOMETRYFLAG")
        Flags.AddGeometryFlag(GeometryFlagFromName(Name));
    else if (Verb == "CLEARGEOMETRYFLAG")
        Flags.RemoveGeometryFlag(GeometryFlagFromName(Name));
    else
        Result = "Unknown Command";
}

void TViewCommands::SwitchResultType(const QStringList& Words)
{
    const TContourType Quantity = StrToContourType(Words[1]);
    int ID = 0;
    // The ID is optional; the 0 above is never looked up, as the search by ID is made only when a
    // third word was parsed.
    if (Words.size() == 3 && !TryStrToInt(Words[2], ID))
        throw EConvertError(TranslateFormat("'%s' is not a valid integer value", Words[2]));
    const TReportInformation* Entry =
        Words.size() == 3 ? ReportCatalogue().FindInformationOfContourTypeOrID(otImage, Quantity, ID)
                          : ReportCatalogue().FindInformationOfContourType(otImage, Quantity);
    if (!Entry)
        return;
    // Keeps the current parameter if the new result offers it, else takes the first. If 1, 2 and 3
    // are offered, a current 2 stays 2 and a current 5 becomes 1. If none is offered, the plot
    // stays as it is.
    const auto Offered = ParametersOf(FView.ProjectManager().DataModel(), Entry->PrimaryContourType());
    if (!Offered.empty())
        HandlePlotReportInformationClicked(
            *Entry, std::ranges::count(Offered, Display().Parameter) > 0 ? Display().Parameter : Offered[0]);
}

bool TViewCommands::FormKeyDown(const QKeyEvent& Event)
{
    TSelectionManager& Selection = FView.ProjectManager().SelectionManager();
    switch (Event.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // Enter counts as handled even with nothing selected, so the caller does not pass it on as
        // an unknown key.
        if (Selection.ElementCount() > 0)
            FView.OnStructuresClick();
        return true;
    case Qt::Key_Escape:
        // Esc works in two stages: it clears a selection if there is one, and resets the active
        // tool only when nothing is selected.
        if (Selection.ElementCount() > 0)
            Selection.RemoveAllElements();
        else
            FView.Tools().ResetManipulator();
        return true;
    default:
        return false;
    }
}

// --- What is shown

void TViewCommands::UpdatePlotType(TPlotType PlotType)
{
    // The settings change first and the redraw comes last, so the ruler, caption, menus and frame
    // all see the new plot type.
    Display().SetPlotType(PlotType);
    Display().ScanLineType = sltOFF;
    FView.Tools().UpdateRuler(/*IsPlotTypeSwitch*/ true);
    FView.UpdateCaption();
    FView.UpdateMenuEnabling();
    FView.Redraw();
}

void TViewCommands::HandleReportInformationClicked(const TReportInformation& Entry,
                                                   TResultParameter Parameter)
{
    // Entries of other output types are ignored.
    if (Entry.OutputType == otImage)
        HandlePlotReportInformationClicked(Entry, Parameter);
    else if (Entry.OutputType == otTable)
        FView.HandleTableReportInformationClicked(Entry);
}

void TViewCommands::HandlePlotReportInformationClicked(const TReportInformation& Entry,
                                                       TResultParameter Parameter)
{
    // Loading comes before any change to the display, which is what lets a cancelled load leave
    // the former plot intact.
    if (Entry.OutputType != otImage || !FView.Dialogs().LoadResults(Entry, Parameter))
        return;
    const TWaitCursor Wait;
    // Other entries leave the stored parameter alone, so it is still there for SwitchResultType to
    // reuse later.
    if (Entry.ID == riStateParameter || Entry.ID == riCalculatedResults)
        Display().Parameter = Parameter;
    // Must come before the dialog update, which reads the new display type to decide whether the
    // dialog is wanted.
    Display().SetDisplayType(Entry);
    FView.Dialogs().UpdatePlasticPointsDialog();
    FView.RefreshMenus();
    FView.DrawPlot();
}

void TViewCommands::SwitchGeometryFlag(TGeometryFlag Flag)
{
    const TGeometryFlagSet Numberings{gfElementNumbers, gfMaterialNumbers, gfClusterNumbers,
                                      gfClusterSubClusterNumbers, gfChainNumbers};
    TFlagManager& Flags = Display().FlagManager();
    // The flag itself is left out of the removal; otherwise a click on an active numbering would
    // clear it and then switch it on again. With element numbers on, choosing material numbers
    // clears the former and sets the latter.
    if (Numberings.Has(Flag))
        Flags.ReplaceGeometryFlags(Numberings - TGeometryFlagSet{Flag}, {});
    Flags.SwitchGeometryFlag(Flag);
}

void TViewCommands::Explode(TExplodeType Type, TExplodeDir Direction)
{
    Display().Explode(Type, Direction);
    FView.Redraw(vcmAllChanged);
}

void TViewCommands::ToggleStressPoints()
{
    FView.Document().ToggleStressPoints();
    FView.Dialogs().UpdatePlasticPointsDialog();
}

// --- The selected structures

bool TViewCommands::HasSelectedStructures() const
{
    // One matching kind is enough, whatever else is selected.
    return FView.ProjectManager().SelectionManager().GetSelectedElementTypes().Intersects(
        {esBeam, esWall, esPlate, esPointSupport, esInterface, esGeoGrid, esHeatpipe, esEmbeddedPile,
         esVolumePile, esNodeToNodeAnchor, esAnchorGroutBody, esEmbeddedPileRow});
}

void TViewCommands::HandleStructureAction()
{
    TOutputProjectManager& Project = FView.ProjectManager();
    TSelectionManager& Selection = Project.SelectionManager();
    TViewFactory& Factory = FView.Host().ViewFactory();
    const TModelComponentSet Kinds = Selection.GetSelectedElementTypes();
    // Also guards the calls of front() below, which need at least one element.
    if (Kinds.IsEmpty())
        return;

    const TStructure* First = StructureOf(Project.DataModel(), Selection.Elements().front());
    // In a mixed selection the first matching branch wins: a point support with a beam opens the
    // spring force information, not the structures view. The order of the branches is therefore
    // part of the behaviour.
    if (Kinds.Has(esPointSupport)) {
        if (First)
            ShowSpringForceInformation(FView, Project.DataModel(), *First);
    } else if (Kinds.Has(esNodeToNodeAnchor) && Project.ProjectType() != ptSorvik3DKanvo) {
        // In a ptSorvik3DKanvo project anchors don't get here; they go on to the later branches
        // and, if no other kind matches, to the structures view.
        Selection.RemoveAllElements();
        FView.ModelTables().ShowNodeToNodeAnchors();
    } else if (Kinds.Has(esHingePoint)) {
        if (First)
            ShowHingeInformation(FView, Project.DataModel(), *First);
    } else if (Kinds.Has(esFixedNodeAnchor)) {
        FView.ModelTables().ShowFixedAnchors();
    } else if (!Kinds.Has(esHeatpipe)) {
        Factory.AddStructuresView(Project, &Display());
    } else if (Project.DataModel().VarmonData.IsHeatpipeDataAvailable(Selection.Elements().front().ChainNo -
                                                                      1)) {
        // Chain numbers start at 1 but the availability test counts from 0, so chain 1 asks for
        // index 0. Just the first selected element is tested.
        Factory.AddHeatpipeCurvesView(Project, &Display());
    } else {
        ShowInfoMessage(TranslateText("No temperature data is available for the selected heat pipe."),
                        TranslateText("Information"));
    }
}

void TViewCommands::ShowHeatpipeTable()
{
    if (FView.Document().DataModel().Structures.Exists(fsHeatpipe))
        FView.Host().ViewFactory().AddHeatpipeTableView(FView.ProjectManager(), &Display());
    else
        ShowInfoMessage(TranslateText("No heat pipes are activated in this phase."),
                        TranslateText("Information"));
}

// --- Annotations

std::unique_ptr<TPlotAnnotation> TViewCommands::ExtractAnnotation(const TPlotAnnotation& Annotation)
{
    // Looks in the global list first, then in the view's own. The caller gets the ownership, or
    // null if neither list holds the annotation.
    std::unique_ptr<TPlotAnnotation> Found = FView.Document().GetGlobalPlotAnnotations().Extract(Annotation);
    if (!Found)
        Found = FView.Document().LocalPlotAnnotations().Extract(Annotation);
    // A global annotation may show in other plots too, so the project's plots are redrawn and not
    // just this one.
    for (TFrmVisualization* Plot : FView.ProjectPlots())
        Plot->Redraw(vcmAllChanged);
    return Found;
}

void TViewCommands::HandleUpdateAnnotation(TPlotAnnotation& Annotation)
{
    const TOutputProjectManager& Project = FView.ProjectManager();
    // Checked before the extraction, so a wrong scope leaves the annotation in its list.
    if (Annotation.Scope > asStep)
        throw EInvalidScope("HandleUpdateAnnotation");
    std::unique_ptr<TPlotAnnotation> Owned = ExtractAnnotation(Annotation);
    if (!Owned)
        throw EInvalidPlotAnnotation("HandleUpdateAnnotation");

    // Annotation stays usable after the extraction because Owned keeps the object alive until it
    // is added again.
    const TStep Shown{Project.Step(), Project.Phase()};
    Annotation.ScopeID = Annotation.Scope == asStep ? TPlaceOfStep(Project.PhaseList(), Shown)
                                                    : TPlaceOfStep::OfPhase(Shown.Phase);
    // The list is chosen by the present ViewSpecific, not by where the annotation was found; this
    // is how it moves between the lists.
    TVisualizationData& Document = FView.Document();
    (Annotation.ViewSpecific ? Document.LocalPlotAnnotations() : Document.GetGlobalPlotAnnotations())
        .Add(std::move(Owned));
}

void TViewCommands::HandleDeleteAnnotation(const TPlotAnnotation& Annotation)
{
    // The returned pointer is a temporary, so the annotation is destroyed within this condition.
    // The caller's reference must not be used afterwards.
    if (!ExtractAnnotation(Annotation))
        throw EInvalidPlotAnnotation("HandleDeleteAnnotation");
}
