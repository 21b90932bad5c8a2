#pragma once

#include "printing/ReportResultData.h"
#include "storage/quantities/SharedEnums.h"

#include <memory>

struct TReportCategory;

enum TReportType : std::uint8_t {
    rtExport, // separate data files
    rtRTF     // files for the report generator
};

// The pictures in the wizard's trees. Those of results equal their TOutputType.
enum TReportImageId : int {
    imNone = -1,
    imImage = 1,
    imTable = 2,
    imInformation = 3,
    imChart = 4,
    imStoredView = 18
};

// Something that the user can put into a report, or a group of such things.
//
// A report is written in passes: one for what does not depend on the step (NoStep), then one per selected
// step, with the project at that step. StepCount is the number of selected steps.
class TReportBuilderNode
{
public:
    static constexpr int NoStep = -1;

    TReportBuilderNode() = default;
    virtual ~TReportBuilderNode() = default;
    Q_DISABLE_COPY_MOVE(TReportBuilderNode)

    bool UseInReport = false;

    virtual QString GetDescription() const = 0; // markup
    virtual int GetImageId() const { return imNone; }
    virtual bool IsStepDependent(int /*StepCount*/) const { return false; }

    // --- Children
    int ChildCount() const { return int(FChildList.size()); }
    TReportBuilderNode& GetChild(int Index) const { return *FChildList.at(Index); }
    const auto& Children() const { return FChildList; }
    template <typename TNode> TNode& AddChild(std::unique_ptr<TNode> Node)
    {
        return static_cast<TNode&>(*FChildList.emplace_back(std::move(Node)));
    }
    // Takes over the children of Node.
    void Merge(TReportBuilderNode& Node);
    // Merges each category into the nearest earlier sibling of the same description, at all levels.
    void UnDouble();

    // --- What to expect, at the project's present step
    virtual std::int64_t GetNrRows(int StepCount) const;
    virtual std::int64_t GetNrImages(int StepCount) const;

    // --- Writing, in this order
    // A group is used exactly if something in it is.
    void SetParentUsed();
    // Top-level nodes are numbered by position, used or not; deeper levels count only those that are used.
    void FillChapterNumbering(const QString& Prefix = {});
    const QString& ChapterNr() const { return FChapterNr; }
    // Once before the passes. LoadStep changes the project's step, and returns whether it could.
    using TLoadStep = std::function<bool(int Step)>;
    virtual void PrepareRun(const TLoadStep& LoadStep);
    // Step is an index into Report.Steps, or NoStep. A table that cannot be built is noted in
    // Report.Problems; any other failure throws.
    virtual void AddToReport(TReportResultData& Report, TReportType ReportType, int Step);

    // A cancelled node writes nothing. The setter includes the descendants.
    bool Cancel() const { return FCancel; }
    void SetCancel(bool Value);

protected:
    // False for a node that writes by itself when none of its children is used.
    virtual bool IsGroup() const { return true; }
    // The number of the chapter that this node writes in the pass: "2.3", or "2.3.1" for the first step.
    // Empty if it writes nothing in it.
    QString ChapterOfPass(const TReportResultData& Report, int Step) const;
    // How many passes it writes in.
    std::int64_t PassCount(int StepCount) const;

private:
    std::vector<std::unique_ptr<TReportBuilderNode>> FChildList;
    bool FCancel = false;
    QString FChapterNr;
};

class TPlainReportBuilderNode : public TReportBuilderNode
{
public:
    explicit TPlainReportBuilderNode(QString Description, int ImageId = imNone)
        : FImageId(ImageId), FDescription(std::move(Description))
    {
    }

    QString GetDescription() const override { return FDescription; }
    int GetImageId() const override { return FImageId; }

private:
    int FImageId;
    QString FDescription;
};

// A submenu of the result catalogue.
class TCategoryReportBuilderNode : public TReportBuilderNode
{
public:
    explicit TCategoryReportBuilderNode(const TReportCategory& Category) : FReportCategory(Category) {}

    TStructureType StructureType = fsNone;

    QString GetDescription() const override;

private:
    const TReportCategory& FReportCategory;
};

class TRootReportBuilderNode : public TReportBuilderNode
{
public:
    // Its children. The last two are null in a project without stored views or charts.
    TReportBuilderNode *InputRoot = nullptr, *ModelRoot = nullptr, *StructuresRoot = nullptr;
    TReportBuilderNode *SavedViewsRoot = nullptr, *CurvesRoot = nullptr;

    QString GetDescription() const override { return "ROOT"; }
};
