/*
 * Dragged rectangles select what lies in the volume behind them. The base class follows the drag,
 * draws the rectangle and passes a TDrag, or nothing if the drag was unusable, to Finish of the
 * derived tool. The soil tool then switches off elements, while the structure tool adds structures
 * of one type to the selection and may open a view of them. Both classify the points of an item
 * against the volume, and the direction of the drag decides whether items partly inside count.
 */
#include "tools/selection/SelectRect.h"

#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "tools/OverlayRectangle.h"
#include "tools/PickedPlace.h"
#include "tools/ToolOverlay.h"
#include "tools/selection/SelectStructureForm.h"
#include "windows/MDIViewBase.h"

#include <QApplication>

using TPlace = TSelectionVolume::TPlace;

namespace {

// The cut of a view that draws structures only where they are cut; else null.
const TBaseCrossSection* CutOfStructures(const TVisualizationData& Document)
{
    if (const auto* Structures = dynamic_cast<const TVisualizationDataCSStructures*>(&Document))
        return &Structures->CrossSectionData();
    // A soil cross section counts only while its flag for structures in the cut is set; otherwise
    // the caller tests whole structures.
    const auto* Soil = dynamic_cast<const TVisualizationDataCrossSection*>(&Document);
    return Soil && Soil->DisplayManager().FlagManager().IsGeometryFlagSet(gfStructuresInCrossSection)
               ? &Soil->CrossSectionData()
               : nullptr;
}

} // namespace

// ---- Dragging ----

QRect TManipulatorSelectRect::RectTo(const QPoint& Position) const
{
    return QRect::span(FStartMousePos, Position);
}

void TManipulatorSelectRect::Paint()
{
    if (FMouseButton == mmbLeft)
        DrawOverlayRectangle(Document(), QRectF(FStartMousePos, FPreviousMousePos).normalized(),
                             FRectangleColor);
}

void TManipulatorSelectRect::MouseMove(const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseMove(Mouse);
    if (FMouseButton != mmbLeft)
        return;
    DoCameraChanged();
}

void TManipulatorSelectRect::MouseUp(const TMouseState& Mouse)
{
    // The button and the modifiers are saved first, because the base class ends the drag in its
    // MouseUp.
    const bool Acts = FMouseButton == mmbLeft;
    const Qt::KeyboardModifiers Shift = FShiftState;
    TManipulatorUserIO::MouseUp(Mouse);
    if (!Acts)
        return;

    InvalidateOverlay();
    const QPoint Size = Mouse.Position - FStartMousePos;
    std::optional<TDrag> Drag;
    // The shorter side decides, so a drag of 200 by 0 pixels is no window. Dragging to the left,
    // with a negative width, also takes items that are only partly inside.
    if (std::min(std::abs(Size.x()), std::abs(Size.y())) >
        TScreenSize::InPixels(Document(), TScreenSize::LineWidth))
        if (const auto Volume = TSelectionVolume::Of(Document().Renderer(), RectTo(Mouse.Position)))
            Drag = TDrag{*Volume, Size.x() < 0, Shift};
    // Called without a drag too, so that the derived tool can still conclude.
    Finish(Drag);
}

// ---- Soil ----

TManipulatorSoilSelectRect::TManipulatorSoilSelectRect(TVisualizationData& VisualizationData)
    : TManipulatorSelectRect(VisualizationData, ToolGreen)
{
}

QString TManipulatorSoilSelectRect::HintDescription() const
{
    return TranslateText("Drag a window to disable the soil in the rectangle") + '\n' +
           TranslateText("Ctrl-Drag a window to disable the soil outside the rectangle");
}

void TManipulatorSoilSelectRect::Finish(const std::optional<TDrag>& Drag)
{
    if (Drag) {
        const std::vector<int> Elements = ElementsToHide(*Drag);
        Document().VisibilityManager().Visibilities.SetStates(TLeafRange::Of(TEntityKind::SoilElem, Elements),
                                                              false);
    }
    DoUpdate();
}

std::vector<int> TManipulatorSoilSelectRect::ElementsToHide(const TDrag& Drag) const
{
    const TPlotContext Context = Document().Visualization().Context();
    // Without Ctrl the taken elements are hidden, with Ctrl all other shown ones. A crossing
    // element is thus hidden by a Ctrl-drag to the right, and kept by one to the left.
    const bool HidesTaken = !(Drag.Shift & Qt::ControlModifier);
    // Bytes, not a vector of bool, which packs its flags: threads writing neighbouring elements
    // would then change the same memory.
    std::vector<std::uint8_t> IsHidden(Context.Mesh.ElementCount());
    ParallelFor(std::ssize(IsHidden), [&](std::int64_t First, std::int64_t End) {
        for (int Element = int(First); Element < End; ++Element) {
            // Elements that aren't shown keep 0 and stay out of the list, also when everything
            // outside the rectangle is hidden.
            if (!Context.IsElementShown(Element))
                continue;
            const auto Nodes = Context.Mesh.ElementNodes(Element);
            // The nodes are tested at the positions given by the view's deformation, to match the
            // picture in which the user drags.
            const TPlace Place = Drag.Volume.Classify(int(Nodes.size()), [&](int Local) {
                return Context.Deformation.GetSoilNodePosition(Element, Nodes[Local]);
            });
            const bool IsTaken = Place == TPlace::Inside || (Place == TPlace::Crossing && Drag.TakesCrossing);
            IsHidden[Element] = IsTaken == HidesTaken;
        }
    });

    // Collected after the parallel loop by one thread, which gives ascending element numbers
    // without locking.
    std::vector<int> Elements;
    for (int Element = 0; Element < std::ssize(IsHidden); ++Element)
        if (IsHidden[Element])
            Elements.push_back(Element);
    return Elements;
}

// ---- Structures ----

TManipulatorStructureSelectRect::TManipulatorStructureSelectRect(TVisualizationData& VisualizationData)
    : TManipulatorSelectRect(VisualizationData, ToolRed)
{
}

QString TManipulatorStructureSelectRect::HintDescription() const
{
    return TranslateText("Drag a window to select structures");
}

void TManipulatorStructureSelectRect::Finish(const std::optional<TDrag>& Drag)
{
    const TKeepViewsOpen KeepOpen; // the dialog handles events
    if (Drag) {
        // The order is fixed: the types are reduced first, as that may ask the user and sets
        // FNewView, then the selection is extended, and only then can DoSelection use it.
        std::vector<T3DElemSide> Found = FindStructures(*Drag);
        KeepOneType(Found);
        Document().ProjectManager().SelectionManager().AddElements(Found);
        if (FNewView)
            DoSelection();
    }
    DoFinished();
}

std::vector<T3DElemSide> TManipulatorStructureSelectRect::FindStructures(const TDrag& Drag) const
{
    std::vector<T3DElemSide> Found;
    // Shared by both kinds of view: PointAt supplies the position of a local point, and Edges
    // joins points by their local indices.
    const auto Test = [&](const TStructure& Structure, int PointCount, auto PointAt, const auto& Edges) {
        const auto Crosses = [&](const TEdge& Edge) {
            // Edges that refer to points the item lacks are skipped before PointAt is called. A
            // cut piece of two points therefore uses only the first edge of Polyline.
            return std::max(Edge.NodeIndex1, Edge.NodeIndex2) < PointCount &&
                   Drag.Volume.IsCrossedBy(PointAt(Edge.NodeIndex1), PointAt(Edge.NodeIndex2));
        };
        const TPlace Place = Drag.Volume.Classify(PointCount, PointAt);
        // The edges are needed for a small window over the middle of a long item: it can be
        // crossed although none of the points lies in it. They are tested only if crossing items
        // count and the points haven't settled it.
        if (Place == TPlace::Inside ||
            (Drag.TakesCrossing && (Place == TPlace::Crossing || std::ranges::any_of(Edges, Crosses))))
            Found.push_back(CreateDummyStructuralElementSide(Structure));
    };

    const TPlotContext Context = Document().Visualization().Context();
    // In such a view the cut pieces are tested, not the whole structures, whose other parts aren't
    // drawn. A piece whose structure is no longer found is skipped.
    if (const TBaseCrossSection* Cut = CutOfStructures(Document())) {
        constexpr TEdge Polyline[] = {{0, 1}, {1, 2}};
        for (const TCrossSectionStructure& Piece : Cut->CSStructureList())
            if (const TStructure* Structure = Context.DataModel.Structures.Find(Piece.Structure))
                Test(
                    *Structure, Piece.NrPoints(), [&](int Index) { return Piece.GetPoint(Index).Coord; },
                    Polyline);
        return Found;
    }
    Context.DataModel.Structures.ForEach([&](const TStructure& Structure) {
        if (!CurvePointStructureTypes.Has(Structure.StructureType()))
            return;
        // A structure without shape data uses the edges of ShapeDataPoint instead.
        const TShapeData* Shape = Structure.ShapeData();
        Test(
            Structure, Structure.TotalNodeCount(),
            [&](int Local) {
                return Context.Deformation.GetStructureNodePosition(Structure, Structure.Nodes[Local]);
            },
            (Shape ? *Shape : ShapeDataPoint).Edges);
    });
    return Found;
}

void TManipulatorStructureSelectRect::KeepOneType(std::vector<T3DElemSide>& Found)
{
    const TModelComponentSet Selected =
        Document().ProjectManager().SelectionManager().GetSelectedElementTypes();
    // An existing selection settles the type without a question: items of other types are dropped.
    if (!Selected.IsEmpty()) {
        std::erase_if(Found, [&](const T3DElemSide& Item) { return !Selected.Has(Item.Side); });
        return;
    }

    // Looked up again after the dialog: another program may change the step meanwhile.
    const auto TypeOf = [this](const T3DElemSide& Item) {
        const TStructure* Structure = StructureOf(Document().DataModel(), Item);
        return Structure ? Structure->StructureType() : fsNone;
    };
    // A set, so that any number of items of the same type counts once. With fewer than two types
    // there is nothing to choose, and the list stays as it is.
    TStructureTypeSet Types;
    for (const T3DElemSide& Item : Found)
        Types.Include(TypeOf(Item));
    if (Types.Count() < 2)
        return;

    DoCameraChanged(); // takes the rectangle off the screen
    TSelectStructureForm Form(QApplication::activeWindow(), Types);
    const int Answer = Form.exec();
    // Finish reads this once the elements are in the selection.
    FNewView = Answer == TSelectStructureForm::View;
    // A cancelled dialog empties the list. Otherwise only the chosen type stays; a structure that
    // disappeared during the dialog now yields fsNone and is dropped as well.
    std::erase_if(Found, [&](const T3DElemSide& Item) {
        return Answer == QDialog::Rejected || TypeOf(Item) != Form.GetSelectedStructure();
    });
}
