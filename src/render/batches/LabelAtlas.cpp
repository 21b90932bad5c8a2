/*
 * Labels are painted once into a shared image and then drawn as textured triangles in window
 * coordinates. PlaceLabels runs the path: FindVisibleLabels projects the anchors and thins crowds,
 * JoinNames merges names that lie close together, TLabelAtlas::Find returns or paints each
 * picture, and MakeTriangles turns the collected pictures into corners for the Draw callback. The
 * atlas keeps its pictures between calls. When it is full, the collected pictures must be drawn
 * before it is cleared, because they refer to places in its image.
 */
#include "render/batches/LabelAtlas.h"

#include "core/tasks/FillBlocks.h"
#include "core/text/MarkupText.h"

#include <cmath>
#include <map>

namespace {
constexpr int AtlasWidth = 2048, FirstAtlasHeight = 64, MaxAtlasHeight = 4096;

// More labels than this cover each other: only as many are drawn as fit on the screen, the nearest in each
// place of a usual label.
constexpr std::size_t CrowdedCount = 2000;
constexpr double LabelWidth = 40, LabelHeight = 16; // pixels

// Labels lie slightly in front of their anchor, so that lines through it don't cross them out.
constexpr double DepthBeforeAnchor = 0.001;

// On a screen at 100 %.
double FontPixels(const TLabel& Label)
{
    // The size is taken as points at 96 pixels per inch: 12 becomes 16 pixels. Sizes below 1 count
    // as 1.
    return std::max(Label.Font.Size, 1) * 96 / 72.0;
}

QFont FontOf(const TLabel& Label, double PixelRatio)
{
    QFont Font(Label.Font.Name);
    Font.setPixelSize(std::max(1, int(std::lround(FontPixels(Label) * PixelRatio))));
    Font.setBold(Label.Font.Bold);
    Font.setItalic(Label.Font.Italic);
    Font.setUnderline(Label.Font.Underline);
    return Font;
}

QString KeyOf(const TLabel& Label, double PixelRatio)
{
    // The key holds what FontOf and PaintLabel read, so labels that differ only in place, depth or
    // id share one picture. The flags become one number: bold with a box gives 1 + 8 = 9.
    return QStringLiteral("%1 %2 %3 %4 %5 %6 %7\n%8")
        .arg(Label.Font.Name)
        .arg(Label.Font.Size)
        .arg(Label.Font.Bold + 2 * Label.Font.Italic + 4 * Label.Font.Underline + 8 * Label.HasBox)
        .arg(Label.TextColor)
        .arg(Label.BoxColor)
        .arg(PixelRatio)
        .arg(Label.Text.size())
        .arg(Label.Text);
}

void PaintLabel(QPainter& Painter, const QRect& Place, const TLabel& Label, const TMarkupLayout& Text,
                double PixelRatio)
{
    Painter.setPen(ToQColor(Label.TextColor));
    if (Label.HasBox) {
        const int Frame = std::max(1, int(PixelRatio));
        Painter.fillRect(Place, ToQColor(Label.TextColor));
        Painter.fillRect(Place.adjusted(Frame, Frame, -Frame, -Frame), ToQColor(Label.BoxColor));
    }
    // On whole pixels, for sharp letters.
    Text.Draw(Painter, (QRectF(Place).center() - Text.Bounds().center()).toPoint());
}

// One label in the atlas and where it stands on the screen.
struct TPlacedPicture
{
    QRect Picture;
    double Left, Bottom, Depth;
    std::uint32_t Id;
};

const TViewTransform& ViewOf(const TLabel& Label, const TFrame& Frame)
{
    return Label.OwnView ? *Label.OwnView : Frame.View;
}

// Texts that are as large as something in the model are painted for the size at which it is seen.
double PixelRatioOf(const TLabel& Label, const TFrame& Frame)
{
    if (Label.ModelSize <= 0)
        return Frame.PixelRatio;
    const TViewTransform& View = ViewOf(Label, Frame);
    const auto Start = View.Project(Label.Position);
    const auto End = View.Project(Label.Position + Label.ModelSize * View.TowardsRight());
    if (!Start || !End)
        return Frame.PixelRatio;
    const double Seen = std::min(std::abs(End->X - Start->X), AtlasWidth / 2.0);
    const QFont Font = FontOf(Label, 1);
    const TMarkupLayout Text(Label.Text, Font);
    // In whole pixels, so that a rotating view does not repaint the label in every frame.
    const double Pixels = std::round(Font.pixelSize() * Seen / std::max({Text.Width(), Text.Height(), 1.0}));
    // Dividing by FontPixels gives the ratio that FontOf multiplies it with again. A font of 16
    // pixels whose text is 40 wide but seen 100 wide needs 16 * 100 / 40 = 40 pixels, so the ratio
    // is 2.5.
    return std::max(Pixels, 1.0) / FontPixels(Label);
}

// Moves a label inwards until it fits the picture. Cut off, "12.5 mm" could read "12.5 m".
double Inside(double Start, int Size, int PictureSize)
{
    // std::clamp needs a lower bound that does not exceed the upper one, so a label larger than
    // the picture stays where it is. In a picture of 800, a label of 60 that starts at 770 moves
    // to 740.
    return Size > PictureSize ? Start : std::clamp(Start, 0.0, double(PictureSize - Size));
}

TPlacedLabels MakeTriangles(const std::vector<TPlacedPicture>& Pictures, const QSize& AtlasSize)
{
    TPlacedLabels Result;
    for (const TPlacedPicture& Placed : Pictures) {
        const QRect& Picture = Placed.Picture;
        for (const auto& [X, Y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}}) {
            for (double Value :
                 {Placed.Left + X * Picture.width(), Placed.Bottom + Y * Picture.height(), Placed.Depth})
                Result.Vectors.push_back(float(Value));
            Result.TexCoords.push_back(float(Picture.x() + X * Picture.width()) / AtlasSize.width());
            // Window Y points up but image rows run down, hence 1 - Y. The divisor is the present
            // height of the atlas, so the coordinates hold only until it grows.
            Result.TexCoords.push_back(float(Picture.y() + (1 - Y) * Picture.height()) / AtlasSize.height());
            Result.Ids.push_back(Placed.Id);
        }
    }
    return Result;
}

// In their order.
std::vector<TLabelAnchor> NearestInEachPlace(std::span<const TLabelAnchor> Anchors, const TFrame& Frame)
{
    const double Scale = std::max(Frame.PixelRatio, 1.0), CellWidth = LabelWidth * Scale,
                 CellHeight = LabelHeight * Scale;
    // One more column and row take the remainder and points on the far edge: a width of 800 with
    // cells of 40 gives 21 columns, and X = 800 falls into the last. Anchors must lie inside the
    // view, or the index below leaves the vector.
    const auto Columns = std::size_t(Frame.View.Width / CellWidth) + 1;
    std::vector<const TLabelAnchor*> Nearest(Columns * (std::size_t(Frame.View.Height / CellHeight) + 1));
    for (const TLabelAnchor& Anchor : Anchors) {
        const TSvkPoint& P = Anchor.Window;
        const TLabelAnchor*& Cell =
            Nearest[std::size_t(P.Y / CellHeight) * Columns + std::size_t(P.X / CellWidth)];
        if (!Cell || P.Z <= Cell->Window.Z)
            Cell = &Anchor;
    }
    std::vector<TLabelAnchor> Remaining;
    for (const TLabelAnchor* Anchor : Nearest)
        if (Anchor)
            Remaining.push_back(*Anchor);
    // The cells are ordered by place; sorting by index restores the order of the labels, which
    // decides in JoinNames which name is kept.
    std::ranges::sort(Remaining, {}, &TLabelAnchor::Index);
    return Remaining;
}

// Removes the labels that would cover the name of another point, and returns those that name the points at
// their place instead of one, by their index.
std::map<std::size_t, TLabel> JoinNames(std::span<const TLabel* const> Labels,
                                        std::vector<TLabelAnchor>& Anchors, const TFrame& Frame)
{
    constexpr int MaxNames = 4;
    std::map<std::size_t, TLabel> Joined;
    std::vector<TLabelAnchor> Names;
    const double Near = LabelHeight * std::max(Frame.PixelRatio, 1.0);
    std::map<std::pair<int, int>, std::vector<std::size_t>> NamesInCell; // of this width and height
    // The first name in a place stays and takes in later ones nearer than Near. Distances are
    // measured to kept names only, so a row does not chain: with Near = 16, names at X = 0, 10 and
    // 20 become two labels. Kept anchors are copied, since Anchors is compacted meanwhile.
    std::erase_if(Anchors, [&](const TLabelAnchor& Anchor) {
        const TLabel& Label = *Labels[Anchor.Index];
        if (!Label.IsName)
            return false;
        const int Column = int(Anchor.Window.X / Near), Row = int(Anchor.Window.Y / Near);
        // Cells are as large as Near, so a kept name within reach is in this cell or a
        // neighbouring one. First stays at Names.size() when there is none; among several the
        // earliest wins.
        std::size_t First = Names.size();
        for (const int X : {Column - 1, Column, Column + 1})
            for (const int Y : {Row - 1, Row, Row + 1})
                if (const auto Cell = NamesInCell.find({X, Y}); Cell != NamesInCell.end())
                    for (const std::size_t Name : Cell->second)
                        if (std::hypot(Names[Name].Window.X - Anchor.Window.X,
                                       Names[Name].Window.Y - Anchor.Window.Y) < Near)
                            First = std::min(First, Name);
        if (First == Names.size()) {
            NamesInCell[{Column, Row}].push_back(First);
            Names.push_back(Anchor);
            return false;
        }
        const std::size_t Index = Names[First].Index;
        QString& Text = Joined.try_emplace(Index, *Labels[Index]).first->second.Text;
        // The fifth name adds "..." as a fifth entry, after which the size test stops further
        // ones: the names A to F give "A, B, C, D, ...".
        const QStringList Known = Text.split(", ");
        // A node of the soil can be one of a structure, too.
        if (Known.size() <= MaxNames && !Known.contains(Label.Text))
            Text += ", " + (Known.size() < MaxNames ? Label.Text : "...");
        return true;
    });
    return Joined;
}
} // namespace

std::span<const QRect> TLabelAtlas::Find(const TLabel& Label, double PixelRatio)
{
    const QString Key = KeyOf(Label, PixelRatio);
    if (const auto Found = FPlaces.constFind(Key); Found != FPlaces.constEnd())
        return *Found;

    const TMarkupLayout Text(Label.Text, FontOf(Label, PixelRatio));
    const double Margin = (Label.HasBox ? 3 : 1) * PixelRatio;
    const QSize Size(int(std::ceil(Text.Width() + 2 * Margin)),
                     int(std::ceil(Text.Height() + (Label.HasBox ? 4 : 2) * PixelRatio)));
    std::vector<QRect> Parts;
    // A width of 5000 becomes parts of 2048, 2048 and 904. Each paints the whole label, shifted
    // left by what precedes the part, and the clip keeps the rest out of neighbouring pictures.
    for (int Left = 0; Left < Size.width(); Left += AtlasWidth) {
        const QRect Place = Reserve({std::min(AtlasWidth, Size.width() - Left), Size.height()});
        if (Place.isNull())
            return {};
        // Reserve may replace FImage, so the painter is created after it and ends with this round,
        // before the next part is reserved.
        QPainter Painter(&FImage);
        Painter.setClipRect(Place);
        PaintLabel(Painter, {Place.topLeft() - QPoint(Left, 0), Size}, Label, Text, PixelRatio);
        Parts.push_back(Place);
    }
    return *FPlaces.insert(Key, std::move(Parts));
}

QRect TLabelAtlas::Reserve(const QSize& Size)
{
    // A row is as high as its tallest picture. Size must not be wider than AtlasWidth, which Find
    // ensures by cutting labels into parts.
    if (FNext.x() + Size.width() > AtlasWidth) {
        FNext = {0, FNext.y() + FRowHeight};
        FRowHeight = 0;
    }
    const QRect Place(FNext, Size);
    if (Place.bottom() >= MaxAtlasHeight)
        return {};
    if (Place.bottom() >= FImage.height()) {
        int Height = std::max(FirstAtlasHeight, FImage.height());
        while (Height <= Place.bottom())
            Height *= 2;
        QImage Larger(AtlasWidth, Height, QImage::Format_RGBA8888);
        Larger.fill(Qt::transparent);
        // Width and format are unchanged, so the old rows form one block at the start of the new
        // image and the places handed out so far keep their pixels.
        if (!FImage.isNull())
            std::copy_n(FImage.constBits(), FImage.sizeInBytes(), Larger.bits());
        FImage = Larger;
    }
    FNext.rx() += Size.width();
    FRowHeight = std::max(FRowHeight, Size.height());
    return Place;
}

std::vector<TLabelAnchor>
FindVisibleLabels(std::size_t Count, const std::function<std::optional<TSvkPoint>(std::size_t)>& Project,
                  const TFrame& Frame)
{
    const TBox Viewport{{0, 0, 0}, {double(Frame.View.Width), double(Frame.View.Height), 1}};
    struct TFound
    {
        std::vector<TLabelAnchor> Anchors;
        bool IsCrowded = false;
        void Thin(const TFrame& Frame)
        {
            // The flag outlives the thinning: blocks thinned separately may each keep a label for
            // the same cell, so the merged list is thinned again even when it is no longer than
            // CrowdedCount.
            if (IsCrowded |= Anchors.size() > CrowdedCount)
                Anchors = NearestInEachPlace(Anchors, Frame);
        }
    };
    const auto Find = [&](TFound& Found, int First, int End) {
        for (auto Index = std::size_t(First); Index < std::size_t(End); ++Index)
            if (const auto Window = Project(Index);
                Window && Window->IsFinite() && Viewport.Contains(*Window))
                Found.Anchors.push_back({Index, *Window});
        Found.Thin(Frame);
    };
    TFound All;
    for (const TFound& Part : FillBlocks(int(Count), TFound(), Find, 10000)) {
        All.Anchors.insert(All.Anchors.end(), Part.Anchors.begin(), Part.Anchors.end());
        All.IsCrowded |= Part.IsCrowded;
    }
    All.Thin(Frame);
    return std::move(All.Anchors);
}

void PlaceLabels(std::span<const TLabel* const> Labels, const TFrame& Frame, TLabelAtlas& Atlas,
                 const std::function<void(TPlacedLabels& Placed)>& Draw)
{
    const auto Project = [&](std::size_t Index) {
        const TLabel& Label = *Labels[Index];
        auto Window = ViewOf(Label, Frame).Project(Label.Position);
        // Flat views order labels by their record, so the depth set by the renderer replaces the
        // projected one before labels are compared or placed.
        if (Window && !Frame.Is3D)
            Window->Z = Label.Depth;
        return Window;
    };

    std::vector<TPlacedPicture> Pictures;
    const auto DrawPictures = [&] {
        if (Pictures.empty())
            return;
        // The corners are made only now, because the atlas may have grown while pictures were
        // collected and its height enters the texture coordinates.
        TPlacedLabels Placed = MakeTriangles(Pictures, Atlas.Image().size());
        Draw(Placed);
        Pictures.clear();
    };
    std::vector<TLabelAnchor> Anchors = FindVisibleLabels(Labels.size(), Project, Frame);
    const std::map<std::size_t, TLabel> Joined = JoinNames(Labels, Anchors, Frame);
    for (const TLabelAnchor& Anchor : Anchors) {
        const auto Names = Joined.find(Anchor.Index);
        const TLabel& Label = Names == Joined.end() ? *Labels[Anchor.Index] : Names->second;
        const double Depth = !Label.TestsDepth ? 0 : Anchor.Window.Z - (Frame.Is3D ? DepthBeforeAnchor : 0);
        const double PixelRatio = PixelRatioOf(Label, Frame);
        std::span<const QRect> Parts = Atlas.Find(Label, PixelRatio);
        // There is no room left: what was collected is drawn while its pictures still exist, then
        // the label gets an empty atlas. Draw must be done with the image when it returns.
        if (Parts.empty()) {
            DrawPictures();
            Atlas.Clear();
            Parts = Atlas.Find(Label, PixelRatio);
            if (Parts.empty())
                continue; // larger than any screen
        }
        int Width = 0;
        for (const QRect& Part : Parts)
            Width += Part.width();
        // Returns where the label starts relative to its anchor. A centred label of 50 pixels
        // starts at -25 with Justify 0 and at -50 with 1. The result is whole and the anchor is
        // floored below, so the pixels of the picture meet those of the screen.
        const auto Shift = [&](int Size, bool IsAtStart, bool IsAtEnd) {
            return IsAtStart ? 0.0 : IsAtEnd ? -Size : -std::round((Label.Justify + 1) * Size / 2);
        };
        const double X =
            Shift(Width, Label.Alignment.testFlag(Qt::AlignLeft), Label.Alignment.testFlag(Qt::AlignRight));
        const double Y = Shift(Parts[0].height(), Label.Alignment.testFlag(Qt::AlignBottom),
                               Label.Alignment.testFlag(Qt::AlignTop));
        const double OffsetScale = Label.OffsetFollowsDrawing ? Frame.DrawingScale : Frame.PixelRatio;
        double Left = std::floor(Anchor.Window.X + Label.PixelX * OffsetScale) + X;
        double Bottom = std::floor(Anchor.Window.Y + Label.PixelY * OffsetScale) + Y;
        if (Label.ModelSize <= 0) { // else it belongs to a place in the model
            Left = Inside(Left, Width, Frame.View.Width);
            Bottom = Inside(Bottom, Parts[0].height(), Frame.View.Height);
        }
        for (const QRect& Part : Parts) {
            Pictures.push_back({Part, Left, Bottom, Depth, Label.Id});
            Left += Part.width();
        }
    }
    DrawPictures();
}
