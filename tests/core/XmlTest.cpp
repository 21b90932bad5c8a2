/*
 * Checks lookup, checked values, damaged input and writing of XML nodes. A lookup that finds
 * nothing gives an empty node that can be searched further, so callers get defaults at the end of
 * a chain instead of having to test each step.
 */
#include "core/text/Xml.h"

#include <gtest/gtest.h>

TEST(Xml, FindsTheFirstElementAtAnyDepthIgnoringCaseButOnlyBelow)
{
    const TXmlNode Root =
        TXmlNode::Parse("<r><a><b><ISOcolor>1</ISOcolor></b></a><IsoColor>2</IsoColor><c/></r>");
    // The search follows document order into the depth, so the nested 1 is met before the 2 that
    // lies directly below the root.
    EXPECT_EQ(Root.Integer(u"isocolor", 0), 1);
    EXPECT_EQ(Root.FindNodes(u"IsoColor").size(), 2u);
    EXPECT_EQ(Root.Children().size(), 3u);
    EXPECT_FALSE(Root.FindNode(u"r"));
    EXPECT_FALSE(Root.FindNode(u"a").FindNode(u"c"));
    EXPECT_EQ(Root.FindNode(u"missing").FindNode(u"b").Integer(u"IsoColor", 7), 7);
}

TEST(Xml, ValuesThatAreMalformedOrOutOfRangeGiveTheDefault)
{
    // The limits are 1 and 255, so 0 and 256 are just outside; both limits themselves are allowed.
    for (const char* Text : {"", "abc", "nan", "inf", "1e999", "0", "256", "99999999999", "1,5"}) {
        const TXmlNode Root = TXmlNode::Parse(QByteArray("<r><v>") + Text + "</v></r>");
        EXPECT_EQ(Root.Integer(u"v", 20, 1, 255), 20) << Text;
        EXPECT_EQ(Root.Number(u"v", 20, 1, 255), 20) << Text;
    }
    EXPECT_EQ(CheckedInteger(u" 255 ", 20, 1, 255), 255);
}

TEST(Xml, ADamagedDocumentThrowsOrYieldsItsCompleteElements)
{
    const QByteArray CutOff = "<r><a>1</a><b><c>2</c><d>12";
    EXPECT_THROW(TXmlNode::Parse(CutOff), EXmlError);
    EXPECT_THROW(TXmlNode::Parse(""), EXmlError);
    QString Error;
    // The d is dropped although its 12 can be read, because the number may have gone on. The b is
    // kept for its complete child.
    const TXmlNode Root = TXmlNode::ParseLeniently(CutOff, Error);
    EXPECT_FALSE(Error.isEmpty());
    EXPECT_EQ(Root.FindNode(u"b").Integer(u"c", 0), 2);
    EXPECT_FALSE(Root.FindNode(u"d"));
}

TEST(Xml, AnElementIsWrittenBackUnchanged)
{
    // The blank inside t is content and must survive, as must the escaped ampersand.
    const QByteArray Xml = "<k uid=\"a&amp;b\"><t> </t><n><n>x</n></n><e/></k>";
    QByteArray Written;
    QXmlStreamWriter Writer(&Written);
    TXmlNode::Parse("<r><before/>" + Xml + "<after/></r>").FindNode(u"K").WriteTo(Writer);
    EXPECT_EQ(Written, Xml);
}

// Indentation would make gigabytes of them when they are saved again.
TEST(Xml, RefusesElementsThatAreNestedWithoutEnd)
{
    const QByteArray Deep = QByteArray("<n>").repeated(200000) + QByteArray("</n>").repeated(200000);
    EXPECT_THROW(TXmlNode::Parse(Deep), EXmlError);
}

TEST(Xml, PointsAndTextsSurviveARoundTripAndMissingCoordinatesAreZero)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("r");
    SavePointRecToXML({0.1, -2e-30, 3}, Writer, "P");
    // XML cannot hold the control character 1, so it is left out, while the line break stays.
    WriteXmlString(Writer, "T", "a<\x01\nb");
    Writer.writeEndElement();
    const TXmlNode Root = TXmlNode::Parse(Xml);
    EXPECT_EQ(LoadPointRecFromXML(Root, u"p").Y, -2e-30);
    EXPECT_EQ(Root.String(u"T"), "a<\nb");
    EXPECT_EQ(LoadPointRecFromXML(Root, u"Q"), TSvkPoint());
    EXPECT_EQ(LoadPointRecFromXML(TXmlNode::Parse("<p><x>1</x><Z>3</Z></p>")), (TSvkPoint{1, 0, 3}));
}
