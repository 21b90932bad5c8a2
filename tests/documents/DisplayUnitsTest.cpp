// Display units change the numbers in the legend, and nothing else in the picture.

#include "ModelView.h"
#include "project/ResultMenuData.h"
#include "support/ResultMenus.h"

namespace {

struct TUnits
{
    const char *Length, *Force, *Time;
};
constexpr TUnits Large{"m", "kN", "day"}, Small{"mm", "N", "s"};

void SetUnits(TView& View, const TUnits& Units)
{
    TUnitConverter& Converter = View.Project->DataModel().GenInfo.PresentationUnits;
    Converter.SetProjectUnit(unLength, Units.Length);
    Converter.SetProjectUnit(unForce, Units.Force);
    Converter.SetProjectUnit(unTime, Units.Time);
    View.Project->DisplayUnitsChanged();
    View.Document.ReInitialize();
    View.Document.UpdateScene();
}

QImage Picture(TView& View)
{
    View.Document.UpdateScene();
    return View.Document.Renderer().Picture({160, 120});
}

// A value at the edge of a band may round to either side.
bool AreEqual(const QImage& A, const QImage& B)
{
    int Different = 0;
    for (int Y = 0; Y < A.height(); ++Y)
        for (int X = 0; X < A.width(); ++X)
            Different += A.pixel(X, Y) != B.pixel(X, Y);
    return Different <= 20;
}

bool IsPowerOfTen(double Factor)
{
    const double Log = std::log10(Factor);
    return std::abs(Log - std::round(Log)) < 1e-9;
}

class PicturesInAllUnits : public testing::TestWithParam<TSampleKindInfo>
{
};
INSTANTIATE_TEST_SUITE_P(All, PicturesInAllUnits, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return Info.param.Keyword; });

} // namespace

TEST_P(PicturesInAllUnits, AreEqual)
{
    TView View(GetParam().Kind);
    TDisplayManager& Display = View.Display;
    TMenuVisibiltyData Offered = ResultMenuDataOf(*View.Project);
    Offered.StructureTypeSet = {fsNone, fsSoil};
    Offered.OutputTypes = {otImage};
    int Compared = 0;
    for (const auto Menus = BuildResultMenus(Offered); const TResultMenuItem* Item : LeavesOf(Menus)) {
        Display.SetDisplayType(*Item->Entry);
        Display.Parameter = Item->Parameter;
        Display.SetPlotTypes();
        if (!Display.PlotTypeSet().Has(ptShadings))
            continue;
        Display.SetPlotType(ptShadings);
        View.Document.Initialize();
        View.Document.UpdateScene();
        // Round numbers per day are others per second, so there the same range is shown.
        TLegendData& Legend = Display.LegendData();
        const double Factor = Display.Query(View.Project->ResultData()).UnitFactor();
        SetUnits(View, Small);
        const bool IsRounded = IsPowerOfTen(Display.Query(View.Project->ResultData()).UnitFactor() / Factor);
        SetUnits(View, Large);
        if (!IsRounded && Legend.HasValidRange(true))
            Legend.SetManual(Legend.MinValue(), Legend.MaxValue(), Legend.NumberIntervals());
        SCOPED_TRACE(testing::Message()
                     << IdentifierOf(Display.Quantity()).toStdString() << " from "
                     << Display.DisplayedRange().MinValue << " to " << Display.DisplayedRange().MaxValue);

        const QImage InLarge = Picture(View);
        const bool IsUniform = Display.DisplayedRange().IsUniform();
        SetUnits(View, Small);
        EXPECT_TRUE(AreEqual(Picture(View), InLarge));
        EXPECT_EQ(Display.DisplayedRange().IsUniform(), IsUniform);
        SetUnits(View, Large);
        ++Compared;
    }
    EXPECT_GT(Compared, 10);
}
