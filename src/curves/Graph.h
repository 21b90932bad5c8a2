#pragma once

#include "core/text/Xml.h"
#include "entities/selection/NodeStressPoint.h"
#include "storage/quantities/ContourTypes.h"

struct TCurveVariable;

// What one axis of a curve shows: a variable of the project, or a result quantity at a point. It is
// independent of the loaded step, and may name what the project does not have.
struct TCurveSource
{
    QString Identifier = QStringLiteral("Step"); // of the variable or quantity: "SMStage", "ctUy"
    TResultParameter Parameter{};
    TCurvePoint Point{};    // kind, number and structure only; unused for a variable
    bool IsSmoothed = true; // false only where that makes a difference
    TXmlNode Unknown{};     // a stored element that was not understood; it is written back as it was

    static TCurveSource Of(const TCurveVariable& Variable);
    static TCurveSource Of(const TCurvePoint& Point, TContourType Quantity, TResultParameter Parameter = {},
                           bool IsSmoothed = true);

    // Null for a quantity.
    const TCurveVariable* Variable() const;
    // ctNone for a variable and for an unknown identifier.
    TContourType Quantity() const;

    friend bool operator==(const TCurveSource& A, const TCurveSource& B)
    {
        return A.Identifier == B.Identifier && A.Parameter == B.Parameter && A.Point == B.Point &&
               A.IsSmoothed == B.IsSmoothed && bool(A.Unknown) == bool(B.Unknown);
    }
};

struct TCurve
{
    TCurveSource X{}, Y{};

    friend bool operator==(const TCurve&, const TCurve&) = default;
};

struct TChartSettings
{
    QString ChartTitle{};
    bool LegendActive = true;
    bool IsXInverted = false;
    bool IsYInverted = false;

    friend bool operator==(const TChartSettings&, const TChartSettings&) = default;
};

// The definition of a chart over the steps of a project. It holds no values.
class TGraph
{
public:
    TChartSettings Settings;
    std::vector<TCurve> Curves;
    // Identifies the chart in the project's TGraphList while the project is open.
    int Key = NewKey;
    static constexpr int NewKey = 0, DeletedKey = -1; // not yet in the list, and not any more

    int NrCurves() const { return int(Curves.size()); }
    // What lists and files call it: its title may be empty, or only name a point that has other charts, too.
    QString Name(const TDataModel& Model) const;
    // "Node 146", which is another one in another mesh or language. Empty without a point. A title that was
    // made of it follows the point.
    QString NameOfFirstPoint() const;

    // Appends or reads an element "Chart".
    void SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    static TGraph FromXML(const TXmlNode& Chart, const TModelPlaces& Places);
    // The chart as an item of a list. Another version of the model reads it with its own numbers of points.
    QByteArray ToItem(const TModelPlaces& Places) const;
    static TGraph FromItem(const QByteArray& Item, const TModelPlaces& Places);

    friend bool operator==(const TGraph&, const TGraph&) = default;
};
