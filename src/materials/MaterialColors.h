#pragma once

#include "core/objects/ClassInfo.h"

#include <QColor>

#include <optional>
#include <span>

class TSvkMaterialList;

// A colour that sets a new material apart: the least used one of those that its class has, the first of them
// when several are. Without a list it is any of them.
QColor NextMaterialColor(const TClassInfo& MaterialClass, const TSvkMaterialList* Materials = nullptr);

// The colours that can be typed by name.
struct TDefaultColor
{
    const char* Name;
    QRgb Value;
};
std::span<const TDefaultColor> DefaultColors();
// In any letter case; nothing for an unknown name.
std::optional<QColor> FindDefaultColor(const QString& Name);
