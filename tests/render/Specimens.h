/*
 * Provides a table of small scenes that tests can draw one by one, with the passes that show a
 * scene and, where known, the box and volume it should fill. The lambdas at the top build the
 * functions that add the records, so that a table entry can stay on a line or two. Expected sizes
 * are written as formulas of the shapes' radii and lengths rather than as measured numbers. A
 * change to a shape therefore has to be followed in the matching entry.
 */
#pragma once

#include "render/scene/PlotData.h"

#include <functional>
#include <numbers>
#include <string_view>

// One small scene for every kind of record and symbol, around the origin and within 2 of it.
struct TSpecimen
{
    const char* Name;
    // Holds what it needs by value, so it can be called after Specimens() has returned, and for
    // several data objects.
    std::function<void(TPlotData& Data)> Add;
    // The passes of a 3D view that show it: p picking, q quick, n normal, e export.
    std::string_view Passes;
    // In 3D at a symbol draw factor of 1. The volume is left out where the surface is not closed.
    std::optional<TBox> Box = {};
    std::optional<double> Volume = {};
};

inline std::vector<TSpecimen> Specimens()
{
    constexpr double Pi = std::numbers::pi;
    // Red is in the lowest byte: 0x2020D0 has 0xD0 of red.
    constexpr TColor Red = 0x2020D0, Green = 0x30A030, Blue = 0xD06020, White = 0xFFFFFF, Sand = 0x90C8E0;
    // Static, so that lambdas without a capture can name them. The functions returned also outlive
    // this call, and some pass the address of Z as a normal, which would dangle if it belonged to
    // a local variable.
    static constexpr TSvkPoint O{0, 0, 0}, X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
    static constexpr T3DElemSide Beam{.Side = esBeam, .ElemNo = 5},
        Spring{.Side = esPointSupport, .ElemNo = 6};
    static constexpr T3DElemSide Soil{.Side = esSoil_TSide_1, .ElemNo = 472, .ClusterID = 12, .ClusterNo = 3};
    const auto Around = [](double X, double Y, double Z) { return TBox{{-X, -Y, -Z}, {X, Y, Z}}; };
    const auto Cube = [&](double Half) { return Around(Half, Half, Half); };
    // A symbol has a text only if an item is given. Normal is copied into the returned lambda, and
    // the pointer passed on refers to that copy, so it holds while the symbol is added.
    const auto Symbol = [](TSymbol Kind, double Size, TColor Color, T3DElemSide Side = {},
                           TSvkPoint Normal = {0, 1, 0}) {
        return [=](TPlotData& Data) {
            Data.AddSymbol(
                O, Kind, layerMain,
                {.Color = Color, .Size = Size, .HasText = !Side.IsNone(), .Normal = &Normal, .Item = Side});
        };
    };
    const auto Plastic = [](TSymbol Kind, TColor Color) {
        return [=](TPlotData& Data) { Data.AddPlasticPoint(O, Kind, 7, 2, Color, layerMain); };
    };
    const auto Nodes = [=](bool AsPointSprite) {
        return [=](TPlotData& Data) {
            // The collection comes before its node. The node has a diameter of 1, hence the
            // expected volume of 4/3 pi * 0.5^3 = pi / 6.
            Data.AddNodeCollection(layerMain, AsPointSprite);
            Data.AddNode(-Y, 31, 1, Red, true, 0.8 * Y);
        };
    };
    const auto Arrow = [=](auto Change) {
        return [=](TPlotData& Data) {
            // Change gets the record after it was added, for settings that are not among the
            // options of AddArrow.
            Change(Data.AddArrow(-2 * X, 2 * X, layerMain, {.Color = Red, .Width = 2}));
        };
    };
    const auto Glyph = [=](TPosGlyphType Type) {
        return [=](TPlotData& Data) { Data.AddPosGlyph(O, 2, Green, Type, layerMain); };
    };
    const auto Tensor = [=](double A, double B, double C) {
        return [=](TPlotData& Data) {
            // The axes are 3 long, and the boxes expected for the three tensors reach 1.5, half of
            // that, whatever the values. Three equal values make a ball, so its volume is 4/3 pi *
            // 1.5^3.
            Data.AddDirGlyph(O, {3 * X, A, Red}, {3 * Y, B, Green}, {3 * Z, C, Blue}, dgtSuperQuadric,
                             layerMain);
        };
    };
    const auto ScanLine = [=](TScanLineType Type, bool IsTwoSided = false) {
        return [=](TPlotData& Data) {
            TPlotRecScanline& Line = Data.AddScanline(layerScanLine);
            Line.ScanLineType = Type;
            Line.ScanlineLabel = Type == sltPosition;
            Line.IsTwoSided = IsTwoSided;
            if (Type == sltPosition)
                Line.CreateDistanceScanLine(1);
            else
                Line.CreateMinMaxScanLine(-1.8 * Y - X, 0, 1.8 * Y - X, 9, Z);
            // The segment from -2 * X to O meets the line of the sltMinMax case at (-1, 0, 0), the
            // center of a ball of radius 0.7. Balls of radius 1 sit at the two ends, Y = -1.8 and
            // 1.8, so the box reaches 2.8 and the volume is 4/3 pi * (1 + 1 + 0.343).
            Line.CheckScanLine(-2 * X, O, 0.4 * Z, 2, 4.5678);
        };
    };
    const auto StressPoint = T3DElemSide::StressPoint(7);
    // A cone with a base radius of 0.6 and a height of 2. Starting with a double matters: 2 / 3 on
    // its own would be an integer division and give 0.
    const double Cone = Pi * 0.6 * 0.6 * 2 / 3;                              // of a fixity of size 2
    // A shaft of radius 0.07 and length 3, then a head of radius 0.28 and length 1, together about
    // 0.128.
    const double ArrowVolume = Pi * (0.07 * 0.07 * 3 + 0.28 * 0.28 * 1 / 3); // of length 4
    const double RoundedCube = 0.8102; // |x|^4 + |y|^4 + |z|^4 = 1, as a fraction of its cube

    return {
        {"node", Symbol(symNode, 2, Red, T3DElemSide::Node(31), 0.3 * Y), "pne", {}, 4 * Pi / 3},
        {"node without node", Symbol(symNode, 2, Red), "ne", Cube(1), 4 * Pi / 3},
        {"node collection", Nodes(false), "pne", TBox{{-0.5, -1.5, -0.5}, {0.5, 1.4, 0.5}}, Pi / 6},
        {"node sprites", Nodes(true), "pne"},
        {"stress point", Symbol(symStressPoint, 3, Blue, StressPoint), "pne", Cube(0.5), 1.0 / 6},
        {"stress points",
         [=](TPlotData& Data) {
             // The volume of 1 / 6 is that of an octahedron with corners 0.5 from the center: 4/3
             // * 0.5^3. The single stress point above has the same box and volume.
             Data.AddStressPointCollection(layerMain);
             Data.AddStressPoint(O, 7, 0.8, Blue, true);
         },
         "pne", Cube(0.5), 1.0 / 6},
        {"failure", Plastic(symPlasticPointRect, Red), "pne", Cube(1), 8},
        {"tension cut-off", Plastic(symPlasticPointRect, White), "pne", Cube(1), 8},
        {"cap", Plastic(symCap, Blue), "pne", Cube(1), 8.0 / 3},
        {"hardening", Plastic(symHardening, Green), "pne", Cube(1), 8.0 / 3},
        {"cap + hardening", Symbol(symCapHardening, 2, Sand, StressPoint), "pne", Cube(1), 8.0 / 3},
        {"point support", Symbol(symPointSupport, 0.6, Green, Spring), "pqne",
         TBox{{-0.45, -0.45, -0.45}, {0.45, 1.8, 0.45}}, 4.0 / 3 * 0.45 * 0.45 * 0.45},
        {"pipe symbol", Symbol(symPipe, 2, Blue, T3DElemSide::Node(1)), "pne", Around(0.5, 2, 0.5), Pi},
        {"anchor", Symbol(symAnchor, 0.4, Blue, Spring, X), "pqne", TBox{{0, -0.8, -0.1}, {1.7, 0.8, 0.1}},
         Pi * 0.01 * 3.2},
        {"fixity X", Symbol(symXFixation, 2, Green), "ne", Around(2, 0.6, 0.6), 2 * Cone},
        {"fixity +X", Symbol(symXPFixation, 2, Green), "ne", TBox{{0, -0.6, -0.6}, {2, 0.6, 0.6}}, Cone},
        {"fixity -X", Symbol(symXNFixation, 2, Green), "ne", TBox{{-2, -0.6, -0.6}, {0, 0.6, 0.6}}, Cone},
        {"fixity Y", Symbol(symYFixation, 2, Green), "ne", Around(0.6, 2, 0.6), 2 * Cone},
        {"fixity +Y", Symbol(symYPFixation, 2, Green), "ne", TBox{{-0.6, 0, -0.6}, {0.6, 2, 0.6}}, Cone},
        {"fixity -Y", Symbol(symYNFixation, 2, Green), "ne", TBox{{-0.6, -2, -0.6}, {0.6, 0, 0.6}}, Cone},
        {"fixity Z", Symbol(symZFixation, 2, Green), "ne", Around(0.6, 0.6, 2), 2 * Cone},
        {"fixity +Z", Symbol(symZPFixation, 2, Green), "ne", TBox{{-0.6, -0.6, 0}, {0.6, 0.6, 2}}, Cone},
        {"fixity -Z", Symbol(symZNFixation, 2, Green), "ne", TBox{{-0.6, -0.6, -2}, {0.6, 0.6, 0}}, Cone},
        {"rotation fixity", Symbol(symRoxFix, 1, Green), "ne", Cube(1)},
        {"pipe",
         [=](TPlotData& Data) {
             // The volume is a cylinder of radius 0.5 and length 3 plus a flat cone of height 0.1
             // at both ends, pi * 0.25 * 0.1 / 3 each. The cones also take the box from 1.5 to
             // 1.6.
             Data.AddPipe(-1.5 * X, 1.5 * X, layerMain, {.Color = Blue, .Width = 5, .Item = Beam});
         },
         "pqne", Around(1.6, 0.5, 0.5), Pi * 0.25 * (3 + 0.2 / 3)},
        {"selected pipe",
         [=](TPlotData& Data) {
             // Has no item, unlike the pipe before, and so no p among its passes. The selection
             // covers only the half from O to 1.5 * X.
             Data.AddPipe(-1.5 * X, 1.5 * X, layerMain, {.Color = Blue, .Width = 5});
             Data.AddSelectedPipe(O, 1.5 * X, 5, layerSelection, Red);
         },
         "qne"},
        {"selected node", [=](TPlotData& Data) { Data.AddSelectedNode(O, 3, 0.6, "A", layerSelection, Red); },
         "n"},
        {"highlighted point",
         [=](TPlotData& Data) { Data.AddSelectedStressPoint(O, 3, 1, "K", layerInteraction, Red); }, "n"},
        {"silhouette edge",
         [=](TPlotData& Data) { Data.AddSoftClusterPipe(-2 * Y, 2 * Y, Z, -Z, layerMain, {.Width = 1.25}); },
         "qne"},
        {"disc",
         [=](TPlotData& Data) {
             // The diameter is 2 and the box is 2/3 thick, which gives pi * 1 * 2/3.
             Data.AddCircle(O, 2, layerMain, {.Color = Red, .IsFilled = true, .Normal = &Z});
         },
         "pqne", Around(1, 1, 1.0 / 3), 2 * Pi / 3},
        {"selected disc",
         [=](TPlotData& Data) { Data.AddSelectedCircle(O, 2, true, layerSelection, Red, &Z); }, "n"},
        {"arrow", Arrow([](TPlotRecArrow&) {}), "ne", Around(2, 0.28, 0.28), ArrowVolume},
        {"arrow set", [=](TPlotData& Data) { Data.AddArrows(layerMain).Add(-2 * X, 2 * X, Red); }, "ne",
         Around(2, 0.28, 0.28), ArrowVolume},
        {"arrow, own radius", Arrow([](TPlotRecArrow& Record) { Record.IndependentRadius = true; }), "ne",
         Around(2, 0.4, 0.4), Pi * (0.04 * 3.2 + 0.16 * 0.8 / 3)},
        {"arrow in symbols", Arrow([](TPlotRecArrow& Record) {
             Record.UseSymbolSize = true;
             Record.LineWidth = 40;
             // Only 0.2 from the start, yet the expected box is still 4 long: with UseSymbolSize
             // the length does not come from the distance between the points.
             Record.EndPoint = -1.8 * X;
         }),
         "ne", Around(2, 0.42, 0.42)},
        {"arrow head", Arrow([](TPlotRecArrow& Record) { Record.LineActive = false; }), "ne",
         TBox{{1, -0.28, -0.28}, {2, 0.28, 0.28}}},
        {"rotation +", [=](TPlotData& Data) { Data.AddRotationArrow(0.5 * X, 1, Red, 2, layerMain); }, "ne",
         TBox{{-2.5, -2, 0}, {2.5, 2, 0}}},
        {"rotation -", [=](TPlotData& Data) { Data.AddRotationArrow(-0.5 * X, -1, Red, 2, layerMain); }, "ne",
         TBox{{-2.5, -2, 0}, {2.5, 2, 0}}},
        {"torus",
         [=](TPlotData& Data) { Data.AddTorusWithArrow(O, X, Y, Z, 1.5, 1.5, 0, 1.5 * Pi).Color = Blue; },
         "ne", TBox{{-1.65, -1.8, -0.3}, {1.8, 1.65, 0.3}}},
        {"torus about -Y",
         [=](TPlotData& Data) { Data.AddTorusWithArrow(O, X, Z, -Y, 1.5, 1.5, 0, Pi / 2).Color = Blue; },
         "ne", TBox{{-0.6, -0.3, -0.6}, {1.8, 0.3, 1.8}}},
        {"box glyph", Glyph(pgtBox), "ne", Cube(1), 8},
        {"sphere glyph", Glyph(pgtSphere), "ne", Cube(1), 4 * Pi / 3},
        {"rounded glyph", Glyph(pgtSuperQuadric), "ne", Cube(1), 8 * RoundedCube},
        {"direction glyph", // left-handed, with a negative value
         [=](TPlotData& Data) {
             // The box reaches 2, 0.5 and 1 along X, Y and Z, half of the values without their
             // sign. As 2 * 0.5 * 1 = 1, the volume equals that of the rounded glyph, which
             // reaches 1 on all three axes.
             Data.AddDirGlyph(O, {Y, 1, Red}, {X, -4, Red}, {Z, 2, Red}, dgtSuperQuadric, layerMain);
         },
         "ne", Around(2, 0.5, 1), 8 * RoundedCube},
        {"tensor 1 1 1", Tensor(-1, -1, -1), "ne", Cube(1.5), 4 * Pi / 3 * 1.5 * 1.5 * 1.5},
        {"tensor 3 2 1", Tensor(3, 2, 1), "ne", Cube(1.5)},
        {"tensor 0 0 5", Tensor(0, 0, 5), "ne", Cube(1.5)},
        {"triangle text",
         [=](TPlotData& Data) {
             // The triangle gives the text a face to lie on; both use the same corners.
             const TSvkPoint A{-2, -2, 0}, B{0, 2, 0}, C{2, -2, 0};
             Data.AddPlotRecTris(layerMain).AddTri(A, B, C, Sand);
             Data.AddTriAreaText(A, B, C, layerMain, Soil, mitElement);
         },
         "pqne"},
        {"quad text",
         [=](TPlotData& Data) {
             // A sloping face: Y grows from 0 to 2 while Z falls from 2 to -2.
             const TSvkPoint A{-2, 0, 2}, B{-2, 2, -2}, C{2, 2, -2}, D{2, 0, 2};
             Data.AddQuadAreaText(A, B, C, D, layerMain, Soil, mitClusterSubCluster);
             Data.AddQuad(A, B, C, D, layerMaterial, {.Color = White});
         },
         "pqne"},
        {"texts",
         [=](TPlotData& Data) {
             // The item is set on the returned record; the second text goes without one.
             Data.AddText(Y, "u_x", layerMain, {.Color = Red, .Background = White}).ElemSide = Beam;
             Data.AddText(-Y, "right", layerMain,
                          {.Color = Blue,
                           .IsTransparent = true,
                           .Font = {.Size = 11, .Italic = true},
                           .Alignment = Qt::AlignRight | Qt::AlignTop});
         },
         "pne"},
        {"cut line",
         [=](TPlotData& Data) { Data.AddCrossSectionLine(-2 * X, 2 * X, 0, Red, Qt::SolidLine, layerMain); },
         "n", Around(2.075, 0.375, 0.375)},
        {"cut plane",
         [=](TPlotData& Data) {
             Data.AddCrossSectionPlane({{-2, -2, 0}, {2, -2, 0}, {2, 0.5, 0}, {0, 1, 0}, {-2, 0.5, 0}}, 1,
                                       Red, Qt::SolidLine, layerMain);
         },
         "n", TBox{{-2, -2, 0}, {2, 1, 0}}},
        {"scan line", ScanLine(sltMinMax), "ne", TBox{{-2, -2.8, -1}, {0, 2.8, 1}}, 4 * Pi / 3 * (2 + 0.343)},
        {"contour labels", ScanLine(sltPosition), "ne", TBox{{-1.7, -0.7, -0.7}, {-0.3, 0.7, 2}}},
        {"contour labels of a wall", ScanLine(sltPosition, true), "ne",
         TBox{{-1.7, -0.7, -2}, {-0.3, 0.7, 2}}},
        {"model axes", [](TPlotData& Data) { Data.Add3DModelAxes(); }, "qne"},
        {"shading",
         [=](TPlotData& Data) {
             TPlotRecContourTris& Shading = Data.AddPlotRecContourTris(layerMain);
             // The values -1 and 4 lie outside the bands from 0 to 3. As SetBands is told to show
             // what is outside, those corners keep the colour Sand, with the three bands between
             // them.
             Shading.AddTri({-2, -2, 0}, {0, 2, 0}, {2, -2, 0}, {-1, 4, 1}, Sand);
             Shading.SetBands({{{0, 1, Blue}, {1, 2, Green}, {2, 3, Red}}}, true);
         },
         "pqne"},
    };
}
