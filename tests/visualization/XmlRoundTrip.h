#pragma once

#include "core/text/Xml.h"

// What Write appends to an open element, as the text of a whole document.
template <typename F> QByteArray WrittenXml(F Write)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("View");
    Write(Writer);
    Writer.writeEndElement();
    return Xml;
}

template <typename T> QByteArray SavedXml(const T& Object)
{
    return WrittenXml([&](QXmlStreamWriter& Writer) { Object.SaveToXML(Writer); });
}

inline TXmlNode ViewXml(const QByteArray& Children)
{
    return TXmlNode::Parse("<View>" + Children + "</View>");
}
