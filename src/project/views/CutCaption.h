#pragma once

#include "crosssections/CrossSectionPoints.h"

#include <QString>

class TDataModel;
class TOutputProjectManager;

// Names a plot or table of a cut through the soil: "Calculation results, cross section A-A*, Phase 1, Total
// displacements". The subject and the result are markup.
QString CutCaption(const TOutputProjectManager& Project, const QString& Letters, const QString& Subject);
// Names what is cut, as plain text: "Wall A-A*". The name may be empty.
QString NameOnCut(const QString& Name, const QString& Letters);
// In display units: "Z = -2.500 m", or the ends of a vertical cut in plan, "(0.000 / 11.000) - (48.000
// / 11.000) m".
QString PlaceOfCut(const TCrossSectionPoints& Points, const TDataModel& Model);
// ", soil on the -X side" for a cut along a wall or the border of a layer, which shows one side of it
// (TSoilCut::ShownSide); empty for others.
QString SideOfCut(const TSvkPoint& ShownSide);
