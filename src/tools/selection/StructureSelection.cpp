#include "tools/selection/StructureSelection.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "entities/selection/PickedItems.h"
#include "entities/selection/SelectionManager.h"
#include "model/mesh/PointHash.h"
#include "project/OutputProjectManager.h"
#include "tools/ManipulatorSettings.h"
#include "tools/PickedPlace.h"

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
    const auto Item = StructureNear(Document(), Mouse.Position);
    const TStructure* Structure = Item && Item->IsStructure() && Item->Side != esFixedNodeAnchor
                                      ? StructureOf(Document().DataModel(), *Item)
                                      : nullptr;
    if (Structure)
        SelectClickedStructure(Document().ProjectManager().SelectionManager(), *Structure,
                               ShiftStateOf(Mouse.Shift));
    return Structure != nullptr;
}

// In 2D a drain or well covers the plate or interface along which it runs.
static std::optional<T3DElemSide> StructureBelow(const TVisualizationData& Document, const T3DElemSide& Line)
{
    const TDataModel& Model = Document.DataModel();
    const TStructure* Cover = Document.PlotWorld().Is3D() || (Line.Side != esDrain && Line.Side != esWell)
                                  ? nullptr
                                  : StructureOf(Model, Line);
    if (!Cover)
        return std::nullopt;
    const auto Coords = Model.Mesh.Coords();
    const double Tolerance = SamePlaceIn(Model.Mesh.Bounds());
    const auto IsSame = [&](int Node, int Other) {
        return TSvkPoint::Distance(Coords[Node], Coords[Other]) <= Tolerance;
    };
    std::optional<T3DElemSide> Found;
    Model.Structures.ForEach([&](const TStructure& Structure) {
        const int First = Structure.FirstNode(), Last = Structure.LastNode();
        const T3DElemSide Item = CreateDummyStructuralElementSide(Structure);
        if (!Found && Item.IsStructure() && Document.Visualization().IsStructureVisible(Structure) &&
            ((IsSame(First, Cover->FirstNode()) && IsSame(Last, Cover->LastNode())) ||
             (IsSame(First, Cover->LastNode()) && IsSame(Last, Cover->FirstNode()))))
            Found = Item;
    });
    return Found;
}

std::optional<T3DElemSide> StructureNear(const TVisualizationData& Document, const QPoint& Pixel)
{
    const int Reach = TScreenSize::InPixels(Document, TScreenSize::Reach);
    for (const TPickedPlotRec& Picked : Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y(), Reach)) {
        const T3DElemSide& Item = Picked.ElemSide;
        if (const auto Below = StructureBelow(Document, Item))
            return Below;
        if (Item.IsStructure() || Item.Side == esPointSupport || Item.Side == esFixedNodeAnchor ||
            Item.Side == esHingePoint)
            return Item;
        if (Item.Side == T3DElemSide::GenericLink) // an annotation
            break;
    }
    return std::nullopt;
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
