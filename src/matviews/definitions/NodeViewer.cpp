/*
 * Turns one row of a tree definition and one material set into the texts of its cells. A viewer
 * looks the row's property up once, on construction; its getters then read through that stored
 * access, or return empty text when a property row has none. It keeps a reference to the node, so
 * the definition tree has to outlive the viewer. HasPublishedProperty works on the sets directly,
 * without a viewer.
 */
#include "matviews/definitions/NodeViewer.h"

#include "core/Colours.h"
#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"

#include <algorithm>

namespace {
// Null stands for three cases alike: the node is a group, there is no set, or the set lacks the
// property.
const TMatProperty* PropertyOf(const TTreeDefinitionNode& Node, const TSvkMaterial* Material)
{
    const TTreeDefinitionIntrinsicProperty* Row = Node.AsProperty();
    return Row && Material ? Material->GetIntrinsicPropertyByName(Row->IntrinsicPropertyName()) : nullptr;
}

TSvkMaterial* FirstWithProperty(const TTreeDefinitionNode& Node, const TSvkMaterialListFilter& Materials)
{
    const auto Found =
        std::ranges::find_if(Materials, [&](TSvkMaterial* Set) { return PropertyOf(Node, Set); });
    return Found == Materials.end() ? nullptr : *Found;
}
} // namespace

TTreeNodeViewer::TTreeNodeViewer(const TTreeDefinitionNode& Node, TSvkMaterial* Material,
                                 const TUnitConverter& Units)
    : FNode(Node)
{
    // For a property row, leaving FProperty empty is what makes the getters return empty text.
    // AsProperty cannot be null here, because PropertyOf has just found the property through it.
    if (PropertyOf(Node, Material))
        FProperty.emplace(*Material, Node.AsProperty()->IntrinsicPropertyName(), Units);
}

TTreeNodeViewer::TTreeNodeViewer(const TTreeDefinitionNode& Node, const TActualColumn& Column,
                                 const TSvkMaterialListFilter& Materials, const TUnitConverter& Units)
    : TTreeNodeViewer(Node, Column.Material ? Column.Material : FirstWithProperty(Node, Materials), Units)
{
}

QString TTreeNodeViewer::GetText(TMaterialColumnType ColumnType) const
{
    if (const TTreeDefinitionGroup* Group = FNode.AsGroup())
        return ColumnType == mcCaption ? TranslateText(Group->Caption()) : QString();
    // The caption comes from the set's property and not from the definition, so without a property
    // it is empty too.
    if (!FProperty)
        return {};
    switch (ColumnType) {
    case mcCaption:
        return TranslateText(FProperty->Caption());
    case mcUnit:
        return FProperty->UnitSymbol();
    case mcValue:
        return ValueText();
    default:
        return {};
    }
}

QString TTreeNodeViewer::ValueText() const
{
    using enum TPropertyKind;
    // The kind decides which alternative std::get asks for; it throws if the stored value is of
    // another type.
    const TVarRec Value = FProperty->Value();
    switch (FProperty->Kind()) {
    case Integer:
        return QString::number(std::get<int>(Value));
    case Boolean:
        return std::get<bool>(Value) ? TranslateText("Yes") : TranslateText("No");
    case Text:
        return std::get<QString>(Value);
    case LargeText:
        // Translation turns the escapes of a comment into line breaks and tabs; a tab would shift the
        // columns.
        return TranslateText(std::get<QString>(Value)).replace(u'\t', u' ');
    case Color: {
        const QColor RGB = ToQColor(std::get<int>(Value));
        return FormatText(u"RGB %d, %d, %d", RGB.red(), RGB.green(), RGB.blue());
    }
    case Enumeration:
        return TranslateText(FProperty->ChoiceText());
    case Double:
        return FormatMaterialValue(std::get<double>(Value));
    // Only a placeholder for the cell; the points themselves come from GetMultiLineText.
    case XYList:
        return FProperty->ReadOnly() ? QString() : TranslateText("(XY-list)");
    default:
        return {};
    }
}

QString TTreeNodeViewer::GetMultiLineText() const
{
    if (!Is(TPropertyKind::XYList) || FProperty->ReadOnly())
        return {};
    const TMatTable Points = FProperty->Points();
    QStringList Lines;
    for (int Row = 0; Row < Points.RowCount(); ++Row)
        Lines << PointText(FormatMaterialValue(Points.Cell(Row, 0)),
                           FormatMaterialValue(Points.Cell(Row, 1)));
    return Lines.join("\r\n");
}

QString PointText(const QString& X, const QString& Y)
{
    // With a decimal comma, 1.5 and 2 become "(1,5;2)"; a comma between them would give "(1,5,2)",
    // which can be read in two ways.
    return '(' + X + (DecimalSeparator() == "," ? ';' : ',') + Y + ')';
}

bool HasPublishedProperty(const TTreeDefinitionNode& Node, const TSvkMaterialListFilter& Materials)
{
    // Recurses through nested groups and stops at the first hit. An empty group gives false, and
    // so does an empty list of sets.
    if (const TTreeDefinitionGroup* Group = Node.AsGroup())
        return std::ranges::any_of(Group->Items(),
                                   [&](const auto& Item) { return HasPublishedProperty(*Item, Materials); });
    return std::ranges::any_of(Materials, [&](const TSvkMaterial* Material) {
        const TMatProperty* Property = PropertyOf(Node, Material);
        return Property && Property->Visible();
    });
}
