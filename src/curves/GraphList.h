#pragma once

#include "core/MulticastEvent.h"
#include "curves/Graph.h"
#include "storage/project/XmlListFile.h"

class TProjectManager;

// The saved charts of a project and their file.
class TGraphList
{
public:
    explicit TGraphList(const TProjectManager& Project) : FProject(Project) {}

    // Adds the charts of the file to those that the user has made before. Returns false for a damaged file;
    // the charts before the damage are listed, and the first change puts the file aside.
    [[nodiscard]] bool Load();
    QString FileName() const;

    int Count() const { return int(FGraphs.size()); }
    const TGraph& GetGraph(int Index) const { return FGraphs.at(Index); }
    auto begin() const { return FGraphs.begin(); }
    auto end() const { return FGraphs.end(); }

    // The keys of the saved charts that say the same as this one, whoever saved them. When the list was read
    // again, nothing else identifies a chart.
    std::vector<int> FindSame(const TGraph& Graph) const;

    // The names of the loaded charts with curves at places that the model no longer has.
    const QStringList& Incomplete() const { return FIncomplete; }

    // Replaces the chart with the same key, or appends it and sets its key.
    void Save(TGraph& Graph);
    void Delete(int Index);
    // After either.
    TMulticastEvent<> OnChanged;

    // Saves what has changed since it was loaded; see TXmlListFile::PrepareSave.
    std::function<void()> PrepareSave(const QString& Folder);

private:
    const TProjectManager& FProject;
    std::vector<TGraph> FGraphs;
    QStringList FIncomplete;
    TXmlListFile FFile{"ChartList"};
    int FLastKey = 0;
};
