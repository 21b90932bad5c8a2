#include "tools/selection/StructureSelection.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "project/OutputProjectManager.h"
#include "tools/ManipulatorSettings.h"

int TManipulatorStructureSelection::ImageIndex() const
{
    return Document().Is3D() ? 8 : 17;
}

QString TManipulatorStructureSelection::IconName() const
{
    return Document().Is3D() ? "tool-select-structures-3d" : "tool-select-structures-2d";
}

QString TManipulatorStructureSelection::HintDescription() const
{
    return QStringList{
        TranslateText("Select structures"),
        TranslateText("Ctrl-Click toggles selection of the structure element"),
        TranslateText("Shift-Click toggles selection of a small group, straight line or plane"),
        TranslateText("Alt-Click toggles selection of a large group, everything connected"),
        TranslateText("Ctrl-Shift-Click toggles selection of all structures of the same type"),
        TranslateText("Escape clears the selection"),
        TranslateText("Enter shows the structure view of your selection")}
        .join('\n');
}

void TManipulatorStructureSelection::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    const bool Picks =
        Button == mmbLeft || (Button == mmbMiddle && ManipulatorSettings().MiddleMouseInvertMan);
    TManipulatorPanRotate::MouseDown(Picks && SelectAt(Mouse) ? mmbNone : Button, Mouse);
}

bool TManipulatorStructureSelection::SelectAt(const TMouseState& Mouse) const
{
    const auto Items = Document().Renderer().PlotRecsAt(Mouse.Position.x(), Mouse.Position.y(), 1);
    if (Items.empty())
        return false;
    const T3DElemSide& Item = Items.front().ElemSide;
    const TStructure* Structure = Item.IsStructure() && Item.Side != esFixedNodeAnchor
                                      ? StructureOf(Document().DataModel(), Item)
                                      : nullptr;
    if (Structure)
        SelectClickedStructure(Document().ProjectManager().SelectionManager(), *Structure,
                               ShiftStateOf(Mouse.Shift));
    return Structure != nullptr;
}

void SelectClickedStructure(TSelectionManager& Selection, const TStructure& Structure,
                            Qt::KeyboardModifiers Shift)
{
    const T3DElemSide Item = CreateDummyStructuralElementSide(Structure);
    if (Shift == (Qt::ShiftModifier | Qt::ControlModifier)) {
        Selection.SelectStructuralElementAll({Item.Side});
        return;
    }
    if (!Shift)
        Selection.RemoveAllElements();

    constexpr int NoGroup = -1; // also that of a spring, which stands alone
    const int Group = !Shift                        ? Structure.CurvedGroup
                      : Shift & Qt::ShiftModifier   ? Structure.SmallGroup
                      : Shift & Qt::ControlModifier ? NoGroup
                                                    : Structure.LargeGroup;
    const bool IsSelected = Selection.IsElementSelected(Item);
    if (Group != NoGroup)
        Selection.SelectStructuralElementGroup(Group, IsSelected);
    else if (IsSelected)
        Selection.RemoveElement(Item);
    else
        Selection.AddElement(Item);
}
