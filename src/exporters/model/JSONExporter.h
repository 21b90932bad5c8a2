#pragma once

class QString;
class TOutputProjectManager;

// Writes the loaded step of a 2D project as one JSON document:
//
//     project        nodes per element and per side
//     nodes          by number: x, y
//     soil           the active elements by number: nodes, color, mat, cluster
//     structures     by id: nodes, type, color
//     clusters       by index: nodes (pairs along the outline), color, mat, hasSoil, area (polygons)
//     resultsareas   ctUtot, ctUx, ctUy: minmax, and contours with the polygons of each legend interval
class TJSONExporter
{
public:
    // Loads the displacements if necessary. Throws EExport.
    static void Export(TOutputProjectManager& Project, const QString& Filename);
};
