/*
 * Gives catalogue entries that need handling of their own a report node, which replaces the
 * counting and writing inherited from the node of an ordinary entry. Such a node is first asked
 * how much it will write for a number of steps, and later writes itself through AddToReport.
 */
#pragma once

#include "report/nodes/ReportInformationNode.h"

// An entry of the catalogue that stands for model tables, an information tree or the material tables.
class TSpecialRIReportBuilderNode : public TReportInformationReportBuilderNode
{
public:
    // The entry must be special.
    TSpecialRIReportBuilderNode(const TReportInformation& Entry, TOutputProjectManager& ProjectManager,
                                TStructureType Type = fsNone);
    // Static, so that an entry can be tested before a node is constructed for it.
    static bool IsSpecial(const TReportInformation& Entry);

    bool IsStepDependent(int StepCount) const override;
    std::int64_t GetNrRows(int StepCount) const override;
    std::int64_t GetNrImages(int) const override { return 0; }
    void AddToReport(TReportResultData& Report, TReportType ReportType, int Step) override;
};

class TCalculationInformationPerPhaseReportBuilderNode : public TReportInformationReportBuilderNode
{
public:
    explicit TCalculationInformationPerPhaseReportBuilderNode(TOutputProjectManager& ProjectManager);

    QString GetDescription() const override;
    bool IsStepDependent(int) const override { return false; }
    std::int64_t GetNrRows(int StepCount) const override;
    void AddToReport(TReportResultData& Report, TReportType ReportType, int Step) override;
};
