#pragma once

class TDataModel;

// The largest side of the bounding box of a 3D model. Throws EExport for a 2D model and for one without
// extent.
double LargestExtentOf3DModel(const TDataModel& Model);
