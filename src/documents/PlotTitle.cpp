// The texts of TVisualizationData.

#include "builders/structures/Diagrams.h"
#include "catalogue/PlotTypeFacts.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "documents/PlotFilters.h"
#include "documents/ReadableValue.h"
#include "documents/VisualizationData.h"
#include "model/MaterialLookup.h"
#include "project/OutputProjectManager.h"
#include "results/ResultDigits.h"
#include "results/ResultInfo.h"
#include "results/SkippedResults.h"
#include "results/Smoothable.h"
#include "visualization/settings/PlasticPointKinds.h"

namespace {

// For these, GetScaleText adds the remark on the sign.
constexpr TContourType PorePressures[] = {
    ctPExcess,    ctPActive,         ctPSteady,         ctPSteadyWithSuction, ctPExcessMin,
    ctPExcessMax, ctPExcessPhaseMin, ctPExcessPhaseMax, ctPActivePhase,       ctPWater};

// Not by the legend: a manual or locked one says nothing about the values.
bool HasNoResults(const TDisplayManager& Display)
{
    // A quantity that shows neither extreme never counts as lacking results, even if its range is
    // empty.
    return (ShowsMaximumValue(Display.Quantity()) || ShowsMinimumValue(Display.Quantity())) &&
           Display.DisplayedRange().IsEmpty();
}

QString ScalingText(const TDisplayManager& Display)
{
    const double Factor = Display.GetScaleFactor();
    const TScalingType Type = Display.GetScaleType();
    const QString Times = FloatToMarkupText(3, Factor);
    // Tested first, so a logarithmic scale is never called true, even at a factor of 1.
    if (Type == stLogAutoScaling || Type == stLogManualScaling)
        return TranslateFormat("(logarithmically scaled up %s times)", Times);
    // The sign does not matter: displacements at a factor of -1 are still at true scale. For other
    // quantities a factor of 1 is reported as a scaling, unless the type is stTrueScaling.
    if (Type == stTrueScaling ||
        (std::abs(Factor) == 1 && (Display.IsDisplacement() || Display.IsDeformation())))
        return TranslateText("(at true scale)");
    return TranslateFormat("(scaled up %s times)", Times);
}

QString ValueText(const TVisualizationData& Document, double Value)
{
    const QString Unit = Document.GetUnitText();
    return ValueToMarkupText(Document.DataModel(), Document.DisplayManager().Quantity(), Value) +
           (Unit.isEmpty() ? QString() : u' ' + Unit);
}

// The kinds that the user has switched off. The key below the title lists the others.
QStringList HiddenPlasticPoints(const TVisualizationData& Document)
{
    const TGeometryFlagSet Shown = Document.DisplayManager().DisplayedPlasticPoints();
    const TDataModel& Model = Document.DataModel();
    // Kinds that occur only in certain soils are not reported as hidden when the model has no such
    // soil.
    const bool HasCamClay = Model.AnySoilIs(MaterialIsCamClay);
    const bool HasSoftening = Model.AnySoilIs(MaterialIsSoftening);
    QStringList Hidden, Texts;
    for (const TPlasticPointKind& Kind : PlasticPointKinds)
        if (!Kind.IsIn(Shown) && Kind.Exists(HasCamClay, HasSoftening))
            Hidden += Kind.Caption();
    if (!Hidden.isEmpty())
        Texts += TranslateFormat("Hidden: %s", Hidden.join(", "));
    if (ShowsOnlyInaccuratePoints(Shown, HasCamClay, HasSoftening))
        Texts += TranslateText("Only inaccurate points");
    return Texts;
}

} // namespace

QString TVisualizationData::DescriptionOf(const QString& Title, const QString& Subject) const
{
    QStringList Words{CaptionOf(ProjectManager().CallType()), Subject,
                      ProjectManager().GetPhaseStepDescription(), MarkupToPlainText(Title)};
    // A null QString equals an empty one, so this drops every missing part. Without it, an empty
    // subject would leave two commas in a row.
    Words.removeAll(QString());
    return Words.join(", ");
}

bool TVisualizationData::ShowsNoQuantity() const
{
    const TContourType Quantity = FDisplayManager->Quantity();
    return Quantity == ctCUx || Quantity == ctCUy || Quantity == ctCUz || Quantity == ctCUtot;
}

QString TVisualizationData::GetScaleText() const
{
    QString Text;
    if (ShowsNoQuantity())
        return Text;
    // Each piece brings its own leading blank, so the result can be put straight behind a title,
    // and an empty one changes nothing.
    if (FDisplayManager->IsScalable() && !HasNoResults(*FDisplayManager))
        Text += u' ' + ScalingText(*FDisplayManager);
    if (std::ranges::count(PorePressures, FDisplayManager->Quantity()))
        Text += u' ' + TranslateText("(Pressure = negative)");
    if (FAnimation)
        Text += u' ' + TranslateFormat("(Step %d)", DataModel().LoadedStep.Step);
    return Text;
}

QString TVisualizationData::GetUnitText() const
{
    return GetUnit(DataModel(), FDisplayManager->Quantity(), FDisplayManager->Parameter);
}

QString TVisualizationData::GetMinMaxLocationText(int ElementNo, int PointNo) const
{
    QStringList Words;
    // -1 stands for no element or no point. Element 12 and point 5 in a plot of nodes give "
    // (Element 12 at Node 5)"; without either number the text is empty, brackets included.
    if (ElementNo != -1)
        Words << TranslateText("Element") << QString::number(ElementNo);
    if (PointNo != -1 && !IsMeshQualityOrGeometryContourType(FDisplayManager->Quantity())) {
        const bool IsStressPoint = ShowsStressPointValues(FDisplayManager->PlotType());
        Words << TranslateText("at")
              << (IsStressPoint ? TranslateText("Stress point") : TranslateText("Node"))
              << QString::number(PointNo);
    }
    return Words.isEmpty() ? QString() : " (" + Words.join(u' ') + u')';
}

std::array<QString, 2> TVisualizationData::ExtremesText(const TDisplayedRange& Range) const
{
    // With a range from 1e-11 to 100, rounding errors reach at least 1e-12 * 100 = 1e-10, so the
    // minimum is written as 0.
    const auto Text = [&](const QString& Caption, double Value, int Element, int Point) {
        return Caption + " = " + ValueText(*this, ReadableValue(Range, Value)) +
               GetMinMaxLocationText(Element, Point);
    };
    // DetermineTitleText unpacks the pair in this order, maximum first.
    return {Text(TranslateText("Maximum value"), Range.MaxValue, Range.MaxElement, Range.MaxMeshPoint),
            Text(TranslateText("Minimum value"), Range.MinValue, Range.MinElement, Range.MinMeshPoint)};
}

QStringList TVisualizationData::HiddenParts() const
{
    // Kept in a local because HiddenParts gets a pointer into it. Null means that there is no
    // list, which differs from an empty list.
    const std::optional<std::vector<int>> Soil = SoilInView();
    return FVisibilityManager.HiddenParts(Soil ? &*Soil : nullptr);
}

bool TVisualizationData::CanBeSmoothed() const
{
    return !ShowsStressPointValues(FDisplayManager->PlotType()) &&
           IsSmoothable(DataModel(), {FDisplayManager->Quantity(), FDisplayManager->Parameter}, {fsSoil});
}

QStringList TVisualizationData::LeftOut() const
{
    QStringList Texts = HiddenParts();
    const TFilteredItems Items = FactsOf(FDisplayManager->PlotType()).Filtered;
    // Filters on elements and structures always count. Those on nodes or stress points count only
    // if this plot type draws such items, as otherwise they hide nothing here. LastFilters is
    // indexed by the kind and read only after HasFiltered has confirmed it.
    for (const auto& [Kind, IsDrawn] : {std::pair(TEntityKind::SoilElem, true),
                                        {TEntityKind::Structure, true},
                                        {TEntityKind::Node, Items == TFilteredItems::Nodes},
                                        {TEntityKind::StressPoint, Items == TFilteredItems::StressPoints}})
        if (IsDrawn && FVisibilityManager.HasFiltered(Kind))
            Texts += TranslateFormat("Hidden: %s", TextOf(*this, FVisibilityManager.LastFilters[int(Kind)]));
    Texts += HiddenMaterials(DataModel(), {FDisplayManager->Quantity(), FDisplayManager->Parameter});
    if (FDisplayManager->DisplayType().HasPlasticPoints() && FDisplayManager->DisplayType().HasVector)
        Texts += HiddenPlasticPoints(*this);
    // Said only where smoothing is possible, so that plots which cannot be smoothed carry no such
    // remark.
    if (!FDisplayManager->IsSmoothed() && CanBeSmoothed())
        Texts += TranslateText("not smoothed");
    const TDisplayedRange& Range = FDisplayManager->DisplayedRange();
    // The two ends stand for all values: with a legend from 0 to 50, a maximum of 80 adds this
    // text.
    if (FDisplayManager->IsOutsideLegend(Range.MinValue) || FDisplayManager->IsOutsideLegend(Range.MaxValue))
        Texts += TranslateFormat("Hidden: %s", TranslateText("values outside the legend"));
    return Texts;
}

TTitleTextArray TVisualizationData::TitleText() const
{
    TTitleTextArray Lines = DetermineTitleText();
    const QString Text = LeftOut().join("; ");
    if (Text.isEmpty())
        return Lines;
    // The search skips the first line, which holds the title. Trimming makes the single blanks
    // from DetermineTitleText count as free. If only the maximum is shown, the third line is
    // taken; if both extremes are, the text goes behind the last line unless a later one is empty.
    const auto Free = std::find_if(Lines.begin() + 1, Lines.end(),
                                   [](const QString& Line) { return Line.trimmed().isEmpty(); });
    if (FDisplayManager->DisplayType().HasPlasticPoints()) // their key is below the first line
        Lines[0] += " (" + Text + u')';
    else if (Free != Lines.end())
        *Free = Text;
    else
        Lines.back() += " - " + Text;
    return Lines;
}

TTitleTextArray TVisualizationData::DetermineTitleText() const
{
    const TDisplayManager& Display = *FDisplayManager;
    TTitleTextArray Lines{TitleOf(Display) + GetScaleText()};
    if (Display.DisplayType().HasPlasticPoints()) {
        // These placeholders also keep TitleText from finding a free line here.
        std::fill(Lines.begin() + 1, Lines.end(), "XXX"); // the drawer paints the key in their place
        return Lines;
    }

    const bool ShowsMaximum = ShowsMaximumValue(Display.Quantity());
    const bool ShowsMinimum = ShowsMinimumValue(Display.Quantity());
    if (!ShowsMaximum && !ShowsMinimum)
        return Lines;

    const TDisplayedRange& Range = Display.DisplayedRange();
    Lines[1] = Lines[2] = " ";
    // Tested before IsUniform, because the ends of an empty range are no values to report.
    if (HasNoResults(Display)) {
        Lines[1] = TranslateText("No results");
    } else if (!Range.IsUniform()) {
        // Each extreme has its fixed line. With only a minimum, the second line stays blank and
        // TitleText can use it.
        const auto [Maximum, Minimum] = ExtremesText(Range);
        if (ShowsMaximum)
            Lines[1] = Maximum;
        if (ShowsMinimum)
            Lines[2] = Minimum;
    } else {
        // Both ends count as equal here, so one of them is enough, and no location is given as no
        // single place holds the value.
        const double Value = ReadableValue(Range, Range.MaxValue);
        Lines[1] = TranslateText("Uniform value of") + u' ' + ValueText(*this, Value);
    }
    return Lines;
}
