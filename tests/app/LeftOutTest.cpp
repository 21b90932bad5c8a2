/*
 * Leaves something out of a window by hiding, filtering or opening it for a part, then puts the
 * window through a series of events and checks that the loss is still named. TryWindows drives
 * this for a list of view kinds, combining the Choices with the Events. After an event,
 * ExpectWholeOrWord accepts a window that names what is missing, or else compares its content with
 * a newly opened window of the same kind. The helpers act on whatever window is active, so
 * activating the right one beforehand is part of their contract.
 */
#include "PlotWindowFixture.h"
#include "core/text/MarkupText.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredViewList.h"
#include "samples/OlderProjects.h"
#include "support/ResultTables.h"
#include "tables/results/TableDataStructures.h"
#include "tableviews/ResultTableWindow.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"

#include <numeric>

// Whatever the user leaves out of a window, by any choice: after all that may happen to it, the window shows
// the whole, or says what is missing. Charts have tests of their own.

namespace {

// Window, Table and Document are looked up anew at each call and follow the active window. Table
// is null for a plot and Document is null for a window without visualization data, and the helpers
// use this to tell the two apart.
class LeftOut : public TPlotWindowFixture
{
protected:
    TOutputProjectManager& Project() const { return Form.ActiveProject()->Manager; }
    TFrmMDIViewBase& Window() const { return *Form.ActiveView(); }
    TFrmResultTable* Table() const { return dynamic_cast<TFrmResultTable*>(&Window()); }
    TVisualizationData* Document() const
    {
        return dynamic_cast<TVisualizationData*>(Window().VisualizationData());
    }

    // --- Opening

    // All kinds take what they need of the same request. Part: only half of the soil and of the structures.
    TFrmMDIViewBase* OpenWindow(TViewKind Kind, bool IsPart = false)
    {
        // The model view must be active first, because Document() below is to give its document as
        // the parent. FModelView therefore has to be set before the first call, which TryWindows
        // does.
        Form.ViewArea().ActivateView(*FModelView);
        const TDataModel& Model = Project().DataModel();
        const TSvkPoint Start = Model.Mesh.Bounds().Min, Way = Model.Mesh.Bounds().Max - Start;
        const TStructureType Kinds[] = {fsPlate2D, fsPlate, fsWall, fsFloor};
        const TStructureType Type = *std::ranges::max_element(
            Kinds, {}, [&](TStructureType Each) { return Model.Structures.Count(Each); });
        TViewRequest Request{.Kind = Kind,
                             .DisplayManager = &Display(),
                             .Parent = Document(),
                             .Structures = {{Type}},
                             .CrossSectionPoints =
                                 Project().Is3D()
                                     ? CrossSectionPointsVertical(Start + 0.03 * Way, Start + 0.9 * Way,
                                                                  Model.GenInfo.IsYUP, true)
                                     : CrossSectionPoints2D(Start + 0.03 * Way, Start + 0.9 * Way, false)};
        // This table needs the document of the matching plot as its parent, so that plot is opened
        // first by a nested call. Without the plot there is no table either, and null is returned.
        if (Kind == TViewKind::SoilStructureForcesTable) {
            if (!OpenWindow(TViewKind::SoilStructureForces))
                return nullptr;
            Request.Parent = Document();
        }
        // The part takes the first half of the soil elements, so 101 elements give the indices 0
        // to 49. Of the structures it takes the enabled ones with an even ID, named by their
        // global ID.
        if (IsPart) {
            Request.SoilElements.emplace(Model.Mesh.ElementCount() / 2);
            std::iota(Request.SoilElements->begin(), Request.SoilElements->end(), 0);
            Request.Structures.Indices.emplace();
            for (const TStructure& Structure : Model.Structures.Items(Type))
                if (Structure.Enabled && Structure.ID % 2 == 0)
                    Request.Structures.Indices->push_back(Structure.GlobalID);
        }
        TFrmMDIViewBase* Opened = Form.ViewFactory().AddView(Project(), Request);
        // Disabled structures are taken out of the rows, and the display has to be initialized
        // again to follow. Since fresh windows pass through here too, both sides of a comparison
        // are treated alike.
        if (auto* Rows =
                Opened ? dynamic_cast<TTableDataStructures*>(Opened->VisualizationData()) : nullptr) {
            Rows->SetShowDisabledStructures(false); // which have no results
            Opened->ReInitializeDisplay();
        }
        Settle();
        return Opened;
    }

    // --- What is seen

    QString Texts() const
    {
        // The place where a loss must be named depends on the window: the row count label of a
        // table, the title of a plot, or the status bar once the title is switched off.
        if (Table())
            return Table()->findChild<QLabel*>("lblRowCount")->text();
        if (!Display().FlagManager().IsViewFlagSet(vfTitle))
            return Status("lblViewpoint");
        const TTitleTextArray Title = Document()->TitleText();
        return MarkupToPlainText(QStringList(Title.begin(), Title.end()).join('\n'));
    }
    // How many things of each sort the window shows.
    std::vector<int> Content() const
    {
        // Two results can be compared only for windows of the same kind, as the meaning of an
        // entry depends on its position. A table gives a single number, its row count.
        if (Table())
            return {Table()->Document().TableManager().RowCount()};
        const TVisibilityManager& States = Document()->VisibilityManager();
        std::vector<int> Counts;
        for (const TEntityKind Kind : {TEntityKind::SoilElem, TEntityKind::Structure})
            Counts.push_back(States.Leaves(Kind).TrueCount(stVisibility));
        for (const TEntityKind Kind : {TEntityKind::Node, TEntityKind::StressPoint})
            Counts.push_back(States.Leaves(Kind).TrueCount(stFiltered));
        // Here the global IDs themselves are added instead of a count, so that showing other
        // structures of the same number is noticed as well.
        if (const auto* View = dynamic_cast<const TVisualizationDataStructures*>(Document()))
            for (const TStructure& Structure :
                 View->Structures().EnabledIn(Document()->DataModel().Structures))
                Counts.push_back(Structure.GlobalID);
        return Counts;
    }
    // Tells whether the window reports something as left out, and on the way checks that each such
    // word can be read in the window. Markup is removed on both sides, as it would prevent a
    // match.
    bool HasWord() const
    {
        const QStringList Words = Window().VisualizationData()->LeftOut();
        for (const QString& Word : Words)
            EXPECT_THAT(Texts().toStdString(), testing::HasSubstr(MarkupToPlainText(Word).toStdString()));
        // On paper the title is what the user wants it to be.
        EXPECT_TRUE(Table() ||
                    Window().PrintOptions().Shown.Title == Display().FlagManager().IsViewFlagSet(vfTitle));
        return !Words.isEmpty();
    }
    void ExpectWholeOrWord(TViewKind Kind)
    {
        // If the loss is named, nothing more is required and no second window is needed.
        if (HasWord())
            return;
        // Keep the window and its content before opening the other one, since Window() and
        // Content() then refer to the new window.
        TFrmMDIViewBase& Checked = Window();
        const std::vector<int> Shown = Content();
        // The fresh window is opened without a part and without any choice, in the phase that is
        // now current, so it shows the whole as it is at this moment. If it cannot be opened,
        // there is nothing to compare.
        if (TFrmMDIViewBase* Fresh = OpenWindow(Kind)) {
            EXPECT_EQ(Shown, Content()) << "Something is missing without a word.";
            Form.ActiveProject()->Views.Close(Fresh);
        }
        // The next event acts on the active window, so the one under test must be in front again.
        Form.ViewArea().ActivateView(Checked);
        Settle();
    }

    // --- What the user can leave out. False if the window does not offer it.

    struct TChoice
    {
        const char* Name;
        std::function<bool(TViewKind Kind)> Make;
    };
    bool HideFirst(TEntityKind Kind) const
    {
        const TLeafStates& States = Document()->VisibilityManager().Leaves(Kind);
        const auto* View = dynamic_cast<const TVisualizationDataStructures*>(Document());
        // In a view of structures the soil choice is not tried, and false makes TryWindows go on
        // to the next choice.
        if (View && Kind == TEntityKind::SoilElem)
            return false;
        // No value means that the view is not limited to certain elements, and then any visible
        // one will do.
        const auto Soil = Kind == TEntityKind::SoilElem ? Document()->SoilInView() : std::nullopt;
        // Looks for the first entry that is visible and also belongs to this view. Hiding one
        // outside the view would leave nothing out, and the window would rightly stay silent.
        for (int Index = 0; Index < States.Count(); ++Index)
            if (States.Get(Index, stVisibility) && (!View || View->Structures().Has(Index)) &&
                (!Soil || std::ranges::count(*Soil, Index) > 0)) {
                Document()->VisibilityManager().Visibilities.SetState(Kind, Index, false);
                return true;
            }
        return false;
    }
    bool FilterPlot() const
    {
        // Takes the first filter on values that is not one on coordinates. The second cast is
        // needed because a filter can pass the first one and still be a coordinates filter.
        const TFilterList Filters = Document()->GetFilters();
        const auto Values = std::ranges::find_if(Filters, [](const TFilter& Filter) {
            return dynamic_cast<const TValueFilter*>(&Filter.Filter()) &&
                   !dynamic_cast<const TCoordinatesFilter*>(&Filter.Filter());
        });
        const TDisplayedRange& Range = Display().DisplayedRange();
        if (Values == Filters.end() || Range.IsEmpty())
            return false;
        // The middle of the displayed range serves as the limit, so a range from 2 to 6 gives 4
        // and there are values on either side. An empty range has no middle and was refused above.
        dynamic_cast<TValueFilter&>(Values->Filter()).TestValue = (Range.MinValue + Range.MaxValue) / 2;
        Values->ExecuteFilter();
        return true;
    }
    bool FilterTable() const
    {
        TTableManager& Rows = Table()->Document().TableManager();
        if (Rows.RowCount() == 0)
            return false;
        // Keeps the rows whose last column equals that of the first row shown. With 5, 7, 5 the
        // two rows with 5 stay, so the table loses rows without becoming empty.
        const TColumn& Last = *Rows.ColumnList().back();
        TDoubleColumnFilter Filter(Last);
        Filter.TestValue = Last.GetAsDouble(Rows.RowMap()[0]);
        Filter.CompareType = fctEqual;
        Rows.ApplyColumnFilter(Filter);
        return true;
    }
    // The functions look up the active window when they are called, not when this list is built,
    // so they may use members that are set later.
    const std::vector<TChoice> Choices{
        {"a hidden soil element",
         [this](TViewKind) { return Document() && HideFirst(TEntityKind::SoilElem); }},
        {"a hidden structure", [this](TViewKind) { return Document() && HideFirst(TEntityKind::Structure); }},
        {"a filter", [this](TViewKind) { return Document() ? FilterPlot() : FilterTable(); }},
        {"a part that it was opened for",
         [this](TViewKind Kind) {
             // Only these kinds are tried with a part. The part opens as a second window beside
             // the whole one, and the checks that follow apply to it.
             const bool HasParts = Kind == TViewKind::ModelTable || Kind == TViewKind::Structures ||
                                   Kind == TViewKind::StructuresTable || Kind == TViewKind::CSStructures ||
                                   Kind == TViewKind::CSStructuresTable;
             return HasParts && OpenWindow(Kind, true);
         }},
    };

    // --- What may happen to it

    struct TEvent
    {
        const char* Name;
        std::function<void()> Happen;
    };
    // The events are not undone in between, so their order matters: a later one meets the window
    // as the earlier ones left it, for example in the last phase after the first two.
    const std::vector<TEvent> Events{
        {"the first phase", [this] { Form.ChangeStep(-1, 0); }},
        {"another phase", [this] { Form.ChangeStep(-1, Project().PhaseList().Count() - 1); }},
        {"another window",
         [this] {
             // The window has to be remembered before the switch, as Window() then means the model
             // view.
             TFrmMDIViewBase& Former = Window();
             Form.ViewArea().ActivateView(*FModelView);
             Settle();
             Form.ViewArea().ActivateView(Former);
         }},
        {"a stored view",
         [this] {
             // This opens a new window from the stored state, and the later events and checks go
             // on with whichever window is active then. The loss must therefore survive being
             // stored and restored.
             const TStoredView Stored(*Window().VisualizationData(), "", false);
             ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Stored));
         }},
        {"no title",
         [this] {
             if (Document()) {
                 // From here on the status bar has to name the loss instead of the title. The flag
                 // is toggled, not cleared, and TryWindows toggles it back after the last event.
                 Display().FlagManager().SwitchViewFlag(vfTitle);
                 View().Redraw(vcmAllChanged);
             }
         }},
        {"another result",
         [this] {
             if (Document())
                 Send("SWITCHRESULTTYPE " + IdentifierOf(ctUtot));
         }},
    };

    void TryWindows(std::span<const TViewKind> Kinds)
    {
        // Must come first, while the model view is still the active window, since OpenWindow
        // returns to it each time.
        FModelView = &Window();
        Form.resize(720, 520);
        Project().RenderSettings().SetAAMode(aaNone); // both would take most of the time
        Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
        Settle();
        for (const TViewKind Kind : Kinds)
            for (const TChoice& Choice : Choices) {
                SCOPED_TRACE("kind " + std::to_string(int(Kind)) + ", " + Choice.Name);
                // Closing a view changes the list of views, so the loop runs over a copy. The
                // model view stays open as the parent for the windows to come.
                for (TFrmMDIViewBase* Opened : std::vector(Form.ActiveProject()->Views.Views()))
                    if (Opened != FModelView)
                        Form.ActiveProject()->Views.Close(Opened);
                // The former round may have ended in another phase, so each one begins in the last
                // phase.
                Form.ChangeStep(-1, Project().PhaseList().Count() - 1);
                ASSERT_TRUE(OpenWindow(Kind));
                // An untouched window must not claim that anything is missing. Only then does the
                // word expected further down prove that the choice caused it.
                EXPECT_FALSE(HasWord());
                if (!Choice.Make(Kind))
                    continue;
                Settle();
                EXPECT_TRUE(HasWord());
                for (const TEvent& Event : Events) {
                    SCOPED_TRACE(Event.Name);
                    Event.Happen();
                    Settle();
                    ExpectWholeOrWord(Kind);
                }
                // Puts the title back for the next choice, as the flag would otherwise stay off
                // and the next round would switch it on instead.
                if (Document())
                    Display().FlagManager().SwitchViewFlag(vfTitle);
            }
        User.TakeMessages(); // a cut may meet no structures in the first phase
    }

private:
    TFrmMDIViewBase* FModelView = nullptr;
};

TEST_F(LeftOut, IsNamedInEveryWindow)
{
    using enum TViewKind;
    // 2D if possible, because it is quicker.
    const std::vector In2D{Model,
                           CrossSection,
                           Structures,
                           Forces,
                           ModelTable,
                           StructuresTable,
                           CrossSectionTable,
                           SoilStructureForces,
                           SoilStructureForcesTable};
    const std::vector In3D{CSStructures, CSStructuresTable}, OnWorkPlanes{Workplane};
    const std::vector Charts{Chart,    HeatpipeTable,   HeatpipeCurves,
                             CSCurves, StructureCurves, StructureCSCurves};
    // Each kind in the program's table must appear in one of the lists, so a newly added kind
    // fails here until someone decides where it is to be tried. The charts are listed for this
    // check alone.
    for (const TViewKindRow& Row : ViewKinds()) {
        const auto IsIn = [&](const std::vector<TViewKind>& Kinds) {
            return std::ranges::count(Kinds, Row.Kind) > 0;
        };
        EXPECT_TRUE(IsIn(In2D) || IsIn(In3D) || IsIn(OnWorkPlanes) || IsIn(Charts)) << int(Row.Kind);
    }

    Show(skFooting);
    TryWindows(In2D);
    Form.CloseAllProjects();
    Show(skBlock);
    TryWindows(In3D);
    Form.CloseAllProjects();
    // Workplane views are tried in an older project, written to a folder and opened from there. If
    // that fails, the test ends here, since TryWindows needs an active window.
    ASSERT_TRUE(Open(WriteOlderSampleProject(Folder("Project"), OlderSamples[1])));
    Settle();
    TryWindows(OnWorkPlanes);
}

} // namespace
