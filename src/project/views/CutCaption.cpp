/*
 * Builds the texts that name a cut through the soil: its caption, letters, place, layers and side.
 * Coordinates and distances stay in model units until LengthText converts and rounds them.
 * PlaceOfCut first moves to the layer that is really shown and appends the text of LayersOfCut;
 * CutCaption then escapes that plain text for its markup.
 */
#include "project/views/CutCaption.h"

#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "crosssections/CrossSection.h"
#include "project/OutputProjectManager.h"

namespace {

// Without zeros at the end, because three points are a long text.
QString LengthText(double Length, const TDataModel& Model)
{
    const double Factor = Model.GenInfo.GetConversionFactor(utDistance);
    // The decimals follow from the size of the model in display units. With two decimals Steps is
    // 100: 2.504 becomes 250 and then 2.5, while -0.001 rounds to -0, which adding 0.0 turns into
    // 0.
    const double Steps = std::pow(10, PlaceDecimals(Model.Mesh.Bounds().Diagonal() * Factor));
    return FormatGeneral(std::round(Length * Factor * Steps) / Steps + 0.0); // never "-0"
}

// Of the cut itself, or of its nearest layer where it lies outside the soil.
TCrossSectionPoints ShownPlace(const TCrossSectionPoints& Points, const TDataModel& Model)
{
    // Distances are measured between first points only. A cut that yields no layers keeps its own
    // points.
    const std::vector<TCrossSectionPoints> Layers = TBaseCrossSection(Model, 0, Points).PointsOfLayers();
    const auto Nearest = std::ranges::min_element(Layers, {}, [&](const TCrossSectionPoints& Layer) {
        return TSvkPoint::Distance(Layer.P1, Points.P1);
    });
    return Nearest == Layers.end() ? Points : *Nearest;
}

} // namespace

QString CutCaption(const TOutputProjectManager& Project, const TBaseCrossSection& Cut, const QString& Subject)
{
    const QString Call = CaptionOf(Project.CallType()), Name = EscapeMarkupText(Cut.ID()),
                  Step = EscapeMarkupText(Project.GetPhaseStepDescription()),
                  Place = EscapeMarkupText(PlaceOfCut(Cut.GetCSPoints(), Project.DataModel()));
    // Without a step its placeholder must go too, or the caption would show two commas in a row.
    return (Step.isEmpty()
                ? TranslateFormat("%s, cross section %s-%s*, %s", Call, Name, Name, Subject)
                : TranslateFormat("%s, cross section %s-%s*, %s, %s", Call, Name, Name, Step, Subject)) +
           ", " + Place;
}

QString NameOnCut(const QString& Name, const QString& Letters)
{
    // An empty name leaves a space in front, which trimmed removes: "" and "A" give "A-A*".
    return QString("%1 %2-%2*").arg(Name, Letters).trimmed();
}

QString PlaceOfCut(const TCrossSectionPoints& Cut, const TDataModel& Model)
{
    const TCrossSectionPoints Points = ShownPlace(Cut, Model);
    const auto Text = [&](double Coordinate) { return LengthText(Coordinate, Model); };
    // Ends both forms of the text. The layers are counted from the cut as given, not from the
    // shifted points.
    const QString Unit = u' ' + Model.GenInfo.UnitTypeToString(utDistance) + LayersOfCut(Cut, Model);
    if (Points.CSType == cstHorizontal)
        return Points.IsYUP ? "Y = " + Text(Points.P1.Y) + Unit : "Z = " + Text(Points.P1.Z) + Unit;

    const bool IsVertical = Points.CSType == cstVertical;
    // A vertical cut is given in plan, without the upward axis: X and Z if Y is up, otherwise X
    // and Y. A 2D cut has X and Y, a free one all three.
    const auto PointText = [&](const TSvkPoint& P) {
        QStringList Coordinates{Text(P.X)};
        if (!IsVertical || !Points.IsYUP)
            Coordinates += Text(P.Y);
        if (Points.CSType != cst2D && (!IsVertical || Points.IsYUP))
            Coordinates += Text(P.Z);
        return '(' + Coordinates.join(" / ") + ')';
    };
    QStringList Ends{PointText(Points.P1), PointText(Points.P2)};
    // Two points do not fix a free plane, so it needs the third.
    if (Points.CSType == cstFree)
        Ends += PointText(Points.P3);
    return Ends.join(" - ") + Unit;
}

QString LayersOfCut(const TCrossSectionPoints& Points, const TDataModel& Model)
{
    const std::vector<TCutFrame> Layers = TBaseCrossSection(Model, 0, Points).Layers();
    if (Layers.size() < 2)
        return {};
    // The distance is that of the first two layers: Gamma values of 0, 6 and 12 give 3 sections, 6
    // apart.
    return ", " + TranslateFormat("%d sections %s %s apart", int(Layers.size()),
                                  LengthText(Layers[1].Gamma() - Layers[0].Gamma(), Model),
                                  Model.GenInfo.UnitTypeToString(utDistance));
}

QString SideOfCut(const TSvkPoint& ShownSide)
{
    // Drops axes to which the side is nearly perpendicular, within about 12 degrees. (-0.98, 0.1,
    // 0.17) gives "-X", and (0.7, -0.7, 0) gives "+X, -Y".
    constexpr double Least = 0.2; // of a unit vector
    const double Components[] = {ShownSide.X, ShownSide.Y, ShownSide.Z};
    QStringList Axes;
    for (int Axis = 0; Axis < 3; ++Axis)
        if (std::abs(Components[Axis]) > Least)
            Axes += QString(Components[Axis] < 0 ? "-" : "+") + QChar('X' + Axis);
    return Axes.isEmpty() ? QString() : ", " + TranslateFormat("soil on the %s side", Axes.join(", "));
}
