/*
 * Converts the definition of a cross section from a line of text, and to and from XML. Both ways
 * of reading pass the type through CheckType, so a definition of unknown type, or one that does
 * not fit the project's dimension, ends in ECrossSection. Text must be complete, whereas XML fills
 * gaps with defaults.
 */
#include "crosssections/CrossSectionPoints.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "model/phases/GenInfo.h"

namespace {

void CheckType(const TCrossSectionPoints& Points, const QString& TypeName, const TGenInfo& Project)
{
    if (Points.CSType == cstNone)
        throw ECrossSection(TranslateFormat("Unknown cross section type \"%s\".", TypeName));
    if (!Points.Fits(Project.Is3D))
        throw ECrossSection(TranslateFormat("A cross section of type %s does not fit a %dD project.",
                                            IdentifierOf(Points.CSType), Project.Is3D ? 3 : 2));
}

} // namespace

TCrossSectionPoints StrToCrossSectionPoints(const QString& Text, const TGenInfo& Project)
{
    // simplified leaves single spaces between words, so split gives no empty words in between.
    // Even an empty text yields one word, so first() is valid.
    const QStringList Words = Text.simplified().split(' ');
    const TCrossSectionType Type = StrToCrossSectionType(Words.first());
    // Comes before the count, which would otherwise treat an unknown type as one with six numbers.
    CheckType({.CSType = Type}, Words.first(), Project);
    const int Count = Type == cstHorizontal ? 1 : Type == cstFree ? 9 : 6;
    if (Words.size() != Count + 1)
        throw ECrossSection(TranslateFormat("A cross section of type %s takes %d number(s), not %d.",
                                            IdentifierOf(Type), Count, int(Words.size()) - 1));
    // Numbers that the type does not take stay 0. With six numbers, 1 to 6, P1 is (1, 2, 3), P2 is
    // (4, 5, 6) and P3 is zero.
    std::array<double, 9> N{};
    // NAN as the default marks a word that CheckedNumber rejects, since every ordinary number
    // could be a real input.
    for (int Index = 0; Index < Count; ++Index)
        if (N[Index] = CheckedNumber(Words[Index + 1], NAN); std::isnan(N[Index]))
            throw ECrossSection(
                TranslateFormat("\"%s\" is not a number with a decimal point.", Words[Index + 1]));
    if (Type == cstHorizontal)
        return CrossSectionPointsHorizontal(Project.IsYUP, N[0]);
    return {Type, {N[0], N[1], N[2]}, {N[3], N[4], N[5]}, {N[6], N[7], N[8]}, Project.IsYUP};
}

void SaveCrossSectionPointsToXML(const TCrossSectionPoints& Points, QXmlStreamWriter& Writer)
{
    // The layer settings stand beside "CSPoints", not in it, so the loader looks them up from
    // Root.
    WriteXmlBoolean(Writer, "Layers", Points.Layers.IsOn);
    WriteXmlNumber(Writer, "LayerDistance", Points.Layers.Distance);
    Writer.writeStartElement("CSPoints");
    WriteXmlInteger(Writer, "CSType", Points.CSType);
    SavePointRecToXML(Points.P1, Writer, "Point1");
    SavePointRecToXML(Points.P2, Writer, "Point2");
    SavePointRecToXML(Points.P3, Writer, "Point3");
    WriteXmlBoolean(Writer, "IsYUp", Points.IsYUP);
    WriteXmlBoolean(Writer, "IsInfinite", Points.IsInfinite);
    Writer.writeEndElement();
}

std::optional<TCrossSectionPoints> LoadCrossSectionPointsFromXML(const TXmlNode& Root,
                                                                 const TGenInfo& Project,
                                                                 const TCrossSectionPoints& Defaults)
{
    const TXmlNode Node = Root.FindNode(u"CSPoints");
    if (!Node)
        return std::nullopt;
    // A "CSType" that is missing or no enumerator takes the type of Defaults, which CheckType then
    // judges like a stored one.
    const TCrossSectionPoints Points{
        .CSType = Node.Ordinal(u"CSType", Defaults.CSType),
        .P1 = LoadPointRecFromXML(Node, u"Point1"),
        .P2 = LoadPointRecFromXML(Node, u"Point2"),
        .P3 = LoadPointRecFromXML(Node, u"Point3"),
        .IsYUP = Node.Boolean(u"IsYUp", Defaults.IsYUP),
        .IsInfinite = Node.Boolean(u"IsInfinite", Defaults.IsInfinite),
        .Layers = {.IsOn = Root.Boolean(u"Layers", false), .Distance = Root.Number(u"LayerDistance", 0)}};
    // Passes the stored text, so that the message can quote what was read.
    CheckType(Points, Node.String(u"CSType"), Project);
    return Points;
}
