#include "render/TestFamily.h"

#include <QPainter>

// One scene with every kind of record that can be drawn, in 3D and 2D. All ways to the card must give the
// same picture. To look at it, name a folder in SORVIK_GALLERY: a sheet per level is written there.

namespace {
constexpr auto Rgb = TTestView<TPlotWorld2D>::Rgb;
constexpr int PictureSize = 500;

// A block of soil with coloured bands, as contour plots have them, and its edges.
void AddBlock(TPlotData& Data, const TSvkPoint& Min, const TSvkPoint& Max, TColor Color, bool Transparent)
{
    const auto At = [&](int Corner) {
        return TSvkPoint{Corner & 1 ? Max.X : Min.X, Corner & 2 ? Max.Y : Min.Y, Corner & 4 ? Max.Z : Min.Z};
    };
    constexpr int Faces[6][4] = {{0, 1, 3, 2}, {4, 6, 7, 5}, {0, 4, 5, 1},
                                 {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 5, 7, 3}};
    TPlotRecTris& Surface = Data.AddPlotRecTris(layerMain, Transparent);
    TPlotRecLinePieces& Edges = Data.AddPlotRecLinePieces(layerAboveStructures);
    for (int Face = 0; Face < 6; ++Face) {
        const auto& F = Faces[Face];
        const T3DElemSide Side{
            .Side = TElementType(esSoil_TSide_1 + Face % 4), .Elem = 1, .ElemNo = 1 + Face};
        Surface.AddQuad(At(F[0]), At(F[1]), At(F[2]), At(F[3]), Color, Side);
        for (int Edge = 0; Edge < 4; ++Edge)
            Edges.AddLine(At(F[Edge]), At(F[(Edge + 1) % 4]), Rgb(60, 60, 60));
    }
}

void Fill3D(TPlotData& Data)
{
    AddBlock(Data, {0, 0, 0}, {4, 4, 2}, Rgb(190, 150, 90), false);
    AddBlock(Data, {4, 0, 0}, {8, 4, 3}, Rgb(120, 180, 120), true);
    // A plate that passes through the transparent block, an anchor line behind it.
    Data.AddQuad({6, -1, -0.5}, {6, 5, -0.5}, {6, 5, 4}, {6, -1, 4}, Rgb(0, 0, 255), layerStructures,
                 {.Side = esPlate, .Elem = 2, .ElemNo = 2}, false, true);
    Data.AddSelectedTriangle({0, 0, 2}, {0, 4, 2}, {4, 4, 2}, false, true, layerSelection, Rgb(255, 0, 0));
    Data.AddSelectedTriangle({0, 0, 2}, {4, 4, 2}, {4, 0, 2}, false, true, layerInteraction,
                             Rgb(255, 255, 0));
    double X = 0;
    for (Qt::PenStyle Style :
         {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine}) {
        Data.AddLine({X, -1, 0}, {X, -1, 4}, Rgb(160, 0, 160), Style, X + 1, layerGeo);
        X += 1;
    }
    // The water level, in the plane of the block's top.
    TPlotRecTris& Water = Data.AddPlotRecTris(layerAboveStructures, true, true);
    Water.AddQuad({-1, -1, 1}, {9, -1, 1}, {9, 5, 1}, {-1, 5, 1}, Rgb(0, 128, 128),
                  T3DElemSide::PhreaticSide());

    Data.AddNodeCollection(layerAboveStructures);
    for (int Node = 0; Node < 9; ++Node)
        Data.AddNode({double(Node % 3) * 2, double(Node / 3) * 2, 2}, Node + 1, 1, Rgb(190, 0, 0),
                     Node % 2 == 0, {0, 0, 1}, Node == 4 ? QStringLiteral("Node A") : QString());
}

void Fill2D(TPlotData& Data)
{
    constexpr int Bands = 12;
    TPlotRecTris& Contours = Data.AddPlotRecTris(layerMain, false, true, true);
    Contours.Normal = {0, 0, -1};
    for (int Band = 0; Band < Bands; ++Band) {
        const double Left = 10.0 * Band / Bands, Right = 10.0 * (Band + 1) / Bands;
        const TColor Color = Rgb(255 * Band / Bands, 80, 255 - 255 * Band / Bands);
        const T3DElemSide Side{.Side = esSoil_Triangle_2D, .Elem = Band, .ElemNo = Band + 1};
        Contours.AddQuad({Left, 0, 0}, {Right, 0, 0}, {Right, 6 + Right / 5, 0}, {Left, 6 + Left / 5, 0},
                         Color, Side);
    }
    // Later records lie on top, whatever their type.
    for (int Step = 0; Step < 4; ++Step) {
        const double X = 1 + Step;
        Data.AddQuad({X, 1, 0}, {X + 1.6, 1, 0}, {X + 1.6, 3, 0}, {X, 3, 0}, Rgb(255, 255 - 60 * Step, 120),
                     layerGeo, {.Side = esPlate, .Elem = Step, .ElemNo = Step + 1}, false, true);
        Data.AddLine({X, 0.6, 0}, {X + 1.6, 3.4, 0}, 0, Qt::SolidLine, 3, layerGeo);
    }
    Data.AddQuad({6, 1, 0}, {9, 1, 0}, {9, 5, 0}, {6, 5, 0}, Rgb(255, 255, 255), layerStructures, {}, true,
                 true);
    double Y = 4;
    for (Qt::PenStyle Style :
         {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine}) {
        Data.AddLine({0.5, Y, 0}, {5.5, Y, 0}, 0, Style, 1 + (Y - 4) * 2, layerGeo);
        Y += 0.4;
    }
    Data.AddNodeCollection(layerAboveStructures);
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
    for (TRenderQuality Quality : {rqNormal, rqBetter, rqLower}) {
        Painter.drawImage(Column, 0, Space.Draw(Quality));
        Painter.drawImage(Column, PictureSize, Plane.Draw(Quality));
        Painter.drawImage(Column, 2 * PictureSize, Shapes.Draw(Quality));
        Column += PictureSize;
    }
    return Sheet;
}

// The share of pixels that a person would tell apart.
double Difference(const QImage& A, const QImage& B)
{
    int Count = 0;
    for (int Y = 0; Y < A.height(); ++Y)
        for (int X = 0; X < A.width(); ++X) {
            const QColor P = A.pixelColor(X, Y), Q = B.pixelColor(X, Y);
            Count += std::abs(P.red() - Q.red()) + std::abs(P.green() - Q.green()) +
                         std::abs(P.blue() - Q.blue()) >
                     24;
        }
    return double(Count) / A.width() / A.height();
}
} // namespace

TEST(Gallery, EveryLevelGivesThePictureOfLevel5)
{
    const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
    const QImage Expected = DrawSheet(5, aaNone);
    for (int Level : {1, 2, 3, 4, 6}) {
        const QImage Sheet = DrawSheet(Level, aaNone);
        EXPECT_LT(Difference(Sheet, Expected), 0.0005) << "level " << Level;
        if (!Folder.isEmpty())
            Sheet.save(QStringLiteral("%1/gallery-%2.png").arg(Folder).arg(Level));
    }
    if (!Folder.isEmpty()) {
        Expected.save(Folder + QStringLiteral("/gallery-5.png"));
        DrawSheet(5, aa4x).save(Folder + QStringLiteral("/gallery-smooth.png"));
    }
}
