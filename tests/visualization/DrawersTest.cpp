/*
 * Paints legends, titles and rulers onto a device that keeps the drawn texts instead of pixels,
 * then judges the drawers by where those texts stand. The recorder runs the given paint function
 * inside its constructor, so its list is complete as soon as the object exists. One helper scales
 * frame sizes given for 96 ppi, another builds a legend drawer from a range. The test of legend
 * colors also paints on a real image, because the recorder drops fills and lines.
 */
#include "catalogue/ColorManager.h"
#include "visualization/drawers/LegendDrawer.h"
#include "visualization/drawers/PanelPainting.h"
#include "visualization/drawers/RulerDrawer.h"
#include "visualization/drawers/TitleDrawer.h"
#include "visualization/settings/ScaleFactorManager.h"

#include <QFontMetricsF>
#include <QImage>
#include <QPaintEngine>

#include <gtest/gtest.h>

#include <set>

namespace {

// A paint device that records the texts drawn on it, unclipped, with the box around their ink.
class TTextRecorder : public QPaintDevice, QPaintEngine
{
public:
    struct TText
    {
        QString Text;
        QRectF Box;
    };
    std::vector<TText> Texts;

    // Claiming AllFeatures keeps QPainter from emulating anything, so a text arrives in
    // drawTextItem as text, with rotation and scaling still waiting in the painter state.
    TTextRecorder(int PixelsPerInch, const std::function<void(QPainter&)>& Paint) : QPaintEngine(AllFeatures)
    {
        QPainter Painter(this);
        // The font carries the resolution to the drawers; the device itself answers 96 whatever
        // PixelsPerInch is.
        Painter.setFont(PanelFont(PixelsPerInch));
        Paint(Painter);
    }

    // Gives the first exact match, or null if the text was not drawn. The result points into Texts
    // and dies with the recorder.
    const TText* Find(const QString& Text) const
    {
        const auto Found = std::ranges::find(Texts, Text, &TText::Text);
        return Found == Texts.end() ? nullptr : &*Found;
    }

    // Compares a text with those drawn before it, so four texts make six comparisons. An empty
    // recording fails first, or a drawer that paints nothing would pass.
    void ExpectLegibleIn(const QRect& Frame) const
    {
        EXPECT_FALSE(Texts.empty());
        for (auto One = Texts.begin(); One != Texts.end(); ++One) {
            EXPECT_TRUE(QRectF(Frame).contains(One->Box)) << qPrintable(One->Text) << " is cut off";
            for (auto Other = Texts.begin(); Other != One; ++Other)
                EXPECT_FALSE(One->Box.intersects(Other->Box))
                    << qPrintable(One->Text) << " overlaps " << qPrintable(Other->Text);
        }
    }

private:
    void drawTextItem(const QPointF& Point, const QTextItem& Item) override
    {
        // The tight box is relative to the origin on the baseline, hence the shift to Point before
        // mapping. For a rotated text mapRect gives the upright rectangle around it.
        const QRectF Ink = QFontMetricsF(Item.font()).tightBoundingRect(Item.text());
        // Shrinking by one unit per side lets neighbours touch without counting as overlapping. A
        // quarter of the size is the limit, so ink 2 wide loses 0.5 per side and keeps 1.
        const double X = std::min(1., Ink.width() / 4), Y = std::min(1., Ink.height() / 4);
        if (!Item.text().trimmed().isEmpty())
            Texts.push_back(
                {Item.text(), state->transform().mapRect(Ink.translated(Point).adjusted(X, Y, -X, -Y))});
    }
    QPaintEngine* paintEngine() const override { return const_cast<TTextRecorder*>(this); }
    int metric(PaintDeviceMetric Metric) const override
    {
        // Qt reads the scaled ratio as a fixed-point number, so a ratio of 1 is
        // devicePixelRatioFScale(); 96 there would mean a ratio far below 1.
        return Metric == PdmDevicePixelRatio         ? 1
               : Metric == PdmDevicePixelRatioScaled ? int(devicePixelRatioFScale())
                                                     : 96;
    }
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState&) override {}
    // Lines and rectangles end in these empty functions too, as the base class turns them into
    // polygons or paths.
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
    void drawPath(const QPainterPath&) override {}
    Type type() const override { return User; }
};

// The origin is not zero, so a drawer that ignores it strays from the frame. Multiplying before
// dividing keeps precision: 112 at 300 ppi gives 350, not 336.
QRect FrameAt(int PixelsPerInch, int Width, int Height)
{
    return {30, 20, Width * PixelsPerInch / 96, Height * PixelsPerInch / 96};
}

TLegendDrawer LegendOf(double Min, double Max, TLegendMode Mode, bool IsGradient = false,
                       const QString& Unit = "kN/m^2#")
{
    TLegendData Data;
    Data.SetDisplayedRange(Min, Max);
    Data.SetIsGradient(IsGradient);
    TLegendDrawer Drawer;
    // The exponent follows from the values, so the range has to be set before it is asked for.
    Drawer.SetLegendParameters(Unit, Data.GetUnitExponent(), Mode, Data, false);
    return Drawer;
}

TEST(LegendDrawer, TextsNeitherOverlapNorAreCutOff)
{
    TScaleFactorManager Factors(100);
    Factors.SetScalingType(sgStress, stLogAutoScaling);
    for (const int Resolution : {96, 300})
        for (const int Height : {130, 330, 900})
            for (const TLegendMode Mode : {lmShading, lmShadingIso, lmLines, lmColorLines, lmDistance})
                for (const bool IsGradient : {false, true}) {
                    SCOPED_TRACE(testing::Message()
                                 << Resolution << " ppi, height " << Height << ", mode " << +Mode);
                    const QRect Frame = FrameAt(Resolution, 112, Height);
                    TLegendDrawer Drawer = LegendOf(-9.3e6, 2e5, Mode, IsGradient, "klbf ft/ft^2#/minute");
                    // IsGradient also chooses between stresses, set to logarithmic scaling above,
                    // and forces, left as they were. The pixel length grows with the frame: 110
                    // for a height of 330.
                    Drawer.SetLengthScaleParameters(IsGradient ? sgStress : sgForce, Factors,
                                                    Frame.height() / 3.0);
                    TTextRecorder(Resolution, [&](QPainter& Painter) {
                        Drawer.DrawToCanvas(Painter, Frame, false);
                    }).ExpectLegibleIn(Frame);
                }
}

TEST(LegendDrawer, EveryLabelIsAnotherNumberAndEveryContourLineThatFitsHasOne)
{
    const QRect Frame = FrameAt(96, 112, 330);
    const struct
    {
        double Min, Max;
        TLegendMode Mode;
        // Single-letter texts expected, zero for the modes without them. The range -3.7 to 12.2 is
        // rounded to -4 to 13 in steps of 1, which gives 17.
        int Letters;
    } Cases[] = {{1.022e-4, 1.118e-4, lmShading, 0},
                 {1.022e-4, 1.118e-4, lmColorLines, 0},
                 {1.022e-4, 1.118e-4, lmLines, 20},
                 {-3.7, 12.2, lmLines, 17}};
    for (const auto& Case : Cases) {
        TLegendDrawer Drawer = LegendOf(Case.Min, Case.Max, Case.Mode);
        const TTextRecorder Recorder(96,
                                     [&](QPainter& Painter) { Drawer.DrawToCanvas(Painter, Frame, false); });
        std::set<QString> Texts;
        int Numbers = 0, Letters = 0;
        for (const auto& [Text, Box] : Recorder.Texts) {
            // A decimal point marks the numbers. The narrow range near 1.1e-4 needs several
            // decimals; with too few, neighbours would read alike and insert would return false.
            Numbers += Text.contains(u'.');
            Letters += Text.size() == 1 && Text[0].isLetter();
            EXPECT_TRUE(!Text.contains(u'.') || Texts.insert(Text).second) << qPrintable(Text) << " twice";
        }
        EXPECT_GT(Numbers, 5);
        EXPECT_EQ(Letters, Case.Letters);
        EXPECT_TRUE(Letters == 0 || Numbers == Letters);
    }
}

TEST(LegendDrawer, LabelsColorsAndTheMouseAgreeOnTheValueAtAHeight)
{
    TLegendData Data;
    Data.SetDisplayedRange(-0.0037, 0.0122);
    TLegendDrawer Drawer = LegendOf(-0.0037, 0.0122, lmShadingIso);
    const QRect Frame = FrameAt(96, 112, 700);
    const TTextRecorder Recorder(96, [&](QPainter& Painter) { Drawer.DrawToCanvas(Painter, Frame, true); });
    QImage Image(200, 800, QImage::Format_RGB32);
    QPainter Painter(&Image);
    Painter.setFont(PanelFont(96));
    Drawer.DrawToCanvas(Painter, Frame, true);

    for (const char* Label : {"-3.00", "0.00", "12.00"}) {
        ASSERT_TRUE(Recorder.Find(Label)) << Label;
        const int Y = qRound(Recorder.Find(Label)->Box.center().y());
        const double Value = QString(Label).toDouble() / 1000;
        // Labels are in thousandths here, so "12.00" stands for 0.012. The tolerance is 6% of an
        // interval of 0.001.
        EXPECT_NEAR(Drawer.PosToValue(Y).value(), Value, 0.00006);
        // The 17 intervals share at most 700 pixels, about 41 for one, so 15 pixels above a label
        // is still inside the interval that starts there, as is half a step above its value.
        EXPECT_EQ(ToTColor(Image.pixelColor(Frame.left() + 30, Y - 15)),
                  Data.GetValueColor(Value + 0.0005, 0));
    }
    EXPECT_TRUE(Recorder.Find("13.00"));
    EXPECT_FALSE(Drawer.PosToValue(Frame.top()));
}

TEST(LegendDrawer, TheLengthScaleIsAsLongAsTheArrows)
{
    TScaleFactorManager Factors(100);
    Factors.SetScaleFactorOfType(sgStress, stAutoScaling, 0.05);
    TLegendDrawer Drawer = LegendOf(0, 1, lmDistance);
    Drawer.SetLengthScaleParameters(sgStress, Factors, 20); // 100 kN/m2 are 100 pixels
    const auto Paint = [&](QPainter& Painter) { Drawer.DrawToCanvas(Painter, FrameAt(96, 112, 600), true); };
    const TTextRecorder Recorder(96, Paint);
    ASSERT_TRUE(Recorder.Find("0") && Recorder.Find("400"));
    // At 0.05 * 20 = 1 pixel per unit, 0 and 400 stand 400 pixels apart.
    EXPECT_NEAR(Recorder.Find("0")->Box.bottom() - Recorder.Find("400")->Box.bottom(), 400, 1);

    // The drawer is not given the scale again, so it has to notice the new factor in Factors
    // itself. A zero factor leaves no length to show.
    Factors.SetScaleFactorOfType(sgStress, stAutoScaling, 0);
    EXPECT_FALSE(TTextRecorder(96, Paint).Find("0"));
}

TEST(LegendDrawer, ALogarithmicLengthScaleEndsWithTheValues)
{
    TScaleFactorManager Factors(100);
    Factors.SetScalingType(sgStress, stLogAutoScaling);
    Factors.SetScaleFactorOfType(sgStress, stLogAutoScaling, 1);
    TLegendDrawer Drawer = LegendOf(-480, 120, lmDistance);
    Drawer.SetLengthScaleParameters(sgStress, Factors, 30); // ten times as much is 30 pixels longer
    const TTextRecorder Recorder(
        96, [&](QPainter& Painter) { Drawer.DrawToCanvas(Painter, FrameAt(96, 112, 600), true); });
    std::vector<std::string> Texts;
    for (const auto& [Text, Box] : Recorder.Texts)
        Texts.push_back(Text.toStdString());
    // The largest magnitude is 480, so the decades run up to 1000, written as plain numbers.
    // Further texts may stand beside them.
    EXPECT_THAT(Texts, testing::IsSupersetOf({"0", "10", "100", "1000"}));
    EXPECT_THAT(Texts, testing::Not(testing::Contains(testing::HasSubstr("*10"))));
    EXPECT_NEAR(Recorder.Find("10")->Box.bottom() - Recorder.Find("1000")->Box.bottom(), 60, 2);
}

TEST(LegendDrawer, HasAUnitLineOnlyWithAUnitOrAPowerAndAValidRange)
{
    EXPECT_EQ(TLegendDrawer::UnitLine(" kN ", 0), "[kN]");
    EXPECT_EQ(TLegendDrawer::UnitLine("kN", 3), "[*10^3# kN]");
    EXPECT_EQ(TLegendDrawer::UnitLine(" ", 0), "");
    // A minimum above the maximum means that there are no values; then not even the unit is drawn.
    TLegendDrawer Drawer = LegendOf(1e100, -1e100, lmShading);
    EXPECT_TRUE(TTextRecorder(96, [&](QPainter& Painter) {
                    Drawer.DrawToCanvas(Painter, FrameAt(96, 112, 400), true);
                }).Texts.empty());
}

TEST(TitleDrawer, TextsNeitherOverlapNorAreCutOff)
{
    TTitleDrawer Drawer{TColorManager()};
    Drawer.PaintFailurePoint = Drawer.PaintCap = Drawer.PaintTensionCutOff = Drawer.PaintHardening =
        Drawer.PaintCapHardening = true;
    for (const int Resolution : {96, 300})
        for (const int Repeats : {1, 4})
            for (const auto Draw : {&TTitleDrawer::DrawToCanvas, &TTitleDrawer::DrawToPrinter})
                for (const bool IsKey : {false, true}) {
                    SCOPED_TRACE(testing::Message()
                                 << Resolution << " ppi, " << Repeats << " times, key " << IsKey);
                    Drawer.IsPlasticPointsTitle = IsKey;
                    Drawer.SetTitleText(
                        {QString("Total displacements u_y# (at true scale) ").repeated(Repeats),
                         "Maximum value = 1.2*10^-3# m", "Minimum value = 0 m", "Step 12"});
                    QRect Frame = FrameAt(Resolution, 600, 0);
                    const TTextRecorder Recorder(Resolution, [&](QPainter& Painter) {
                        // The height depends on the painter's font, known only in here. Frame is
                        // captured by reference, so the check afterwards uses the height that was
                        // drawn with.
                        Frame.setHeight(TTitleDrawer::CalculateHeight(Painter.font(), Painter.device()));
                        (Drawer.*Draw)(Painter, Frame);
                    });
                    Recorder.ExpectLegibleIn(Frame);
                    EXPECT_EQ(bool(Recorder.Find("Cap point")), IsKey);
                    EXPECT_NE(bool(Recorder.Find("Step 12")), IsKey);
                }
}

TEST(TitleDrawer, TextIsAsLargeInATiledViewAsElsewhere)
{
    const auto WidthOfText = [](int FrameHeight) {
        TTitleDrawer Drawer{TColorManager()};
        Drawer.SetTitleText({"Deformed mesh |u|", "Maximum value", " ", ""});
        const TTextRecorder Recorder(
            96, [&](QPainter& Painter) { Drawer.DrawToCanvas(Painter, FrameAt(96, 600, FrameHeight)); });
        // A missing text gives 0, which the first expectation rules out; two missing texts would
        // otherwise count as equally large.
        return Recorder.Find("Maximum value") ? Recorder.Find("Maximum value")->Box.width() : 0;
    };
    EXPECT_GT(WidthOfText(200), 0);
    EXPECT_EQ(WidthOfText(44), WidthOfText(200));
}

TEST(RulerDrawer, StepsAreRound)
{
    // 100 over 8 steps is 12.5, brought down to 10, while 0.5 over 5 is 0.1 already. Equal ends
    // leave no step, reported as -1.
    EXPECT_DOUBLE_EQ(TRulerDrawer::NiceStep(8, 100, 0), 10);
    EXPECT_DOUBLE_EQ(TRulerDrawer::NiceStep(5, 0.5, 0), 0.1);
    EXPECT_EQ(TRulerDrawer::NiceStep(5, 1, 1), -1);
}

TEST(RulerDrawer, EveryLabelStandsAtItsCoordinateAndIsLegible)
{
    for (const int Resolution : {96, 300})
        for (const auto& [Min, Max] : {std::pair{-3.0, 97.0}, {-0.004, 0.031}, {-5800012.0, -5799950.0}}) {
            SCOPED_TRACE(testing::Message() << Resolution << " ppi, from " << Min);
            TRulerDrawer Drawer;
            for (const TDir Direction : {rHorz, rVert}) {
                const QRect Frame =
                    Direction == rHorz ? FrameAt(Resolution, 800, 40) : FrameAt(Resolution, 70, 800);
                Drawer.SetParameters(Direction, Min, Max);
                const TTextRecorder Recorder(Resolution,
                                             [&](QPainter& Painter) { Drawer.DrawToCanvas(Painter, Frame); });
                Recorder.ExpectLegibleIn(Frame);
                EXPECT_GE(Recorder.Texts.size(), 4u);
                for (const auto& [Text, Box] : Recorder.Texts) {
                    // Vertical rulers count from the bottom. From -3 to 97, a label 47 belongs at
                    // (47 + 3) / 100 = 0.5 of the frame; 0.012 allows about 10 pixels in 800.
                    const double Share = Direction == rHorz
                                             ? (Box.center().x() - Frame.left()) / Frame.width()
                                             : (Frame.bottom() - Box.center().y()) / Frame.height();
                    EXPECT_NEAR(Share, (Text.toDouble() - Min) / (Max - Min), 0.012) << qPrintable(Text);
                }
            }
        }
}

TEST(RulerDrawer, AnEmptyOrAbsurdRangeDrawsNoLabels)
{
    TRulerDrawer Drawer;
    const auto Labels = [&](TDir Direction, double Min, double Max) {
        Drawer.SetParameters(Direction, Min, Max);
        return TTextRecorder(96,
                             [&](QPainter& Painter) {
                                 Drawer.DrawToCanvas(Painter, {0, 0, 500, 500});
                             })
            .Texts;
    };
    EXPECT_FALSE(Labels(rHorz, 0, 1).empty());
    EXPECT_TRUE(Labels(rVert, 0, 1e15).empty());
    EXPECT_TRUE(Labels(rHorz, 5, 5).empty());
    EXPECT_TRUE(Labels(rHorz, 5, 0).empty());
    // NAN compares false with everything, so a mere test for Max <= Min would let it through.
    EXPECT_TRUE(Labels(rHorz, NAN, 1).empty());
}

} // namespace
