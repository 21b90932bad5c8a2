#pragma once

#include "crosssections/CrossSectionPoints.h"
#include "tools/ManipulatorPolyLine.h"

#include <span>

class QWidget;
class TCrossSectionDialog;

// The tools that define a cut, with the mouse or in a floating dialog whose values follow the mouse. Each
// ends by firing OnFinished with a TCrossSectionPoints, or without when the user closes the dialog; whether
// that cuts anything is the handler's concern.
// Owner is the parent of the dialog and outlives the tool.

// The dialog of a cut tool, created when it is first shown.
class TCutToolDialog
{
public:
    TCutToolDialog(std::function<TCrossSectionDialog*()> Create, std::function<void()> OnMakeCrossSection,
                   std::function<void()> OnClosed);
    ~TCutToolDialog();

    // With the project's unit and the letter that the new cut will get. Resets sets all coordinates to 0.
    void Show(const TVisualizationData& Document, bool Resets);
    void Hide();
    // Only after Show.
    TCrossSectionDialog* operator->() const { return FDialog.get(); }

private:
    std::function<TCrossSectionDialog*()> FCreate;
    std::function<void()> FOnMakeCrossSection, FOnClosed;
    std::unique_ptr<TCrossSectionDialog> FDialog;
    TEventLink FUnitsChanged;
};

// ---- A line drawn on the plan, for which the camera looks down ----

class TManipulatorVerticalCS : public TManipulatorPolyLine
{
public:
    TManipulatorVerticalCS(TVisualizationData& VisualizationData, QWidget& Owner);
    QString IconName() const override { return QStringLiteral("tool-cut-vertical"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuCrossSection"); }

    void Activate() override;
    void DeActivate() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;

private:
    void Finish() override;
    void MakeCrossSection(TSvkPoint P1, TSvkPoint P2);
    void TrackMouse();

    TCutToolDialog FCrossSectionsPointsDialog;
};

class TManipulator2DCS final : public TManipulatorVerticalCS
{
public:
    using TManipulatorVerticalCS::TManipulatorVerticalCS;
    QString IconName() const override { return QStringLiteral("tool-cut-2d"); }
    QString HintDescription() const override;

    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
};

// ---- Points that are double-clicked on the model; a drag moves the camera ----

class TManipulatorPointsCS : public TManipulatorPanRotate
{
public:
    void Activate() override;
    void DeActivate() override;
    // Marks the points that are fixed.
    void Paint() override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

protected:
    // The dialog decides how many points there are.
    TManipulatorPointsCS(TVisualizationData& VisualizationData,
                         std::function<TCrossSectionDialog*()> CreateDialog);
    virtual TCrossSectionPoints CrossSectionOf(std::span<const TSvkPoint> Points) const = 0;

    TCutToolDialog FDialog;

private:
    void MakeCrossSection(std::span<const TSvkPoint> Points);

    std::vector<TPickedPlace> FPlaces;
};

class TManipulatorHorizontalCS final : public TManipulatorPointsCS
{
public:
    TManipulatorHorizontalCS(TVisualizationData& VisualizationData, QWidget& Owner);
    QString IconName() const override { return QStringLiteral("tool-cut-horizontal"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuHorizontalCrossSection"); }

    void Activate() override;

private:
    TCrossSectionPoints CrossSectionOf(std::span<const TSvkPoint> Points) const override;
};

class TManipulatorFreeCS final : public TManipulatorPointsCS
{
public:
    TManipulatorFreeCS(TVisualizationData& VisualizationData, QWidget& Owner);
    QString IconName() const override { return QStringLiteral("tool-cut-free"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuDiagonalCrossSection"); }

private:
    TCrossSectionPoints CrossSectionOf(std::span<const TSvkPoint> Points) const override;
};

class TManipulatorTwoPointLineCS final : public TManipulatorPointsCS
{
public:
    TManipulatorTwoPointLineCS(TVisualizationData& VisualizationData, QWidget& Owner);
    QString IconName() const override { return QStringLiteral("tool-cut-line"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuLineCrossSection"); }

private:
    TCrossSectionPoints CrossSectionOf(std::span<const TSvkPoint> Points) const override;
};

// ---- A line over the plane of another cut, by a drag or two clicks ----

class TManipulator3DLineCS final : public TManipulatorUserIO
{
public:
    TManipulator3DLineCS(TVisualizationData& VisualizationData, QWidget& Owner);
    QString IconName() const override { return QStringLiteral("tool-cut-line-drag"); }
    QString HintDescription() const override;

    void Activate() override;
    void DeActivate() override;
    void Paint() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton, const TMouseState&) override {}

private:
    void TrackMouse(const QPoint& Pixel);

    TCutToolDialog FCSTwoPointsDialog;
    std::optional<TPolyLinePoint> FStart;
    TPickedPlace FMousePlace;
};
