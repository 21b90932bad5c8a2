/*
 * Keeps the default, settings name, groups and caption of each colour in one table, and copies the
 * values into an array indexed by TColorIndex. A manager starts black, then takes the stored
 * colours or, if there are none, the defaults. Later edits touch only the array and the changed
 * flag until WriteToRegistry stores the table's colours by name. The plot background is special
 * throughout: its default comes from the desktop, and a marker is stored in place of that default.
 */
#include "catalogue/ColorManager.h"

#include "core/Colours.h"
#include "core/text/Translate.h"
#include "platform/SettingsStore.h"

#include <QGuiApplication>
#include <QPalette>

namespace {

struct TColorRow
{
    TColorIndex Index;
    const char* Name;
    struct
    {
        int R, G, B;
    } Default;
    // An initializer_list does not own its elements. These stay valid because the rows are
    // initialised in place in a table of static lifetime; a list assigned later from braces would
    // refer to an array that is already gone.
    std::initializer_list<TColorGroups> Groups;
    const char* Caption;
};

// A colour without a caption is not offered. Nothing is drawn in some of them, but their names stay in the
// user's settings.
// clang-format off
#define Q(Name) Name, #Name
// Q(clWall) expands to the enumerator followed by its name as text, and that text is the key in
// the user's settings. Renaming an enumerator therefore loses the colour stored under the old
// name. Give an index one row only: FindRow returns the first match, whereas the loops that fill
// the array keep the last.
constexpr TColorRow ColorTable[] = {
    {Q(clPlotBackground), {240, 240, 240}, {cgGeneral}, "Plot background"},
    {Q(clPrintBackground), {255, 255, 255}, {cgGeneral}, "Print background"},
    {Q(clNoColor), {128, 128, 128}, {}, ""},
    {Q(clPenColor), {0, 0, 0}, {}, ""},
    {Q(clOpaqueTextBackground), {0, 0, 0}, {}, ""},
    {Q(clOpaqueTextColor), {255, 255, 255}, {}, ""},
    {Q(clSelectedObjects), {255, 0, 0}, {cgGeneral}, "Selected objects"},
    {Q(clLoad), {0, 0, 128}, {}, ""},
    {Q(clFixations), {0, 128, 0}, {cgGeneral}, "Fixities"},
    {Q(clEmbeddedPile), {185, 79, 255}, {cgKNV, cgMerla}, "Embedded piles"},
    {Q(clVolumePile), {153, 0, 85}, {cgKNV}, "Volume piles"},
    {Q(clWall), {0, 0, 255}, {cgKNV}, "Walls"},
    {Q(clInterface), {116, 139, 69}, {cgKNV, cgMerla, cg3DX}, "Interfaces"},
    {Q(clPlate), {0, 0, 255}, {cgMerla}, "Plates"},
    {Q(clBeam), {199, 21, 133}, {cgKNV, cgMerla}, "Beams"},
    {Q(clNodeToNodeAnchor), {0, 0, 0}, {cg2D, cgMerla}, "Anchors (Node-to-node)"},
    {Q(clAnchorGroutBody), {255, 140, 0}, {cgKNV}, "Anchors (grout body)"},
    {Q(clHeatpipe), {135, 206, 250}, {}, "Heat pipes"},
    {Q(clPointSupport), {0, 0, 255}, {cgKNV}, "Springs"},
    {Q(clInactiveStructure), {192, 192, 192}, {cgGeneral}, "Disabled structures"},
    {Q(clStructureContour), {0, 0, 0}, {cgGeneral}, "Structure contours"},
    {Q(clEmbeddedPileDeformed), {230, 191, 255}, {}, ""},
    {Q(clVolumePileDeformed), {199, 21, 133}, {}, ""},
    {Q(clWallDeformed), {100, 149, 237}, {}, ""},
    {Q(clInterfaceDeformed), {144, 238, 144}, {cgKNV, cgMerla, cg3DX}, "Interfaces (deformed)"},
    {Q(clPlateDeformed), {100, 149, 237}, {}, ""},
    {Q(clBeamDeformed), {255, 0, 255}, {}, ""},
    {Q(clNodeToNodeAnchorDeformed), {128, 128, 128}, {}, ""},
    {Q(clAnchorGroutBodyDeformed), {250, 210, 150}, {}, ""},
    {Q(clSetZoomColor), {255, 255, 255}, {}, ""},
    {Q(clPenZoomWindow), {255, 255, 0}, {}, ""},
    {Q(clDistanceMeasurement), {128, 128, 128}, {cgGeneral}, "Distance measurement line"},
    {Q(clScanline), {0, 128, 0}, {cgGeneral}, "Scan line"},
    {Q(clHintBoxBg), {255, 250, 205}, {cgGeneral}, "Label text"},
    {Q(clHintBoxText), {0, 0, 0}, {}, ""},
    {Q(clNodes), {190, 0, 0}, {cgGeneral}, "Nodes"},
    {Q(clMohrCoulomb), {255, 0, 0}, {cgGeneral}, "Failure points"},
    {Q(clTensionCutOff), {255, 255, 255}, {cgGeneral}, "Tension cut-off points"},
    {Q(clCap), {0, 0, 128}, {cgGeneral}, "Cap points"},
    {Q(clHardening), {0, 128, 0}, {cgGeneral}, "Hardening points"},
    {Q(clStressPoint3D), {128, 0, 128}, {cgGeneral}, "Stress points"},
    {Q(clStressPointAbove), {255, 0, 255}, {cgGeneral}, "Stress points above work planes"},
    {Q(clStressPointBelow), {128, 0, 128}, {cgGeneral}, "Stress points below work planes"},
    {Q(clWaterLoad), {0, 128, 128}, {cgGeneral}, "Water loads"},
    {Q(clPhreaticLevelContour), {0, 0, 128}, {cgGeneral}, "Phreatic surface contours"},
    {Q(clPhreaticLevelSurface), {0, 128, 128}, {cgGeneral}, "Phreatic surface"},
    {Q(clModelSurface), {134, 184, 11}, {}, ""},
    {Q(clSoilContour), {128, 128, 128}, {cgGeneral}, "Soil contour"},
    {Q(clHighlightedSoil), {153, 51, 153}, {}, ""},
    {Q(clPositive), {51, 51, 255}, {cgResults}, "Positive forces"},
    {Q(clNegative), {187, 17, 17}, {cgResults}, "Negative forces"},
    {Q(clMinMaxSymbol), {255, 0, 0}, {cgResults}, "Min/Max value indicator"},
    {Q(clMinMaxBg), {0, 0, 0}, {}, ""},
    {Q(clFootForces), {0, 0, 255}, {cgResults}, "Foot forces"},
    {Q(clFootForcesText), {0, 0, 0}, {cgResults}, "Foot forces text"},
    {Q(clFootForcesBg), {255, 255, 0}, {}, ""},
    {Q(clStressDirections), {255, 0, 0}, {cgResults}, "Stress directions"},
    {Q(clForcesDirections), {255, 0, 0}, {}, ""},
    {Q(clDeformationsDirections), {255, 0, 0}, {cgResults}, "Deformations directions"},
    {Q(clDisplacementDirections), {255, 0, 0}, {cgResults}, "Displacement directions"},
    {Q(clContourIsolines), {255, 0, 0}, {cgResults}, "Isolines"},
    {Q(clContourIsolinesTemperatures), {0, 0, 255}, {cgResults}, "Temperature isolines"},
    {Q(clForcesContour), {255, 0, 0}, {cgResults}, "Forces contour"},
    {Q(clDeformationsContour), {255, 0, 0}, {cgResults}, "Deformations contour"},
    {Q(clCrossSection), {128, 0, 128}, {cgGeneral}, "Cross sections"},
    {Q(clCrossSectionPlane), {255, 0, 0}, {cgGeneral}, "Cross section plane"},
    {Q(clCrossSectionElementLines), {128, 128, 128}, {cgGeneral}, "Cross section element lines"},
    {Q(clPenCrossSectionWindow), {255, 255, 0}, {}, ""},
    {Q(clContourAxis), {0, 0, 128}, {cgGeneral}, ""},
    {Q(clContourAxisBg), {255, 255, 0}, {}, ""},
    {Q(clInputNodes), {255, 255, 0}, {cgGeneral}, "Input nodes"},
    {Q(clGeoGrid), {218, 165, 32}, {cg2D, cgMerla}, "Geogrid"},
    {Q(clGeoGridDeformed), {255, 255, 0}, {}, ""},
    {Q(clClusterContour), {65, 105, 225}, {cgGeneral}, "Cluster contours"},
    {Q(clPrescribedDisplacements), {197, 10, 121}, {cgGeneral}, "Prescribed displacements"},
    {Q(clWell), {0, 0, 255}, {cg2D}, "Well"},
    {Q(clDrain), {0, 190, 245}, {cg2D}, "Drain"},
    {Q(clViscousBoundary), {53, 113, 4}, {cgBoundary}, "Viscous boundary"},
    {Q(clContourIsolinesWater), {0, 0, 255}, {cgResults}, "Water isolines"},
    {Q(clDirectionsWater), {0, 0, 255}, {cgResults}, "Water arrows"},
    {Q(clConsolidationBoundary), {255, 165, 0}, {}, ""},
    {Q(clFlowBoundary), {0, 0, 0}, {}, ""},
    {Q(cl2DPlate), {0, 0, 255}, {cg2D}, "Plates"},
    {Q(cl2DPlateDeformed), {100, 149, 237}, {}, ""},
    {Q(clEnvelope), {222, 196, 48}, {cgResults}, "Envelope"},
    {Q(clEnvelopeLine), {192, 168, 31}, {cgResults}, "Envelope border"},
    {Q(clWaterLoadLines), {0, 128, 128}, {cgResults}, "Water load lines"},
    {Q(clWaterLoadBg), {15, 60, 30}, {cgResults}, "Water load background"},
    {Q(clSoilStressLines), {255, 0, 0}, {cgResults}, "Soil stress lines"},
    {Q(clSoilStressBg), {187, 17, 17}, {cgResults}, "Soil stress background"},
    {Q(clStructureForces), {255, 165, 0}, {cgResults}, "Structure forces"},
    {Q(clForcesGravity), {0, 0, 0}, {cgResults}, "Gravity"},
    {Q(clBoundaryFlow), {0, 0, 0}, {}, ""},
    {Q(clBoundaryConsolidation), {0, 0, 0}, {}, ""},
    {Q(clBoundaryClosed), {0, 0, 0}, {cgBoundary}, "Closed boundary"},
    {Q(clBoundarySeepage), {173, 252, 255}, {cgBoundary}, "Seepage boundary"},
    {Q(clBoundaryInfiltration), {0, 190, 245}, {cgBoundary}, "Infiltration boundary"},
    {Q(clBoundaryFlux), {25, 130, 155}, {cgBoundary}, "Flux boundary"},
    {Q(clBoundaryHead), {0, 125, 255}, {cgBoundary}, "Head boundary"},
    {Q(clAxes1), {255, 0, 0}, {cgGeneral}, "Axes 1(X)"},
    {Q(clAxes2), {0, 128, 0}, {cgGeneral}, "Axes 2(Y)"},
    {Q(clAxes3), {0, 0, 255}, {cgGeneral}, "Axes 3(Z)"},
    {Q(clFloor), {128, 128, 0}, {cgKNV}, "Floors"},
    {Q(clFloorDeformed), {134, 184, 11}, {}, ""},
    {Q(clPointLoad), {0, 85, 170}, {cgGeneral}, "Point load"},
    {Q(clLineLoad), {0, 128, 255}, {cgGeneral}, "Line load"},
    {Q(clAreaLoad), {85, 170, 255}, {cgGeneral}, "Distributed load"},
    {Q(clHingePoint), {100, 149, 237}, {cgResults}, "Hinge point"},
    {Q(clHighLight), {255, 255, 0}, {cgGeneral}, "Highlight"},
    {Q(clCapHardening), {139, 69, 19}, {cgGeneral}, "Cap + hardening points"},
    {Q(clConnectionSlave), {100, 149, 237}, {cg3DX}, "Connection (slave)"},
    {Q(clConnectionLeading), {255, 255, 0}, {cg3DX}, "Connection (leading)"},
    {Q(clEmbeddedPileRow), {185, 79, 255}, {cg2D}, "Embedded pile rows"},
    {Q(clEmbeddedPileRowDeformed), {230, 191, 255}, {}, ""},
    {Q(clFrostLine), {255, 255, 255}, {cgGeneral}, "Frost line"},
};
#undef Q
// clang-format on

const QString Group = "Output\\ColorSettings";

const TColorRow* FindRow(int Index)
{
    // The position in the table is not the index, since the enumerators have gaps:
    // clSelectedObjects is 12 but stands in the seventh row. A skipped number such as 6 finds no
    // row and gives null, which callers must test for.
    const auto Row = std::ranges::find(ColorTable, Index, &TColorRow::Index);
    return Row == std::end(ColorTable) ? nullptr : Row;
}

QColor DefaultColor(const TColorRow& Row)
{
    const QColor Default(Row.Default.R, Row.Default.G, Row.Default.B);
    // Asking for the palette needs a QGuiApplication. With a plain QCoreApplication, or before any
    // application object exists, the cast gives null and the table's value is used.
    if (Row.Index != clPlotBackground || !qobject_cast<QGuiApplication*>(QCoreApplication::instance()))
        return Default;
    // The background of the plots is that of the desktop's buttons. On a dark desktop it stays light: the
    // other colours are made for that, and the plot looks as on paper.
    const QColor Buttons = QGuiApplication::palette().color(QPalette::Button).toRgb();
    // Lightness runs from 0 to 255. A button colour of (200, 200, 200) has 200 and is used; (60,
    // 60, 60) has 60 and gives way to the table's (240, 240, 240).
    return Buttons.lightness() < 192 ? Default : Buttons;
}

// What has more than three bytes names a colour of another desktop.
QColor FromStored(TColor Value, const QColor& Default)
{
    // The marker 0xFF00000F leaves a nonzero top byte after the shift and so yields Default, while
    // a plain colour such as 0x0000FF leaves zero and is converted.
    return Value >> 24 ? Default : ToQColor(Value);
}

} // namespace

QString CaptionOf(TColorGroups Group)
{
    // The order must follow TColorGroups, whose value is the index: cg2D is 3 and picks "2D
    // items". A new group needs its caption at the same position.
    static constexpr const char* Captions[] = {"General",        "Results",        "Boundary", "2D items",
                                               "3D Kanvo items", "3D Merla items", "3D items"};
    return TranslateText(Captions[Group]);
}

TColorManager::TColorManager()
{
    // The table has no rows for the skipped numbers, and a default QColor is invalid, so this fill
    // is what makes those entries black. ReadFromRegistry relies on it, as it writes only the
    // table's entries.
    FColors.fill(Qt::black);
    if (!ReadFromRegistry())
        SetDefaultColors();
}

QColor TColorManager::Color(int Index) const
{
    // The last enumerator, clFrostLine, is 140, so indices 0 to 140 reach the array. That includes
    // skipped numbers, which can be set and read but are never stored.
    return Index >= 0 && Index < ColorCount ? FColors[Index] : QColor(Qt::black);
}

void TColorManager::SetColor(int Index, const QColor& Value)
{
    // Setting an equal colour does not mark the manager as changed. QColor also compares the
    // colour model, so the same red given as HSV instead of RGB does count as a change.
    if (Index < 0 || Index >= ColorCount || FColors[Index] == Value)
        return;
    FColors[Index] = Value;
    FIsChanged = true;
}

void TColorManager::SetDefaultColors()
{
    FColors.fill(Qt::black);
    for (const TColorRow& Row : ColorTable)
        FColors[Row.Index] = DefaultColor(Row);
    // Set even if the colours already were the defaults.
    FIsChanged = true;
}

bool TColorManager::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    if (Store.ValueNames(Group).isEmpty())
        return false;
    for (const TColorRow& Row : ColorTable) {
        const QColor Default = DefaultColor(Row);
        // Default is passed twice: as the value for a name that is not stored, and as the
        // replacement for a stored desktop colour.
        FColors[Row.Index] = FromStored(Store.ReadInteger(Group, Row.Name, ToTColor(Default)), Default);
    }
    // The changed flag is left alone, so a caller that reloads in order to drop edits has to clear
    // it with SetIsChanged(false).
    return true;
}

void TColorManager::WriteToRegistry() const
{
    // Stored by name, the background goes on following the desktop.
    constexpr TColor DesktopButtons = 0xFF00000F;
    for (const TColorRow& Row : ColorTable) {
        const TColor Value = ToTColor(FColors[Row.Index]);
        // An untouched background is written as the marker, and reading it back gives the button
        // colour of the desktop at that time. A user who picks exactly the current default gets
        // the marker too, and the colour will then follow the desktop.
        const bool IsOfDesktop = Row.Index == clPlotBackground && Value == ToTColor(DefaultColor(Row));
        // The marker is too large for a positive 32-bit int; the cast keeps its bits and gives
        // -16777201.
        TSettingsStore::User().WriteInteger(Group, Row.Name, int(IsOfDesktop ? DesktopButtons : Value));
    }
}

QString TColorManager::ColorName(int Index)
{
    const TColorRow* Row = FindRow(Index);
    return Row ? TranslateText(Row->Caption) : QString();
}

TColorGroupsSet TColorManager::ColorGroup(int Index)
{
    const TColorRow* Row = FindRow(Index);
    // A number without a row belongs to no group, so it appears on no page of the settings.
    return Row ? TColorGroupsSet(Row->Groups) : TColorGroupsSet();
}

QColor GetPaleColor(const QColor& Color)
{
    THSL HSL = RGBToHSL(Color);
    // Halves the distance to 50, so dark colours get lighter and light ones darker: 20 becomes 35
    // and 90 becomes 70. The subtraction has to come first, since halving the plain value would
    // darken every colour. The hue is kept.
    HSL.Lightness = (HSL.Lightness - 50) / 2 + 50;
    HSL.Saturation /= 2;
    return HSLToRGB(HSL);
}
