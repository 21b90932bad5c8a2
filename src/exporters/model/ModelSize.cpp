/*
 * Takes the size of a model from the bounds of its mesh and turns unsuitable models into an
 * EExport.
 */
#include "exporters/model/ModelSize.h"

#include "core/text/Translate.h"
#include "exporters/ExportFile.h"
#include "model/DataModel.h"

double LargestExtentOf3DModel(const TDataModel& Model)
{
    if (!Model.Mesh.ElementType().Is3D())
        throw EExport(TranslateText("This export needs a 3D model."));
    const TSvkPoint Size = Model.Mesh.Bounds().Max - Model.Mesh.Bounds().Min;
    const double Extent = std::max({Size.X, Size.Y, Size.Z});
    // Negated so that an extent of NaN is refused too.
    if (!(Extent > PointTolerance))
        throw EExport(TranslateText("The model has no size."));
    return Extent;
}
