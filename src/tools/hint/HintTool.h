#pragma once

#include "loading/projects/WantedResults.h"
#include "tools/CameraTools.h"

#include <QTimer>

class QWidget;
class TFormHintBox;
class TInformationTitle;

// Shows what lies under the mouse in a floating window; a double click freezes that, another releases it.
// Fires OnFinished when the user closes the window or cancels loading. What it needs is loaded when it is
// activated, so a mouse move reads nothing from disk.
class TManipulatorHint final : public TManipulatorPanRotate
{
public:
    // Owner is the parent of the window and outlives the tool.
    TManipulatorHint(TVisualizationData& VisualizationData, QWidget& Owner);
    ~TManipulatorHint() override;
    QString IconName() const override { return QStringLiteral("tool-hint"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuHintBox"); }

    void Activate() override;
    void DeActivate() override;
    // Draws nothing. After a change of step, quantity, units or camera it renews the values.
    void Paint() override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    // Shows progress if it takes long. Returns false if the user cancelled.
    [[nodiscard]] bool LoadResults();
    void PrepareCaches() const;
    void ShowPlace();

    QWidget& FOwner;
    std::unique_ptr<TFormHintBox> FHintBox;          // from the first activation on
    std::unique_ptr<TInformationTitle> FFrozenTitle; // while its values are frozen
    TWantedResults FWantedResults;
    std::optional<QPoint> FPixel; // of the mouse, while it shows something
    QTimer FRest;                 // of the camera
};
