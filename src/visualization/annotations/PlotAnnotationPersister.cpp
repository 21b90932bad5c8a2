#include "visualization/annotations/PlotAnnotationPersister.h"

#include "core/text/Xml.h"

namespace {

constexpr double MaxLineThickness = 1000;

void SaveAnchor(const TAnnotationPoint& Anchor, QXmlStreamWriter& Writer, const QString& Tag)
{
    if (std::holds_alternative<std::monostate>(Anchor))
        return;
    Writer.writeStartElement(Tag);
    if (const auto* AtNode = std::get_if<TNodeAnnotationPoint>(&Anchor)) {
        Writer.writeAttribute("type", "node");
        WriteXmlInteger(Writer, "nodeid", AtNode->NodeNumber);
    } else {
        Writer.writeAttribute("type", "static");
        const auto& [Coord, IsOnSoil] = std::get<TStaticAnnotationPoint>(Anchor);
        SavePointRecToXML(Coord, Writer, "Point");
        if (IsOnSoil)
            WriteXmlBoolean(Writer, "OnSoil", true);
    }
    Writer.writeEndElement();
}

TAnnotationPoint LoadAnchor(const TXmlNode& Parent, QStringView Tag)
{
    const TXmlNode Node = Parent.FindNode(Tag);
    const QString Type = Node.Attribute(u"type");
    if (Type == u"node" && Node.FindNode(u"nodeid"))
        return TNodeAnnotationPoint{Node.Integer(u"nodeid", 0)};
    if (Type == u"static")
        return TStaticAnnotationPoint{LoadPointRecFromXML(Node, u"Point"), Node.Boolean(u"OnSoil", false)};
    return {};
}

void SaveLabel(const TLabelAnnotation& Label, QXmlStreamWriter& Writer)
{
    WriteXmlInteger(Writer, "CaptionType", Label.CaptionType);
    WriteXmlString(Writer, "Caption", Label.Caption);
    WriteXmlInteger(Writer, "HorizontalAlignment", static_cast<int>(Label.HorizontalAlignment));
    WriteXmlInteger(Writer, "VerticalAlignment", static_cast<int>(Label.VerticalAlignment));
    SaveAnchor(Label.Position, Writer, "Position");
    SavePointRecToXML(Label.StaticOffset, Writer, "StaticOffset");
    WriteXmlInteger(Writer, "ContextType", Label.ContextType);
    WriteXmlInteger(Writer, "ContextID", Label.ContextID);
    WriteXmlBoolean(Writer, "SmartPositioning", Label.SmartPositioning);
}

std::unique_ptr<TPlotAnnotation> LoadLabel(const TXmlNode& Node)
{
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->CaptionType = Node.Ordinal(u"CaptionType", Label->CaptionType, ctResultValue);
    Label->Caption = Node.String(u"Caption");
    Label->HorizontalAlignment =
        Node.Ordinal(u"HorizontalAlignment", Label->HorizontalAlignment, THorizontalAlignment::Center);
    Label->VerticalAlignment =
        Node.Ordinal(u"VerticalAlignment", Label->VerticalAlignment, TVerticalAlignment::Center);
    Label->Position = LoadAnchor(Node, u"Position");
    Label->StaticOffset = LoadPointRecFromXML(Node, u"StaticOffset");
    Label->ContextType = Node.Ordinal(u"ContextType", Label->ContextType, ctStructuralElement);
    Label->ContextID = Node.Integer(u"ContextID", Label->ContextID);
    Label->SmartPositioning = Node.Boolean(u"SmartPositioning", Label->SmartPositioning);
    return Label;
}

void SaveLine(const TLineAnnotation& Line, QXmlStreamWriter& Writer)
{
    SaveAnchor(Line.StartPoint, Writer, "StartPoint");
    SaveAnchor(Line.EndPoint, Writer, "EndPoint");
    WriteXmlNumber(Writer, "Thickness", Line.Thickness);
    WriteXmlInteger(Writer, "LineStyle", Line.LineStyle);
    WriteXmlInteger(Writer, "StartCapStyle", Line.StartCapStyle);
    WriteXmlInteger(Writer, "EndCapStyle", Line.EndCapStyle);
}

std::unique_ptr<TPlotAnnotation> LoadLine(const TXmlNode& Node, std::unique_ptr<TLineAnnotation> Line)
{
    Line->StartPoint = LoadAnchor(Node, u"StartPoint");
    Line->EndPoint = LoadAnchor(Node, u"EndPoint");
    Line->Thickness = Node.Number(u"Thickness", Line->Thickness, 0, MaxLineThickness);
    Line->LineStyle = Node.Ordinal(u"LineStyle", Line->LineStyle, lsDashed);
    Line->StartCapStyle = Node.Ordinal(u"StartCapStyle", Line->StartCapStyle, csT);
    Line->EndCapStyle = Node.Ordinal(u"EndCapStyle", Line->EndCapStyle, csT);
    return Line;
}

} // namespace

void TPlotAnnotationPersister::SaveToXML(const TPlotAnnotation& Annotation, QXmlStreamWriter& Writer)
{
    const auto* Label = dynamic_cast<const TLabelAnnotation*>(&Annotation);
    const bool IsMeasurement = dynamic_cast<const TMeasurementAnnotation*>(&Annotation) != nullptr;
    Writer.writeStartElement("Annotation");
    Writer.writeAttribute("type", Label ? "label" : IsMeasurement ? "measurement" : "line");
    WriteXmlInteger(Writer, "Scope", Annotation.Scope);
    WriteXmlInteger(Writer, "ScopeId", Annotation.ScopeID);
    WriteXmlBoolean(Writer, "ViewSpecific", Annotation.ViewSpecific);
    if (Label)
        SaveLabel(*Label, Writer);
    else
        SaveLine(dynamic_cast<const TLineAnnotation&>(Annotation), Writer);
    Writer.writeEndElement();
}

std::unique_ptr<TPlotAnnotation> TPlotAnnotationPersister::LoadFromXML(const TXmlNode& Node)
{
    const QString Type = Node.Attribute(u"type");
    std::unique_ptr<TPlotAnnotation> Annotation;
    if (Type == u"label")
        Annotation = LoadLabel(Node);
    else if (Type == u"line")
        Annotation = LoadLine(Node, std::make_unique<TLineAnnotation>());
    else if (Type == u"measurement")
        Annotation = LoadLine(Node, std::make_unique<TMeasurementAnnotation>());
    else
        return nullptr;
    Annotation->SetScopeAndID(Node.Ordinal(u"Scope", asProject, asStep), Node.Integer(u"ScopeId", 0));
    Annotation->ViewSpecific = Node.Boolean(u"ViewSpecific", false);
    return Annotation;
}

void TPlotAnnotationListPersister::SaveToXML(const TPlotAnnotationList& Annotations, QXmlStreamWriter& Writer,
                                             const QString& Tag)
{
    if (!Tag.isEmpty())
        Writer.writeStartElement(Tag);
    for (const auto& Annotation : Annotations)
        TPlotAnnotationPersister::SaveToXML(*Annotation, Writer);
    if (!Tag.isEmpty())
        Writer.writeEndElement();
}

void TPlotAnnotationListPersister::LoadFromXML(TPlotAnnotationList& Annotations, const TXmlNode& Parent,
                                               QStringView Tag)
{
    Annotations.Clear();
    const TXmlNode List = Tag.isEmpty() ? Parent : Parent.FindNode(Tag);
    for (const TXmlNode& Node : List.FindNodes(u"Annotation"))
        if (auto Annotation = TPlotAnnotationPersister::LoadFromXML(Node))
            Annotations.Add(std::move(Annotation));
}
