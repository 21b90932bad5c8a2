/*
 * A scale bar is drawn at the model place under the mouse, along its normal, with labels for both
 * ends and for the local value. Mouse moves only store the picked place and ask for a redraw;
 * Paint derives everything else from that place and the displayed range. The division into pieces
 * comes from TRulerScale, which works on plain numbers.
 */
#include "tools/measure/InteractiveRuler.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "results/ResultDigits.h"
#include "tools/ToolOverlay.h"

// For -30 to 80, Reach is 96, Power 10 and Leading 9.6, so Step is 100 and Tick 20; pieces -5 to 4
// then cover -100 to 100. For 0 to 10, Reach is 12 and Leading 1.2, so Step is 20, Tick 4, and the
// pieces cover 0 to 20.
TRulerScale TRulerScale::Of(double MinValue, double MaxValue)
{
    constexpr double Zero = 1e-10;
    const double Reach = 1.2 * std::max(std::abs(MinValue), std::abs(MaxValue));
    // Written as a negated condition so that NaN, which fails every comparison, also gives a scale
    // without pieces.
    if (!(MinValue <= MaxValue && Reach > 0 && std::isfinite(Reach)))
        return {};
    const double Power = std::pow(10, std::floor(std::log10(Reach))), Leading = Reach / Power;
    // Leading can fall just below 1 when the logarithm is rounded. Each choice exceeds Leading, so
    // the bar reaches beyond the largest value.
    const double Step = Power * (Leading < 1 ? 1 : Leading < 2 ? 2 : Leading < 5 ? 5 : 10);
    // Values closer to 0 than Zero count as 0: a range of 0 to 1e-11 gives First 0 and Last -1,
    // thus no pieces.
    return {0.2 * Step, MinValue <= -Zero ? -5 : 0, MaxValue < Zero ? -1 : 4};
}

QString TManipulatorIRuler::HintDescription() const
{
    return TranslateText("Interactive ruler") + '\n' +
           TranslateText("Move mouse over structure or crossection");
}

void TManipulatorIRuler::Activate()
{
    TManipulatorPanRotate::Activate();
    SetCursor(IconName());
}

void TManipulatorIRuler::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    // Cleared before the redraw, so that Paint finds no hit and the ruler disappears.
    FPlace = {};
    DoCameraChanged();
}

void TManipulatorIRuler::MouseMove(const TMouseState& Mouse)
{
    if (Mouse.Position == FPreviousMousePos)
        return;
    TManipulatorPanRotate::MouseMove(Mouse);
    const bool WasOnModel = FPlace.Material.has_value();
    FPlace = TPickedPlace::At(Document(), Mouse.Position);
    // Leaving the model needs one more redraw to remove the last ruler; moving over empty
    // background needs none.
    if (WasOnModel || FPlace.Material) {
        DoCameraChanged();
    }
}

void TManipulatorIRuler::MouseUp(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseUp(Mouse);
    SetCursor(IconName());
}

void TManipulatorIRuler::Paint()
{
    const THitData Hit = FPlace.Hit(Document());
    if (Hit.ComponentType == esNone)
        return;
    const TDisplayManager& Display = Document().DisplayManager();
    // The bar, its ends and the value label are all placed by this one mapping, which keeps them
    // consistent.
    const auto PointOf = [&](double Value) { return Hit.Location + Display.ScaleValue(Value) * Hit.Normal; };
    const auto [Tick, First, Last] =
        TRulerScale::Of(Display.DisplayedRange().MinValue, Display.DisplayedRange().MaxValue);
    // An outline, since the white pieces are lost on a light background.
    if (First <= Last)
        MakeOverlay(Document().PlotData().AddPipe(PointOf(First * Tick), PointOf((Last + 1) * Tick),
                                                  layerInteraction, {.Color = ToolBlack, .Width = 2.25}));
    // The remainder of a negative odd number is -1 in C++, so the test is against 0. The colours
    // thus alternate across 0 too: piece -1 is black, piece 0 white.
    for (int Piece = First; Piece <= Last; ++Piece)
        AddToolPipe(Document().PlotData(), PointOf(Piece * Tick), PointOf((Piece + 1) * Tick),
                    Piece % 2 != 0 ? ToolBlack : ToolWhite);

    // The ends are labelled on one side of the bar and the value on the other, so that they never overlap.
    // A bar is often shorter than its labels, which therefore extend away from each other.
    const double Ends[] = {First * Tick, (Last + 1) * Tick};
    const TOpenGLRenderer& Renderer = Document().Renderer();
    // The direction of the bar in pixels, from its first to its last end. An end without a
    // position on the screen counts as the origin.
    const QPoint Bar = Renderer.WorldToClient(PointOf(Ends[1])).value_or(QPoint()) -
                       Renderer.WorldToClient(PointOf(Ends[0])).value_or(QPoint());
    const bool Lies = std::abs(Bar.x()) > std::abs(Bar.y());
    for (int End = 0; First <= Last && End < 2; ++End) {
        const QPoint Outwards = End == 0 ? -Bar : Bar;
        AddLabel(PointOf(Ends[End]), Ends[End],
                 Lies ? Qt::AlignTop | (Outwards.x() > 0 ? Qt::AlignLeft : Qt::AlignRight)
                      : Qt::AlignRight | (Outwards.y() > 0 ? Qt::AlignTop : Qt::AlignBottom));
    }
    const double Value = Document().Visualization().GetHitDataContourTypeValues(Display.Quantity(), Hit);
    // A place without a finite value gets no value label, though the bar remains.
    if (std::isfinite(Value))
        AddLabel(PointOf(Value), Value,
                 Lies ? Qt::AlignBottom | Qt::AlignHCenter : Qt::AlignVCenter | Qt::AlignLeft);
}

void TManipulatorIRuler::AddLabel(const TSvkPoint& Point, double Value, Qt::Alignment Alignment) const
{
    const TColorTable& Color = Document().Renderer().View().Colors;
    TPlotRecText& Label = Document().PlotData().AddText(
        Point,
        ValueToMarkupText(Document().DataModel(), Document().DisplayManager().Quantity(), Value) + ' ' +
            Document().GetUnitText(),
        layerInteraction,
        {.Color = Color(clPenColor),
         .Background = Color(clHintBoxBg),
         .IsTransparent = /*Transparent*/ false,
         .Font = {.Bold = true},
         .Alignment = Alignment});
    MakeOverlay(Label);
    // Clear of the bar; Y points up.
    const auto Gap = [&](Qt::AlignmentFlag Edge) { return Alignment.testFlag(Edge) ? 6.0 : 0.0; };
    // The text moves away from the edge it is aligned to: AlignTop with AlignLeft gives (6, -6),
    // to the right and down. A centred direction gets no offset.
    Label.PixelOffset = {Gap(Qt::AlignLeft) - Gap(Qt::AlignRight), Gap(Qt::AlignBottom) - Gap(Qt::AlignTop),
                         0};
}
