#include "matviews/output/MaterialStringWriter.h"

#include "core/text/CellText.h"
#include "matviews/UserLibraryNotices.h"
#include "matviews/xylist/XYListFactory.h"

void TMaterialStringWriter::Write(const std::function<QString(const QString&)>& ConvertText)
{
    FText.clear();
    if (FMaterials.empty())
        return;
    const TActualColumsArray Columns = FColumnsDefinition.DetermineActualColumns(FMaterials);
    const auto WriteNode = [&](const TTreeDefinitionNode& Node) {
        QStringList Cells;
        for (const TActualColumn& Column : Columns) {
            const QString Cell = TextOf(Node, Column);
            Cells << (Column.ConvertText && ConvertText ? ConvertText(Cell) : Cell);
        }
        AddRow(Cells);
    };

    WriteNode(FIDTreeDefinitionIdentification);
    QStringList Skipped{FIDTreeDefinitionIdentification.IntrinsicPropertyName()};
    if (SkipSoilModelType)
        Skipped << FIDTreeDefinitionSoilModel.IntrinsicPropertyName();
    for (const TRows& Group : PrintableGroups(TXYLists::InRows))
        for (const TTreeDefinitionNode* Node : Group)
            if (Node->AsProperty() && !Skipped.contains(Node->AsProperty()->IntrinsicPropertyName()))
                WriteNode(*Node);
    if (const QString Notice = MissingLibraryNotice(FMaterials); !Notice.isEmpty())
        AddRow({Notice});
}

// The points of an x-y list stand below each other, and "([m],[kN])" beside them.
QString TMaterialStringWriter::TextOf(const TTreeDefinitionNode& Node, const TActualColumn& Column) const
{
    const TTreeNodeViewer Cell = Viewer(Node, Column);
    if (!Cell.Is(TPropertyKind::XYList) || Column.ColumnType == mcCaption)
        return Cell.GetText(Column.ColumnType);
    if (Column.ColumnType != mcUnit)
        return Column.ColumnType == mcValue ? Cell.GetMultiLineText() : QString();
    const TMPXYListFactory& List = *GetFactoryFor(Cell.IntrinsicProperty()->Property());
    return PointText(List.UnitText(0, FUnits), List.UnitText(1, FUnits));
}

// The further lines of a cell get rows of their own, so that every text stays in its column.
void TMaterialStringWriter::AddRow(const QStringList& Cells)
{
    QStringList First, Rest;
    for (QString Cell : Cells) {
        Cell.remove(u'\r');
        First << CellText(Cell.section(u'\n', 0, 0));
        Rest << Cell.section(u'\n', 1);
    }
    FText += First.join(u'\t') + "\r\n";
    if (!Rest.join(QString()).trimmed().isEmpty())
        AddRow(Rest);
}
