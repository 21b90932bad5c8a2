/*
 * Lets the user edit the part of an annotation that depends on its kind, by copying it into
 * controls in LoadAnnotation and back in SaveAnnotation. In the label frame the controls depend on
 * each other: the anchor decides which element types are offered, the type decides which elements,
 * and these together with the caption type decide the text shown. Its lists therefore carry
 * enumeration values or element numbers as item data. The lists of the line frame are fixed and
 * use the item position as the enumeration value.
 */
#include "views/annotations/AnnotationFrames.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "model/DataModel.h"
#include "model/mesh/SoilElem.h"
#include "results/ResultData.h"
#include "widgets/ValueEdit.h"

#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>

namespace {

// One list item: the text on show and the number kept as its item data.
struct TChoice
{
    QString Text;
    int Value;
};
using TChoices = std::vector<TChoice>;

QComboBox* AddList(QFormLayout& Rows, const char* Name, const QString& Label, const QStringList& Items = {})
{
    auto* List = new QComboBox;
    List->setObjectName(Name);
    List->addItems(Items);
    Rows.addRow(Label, List);
    return List;
}

// Without choices the list says so and is disabled.
void Fill(QComboBox& List, const TChoices& Choices)
{
    // Clearing and adding items changes the current index, which would run the connected handlers
    // on a half-filled list. Callers must therefore refresh whatever depends on the list
    // themselves.
    const QSignalBlocker Quiet(List);
    List.clear();
    for (const TChoice& Choice : Choices)
        List.addItem(Choice.Text, Choice.Value);
    // The placeholder carries 0, so ValueOf still gives a defined number when there is nothing to
    // choose.
    if (Choices.empty())
        List.addItem(TranslateText("N/A"), 0);
    List.setEnabled(!Choices.empty());
}

// The first item if none has the value.
void Select(QComboBox& List, int Value)
{
    // findData returns -1 for a missing value, which becomes position 0. Signals are not blocked
    // here, so a change of index runs the connected handlers.
    List.setCurrentIndex(std::max(0, List.findData(Value)));
}

template <typename T> T ValueOf(const QComboBox& List)
{
    return T(List.currentData().toInt());
}

// The elements of one type that use the anchor's node.
TChoices ElementsAt(const TAnnotationPoint& Anchor, TContextType Type, const TDataModel& Model)
{
    TChoices Elements;
    const int Node = AnchorNodeIndex(Anchor, Model.Mesh);
    // A negative index means the anchor has no node, so neither element type has anything to
    // offer.
    if (Node < 0)
        return Elements;
    if (Type == ctSoilElement) {
        for (int Index = 0; Index < Model.Mesh.ElementCount(); ++Index)
            if (std::ranges::count(Model.Mesh.ElementNodes(Index), Node) > 0) {
                // The item keeps the element's number, not its index in the mesh; FillContextIDs
                // uses FindElement to get back to the index.
                const int Number = Model.Mesh.Element(Index).Number();
                Elements.push_back({QString::number(Number), Number});
            }
        return Elements;
    }
    // The user sees the kind and ID of the structure, but the item stores its GlobalID, which
    // SaveAnnotation writes as ContextID.
    Model.Structures.ForEach([&](const TStructure& Structure) {
        const TStructureType Kind = Structure.StructureType();
        if (Structure.UseNode(Node, false))
            Elements.push_back(
                {FormatText(u"%s %d", Kind == fsHingePoint ? CaptionOf(esHingePoint) : CaptionOf(Kind),
                            Structure.ID),
                 Structure.GlobalID});
    });
    return Elements;
}

} // namespace

// ---- Labels ----

TFraEditLabelAnnotation::TFraEditLabelAnnotation(TLabelAnnotation& Annotation, const TResultData& Results,
                                                 const TDisplayManager& DisplayManager)
    : FAnnotation(Annotation), FResults(Results), FDisplayManager(DisplayManager), FCaption(new QLineEdit)
{
    auto* Rows = new QFormLayout(this);
    Rows->setContentsMargins({});
    FCaption->setObjectName("edCaption");
    FCaption->setMinimumWidth(fontMetrics().averageCharWidth() * 36);
    Rows->addRow(TranslateText("Caption"), FCaption);
    FCaptionType = AddList(*Rows, "cmbCaptionType", TranslateText("Caption type"));

    auto* Context = new QGroupBox(TranslateText("Context"));
    Rows->addRow(Context);
    auto* ContextRows = new QFormLayout(Context);
    FContextType = AddList(*ContextRows, "cmbContextType", TranslateText("Element type"));
    FContextID = AddList(*ContextRows, "cmbContextID", TranslateText("Element ID"));

    // textEdited is emitted for typing but not for setText, so a generated caption put in by
    // ShowCaption does not overwrite the user's own text.
    connect(FCaption, &QLineEdit::textEdited, this, [this](const QString& Text) { FUserCaption = Text; });
    for (QComboBox* List : {FCaptionType, FContextID})
        connect(List, &QComboBox::currentIndexChanged, this, &TFraEditLabelAnnotation::ShowCaption);
    // The IDs are refilled first because the caption is made from the selected one. Fill blocks
    // signals, so the caption needs its own call.
    connect(FContextType, &QComboBox::currentIndexChanged, this, [this] {
        FillContextIDs();
        ShowCaption();
    });
}

void TFraEditLabelAnnotation::FillContextTypes()
{
    TChoices Types{{TranslateText("Soil-element"), ctSoilElement},
                   {TranslateText("Structural-element"), ctStructuralElement}};
    // Drops a type with no element at the anchor. If both go, Fill shows the disabled placeholder.
    std::erase_if(Types, [this](const TChoice& Type) {
        return ElementsAt(FAnnotation.Position, TContextType(Type.Value), FResults.Model()).empty();
    });
    Fill(*FContextType, Types);
}

void TFraEditLabelAnnotation::FillContextIDs()
{
    const TDataModel& Model = FResults.Model();
    const auto Type = ValueOf<TContextType>(*FContextType);
    const TChoices Elements = ElementsAt(FAnnotation.Position, Type, Model);
    Fill(*FContextID, Elements);
    // At the floor of an excavation the first one may be excavated.
    const auto Active = std::ranges::find_if(Elements, [&](const TChoice& Element) {
        // Only soil elements are tested. For structures nothing is found, and the first item,
        // selected by Fill, stays.
        return Type == ctSoilElement && Model.Mesh.IsActive(Model.Mesh.FindElement(Element.Value));
    });
    if (Active != Elements.end())
        Select(*FContextID, Active->Value);
}

// Shows the user's own text for editing, or a preview of the generated caption, reduced to plain
// text because a line edit does not render markup.
void TFraEditLabelAnnotation::ShowCaption()
{
    const auto Type = ValueOf<TCaptionType>(*FCaptionType);
    FCaption->setEnabled(Type == ctUserDefined);
    FCaption->setText(Type == ctUserDefined ? FUserCaption
                                            : MarkupToPlainText(FAnnotation.GetDisplayedCaption(
                                                  Type, ValueOf<TContextType>(*FContextType),
                                                  ValueOf<int>(*FContextID), FResults, FDisplayManager)));
}

void TFraEditLabelAnnotation::LoadAnnotation()
{
    // Set before the lists are filled, since selecting an item can already run ShowCaption, which
    // reads it.
    FUserCaption = FAnnotation.Caption;
    TChoices Types{{TranslateText("User defined"), ctUserDefined}};
    // A node ID or result value can be chosen only when the label is attached to a node.
    if (std::holds_alternative<TNodeAnnotationPoint>(FAnnotation.Position))
        Types.insert(Types.end(),
                     {{TranslateText("Node ID"), ctID}, {TranslateText("Result value"), ctResultValue}});
    Fill(*FCaptionType, Types);
    // Fill has enabled the list, but with a single type there is nothing to choose.
    FCaptionType->setEnabled(Types.size() > 1);
    Select(*FCaptionType, FAnnotation.CaptionType);

    FillContextTypes();
    Select(*FContextType, FAnnotation.ContextType);
    // Needed even after the Select above: if the stored type is already the first item, the index
    // does not change and the handler that fills the IDs does not run.
    FillContextIDs();
    // Select would fall back to the first item for an ID that is no longer listed, undoing the
    // preference for an active element.
    if (FContextID->findData(FAnnotation.ContextID) >= 0)
        Select(*FContextID, FAnnotation.ContextID);
    // Earlier calls may have run while the context lists were still empty or incomplete, so the
    // final text is made here.
    ShowCaption();
    FCaption->selectAll();
}

bool TFraEditLabelAnnotation::SaveAnnotation()
{
    FAnnotation.CaptionType = ValueOf<TCaptionType>(*FCaptionType);
    // Saves the user's text, not the text on show, so it survives when a generated caption type is
    // chosen.
    FAnnotation.Caption = FUserCaption;
    FAnnotation.ContextType = ValueOf<TContextType>(*FContextType);
    FAnnotation.ContextID = ValueOf<int>(*FContextID);
    return true;
}

// ---- Lines ----

TFraEditLineAnnotation::TFraEditLineAnnotation(TLineAnnotation& Annotation)
    : FAnnotation(Annotation), FThickness(new TSvkValueEdit)
{
    // The lists are in the order of the enumerations.
    const QStringList Caps{TranslateText("None"), TranslateText("Arrow"), TranslateText("T")};
    auto* Rows = new QFormLayout(this);
    Rows->setContentsMargins({});
    FStartCapStyle = AddList(*Rows, "cmbStartCapStyle", TranslateText("Start"), Caps);
    FEndCapStyle = AddList(*Rows, "cmbEndCapStyle", TranslateText("End"), Caps);
    FLineStyle = AddList(*Rows, "cmbLineStyle", TranslateText("Line type"),
                         {TranslateText("Solid"), TranslateText("Dashed")});
    FThickness->setObjectName("edThickness");
    FThickness->SetRange(0, 10);
    Rows->addRow(TranslateText("Thickness"), FThickness);
    setTabOrder(FLineStyle, FThickness);
}

void TFraEditLineAnnotation::LoadAnnotation()
{
    // The stored values are used directly as positions, so the items must stay in enumeration
    // order.
    FStartCapStyle->setCurrentIndex(FAnnotation.StartCapStyle);
    FEndCapStyle->setCurrentIndex(FAnnotation.EndCapStyle);
    FLineStyle->setCurrentIndex(FAnnotation.LineStyle);
    FThickness->SetValue(FAnnotation.Thickness);
}

bool TFraEditLineAnnotation::SaveAnnotation()
{
    // This is the one step that can refuse, so it comes before the first assignment. A refusal
    // then leaves the annotation as it was.
    if (!FThickness->ApplyText())
        return false;
    FAnnotation.StartCapStyle = TCapStyle(FStartCapStyle->currentIndex());
    FAnnotation.EndCapStyle = TCapStyle(FEndCapStyle->currentIndex());
    FAnnotation.LineStyle = TLineStyle(FLineStyle->currentIndex());
    FAnnotation.Thickness = FThickness->Value();
    return true;
}
