#pragma once

#include "documents/animation/AviWriter.h"
#include "model/phases/PhaseData.h"
#include "printing/PrintSettings.h"

#include <functional>

class TVisualizationData;

// A step could not be read.
class EAnimationStep : public ESvkException
{
    using ESvkException::ESvkException;
};

class EAnimationCancelled : public ESvkException
{
public:
    EAnimationCancelled();
};

// What to record.
struct TAnimationJob
{
    QString AnimationFilename{};
    TAviFormat Format{};
    // At least one, in any order. Results are chosen by Step, previews by Phase; a mesh has one state only.
    std::vector<TStep> StepList{};
    // Keep the view's legend and scale factor instead of finding ones that suit all steps.
    bool UseCurrent = false;
    TPlotElements Elements{};
    int FontScaling = 96; // pixels per inch
    // One turn around a 3D model at each step, in RotateSteps frames.
    bool RotateCamera = false;
    int RotateSteps = 90;
};

// Both may handle events.
struct TAnimationProgress
{
    // Returns false to cancel.
    std::function<bool(const QString& Status, int Percent)> OnStatus{};
    std::function<void(const QImage& Frame)> OnFrame{};
};

struct TRecordedAnimation
{
    QString FileName;    // another one than wanted if a player has that open
    QString ImageFolder; // with the toggle OUTPUT_ANIMATION_KEEP_IMAGES, which keeps the frames as bitmaps
};

// Milliseconds per frame, at least 1. A speed below one frame per second counts as 1.
int FrameTimeOf(double FramesPerSecond);

// Records a plot through a series of steps, in the order of their phases, with one legend, scale factor and
// bounding box for all frames. It works on a clone of the document in a work copy of the project, so neither
// changes.
//
// The file is replaced only by a complete video. Throws EAnimationCancelled, EAnimationStep, EAviWriter, and
// whatever drawing throws.
TRecordedAnimation RecordAnimation(const TVisualizationData& Document, const TAnimationJob& Job,
                                   const TAnimationProgress& Progress = {});
