#pragma once

#include "core/math/Box.h"
#include "platform/SvkException.h"
#include "render/camera/ViewTransform.h"

#include <QRectF>
#include <Qt>

#include <functional>
#include <memory>
#include <vector>

class QXmlStreamWriter;
class TXmlNode;

class EPlotWorld : public ESvkException
{
    using ESvkException::ESvkException;
};

// A zoom that can be returned to: the factor (1 shows the whole model) and the point it was centred on.
struct TZoomInfo
{
    TSvkPoint Offset{0.5, 0.5, 0.5};
    double Factor = 1;
};

// A rectangle of the model plane; Top is the smaller Y.
struct TRRect
{
    double Left = 0, Top = 0, Right = 1, Bottom = 1;
};

// The camera of one view: what part of the model is seen, from where. Angles are radians.
class TPlotWorld
{
public:
    virtual ~TPlotWorld() = default;
    virtual std::unique_ptr<TPlotWorld> Clone() const = 0;
    // Copies the camera of another world of the same kind, without its zoom history; other kinds are
    // ignored.
    virtual void Assign(const TPlotWorld& Source) = 0;

    // ---- For the renderer ----
    virtual bool Is3D() const { return true; }
    // The vertical axis of the model is Z instead of Y.
    virtual bool IsZUp() const { return false; }
    // In a 2D view the clip planes make room for symbols of SymbolDrawFactor.
    virtual TViewTransform ViewTransform(double SymbolDrawFactor = 0) const = 0;
    // The direction towards the light; its length is the model's diagonal.
    virtual TSvkPoint GetLightPosition() const = 0;
    bool Changed() const { return FChanged; }         // since the last draw
    bool ZoomChanged() const { return FZoomChanged; } // since zoom-dependent records were prepared
    void SetChanged(bool Value) { FChanged = Value; }
    void SetZoomChanged(bool Value) { FZoomChanged = Value; }

    // ---- The model and the drawing surface ----
    const TBox& BoundingBox() const { return FBoundingBox; }
    // Looks at the middle of the new box when the model moved by more than a tenth of its size.
    void SetBoundingBox(const TBox& Value);
    // Except for the next box: the camera was placed before there was a scene.
    void KeepCenter() { FKeepsCenter = true; }
    // The same for a scene that moves as a whole: what is in the middle stays there.
    void MoveCenter(const TSvkPoint& Shift)
    {
        SetCenter(Center() + Shift);
        KeepCenter();
    }
    double MeshDiag() const { return FMeshDiag; } // symbols and texts are sized by it
    void SetMeshDiag(double Value);
    int DrawingWidth() const { return FDrawingWidth; }
    int DrawingHeight() const { return FDrawingHeight; }
    void SetDrawingSize(int Width, int Height); // pixels of the device
    double Aspect() const;                      // width / height; 1 without a surface

    // ---- Moving ----
    // Fractions of the width and height of the view.
    virtual void Pan(double X, double Y) = 0;
    // Pans until a point of the model is seen at a pixel, counted from the upper left corner.
    void PanPointTo(const TSvkPoint& Point, double X, double Y);
    // Fractions of a half turn; a 2D view pans.
    virtual void Rotate(double X, double Y) = 0;
    virtual void SetViewPoint(double /*Angle1*/, double /*Angle2*/) {}
    virtual void TopView() {}
    virtual void Set3DCamera(const TSvkPoint& /*CameraPos*/, const TSvkPoint& /*LookAtPoint*/,
                             const TSvkPoint& /*ViewUpVector*/, double /*FieldOfView*/)
    {
    }
    virtual void SetViewPort2D(const TSvkPoint& /*TopLeft*/, const TSvkPoint& /*BottomRight*/) {}
    virtual double Alpha_1() const { return 0; }
    virtual double Alpha_2() const { return 0; }
    virtual TSvkPoint CamPosition() const { return {}; }
    virtual TRRect GetViewRect() const { return {}; }

    // ---- Zooming ----
    const TZoomInfo& ZoomInfo() const { return FZoomInfo; }
    // The factor that holds on the present drawing surface.
    virtual double ShownFactor() const { return FZoomInfo.Factor; }
    void Zoom(double Factor);
    // Fills the view with a rectangle of it, in logical pixels. A very small one counts as a click and zooms
    // in a step.
    virtual void ApplyZoom(const QRectF& ZoomRect, const QRectF& ClientRect) = 0;
    static bool IsClick(const QRectF& ZoomRect);
    void BackupZoom();
    // Back to the last smaller factor. At the end of the history it resets the zoom and returns false.
    bool ZoomPrevious();
    virtual void ResetZoom();
    bool IsZoomOutAvailable() const;
    bool IsCompleteZoomOut() const { return FZoomInfo.Factor <= 1; }

    // ---- Input ----
    // Arrow keys rotate (with Ctrl: pan), plus and minus of the keypad zoom. True when the key was used.
    bool KeyDown(int Key, Qt::KeyboardModifiers Modifiers);
    // 120 per notch, negative zooms in. LinesPerNotch is the user's setting for wheels.
    void MouseWheel(int WheelDelta, int LinesPerNotch = 3);

    // ---- Storage: the element "PlotWorld" ----
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Finds the element below Root. What is missing, or no number, stays as it is.
    void LoadFromXML(const TXmlNode& Root);

protected:
    static constexpr double MaxFactor = 19000;
    // False for NaN and for the huge coordinates of damaged files and messages, which would leave the view
    // empty.
    static bool IsInReach(double Coordinate) { return std::abs(Coordinate) < 1e12; }
    static bool IsInReach(const TSvkPoint& P) { return IsInReach(P.X) && IsInReach(P.Y) && IsInReach(P.Z); }

    // The point that the zoom is centred on.
    virtual TSvkPoint Center() const = 0;
    virtual void SetCenter(const TSvkPoint& Value) = 0;
    // Before the user moves on from what he sees.
    virtual void TakeShownFactor() {}
    // After the factor changed by keys or wheel.
    virtual void FactorChanged() { SetChanged(true); }
    static constexpr double ClickStep = 1 / 0.7;
    void MultiplyFactor(double Step);
    void AssignBase(const TPlotWorld& Source);
    // Calls Visit for every stored value, in file order. Serves both reading and writing.
    using TVisitValue = std::function<void(const char* Name, double& Value)>;
    virtual void VisitValues(const TVisitValue& Visit) = 0;
    virtual void Loaded() {}

    TBox FBoundingBox;
    double FMeshDiag = 0;
    int FDrawingWidth = 0;
    int FDrawingHeight = 0;
    TZoomInfo FZoomInfo;

private:
    void VisitZoom(const TVisitValue& Visit);

    std::vector<TZoomInfo> FZoomInfoList;
    bool FChanged = false;
    bool FZoomChanged = false;
    bool FKeepsCenter = false;
};

// The camera of 3D models whose vertical axis is Y. It orbits a look-at point by azimuth and elevation, at a
// distance that follows the model's size. The elevation stops at the poles, so the view never rolls.
class TPlotWorldGimbleLock : public TPlotWorld
{
public:
    TPlotWorldGimbleLock();

    std::unique_ptr<TPlotWorld> Clone() const override;
    void Assign(const TPlotWorld& Source) override;

    TViewTransform ViewTransform(double SymbolDrawFactor = 0) const override;
    TSvkPoint GetLightPosition() const override;
    // Vertical field of view at zoom factor 1.
    double FOV() const;
    void GetClipPlanes(double& ClipNear, double& ClipFar) const;
    const TSvkPoint& LookAtPoint() const { return FLookAtPoint; }
    TSvkPoint CamPosition() const override { return FCamPosition; }
    const TSvkPoint& VUV() const { return FVUV; } // view-up vector

    void Pan(double X, double Y) override;
    void Rotate(double X, double Y) override;
    // (0, 0) looks at the front, (0, -pi/2) from above.
    void SetViewPoint(double Angle1, double Angle2) override;
    void TopView() override;
    void Set3DCamera(const TSvkPoint& CameraPos, const TSvkPoint& LookAtPoint, const TSvkPoint& ViewUpVector,
                     double FieldOfView) override;
    // Alpha_1 - pi/2 and -Alpha_2 are the angles of SetViewPoint.
    double Alpha_1() const override { return FAlpha_1 - AzimuthOffset(); }
    double Alpha_2() const override { return FAlpha_2; }

    void ApplyZoom(const QRectF& ZoomRect, const QRectF& ClientRect) override;
    void ResetZoom() override;

protected:
    // From axes with Y up to the model's axes.
    virtual TSvkPoint ToModelAxes(const TSvkPoint& V) const { return V; }
    virtual double AzimuthOffset() const { return 0; }
    TSvkPoint Center() const override { return FLookAtPoint; }
    void SetCenter(const TSvkPoint& Value) override;
    void VisitValues(const TVisitValue& Visit) override;
    void Loaded() override { SetAlpha_2(FAlpha_2); }
    void SetAlpha_1(double Value);
    void SetAlpha_2(double Value);
    // Camera position and view-up vector from the angles.
    void UpdateCamera();

private:
    double FAlpha_1 = 0;
    double FAlpha_2 = 0;
    TSvkPoint FLookAtPoint;
    TSvkPoint FCamPosition;
    TSvkPoint FVUV{0, 0, 1};
    // A field of view taken over from the input program because it shows more than the whole model.
    bool FGotCameraFromInput = false;
    double FFixedFoV = 0;
};

// The same for models whose vertical axis is Z.
class TPlotWorldGimbleLockZTop : public TPlotWorldGimbleLock
{
public:
    TPlotWorldGimbleLockZTop();
    std::unique_ptr<TPlotWorld> Clone() const override;
    bool IsZUp() const override { return true; }

protected:
    TSvkPoint ToModelAxes(const TSvkPoint& V) const override { return {V.Z, V.X, V.Y}; }
    double AzimuthOffset() const override;
};

// The view of 2D projects: a rectangle of the X-Y plane. On a surface of another shape (paper, a picture,
// another window or screen) it shows at least what was seen of the model.
class TPlotWorld2D : public TPlotWorld
{
public:
    std::unique_ptr<TPlotWorld> Clone() const override;
    void Assign(const TPlotWorld& Source) override;

    bool Is3D() const override { return false; }
    TViewTransform ViewTransform(double SymbolDrawFactor = 0) const override;
    TSvkPoint GetLightPosition() const override;
    // What is seen: at factor 1 the model with a margin of a tenth on each side.
    TRRect GetViewRect() const override;
    const TSvkPoint& CenterView() const { return FCenterView; }
    double ShownFactor() const override;

    void Pan(double X, double Y) override;
    void Rotate(double X, double Y) override { Pan(X, Y); }
    // Fits a rectangle of the model; a rectangle of another shape is cropped.
    void SetViewPort2D(const TSvkPoint& TopLeft, const TSvkPoint& BottomRight) override;
    void ApplyZoom(const QRectF& ZoomRect, const QRectF& ClientRect) override;

protected:
    TSvkPoint Center() const override { return FCenterView; }
    void SetCenter(const TSvkPoint& Value) override { FCenterView = {Value.X, Value.Y, 0}; }
    void TakeShownFactor() override;
    void FactorChanged() override;
    void VisitValues(const TVisitValue& Visit) override;

private:
    // Width and height of the unzoomed view on a surface of this shape.
    TSvkPoint ViewSize(double Aspect) const;
    double SeenAspect() const { return FSeenAspect > 0 ? FSeenAspect : Aspect(); }

    TSvkPoint FCenterView;
    double FSeenAspect = 0; // of the surface for which the view was chosen; 0 while it is this one
};
