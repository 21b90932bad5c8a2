/*
 * Renders small scenes to POV-Ray text and compares parts of it: the header with camera and light,
 * the shared textures, and the objects that each kind of record turns into. The scene is filled
 * first and exported afterwards, because the textures and unions are grouped over all its records.
 * The last test is a table whose rows each fill a new scene, and it counts objects by their
 * indentation.
 */
#include "exporters/scene/PovRenderer.h"
#include "support/HasMatch.h"
#include "tests/exporters/TestScene.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

constexpr TColor Red = TTestScene::Red;
constexpr TSvkPoint O{0, 0, 0}, X{1, 0, 0}, Y{0, 1, 0}, P{1, 2, 3};

void AddSymbol(TPlotData& Scene, TSymbol Symbol)
{
    Scene.AddSymbol(P, Symbol, layerMain, {.Color = Red, .HasText = true});
}

TEST(PovRenderer, AnEmptySceneIsAHeaderWithTheCameraOfTheView)
{
    TTestScene View;
    const std::string Text = View.Export<TPovRenderer>();
    EXPECT_THAT(Text, StartsWith("#include \"colors.inc\"\n"));
    EXPECT_THAT(Text, HasSubstr("  look_at <2.000,2.000,1.000>\n"));
    EXPECT_THAT(Text, HasSubstr("}\n\nlight_source { <2, 14, 1> color rgb<1,1,1> shadowless}\n"));
    EXPECT_THAT(Text, EndsWith("sky_sphere { pigment {rgb <1, 1, 1> }}\n\n"
                               "#declare SLW = 0.10000; //Single Line Width\n\n\n\n"));
    // The export needs a drawing width of its own, but must not store it in the camera of the
    // view.
    EXPECT_EQ(View.Camera->DrawingWidth(), 0) << "the view's own camera changed";
}

TEST(PovRenderer, ACameraStandsInFrontOfA2DView)
{
    TTestScene View;
    const TBox Box = View.Camera->BoundingBox();
    View.Camera = std::make_unique<TPlotWorld2D>();
    // The new camera takes over the box of the old one, so it looks at the same centre, (2, 2),
    // now from a height above the plane Z = 0.
    View.Camera->SetBoundingBox(Box);
    EXPECT_THAT(View.Export<TPovRenderer>(), HasMatch("location <2.000,2.000,1[0-9].[0-9]+>\n"
                                                      "  look_at <2.000,2.000,0.000>\n"
                                                      "  sky <0.000,1.000,0.000>\n"));
}

TEST(PovRenderer, ObjectsShareATextureByKindColorAndTransparency)
{
    TTestScene View;
    // The first and third records have the same kind, colour and transparency, so they end up in
    // one union although a pipe is added between them. The pipe is just as red but gets its own
    // texture.
    View.Scene.AddTriangle(O, X, Y, layerMain, {.Color = Red});
    View.Scene.AddPipe(O, X, layerMain, {.Color = Red, .Width = 1});
    View.Scene.AddTriangle(O, X, P, layerMain, {.Color = Red});
    View.Scene.AddTriangle(O, X, Y, layerMain, {.Color = Red, .IsTransparent = true});
    // The high byte of the colour is blue: 0x33 is 51, and 51 / 255 = 0.2. Lines take their radius
    // from SLW, whereas the pipe of width 1 has a radius of 0.25.
    View.Scene.AddPlotRecLinePieces(layerMain).AddLine(O, X, 0x330000);
    EXPECT_THAT(View.Export<TPovRenderer>(),
                EndsWith(R"(Width


#declare T_2 = texture{pigment{rgb <1,0,0>} finish {ambient rgb <1,0,0> diffuse 0.5 specular 0.5}}
#declare T_3 = texture{pigment{rgb <1,0,0>} finish {ambient rgb <1,0,0> diffuse 0.5 specular 0.5}}
#declare T_4 = texture{pigment{rgbf <1,0,0,0.85>} finish {ambient rgbf <1,0,0,0.85> diffuse 0.5 specular 0.5}}
#declare T_5 = texture{pigment{rgb <0,0,0.2>} finish {ambient rgb <0,0,0.2> diffuse 0 specular 0}}

)"
                         "union{ \n"
                         "  triangle{<0.000,1.000,0.000>,<1.000,0.000,0.000>,<0.000,0.000,0.000>}\n"
                         "  triangle{<1.000,2.000,3.000>,<1.000,0.000,0.000>,<0.000,0.000,0.000>}\n"
                         " texture {T_2}}\nunion{ \n"
                         "  cylinder{<0.000,0.000,0.000>,<1.000,0.000,0.000>,0.2500 }\n"
                         " texture {T_3}}\nunion{ \n"
                         "  triangle{<0.000,1.000,0.000>,<1.000,0.000,0.000>,<0.000,0.000,0.000>}\n"
                         " texture {T_4}}\nunion{ \n"
                         "  cylinder{<0.000,0.000,0.000>,<1.000,0.000,0.000>,SLW }\n"
                         " texture {T_5}}\n"));
}

TEST(PovRenderer, EachRecordBecomesItsObjects)
{
    struct TCase
    {
        const char* Name;
        // A plain function pointer, so the lambdas in the table cannot capture anything and use
        // the constants above.
        void (*Add)(TPlotData& Scene);
        int Objects;
        // The empty default is found in any text, so such a row checks only the count.
        const char* Contains = "";
    };
    // The arrow of length 10 has a shaft up to 8 and a head from 7.5, so the two overlap. Rows
    // with 0 objects are records too small or incomplete to draw: pipe ends at -0.0004 and 0.0004
    // would both be written as 0.000 and give a cylinder without length. Solid symbols are built
    // from polygons that repeat their first point, hence 5 points for a square and 4 for a
    // triangle.
    const TCase Cases[] = {
        {"arrow of a set", [](TPlotData& S) { S.AddArrows(layerMain).Add(O, 10 * X, Red); }, 2,
         "<8.000,0.000,0.000>,0.1750 }\n  cone{<7.500,0.000,0.000>,0.7000,<10.000,0.000,0.000>,0.0000 }"},
        {"short arrow", [](TPlotData& S) { S.AddArrow(O, 0.009 * X, layerMain, {.Color = Red, .Width = 1}); },
         0},
        {"pipe whose ends are written alike",
         [](TPlotData& S) { S.AddPipe(-0.0004 * X, 0.0004 * X, layerMain, {.Color = Red, .Width = 1}); }, 0},
        {"pipe to NaN",
         [](TPlotData& S) {
             // One coordinate that is not a number is enough to leave out the whole pipe.
             S.AddPipe(O, {NAN, 1, 0}, layerMain, {.Color = Red, .Width = 1});
         },
         0},
        {"sliver", [](TPlotData& S) { S.AddPlotRecTris(layerMain).AddTri(O, X, 1e-5 * Y, Red); }, 0},
        {"failure point",
         [](TPlotData& S) { S.AddPlasticPoint(P, symPlasticPointRect, 1, 1, Red, layerMain); }, 6,
         "polygon { "
         "5,<0.500,1.500,2.500>,<1.500,1.500,2.500>,<1.500,2.500,2.500>,<0.500,2.500,2.500>,<0.500"},
        {"hardening point", [](TPlotData& S) { AddSymbol(S, symHardening); }, 5,
         "4,<0.500,1.500,2.500>,<1.000,2.500,3.000>,<0.500,1.500,3.500>"},
        {"cap point", [](TPlotData& S) { AddSymbol(S, symCap); }, 5,
         "4,<1.500,2.500,3.500>,<1.000,1.500,3.000>,<1.500,2.500,2.500>"},
        {"anchor", [](TPlotData& S) { AddSymbol(S, symAnchor); }, 8,
         "4,<0.250,2.000,3.000>,<1.000,1.250,3.000>"},
        {"node", [](TPlotData& S) { AddSymbol(S, symNode); }, 1, "sphere{<1.000,2.000,3.000>,0.5 }"},
        {"fixity in Y", [](TPlotData& S) { AddSymbol(S, symYFixation); }, 2,
         "cone{<1.000,1.000,3.000>,0.3000,<1.000,1.800,3.000>,0.0000 }"},
        {"one-sided fixity", [](TPlotData& S) { AddSymbol(S, symYPFixation); }, 0},
        {"symbol without a shape", [](TPlotData& S) { AddSymbol(S, symRoxFix); }, 2,
         R"pov(text{ ttf Font("Arial"),"0",0.1,0   translate <1.000,2.5,3.000>})pov"},
        {"flat glyph",
         [](TPlotData& S) {
             // The third axis has length 0, yet the matrix ends in 0.00200, which keeps the box
             // from being entirely flat.
             S.AddDirGlyph(P, {X, 2, Red}, {Y, -1, Red}, {{0, 0, 1}, 0, Red}, dgtBox, layerMain);
         },
         1, "0.00000,0.00200>) translate <1.000,2.00,3.000> }"},
        {"text with quotes",
         [](TPlotData& S) {
             // Quotes, backslashes and line breaks have to be escaped in the text and in the font
             // name alike, since a bare quote would end the string in the scene.
             S.AddText(P, "a\"} \\\nb", layerMain,
                       {.Color = Red, .IsTransparent = true, .Font = {.Name = "\"F"}});
         },
         1, R"pov(text{ ttf Font("\"F"),"a\"} \\\nb",0.1,0 )pov"},
        {"cut",
         [](TPlotData& S) {
             S.AddCrossSectionPlane({O, X, Y}, 0, Red, Qt::SolidLine, layerMain);
         },
         2, "#declare T_1 = texture{pigment{rgb <0,0,0>}"},
        {"scan line",
         [](TPlotData& S) {
             // The label of the maximum is placed at Y = 3, one above the point itself.
             S.AddScanline(layerMain).CreateMinMaxScanLine(O, 0, P, 1, {0, 0, 1});
         },
         5, R"pov(text{ ttf Font("Arial"),"Max",1,0   translate <1.000,3.00,3.000>})pov"},
        {"label on a face towards +Z, of inner radius 1",
         [](TPlotData& S) {
             S.AddTriangle(O, X, Y, layerMain, {.Color = Red});
             // The sides are 3, 4 and 5, so the inner radius is 3 * 4 / (3 + 4 + 5) = 1. The label
             // is moved to the centroid, (1001.33, 1, 0). Its lines end in a bare CR, which keeps
             // them out of the count of objects below.
             S.AddTriAreaText({1000, 3, 0}, {1004, 0, 0}, {1000, 0, 0}, layerMain,
                              {.Side = esSoil_TSide_4, .ElemNo = 42}, mitElement);
         },
         2,
         "\"42\",0.02,0 \r    translate <-0.70000,-0.35,0>\r    scale <0.50000,0.50000,0.50000>\r"
         "    Shear_Trans(<1.000,0.000,0.000> <0.000,1.000,0.000> <0.000,0.000,1.000>)\r"
         "    translate <1001.33333333333, 1, 0>}\n texture {T_1}}"},
        {"label of a kind that has none",
         [](TPlotData& S) { S.AddTriAreaText(O, X, Y, layerMain, {.Side = esBeam}, mitElement); }, 0},
    };
    for (const TCase& Case : Cases) {
        SCOPED_TRACE(Case.Name);
        // A new view for each row, so that objects and textures of earlier rows do not add up.
        TTestScene View;
        View.Output = {.SmallestElement = 21, .IsCrossSecDisplayed = true};
        Case.Add(View.Scene);
        const QString Text = QString::fromStdString(View.Export<TPovRenderer>());
        // The header is cut off because its indented lines would be counted as objects. Negative
        // zeros are made positive, so the sign of a zero does not matter.
        const std::string Body = Text.section("#declare SLW", 1).replace("-0.000", "0.000").toStdString();
        EXPECT_EQ(CountOf("\n  ", Body), Case.Objects);
        EXPECT_THAT(Body, HasSubstr(Case.Contains));
        // The comparison yields 0 or 1: the font macro must be there exactly once if the scene has
        // text, and not at all otherwise.
        EXPECT_EQ(CountOf("#macro Font(", Body), CountOf("text{", Body) > 0);
    }
}

} // namespace
