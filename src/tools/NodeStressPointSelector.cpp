/*
 * Toggles a node or stress point within reach of a click and passes the position of a double click
 * to the curves manager. MouseDown tries TogglePointAt first; if that changed something, the
 * inherited press gets mmbNone and no camera move starts, otherwise it gets the real button.
 * Structure stress points are kept in the curves manager's list, the other points in the selection
 * manager.
 */
#include "tools/NodeStressPointSelector.h"

#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "documents/VisualizationData.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "tools/ManipulatorSettings.h"
#include "tools/PickedPlace.h"

QString TManipulatorNodeStressPointSelector::HintDescription() const
{
    return TranslateText("Select points for curves") + '\n' +
           TranslateText("Click toggles selection of nodes and stress points");
}

void TManipulatorNodeStressPointSelector::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    // The right button opens the popup menu, which acts on the point under the mouse.
    const bool Picks =
        Button == mmbLeft || (Button == mmbMiddle && ManipulatorSettings().MiddleMouseInvertMan);
    // The order in the condition matters: TogglePointAt changes the selection, so it must not run
    // for a button that does not pick.
    TManipulatorPanRotate::MouseDown(Picks && TogglePointAt(Mouse.Position) ? mmbNone : Button, Mouse);
}

bool TManipulatorNodeStressPointSelector::TogglePointAt(const QPoint& Pixel) const
{
    TOutputProjectManager& Project = Document().ProjectManager();
    if (Project.IsLoading())
        return false;
    TSelectionManager& Selection = Project.SelectionManager();
    const int Radius = TScreenSize::InPixels(Document(), TScreenSize::PickRadius);
    for (const TPickedPlotRec& Item : TPickedPlace::At(Document(), Pixel).Nearby) {
        // Nearby can hold items of other kinds or beyond the radius; they are passed over, not
        // taken as a miss.
        if (Item.Distance > Radius || (Item.ElemSide.Side != esNode && Item.ElemSide.Side != esStressPoint))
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
            // The deletion doubles as the test: if it fails, the point was not in the list and is
            // added.
            TNodeStressPointList& Points = Project.CurvesManager().NodeStressPointList();
            if (!Points.DeleteStressPoint(Hit.StructureStressPoint))
                Points.Add(Hit.StructureStressPoint);
        } else {
            // An item that yields no usable point, or a structure stress point in nsmPreCalc mode,
            // gives way to the next one.
            continue;
        }
        // Stops at the first point toggled, so that one click changes one point even where several
        // overlap.
        return true;
    }
    return false;
}

// Replaces the inherited selection of structures and accepts any button. Nothing is sent when the
// pick yields no Updated position.
void TManipulatorNodeStressPointSelector::MouseDoubleClick(TManMouseButton, const TMouseState& Mouse)
{
    if (const auto Point = TPickedPlace::At(Document(), Mouse.Position).Updated)
        Document().ProjectManager().CurvesManager().OnSelectPoint.Notify(*Point);
}
