#pragma once

#include "tablekit/columns/ElementColumnData.h"
#include "tables/results/TableConstructor.h"

#include <map>

// One column of results.
struct TResultColumn
{
    TContourType Quantity = ctUndefined;
    TResultParameter Parameter{};
    QString Header, Unit; // markup
};

// The columns for these quantities, without those that the step lacks or that mean nothing in the model's
// dimension. ctStateParameter and ctCalcParameter expand in place to one column per parameter.
std::vector<TResultColumn> ResultColumnsOf(const TResultData& Results,
                                           std::span<const TContourType> Quantities);

// The column that names the elements, and in which "Find" looks by default. The texts are translated.
std::unique_ptr<TColumn> MakeElementColumn(const TElementColumnDataList& Rows, const QString& Header,
                                           const QString& SearchText, const QString& SearchCaption);
// Its filter offers the materials by MatNumber. They must cover all rows: the filter hides what it does not
// offer.
struct TFilteredMaterial
{
    QString Name;
    QString Key; // UniqueID
};
std::unique_ptr<TColumn> MakeMaterialColumn(const TElementColumnDataList& Rows,
                                            const std::map<int, TFilteredMaterial>& Materials);

// A table whose value columns are the quantities of a catalogue entry.
class TTableConstructorReport : public TTableConstructor
{
public:
    struct TOptions
    {
        QString Caption{}; // markup
        TContourTypeArray ContourTypes{};
        bool Smoothed = false; // only nodes are smoothed
    };
    TTableConstructorReport(const TResultData& Results, TOptions Options);

    TExtendedContourType QuantityOf(const TColumn& Column) const override;

protected:
    void SetTableCaption() override;

    const std::vector<TResultColumn>& ResultColumns() const { return FResultColumns; }
    bool Smoothed() const { return FOptions.Smoothed; }
    void AddLocalNumberColumn(const TElementColumnDataList& Rows);
    // Kind is what a row stands for. Each column is first tried at ProbeRows, which should cover every
    // material: one whose query throws is left out. This also builds what queries cache (strains, smoothing)
    // now, on all processors, instead of in the first paint event.
    void AddContourTypeColumns(const TElementColumnDataList& Rows, TNSPType Kind,
                               std::span<const int> ProbeRows);
    virtual TColumnDataAdaptor ValueAdaptor(const TResultColumn& Column) const = 0;

private:
    TOptions FOptions;
    std::vector<TResultColumn> FResultColumns;
    std::vector<std::pair<const TColumn*, TExtendedContourType>> FContourTypeList;
};
