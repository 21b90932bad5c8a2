#pragma once

#include "catalogue/EntryParameters.h"
#include "report/ReportFlags.h"
#include "report/nodes/ReportBuilderNode.h"

class TDisplayManager;
class TOutputProjectManager;
class TTableDataBase;
class TVisibilityManager;
class TVisualizationData;

// An image or a table of the result catalogue, for the soil or for all structures of one kind. The children
// of an image are its plot types; if any of them is used, they write in its place.
class TReportInformationReportBuilderNode : public TReportBuilderNode
{
public:
    // ptNone leaves the plot type to the view.
    TReportInformationReportBuilderNode(const TReportInformation& Entry, TPlotType PlotType,
                                        TOutputProjectManager& ProjectManager, TStructureType Type = fsNone)
        : StructureType(Type), SavedPlotType(PlotType), FReportInformation(Entry),
          FProjectManager(ProjectManager), FPlotType(PlotType)
    {
    }

    TStructureType StructureType;
    TPlotType SavedPlotType; // in saved selections
    // Where the entry stands for several; else without a name.
    TEntryParameter Parameter;

    int ID() const { return FReportInformation.ID; }
    TPlotType PlotType() const { return FPlotType; }
    // How saved selections know it.
    virtual TReportItem Item() const
    {
        return {ID(), SavedPlotType, StructureType, Parameter.Parameter.Name()};
    }
    // The saved plot type of an entry depends on the kind of project.
    virtual bool IsEnabledIn(const TReportFlags& Flags) const { return Flags.IsEntryEnabled(Item()); }

    QString GetDescription() const override
    {
        return Parameter.Name.isEmpty() ? FReportInformation.MenuTextWithUnits() : Parameter.Name;
    }
    int GetImageId() const override { return FReportInformation.OutputType; }
    bool IsStepDependent(int) const override { return FReportInformation.IsStepDependent; }
    std::int64_t GetNrRows(int StepCount) const override;
    std::int64_t GetNrImages(int StepCount) const override;
    void AddToReport(TReportResultData& Report, TReportType ReportType, int Step) override;

protected:
    bool IsGroup() const override { return false; }
    // For the file name of an image of the soil; empty for the document's own description.
    virtual QString GetImageDescription() const { return {}; }
    // Called before an image of the soil is drawn.
    virtual void PrepareView(TVisibilityManager&, TDisplayManager&) const {}

    const TReportInformation& FReportInformation;
    TOutputProjectManager& FProjectManager;

private:
    void AddSoilImage(TReportResultData& Report, const QString& Chapter) const;
    void AddStructureImage(TReportResultData& Report, const QString& Chapter) const;
    void ChoosePlotType(TDisplayManager& Display) const;
    // Null when there is no such structure.
    std::unique_ptr<TTableDataBase> CreateTable(bool EnabledStructuresOnly) const;

    const TPlotType FPlotType;
};

// One plot type of an image.
class TReportInformationPlotTypeReportBuilderNode : public TReportInformationReportBuilderNode
{
public:
    using TReportInformationReportBuilderNode::TReportInformationReportBuilderNode;

    bool IsEnabledIn(const TReportFlags& Flags) const override { return Flags.IsEnabled(Item()); }
    QString GetDescription() const override { return CaptionOf(PlotType()); }
    int GetImageId() const override { return imNone; }
};

// Write one chapter, and report its progress. They leave it out if the step lacks its quantity, which would
// otherwise be shown as 0. A plot also needs one of its structures.
void AddPlotChapter(TVisualizationData& Document, TReportResultData& Report, const QString& Chapter,
                    const QString& CustomDescription = {});
void AddTableChapter(TTableDataBase& Document, TReportResultData& Report, const QString& Chapter,
                     TReportType ReportType, const QString& Subject = {});
