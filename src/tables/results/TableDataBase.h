#pragma once

#include "catalogue/ResultMenuTree.h"
#include "core/MulticastEvent.h"
#include "loading/projects/WantedResults.h"
#include "project/views/VisualizationDataBase.h"
#include "tablekit/TableLayout.h"
#include "tables/results/TableConstructorReport.h"

class TReportResultData;

// The table cannot show what it was asked for.
class EResultTable : public ESvkException
{
    using ESvkException::ESvkException;
};

struct TTableBuildProgress
{
    TLoadProgress Loading{}; // while missing results are read
    TFillProgress Filling{};
};

// A table of results without its window: what it shows, and the table that was last built from that.
//
//   TTableDataModel Document(Project, {}, ReportCatalogue()[riTableOfTotalDisplacements]);
//   Document.Initialize();
//   Document.SaveToFile("Displacements.txt");
//
// The setters take effect at the next Initialize. The cells are computed from the loaded step: after a change
// of step or units, call ReInitialize before reading any.
class TTableDataBase : public TVisualizationDataBase
{
public:
    explicit TTableDataBase(TOutputProjectManager& ProjectManager);

    // --- What it shows
    const TReportInformation& TableType() const { return FTableType; }
    // An entry that is no table stands for its related table. Throws EResultTable and changes nothing if this
    // kind of table cannot show it.
    virtual void SetTableType(const TReportInformation& Entry);
    TTableDataType DisplayType() const { return FDisplayType; }
    void SetDisplayType(TTableDataType Value) { FDisplayType = Value; }
    bool Smoothed() const { return FSmoothed; }
    void SetSmoothed(bool Value) { FSmoothed = Value; }
    TResultParameter Parameter() const { return FParameter; }
    void SetParameter(TResultParameter Value) { FParameter = Value; }
    // Of the entities that it lists.
    TElementType ElementType() const { return FElementType; }
    virtual bool IsCrossection() const { return false; }
    virtual TCrossSectionType CrossSectionType() const { return cstNone; }

    // --- What it could show
    // The entries to switch to in the loaded step. A submenu with one item is merged with that item.
    virtual std::vector<TResultMenuItem> ResultMenus() const;
    // Whether the entry can be listed at nodes as well as at stress points.
    bool OffersNodesAndStressPoints() const;

    // --- Building. When it throws, or the project has no step, the table is empty.
    void Initialize() final { Initialize({}); }
    // False if the user stopped the reading of results: the former table and its settings stay.
    bool Initialize(const TTableBuildProgress& Progress);
    void ReInitialize() final { Initialize({}); }
    // The same object for the life of the document.
    TTableManager& TableManager() { return FTableManager; }
    const TTableManager& TableManager() const { return FTableManager; }
    // Of the last build; null while the table is empty.
    const TTableConstructor* TableConstructor() const { return FTableConstructor.get(); }
    // It lists something else now, though step and units are the same.
    TMulticastEvent<> OnOutdated;
    // The number of rows to expect. It may build the table.
    virtual int GetRowHint();
    QString GetDescription() const override;
    QStringList LeftOut() const final;

    // --- Text files: UTF-8 with signature. They throw ETextFile.
    // All of the built table, with full precision.
    void SaveToFile(const QString& FileName) const;
    // Builds the table and writes it as a chapter. ConvertText: numbers as on screen, and headers for the
    // report generator. Subject, if any, names the entities in the title. Also throws EReportCancelled.
    void AddTableToReport(TReportResultData& Report, const QString& ChapterNr, bool ConvertText,
                          const QString& Subject = {});

protected:
    // The results are loaded by then. Null leaves the table empty.
    virtual std::unique_ptr<TTableConstructor> CreateConstructor() = 0;
    virtual TContourTypeArray ContourTypes() const { return FTableType.ContourTypes; }
    // Of the structures that it may list; fsSoil is soil.
    virtual TStructureTypeSet ListedKinds() const { return {fsSoil}; }

    // The entry itself if it is a table.
    const TReportInformation& RelatedTable(const TReportInformation& Entry,
                                           const TStructureTypeSet& StructureTypes) const;
    // Markup. Of the loaded step, also while the table is still of another one.
    virtual QString Caption() const { return CaptionWith({}); }
    // Subject, if any, names the entities.
    QString CaptionWith(const QString& Subject) const;
    TTableConstructorReport::TOptions ConstructorOptions() const
    {
        return {Caption(), ContourTypes(), FSmoothed};
    }
    // What tells the table's extremes from those of a plot: Caption with "at nodes, smoothed" or the like, if
    // that makes a difference to its values. Kind is what its rows are.
    QString WithPlaceOfValues(const QString& Caption, TNSPType Kind) const;
    // What the table does not list of the step, without its filters; markup.
    virtual QStringList HiddenParts() const { return {}; }
    // The entry, the display type, smoothing, the parameter, and what the user chose about the columns.
    // Loading leaves the display type to the entry.
    void SaveSettingsToXML(QXmlStreamWriter& Writer) const;
    void LoadSettingsFromXML(const TXmlNode& Root);
    // The fingerprint of the mesh in which the numbers in its columns are valid.
    virtual QString MeshOfNumbers() const;

    TReportInformation FTableType;
    TElementType FElementType = esNone;

private:
    void Clear();
    bool LoadResults(const TLoadProgress& Progress);

    struct TSettings
    {
        TReportInformation TableType;
        TTableDataType DisplayType = tdtUndefined;
        bool IsSmoothed = false;
        TResultParameter Parameter{};
    };
    TTableDataType FDisplayType = tdtUndefined;
    bool FSmoothed = false;
    TResultParameter FParameter;
    TSettings FBuiltWith;
    TWantedResults FWantedResults;
    std::unique_ptr<TTableConstructor> FTableConstructor;
    TTableManager FTableManager;               // its columns refer to the constructor
    TTableLayout FUsualLayout;                 // before the user's choices
    std::optional<TTableLayout> FStoredLayout; // until there are columns
};
