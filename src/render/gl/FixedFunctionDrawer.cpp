/*
 * Draws batches with the fixed functions of OpenGL 1.1, either directly or through display lists
 * kept in the batch's cache. Draw sets the state and matrices and passes on to DrawGeometry, for a
 * shading by way of DrawShading and its two passes. DrawGeometry runs or compiles Send, which ends
 * in the SendPlain or SendShape of the immediate or the array drawer. A list keeps what Send read
 * when it was compiled, so anything that can change there has to be part of the list's key.
 * BeginFrame pushes both matrices and EndFrame pops them, so the two calls belong together.
 */
#include "render/gl/FixedFunctionDrawer.h"

#include "core/tasks/Tasks.h"
#include "platform/SvkException.h"

#include <QOpenGLContext>
#include <QOpenGLVersionFunctionsFactory>
#include <QPointer>
#include <QScopeGuard>

#include <optional>
#include <tuple>

namespace {
class EOpenGLProfile : public ESvkException
{
    using ESvkException::ESvkException;
};

QOpenGLFunctions_1_1& FixedFunctions(QOpenGLContext& Context)
{
    // Null where the context does not offer these functions, as in a core profile. The exception
    // then leaves the drawer's constructor.
    auto* Functions = QOpenGLVersionFunctionsFactory::get<QOpenGLFunctions_1_1>(&Context);
    if (!Functions)
        throw EOpenGLProfile(QStringLiteral("This OpenGL context draws with shaders only."));
    return *Functions;
}

// A display list and the values that were compiled into it. Another key compiles it again.
struct TDisplayList : TGpuCache
{
    using TKey = std::tuple<std::uint32_t, std::uint32_t, TShapeScale, const TUnitShape*, double, double>;

    // Needs a current context, which owns the new list name and is remembered for the destructor.
    explicit TDisplayList(QOpenGLFunctions_1_1& Functions)
        : GL(Functions), List(Functions.glGenLists(1)), Context(QOpenGLContext::currentContext())
    {
    }
    ~TDisplayList() override
    {
        // In another context the same name is another list.
        if (Context && Context == QOpenGLContext::currentContext())
            GL.glDeleteLists(List, 1);
    }

    QOpenGLFunctions_1_1& GL;
    const GLuint List;
    // Becomes null when the context is destroyed, so the destructor never compares with a dangling
    // pointer.
    QPointer<QOpenGLContext> Context;
    std::optional<TKey> Key; // none while it is incomplete
};

// One list for the image and one for picking: both are in use while the mouse moves over a view.
struct TDisplayLists : TGpuCache
{
    std::unique_ptr<TDisplayList> Image, Ids;
};

// One per corner.
std::vector<float> TextureCoordinates(const TPlotRecContourTris& Shading)
{
    const TContourBands Bands = Shading.Bands();
    std::vector<float> Result(Shading.Values().size());
    ParallelFor(
        Shading.Count(),
        [&](std::int64_t First, std::int64_t End) {
            // Triangle 2 fills the elements 6 to 8, so the tasks write to separate places.
            for (std::int64_t Index = First; Index < End; ++Index)
                std::ranges::copy(Bands.TextureCoordinates(Shading.CornerValues(Index)), &Result[3 * Index]);
        },
        10000);
    return Result;
}
} // namespace

TFixedFunctionDrawer::TFixedFunctionDrawer(QOpenGLContext& Context, bool UsesLists)
    : TBatchDrawer(Context), Fixed(FixedFunctions(Context)), FUsesLists(UsesLists)
{
}

void TFixedFunctionDrawer::BeginFrame(const TFrame& Frame)
{
    TBatchDrawer::BeginFrame(Frame);
    Fixed.glMatrixMode(GL_PROJECTION);
    Fixed.glPushMatrix();
    Fixed.glMatrixMode(GL_MODELVIEW);
    Fixed.glPushMatrix();
    // OpenGL transforms a light's position by the modelview matrix current at that call. The view
    // must therefore be loaded before GL_POSITION is set below, and the matrices of the batches do
    // not move the light later.
    Fixed.glLoadMatrixd(Frame.View.ModelView.Data());

    const auto SetGray = [](double Value) {
        return std::array<float, 4>{float(Value), float(Value), float(Value), 1};
    };
    Fixed.glLightModelfv(GL_LIGHT_MODEL_AMBIENT, SetGray(Frame.Ambient).data());
    Fixed.glLightfv(GL_LIGHT0, GL_DIFFUSE, SetGray(Frame.Diffuse).data());
    // The ambient part comes from the light model alone, so the light itself adds none.
    Fixed.glLightfv(GL_LIGHT0, GL_AMBIENT, SetGray(0).data());
    Fixed.glLightfv(GL_LIGHT0, GL_SPECULAR, SetGray(0).data());
    // A fourth component of 0 makes this a direction, the same for all vertices, and not a point.
    const float Position[] = {float(Frame.Light.X), float(Frame.Light.Y), float(Frame.Light.Z), 0};
    Fixed.glLightfv(GL_LIGHT0, GL_POSITION, Position);
    Fixed.glEnable(GL_LIGHT0);
    // SendInstances scales shapes through the matrix, and their normals with them; this brings the
    // normals back to unit length.
    Fixed.glEnable(GL_NORMALIZE);
    // Lets glColor set the material, so lit items take their colour in the same way as unlit ones.
    Fixed.glColorMaterial(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE);
    Fixed.glEnable(GL_COLOR_MATERIAL);
}

void TFixedFunctionDrawer::EndFrame()
{
    Fixed.glDisable(GL_LIGHTING);
    Fixed.glDisable(GL_LINE_STIPPLE);
    // Draw may have switched it off for a last batch of lines.
    Fixed.glEnable(GL_MULTISAMPLE);
    Fixed.glDepthRange(0, 1);
    Fixed.glMatrixMode(GL_PROJECTION);
    Fixed.glPopMatrix();
    // Modelview comes last, so that it is left as the current matrix mode, which is OpenGL's
    // default.
    Fixed.glMatrixMode(GL_MODELVIEW);
    Fixed.glPopMatrix();
}

void TFixedFunctionDrawer::Draw(TBatch& Batch)
{
    const double Opacity = Batch.OpacityIn(FFrame);
    if (Batch.ItemCount() == 0 || Opacity == 0)
        return;
    SetState(Batch.State, Opacity);
    // Better a jagged line than a missing one.
    SetEnabled(GL_MULTISAMPLE, !(LosesLines() && IsLine(Batch)));
    const std::uint16_t Pattern = IsPicking() ? 0xFFFF : StipplePattern(Batch.State.LineStyle);
    SetEnabled(GL_LINE_STIPPLE, Pattern != 0xFFFF);
    // The factor repeats each bit of the pattern: at a pixel ratio of 2 a dash of four bits is 8
    // pixels long. Fractions are cut off, and a ratio below 1 counts as 1.
    Fixed.glLineStipple(GLint(std::max(1.0, FFrame.PixelRatio)), Pattern);
    SetEnabled(GL_LIGHTING, IsLit(Batch));
    Fixed.glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, Batch.State.IsTwoSided);
    // Smooth shading carries the light across a face with a normal per corner. Unlit items have
    // one colour, and flat shading passes it on without interpolation, which keeps ids exact.
    Fixed.glShadeModel(IsLit(Batch) ? GL_SMOOTH : GL_FLAT);
    LoadMatrices(Batch);
    if (HasBands(Batch))
        DrawShading(Batch);
    else
        DrawGeometry(Batch);
}

void TFixedFunctionDrawer::LoadMatrices(const TBatch& Batch)
{
    // OpenGL converts both matrices to floats, so all translations go into one of them, where those of map
    // coordinates cancel in double precision. Lighting needs only the rotation.
    TMatrix4 ModelView = FFrame.View.ModelViewFrom(Batch.Origin);
    // The modelview matrix is a translation T after a linear part R. Moving T over to the
    // projection P leaves the product P T R as it was.
    const TSvkPoint Offset{ModelView.At(0, 3), ModelView.At(1, 3), ModelView.At(2, 3)};
    for (int Row = 0; Row < 3; ++Row)
        ModelView.At(Row, 3) = 0;
    TMatrix4 Projection = FFrame.View.Projection * TMatrix4::Translation(Offset);
    if (!FFrame.Is3D) {
        // z is the order of the record; 2 d - 1 converts a depth to clip coordinates. The z of a
        // shape is no order: SendInstances sets its depth.
        for (int Column = 0; Column < 4; ++Column)
            Projection.At(2, Column) = 0;
        Projection.At(2, 2) = Batch.Shape ? 0 : 2 * Batch.DepthPerOrder;
        // With a Depth of 0.5, a DepthPerOrder of 0.001 and a z of 10, the clip coordinate is 0.02
        // + 0, which is a window depth of 0.51.
        Projection.At(2, 3) = 2 * Batch.Depth - 1;
    }
    Fixed.glMatrixMode(GL_PROJECTION);
    Fixed.glLoadMatrixd(Projection.Data());
    // SendInstances pushes and multiplies the current matrix, so modelview has to be the mode left
    // behind here.
    Fixed.glMatrixMode(GL_MODELVIEW);
    Fixed.glLoadMatrixd(ModelView.Data());
}

// A texture cannot choose between its own colour and the vertex colour, so the bands and the outside are
// drawn in two passes, each with the other's texels cleared.
void TFixedFunctionDrawer::DrawShading(TBatch& Batch)
{
    const TContourBands Bands = Batch.Shading->Bands();
    const auto DrawWith = [&](auto TexelOf) {
        std::vector<std::uint32_t> Texels(Bands.Texels().size());
        std::ranges::transform(Bands.Texels(), Texels.begin(), TexelOf);
        // A pass with nothing but clear texels would show nothing, so its geometry is not sent.
        if (std::ranges::count(Texels, TContourBands::ClearTexel) == std::ssize(Texels))
            return;
        // The variable keeps the texture alive until DrawGeometry has run.
        const auto Texture = BindLookupTexture(Texels);
        DrawGeometry(Batch);
    };
    // Saves the switches, the texture environment and the material that both passes change. The
    // guard brings them back also when sending throws.
    Fixed.glPushAttrib(GL_ENABLE_BIT | GL_TEXTURE_BIT | GL_LIGHTING_BIT);
    const auto Restore = qScopeGuard([this] { Fixed.glPopAttrib(); });
    Fixed.glEnable(GL_TEXTURE_1D);
    Fixed.glEnable(GL_ALPHA_TEST);
    // Discards the cleared texels, so that a pass leaves neither colour nor depth where the other
    // one draws.
    Fixed.glAlphaFunc(GL_GREATER, 0);

    // The outside becomes white, and white times the vertex colour leaves the item's own colour.
    Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    DrawWith([](std::uint32_t Texel) {
        return Texel == TContourBands::OutsideTexel ? 0xFFFFFFFF : TContourBands::ClearTexel;
    });

    // Lighting can exceed 1 and is clamped before texturing: light a gray of 1/2 and double the product.
    const float Gray[] = {0.5f, 0.5f, 0.5f, Batch.Alpha / 255.0f};
    // Must come before glMaterialfv: while colour material is on, the glColor calls of the
    // geometry would overwrite the gray.
    Fixed.glDisable(GL_COLOR_MATERIAL);
    Fixed.glMaterialfv(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE, Gray);
    Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_COMBINE);
    Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_COMBINE_RGB, GL_MODULATE);
    Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_SOURCE0_RGB, GL_TEXTURE);
    Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_COMBINE_ALPHA, GL_MODULATE);
    // A light of 1.2 turns the gray into 0.6; times a texel of 0.5 that is 0.3, doubled 0.6, which
    // is 0.5 times 1.2. Lighting white instead would be clamped to 1 and give 0.5.
    Fixed.glTexEnvf(GL_TEXTURE_ENV, GL_RGB_SCALE, 2);
    DrawWith([](std::uint32_t Texel) {
        return Texel == TContourBands::OutsideTexel ? TContourBands::ClearTexel : Texel;
    });
}

void TFixedFunctionDrawer::DrawGeometry(TBatch& Batch)
{
    if (!FUsesLists) {
        Send(Batch);
        return;
    }
    if (!Batch.GpuCache)
        Batch.GpuCache = std::make_unique<TDisplayLists>();
    auto& Lists = static_cast<TDisplayLists&>(*Batch.GpuCache);
    auto& Compiled = IsPicking() ? Lists.Ids : Lists.Image;
    const bool HasShape = bool(Batch.Shape);
    // Parts that do not matter to this batch are held at 0 or null, so that their changes cause no
    // compiling. The depths count only for shapes in 2D, because SendInstances writes them into
    // the list; those of a plain batch are in the projection matrix, which is loaded outside it.
    const TDisplayList::TKey Key{IsPicking() ? Batch.FirstId : 0,
                                 HasBands(Batch) ? Batch.Shading->BandRevision() : 0,
                                 HasShape ? TShapeScale::Of(Batch.ShapeUnit, FFrame) : TShapeScale(),
                                 HasShape ? &Batch.Shape(FFrame.Precision) : nullptr,
                                 HasShape && !FFrame.Is3D ? Batch.Depth : 0,
                                 HasShape && !FFrame.Is3D ? Batch.DepthPerOrder : 0};
    if (!Compiled || Compiled->Key != Key) {
        if (!Compiled)
            Compiled = std::make_unique<TDisplayList>(Fixed);
        // The key stays empty until Send has finished. If it throws, the next call finds no match
        // and compiles the list again.
        Compiled->Key.reset();
        Fixed.glNewList(Compiled->List, GL_COMPILE);
        // Closes the list at the end of this block, also after an exception, and thus before
        // glCallList.
        const auto End = qScopeGuard([this] { Fixed.glEndList(); });
        Send(Batch);
        Compiled->Key = Key;
    }
    // GL_COMPILE only records, so a list that was just compiled still has to be called.
    Fixed.glCallList(Compiled->List);
}

void TFixedFunctionDrawer::Send(const TBatch& Batch)
{
    if (Batch.Shape) {
        SendInstances(Batch);
        return;
    }
    // A single normal is set once and stays current for all corners that follow.
    if (Batch.Normals.size() == 3)
        Fixed.glNormal3fv(Batch.Normals.data());
    // The temporary vector lives until SendPlain returns, and the span that SendPlain receives
    // must not be kept longer.
    SendPlain(Batch, HasBands(Batch) ? TextureCoordinates(*Batch.Shading) : std::vector<float>());
}

void TFixedFunctionDrawer::SendInstances(const TBatch& Batch)
{
    const TUnitShape& Shape = Batch.Shape(FFrame.Precision);
    const auto Scale = TShapeScale::Of(Batch.ShapeUnit, FFrame);
    for (std::size_t Index = 0; Index < Batch.Instances.size(); ++Index) {
        const TSymbolInstance& Instance = Batch.Instances[Index];
        const TShapeAxes Axes = Batch.Axes.empty() ? TShapeAxes() : Batch.Axes[Index];
        // With suOneSymbol the size stored in the instance is ignored.
        const float Size = Batch.ShapeUnit == suOneSymbol ? 1 : Instance.RelativeSize;
        const float X = Scale.WidthOf(Size), Y = X, Z = Scale.Along * Size;
        // OpenGL reads this column by column: the three scaled axes, then the place. X and Y share
        // the width, and Z has the length.
        const float Matrix[] = {X * Axes.X[0], X * Axes.X[1], X * Axes.X[2], 0, //
                                Y * Axes.Y[0], Y * Axes.Y[1], Y * Axes.Y[2], 0, //
                                Z * Axes.Z[0], Z * Axes.Z[1], Z * Axes.Z[2], 0, //
                                Instance.X,    Instance.Y,    Instance.Z,    1};
        if (!FFrame.Is3D) {
            // The whole shape lies at the depth of its record.
            const double Depth = Batch.Depth + Batch.DepthPerOrder * Instance.Z;
            // With near equal to far, any z lands on this one depth. A Depth of 0.5, a
            // DepthPerOrder of 0.001 and an order of 10 give 0.51, the same as for a plain batch.
            Fixed.glDepthRange(Depth, Depth);
        }
        const std::uint32_t Id = Batch.FirstId + std::uint32_t(Index);
        // The four bytes of the id are sent as if they were a colour.
        Fixed.glColor4ubv(IsPicking() ? reinterpret_cast<const GLubyte*>(&Id) : Instance.RGBA);
        Fixed.glPushMatrix();
        Fixed.glMultMatrixf(Matrix);
        SendShape(Shape);
        Fixed.glPopMatrix();
    }
    // Later batches need the full range again; the last instance left it at a single depth.
    if (!FFrame.Is3D)
        Fixed.glDepthRange(0, 1);
}

void TFixedFunctionDrawer::DrawLabels(const TBatchState& State, std::span<const float> Vectors,
                                      std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                                      const QImage& Atlas)
{
    SetState(State);
    BindAtlas(Atlas);
    Fixed.glDisable(GL_LIGHTING);
    Fixed.glMatrixMode(GL_PROJECTION);
    // Overwrites the matrices of the frame. The next Draw loads its own, and EndFrame restores
    // those from before it.
    Fixed.glLoadMatrixd(TMatrix4::Ortho(0, FFrame.View.Width, 0, FFrame.View.Height, 0, -1).Data());
    Fixed.glMatrixMode(GL_MODELVIEW);
    Fixed.glLoadIdentity();
    Fixed.glEnable(GL_TEXTURE_2D);
    // For an image the texel replaces the vertex colour, so labels look as they do in the atlas.
    Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, IsPicking() ? GL_COMBINE : GL_REPLACE);
    Fixed.glAlphaFunc(GL_GEQUAL, 0.0625f);
    if (IsPicking()) {
        // The lower bytes of an id come from the corner. Its highest one is the texel's alpha, raised to
        // the full 255 where there is something to see.
        Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_COMBINE_RGB, GL_REPLACE);
        Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_SOURCE0_RGB, GL_PRIMARY_COLOR);
        Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_COMBINE_ALPHA, GL_REPLACE);
        Fixed.glTexEnvi(GL_TEXTURE_ENV, GL_SOURCE0_ALPHA, GL_TEXTURE);
        // A texel alpha of 0.25 or more is scaled to 1 and clamped there, and passes the test for
        // 1 below. An alpha of 0.2 becomes 0.8 and is discarded, so no id is written with a
        // partial highest byte.
        Fixed.glTexEnvf(GL_TEXTURE_ENV, GL_ALPHA_SCALE, 4);
        Fixed.glAlphaFunc(GL_GEQUAL, 1);
        // Interpolating between corners could change the bytes of an id.
        Fixed.glShadeModel(GL_FLAT);
        Fixed.glEnableClientState(GL_COLOR_ARRAY);
        Fixed.glColorPointer(4, GL_UNSIGNED_BYTE, 0, Ids.data());
    }
    Fixed.glEnable(GL_ALPHA_TEST);
    Fixed.glEnableClientState(GL_VERTEX_ARRAY);
    Fixed.glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    Fixed.glVertexPointer(3, GL_FLOAT, 0, Vectors.data());
    Fixed.glTexCoordPointer(2, GL_FLOAT, 0, TexCoords.data());
    Fixed.glDrawArrays(GL_TRIANGLES, 0, GLsizei(Vectors.size() / 3));
    Fixed.glDisableClientState(GL_COLOR_ARRAY);
    Fixed.glDisableClientState(GL_TEXTURE_COORD_ARRAY);
    Fixed.glDisableClientState(GL_VERTEX_ARRAY);
    // DrawShading combines texture and light as well but does not set this scale, so a 4 left here
    // would make transparent bands too opaque.
    Fixed.glTexEnvf(GL_TEXTURE_ENV, GL_ALPHA_SCALE, 1);
    Fixed.glDisable(GL_ALPHA_TEST);
    Fixed.glDisable(GL_TEXTURE_2D);
}

void TImmediateDrawer::SendPlain(const TBatch& Batch, std::span<const float> TexCoords)
{
    // Without lighting, as in picking, normals have no effect and are left out.
    const bool HasNormals = IsLit(Batch) && Batch.HasNormalPerCorner();
    const int Corners = CornersOf(Batch.Primitive);
    Fixed.glBegin(DrawMode(Batch.Primitive));
    for (std::size_t Item = 0; Item < Batch.ItemCount(); ++Item) {
        const std::uint32_t Color = ColorOrId(Batch, Item);
        // The colour stays current for all corners of the item, so it is sent once per item.
        Fixed.glColor4ubv(reinterpret_cast<const GLubyte*>(&Color));
        for (std::size_t Corner = Item * Corners; Corner < (Item + 1) * Corners; ++Corner) {
            if (HasNormals)
                Fixed.glNormal3fv(&Batch.Normals[Corner * 3]);
            if (!TexCoords.empty())
                Fixed.glTexCoord1f(TexCoords[Corner]);
            // glVertex completes a corner with the current normal and texture coordinate, so it
            // has to come after both.
            Fixed.glVertex3fv(&Batch.Vectors[Corner * 3]);
        }
    }
    Fixed.glEnd();
}

void TImmediateDrawer::SendShape(const TUnitShape& Shape)
{
    Fixed.glBegin(DrawMode(Shape.Primitive));
    // Each index picks the normal and the vector of the same vertex; the colour is the one that
    // SendInstances has set.
    for (std::uint32_t Index : Shape.Indices) {
        if (!Shape.Normals.empty())
            Fixed.glNormal3fv(&Shape.Normals[Index * 3]);
        Fixed.glVertex3fv(&Shape.Vectors[Index * 3]);
    }
    Fixed.glEnd();
}

void TArrayDrawer::SendPlain(const TBatch& Batch, std::span<const float> TexCoords)
{
    // Must outlive glDrawArrays, which reads the arrays at that call. A display list copies the
    // data while it is compiled, so nothing has to stay after that.
    const std::vector<std::uint32_t> Colors = CornerColors(Batch);
    if (IsLit(Batch) && Batch.HasNormalPerCorner()) {
        Fixed.glEnableClientState(GL_NORMAL_ARRAY);
        Fixed.glNormalPointer(GL_FLOAT, 0, Batch.Normals.data());
    }
    if (!TexCoords.empty()) {
        Fixed.glEnableClientState(GL_TEXTURE_COORD_ARRAY);
        Fixed.glTexCoordPointer(1, GL_FLOAT, 0, TexCoords.data());
    }
    Fixed.glEnableClientState(GL_VERTEX_ARRAY);
    Fixed.glEnableClientState(GL_COLOR_ARRAY);
    Fixed.glVertexPointer(3, GL_FLOAT, 0, Batch.Vectors.data());
    Fixed.glColorPointer(4, GL_UNSIGNED_BYTE, 0, Colors.data());
    Fixed.glDrawArrays(DrawMode(Batch.Primitive), 0, GLsizei(Batch.Vectors.size() / 3));
    // Arrays are switched off whether or not they were used. A colour array left on would override
    // the glColor of SendInstances in a later SendShape, and its pointer would lead to freed
    // memory.
    Fixed.glDisableClientState(GL_TEXTURE_COORD_ARRAY);
    Fixed.glDisableClientState(GL_COLOR_ARRAY);
    Fixed.glDisableClientState(GL_VERTEX_ARRAY);
    Fixed.glDisableClientState(GL_NORMAL_ARRAY);
}

void TArrayDrawer::SendShape(const TUnitShape& Shape)
{
    Fixed.glEnableClientState(GL_VERTEX_ARRAY);
    Fixed.glVertexPointer(3, GL_FLOAT, 0, Shape.Vectors.data());
    if (!Shape.Normals.empty()) {
        Fixed.glEnableClientState(GL_NORMAL_ARRAY);
        Fixed.glNormalPointer(GL_FLOAT, 0, Shape.Normals.data());
    }
    // Vectors, normals and indices are read straight from the shape in main memory during this
    // call.
    Fixed.glDrawElements(DrawMode(Shape.Primitive), GLsizei(Shape.Indices.size()), GL_UNSIGNED_INT,
                         Shape.Indices.data());
    Fixed.glDisableClientState(GL_NORMAL_ARRAY);
    Fixed.glDisableClientState(GL_VERTEX_ARRAY);
}
