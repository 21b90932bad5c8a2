#pragma once

#include "PlotWindowFixture.h"
#include "project/OutputProjectManager.h"

// A plot window in which structures are looked up and selected.
class TStructureFixture : public TPlotWindowFixture
{
protected:
    const TDataModel& Model() const { return Form.ActiveProject()->Manager.DataModel(); }
    TSelectionManager& Selection() const { return Form.ActiveProject()->Manager.SelectionManager(); }

    // Without deformation, so that things are drawn at their coordinates.
    void ShowUndeformed(TSampleKind Kind)
    {
        Form.CloseAllProjects();
        Show(Kind);
        Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
        Settle();
    }
    // The element of a type whose middle is nearest to a point.
    const TStructure& Near(TStructureType Type, const TSvkPoint& Point) const
    {
        return *std::ranges::min_element(Model().Structures.Items(Type), {},
                                         [&](const TStructure& Structure) {
                                             return TSvkPoint::Distance(Structure.MP(Model().Mesh), Point);
                                         });
    }
    QPoint On(const TStructure& Structure) const { return PositionOf(Structure.MP(Model().Mesh)); }
    int SizeOfGroup(int Group) const { return int(Model().Structures.Groups.at(Group).Structures.size()); }
};
