/*
 * Collects unit shapes with a position, axes and a colour, and turns them into batches of
 * instances. FollowCamera compares the key and the precision with those of the last build and, if
 * either differs, clears everything and calls Build. Build reaches AddShape through the helpers
 * for pipes, lines and sized shapes, and GroupOf sorts the instances by shape, state and passes.
 * Afterwards each group becomes one batch, all sharing the origin set by the first shape.
 */
#include "render/families/ShapeRenderer.h"

#include <algorithm>
#include <cmath>

namespace {
// A shorter vector has no direction to build a shape around.
constexpr double MinAxisLength = 1e-10;

bool IsFinite(const TShapeAxes& Axes)
{
    const auto IsFiniteAxis = [](const float(&Axis)[3]) {
        // One test covers three values: a NaN or an infinity survives the sum, and opposite
        // infinities add up to NaN.
        return std::isfinite(Axis[0] + Axis[1] + Axis[2]);
    };
    return IsFiniteAxis(Axes.X) && IsFiniteAxis(Axes.Y) && IsFiniteAxis(Axes.Z);
}
} // namespace

TShapeStyle TShapeStyle::Of(const TPlotRec& Record, const TRenderPasses& Passes)
{
    return {StateOf(Record), Record.IsSelected ? TRenderPasses{rqNormal} : Passes, Record.Color,
            Record.Alpha()};
}

TShapeStyle TShapeStyle::BlackLines() const
{
    // Takes over just the two depth flags; the line width and the other state return to their
    // defaults, as do colour and alpha, which makes the lines black and opaque.
    return {{.TestsDepth = State.TestsDepth, .WritesDepth = State.WritesDepth},
            Passes - TRenderPasses{rqPicking}};
}

// False means that batches and labels are as before, so a derived class need not touch them.
bool TShapeRenderer::FollowCamera(const TFrame& Frame)
{
    TKey Key = KeyOf(Frame);
    if (FKey == Key && FPrecision == Frame.Precision)
        return false;
    FKey = std::move(Key);
    FPrecision = Frame.Precision;
    // Must be set before Build, because AddShape uses it to choose the origin and the meaning of
    // Z.
    FIs3D = Frame.Is3D;
    FBatches.clear();
    FLabels.clear();
    FGroups.clear();
    FGroupsByShape.clear();
    FOrigin.reset();
    Build(Frame);
    for (const TGroup& Group : FGroups) {
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = Group.State;
        Batch.Passes = Group.Passes;
        // A group comes into being only after AddShape has set the origin, so there is a value
        // here whenever there is a group.
        Batch.Origin = *FOrigin;
        Batch.Shape = *Group.Shape;
        Batch.ShapeUnit = suModel;
        Batch.Instances = Group.Instances;
        Batch.Axes = Group.Axes;
        Batch.HasOrderInZ = !FIs3D;
    }
    return true;
}

TShapeRenderer::TKey TShapeRenderer::KeyOfView(const TFrame& Frame) const
{
    // Repeating the last key prevents a rebuild. If the precision differs, a rebuild takes place
    // anyway and stores the empty key, which no full key of 4 + 2 * 16 = 36 values equals, so the
    // next normal frame builds again.
    if (Frame.Quality < rqNormal)
        return FKey && FPrecision == Frame.Precision ? *FKey : TKey();
    TKey Key{Frame.SymbolDrawFactor, Frame.FontSize, double(Frame.View.Width), double(Frame.View.Height)};
    for (const TMatrix4* Matrix : {&Frame.View.ModelView, &Frame.View.Projection})
        Key.insert(Key.end(), Matrix->Data(), Matrix->Data() + 16);
    return Key;
}

void TShapeRenderer::BeginRecord(const TPlotRec& Record, int Index)
{
    FOrder = Record.Order;
    FRecordIndex = Index;
}

// Finds shapes by address, so callers must pass shared shapes that live at least until
// FollowCamera has copied them into batches. The returned reference is valid until another group
// is added.
TShapeRenderer::TGroup& TShapeRenderer::GroupOf(const TShapeStyle& Style, const TUnitShape& Shape)
{
    const auto [First, End] = FGroupsByShape.equal_range(&Shape);
    const auto Found = std::find_if(First, End, [&](const auto& Entry) {
        return FGroups[Entry.second].State == Style.State && FGroups[Entry.second].Passes == Style.Passes;
    });
    if (Found != End)
        return FGroups[Found->second];
    // Stores the index rather than a pointer, as the vector may move its groups when it grows. The
    // size before the insertion is the index of the new group.
    FGroupsByShape.emplace(&Shape, FGroups.size());
    return FGroups.emplace_back(TGroup{&Shape, Style.State, Style.Passes, {}, {}});
}

void TShapeRenderer::AddShape(const TShapeStyle& Style, const TUnitShape& Shape, const TSvkPoint& Position,
                              const TShapeAxes& Axes)
{
    if (!Position.IsFinite() || !IsFinite(Axes))
        return;
    // Instances are stored relative to the first shape: positions 1000 and 1003 in X become 0 and
    // 3. In 2D the origin has no Z, which leaves that coordinate free for the drawing order.
    if (!FOrigin)
        FOrigin = FIs3D ? Position : TSvkPoint{Position.X, Position.Y, 0};
    TSvkPoint Place = Position - *FOrigin;
    if (!FIs3D)
        Place.Z = FOrder;
    TGroup& Group = GroupOf(Style, Shape);
    Group.Instances.emplace_back(Place, Style.Color, 1, FRecordIndex).RGBA[3] = Style.Alpha;
    Group.Axes.push_back(Axes);
}

void TShapeRenderer::AddShape(const TShapeStyle& Style, const TUnitShape& Shape, const TSvkPoint& Position,
                              double Size)
{
    // The comparison also turns away a NaN.
    if (Size > 0)
        AddShape(Style, Shape, Position, MakeAxes({Size, 0, 0}, {0, Size, 0}, {0, 0, Size}));
}

void TShapeRenderer::AddAlong(const TShapeStyle& Style, const TUnitShape& Shape, const TSvkPoint& A,
                              const TSvkPoint& B, double Radius)
{
    if (Radius > 0 && TSvkPoint::Distance(A, B) > MinAxisLength)
        AddShape(Style, Shape, A, AxesAlong(B - A, 2 * Radius));
}

void TShapeRenderer::AddRoundedPipe(const TShapeStyle& Style, const TSvkPoint& A, const TSvkPoint& B,
                                    double Radius)
{
    // Tested for the pipe as a whole, since the domes do not depend on its length and would
    // otherwise remain without a tube.
    if (!(Radius > 0 && TSvkPoint::Distance(A, B) > MinAxisLength))
        return;
    AddAlong(Style, UnitTube(FPrecision), A, B, Radius);
    // The dome at A is the one at B turned about X, which keeps its rim on the vertices of the tube.
    const TShapeAxes AtEnd = AxesAlong(2 * Radius * (B - A).Normalized(), 2 * Radius);
    // Reversing two axes is a half turn and keeps the orientation of the triangles; reversing one
    // would mirror the dome and turn it inside out.
    TShapeAxes AtStart = AtEnd;
    for (int Index = 0; Index < 3; ++Index) {
        AtStart.Y[Index] = -AtEnd.Y[Index];
        AtStart.Z[Index] = -AtEnd.Z[Index];
    }
    AddShape(Style, UnitDome(FPrecision), A, AtStart);
    AddShape(Style, UnitDome(FPrecision), B, AtEnd);
}

void TShapeRenderer::AddLine(const TShapeStyle& Style, const TSvkPoint& A, const TSvkPoint& B)
{
    // AddAlong skips a radius of 0, so a line has to pass a positive one.
    AddAlong(Style, UnitSegment(), A, B, 1);
}

TLabel& TShapeRenderer::AddLabel(const TSvkPoint& Position, const QString& Text, Qt::Alignment Alignment,
                                 const TColorTable& Colors)
{
    TLabel& Label = FLabels.emplace_back();
    Label.Position = Position;
    Label.Text = Text;
    Label.Alignment = Alignment;
    Label.TextColor = Colors(clPenColor);
    Label.BoxColor = Colors(clHintBoxBg);
    Label.Order = FOrder;
    return Label;
}
