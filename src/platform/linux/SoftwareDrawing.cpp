/*
 * Names the environment setting that makes Mesa draw OpenGL without the graphics card.
 */
#include "platform/SoftwareDrawing.h"

QString SoftwareDrawingVariable()
{
    return QStringLiteral("LIBGL_ALWAYS_SOFTWARE=1");
}
