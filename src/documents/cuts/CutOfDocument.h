#pragma once

class TBaseCrossSection;
class TVisualizationDataBase;

// The cut that a plot shows, of soil or of structures; null for a document that is no such plot.
const TBaseCrossSection* CutOf(const TVisualizationDataBase* Document);
