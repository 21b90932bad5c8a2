#pragma once

#include "core/math/SvkPoint.h"

#include <QTimer>

#include <functional>
#include <memory>

// A six-axis input device. It is connected for as long as the object exists.
class ISimpleDevice
{
public:
    struct TSensor
    {
        TSvkPoint Translation, RotationAxis;
        double RotationAngle = 0;
    };

    virtual ~ISimpleDevice() = default;
    virtual TSensor Sensor() = 0;
};

// Polls a 3D mouse and reports its motion. Without a device it is idle; the program has no driver for one.
class T3DMouseHandler
{
public:
    explicit T3DMouseHandler(std::unique_ptr<ISimpleDevice> Device = {});

    // After a poll that found any motion.
    std::function<void()> OnChange;
    double TX = 0, TY = 0, TZ = 0; // the translation of the last poll
    double R1 = 0, R2 = 0, R3 = 0; // its rotation axis times its angle

private:
    void Poll();

    std::unique_ptr<ISimpleDevice> FDevice;
    QTimer FTimer;
};
