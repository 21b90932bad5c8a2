/*
 * Checks that cross sections can be read from a line of text and stored as XML, and that unusable
 * input is refused with an exact message. The project decides which types are allowed, since a 2D
 * type does not fit a 3D project and the other way round.
 */
#include "crosssections/CrossSectionPoints.h"
#include "core/text/Xml.h"
#include "model/phases/GenInfo.h"
#include "support/Printers.h"

#include <gtest/gtest.h>

namespace {

TGenInfo Project(bool Is3D)
{
    TGenInfo Info;
    Info.Is3D = Is3D;
    Info.IsYUP = !Is3D;
    return Info;
}

TEST(CrossSectionPoints, AreReadFromText)
{
    // The type is matched without regard to case, and extra blanks between the parts do not count.
    EXPECT_EQ(StrToCrossSectionPoints(" csthorizontal  -2.5", Project(true)),
              CrossSectionPointsHorizontal(false, -2.5));
    EXPECT_EQ(StrToCrossSectionPoints("cstVertical 1 2 3 4 5 6", Project(true)),
              CrossSectionPointsVertical({1, 2, 3}, {4, 5, 6}, false, false));
    EXPECT_EQ(StrToCrossSectionPoints("cstFree 1 2 3 4 5 6 7 8 9e1", Project(true)).P3,
              (TSvkPoint{7, 8, 90}));
}

TEST(CrossSectionPoints, SayWhatIsWrongWithAText)
{
    const struct
    {
        const char* Text;
        bool Is3D;
        const char* Message;
    } Rows[] = {
        {"", true, "Unknown cross section type \"\"."},
        {"bent 1", true, "Unknown cross section type \"bent\"."},
        {"cstFree 1 2 3 4 5 6", true, "A cross section of type cstFree takes 9 number(s), not 6."},
        {"cstHorizontal 1,5", true, "\"1,5\" is not a number with a decimal point."},
        {"cstHorizontal nan", true, "\"nan\" is not a number with a decimal point."},
        {"cstHorizontal 1", false, "A cross section of type cstHorizontal does not fit a 2D project."},
        {"cst2D 0 0 0 1 1 0", true, "A cross section of type cst2D does not fit a 3D project."}};
    for (const auto& Row : Rows)
        try {
            StrToCrossSectionPoints(Row.Text, Project(Row.Is3D));
            // Reached only when no exception came, which would otherwise pass unnoticed.
            ADD_FAILURE() << Row.Text;
        } catch (const ECrossSection& Error) {
            EXPECT_EQ(Error.Message(), Row.Message);
        }
}

TEST(CrossSectionPoints, AreStoredAsXml)
{
    const auto Load = [](const QByteArray& Xml, bool Is3D = true, const TCrossSectionPoints& Defaults = {}) {
        return LoadCrossSectionPointsFromXML(TXmlNode::Parse("<View>" + Xml + "</View>"), Project(Is3D),
                                             Defaults);
    };
    // Values that differ from the defaults show that each field is really stored and read.
    const TCrossSectionPoints Points{cstFree, {0.1, 2, 3}, {4, 5, 6}, {7, 8, 9}, false, true, {true, 2.5}};
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    SaveCrossSectionPointsToXML(Points, Writer);
    EXPECT_EQ(Load(Xml), Points);
    EXPECT_THROW(Load(Xml, false), ECrossSection);
    // Without a CSPoints element there is no cross section, which is no error.
    EXPECT_EQ(Load(""), std::nullopt);

    // What the XML leaves out is taken from the defaults: IsInfinite stays true and the first
    // point stays at zero, while the stored type 2 replaces cstNone.
    const TCrossSectionPoints Defaults{.CSType = cstNone, .IsYUP = false, .IsInfinite = true};
    EXPECT_EQ(Load("<CSPoints><CSType>2</CSType><Point2><X>3</X></Point2></CSPoints>", true, Defaults),
              CrossSectionPointsVertical({}, {3, 0, 0}, false, true));
    // An unknown type number is an error and does not fall back on the default.
    EXPECT_THROW(Load("<CSPoints><CSType>6</CSType></CSPoints>", true, Defaults), ECrossSection);
}

} // namespace
