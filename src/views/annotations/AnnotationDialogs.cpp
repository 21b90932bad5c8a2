/*
 * Builds two dialogs, one that edits a single annotation and one that collects criteria for
 * removing several. Both make their button groups with the same helper, in which the position of a
 * text becomes the button's id, and the scope ids double as TAnnotationScope values. The edit
 * dialog puts a frame chosen by the kind of annotation above the controls for scope and view. The
 * frame loads and saves its own part, while the dialog handles the shared settings and writes them
 * in accept. The remove dialog is asked through ShouldBeRemoved about one annotation at a time.
 */
#include "views/annotations/AnnotationDialogs.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectManager.h"
#include "views/annotations/AnnotationFrames.h"
#include "views/window/ViewCommands.h"
#include "widgets/PushButtons.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGroupBox>
#include <QRadioButton>

namespace {

// In the order of the check boxes. A measurement does not count as a line.
const std::type_info* const AnnotationClasses[] = {&typeid(TLabelAnnotation), &typeid(TLineAnnotation),
                                                   &typeid(TMeasurementAnnotation)};

// The positions serve as TAnnotationScope values, so this order has to match that enumeration.
QStringList ScopeTexts()
{
    return {TranslateText("Project"), TranslateText("Phase"), TranslateText("Step")};
}

// Adds a group box with a button per text; their ids are the positions. Check boxes start checked.
template <typename TButton>
QButtonGroup* AddButtons(QBoxLayout& Layout, const QString& Title, const QStringList& Texts,
                         QBoxLayout::Direction Direction)
{
    constexpr bool IsExclusive = std::is_same_v<TButton, QRadioButton>;
    auto* Box = new QGroupBox(Title);
    Layout.addWidget(Box);
    auto* Rows = new QBoxLayout(Direction, Box);
    auto* Group = new QButtonGroup(Box);
    // A QButtonGroup is exclusive unless told otherwise, which would allow just one check box to
    // be checked at a time.
    Group->setExclusive(IsExclusive);
    for (int Index = 0; Index < Texts.size(); ++Index) {
        auto* Button = new TButton(Texts[Index]);
        // Radio buttons start unchecked; the caller has to choose one, as LoadCommonSettings does.
        Button->setChecked(!IsExclusive);
        Rows->addWidget(Button);
        Group->addButton(Button, Index);
    }
    return Group;
}

QCheckBox* AddViewSpecificBox(QBoxLayout& Layout)
{
    auto* Box = new QCheckBox(TranslateText("Only for this view"));
    Box->setObjectName("cbViewSpecific");
    Layout.addWidget(Box);
    return Box;
}

// An id without a button counts as unchecked.
bool IsChecked(const QButtonGroup& Group, int ID)
{
    return Group.button(ID) && Group.button(ID)->isChecked();
}

TFraEditAnnotationBase* CreateAnnotationSpecificFrame(TPlotAnnotation& Annotation, const TResultData& Results,
                                                      const TDisplayManager& DisplayManager)
{
    if (auto* Label = dynamic_cast<TLabelAnnotation*>(&Annotation))
        return new TFraEditLabelAnnotation(*Label, Results, DisplayManager);
    // The cast also accepts classes derived from TLineAnnotation, unlike the exact type comparison
    // in ShouldBeRemoved.
    if (auto* Line = dynamic_cast<TLineAnnotation*>(&Annotation))
        return new TFraEditLineAnnotation(*Line);
    throw EInvalidPlotAnnotationType("CreateAnnotationSpecificFrame");
}

} // namespace

TFrmEditAnnotation::TFrmEditAnnotation(QWidget* Owner, TPlotAnnotation& Annotation,
                                       const TResultData& Results, const TDisplayManager& DisplayManager)
    : TPlacedDialog(Owner), FAnnotation(Annotation),
      FFrame(CreateAnnotationSpecificFrame(Annotation, Results, DisplayManager))
{
    setWindowTitle(TranslateText("Annotation"));
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(FFrame);
    FScopes =
        AddButtons<QRadioButton>(*Layout, TranslateText("Scope"), ScopeTexts(), QBoxLayout::LeftToRight);
    FViewSpecific = AddViewSpecificBox(*Layout);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    // Closes through done, not accept, so nothing typed in the dialog is saved to the annotation.
    FDelete = AddPushButton(*Buttons, "btnDelete", TranslateText("&Delete"), [this] { done(Deleted); });
    // Push buttons in a QDialog are auto-default, so Enter could otherwise press Delete.
    FDelete->setAutoDefault(false);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    LoadCommonSettings();
    FFrame->LoadAnnotation();
    FinishConstruction();
}

void TFrmEditAnnotation::LoadCommonSettings()
{
    // Checked first because button returns null for an id outside the group.
    if (!FScopes->button(FAnnotation.Scope))
        throw EInvalidScope("LoadCommonSettings");
    FScopes->button(FAnnotation.Scope)->setChecked(true);
    FViewSpecific->setChecked(FAnnotation.ViewSpecific);
}

void TFrmEditAnnotation::SetDeletable(bool Value)
{
    FDelete->setVisible(Value);
}

void TFrmEditAnnotation::accept()
{
    // The frame goes first because it can refuse. The dialog then stays open, with scope and view
    // setting still unwritten.
    if (!FFrame->SaveAnnotation())
        return;
    // One button is always checked here: LoadCommonSettings checked one and the group is
    // exclusive.
    FAnnotation.Scope = TAnnotationScope(FScopes->checkedId());
    FAnnotation.ViewSpecific = FViewSpecific->isChecked();
    TPlacedDialog::accept();
}

TFrmRemoveAnnotations::TFrmRemoveAnnotations(QWidget* Owner) : TPlacedDialog(Owner)
{
    setWindowTitle(TranslateText("Remove annotations"));
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    auto* Groups = new QHBoxLayout;
    Layout->addLayout(Groups);
    FTypes = AddButtons<QCheckBox>(
        *Groups, TranslateText("Type"),
        {TranslateText("Labels"), TranslateText("Lines"), TranslateText("Measurement lines")},
        QBoxLayout::TopToBottom);
    FScopes = AddButtons<QCheckBox>(*Groups, TranslateText("Scope"), ScopeTexts(), QBoxLayout::TopToBottom);
    FViewSpecific = AddViewSpecificBox(*Layout);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);
    FinishConstruction();
}

bool TFrmRemoveAnnotations::ShouldBeRemoved(const TPlotAnnotation& Annotation,
                                            const TProjectManager& ProjectManager) const
{
    // Compares the exact class. A measurement is found at position 2, the id of its check box; an
    // unlisted class gives 3, which has no button, so it is kept.
    const auto* Class = std::ranges::find_if(
        AnnotationClasses, [&](const std::type_info* Candidate) { return *Candidate == typeid(Annotation); });
    // All conditions must hold. The view box picks one of two sets: checked matches just the
    // view-specific annotations, unchecked just the others.
    return IsChecked(*FTypes, int(Class - AnnotationClasses)) && IsChecked(*FScopes, Annotation.Scope) &&
           Annotation.IsShownIn({ProjectManager.Step(), ProjectManager.Phase()},
                                ProjectManager.PhaseList()) &&
           Annotation.ViewSpecific == FViewSpecific->isChecked();
}
