#include "tools/NodeStressPointSelector.h"

#include "builders/HitData.h"
#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "project/OutputProjectManager.h"
#include "tools/ManipulatorSettings.h"

QString TManipulatorNodeStressPointSelector::HintDescription() const
{
    return TranslateText("Select points for curves") + '\n' +
           TranslateText("Click toggles selection of nodes and stress points");
}

void TManipulatorNodeStressPointSelector::Activate()
{
    TManipulatorPanRotate::Activate();
    TVisibilityManager& Manager = Document().VisibilityManager();
    const TEntityRegistry* Entities = Manager.EntityRegistry();
    if (!Entities)
        return;
    if (!std::exchange(FVisibilitiesChecked, true)) {
        FNodesVisible = Manager.Visibilities.GetTriState(Entities->NodesEntity()) != sFalse;
        FStressPointsVisible = Manager.Visibilities.GetTriState(Entities->StressPointsEntity()) != sFalse;
    }
    const TStateUpdate Update(Manager);
    Manager.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, true);
    Manager.Visibilities.SetStateByClass(TEntityClass::StressPointGroupEntity, true);
}

void TManipulatorNodeStressPointSelector::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    if (IsSuspension()) // the points stay in the picture, behind a dialog or in an inactive view
        return;
    if (!std::exchange(FVisibilitiesChecked, false))
        return;
    TVisibilityManager& Manager = Document().VisibilityManager();
    const TStateUpdate Update(Manager);
    if (!FNodesVisible)
        Manager.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, false);
    if (!FStressPointsVisible)
        Manager.Visibilities.SetStateByClass(TEntityClass::StressPointGroupEntity, false);
}

void TManipulatorNodeStressPointSelector::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    // The right button opens the popup menu, which acts on the point under the mouse.
    const bool Picks =
        Button == mmbLeft || (Button == mmbMiddle && ManipulatorSettings().MiddleMouseInvertMan);
    TManipulatorPanRotate::MouseDown(Picks && TogglePointAt(Mouse.Position) ? mmbNone : Button, Mouse);
}

bool TManipulatorNodeStressPointSelector::TogglePointAt(const QPoint& Pixel) const
{
    TOutputProjectManager& Project = Document().ProjectManager();
    if (Project.IsLoading())
        return false;
    TSelectionManager& Selection = Project.SelectionManager();
    for (const TPickedPlotRec& Item : Document().Renderer().PlotRecsAt(Pixel.x(), Pixel.y(), 1)) {
        if (Item.ElemSide.Side != esNode && Item.ElemSide.Side != esStressPoint)
            continue;
        const THitData Hit(Project.DataModel(), Item.ElemSide, {});
        if (Hit.Node) {
            if (Selection.IsNodeSelected(Hit.Node))
                Selection.RemoveNode(Hit.Node);
            else if (Selection.NodeSelectionMode() == nsmPostCalcStructures)
                Selection.AddNode(Hit.Node, Document().DisplayManager().StructureTypes);
            else
                Selection.AddNode(Hit.Node);
        } else if (Hit.StressPoint) {
            Selection.IsStressPointSelected(Hit.StressPoint) ? Selection.RemoveStressPoint(Hit.StressPoint)
                                                             : Selection.AddStressPoint(Hit.StressPoint);
        } else if (Hit.StructureStressPoint && Selection.NodeSelectionMode() != nsmPreCalc) {
            TNodeStressPointList& Points = Project.CurvesManager().NodeStressPointList();
            if (!Points.DeleteStressPoint(Hit.StructureStressPoint))
                Points.Add(Hit.StructureStressPoint);
        } else {
            continue;
        }
        return true;
    }
    return false;
}

void TManipulatorNodeStressPointSelector::MouseDoubleClick(TManMouseButton, const TMouseState& Mouse)
{
    if (const auto Point = PointSeenAt(Mouse.Position))
        Document().ProjectManager().CurvesManager().OnSelectPoint.Notify(*Point);
}
