/*
 * Holds the limits of the drawing settings and moves them to and from the user's store. Reading
 * goes through the setters, so stored values meet the same checks as new ones, and the two
 * hardware-dependent settings are reduced to what OpenGLSupportInstance allows. Writing compares
 * those two with a freshly read object to avoid replacing a choice made for a stronger GPU.
 */
#include "render/RenderSettings.h"

#include "platform/SettingsStore.h"
#include "render/gl/OpenGLSupport.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {
struct TAAModeRow
{
    const char* Caption;
    int Samples;
};
// Indexed by TAAModes, so the rows must keep the order of the enum.
constexpr std::array<TAAModeRow, AAModeCount> AAModeTable{
    {{"Off", 0}, {"2x", 2}, {"2q", 2}, {"4x", 4}, {"4q", 4}, {"8x", 8}, {"8q", 8}, {"16x", 16}, {"16q", 16}}};

QString SettingsGroup()
{
    return QStringLiteral("\\Software\\Sorvik\\Output\\ViewSettings\\");
}

void SetWhenFinite(double& Field, double Value)
{
    if (std::isfinite(Value))
        Field = Value;
}
} // namespace

QString CaptionOf(TAAModes Mode)
{
    // The enum is unsigned, so the upper bound is the only check needed; a value outside the table
    // gives a null string.
    return Mode < AAModeCount ? QString::fromLatin1(AAModeTable[Mode].Caption) : QString();
}

int SampleCount(TAAModes Mode)
{
    return Mode < AAModeCount ? AAModeTable[Mode].Samples : 0;
}

void TOpenGLRenderSettings::SetSymbolSize(double Value)
{
    // NaN has to be the first argument: std::max then returns it and SetWhenFinite keeps the old
    // size. With the arguments swapped, NaN would become 0.
    SetWhenFinite(FSymbolSize, std::max(Value, 0.0));
}

void TOpenGLRenderSettings::SetFontSize(double Value)
{
    SetWhenFinite(FFontSize, std::max(Value, 0.0));
}

void TOpenGLRenderSettings::SetDiffuseFactor(double Value)
{
    SetWhenFinite(FDiffuseFactor, std::clamp(Value, 0.0, 1.0));
}

void TOpenGLRenderSettings::SetAAMode(TAAModes Value)
{
    FAAMode = OpenGLSupportInstance().NearestAAMode(Value);
}

void TOpenGLRenderSettings::SetHardwareMode(int Value)
{
    FHardwareMode = OpenGLSupportInstance().NearestHardwareMode(Value);
}

void TOpenGLRenderSettings::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    // The narrower range applies only here, since the setters merely exclude negative sizes. A
    // stored symbol size of 0.1 is read as 0.04.
    const auto ReadSize = [&](const QString& Name, double Default, double Min, double Max) {
        return std::clamp(Store.ReadFloat(SettingsGroup(), Name, Default), Min, Max);
    };
    // The member initialisers have run before the constructor calls this, so the current fields
    // serve as the defaults for missing entries.
    SetSymbolSize(ReadSize(QStringLiteral("SymbolSize"), FSymbolSize, MinSymbolSize, MaxSymbolSize));
    SetFontSize(ReadSize(QStringLiteral("FontSize"), FFontSize, 1, 30));
    SetDiffuseFactor(Store.ReadFloat(SettingsGroup(), QStringLiteral("DiffuseFactor"), FDiffuseFactor));
    // Clamp before the cast: the enum has 8 bits, so a stored 260 would otherwise wrap to 4 and
    // select a valid but wrong mode.
    SetAAMode(TAAModes(std::clamp(Store.ReadInteger(SettingsGroup(), QStringLiteral("AAMode"), FAAMode), 0,
                                  AAModeCount - 1)));
    SetHardwareMode(Store.ReadInteger(SettingsGroup(), QStringLiteral("HardwareMode"), FHardwareMode));
}

void TOpenGLRenderSettings::WriteToRegistry() const
{
    TSettingsStore& Store = TSettingsStore::User();
    Store.WriteFloat(SettingsGroup(), QStringLiteral("SymbolSize"), FSymbolSize);
    Store.WriteFloat(SettingsGroup(), QStringLiteral("FontSize"), FFontSize);
    Store.WriteFloat(SettingsGroup(), QStringLiteral("DiffuseFactor"), FDiffuseFactor);
    // Where this GPU supports less than the stored choice, that stays: it also holds at other screens.
    const TOpenGLRenderSettings Stored;
    if (FAAMode != Stored.FAAMode)
        Store.WriteInteger(SettingsGroup(), QStringLiteral("AAMode"), FAAMode);
    if (FHardwareMode != Stored.FHardwareMode)
        Store.WriteInteger(SettingsGroup(), QStringLiteral("HardwareMode"), FHardwareMode);
}
