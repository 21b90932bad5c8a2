#pragma once

#include "crosssections/CrossSectionPoints.h"

#include <QString>

class TBaseCrossSection;
class TDataModel;
class TOutputProjectManager;

// Names a plot or table of a cut through the soil: "Calculation results, cross section A-A*, Phase 1, Total
// displacements, Z = -2.5 m". The letters of two stored views may be the same, their places aren't. The
// subject and the result are markup.
QString CutCaption(const TOutputProjectManager& Project, const TBaseCrossSection& Cut,
                   const QString& Subject);
// Names what is cut, as plain text: "Wall A-A*". The name may be empty.
QString NameOnCut(const QString& Name, const QString& Letters);
// In display units: "Z = -2.5 m", or the ends of a vertical cut in plan, "(0 / 11) - (48 / 11) m", with the
// number of its layers. A cut above the ground has the place of its first layer in the soil.
QString PlaceOfCut(const TCrossSectionPoints& Cut, const TDataModel& Model);
// ", 3 sections 6 m apart"; empty for a single one.
QString LayersOfCut(const TCrossSectionPoints& Points, const TDataModel& Model);
// ", soil on the -X side" for a cut along a wall or the border of a layer, which shows one side of it
// (TSoilCut::ShownSide); empty for others.
QString SideOfCut(const TSvkPoint& ShownSide);
