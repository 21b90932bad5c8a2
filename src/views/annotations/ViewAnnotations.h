#pragma once

class TFrmVisualization;

// Appends the four annotation tools to the tools of a view and binds "Remove annotations". It does nothing in
// a 3D project.
void AddAnnotationGroup(TFrmVisualization& View);
