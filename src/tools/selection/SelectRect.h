#pragma once

#include "core/Colours.h"
#include "tools/ManipulatorUserIO.h"
#include "tools/selection/SelectionVolume.h"

#include <vector>

// The tools that act on what lies in a rectangle dragged with the left button. From left to right it takes
// what lies wholly inside; from right to left also what it crosses.
class TManipulatorSelectRect : public TManipulatorUserIO
{
public:
    void Paint() override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

protected:
    struct TDrag
    {
        TSelectionVolume Volume;
        bool TakesCrossing;
        Qt::KeyboardModifiers Shift; // at the press
    };

    TManipulatorSelectRect(TVisualizationData& VisualizationData, TColor RectangleColor)
        : TManipulatorUserIO(VisualizationData), FRectangleColor(RectangleColor)
    {
    }
    // At the release. There is no Drag unless the rectangle is more than a pixel wide and high.
    virtual void Finish(const std::optional<TDrag>& Drag) = 0;

private:
    QRect RectTo(const QPoint& Position) const;

    TColor FRectangleColor;
};

// Hides the soil in the rectangle; with Ctrl, all other soil. Fires OnUpdate.
class TManipulatorSoilSelectRect final : public TManipulatorSelectRect
{
public:
    explicit TManipulatorSoilSelectRect(TVisualizationData& VisualizationData);
    QString IconName() const override { return QStringLiteral("tool-soil-rectangle"); }
    QString HintDescription() const override;

private:
    void Finish(const std::optional<TDrag>& Drag) override;
    std::vector<int> ElementsToHide(const TDrag& Drag) const;
};

// Adds the structures in the rectangle to the selection, hidden ones too, and asks which type is meant when
// there are several. Fires OnSelection if the user wants to view them, then OnFinished.
class TManipulatorStructureSelectRect final : public TManipulatorSelectRect
{
public:
    explicit TManipulatorStructureSelectRect(TVisualizationData& VisualizationData);
    QString IconName() const override { return QStringLiteral("tool-structure-rectangle"); }
    QString HintDescription() const override;

private:
    void Finish(const std::optional<TDrag>& Drag) override;
    std::vector<T3DElemSide> FindStructures(const TDrag& Drag) const;
    void KeepOneType(std::vector<T3DElemSide>& Found);

    bool FNewView = false; // the user's last answer was "View"
};
