#pragma once

#include "model/phases/CalcInfo.h"
#include "tables/model/TabelDataModel.h"

// Multipliers, times and forces of every saved step, in six tables. N/A for a step that cannot be read.
class TTableDataStepResultsAll : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;
    bool ShowsAllPhases() const override { return true; }

private:
    struct TStepRow
    {
        int Step, Phase;
        QString StepType;
        TCalcInfo CalcInfo;
        bool HasCalcInfo;
    };

    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;
    void AddMultiplierColumns();
    TColumn& AddColumn(int Index, const QString& Header, std::function<double(const TCalcInfo&)> Value,
                       TUnitType Unit = utNone);
    int DecimalsOfEndTimes() const;

    std::vector<TStepRow> FRows;
};

// A row per phase. What only a step knows is N/A for a phase without saved steps.
class TTableDataPhaseResultsAll : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;
    bool ShowsAllPhases() const override { return true; }

private:
    struct TPhaseRow
    {
        QString Identification;
        int Phase;
        QString StartFrom, CalculationType, LoadingInput, PorePressure;
        double TimeStep, FirstStep, LastStep;
        QString Log;
    };

    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    std::vector<TPhaseRow> FRows;
};

// The iterations of the loaded step.
class TTableDataStepInfo : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;

private:
    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    std::vector<TIterInfo> FRows;
};
