#include "matviews/definitions/ColumnsDefinition.h"

#include "core/text/Translate.h"

namespace {
void AppendColumns(const TMaterialColumnsDefinition& Group, const TSvkMaterialListFilter& Materials,
                   TActualColumsArray& Columns)
{
    if (Group.ColumnsType == mcLoadCases)
        return;
    for (TSvkMaterial* Material :
         Group.ColumnsType == mcMaterials ? Materials : TSvkMaterialListFilter{nullptr})
        for (const auto& Item : Group.Items) {
            if (const auto* Nested = std::get_if<TMaterialColumnsDefinition>(&Item)) {
                AppendColumns(*Nested, Materials, Columns);
                continue;
            }
            TActualColumn Column{std::get<TMaterialColumnDefinition>(Item), Material};
            Column.Caption = TranslateText(Column.Caption);
            Column.Width = std::max(Column.Width, Column.MinWidth);
            if (Column.MaxWidth > 0)
                Column.Width = std::min(Column.Width, Column.MaxWidth);
            Columns.push_back(Column);
        }
}

using TColumn = TMaterialColumnDefinition;
} // namespace

TActualColumsArray
TMaterialColumnsDefinition::DetermineActualColumns(const TSvkMaterialListFilter& Materials) const
{
    TActualColumsArray Result;
    AppendColumns(*this, Materials, Result);
    return Result;
}

const TMaterialColumnsDefinition& MultiSetColumns()
{
    static const TMaterialColumnsDefinition Definition{
        mcGeneral,
        {TColumn{.ColumnType = mcCaption,
                 .Caption = "Property",
                 .Fixed = true,
                 .Width = 175,
                 .CanHaveFocus = false},
         TColumn{.ColumnType = mcUnit, .Caption = "Unit", .Fixed = true, .Width = 50, .CanHaveFocus = false},
         TMaterialColumnsDefinition{mcMaterials,
                                    {TColumn{.Caption = "Value", .Width = 150, .ConvertText = false}}}}};
    return Definition;
}

const TMaterialColumnsDefinition& SingleSetColumns()
{
    static const TMaterialColumnsDefinition Definition{
        mcGeneral,
        {TColumn{.ColumnType = mcCaption,
                 .Caption = "Property",
                 .Fixed = true,
                 .MinWidth = 50,
                 .MaxWidth = 200,
                 .CanHaveFocus = false},
         TColumn{.ColumnType = mcUnit,
                 .Caption = "Unit",
                 .Fixed = true,
                 .MinWidth = 25,
                 .MaxWidth = 75,
                 .CanHaveFocus = false},
         TColumn{.Caption = "Value", .MinWidth = 50, .MaxWidth = 200, .ConvertText = false}}};
    return Definition;
}
