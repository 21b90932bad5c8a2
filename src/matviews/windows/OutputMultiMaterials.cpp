/*
 * Groups the project's sets by type, lists the group names in a list box and shows the sets of the
 * current row together. A change of row leads through ShowGroup, which remembers the group's name,
 * so that RefillList can find the same group again after the list has been rebuilt.
 */
#include "matviews/windows/OutputMultiMaterials.h"

#include "core/text/Translate.h"
#include "matviews/definitions/ColumnsDefinition.h"

#include <QListWidget>

TfrmOutputMultiMaterials::TfrmOutputMultiMaterials(TSvkMaterialList& Materials,
                                                   TMaterialWindowOptions Options, QWidget* Owner)
    : TMaterialSetsWindow(Materials, std::move(Options), MultiSetColumns(), Owner),
      FMaterialTypes(new QListWidget)
{
    FMaterialTypes->setObjectName("lbxMaterialTypes");
    auto* Panel = new QWidget;
    auto* Layout = new QVBoxLayout(Panel);
    Layout->setContentsMargins({});
    Layout->addWidget(new QLabel(TranslateText("Set type:")));
    Layout->addWidget(FMaterialTypes);
    SetMaterialList(Panel, 217);
    FMaterialTypes->setFocus();
    connect(FMaterialTypes, &QListWidget::currentRowChanged, this, &TfrmOutputMultiMaterials::ShowGroup);
    // Comes after the connection, as setting the current row is what shows the first group.
    TfrmOutputMultiMaterials::RefillList();
}

TfrmOutputMultiMaterials::~TfrmOutputMultiMaterials()
{
    FMaterialTypes->disconnect(this);
}

void TfrmOutputMultiMaterials::Choose(const TMaterialChoice& Choice)
{
    // The list goes first, so that no row change of the old list can overwrite the new choice.
    ClearList();
    FChosenGroup = Choice.SetType;
    RefillList();
}

void TfrmOutputMultiMaterials::ClearList()
{
    // Emptied before the list box: a row reported while that is cleared then finds no group, and
    // FChosenGroup survives.
    FMaterialGroups.clear();
    FMaterialTypes->clear();
}

void TfrmOutputMultiMaterials::RefillList()
{
    FMaterialGroups = GroupMaterials(MaterialsOfType<TSvkMaterial>(FProjectMaterials));
    std::ranges::sort(FMaterialGroups, [](const TMaterialsGroup& A, const TMaterialsGroup& B) {
        return QString::localeAwareCompare(A.FullyQualifiedName.toLower(), B.FullyQualifiedName.toLower()) <
               0;
    });
    // Falls back to the first row if the remembered group no longer exists.
    int Chosen = 0;
    for (const TMaterialsGroup& Group : FMaterialGroups) {
        // The count before the item is added is its row: 2 for the third name.
        if (Group.FullyQualifiedName == FChosenGroup)
            Chosen = FMaterialTypes->count();
        FMaterialTypes->addItem(Group.FullyQualifiedName);
    }
    FMaterialTypes->setCurrentRow(Chosen);
}

void TfrmOutputMultiMaterials::ShowGroup(int Row)
{
    if (Row < 0 || Row >= std::ssize(FMaterialGroups))
        return;
    const TMaterialsGroup& Group = FMaterialGroups[std::size_t(Row)];
    FChosenGroup = Group.FullyQualifiedName;
    ShowSets(Group.ModelsList);
}
