/*
 * Clicks with a modifier key are turned into calls that change which soil and structures a model
 * view shows. MouseDown decides between hiding and moving the camera, HideAt finds the item under
 * the mouse, and the two helpers choose the extent from the modifiers.
 */
#include "tools/selection/PartialGeometry.h"

#include "core/text/Translate.h"
#include "documents/VisualizationDataModel.h"
#include "entities/selection/PickedItems.h"
#include "tools/PickedPlace.h"

namespace {

constexpr Qt::KeyboardModifiers Ctrl = Qt::ControlModifier, Alt = Qt::AltModifier,
                                CtrlShift = Ctrl | Qt::ShiftModifier;

void HideSoil(TVisualizationDataModel& Document, const T3DElemSide& Side, Qt::KeyboardModifiers Shift)
{
    // The order matters: the second test accepts any combination with Shift, so Ctrl+Shift must be
    // caught before it. Shift+Alt therefore acts on the cluster, as Shift does. Ctrl+Alt is the
    // one combination that adds an element, next to the clicked side.
    if (Shift == CtrlShift)
        Document.DeleteSoilElementClusterGroup(Side.ElemNo);
    else if (Shift & Qt::ShiftModifier)
        Document.DeleteSoilElementCluster(Side.ElemNo);
    else if (Shift == (Ctrl | Alt))
        Document.AddAdjacentSoilElement(Side.ElemNo, Side.Side);
    else if (Shift == Ctrl)
        Document.DeleteSoilElement(Side.ElemNo);
    else if (Shift == Alt)
        Document.DeleteSoilElementClusterException(Side.ElemNo);
}

void HideStructure(TVisualizationDataModel& Document, const TStructure& Structure,
                   Qt::KeyboardModifiers Shift)
{
    // Ctrl+Shift does nothing to a structure, and neither does Alt alone. With Shift, a structure
    // outside any group, having a negative CurvedGroup, is hidden by itself.
    const bool HidesGroup = (Shift & Qt::ShiftModifier) && Shift != CtrlShift;
    if (HidesGroup && Structure.CurvedGroup >= 0)
        Document.DeleteStructureGroup(Document.DataModel().Structures.Groups[Structure.CurvedGroup]);
    else if (HidesGroup || Shift == Ctrl)
        Document.DeleteStructure(Structure);
}

} // namespace

QString TManipulatorPartialGeometry::HintDescription() const
{
    return TranslateText("Toggle visibility") + '\n' +
           TranslateText("Ctrl-Click hides the soil element or structural element") + '\n' +
           TranslateText("Shift-Click hides the cluster or small group of structural elements");
}

void TManipulatorPartialGeometry::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    const Qt::KeyboardModifiers Shift = ShiftStateOf(Mouse.Shift);
    const bool Hides = Button == mmbLeft && Shift;
    // A hiding click reaches the base class without a button, so that it doesn't also start a
    // camera move.
    TManipulatorPanRotate::MouseDown(Hides ? mmbNone : Button, Mouse);
    if (Hides)
        HideAt(Mouse.Position, Shift);
}

void TManipulatorPartialGeometry::HideAt(const QPoint& Pixel, Qt::KeyboardModifiers Shift) const
{
    // In other kinds of view the click has no effect; the camera has already been denied it.
    auto* Model = dynamic_cast<TVisualizationDataModel*>(&Document());
    if (!Model)
        return;
    const TPickedPlace Place = TPickedPlace::At(*Model, Pixel);
    if (!Place.Item)
        return;

    const T3DElemSide& Item = Place.Item->ElemSide;
    // For a node the modifiers make no difference, and the tool doesn't report that it has
    // finished.
    if (Item.Side == esNode) {
        Model->DeleteSoilElementExceptNode(Item.Elem);
    } else if (Item.IsSoilSide()) {
        HideSoil(*Model, Item, Shift);
        DoFinished();
    } else if (const TStructure* Structure = StructureOf(Model->DataModel(), Item);
               Structure && Item.IsStructure()) {
        HideStructure(*Model, *Structure, Shift);
        DoFinished();
    }
}
