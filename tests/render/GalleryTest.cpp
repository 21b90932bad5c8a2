/*
 * Paints the same scenes at several hardware levels and compares each sheet with the one of level
 * 5. The Add and Fill functions only create records; the Draw functions put them into views, set
 * the hardware level, and paint the resulting images side by side on one sheet. The test at the
 * end calls the three Draw functions through pointers, so they have to share one signature.
 */
#include "render/Specimens.h"
#include "render/TestFamily.h"
#include "support/PictureDifference.h"

#include <QPainter>

// Sheets with every kind of record, in 3D and 2D. All hardware levels must give the same image. To look at
// them, name a folder in SORVIK_GALLERY: the sheets of each level are written there.

namespace {
constexpr auto Rgb = TTestView<TPlotWorld2D>::Rgb;
constexpr int PictureSize = 500;

// A block of soil with coloured bands, as contour plots have them, and its edges.
void AddBlock(TPlotData& Data, const TSvkPoint& Min, const TSvkPoint& Max, TColor Color, bool Transparent)
{
    // The bits of the corner number choose the side: bit 0 for X, bit 1 for Y, bit 2 for Z. Corner
    // 5 is Max.X, Min.Y, Max.Z.
    const auto At = [&](int Corner) {
        return TSvkPoint{Corner & 1 ? Max.X : Min.X, Corner & 2 ? Max.Y : Min.Y, Corner & 4 ? Max.Z : Min.Z};
    };
    // Neighbours in a row differ in one bit, so each quadrilateral runs along the edges of the
    // block and does not cross itself. Seen from outside, the corners go clockwise, which makes
    // the outside the front.
    constexpr int Faces[6][4] = {{0, 1, 3, 2}, {4, 6, 7, 5}, {0, 4, 5, 1},
                                 {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 5, 7, 3}};
    TPlotRecTris& Surface = Data.AddPlotRecTris(layerMain, Transparent);
    TPlotRecLinePieces& Edges = Data.AddPlotRecLinePieces(layerAboveStructures);
    for (int Face = 0; Face < 6; ++Face) {
        const auto& F = Faces[Face];
        // Six faces share four side types, so faces 4 and 5 repeat the first two. The element
        // number still tells all six apart.
        const T3DElemSide Side{
            .Side = TElementType(esSoil_TSide_1 + Face % 4), .Elem = 1, .ElemNo = 1 + Face};
        Surface.AddQuad(At(F[0]), At(F[1]), At(F[2]), At(F[3]), Color, Side);
        // The remainder closes the outline from the last corner to the first. Two faces meet in
        // each edge, so every edge is added twice, at the same place.
        for (int Edge = 0; Edge < 4; ++Edge)
            Edges.AddLine(At(F[Edge]), At(F[(Edge + 1) % 4]), Rgb(60, 60, 60));
    }
}

void Fill3D(TPlotData& Data)
{
    AddBlock(Data, {0, 0, 0}, {4, 4, 2}, Rgb(190, 150, 90), false);
    AddBlock(Data, {4, 0, 0}, {8, 4, 3}, Rgb(120, 180, 120), true);
    // A plate that passes through the transparent block, an anchor line behind it.
    Data.AddQuad(
        {6, -1, -0.5}, {6, 5, -0.5}, {6, 5, 4}, {6, -1, 4}, layerStructures,
        {.Color = Rgb(0, 0, 255), .IsTwoSided = true, .Item = {.Side = esPlate, .Elem = 2, .ElemNo = 2}});
    // This triangle and the next cover the top of the first block and lie exactly in it, at Z = 2,
    // so they have the same depth as the surface.
    Data.AddSelectedTriangle({0, 0, 2}, {0, 4, 2}, {4, 4, 2}, false, true, layerSelection, Rgb(255, 0, 0));
    Data.AddSelectedTriangle({0, 0, 2}, {4, 4, 2}, {4, 0, 2}, false, true, layerInteraction,
                             Rgb(255, 255, 0));
    double X = 0;
    for (Qt::PenStyle Style :
         {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine}) {
        Data.AddLine({X, -1, 0}, {X, -1, 4}, layerGeo,
                     {.Color = Rgb(160, 0, 160), .Width = X + 1, .Pen = Style});
        X += 1;
    }
    // The water level, in the plane of the block's top.
    TPlotRecTris& Water = Data.AddPlotRecTris(layerAboveStructures, true, true);
    Water.AddQuad({-1, -1, 1}, {9, -1, 1}, {9, 5, 1}, {-1, 5, 1}, Rgb(0, 128, 128),
                  T3DElemSide::PhreaticSide());

    Data.AddNodeCollection(layerAboveStructures);
    // A grid of three by three nodes on the top of the first block, 2 units apart. Even indices
    // show their number, and only the middle one has digits for its value.
    for (int Node = 0; Node < 9; ++Node)
        Data.AddNode({double(Node % 3) * 2, double(Node / 3) * 2, 2}, Node + 1, 1, Rgb(190, 0, 0),
                     Node % 2 == 0, {0, 0, 1}, TLabelValue{12.5, Node == 4 ? 3 : 0});
}

void Fill2D(TPlotData& Data)
{
    constexpr int Bands = 12;
    TPlotRecTris& Contours = Data.AddPlotRecTris(layerMain, false, true, true);
    Contours.Normal = {0, 0, -1};
    for (int Band = 0; Band < Bands; ++Band) {
        // The right edge of a band and the left edge of the next come from the same formula, so no
        // gap can appear. Red rises while blue falls: band 6 gets 127 and 128.
        const double Left = 10.0 * Band / Bands, Right = 10.0 * (Band + 1) / Bands;
        const TColor Color = Rgb(255 * Band / Bands, 80, 255 - 255 * Band / Bands);
        const T3DElemSide Side{.Side = esSoil_Triangle_2D, .Elem = Band, .ElemNo = Band + 1};
        Contours.AddQuad({Left, 0, 0}, {Right, 0, 0}, {Right, 6 + Right / 5, 0}, {Left, 6 + Left / 5, 0},
                         Color, Side);
    }
    // Later records lie on top, whatever their type.
    for (int Step = 0; Step < 4; ++Step) {
        // The rectangles are 1.6 wide but start only 1 apart, so each covers part of the one
        // before and of its line. A wrong order shows at once.
        const double X = 1 + Step;
        Data.AddQuad({X, 1, 0}, {X + 1.6, 1, 0}, {X + 1.6, 3, 0}, {X, 3, 0}, layerGeo,
                     {.Color = Rgb(255, 255 - 60 * Step, 120),
                      .IsTwoSided = true,
                      .Item = {.Side = esPlate, .Elem = Step, .ElemNo = Step + 1}});
        Data.AddLine({X, 0.6, 0}, {X + 1.6, 3.4, 0}, layerGeo, {.Width = 3});
    }
    Data.AddQuad({6, 1, 0}, {9, 1, 0}, {9, 5, 0}, {6, 5, 0}, layerStructures,
                 {.Color = Rgb(255, 255, 255), .IsTransparent = true, .IsTwoSided = true});
    double Y = 4;
    for (Qt::PenStyle Style :
         {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine}) {
        // The widths grow with the height: 1, 1.8, 2.6, 3.4 and 4.2.
        Data.AddLine({0.5, Y, 0}, {5.5, Y, 0}, layerGeo, {.Width = 1 + (Y - 4) * 2, .Pen = Style});
        Y += 0.4;
    }
    Data.AddNodeCollection(layerAboveStructures);
    // The nodes lie on the sloping upper edge of the contours: at X = 2 * Node its height 6 + X /
    // 5 is 6 + 0.4 * Node.
    for (int Node = 0; Node < 6; ++Node)
        Data.AddNode({2.0 * Node, 6 + 0.4 * Node, 0}, 100 + Node, 1, Rgb(190, 0, 0), true, {0, 0, 1});
}

QImage DrawSheet(int HardwareMode, TAAModes AAMode)
{
    TTestView<TPlotWorldGimbleLockZTop> Space(PictureSize, AAMode);
    Fill3D(Space.Data);
    Space.Fit();
    Space.Settings.SetHardwareMode(HardwareMode);
    TTestView<TPlotWorld2D> Plane(PictureSize, AAMode);
    Fill2D(Plane.Data);
    Plane.Fit();
    Plane.Settings.SetHardwareMode(HardwareMode);

    TTestFamilyView Shapes(PictureSize, AAMode);
    Shapes.Settings.SetHardwareMode(HardwareMode);

    QImage Sheet(3 * PictureSize, 3 * PictureSize, QImage::Format_RGB32);
    QPainter Painter(&Sheet);
    int Column = 0;
    // Each quality fills one column with the 3D scene, the 2D scene and the shapes below each
    // other. The views are reused, so only the quality changes between the columns.
    for (TRenderQuality Quality : {rqNormal, rqBetter, rqLower}) {
        Painter.drawImage(Column, 0, Space.Draw(Quality));
        Painter.drawImage(Column, PictureSize, Plane.Draw(Quality));
        Painter.drawImage(Column, 2 * PictureSize, Shapes.Draw(Quality));
        Column += PictureSize;
    }
    return Sheet;
}

// Each specimen beside its name, in 3D on the left and in 2D on the right.
QImage DrawSpecimens(int HardwareMode, TAAModes AAMode)
{
    constexpr int Cell = 150, Columns = 6;
    const std::vector<TSpecimen> All = Specimens();
    // Each specimen takes two cells in width. The number of rows is rounded up: 13 specimens in 6
    // columns need (13 + 5) / 6 = 3 rows.
    QImage Sheet(2 * Cell * Columns, Cell * ((int(All.size()) + Columns - 1) / Columns),
                 QImage::Format_RGB32);
    Sheet.fill(Qt::white);
    QPainter Painter(&Sheet);
    const auto DrawAll = [&](auto&& View, const TSvkPoint& Corner, int Left) {
        View.Settings.SetHardwareMode(HardwareMode);
        // The box is set by hand and not fitted to the records, so all specimens appear at the
        // same scale. The symbol size is given as a share of the mesh diagonal; its inverse makes
        // a symbol 1 unit large in either view.
        View.World.SetBoundingBox({-Corner, Corner});
        View.World.SetMeshDiag(2 * Corner.GetLength());
        View.Settings.SetSymbolSize(1 / View.World.MeshDiag());
        for (int Index = 0; Index < int(All.size()); ++Index) {
            // One view serves all specimens, so the records of the previous one have to go first.
            View.Data.Clear();
            All[Index].Add(View.Data);
            // Index 7 stands in column 1 of row 1, at (300, 150). The frame and name are painted
            // after the picture, which would cover them, and again in the second run.
            const QPoint Place(2 * Cell * (Index % Columns), Cell * (Index / Columns));
            Painter.drawImage(Place + QPoint(Left, 0), View.Draw());
            Painter.drawRect(QRect(Place, QSize(2 * Cell, Cell)));
            Painter.drawText(Place + QPoint(4, 14), QString::fromLatin1(All[Index].Name));
        }
    };
    DrawAll(TTestView<TPlotWorldGimbleLock>(Cell, AAMode), {1.8, 1.8, 1.8}, 0);
    DrawAll(TTestView<TPlotWorld2D>(Cell, AAMode), {2.6, 2.6, 0}, Cell);
    return Sheet;
}

// A meshed rectangle from Corner along U and V, with a shading, mesh lines and element numbers.
void AddMeshedFace(TPlotData& Data, const TSvkPoint& Corner, const TSvkPoint& U, const TSvkPoint& V,
                   bool IsZebra)
{
    constexpr int Cells = 6, Bands = 12;
    TPlotRecContourTris& Shading = Data.AddPlotRecContourTris(layerMain);
    TPlotRecLinePieces& Lines = Data.AddPlotRecLinePieces(layerMain);
    const auto At = [&](int I, int J) { return Corner + 1.0 / Cells * (I * U + J * V); };
    // The value depends only on the place, as the distance to a fixed point, so the colours
    // continue across the edge where two faces meet.
    const auto ValueAt = [](const TSvkPoint& P) { return TSvkPoint::Distance(P, {12, 2, 8}); };
    T3DElemSide Side{.Side = esSoil_TSide_1, .ElemNo = 95};
    // Each cell is split along its diagonal into two triangles. Their corners run so that the
    // front lies where U × V points; a caller chooses the visible side by the order of U and V.
    for (int I = 0; I < Cells; ++I)
        for (int J = 0; J < Cells; ++J)
            for (const auto& [A, B, C] : {std::array{At(I, J), At(I, J + 1), At(I + 1, J + 1)},
                                          {At(I, J), At(I + 1, J + 1), At(I + 1, J)}}) {
                // Raised before its first use, so the 72 triangles are numbered 96 to 167 and the
                // texts have both two and three digits.
                ++Side.ElemNo;
                Shading.AddTri(A, B, C, {ValueAt(A), ValueAt(B), ValueAt(C)}, Rgb(220, 200, 150), Side);
                for (const auto& [From, To] : {std::pair{A, B}, {B, C}, {C, A}})
                    Lines.AddLine(From, To, Rgb(60, 60, 60));
                // Only the half of the face next to Corner gets numbers, the other half shows the
                // shading without text.
                if (I < 3)
                    Data.AddTriAreaText(A, B, C, layerMain, Side, mitElement);
            }
    std::vector<TContourInterval> Intervals;
    // The bands start at 2 and follow each other in steps of 1. A zebra band covers just the first
    // half of its step and leaves a gap, for example from 2.5 to 3. The colour formulas stay
    // between 0 and 255 for these 12 bands.
    for (int Band = 0; Band < Bands; ++Band)
        Intervals.push_back({2.0 + Band, 2.0 + Band + (IsZebra ? 0.5 : 1),
                             Rgb(255 - 20 * Band, 240 - 6 * (Band - 6) * (Band - 6), 30 + 20 * Band)});
    Shading.SetBands(Intervals, true);
}

// Result plots as an engineer sees them: symbols at their usual size, on a mesh.
QImage DrawPlots(int HardwareMode, TAAModes AAMode)
{
    constexpr int Size = 800;
    TTestView<TPlotWorldGimbleLockZTop> Space(Size, AAMode);
    // Three faces of a box of 16 by 12 by 8 that meet in the corner (16, 0, 8). U × V points out
    // of the box for each of them.
    AddMeshedFace(Space.Data, {0, 0, 8}, {16, 0, 0}, {0, 12, 0}, false);
    AddMeshedFace(Space.Data, {0, 0, 0}, {16, 0, 0}, {0, 0, 8}, false);
    AddMeshedFace(Space.Data, {16, 0, 0}, {0, 12, 0}, {0, 0, 8}, true);
    Space.Data.AddCrossSectionPlane({{9, -1, -1}, {9, 13, -1}, {9, 13, 10}, {9, -1, 10}}, 0, Rgb(255, 0, 0),
                                    Qt::SolidLine, layerCrossSection);
    Space.Data.Add3DModelAxes();
    TTestView<TPlotWorld2D> Plane(Size, AAMode);
    AddMeshedFace(Plane.Data, {0, 0, 0}, {16, 0, 0}, {0, 12, 0}, false);

    // Both views get the same symbols. Up and Top adapt them to the vertical and to the place of
    // the upper edge in each.
    for (const auto& [Data, Up, Top] : {std::tuple{&Space.Data, TSvkPoint::UnitZ(), TSvkPoint{0, 4, 8}},
                                        {&Plane.Data, TSvkPoint::UnitY(), TSvkPoint{0, 12, 0}}}) {
        Data->AddPipe(Top + TSvkPoint{10, 0, 0}, Top + TSvkPoint{16, 0, 0}, layerStructures,
                      {.Color = Rgb(0, 0, 255), .Width = 2.5});
        Data->AddNodeCollection(layerAboveStructures, Data == &Plane.Data);
        TPlotRecArrows& Arrows = Data->AddArrows(layerGeo);
        // Seven steps reach both ends of the 16 units. The arrows grow from 0.3 to 2.1, and the
        // first three nodes show their number.
        for (int Step = 0; Step <= 6; ++Step) {
            const TSvkPoint Along{Step * 16.0 / 6, 0, 0};
            Arrows.Add(Top + Along, Top + Along + (0.3 + 0.3 * Step) * Up, Rgb(200, 0, 0));
            Data->AddNode(Top + Along, 1 + Step, 1, Rgb(190, 0, 0), Step < 3, Up);
            // These leave out Top, so the fixities stand on the lower edge of the mesh.
            for (TSymbol Fixity : {symXFixation, symYFixation, symZFixation})
                Data->AddSymbol(Along, Fixity, layerStructures, {.Color = Rgb(0, 160, 0)});
            Data->AddPlasticPoint(Along + 0.7 * Up, Step % 2 ? symPlasticPointRect : symHardening, 1 + Step,
                                  1, Step % 2 ? Rgb(255, 255, 255) : Rgb(0, 128, 0), layerGeo);
        }
    }
    QImage Sheet(2 * Size, Size, QImage::Format_RGB32);
    QPainter Painter(&Sheet);
    const auto Draw = [&](auto& View, int Left) {
        // Fitting waits until all records are there, since the view has to cover them.
        View.Fit();
        View.Settings.SetHardwareMode(HardwareMode);
        Painter.drawImage(Left, 0, View.Draw());
    };
    Draw(Space, 0);
    Draw(Plane, Size);
    return Sheet;
}
} // namespace

TEST(Gallery, EveryLevelGivesThePictureOfLevel5)
{
    // Without the variable the name is empty, and the test compares but writes nothing.
    const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
    for (const auto& [Name, Draw] :
         {std::pair{"scenes", &DrawSheet}, {"records", &DrawSpecimens}, {"plots", &DrawPlots}}) {
        const auto Save = [&](const QImage& Sheet, const QString& Variant) {
            Sheet.save(QStringLiteral("%1/%2-%3.png").arg(Folder, QLatin1String(Name), Variant));
        };
        const QImage Expected = Draw(5, aaNone);
        for (int Level : {1, 2, 3, 4, 6}) {
            const QImage Sheet = Draw(Level, aaNone);
            EXPECT_LT(PictureDifference(Sheet, Expected, 24), 0.0005) << Name << ", level " << Level;
            if (!Folder.isEmpty())
                Save(Sheet, QString::number(Level));
        }
        if (!Folder.isEmpty()) {
            Save(Expected, QStringLiteral("5"));
            // The smoothed sheet is for looking at only; no comparison uses it.
            Save(Draw(5, aa4x), QStringLiteral("smooth"));
        }
    }
}
