/*
 * Builds the tree that compares two measured points: their coordinates, the differences, the
 * distance and, with results, how the line between them has deformed. Build makes the root and
 * lets one TBuilder add the general section and then, if results are shown, the measurements.
 * Lengths stay in model units until they are turned into text. Divisions by a length of zero are
 * not tested beforehand, because Number gives NaN and infinity a text of their own.
 */
#include "tools/measure/DistanceInfo.h"

#include "core/text/LocalNumber.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "model/phases/GenInfo.h"

#include <numbers>

namespace {

constexpr double Degrees = 180 / std::numbers::pi;
// Lets a loop over the axes pick X, Y or Z by index; in 2D the loops stop before Z.
constexpr double TSvkPoint::*Coordinates[] = {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z};

// Two points that coincide have no direction, and not every displacement is known, hence "N/A".
QString Number(double Value, const QString& Unit = {}, int Decimals = 3)
{
    if (std::isnan(Value))
        return TranslateText("N/A");
    // Infinity arises from 1 / Tilt when the tilt is 0.
    const QString Text = std::isinf(Value) ? QString(QChar(0x221E)) : FormatFixed(Value, Decimals);
    return Unit.isEmpty() ? Text : Text + ' ' + Unit;
}

class TBuilder
{
public:
    // FDecimals is computed from FLengthFactor, which must therefore stay declared before it. The
    // number of decimals follows from the model size in the displayed unit and is the same for all
    // lengths.
    TBuilder(const TGenInfo& Project, const TDistanceMeasurementsInfoBuilder::TOptions& Options)
        : FOptions(Options), FAxisCount(Project.Is3D ? 3 : 2),
          FLengthUnit(Project.UnitTypeToString(utDistance)),
          FLengthFactor(Project.GetConversionFactor(utDistance)),
          FDecimals(PlaceDecimals(Options.ModelSize * FLengthFactor))
    {
    }

    void AddGeneral(TTreeNodeInfo& Root, const TDistPoint& Point1, const TDistPoint& Point2) const
    {
        TTreeNodeInfo& General = Root.AddChild(
            Row(TranslateText("General"), TranslateText("Original"), TranslateText("Deformed")));
        AddPoint(General, Point1);
        AddPoint(General, Point2);
        // Both run from the first point to the second, so swapping the points changes the signs of
        // the differences but not the distance.
        const TSvkPoint O = Point2.Position - Point1.Position, D = Point2.PosDeformed - Point1.PosDeformed;
        for (int Axis = 0; Axis < FAxisCount; ++Axis)
            AddMarkup(General, Row("@D#" + QString(QChar('x' + Axis)) + '#', Length(O.*Coordinates[Axis]),
                                   Length(D.*Coordinates[Axis])));
        AddMarkup(General, Row(TranslateText("Distance"), Length(O.GetLength()), Length(D.GetLength())));
        // The angle is that of a line without a direction, from -90 to 90 degrees: (1, 1) and (-1,
        // -1) both give 45. A vertical line divides by 0, and the arctangent of infinity is 90
        // degrees. Coinciding points give 0 / 0, thus NaN.
        if (FAxisCount == 2)
            AddMarkup(General, Row(TranslateText("Orientation"), Angle(std::atan(O.Y / O.X)),
                                   Angle(std::atan(D.Y / D.X))));
    }

    // O and D run from the first point to the second, before and after deformation.
    void AddMeasurements(TTreeNodeInfo& Root, const TSvkPoint& O, const TSvkPoint& D) const
    {
        TTreeNodeInfo& Section = Root.AddChild(QStringList{TranslateText("Measurements")});
        // U is how far the second point has moved relative to the first, and N the original
        // direction with length 1. If the points coincided originally, N is NaN, and so is what
        // follows from it.
        const TSvkPoint U = D - O, N = (1 / O.GetLength()) * O;
        const double Along = TSvkPoint::InProd(N, D);
        // With an updated mesh the real length after deformation counts, otherwise just its part
        // along the original direction. For O = (4, 0) and D = (4, 3) that is 5 - 4 = 1 against 4
        // - 4 = 0.
        AddMarkup(Section, {TranslateText("Elongation"),
                            Length((FOptions.UpdatedMesh ? D.GetLength() : Along) - O.GetLength())});
        AddMarkup(Section, {"|@D#u#|", Length(U.GetLength())});
        // In 3D a line has no single perpendicular, which the rows below need.
        if (FAxisCount == 3)
            return;
        // (-N.Y, N.X) is N turned by 90 degrees counterclockwise, so Across is positive for a
        // movement to that side. In the example above Across is 3, the tilt 3 / 4 and the rotation
        // atan2(3, 4), about 36.87 degrees. Tilt loses the sign, rotation keeps it.
        const double Across = TSvkPoint::InProd(U, {-N.Y, N.X, 0}), Tilt = std::abs(Across) / O.GetLength();
        AddMarkup(Section, {"|@D#u#|_perpendicular", Length(Across)});
        AddMarkup(Section, {TranslateText("Rotation"), Angle(std::atan2(Across, Along))});
        // NaN is caught here to give a single "N/A" instead of one on each side of the equals
        // sign.
        AddMarkup(Section,
                  {TranslateText("Tilt"),
                   std::isnan(Tilt) ? Number(Tilt) : Number(100 * Tilt) + " % = 1 : " + Number(1 / Tilt)});
    }

private:
    // The one place where lengths get their factor and unit, so callers must pass unconverted
    // values.
    QString Length(double Value) const { return Number(Value * FLengthFactor, FLengthUnit, FDecimals); }
    static QString Angle(double Radians) { return Number(Radians * Degrees, QChar(0xB0)); }
    static void AddMarkup(TTreeNodeInfo& Section, const QStringList& Texts)
    {
        Section.AddChild(Texts, {0, 1, 2});
    }

    // Without results the deformed column is left out, whatever the caller passes for it.
    QStringList Row(const QString& Caption, const QString& Original, const QString& Deformed) const
    {
        return FOptions.ShowResults ? QStringList{Caption, Original, Deformed}
                                    : QStringList{Caption, Original};
    }

    void AddPoint(TTreeNodeInfo& Section, const TDistPoint& Point) const
    {
        QString Name = Point.PointType == nspNode ? TranslateText("Node") : TranslateText("Stress point");
        Name += ' ' + QString::number(Point.PointNr);
        if (Point.StructureType != fsNone) // numbers its own stress points
            Name += FormatText(u" [%s %d]", CaptionOf(Point.StructureType), Point.StructureNr);
        TTreeNodeInfo& Node = Section.AddChild(QStringList{Name});
        for (int Axis = 0; Axis < FAxisCount; ++Axis)
            Node.AddChild(Row(QChar('X' + Axis), Length(Point.Position.*Coordinates[Axis]),
                              Length(Point.PosDeformed.*Coordinates[Axis])));
    }

    const TDistanceMeasurementsInfoBuilder::TOptions FOptions;
    const int FAxisCount;
    const QString FLengthUnit;
    const double FLengthFactor;
    const int FDecimals; // of lengths
};

} // namespace

std::unique_ptr<TRootTreeNodeInfo> TDistanceMeasurementsInfoBuilder::Build(const TGenInfo& Project,
                                                                           const TPrintContext& PrintContext,
                                                                           const TDistPoint& Point1,
                                                                           const TDistPoint& Point2,
                                                                           const TOptions& Options)
{
    QStringList Title{TranslateText("Distance measurements information")};
    if (Options.ShowResults && !Options.Step.isEmpty())
        Title += Options.Step;
    auto Root = std::make_unique<TRootTreeNodeInfo>(Title.join(", "), PrintContext,
                                                    TTreeColumns{.Printed = {200, 200, 200}, .Stretched = 2});
    const TBuilder Builder(Project, Options);
    Builder.AddGeneral(*Root, Point1, Point2);
    // Exchanging the points reverses both vectors, which leaves elongation, rotation and tilt the
    // same.
    if (Options.ShowResults)
        Builder.AddMeasurements(*Root, Point2.Position - Point1.Position,
                                Point2.PosDeformed - Point1.PosDeformed);
    return Root;
}
