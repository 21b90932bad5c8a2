/*
 * Picks colours for new material sets from fixed palettes and looks up colours by name.
 * NextMaterialColor gets the palette of the class from ColorsOf, counts how often its colours
 * occur among the latest sets of that class, and takes the least used. The named colours are a
 * separate table behind DefaultColors and FindDefaultColor. Nothing is remembered between calls,
 * so a colour counts as used only once its set is in the list.
 */
#include "materials/MaterialColors.h"

#include "materials/MaterialList.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"

#include <QRandomGenerator>

#include <algorithm>

namespace {
// Red, green and blue without alpha; QColor makes them opaque. The order matters, as the first of
// equally used colours is taken.
constexpr QRgb SoilColors[] = {0xA1E2E8, 0x86EAA2, 0xECE89C, 0xC3E5F9, 0xB6E2BE, 0xE6B584, 0xC8B689, 0xF1E4F6,
                               0x88B285, 0xAF83EC, 0xE0E882, 0x7FC4CC, 0xE5FFFF, 0xD685DB, 0xFECB95, 0xA389EC,
                               0xF9DB95, 0xFB9898, 0xB1D788, 0x9E8CAB, 0xCDA2A2, 0xB1F79C, 0xDD8888, 0xECDBD0,
                               0x96ABBB, 0xAABBDA, 0xEBD499, 0xB98683, 0xFCEC83};
constexpr QRgb PlateColors[] = {0x0000FF, 0x3535FF, 0x2556FE, 0x3179F2, 0x3F8DE4};
constexpr QRgb GeoGridColors[] = {0xFFFF00, 0xFFE324, 0xFBDC00, 0xEFEA0C, 0xE7D714};
constexpr QRgb BeamColors[] = {0xFF00FF, 0xE324FF, 0xDC00FB, 0xEA0CEF, 0xD714E7};
constexpr QRgb EmbeddedPileColors[] = {0xC7528F, 0xB34885};
constexpr QRgb OtherColors[] = {0x000000};

constexpr TDefaultColor NamedColors[] = {
    {"Apple", 0x9EB946},      {"Aqua", 0x00FFFF},        {"BabyBlue", 0xA5CDFF},   {"Black", 0x000000},
    {"BlackBerry", 0x2F1E3E}, {"Blue", 0x0000FF},        {"Brown", 0x392622},      {"Bubblegum", 0xFF5FBB},
    {"Cherry", 0x6E0607},     {"Chocolate", 0x422720},   {"Fig", 0x9F5B66},        {"Fuchsia", 0xFF00FF},
    {"Gray", 0x808080},       {"Green", 0x008000},       {"Latte", 0xAA8766},      {"LeafGreen", 0x4C7E1F},
    {"Lime", 0x00FF00},       {"Mango", 0xFD9303},       {"Maroon", 0x800000},     {"Melon", 0xB9B04B},
    {"Mint", 0x8ECF88},       {"Navy", 0x000080},        {"OceanBlue", 0x394B61},  {"Olive", 0x808000},
    {"Orange", 0xB64926},     {"Pink", 0xFF8598},        {"Pistachio", 0xA7FCC8},  {"SorvikBlue", 0x00AEEF},
    {"SorvikRed", 0xD0103A},  {"SorvikGreen", 0x69BE28}, {"SorvikGrey", 0x747678}, {"SorvikOrange", 0xE98300},
    {"Pumpkin", 0xE86A20},    {"Purple", 0x800080},      {"Raspberry", 0xEA6175},  {"Red", 0xFF0000},
    {"Sand", 0xE8AE36},       {"Salmon", 0xE19274},      {"Silver", 0xC0C0C0},     {"Slate", 0x9092AD},
    {"SteelBlue", 0x485773},  {"Strawberry", 0xE92308},  {"Sun", 0xF2E048},        {"Teal", 0x008080},
    {"Yellow", 0xFFFF00},     {"WaterMelon", 0x728446},  {"White", 0xFFFFFF}};

// InheritsFrom lets derived classes share the palette of their base. The result is never empty,
// which NextMaterialColor needs for its random pick and for the minimum.
std::span<const QRgb> ColorsOf(const TClassInfo& Class)
{
    if (Class.InheritsFrom(TMatSoil::StaticClass()))
        return SoilColors;
    if (Class.InheritsFrom(TMatPlate2D::StaticClass()) || Class.InheritsFrom(TMatPlate3D::StaticClass()))
        return PlateColors;
    if (Class.InheritsFrom(TMatGeoGrid::StaticClass()))
        return GeoGridColors;
    if (Class.InheritsFrom(TMatBeam::StaticClass()))
        return BeamColors;
    if (Class.InheritsFrom(TMatEmbeddedPile::StaticClass()))
        return EmbeddedPileColors;
    return OtherColors;
}
} // namespace

QColor NextMaterialColor(const TClassInfo& MaterialClass, const TSvkMaterialList* Materials)
{
    const auto Colors = ColorsOf(MaterialClass);
    if (!Materials)
        return QColor(Colors[QRandomGenerator::global()->bounded(quint32(Colors.size()))]);
    // Among more sets than these no colour stands out.
    constexpr int MaxCompared = 500;
    std::vector<int> Uses(Colors.size());
    // Looks at the end of the list: of 620 sets, those from index 120 on are counted.
    for (int Index = std::max(Materials->Count() - MaxCompared, 0); Index < Materials->Count(); ++Index) {
        const TSvkMaterial& Material = *Materials->GetMaterial(Index);
        // QColor::rgb() includes an opaque alpha that the palettes lack, so without the mask no
        // colour would match.
        const auto Color = std::ranges::find(Colors, Material.Color().rgb() & RGB_MASK);
        // A colour from outside the palette or on a set of another class does not count.
        if (Color != Colors.end() && Material.Class().InheritsFrom(MaterialClass))
            ++Uses[std::size_t(Color - Colors.begin())];
    }
    // The first of equal minima wins: for plates, uses of 2, 1, 1, 1 and 1 give 0x3535FF.
    return QColor(Colors[std::size_t(std::ranges::min_element(Uses) - Uses.begin())]);
}

std::span<const TDefaultColor> DefaultColors()
{
    return NamedColors;
}

std::optional<QColor> FindDefaultColor(const QString& Name)
{
    // "steelblue" finds SteelBlue, but "steel blue" with a space finds nothing.
    for (const TDefaultColor& Color : NamedColors)
        if (Name.compare(QLatin1String(Color.Name), Qt::CaseInsensitive) == 0)
            return QColor(Color.Value);
    return std::nullopt;
}
