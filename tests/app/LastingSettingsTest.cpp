/*
 * Opens plot views of several sample projects and checks that stored user settings neither change
 * a view in ways its menus cannot undo nor silently remove its results. For a view kind,
 * SwitchedIn first reads from a real window which flags its menus offer, then PictureOf builds a
 * document without a window and records its scene, title and result counts. StoreOpposite writes
 * reversed flags to the settings store, and a second picture is compared with the usual one.
 * Because the store and the global settings outlive a document, Forget has to run between these
 * steps.
 */
#include "PlotWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/forces/VisualizationDataForces.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "project/OutputProjectManager.h"
#include "samples/OlderProjects.h"
#include "support/SceneDump.h"
#include "visualization/settings/GlobalSettings.h"
#include "windows/ViewFactory.h"

#include <map>

// What the user once switched must not act in later views where no menu item can undo it, nor take from them
// what they are about without a word.

namespace {

class LastingSettings : public TPlotWindowFixture
{
protected:
    // The settings store and the global options are shared beyond this fixture, so they are
    // cleared even if an assertion ended the test early.
    ~LastingSettings() override { Forget(); }

    TOutputProjectManager& Project() const { return Form.ActiveProject()->Manager; }

    struct TPicture
    {
        std::string Scene{};
        std::map<std::string, int> Results{}; // the records that only results have
        std::string Title{};
        TGeometryFlagSet Flags;
        TViewFlagSet ViewFlags;
    };
    // In a view that nothing but the settings has prepared.
    TPicture PictureOf(TViewKind Kind) const
    {
        // The document is created here, after the settings were written, so that it has the chance
        // to pick them up. A document made earlier would not show their effect.
        const std::unique_ptr<TVisualizationData> Document = Create(Kind);
        TDisplayManager& Display = Document->DisplayManager();
        // The flags are taken before a plot type is set, so that they are the ones the view
        // started with. StoreOpposite later negates exactly these.
        TPicture Picture{.Flags = Display.FlagManager().GeometryFlags(),
                         .ViewFlags = Display.FlagManager().ViewFlags()};
        // The scene is drawn once in the view's own plot type and once with contour lines. A view
        // that has no contour lines is simply drawn twice alike, which does no harm since the
        // usual picture is made in the same way.
        for (const TPlotType Type : {Display.PlotType(), ptContourLines}) {
            if (Display.PlotTypeSet().Has(Type))
                Display.SetPlotType(Type);
            Document->Initialize();
            Document->UpdateScene();
            Picture.Scene += DumpScene(Document->PlotData());
            for (const QString& Line : Document->TitleText())
                Picture.Title += Line.toStdString() + '\n';
        }
        // The third word of a dump line is compared with the record names. The fourth has six
        // characters before a number, and that number plus one is added: 0 counts as 1, 11 as 12.
        // The sums run over both plot types.
        for (const QString& Line : QString::fromStdString(Picture.Scene).split('\n'))
            for (const char* Record : {"TPlotRecContourTris", "TPlotRecScanline", "TPlotRecArrow",
                                       "TPlotRecArrows", "TPlotRecSymbolCollection"})
                if (const QStringList Words = Line.split(' '); Words.value(2) == Record)
                    Picture.Results[Record] += Words[3].mid(6).toInt() + 1;
        return Picture;
    }

    TCrossSectionPoints Cut() const
    {
        // The cut runs from 3% to 90% of the way between the corners of the mesh bounds. With
        // bounds from 0 to 100 along an axis that is 3 to 90, so it starts and ends inside the
        // bounds.
        const TDataModel& Model = Project().DataModel();
        const TSvkPoint Start = Model.Mesh.Bounds().Min, Way = Model.Mesh.Bounds().Max - Start;
        return Project().Is3D() ? CrossSectionPointsVertical(Start + 0.03 * Way, Start + 0.9 * Way,
                                                             Model.GenInfo.IsYUP, true)
                                : CrossSectionPoints2D(Start + 0.03 * Way, Start + 0.9 * Way, false);
    }
    TStructureType MostStructures() const
    {
        // With equal counts the first type in this list wins, so a model without any of them gives
        // fsPlate2D.
        const TStructureType Types[] = {fsPlate2D, fsPlate, fsWall, fsFloor, fsBeam};
        return *std::ranges::max_element(
            Types, {}, [&](TStructureType Type) { return Project().DataModel().Structures.Count(Type); });
    }
    std::unique_ptr<TVisualizationData> Create(TViewKind Kind) const
    {
        const TReportInformation& Entry = ReportCatalogue()[riTotalDisplacements];
        switch (Kind) {
        case TViewKind::CrossSection:
            return std::make_unique<TVisualizationDataCrossSection>(Project(), nullptr, Cut());
        case TViewKind::Structures:
            return std::make_unique<TVisualizationDataStructures>(
                Project(), nullptr, TModelComponentSet{StructureTypeToElementType(MostStructures())},
                std::nullopt);
        case TViewKind::Forces:
            return TVisualizationDataForces::CreateEmpty(Project());
        default:
            return std::make_unique<TVisualizationDataModel>(Project(), nullptr, &Entry);
        }
    }

    // What the menus of such a window can switch.
    struct TSwitched
    {
        TGeometryFlagSet Flags;
        TViewFlagSet ViewFlags;
    };
    // Opens a real window, since the menus exist only there, and closes it again before returning.
    // The result is empty if no such window could be opened, and TryViews then skips this kind.
    std::optional<TSwitched> SwitchedIn(TViewKind Kind)
    {
        const TViewRequest Request{.Kind = Kind,
                                   .DisplayManager = &Display(),
                                   .Structures = {{MostStructures()}},
                                   .CrossSectionPoints = Cut()};
        auto* Window = qobject_cast<TFrmVisualization*>(Form.ViewFactory().AddView(Project(), Request));
        if (!Window)
            return {};
        Settle();
        TSwitched Switched;
        // An action that exists but is hidden counts as missing, because the user cannot reach it.
        const auto HasItem = [&](TViewMenuItem Item) {
            const QAction* Action = Window->ViewMenus().Action(Item);
            return Action && Action->isVisible();
        };
        for (const TViewMenuRow& Row : ViewMenuRows())
            if (!HasItem(Row.Item))
                continue;
            else if (const auto* ViewFlag = std::get_if<TViewFlag>(&Row.Flag))
                Switched.ViewFlags.Include(*ViewFlag);
            else if (const auto* GeometryFlag = std::get_if<TGeometryFlag>(&Row.Flag))
                Switched.Flags.Include(*GeometryFlag);
        // These three are matched with their flags by hand and count only for a cross section,
        // even if the item is visible in a window of another kind.
        for (const auto& [Item, Flag] : {std::pair{mnuDisplayElementContours, gfCSElementContours},
                                         {mnuShowStructureonCrossSection, gfStructuresInCrossSection},
                                         {mnuShowWholeStructures, gfWholeStructuresInCrossSection}})
            if (Kind == TViewKind::CrossSection && HasItem(Item))
                Switched.Flags.Include(Flag);
        // One menu item stands for the whole set of force flags.
        if (HasItem(mnuForces))
            Switched.Flags = Switched.Flags | ForceFlags();
        Form.ActiveProject()->Views.Close(Window);
        return Switched;
    }

    // --- The settings

    static void Forget()
    {
        // Both places must be reset: the stored group, which StoreOpposite writes, and the options
        // in memory, which TryViews sets directly.
        TSettingsStore::User().DeleteGroup("Output");
        GlobalSettings() = TGlobalSettings();
    }
    // As if the user had chosen the opposite of what Usual shows.
    static void StoreOpposite(const TPicture& Usual, const TGeometryFlagSet& Flags,
                              const TViewFlagSet& ViewFlags)
    {
        Flags.ForEach([&](TGeometryFlag Flag) {
            // The name must be the one under which the setting is read back, or the written value
            // would have no effect. Geometry flags use their identifier, with gfFrostLine as the
            // exception.
            const QString Name = Flag == gfFrostLine ? "FrostLine" : IdentifierOf(Flag);
            TSettingsStore::User().WriteBool("Output\\GeometrySettings", Name, !Usual.Flags.Has(Flag));
        });
        ViewFlags.ForEach([&](TViewFlag Flag) {
            // View flags are stored without the first two characters of their identifier, so
            // vfTitle becomes Title.
            TSettingsStore::User().WriteBool("Output\\ViewSettings", IdentifierOf(Flag).mid(2),
                                             !Usual.ViewFlags.Has(Flag));
        });
    }

    void ExpectResultsOrWord(const TPicture& Usual, const TPicture& Now) const
    {
        // A changed title passes as the word to the user, whatever it says. With the same title, a
        // record may grow but not shrink: 12 before and 11 now fails, and a record that has
        // vanished counts as 0.
        if (Now.Title != Usual.Title)
            return;
        for (const auto& [Record, Count] : Usual.Results)
            EXPECT_GE(Now.Results.contains(Record) ? Now.Results.at(Record) : 0, Count)
                << Record << " is missing without a word.";
    }

    void TryViews()
    {
        Project().RenderSettings().SetAAMode(aaNone); // it would take most of the time
        for (const TViewKind Kind :
             {TViewKind::Model, TViewKind::CrossSection, TViewKind::Structures, TViewKind::Forces}) {
            SCOPED_TRACE((Project().ProjectCaption() + ", view " + QString::number(int(Kind))).toStdString());
            // Clears what the previous kind left behind, as reversed flags could otherwise change
            // which window and menus are seen here.
            Forget();
            const std::optional<TSwitched> Switched = SwitchedIn(Kind);
            if (!Switched)
                continue;
            // Once more, so that nothing the window may have stored while it was open gets into
            // the usual picture.
            Forget();
            const TPicture Usual = PictureOf(Kind);

            // The complement of what the menus offer. Counting starts at 1, so the flag with value
            // 0 is left out.
            TGeometryFlagSet Others;
            for (int Flag = 1; Flag < GeometryFlagCount; ++Flag)
                if (!Switched->Flags.Has(TGeometryFlag(Flag)))
                    Others.Include(TGeometryFlag(Flag));
            StoreOpposite(Usual, Others,
                          TViewFlagSet{vfAxes, vfModelContour, vfRulers, vfLegend, vfTitle} -
                              Switched->ViewFlags);
            // Here the scene has to be identical, not just as rich in results, because the user
            // would have no item to switch the flag back.
            EXPECT_EQ(PictureOf(Kind).Scene, Usual.Scene) << "A flag acts that no menu item shows.";

            // Now the flags that the menus do offer. They may change the scene, but results may go
            // missing only if the title changes too.
            Forget();
            StoreOpposite(Usual, Switched->Flags, Switched->ViewFlags - TViewFlagSet{vfAxes}); // arrows, too
            ExpectResultsOrWord(Usual, PictureOf(Kind));

            // The third round leaves the stored flags alone and turns the global options in memory
            // away from their defaults.
            Forget();
            for (const TGlobalSettings::TRow& Row : TGlobalSettings::Rows())
                GlobalSettings().Set(Row.Option, !Row.Default);
            ExpectResultsOrWord(Usual, PictureOf(Kind));
        }
        User.TakeMessages(); // a cut may meet nothing
    }
};

TEST_F(LastingSettings, NeitherHideResultsNorActWithoutAMenuItem)
{
    // The others only repeat these, and take most of the time.
    for (const TSampleKind Sample : {skFooting, skDewatering, skBlock, skPiles}) {
        Show(Sample);
        TryViews();
        // The helpers work on the active project, so the former sample is closed before the next
        // one is shown.
        Form.CloseAllProjects();
    }
    for (const TOlderSampleInfo& Sample : OlderSamples) {
        // Of the older samples only those that are not 2D are tried.
        if (InfoOf(Sample.ProjectType).Is2D)
            continue;
        ASSERT_TRUE(Open(WriteOlderSampleProject(Folder(Sample.Keyword), Sample)));
        Settle();
        TryViews();
        Form.CloseAllProjects();
    }
}

} // namespace
