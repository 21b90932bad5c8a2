/*
 * Writes lines and pipes as black XAML lines, using X and Y as they are and dropping Z. The header
 * opens the canvas; the footer adds a tenfold scale and closes it.
 */
#include "exporters/scene/SilverlightRenderer.h"

void TSilverlightRenderer::WriteHeader()
{
    File().WriteLines({u"<Canvas", uR"(  xmlns="http://schemas.microsoft.com/client/2007")",
                       uR"(  xmlns:x="http://schemas.microsoft.com/winfx/2006/xaml">)"});
}

void TSilverlightRenderer::WriteFooter()
{
    constexpr double Scale = 10;
    File().WriteLines({u"<Canvas.RenderTransform>", u"  <TransformGroup>"});
    File().FormatLine(uR"(    <ScaleTransform ScaleX="%.3f" ScaleY="%.3f"/>)", Scale, Scale);
    File().WriteLines({u"  </TransformGroup>", u"</Canvas.RenderTransform>", u"</Canvas>"});
}

void TSilverlightRenderer::WriteSpan(const TPlotRecSpan& Span)
{
    const TSvkPoint &A = Span.StartPoint, &B = Span.EndPoint;
    // The base class filters sets but not single records, so ends that are not finite are caught
    // here.
    if (A.IsFinite() && B.IsFinite())
        File().FormatLine(uR"(<Line X1="%.3f" Y1="%.3f" X2="%.3f" Y2="%.3f" Stroke="Black" />)", A.X, A.Y,
                          B.X, B.Y);
}
