#include "project/views/CutCaption.h"

#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

QString CutCaption(const TOutputProjectManager& Project, const QString& Letters, const QString& Subject)
{
    const QString Call = CaptionOf(Project.CallType()), Name = EscapeMarkupText(Letters),
                  Step = EscapeMarkupText(Project.GetPhaseStepDescription());
    return Step.isEmpty()
               ? TranslateFormat("%s, cross section %s-%s*, %s", Call, Name, Name, Subject)
               : TranslateFormat("%s, cross section %s-%s*, %s, %s", Call, Name, Name, Step, Subject);
}

QString NameOnCut(const QString& Name, const QString& Letters)
{
    return QString("%1 %2-%2*").arg(Name, Letters).trimmed();
}

QString PlaceOfCut(const TCrossSectionPoints& Points, const TDataModel& Model)
{
    const TGenInfo& Info = Model.GenInfo;
    const double Length = Info.GetConversionFactor(utDistance);
    const int Decimals = PlaceDecimals(Model.Mesh.Bounds().Diagonal() * Length);
    const auto Text = [&](double Coordinate) { return FormatFixed(Coordinate * Length, Decimals); };
    const QString Unit = u' ' + Info.UnitTypeToString(utDistance);
    if (Points.CSType == cstHorizontal)
        return Points.IsYUP ? "Y = " + Text(Points.P1.Y) + Unit : "Z = " + Text(Points.P1.Z) + Unit;

    const bool IsVertical = Points.CSType == cstVertical;
    const auto PointText = [&](const TSvkPoint& P) {
        QStringList Coordinates{Text(P.X)};
        if (!IsVertical || !Points.IsYUP)
            Coordinates += Text(P.Y);
        if (Points.CSType != cst2D && (!IsVertical || Points.IsYUP))
            Coordinates += Text(P.Z);
        return '(' + Coordinates.join(" / ") + ')';
    };
    QStringList Ends{PointText(Points.P1), PointText(Points.P2)};
    if (Points.CSType == cstFree)
        Ends += PointText(Points.P3);
    return Ends.join(" - ") + Unit;
}

QString SideOfCut(const TSvkPoint& ShownSide)
{
    constexpr double Least = 0.2; // of a unit vector
    const double Components[] = {ShownSide.X, ShownSide.Y, ShownSide.Z};
    QStringList Axes;
    for (int Axis = 0; Axis < 3; ++Axis)
        if (std::abs(Components[Axis]) > Least)
            Axes += QString(Components[Axis] < 0 ? "-" : "+") + QChar('X' + Axis);
    return Axes.isEmpty() ? QString() : ", " + TranslateFormat("soil on the %s side", Axes.join(", "));
}
