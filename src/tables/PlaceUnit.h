/*
 * Pairs the trimmed name of the distance unit with the mesh diagonal times its conversion factor.
 */
#pragma once

#include "model/DataModel.h"
#include "tablekit/TableManager.h"

inline TPlaceUnit PlaceUnitOf(const TDataModel& Model)
{
    const TGenInfo& Info = Model.GenInfo;
    return {Info.UnitTypeToString(utDistance).trimmed(),
            Info.GetConversionFactor(utDistance) * Model.Mesh.Bounds().Diagonal()};
}
