#pragma once

#include "core/objects/ClassInfo.h"

#include <QColor>

#include <optional>
#include <span>

class TSvkMaterialList;

// A distinct colour for a new material: the least used one in the palette of its class, the first on a tie.
// Without a list, any colour of the palette.
QColor NextMaterialColor(const TClassInfo& MaterialClass, const TSvkMaterialList* Materials = nullptr);

// The colours that can be typed by name.
struct TDefaultColor
{
    const char* Name;
    QRgb Value;
};
std::span<const TDefaultColor> DefaultColors();
// Case-insensitive; nullopt for an unknown name.
std::optional<QColor> FindDefaultColor(const QString& Name);
