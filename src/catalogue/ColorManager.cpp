#include "catalogue/ColorManager.h"

#include "core/Colours.h"
#include "core/Translate.h"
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
    std::initializer_list<TColorGroups> Groups;
    const char* Caption;
};

// clang-format off
constexpr TColorRow ColorTable[] = {
    {clPlotBackground, "clPlotBackground", {240, 240, 240}, {cgGeneral}, "Plot background"},
    {clPrintBackground, "clPrintBackground", {255, 255, 255}, {cgGeneral}, "Print background"},
    {clNoColor, "clNoColor", {128, 128, 128}, {}, ""},
    {clPenColor, "clPenColor", {0, 0, 0}, {}, ""},
    {clOpaqueTextBackground, "clOpaqueTextBackground", {0, 0, 0}, {}, ""},
    {clOpaqueTextColor, "clOpaqueTextColor", {255, 255, 255}, {}, ""},
    {clSelectedObjects, "clSelectedObjects", {255, 0, 0}, {cgGeneral}, "Selected objects"},
    {clLoad, "clLoad", {0, 0, 128}, {cgGeneral}, "Loads"},
    {clFixations, "clFixations", {0, 128, 0}, {cgGeneral}, "Fixities"},
    {clEmbeddedPile, "clEmbeddedPile", {185, 79, 255}, {cgKNV, cgMerla}, "Embedded piles"},
    {clVolumePile, "clVolumePile", {153, 0, 85}, {cgKNV}, "Volume piles"},
    {clWall, "clWall", {0, 0, 255}, {cgKNV}, "Walls"},
    {clInterface, "clInterface", {116, 139, 69}, {cgKNV, cgMerla, cg3DX}, "Interfaces"},
    {clPlate, "clPlate", {0, 0, 255}, {cgMerla}, "Plates"},
    {clBeam, "clBeam", {199, 21, 133}, {cgKNV, cgMerla}, "Beams"},
    {clNodeToNodeAnchor, "clNodeToNodeAnchor", {0, 0, 0}, {cg2D, cgMerla}, "Anchors (Node-to-node)"},
    {clAnchorGroutBody, "clAnchorGroutBody", {255, 140, 0}, {cgKNV}, "Anchors (grout body)"},
    {clHeatpipe, "clHeatpipe", {135, 206, 250}, {}, "Heat pipes"},
    {clPointSupport, "clPointSupport", {0, 0, 255}, {cgKNV}, "Springs"},
    {clInactiveStructure, "clInactiveStructure", {192, 192, 192}, {cgGeneral}, "Disabled structures"},
    {clStructureContour, "clStructureContour", {0, 0, 0}, {cgGeneral}, "Structure contours"},
    {clEmbeddedPileDeformed, "clEmbeddedPileDeformed", {230, 191, 255}, {cgKNV, cgMerla}, "Embedded piles (deformed)"},
    {clVolumePileDeformed, "clVolumePileDeformed", {199, 21, 133}, {cgKNV}, "Volume piles (deformed)"},
    {clWallDeformed, "clWallDeformed", {100, 149, 237}, {cgKNV}, "Walls (deformed)"},
    {clInterfaceDeformed, "clInterfaceDeformed", {144, 238, 144}, {cgKNV, cgMerla, cg3DX}, "Interfaces (deformed)"},
    {clPlateDeformed, "clPlateDeformed", {100, 149, 237}, {cgMerla}, "Plates (deformed)"},
    {clBeamDeformed, "clBeamDeformed", {255, 0, 255}, {cgKNV, cgMerla}, "Beams (deformed)"},
    {clNodeToNodeAnchorDeformed, "clNodeToNodeAnchorDeformed", {128, 128, 128}, {cg2D, cgMerla}, "Anchors (Node-to-node) (deformed)"},
    {clAnchorGroutBodyDeformed, "clAnchorGroutBodyDeformed", {250, 210, 150}, {cgKNV}, "Anchors (grout body) (deformed)"},
    {clSetZoomColor, "clSetZoomColor", {255, 255, 255}, {}, ""},
    {clPenZoomWindow, "clPenZoomWindow", {255, 255, 0}, {}, ""},
    {clDistanceMeasurement, "clDistanceMeasurement", {128, 128, 128}, {cgGeneral}, "Distance measurement line"},
    {clScanline, "clScanline", {0, 128, 0}, {cgGeneral}, "Scan line"},
    {clHintBoxBg, "clHintBoxBg", {255, 250, 205}, {cgGeneral}, "Label text"},
    {clHintBoxText, "clHintBoxText", {0, 0, 0}, {}, ""},
    {clNodes, "clNodes", {190, 0, 0}, {cgGeneral}, "Nodes"},
    {clMohrCoulomb, "clMohrCoulomb", {255, 0, 0}, {cgGeneral}, "Failure points"},
    {clTensionCutOff, "clTensionCutOff", {255, 255, 255}, {cgGeneral}, "Tension cut-off points"},
    {clCap, "clCap", {0, 0, 128}, {cgGeneral}, "Cap points"},
    {clHardening, "clHardening", {0, 128, 0}, {cgGeneral}, "Hardening points"},
    {clStressPoint3D, "clStressPoint3D", {128, 0, 128}, {cgGeneral}, "Stress points"},
    {clStressPointAbove, "clStressPointAbove", {255, 0, 255}, {cgGeneral}, "Stress points above work planes"},
    {clStressPointBelow, "clStressPointBelow", {128, 0, 128}, {cgGeneral}, "Stress points below work planes"},
    {clWaterLoad, "clWaterLoad", {0, 128, 128}, {cgGeneral}, "Water loads"},
    {clPhreaticLevelContour, "clPhreaticLevelContour", {0, 0, 128}, {cgGeneral}, "Phreatic surface contours"},
    {clPhreaticLevelSurface, "clPhreaticLevelSurface", {0, 128, 128}, {cgGeneral}, "Phreatic surface"},
    {clModelSurface, "clModelSurface", {134, 184, 11}, {cgGeneral}, "Model surface"},
    {clSoilContour, "clSoilContour", {128, 128, 128}, {cgGeneral}, "Soil contour"},
    {clHighlightedSoil, "clHighlightedSoil", {153, 51, 153}, {cgGeneral}, "Highlighted soil"},
    {clPositive, "clPositive", {51, 51, 255}, {cgResults}, "Positive forces"},
    {clNegative, "clNegative", {187, 17, 17}, {cgResults}, "Negative forces"},
    {clMinMaxSymbol, "clMinMaxSymbol", {255, 0, 0}, {cgResults}, "Min/Max value indicator"},
    {clMinMaxBg, "clMinMaxBg", {0, 0, 0}, {}, ""},
    {clFootForces, "clFootForces", {0, 0, 255}, {cgResults}, "Foot forces"},
    {clFootForcesText, "clFootForcesText", {0, 0, 0}, {cgResults}, "Foot forces text"},
    {clFootForcesBg, "clFootForcesBg", {255, 255, 0}, {}, ""},
    {clStressDirections, "clStressDirections", {255, 0, 0}, {cgResults}, "Stress directions"},
    {clForcesDirections, "clForcesDirections", {255, 0, 0}, {cgResults}, "Forces directions"},
    {clDeformationsDirections, "clDeformationsDirections", {255, 0, 0}, {cgResults}, "Deformations directions"},
    {clDisplacementDirections, "clDisplacementDirections", {255, 0, 0}, {cgResults}, "Displacement directions"},
    {clContourIsolines, "clContourIsolines", {255, 0, 0}, {cgResults}, "Isolines"},
    {clContourIsolinesTemperatures, "clContourIsolinesTemperatures", {0, 0, 255}, {cgResults}, "Temperature isolines"},
    {clForcesContour, "clForcesContour", {255, 0, 0}, {cgResults}, "Forces contour"},
    {clDeformationsContour, "clDeformationsContour", {255, 0, 0}, {cgResults}, "Deformations contour"},
    {clCrossSection, "clCrossSection", {128, 0, 128}, {cgGeneral}, "Cross sections"},
    {clCrossSectionPlane, "clCrossSectionPlane", {255, 0, 0}, {cgGeneral}, "Cross section plane"},
    {clCrossSectionElementLines, "clCrossSectionElementLines", {128, 128, 128}, {cgGeneral}, "Cross section element lines"},
    {clPenCrossSectionWindow, "clPenCrossSectionWindow", {255, 255, 0}, {}, ""},
    {clContourAxis, "clContourAxis", {0, 0, 128}, {cgGeneral}, ""},
    {clContourAxisBg, "clContourAxisBg", {255, 255, 0}, {}, ""},
    {clInputNodes, "clInputNodes", {255, 255, 0}, {cgGeneral}, "Input nodes"},
    {clGeoGrid, "clGeoGrid", {218, 165, 32}, {cg2D, cgMerla}, "Geogrid"},
    {clGeoGridDeformed, "clGeoGridDeformed", {255, 255, 0}, {cg2D, cgMerla}, "Geogrid (deformed)"},
    {clClusterContour, "clClusterContour", {65, 105, 225}, {cgGeneral}, "Cluster contours"},
    {clPrescribedDisplacements, "clPrescribedDisplacements", {197, 10, 121}, {cgGeneral}, "Prescribed displacements"},
    {clWell, "clWell", {0, 0, 255}, {cg2D}, "Well"},
    {clDrain, "clDrain", {0, 190, 245}, {cg2D}, "Drain"},
    {clViscousBoundary, "clViscousBoundary", {53, 113, 4}, {cgBoundary}, "Viscous boundary"},
    {clContourIsolinesWater, "clContourIsolinesWater", {0, 0, 255}, {cgResults}, "Water isolines"},
    {clDirectionsWater, "clDirectionsWater", {0, 0, 255}, {cgResults}, "Water arrows"},
    {clConsolidationBoundary, "clConsolidationBoundary", {255, 165, 0}, {cgBoundary}, "Consolidation boundary"},
    {clFlowBoundary, "clFlowBoundary", {0, 0, 0}, {cgBoundary}, "Flow boundary"},
    {cl2DPlate, "cl2DPlate", {0, 0, 255}, {cg2D}, "Plates"},
    {cl2DPlateDeformed, "cl2DPlateDeformed", {100, 149, 237}, {cg2D}, "Plates (deformed)"},
    {clEnvelope, "clEnvelope", {222, 196, 48}, {cgResults}, "Envelope"},
    {clEnvelopeLine, "clEnvelopeLine", {192, 168, 31}, {cgResults}, "Envelope border"},
    {clWaterLoadLines, "clWaterLoadLines", {0, 128, 128}, {cgResults}, "Water load lines"},
    {clWaterLoadBg, "clWaterLoadBg", {15, 60, 30}, {cgResults}, "Water load background"},
    {clSoilStressLines, "clSoilStressLines", {255, 0, 0}, {cgResults}, "Soil stress lines"},
    {clSoilStressBg, "clSoilStressBg", {187, 17, 17}, {cgResults}, "Soil stress background"},
    {clStructureForces, "clStructureForces", {255, 165, 0}, {cgResults}, "Structure forces"},
    {clForcesGravity, "clForcesGravity", {0, 0, 0}, {cgResults}, "Gravity"},
    {clBoundaryFlow, "clBoundaryFlow", {0, 0, 0}, {cgBoundary}, "Flow boundary"},
    {clBoundaryConsolidation, "clBoundaryConsolidation", {0, 0, 0}, {cgBoundary}, "Consolidation boundary"},
    {clBoundaryClosed, "clBoundaryClosed", {0, 0, 0}, {cgBoundary}, "Closed boundary"},
    {clBoundarySeepage, "clBoundarySeepage", {173, 252, 255}, {cgBoundary}, "Seepage boundary"},
    {clBoundaryInfiltration, "clBoundaryInfiltration", {0, 190, 245}, {cgBoundary}, "Infiltration boundary"},
    {clBoundaryFlux, "clBoundaryFlux", {25, 130, 155}, {cgBoundary}, "Flux boundary"},
    {clBoundaryHead, "clBoundaryHead", {0, 125, 255}, {cgBoundary}, "Head boundary"},
    {clAxes1, "clAxes1", {255, 0, 0}, {cgGeneral}, "Axes 1(X)"},
    {clAxes2, "clAxes2", {0, 128, 0}, {cgGeneral}, "Axes 2(Y)"},
    {clAxes3, "clAxes3", {0, 0, 255}, {cgGeneral}, "Axes 3(Z)"},
    {clFloor, "clFloor", {128, 128, 0}, {cgKNV}, "Floors"},
    {clFloorDeformed, "clFloorDeformed", {134, 184, 11}, {cgKNV}, "Floors (deformed)"},
    {clPointLoad, "clPointLoad", {0, 85, 170}, {cgGeneral}, "Point load"},
    {clLineLoad, "clLineLoad", {0, 128, 255}, {cgGeneral}, "Line load"},
    {clAreaLoad, "clAreaLoad", {85, 170, 255}, {cgGeneral}, "Distributed load"},
    {clHingePoint, "clHingePoint", {100, 149, 237}, {cgResults}, "Hinge point"},
    {clHighLight, "clHighLight", {255, 255, 0}, {cgGeneral}, "Highlight"},
    {clCapHardening, "clCapHardening", {139, 69, 19}, {cgGeneral}, "Cap + hardening points"},
    {clConnectionSlave, "clConnectionSlave", {100, 149, 237}, {cg3DX}, "Connection (slave)"},
    {clConnectionLeading, "clConnectionLeading", {255, 255, 0}, {cg3DX}, "Connection (leading)"},
    {clEmbeddedPileRow, "clEmbeddedPileRow", {185, 79, 255}, {cg2D}, "Embedded pile rows"},
    {clEmbeddedPileRowDeformed, "clEmbeddedPileRowDeformed", {230, 191, 255}, {cg2D}, "Embedded pile rows (deformed)"},
    {clFrostLine, "clFrostLine", {255, 255, 255}, {cgGeneral}, "Frost line"},
};
// clang-format on

const QString Group = "Output\\ColorSettings";

const TColorRow* FindRow(int Index)
{
    const auto Row = std::ranges::find(ColorTable, Index, &TColorRow::Index);
    return Row == std::end(ColorTable) ? nullptr : Row;
}

QColor DefaultColor(const TColorRow& Row)
{
    // The background of the plots is that of the desktop's buttons, where there is a desktop.
    if (Row.Index == clPlotBackground && qobject_cast<QGuiApplication*>(QCoreApplication::instance()))
        return QGuiApplication::palette().color(QPalette::Button).toRgb();
    return {Row.Default.R, Row.Default.G, Row.Default.B};
}

// Stored colours have red in the low byte. What has more than three bytes names a colour of another desktop.
QColor FromStored(int Value, const QColor& Default)
{
    return Value >> 24 ? Default : QColor(Value & 0xFF, Value >> 8 & 0xFF, Value >> 16);
}

int ToStored(const QColor& Color)
{
    return Color.red() | Color.green() << 8 | Color.blue() << 16;
}

} // namespace

QString CaptionOf(TColorGroups Group)
{
    static constexpr const char* Captions[] = {"General",        "Results",        "Boundary", "2D items",
                                               "3D Kanvo items", "3D Merla items", "3D items"};
    return TranslateText(Captions[Group]);
}

TColorManager::TColorManager()
{
    FColors.fill(Qt::black);
    if (!ReadFromRegistry())
        SetDefaultColors();
}

QColor TColorManager::Color(int Index) const
{
    return Index >= 0 && Index < ColorCount ? FColors[Index] : QColor(Qt::black);
}

void TColorManager::SetColor(int Index, const QColor& Value)
{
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
    FIsChanged = true;
}

bool TColorManager::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    if (Store.ValueNames(Group).isEmpty())
        return false;
    for (const TColorRow& Row : ColorTable) {
        const QColor Default = DefaultColor(Row);
        FColors[Row.Index] = FromStored(Store.ReadInteger(Group, Row.Name, ToStored(Default)), Default);
    }
    return true;
}

void TColorManager::WriteToRegistry() const
{
    for (const TColorRow& Row : ColorTable)
        TSettingsStore::User().WriteInteger(Group, Row.Name, ToStored(FColors[Row.Index]));
}

QString TColorManager::ColorName(int Index)
{
    const TColorRow* Row = FindRow(Index);
    return Row ? TranslateText(Row->Caption) : QString();
}

TColorGroupsSet TColorManager::ColorGroup(int Index)
{
    const TColorRow* Row = FindRow(Index);
    return Row ? TColorGroupsSet(Row->Groups) : TColorGroupsSet();
}

QColor GetPaleColor(const QColor& Color)
{
    THSL HSL = RGBToHSL(Color);
    HSL.Lightness = (HSL.Lightness - 50) / 2 + 50;
    HSL.Saturation /= 2;
    return HSLToRGB(HSL);
}
