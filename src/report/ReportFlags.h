#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "storage/project/XmlListFile.h"
#include "storage/quantities/SharedEnums.h"

#include <vector>

class QXmlStreamWriter;
class TXmlNode;

// What identifies one check box of the wizard's trees across projects.
struct TReportItem
{
    int ID = 0; // of the catalogue entry
    TPlotType PlotType = ptNone;
    TStructureType StructureType = fsNone;
    // The model and name of a state parameter, or the name of a user formula. Older selections have one item
    // for all of them.
    QString Parameter{};
};

// A named selection of report items.
class TReportFlags
{
public:
    QString Description;
    bool UnknownEnabled = false; // for items in neither list
    bool AdvancedSelection = false;
    bool ReadOnly = false; // built in, and never saved

    void AddEnabled(const TReportItem& Item) { FEnabledList.push_back(Item); }
    void AddDisabled(const TReportItem& Item) { FDisabledList.push_back(Item); }
    // An item in both lists is enabled.
    bool IsEnabled(const TReportItem& Item) const;
    // The same whatever the plot type of the stored item is.
    bool IsEntryEnabled(const TReportItem& Item) const;
    bool IsListed(const TReportItem& Item) const;
    const std::vector<TReportItem>& Enabled() const { return FEnabledList; }

    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Root is the set's own element. Throws EXmlError for a value that cannot be converted.
    void LoadFromXML(const TXmlNode& Root);

private:
    std::vector<TReportItem> FEnabledList, FDisabledList;
};

// The selections of one page of the wizard: the built-in ones, then the user's.
class TReportFlagsList
{
public:
    int Count() const { return int(FSets.size()); }
    const TReportFlags& GetReportFlags(int Index) const { return FSets.at(Index); }
    void Add(TReportFlags Flags) { FSets.push_back(std::move(Flags)); }
    void Delete(int Index);

    // Appends the built-in sets and those of the file. Returns false for a damaged file, which leaves only
    // the built-in ones.
    [[nodiscard]] bool Load(const QString& Name, bool HasAdvancedSelection);
    // Keeps what other programs have saved since Load. A file that Load could not read is kept under its
    // UnusedBackupName. Throws EReportFile.
    void Save(const QString& Name);
    // In the user's settings folder, which is created.
    static QString GetFileName(const QString& Name);

private:
    void AddBuiltInSets(bool WithAdvanced);

    static constexpr const char* RootName = "ReportFlagsList";
    std::vector<TReportFlags> FSets;
    TXmlListFile FFile{RootName};
    bool FIsFileDamaged = false;
};
