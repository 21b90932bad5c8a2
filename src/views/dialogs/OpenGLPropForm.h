#pragma once

#include "render/gl/OpenGLDisplayInfo.h"
#include "widgets/PlacedDialog.h"

class QTreeWidget;

// The tool window "OpenGL properties": statistics of the last frame. There is one per process.
//
//   if (TFormOpenGLProp::IsShown())      // after each frame, with the view's context current
//       TFormOpenGLProp::UpdateDisplayInfo(Renderer.DisplayInfo());
class TFormOpenGLProp : public TPlacedDialog
{
    Q_OBJECT
public:
    // Shows it without activating it. The top-level window of View owns it.
    static void ShowDisplayInfo(QWidget& View);
    static bool IsShown();
    // Does nothing before the first ShowDisplayInfo.
    static void UpdateDisplayInfo(const TOpenGLDisplayInfo& Info);

private:
    explicit TFormOpenGLProp(QWidget* Owner);

    QTreeWidget* FValueList;
};
