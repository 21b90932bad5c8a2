#pragma once

#include "entities/selection/NodeStressPointList.h"
#include "storage/project/XmlListFile.h"

class TProjectDir;

// The curve points of one project and their file (".NSL").
class TCurvesManager
{
public:
    // Loads the points. Those that the model does not have in this step are not listed, but stay in the file.
    // Returns false for a damaged file; the points before the damage are listed.
    [[nodiscard]] bool Initialize(const TProjectDir& ProjectDir, const TDataModel& Model);
    // Saves what the user has changed since. Throws EXmlListFile.
    void Save(const TProjectDir& ProjectDir);

    TNodeStressPointList& NodeStressPointList() { return FNodeStressPointList; }
    const TNodeStressPointList& NodeStressPointList() const { return FNodeStressPointList; }
    // Whether the views are in the mode for selecting curve points.
    bool NodeSelection() const { return FNodeSelection; }
    void SetNodeSelection(bool Value) { FNodeSelection = Value; }

private:
    TNodeStressPointList FNodeStressPointList;
    TXmlListFile FFile{"NodeStressPointList"};
    bool FNodeSelection = false;
};
