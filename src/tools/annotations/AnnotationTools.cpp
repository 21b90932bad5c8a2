/*
 * Creates labels, lines and measurements from picked places, and edits, moves or deletes existing
 * annotations. A new annotation is built outside the document and handed over only after the
 * dialog returns Ok, or at once for a measurement. The editing tool remembers the picked side from
 * press to release and looks up the annotation again when it needs it. Whichever of Finish and
 * MouseUp releases that side first decides whether the gesture was a drag or a click.
 */
#include "tools/annotations/AnnotationTools.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"

namespace {

// Unless the place is a node, Undeformed must have a value. The flag stored with a static point
// tells whether there was material under it.
TAnnotationPoint AnchorAt(const TPickedPlace& Place, const TStructureList& Structures)
{
    if (Place.NodeNumber() > 0)
        return TNodeAnnotationPoint::At(Place.NodeNumber(), Structures);
    return TStaticAnnotationPoint{*Place.Undeformed, Place.Material.has_value()};
}

// Results may differ across a node: the label has that of the element under the mouse, as the hint box does.
void TakeContext(TLabelAnnotation& Label, const THitData& Hit)
{
    // A structure takes precedence over soil. For soil only the ID is set and ContextType keeps
    // its initial value; with neither, the label stays unchanged.
    if (Hit.Structure) {
        Label.ContextType = ctStructuralElement;
        Label.ContextID = Hit.Structure->GlobalID;
    } else if (Hit.SoilElem) {
        Label.ContextID = Hit.SoilElem.Number();
    }
}

} // namespace

void TAnnotationEvents::HandOver(std::unique_ptr<TPlotAnnotation> Annotation,
                                 TVisualizationData& Document) const
{
    // Add takes over the ownership, so the handler gets the reference that Add returns and not the
    // pointer, which is empty by then.
    OnUpdatePlotAnnotation(Document.LocalPlotAnnotations().Add(std::move(Annotation)));
}

// ---- Labels ----

QString TManipulatorAddLabelAnnotation::HintDescription() const
{
    return TranslateText("Add label annotation") + '\n' +
           TranslateText("Double-click adds a new label annotation");
}

void TManipulatorAddLabelAnnotation::MouseDoubleClick(TManMouseButton, const TMouseState& Mouse)
{
    const TPickedPlace Place = TPickedPlace::At(Document(), Mouse.Position);
    if (!Place.Undeformed)
        return;
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Caption = TranslateText("New annotation");
    Label->Position = AnchorAt(Place, Document().DataModel().Structures);
    if (Place.NodeNumber() > 0)
        TakeContext(*Label, Place.Hit(Document()));
    // On any other answer the label is destroyed here, and the document has never seen it.
    if (OnEditAnnotation(*Label, false) == TAnnotationEdit::Ok)
        HandOver(std::move(Label), Document());
}

// ---- Lines ----

TManipulatorTwoPointAnnotation::TManipulatorTwoPointAnnotation(TVisualizationData& VisualizationData)
    : TManipulatorPolyLine(VisualizationData)
{
    // Finish reads FPoints[0] and FPoints[1] here and in the editing tool, so it needs two points.
    FMaxPoints = 2;
}

QString TManipulatorAddLineAnnotation::HintDescription() const
{
    return TranslateText("Add line annotation");
}

std::unique_ptr<TLineAnnotation> TManipulatorAddLineAnnotation::CreateAnnotation() const
{
    return std::make_unique<TLineAnnotation>();
}

void TManipulatorAddLineAnnotation::Finish()
{
    std::unique_ptr<TLineAnnotation> Line = CreateAnnotation();
    const TStructureList& Structures = Document().DataModel().Structures;
    // Both anchors are built before ClearPoints, which discards the places that they are made
    // from.
    Line->StartPoint = AnchorAt(FPoints[0].Place, Structures);
    Line->EndPoint = AnchorAt(FPoints[1].Place, Structures);
    ClearPoints();
    // A line without length could be neither seen nor picked.
    if (Line->StartPoint != Line->EndPoint &&
        (!ShowEditDialog() || OnEditAnnotation(*Line, false) == TAnnotationEdit::Ok))
        HandOver(std::move(Line), Document());
}

QString TManipulatorAddMeasurementAnnotation::HintDescription() const
{
    return TranslateText("Add measurement-annotation");
}

std::unique_ptr<TLineAnnotation> TManipulatorAddMeasurementAnnotation::CreateAnnotation() const
{
    // Returned as its base type, so the inherited Finish sets the end points as for a plain line.
    // ShowEditDialog is false here, so it goes to the document without a dialog.
    auto Line = std::make_unique<TMeasurementAnnotation>();
    Line->StartCapStyle = Line->EndCapStyle = csT;
    Line->LineStyle = lsDashed;
    return Line;
}

// ---- Editing ----

QString TManipulatorEditAnnotation::HintDescription() const
{
    return TranslateText("Edit annotation") + '\n' + TranslateText("Double-click opens the edit dialog") +
           '\n' + TranslateText("Dragging an annotation sets the offset");
}

TPlotAnnotation* TManipulatorEditAnnotation::Find(const T3DElemSide& Picked) const
{
    // The document's own annotations are searched before the global ones.
    TPlotAnnotation* Local = Document().LocalPlotAnnotations().Find(Picked);
    return Local ? Local : Document().GetGlobalPlotAnnotations().Find(Picked);
}

TPlotAnnotation* TManipulatorEditAnnotation::Release()
{
    if (!FPoints.empty())
        ClearPoints();
    // The exchange forgets the picked side, so a second call finds nothing until the next press on
    // an annotation.
    return Find(std::exchange(FAnnotation, {}));
}

// Also when suspended: the release of the button will not come.
void TManipulatorEditAnnotation::DeActivate()
{
    Release();
    TManipulatorPolyLine::DeActivate();
}

void TManipulatorEditAnnotation::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    Release();
    const auto Items = Document().Renderer().PlotRecsAt(
        Mouse.Position.x(), Mouse.Position.y(), TScreenSize::InPixels(Document(), TScreenSize::Reach));
    // Also beside a thin line, where the soil is nearer.
    if (const auto Found = std::ranges::find_if(Items, [&](const auto& Item) { return Find(Item.ElemSide); });
        Button == mmbLeft && Found != Items.end())
        FAnnotation = Found->ElemSide;
    // Without an annotation under a left press, the base class is told that the middle button went
    // down, which makes the drag pan.
    TManipulatorPolyLine::MouseDown(Find(FAnnotation) ? mmbLeft : mmbMiddle, Mouse);
}

void TManipulatorEditAnnotation::MouseUp(const TMouseState& Mouse)
{
    TManipulatorPolyLine::MouseUp(Mouse); // finishes a drag
    // If the base class has just called Finish for a drag, Finish has already released the
    // annotation. This then gives null and no dialog opens.
    TPlotAnnotation* Clicked = Release();
    if (!Clicked)
        return;
    const TAnnotationEdit Result = OnEditAnnotation(*Clicked, true);
    if (Result == TAnnotationEdit::Ok)
        OnUpdatePlotAnnotation(*Clicked);
    else if (Result == TAnnotationEdit::Delete)
        OnDeletePlotAnnotation(*Clicked);
}

void TManipulatorEditAnnotation::Finish()
{
    // The distance is taken first, because Release clears FPoints.
    const QPoint Delta = FPoints[1].ScreenPoint - FPoints[0].ScreenPoint;
    TPlotAnnotation* Dragged = Release();
    // Pixels are divided by the drawing scale: at a scale of 2, a drag of 10 to the right and 20
    // down adds (5, -10). Other kinds of annotation keep their position but are still reported
    // below.
    if (auto* Label = dynamic_cast<TLabelAnnotation*>(Dragged))
        Label->StaticOffset += 1 / Document().Renderer().DrawingScale() *
                               TSvkPoint{double(Delta.x()), -double(Delta.y()), 0}; // it counts upwards
    if (Dragged)
        OnUpdatePlotAnnotation(*Dragged);
}
