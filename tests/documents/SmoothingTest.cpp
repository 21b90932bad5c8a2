/*
 * Checks that a view says "not smoothed" in its title wherever switching smoothing off changes its
 * numbers. Samples with rough results are opened as projects, and TSmoothedView builds a document
 * twice, smoothed and unsmoothed, and compares titles and values. TryResults repeats this for what
 * the result menus offer, while Try handles the view as it stands. The findings add up in two
 * flags, which the destructor compares once the view has been tried. The last test compares the
 * value ranges of two plot types of an unsmoothed cut.
 */
#include "ModelView.h"
#include "core/text/Translate.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/forces/VisualizationDataForces.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "project/ResultMenuData.h"
#include "support/ResultMenus.h"

#include <QTemporaryDir>

namespace {

// A calculation whose results jump between neighbouring elements.
std::unique_ptr<TOutputProjectManager> OpenRough(TSampleKind Kind)
{
    // Static, so that the folder and its files outlive this call. A local QTemporaryDir would
    // delete them on return, while the caller still uses the project.
    static const QTemporaryDir Folder;
    return Open(Kind, WriteSampleProject(Folder.path(), {.Kind = Kind, .Roughness = 1}));
}

// A view with its numbers, with and without smoothing.
struct TSmoothedView
{
    // Holds only a reference, so the document has to outlive this object. Used as a temporary, it
    // makes its final check at the end of the statement.
    explicit TSmoothedView(TVisualizationData& Document) : Document(Document) {}

    // The mode takes effect by building the scene anew, so title and values are read only after
    // Initialize and UpdateScene. The document keeps the mode of the last call.
    std::pair<QStringList, std::vector<double>> Numbers(bool IsSmoothed) const
    {
        Document.DisplayManager().SmoothMode = IsSmoothed;
        Document.Initialize();
        Document.UpdateScene();
        const TTitleTextArray Title = Document.DetermineTitleText();
        return {{Title.begin(), Title.end()}, Document.GetValues()};
    }
    // Speaks of the state left by the last call of Numbers.
    bool HasWord() const { return Document.LeftOut().contains(TranslateText("not smoothed")); }
    void Try()
    {
        const auto [Title, Values] = Numbers(true);
        EXPECT_FALSE(HasWord());
        const auto [OwnTitle, Own] = Numbers(false);
        // The tolerance is relative to the largest unsmoothed value: with a largest of 200,
        // differences up to 2e-7 count as equal. Lists of different length always differ.
        double Largest = 0;
        for (const double Value : Own)
            Largest = std::max(Largest, std::abs(Value));
        const bool Differs = OwnTitle != Title || !std::ranges::equal(Own, Values, [&](double A, double B) {
                                 return std::abs(A - B) <= 1e-9 * Largest;
                             });
        // A difference without the word fails at once. The word without a difference is allowed
        // here and is judged over all results in the destructor.
        EXPECT_TRUE(HasWord() || !Differs);
        IsSmoothable |= Differs;
        SaysSo |= HasWord();
    }
    // All that its menus offer, and each plot type once.
    void TryResults(const TStructureTypeSet& Kinds, TCrossSectionType Cut = cstNone)
    {
        TDisplayManager& Display = Document.DisplayManager();
        TMenuVisibiltyData Offered = ResultMenuDataOf(Document.ProjectManager());
        Offered.OutputTypes = {otImage};
        Offered.StructureTypeSet = Kinds;
        Offered.CSType = Cut;
        TPlotTypes Seen;
        // Menus is declared in the loop header so that it lives as long as the pointers to its
        // items are in use.
        for (const auto Menus = BuildResultMenus(Offered); const TResultMenuItem* Item : LeavesOf(Menus)) {
            // Without a plot type, the one that is current after SetPlotTypes is taken.
            const auto TryAs = [&](std::optional<TPlotType> PlotType) {
                Display.SetDisplayType(*Item->Entry);
                Display.Parameter = Item->Parameter;
                Display.SetPlotTypes();
                Display.SetPlotType(PlotType.value_or(Display.PlotType()));
                Seen.Include(Display.PlotType());
                SCOPED_TRACE(IdentifierOf(Display.Quantity()).toStdString() + ", " +
                             IdentifierOf(Display.PlotType()).toStdString());
                Try();
            };
            // First the result as it opens, then those of its plot types that no earlier result
            // has shown. Seen is kept across the whole menu, which spares trying each combination.
            TryAs({});
            (Display.PlotTypeSet() - Seen).ForEach(TryAs);
        }
    }
    // Some results are smooth by themselves, so one difference has to do.
    ~TSmoothedView() { EXPECT_EQ(SaysSo, IsSmoothable); }

    TVisualizationData& Document;
    bool IsSmoothable = false, SaysSo = false;
};

} // namespace

TEST(Smoothing, IsMissedInTheTitleOfEveryViewWhoseNumbersItChanges)
{
    const auto In2D = OpenRough(skFooting), In3D = OpenRough(skPiles);
    const TCrossSectionPoints Line = CrossSectionPoints2D({10.3, 1, 0}, {17, -19, 0}, false);
    for (TOutputProjectManager* Project : {In2D.get(), In3D.get()}) {
        SCOPED_TRACE(Project->Is3D() ? "3D" : "2D");
        TVisualizationDataModel Model(*Project, nullptr, nullptr);
        TSmoothedView(Model).TryResults({fsNone, fsSoil});
        const TBox& Box = Project->DataModel().Mesh.Bounds();
        TVisualizationDataCrossSection Cut(
            *Project, nullptr,
            Project->Is3D() ? CrossSectionPointsVertical(Box.Min, Box.Max, false, false) : Line);
        TSmoothedView(Cut).TryResults({fsSoil}, Cut.CrossSectionType());
        for (const TElementType Kind : {esPlate, esBeam, esInterface, esEmbeddedPile, esVolumePile}) {
            TVisualizationDataStructures Structures(*Project, nullptr, {Kind}, std::nullopt);
            // A sample need not have structures of each kind, and a view without any has nothing
            // to compare.
            if (Structures.StructureIndices().empty())
                continue;
            SCOPED_TRACE(IdentifierOf(Kind).toStdString());
            TSmoothedView(Structures).TryResults(ElementTypesToStructureTypes(Project->Is3D(), {Kind}));
        }
        TVisualizationDataForces Forces(*Project, nullptr);
        TSmoothedView(Forces).Try();
    }
    TVisualizationDataSoilStructureForces CenterLines(*In2D, nullptr, nullptr);
    CenterLines.AddCenterLine(std::array<TSvkPoint, 2>{{{24, -2, 0}, {26, -16, 0}}});
    TSmoothedView(CenterLines).Try();
}

TEST(Smoothing, WithoutItACutHasTheValuesOfAllElementsAsShadingsAndAsCrosses)
{
    const auto Project = OpenRough(skPiles);
    const TBox& Box = Project->DataModel().Mesh.Bounds();
    TVisualizationDataCrossSection Cut(*Project, nullptr,
                                       CrossSectionPointsVertical(Box.Min, Box.Max, false, false));
    TDisplayManager& Display = Cut.DisplayManager();
    Display.SmoothMode = false;
    // Goes through the same steps for both plot types, so that only the way of drawing differs
    // between the two ranges.
    const auto RangeOfPressures = [&](TPlotType PlotType) {
        Display.SetDisplayType(*ReportCatalogue().FindInformationOfContourType(otImage, ctPExcess));
        Display.SetPlotTypes();
        Display.SetPlotType(PlotType);
        Cut.Initialize();
        Cut.UpdateScene();
        return std::pair(Display.DisplayedRange().MinValue, Display.DisplayedRange().MaxValue);
    };
    // Both ranges have to agree exactly, as both plots should draw on the same element values.
    EXPECT_EQ(RangeOfPressures(ptPrincipalDirections), RangeOfPressures(ptShadings));
}
