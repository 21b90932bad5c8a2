/*
 * Walks the tree of report nodes for selection, numbering, counting and writing. SetParentUsed
 * settles UseInReport from the leaves up, FillChapterNumbering then numbers what is used, and
 * AddToReport hands each pass on to the children. Nodes that write ask ChapterOfPass whether the
 * pass is theirs, while PassCount predicts the same for the totals.
 */
#include "report/nodes/ReportBuilderNode.h"

#include "catalogue/ReportInformation.h"
#include "core/text/MarkupText.h"
#include "core/text/Mnemonic.h"
#include "tables/results/TableDataBase.h"

void TReportBuilderNode::Merge(TReportBuilderNode& Node)
{
    std::ranges::move(Node.FChildList, std::back_inserter(FChildList));
    Node.FChildList.clear();
}

void TReportBuilderNode::UnDouble()
{
    // Backwards, so that erasing leaves the positions still to visit intact. Of three equal
    // categories the third goes into the second, and that into the first, which keeps their
    // children in order.
    for (int Later = ChildCount() - 1; Later > 0; --Later) {
        TReportBuilderNode& Category = GetChild(Later);
        if (!dynamic_cast<TCategoryReportBuilderNode*>(&Category))
            continue;
        for (int Earlier = Later - 1; Earlier >= 0; --Earlier)
            if (GetChild(Earlier).GetDescription() == Category.GetDescription()) {
                GetChild(Earlier).Merge(Category);
                FChildList.erase(FChildList.begin() + Later);
                break;
            }
    }
    // Only now, as merging may have brought equal categories together one level down.
    for (const auto& Child : FChildList)
        Child->UnDouble();
}

std::int64_t TReportBuilderNode::GetNrRows(int StepCount) const
{
    std::int64_t Rows = 0;
    for (const auto& Child : FChildList)
        try {
            Rows += Child->GetNrRows(StepCount);
        } catch (const EResultTable&) { // the run reports it
        }
    return Rows;
}

std::int64_t TReportBuilderNode::GetNrImages(int StepCount) const
{
    std::int64_t Images = 0;
    for (const auto& Child : FChildList)
        Images += Child->GetNrImages(StepCount);
    return Images;
}

void TReportBuilderNode::SetParentUsed()
{
    // A group forgets its earlier mark first; a leaf, or a node that writes by itself, keeps it.
    if (!FChildList.empty() && IsGroup())
        UseInReport = false;
    for (const auto& Child : FChildList) {
        Child->SetParentUsed();
        UseInReport = UseInReport || Child->UseInReport;
    }
}

void TReportBuilderNode::FillChapterNumbering(const QString& Prefix)
{
    if (!UseInReport)
        return;
    FChapterNr = Prefix;
    const bool IsRoot = Prefix.isEmpty();
    int Number = 0;
    // An unused top-level node takes a number but returns at once: if the first is unused, the
    // second is still 2, and its first used child 2.1.
    for (const auto& Child : FChildList)
        if (IsRoot || Child->UseInReport)
            Child->FillChapterNumbering((IsRoot ? Prefix : Prefix + '.') + QString::number(++Number));
}

void TReportBuilderNode::PrepareRun(const TLoadStep& LoadStep)
{
    for (const auto& Child : FChildList)
        Child->PrepareRun(LoadStep);
}

void TReportBuilderNode::AddToReport(TReportResultData& Report, TReportType ReportType, int Step)
{
    for (const auto& Child : FChildList)
        try {
            Child->AddToReport(Report, ReportType, Step);
        } catch (const EResultTable& Error) {
            // Caught per child, so that the siblings after a failed table are still written.
            Report.Problems +=
                QString("%1 %2: %3")
                    .arg(Child->ChapterNr(), MarkupToPlainText(Child->GetDescription()), Error.Message());
        }
}

void TReportBuilderNode::SetCancel(bool Value)
{
    FCancel = Value;
    for (const auto& Child : FChildList)
        Child->SetCancel(Value);
}

QString TReportBuilderNode::ChapterOfPass(const TReportResultData& Report, int Step) const
{
    // The last test rejects a step-dependent node in the NoStep pass, and any other node in the
    // pass of a step.
    if (FCancel || !UseInReport || IsStepDependent(int(Report.Steps.size())) != (Step != NoStep))
        return {};
    return Step == NoStep ? FChapterNr : FChapterNr + '.' + QString::number(Step + 1);
}

std::int64_t TReportBuilderNode::PassCount(int StepCount) const
{
    return !UseInReport ? 0 : IsStepDependent(StepCount) ? StepCount : 1;
}

QString TCategoryReportBuilderNode::GetDescription() const
{
    return CaptionOfMenuText(FReportCategory.MenuText());
}
