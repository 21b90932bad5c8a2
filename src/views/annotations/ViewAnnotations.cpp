/*
 * Connects the annotation tools and the remove command of a 2D view to the dialogs and to the
 * view's commands. The tools call back to edit, update or delete an annotation. Editing only
 * reports the outcome and leaves a deletion to the tool, whereas the remove command deletes the
 * matches itself. The callbacks hold a reference to the view, so it must outlive them.
 */
#include "views/annotations/ViewAnnotations.h"

#include "project/OutputProjectManager.h"
#include "tools/annotations/AnnotationTools.h"
#include "views/annotations/AnnotationDialogs.h"
#include "views/window/FrmVisualization.h"

namespace {

// The dialog has already written to the annotation when it returns Accepted. A user-defined
// caption of just spaces then yields Delete if IsDeletable is true, otherwise Cancel.
TAnnotationEdit EditAnnotation(TFrmVisualization& View, TPlotAnnotation& Annotation, bool IsDeletable)
{
    // Declared before the dialog, so it lasts until the dialog has been destroyed.
    const TKeepViewsOpen KeepOpen;
    TFrmEditAnnotation Dialog(&View, Annotation, View.ProjectManager().ResultData(), *View.DisplayManager());
    Dialog.SetDeletable(IsDeletable);
    const int Result = Dialog.exec();
    if (Result == TFrmEditAnnotation::Deleted)
        return TAnnotationEdit::Delete;
    const auto* Label = dynamic_cast<const TLabelAnnotation*>(&Annotation);
    if (Result == QDialog::Accepted && Label && Label->CaptionType == ctUserDefined &&
        Label->Caption.trimmed().isEmpty()) // nobody could see it, or pick it to write something
        return IsDeletable ? TAnnotationEdit::Delete : TAnnotationEdit::Cancel;
    return Result == QDialog::Accepted ? TAnnotationEdit::Ok : TAnnotationEdit::Cancel;
}

void RemoveAnnotations(TFrmVisualization& View)
{
    const TKeepViewsOpen KeepOpen;
    TFrmRemoveAnnotations Dialog(&View);
    if (Dialog.exec() != QDialog::Accepted)
        return;
    TVisualizationData& Document = View.Document();
    // Runs from the end because a deletion may shorten the list: removing item 3 leaves items 0 to
    // 2 in place.
    for (const TPlotAnnotationList* List :
         {&Document.LocalPlotAnnotations(), &Document.GetGlobalPlotAnnotations()})
        for (int Index = List->Count() - 1; Index >= 0; --Index)
            if (Dialog.ShouldBeRemoved((*List)[Index], View.ProjectManager()))
                View.Commands().HandleDeleteAnnotation((*List)[Index]);
}

template <typename T> T& AddTool(TFrmVisualization& View)
{
    T& Tool = View.Tools().Add<T>();
    // std::ref keeps bind_front from copying the view. The tool supplies the annotation and
    // whether it is deletable.
    Tool.OnEditAnnotation = std::bind_front(EditAnnotation, std::ref(View));
    Tool.OnUpdatePlotAnnotation = [&View](TPlotAnnotation& Annotation) {
        View.Commands().HandleUpdateAnnotation(Annotation);
    };
    return Tool;
}

} // namespace

void AddAnnotationGroup(TFrmVisualization& View)
{
    if (View.Document().Is3D())
        return;
    AddTool<TManipulatorAddLabelAnnotation>(View);
    AddTool<TManipulatorAddLineAnnotation>(View);
    AddTool<TManipulatorAddMeasurementAnnotation>(View);
    auto& Edit = AddTool<TManipulatorEditAnnotation>(View);
    Edit.OnDeletePlotAnnotation = [&View](const TPlotAnnotation& Annotation) {
        View.Commands().HandleDeleteAnnotation(Annotation);
    };
    View.ViewMenus().Bind(mnuRemoveAnnotations, [&View] { RemoveAnnotations(View); });
}
