#include "views/animation/AnimationSettings.h"

#include "platform/SettingsStore.h"

namespace {

constexpr char Group[] = "Output\\AnimationSettings";

constexpr std::pair<const char*, int TAnimationSettings::*> Integers[] = {
    {"ImageWidth", &TAnimationSettings::ImageWidth},
    {"ImageHeight", &TAnimationSettings::ImageHeight},
    {"AnimationSpeed", &TAnimationSettings::AnimationSpeed},
    {"RotationSteps", &TAnimationSettings::RotationSteps},
    {"Quality", &TAnimationSettings::Quality}};

constexpr std::pair<const char*, bool TAnimationSettings::*> Booleans[] = {
    {"LockAspectRatio", &TAnimationSettings::LockAspectRatio},
    {"ShowAnimation", &TAnimationSettings::ShowAnimation},
    {"UseCurrentLegendAndDeformation", &TAnimationSettings::UseCurrentLegendAndDeformation},
    {"ShowLegend", &TAnimationSettings::ShowLegend},
    {"ShowTitle", &TAnimationSettings::ShowTitle},
    {"ShowRulers", &TAnimationSettings::ShowRulers},
    {"RotateCamera", &TAnimationSettings::RotateCamera}};

} // namespace

void TAnimationSettings::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    for (const auto& [Name, Field] : Integers)
        this->*Field = Store.ReadInteger(Group, Name, this->*Field);
    for (const auto& [Name, Field] : Booleans)
        this->*Field = Store.ReadBool(Group, Name, this->*Field);
    Compressor = Store.ReadString(Group, "Compressor", Compressor);
}

void TAnimationSettings::WriteToRegistry(const QSize& WindowSize) const
{
    TSettingsStore& Store = TSettingsStore::User();
    for (const auto& [Name, Field] : Integers)
        Store.WriteInteger(Group, Name, this->*Field);
    if (QSize(ImageWidth, ImageHeight) == WindowSize)
        for (const char* Name : {"ImageWidth", "ImageHeight"})
            Store.DeleteValue(Group, Name);
    for (const auto& [Name, Field] : Booleans)
        Store.WriteBool(Group, Name, this->*Field);
    Store.WriteString(Group, "Compressor", Compressor);
}
