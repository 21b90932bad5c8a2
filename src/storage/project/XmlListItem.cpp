/*
 * Reduces the XML of an item to what it states, so that two spellings of it can be compared. The
 * constructor sorts attributes and the texts of childless elements into statements, steps and
 * places, and SaysTheSameAs compares these maps.
 */
#include "storage/project/XmlListItem.h"

#include "core/text/NumberText.h"

#include <QXmlStreamReader>

#include <algorithm>

namespace {

// Numbers are compared by 12 significant digits: "0.50" and "5e-1" both become "0.5". Other text
// only loses its case.
QString Comparable(const QString& Value)
{
    double Number = 0;
    return TryStrToFloatDot(Value.trimmed(), Number) ? QString::number(Number, 'g', 12)
                                                     : Value.toCaseFolded();
}

} // namespace

TXmlListItem::TXmlListItem(const QByteArray& Xml)
{
    QXmlStreamReader Reader(Xml);
    Reader.setNamespaceProcessing(false);
    QString Element, Text;
    const auto Add = [&](TStatements& Statements, const QString& Name, const QString& Value) {
        // Values under one name form a list in document order, so the same values in another order
        // are a difference.
        Statements[Element + u' ' + Name] += Comparable(Value);
    };
    while (!Reader.atEnd()) {
        Reader.readNext();
        if (Reader.isStartElement()) {
            Element = Reader.qualifiedName().toString().toCaseFolded();
            Text.clear();
            for (const QXmlStreamAttribute& Attribute : Reader.attributes()) {
                const QString Name = Attribute.qualifiedName().toString();
                const bool IsPlace = Name == u"ofphase" || Name == u"position" || Name == u"last";
                Add(IsPlace           ? FPlaces
                    : Name == u"Step" ? FSteps
                                      : FStatements,
                    Name, Attribute.value().toString());
            }
        } else if (Reader.isCharacters()) {
            // Text may arrive in several pieces. A new start tag clears it, which drops the
            // indentation before a child.
            Text += Reader.text();
        } else if (Reader.isEndElement() && !Element.isEmpty()) { // it has no children
            Add(Element == u"scopeid" ? FSteps : FStatements, {}, Text);
            Element.clear();
        }
    }
}

// Places decide only if both items have them, otherwise the step numbers do. One item may lack
// names that the other has, but a shared name needs the same values. Two items can therefore each
// match a shorter third one without matching each other.
bool TXmlListItem::SaysTheSameAs(const TXmlListItem& Other) const
{
    const bool HavePlaces = !FPlaces.empty() && !Other.FPlaces.empty();
    return (HavePlaces ? FPlaces == Other.FPlaces : FSteps == Other.FSteps) &&
           (std::ranges::includes(FStatements, Other.FStatements) ||
            std::ranges::includes(Other.FStatements, FStatements));
}

std::ptrdiff_t TXmlListItem::CountIn(const std::vector<TXmlListItem>& Items) const
{
    return std::ranges::count_if(Items, [this](const TXmlListItem& Item) { return SaysTheSameAs(Item); });
}
