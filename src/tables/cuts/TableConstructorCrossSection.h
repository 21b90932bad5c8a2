#pragma once

#include "tables/results/SoilRows.h"
#include "tables/results/TableConstructor.h"

struct TSoilCut;

// The points of a cut through the soil, element by element, with their coordinates and some values.
class TTableConstructorCrossSection : public TTableConstructor
{
public:
    struct TValueColumn
    {
        QString Header, Unit;       // markup
        std::vector<double> Values; // in display units, one per point of the cut (TSoilCut::Coords)
    };
    // The cut must stay as it is while the table is in use. Caption is markup. Pieces are the indices of
    // those to list; nullopt: all.
    TTableConstructorCrossSection(const TResultData& Results, const TSoilCut& Cut, QString Caption,
                                  std::vector<TValueColumn> ValueColumns,
                                  std::optional<std::vector<int>> Pieces = {});

private:
    void SetTableCaption() override { TableManager().Caption = FCaption; }
    void CreateRows() override;
    void CreateColumns() override;
    // ValueOf takes the index of a point in the cut.
    template <typename F> void AddPointColumn(const QString& Header, const QString& Unit, F ValueOf);

    const TSoilCut& FCrossSectionSoilElemList;
    const std::vector<int> FPieces;
    std::vector<int> FPoints; // of the cut, by row
    const QString FCaption;
    const std::vector<TValueColumn> FValueColumns;
    std::optional<TElementColumnDataSoilElement> FRows;
};
