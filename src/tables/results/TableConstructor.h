#pragma once

#include "entities/selection/NodeStressPoint.h"
#include "results/ResultData.h"
#include "tablekit/TableManager.h"

#include <optional>

// Receives the progress of filling a table: 0 to 100, and the translated name of the stage.
using TFillProgress = std::function<void(int PercentDone, const QString& State)>;

// Fills a table with results of the loaded step, once. The columns compute their cells from the constructor's
// rows: it must outlive them, and they must not be read after the step has changed.
class TTableConstructor
{
public:
    explicit TTableConstructor(const TResultData& Results) : FResults(Results) {}
    virtual ~TTableConstructor() = default;
    Q_DISABLE_COPY_MOVE(TTableConstructor)

    // Table must have no columns yet.
    void Construct(TTableManager& Table, const TFillProgress& OnProgress = {});

    // ctUndefined for a column that shows no result.
    virtual TExtendedContourType QuantityOf(const TColumn&) const { return {ctUndefined}; }
    // What a data row stands for, if curves can be drawn for it.
    virtual std::optional<TNodeStressPoint> CurvePointOf(int /*Row*/) const { return std::nullopt; }

protected:
    // Called in this order: a column must know its number of rows.
    virtual void SetTableCaption() = 0;
    virtual void CreateRows() = 0;
    virtual void CreateColumns() = 0;

    const TResultData& Results() const { return FResults; }
    const TDataModel& DataModel() const { return FResults.Model(); }
    TTableManager& TableManager() const { return *FTableManager; }
    // Trims the column's unit, unless that is a single blank.
    TColumn& AddColumn(std::unique_ptr<TColumn> Column);
    // Reports each percentage once.
    void DoProgress(std::int64_t Position, std::int64_t Count);

private:
    const TResultData& FResults;
    TTableManager* FTableManager = nullptr;
    TFillProgress FOnProgress;
    QString FState;
    int FPercentDone = -1;
};
