/*
 * Builds a tab widget from property trees and passes requests on to the trees they concern.
 * CreateMaterialView picks the families from the first set, the constructor makes a tree and a tab
 * for each in one loop, and SetMaterials then fills the trees. That loop gives a tree in FPages
 * the same index as its tab, which Page and SetModified depend on.
 */
#include "matviews/tree/MaterialView.h"

#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "materials/soil/SoilMaterial.h"
#include "matviews/definitions/TreeLayout.h"
#include "widgets/SinglePage.h"

TMaterialView::TMaterialView(const std::vector<TControllerFamily>& Families,
                             const TMaterialViewOptions& Options, QWidget* Parent)
    : QTabWidget(Parent)
{
    Q_ASSERT(!Families.empty());
    HideSingleTab(*this);
    setDocumentMode(true);
    for (const TControllerFamily Family : Families) {
        auto* Tree = FPages.emplace_back(new TMaterialTree(Family, Options));
        const int Index = addTab(Tree, TranslateText(FamilyCaption(Family)));
        connect(Tree, &TMaterialTree::PropertyInTreeChanged, this,
                [this, Index] { SetModified(Index, Index != currentIndex()); });
    }
    // Connected after the loop, since the first addTab makes its page current and would run
    // PageChanged before the trees have any sets.
    connect(this, &QTabWidget::currentChanged, this, &TMaterialView::PageChanged);
}

void TMaterialView::SetMaterials(const TSvkMaterialListFilter& Value)
{
    for (TMaterialTree* Tree : FPages)
        Tree->SetMaterials(Value);
}

void TMaterialView::Refresh()
{
    for (TMaterialTree* Tree : FPages)
        Tree->RefreshTree();
}

void TMaterialView::SetActiveParameter(TMatPropKind Kind, int LoadCase, int Indexer)
{
    for (TMaterialTree* Tree : FPages)
        if (const QModelIndex Node = Tree->GetNode(Kind, Indexer); Node.isValid()) {
            setCurrentWidget(Tree);
            const bool IsBase = LoadCase == TSvkMaterial::BaseValue;
            Tree->EditNodeColumn(Node, IsBase ? mcValue : mcLoadCaseValue, IsBase ? 0 : LoadCase);
            return;
        }
}

void TMaterialView::SetModified(int Index, bool Value)
{
    // Without this test a second change would add another mark, and clearing an unmarked caption
    // would cut off its last two characters.
    if (Value != Modified(Index))
        setTabText(Index, Value ? tabText(Index) + " *" : tabText(Index).chopped(2));
}

void TMaterialView::PageChanged(int Index)
{
    for (TMaterialTree* Tree : FPages)
        if (!Tree->EndEditNode())
            Tree->CancelEditNode();
    SetModified(Index, false);
    Page(Index).FocusFirstValue();
}

std::unique_ptr<TMaterialView>
TStandardMaterialViewCreators::CreateMaterialView(const TSvkMaterialListFilter& Materials,
                                                  const TMaterialViewOptions& Options)
{
    if (Materials.empty())
        return nullptr;
    using enum TControllerFamily;
    // Soils start with two pages and normally get five. While template factors are edited they
    // keep two, or three with Modified Cam Clay. Other sets get one.
    std::vector Families{SoilGeneral, SoilParameters};
    if (!Materials.front()->Is<TMatSoil>())
        Families = {NonSoil};
    else if (!GetMaterialClient().EditsTemplateFactors())
        Families.insert(Families.end(), {SoilFlowParameters, SoilInterfaces, SoilInitial});
    else if (Materials.front()->SoilModel() == smvModifiedCamClay)
        Families.push_back(SoilInterfaces);
    auto View = std::make_unique<TMaterialView>(Families, Options);
    View->SetMaterials(Materials);
    return View;
}
