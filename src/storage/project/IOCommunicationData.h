#pragma once

#include "core/math/SvkPoint.h"
#include "storage/project/ProjectDir.h"

#include <QByteArray>
#include <QString>

#include <optional>

struct T2DViewPort
{
    TSvkPoint TopLeft, BottomRight;
};

struct T3DCamera
{
    TSvkPoint CameraPos, LookAtPoint, ViewUpVector;
    double FieldOfView = 0;
};

// What the input program asks for: show this project at this step, seen so. It comes as a record of 2048
// bytes in shared memory, whose first byte tells that a request waits.
struct TIOCommunicationData
{
    static constexpr int RecordSize = 2048;

    std::uint8_t CallType = 0; // a code of the input program, not a TCallType
    TProjectType InputProductType = ptUndefined;
    int Step = 0;
    int InputCompatibilityVersion = 0;
    QString ProjectName;
    QString InputName; // of the block in which the input program waits for an answer
    // At most one of them.
    std::optional<T2DViewPort> ViewPort2D;
    std::optional<T3DCamera> Camera3D;

    // Nothing when the record doesn't hold what it says.
    static std::optional<TIOCommunicationData> FromRecord(const QByteArray& Record);
    // Raises std::length_error when the names are too long for a record.
    QByteArray ToRecord() const;
};
