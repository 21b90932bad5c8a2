#include "curves/Graph.h"

#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "model/FormulasText.h"
#include "results/ResultInfo.h"

#include <QRegularExpression>

namespace {

void SaveSource(QXmlStreamWriter& Writer, const QString& Name, const TCurveSource& Source,
                const TModelPlaces& Places, const TCalculatedResults& Formulas)
{
    if (Source.Unknown)
        return Source.Unknown.WriteTo(Writer);
    Writer.writeStartElement(Name);
    WriteXmlString(Writer, Source.Variable() ? "Variable" : "Quantity", Source.Identifier);
    if (Source.Parameter != 0)
        WriteXmlInteger(Writer, "Parameter", Source.Parameter);
    if (!Source.IsSmoothed)
        WriteXmlBoolean(Writer, "Smoothed", false);
    if (Source.Quantity() == ctCalcParameter)
        SaveFormulaToXML(Writer, Formulas, Source.Parameter);
    if (!Source.Variable())
        Source.Point.SaveToXML(Writer, Places);
    Writer.writeEndElement();
}

TCurveSource LoadSource(const TXmlNode& Element, const TModelPlaces& Places)
{
    TCurveSource Source{.Identifier = Element.String(u"Variable", Element.String(u"Quantity"))};
    if (Source.Variable())
        return Source;
    Source.Parameter = Element.Integer(u"Parameter", Element.FindNode(u"Parameter") ? -1 : 0, 0);
    Source.IsSmoothed = Element.Boolean(u"Smoothed", true);
    Source.Point = TCurvePoint::FromXML(Element.FindNode(u"NodeStressPointNode"), Places);
    if (Source.Quantity() == ctCalcParameter)
        Source.Parameter = -1; // until the formula is found
    if (Source.Quantity() == ctNone || Source.Parameter < 0 || Source.Point.ID <= 0)
        Source.Unknown = Element;
    return Source;
}

// The name of its first point ("Node 146"), which is another one in another mesh or language. Empty without.
QString NameOfFirstPoint(const TGraph& Graph)
{
    return Graph.Curves.empty() || Graph.Curves.front().Y.Point.ID <= 0
               ? QString()
               : NameOf(Graph.Curves.front().Y.Point);
}

const QString TitleIsPoint = "ispoint";

void SaveTitle(const TGraph& Graph, QXmlStreamWriter& Writer)
{
    const QString& Title = Graph.Settings.ChartTitle;
    Writer.writeStartElement("Title");
    if (!Title.isEmpty() && Title == NameOfFirstPoint(Graph))
        Writer.writeAttribute(TitleIsPoint, "1");
    Writer.writeCharacters(XmlText(Title));
    Writer.writeEndElement();
}

void UpdateTitle(TGraph& Graph, const TXmlNode& Chart, const TModelPlaces& Places)
{
    const QString Name = NameOfFirstPoint(Graph);
    const TXmlNode Point = Chart.FindNode(u"Curve").FindNode(u"Y").FindNode(u"NodeStressPointNode");
    const auto WithoutNumbers = [](QString Text) { return Text.remove(QRegularExpression("\\d")); };
    QString& Title = Graph.Settings.ChartTitle;
    const bool IsName = Chart.FindNode(u"Title").HasAttribute(TitleIsPoint) ||
                        (Places.IsOfOtherMesh(TPlaceInModel::FromXML(Point)) && // older files
                         WithoutNumbers(Title) == WithoutNumbers(Name));
    if (IsName && !Name.isEmpty())
        Title = Name;
}

} // namespace

TCurveSource TCurveSource::Of(const TCurveVariable& Variable)
{
    return {.Identifier = Variable.Identifier};
}

TCurveSource TCurveSource::Of(const TCurvePoint& Point, TContourType Quantity, int Parameter, bool IsSmoothed)
{
    const bool IsAtNode = Point.NodeType == nspNode || Point.NodeType == nspStructureNode;
    const bool HasParameter = Quantity == ctStateParameter || Quantity == ctCalcParameter;
    return {.Identifier = IdentifierOf(Quantity),
            .Parameter = HasParameter ? Parameter : 0,
            .Point = {.NodeType = Point.NodeType,
                      .ID = Point.ID,
                      .StructureType = Point.StructureType,
                      .StructureNr = Point.StructureNr},
            .IsSmoothed = IsSmoothed || !IsAtNode || IsStoredPerNode(Quantity)};
}

const TCurveVariable* TCurveSource::Variable() const
{
    return FindCurveVariable(Identifier);
}

TContourType TCurveSource::Quantity() const
{
    return Identifier.isEmpty() ? ctNone : StrToContourType(Identifier);
}

QString TGraph::Name() const
{
    return Settings.ChartTitle.isEmpty() ? TranslateText("Chart") : Settings.ChartTitle;
}

void TGraph::FormulaDeleted(int Index)
{
    for (TCurve& Curve : Curves)
        for (TCurveSource* Source : {&Curve.X, &Curve.Y})
            if (Source->Quantity() == ctCalcParameter)
                Source->Parameter = FormulaAfterDeletion(Source->Parameter, Index);
}

void TGraph::FindFormulas(const TCalculatedResults& Formulas)
{
    for (TCurve& Curve : Curves)
        for (TCurveSource* Source : {&Curve.X, &Curve.Y})
            if (Source->Unknown && Source->Quantity() == ctCalcParameter && Source->Point.ID > 0)
                if (const int Index = LoadFormulaFromXML(Source->Unknown, Formulas); Index >= 0) {
                    Source->Parameter = Index;
                    Source->Unknown = {};
                }
}

void TGraph::SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places,
                       const TCalculatedResults& Formulas) const
{
    Writer.writeStartElement("Chart");
    SaveTitle(*this, Writer);
    WriteXmlBoolean(Writer, "Legend", Settings.LegendActive);
    WriteXmlBoolean(Writer, "InvertX", Settings.IsXInverted);
    WriteXmlBoolean(Writer, "InvertY", Settings.IsYInverted);
    for (const TCurve& Curve : Curves) {
        Writer.writeStartElement("Curve");
        SaveSource(Writer, "X", Curve.X, Places, Formulas);
        SaveSource(Writer, "Y", Curve.Y, Places, Formulas);
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

TGraph TGraph::FromXML(const TXmlNode& Chart, const TModelPlaces& Places)
{
    TGraph Graph;
    Graph.Settings = {.ChartTitle = Chart.String(u"Title"),
                      .LegendActive = Chart.Boolean(u"Legend", true),
                      .IsXInverted = Chart.Boolean(u"InvertX", false),
                      .IsYInverted = Chart.Boolean(u"InvertY", false)};
    for (const TXmlNode& Curve : Chart.FindNodes(u"Curve"))
        Graph.Curves.push_back(
            {LoadSource(Curve.FindNode(u"X"), Places), LoadSource(Curve.FindNode(u"Y"), Places)});
    UpdateTitle(Graph, Chart, Places);
    return Graph;
}
