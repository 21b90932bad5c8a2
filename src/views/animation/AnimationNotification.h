#pragma once

#include "widgets/PlacedDialog.h"

class QLabel;
class QProgressBar;
class QPushButton;
class TFrmVisualization;
class TVisualizationData;
struct TAnimationJob;
struct TRecordedAnimation;

// The window that shows the progress and the latest frame while an animation is recorded.
class TFrmAnimationNotification : public TPlacedDialog
{
    Q_OBJECT
public:
    // Asks for the settings, records the video, and reports how that went.
    static void CreateAnimation(TFrmVisualization& View);

    // Asks the recording to stop; the window closes when it has.
    void reject() override;

private:
    TFrmAnimationNotification(QWidget* Parent, const QSize& FrameSize);
    // Returns and throws as RecordAnimation.
    TRecordedAnimation Record(const TVisualizationData& Document, const TAnimationJob& Job);
    bool ShowStatus(const QString& Status, int Percent);
    void ShowFrame(const QImage& Frame);

    QLabel *FPreview, *FStatus;
    QProgressBar* FProgressBar;
    QPushButton* FCancel;
    bool FIsCancelled = false;
};
