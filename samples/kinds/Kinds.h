#pragma once

#include "samples/ClosedForm.h"

// Each draws one project on a model that has the site's three layers and an initial phase.
void DrawExcavation(TSampleModel& Model); // footing, slope, block and wedges
void DrawTank(TSampleModel& Model);
void DrawTunnel(TSampleModel& Model);
void DrawDewatering(TSampleModel& Model);
void DrawQuay(TSampleModel& Model);
void DrawHeatPipes(TSampleModel& Model);
void DrawSoftGround(TSampleModel& Model); // in 2D and 3D

// --- What several projects have (Common.cpp)

// One cluster per layer.
void DrawLayers(TSampleModel& Model);
// The clusters of TSampleCluster, and the wall with its interfaces.
void DrawWallAndCuts(TSampleModel& Model);
// Ground anchors, in 2D with their grout, and struts at the top of the wall.
void DrawAnchors(TSampleModel& Model);

// A pile from its head to its foot (local points) under an axial load and two head moments. Skin friction
// grows with the depth and leaves 40 % of the load to the foot.
TSampleForces PileForces(const TSvkPoint& Head, const TSvkPoint& Foot, const TSvkPoint& Local, double Load,
                         double Moment, double SecondMoment = 0);
// A span on two supports under an even load against the side of its diagrams, at a distance from the first
// support.
TSampleForces SimpleSpanForces(double Span, double Load, double Distance);
