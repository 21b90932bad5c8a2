/*
 * Supplies a primitive renderer that exists only in tests, a renderer that adds it to the main
 * layer, and a view with a wall between its shapes and its texts. Make fills the batches and
 * labels once at construction and again whenever FollowCamera finds that the camera has changed
 * sides. Batches and labels only point to their instances, axes and corner view, which the family
 * itself owns. Picking leads back to a TItem, through ItemAt for shapes and through ElemSide for
 * texts.
 */
#pragma once

#include "render/TestView.h"
#include "render/shapes/DigitShapes.h"

// Records of a kind that only the tests have: a family needs nothing but a primitive renderer of its own. It
// draws the unit shapes in a row, writes on a plane and in the air, hides an item from those who look from
// behind, and has a pointer in a corner with a camera of its own.
class TTestFamily : public TBasePlotRecRenderer
{
public:
    enum TItem { HiddenFromBehind, Cylinder, Cone, Sphere, Dome, Line, Number, Pointer, BoxedText, OpenText };

    TTestFamily() { Make(); }

    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay&) const override
    {
        return {T3DElemSide::Link(FBatches[Batch].Instances[Index].ID), {}, {}};
    }

    bool FollowCamera(const TFrame& Frame) override
    {
        // Renewed before the early return, since the pointer has to turn with every movement of
        // the camera. The batch and label see the change through their pointer, without being made
        // again.
        FCornerView = Frame.View;
        // Dropping the translation keeps the pointer in its corner however the camera is moved.
        for (int Row = 0; Row < 3; ++Row)
            FCornerView.ModelView.At(Row, 3) = 0;
        FCornerView.Projection = TMatrix4::Ortho(-2, 8, -2, 8, -2, 2);
        // The share of the model's Y axis that points towards the viewer. If positive, the viewer
        // is on the far side, at large Y.
        const bool IsFromBehind = Frame.View.ModelView.At(2, 1) > 0;
        if (FIsFromBehind == IsFromBehind)
            return false;
        FIsFromBehind = IsFromBehind;
        Make();
        // Tells the caller that batches and labels were replaced; false means they are the same as
        // before.
        return true;
    }

private:
    void Make()
    {
        FBatches.clear();
        FLabels.clear();
        constexpr TColor Color = 0xC08040;
        const TShapeAxes Upright = AxesAlong({0, 0, 1.5}, 1);
        if (!FIsFromBehind) {
            // A tube with rounded ends.
            AddShape(HiddenFromBehind, UnitTube, {0, 0, 0}, Upright, Color);
            AddShape(HiddenFromBehind, UnitDome, {0, 0, 1.5}, AxesAlong({0, 0, 1}, 1), Color);
            AddShape(HiddenFromBehind, UnitDome, {0, 0, 0}, AxesAlong({0, 0, -1}, 1), Color);
        }
        AddShape(Cylinder, UnitCylinder, {2, 0, 0}, Upright, Color);
        AddShape(Cone, UnitCone, {4, 0, 0}, Upright, Color);
        AddShape(Sphere, UnitSphere, {6, 0, 0.75}, Upright, Color);
        AddShape(Dome, UnitDome, {8, 0, 0}, Upright, Color);
        AddShape(Line, UnitSegment(), {10, 0, 1.5}, AxesAlong({0, 0, -1.5}, 1), Color);
        // Applies to the batch AddShape has just added, so it must directly follow that call.
        FBatches.back().State.LineWidth = 20;

        TSvkPoint Place{2, -1, 2};
        // Every digit starts where the one before ends and has the same id, so the number is
        // picked as one item.
        for (QChar Digit : QStringLiteral("38074")) {
            const double Width = DigitTextWidth(Digit);
            AddShape(Number, UnitDigit(Digit), Place, {{float(Width), 0, 0}, {0, 0, 1}, {0, -1, 0}}, 0);
            Place.X += Width;
        }

        AddText(BoxedText, QStringLiteral("O"), {5, 3, 0.5}, 2);
        AddText(OpenText, QStringLiteral("O"), {9, 3, 0.5}, 2);
        FLabels.back().HasBox = false;
        // Lets the letter shine through the wall, which would otherwise cover it from the front.
        FLabels.back().TestsDepth = false;

        AddShape(Pointer, UnitCone, {}, AxesAlong({0, 0, 1}, 0.5), 0x0000FF);
        // Points into this object, so the family must not be copied or moved once made.
        FBatches.back().OwnView = &FCornerView;
        FBatches.back().State.TestsDepth = false;
        AddText(Pointer, QStringLiteral("Z"), {0, 0, 1.2}, 0.5);
        FLabels.back().HasBox = false;
        FLabels.back().OwnView = &FCornerView;
    }

    void AddShape(TItem Item, TShapeRef Shape, const TSvkPoint& Place, const TShapeAxes& Axes, TColor Color)
    {
        TBatch& Batch = FBatches.emplace_back();
        Batch.Shape = Shape;
        Batch.ShapeUnit = suModel;
        Batch.Instances = {&FInstances.emplace_back(Place, Color, 1, Item), 1};
        Batch.Axes = {&FAxes.emplace_back(Axes), 1};
    }

    void AddText(TItem Item, const QString& Text, const TSvkPoint& Place, double Size)
    {
        TLabel& Label = FLabels.emplace_back();
        // Without this pass the text would be drawn but not picked.
        Label.Passes.Include(rqPicking);
        Label.ElemSide = T3DElemSide::Link(Item);
        Label.Text = Text;
        Label.BoxColor = 0xFFFFFF;
        Label.Position = Place;
        Label.ModelSize = Size;
    }

    bool FIsFromBehind = false;
    // A deque does not move its elements when it grows at the end, so the pointers kept by earlier
    // batches stay valid. A vector would break them.
    std::deque<TSymbolInstance> FInstances;
    std::deque<TShapeAxes> FAxes;
    TViewTransform FCornerView;
};

class TTestFamilyRenderer : public TOpenGLRenderer
{
public:
    using TOpenGLRenderer::TOpenGLRenderer;

protected:
    TPlotRecRendererList MakeRenderers(const TPlotLayer& Layer, bool Is3D) const override
    {
        TPlotRecRendererList Result = TOpenGLRenderer::MakeRenderers(Layer, Is3D);
        // Does not ask whether the layer has records, so the family also appears in an empty one.
        if (&Layer == &View().PlotData->Layer(layerMain))
            Result.push_back(std::make_unique<TTestFamily>());
        return Result;
    }
};

// With a wall behind it, as plate 1.
struct TTestFamilyView : TTestView<TPlotWorldGimbleLockZTop, TTestFamilyRenderer>
{
    explicit TTestFamilyView(int Size, TAAModes AAMode = aaNone) : TTestView(Size, AAMode)
    {
        // At Y = 1 the wall is behind the row of shapes at Y = 0 and in front of the texts at Y =
        // 3.
        Data.AddQuad(
            {-1, 1, -1}, {11, 1, -1}, {11, 1, 4}, {-1, 1, 4}, layerGeo,
            {.Color = 0xC8DCDC, .IsTwoSided = true, .Item = {.Side = esPlate, .Elem = 1, .ElemNo = 1}});
        Fit();
    }
};
