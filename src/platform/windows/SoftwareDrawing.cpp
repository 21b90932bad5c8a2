/*
 * Names the environment setting that makes Qt use its software OpenGL renderer.
 */
#include "platform/SoftwareDrawing.h"

QString SoftwareDrawingVariable()
{
    return QStringLiteral("QT_OPENGL=software");
}
