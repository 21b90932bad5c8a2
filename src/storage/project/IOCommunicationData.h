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

// A request of the input program: show this project at this step, from this viewpoint. It arrives as a
// 2048-byte record in shared memory, whose first byte flags a pending request.
struct TIOCommunicationData
{
    static constexpr int RecordSize = 2048;

    std::uint8_t CallType = 0; // a code of the input program, not a TCallType
    TProjectType InputProductType = ptUndefined;
    int Step = 0;
    int InputCompatibilityVersion = 0;
    QString ProjectName;
    QString InputName; // the shared memory block for the reply
    // At most one of them.
    std::optional<T2DViewPort> ViewPort2D;
    std::optional<T3DCamera> Camera3D;

    // Returns nullopt for a malformed record.
    static std::optional<TIOCommunicationData> FromRecord(const QByteArray& Record);
    // Throws std::length_error if the names are too long for a record.
    QByteArray ToRecord() const;
};
