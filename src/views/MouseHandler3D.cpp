#include "views/MouseHandler3D.h"

T3DMouseHandler::T3DMouseHandler(std::unique_ptr<ISimpleDevice> Device) : FDevice(std::move(Device))
{
    QObject::connect(&FTimer, &QTimer::timeout, [this] { Poll(); });
    if (FDevice)
        FTimer.start(50);
}

void T3DMouseHandler::Poll()
{
    const auto [Translation, Axis, Angle] = FDevice->Sensor();
    TX = Translation.X;
    TY = Translation.Y;
    TZ = Translation.Z;
    R1 = Axis.X * Angle;
    R2 = Axis.Y * Angle;
    R3 = Axis.Z * Angle;
    if (OnChange && (TX != 0 || TY != 0 || TZ != 0 || R1 != 0 || R2 != 0 || R3 != 0))
        OnChange();
}
