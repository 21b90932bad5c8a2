/*
 * Keeps one material set on view beside a selection frame. Each MaterialSelectionUpdate signal
 * runs ShowSelectedSet, which passes the selected set, or an empty filter if there is none, to
 * ShowSets.
 */
#include "matviews/windows/OutputMaterials.h"

#include "core/text/Translate.h"
#include "matviews/MaterialGroups.h"
#include "matviews/definitions/ColumnsDefinition.h"

TfrmOutputMaterials::TfrmOutputMaterials(TSvkMaterialList& Materials, TMaterialWindowOptions Options,
                                         QWidget* Owner)
    : TMaterialSetsWindow(Materials, std::move(Options), SingleSetColumns(), Owner),
      FMaterialSelectionFrame(new TfrmMaterialSelection(Materials))
{
    AddPrintCommand("btnPrintAll", TranslateText("Print &all"), [this](TPrintJob& Job) { PrintAll(Job); });
    SetMaterialList(FMaterialSelectionFrame, 280);
    FMaterialSelectionFrame->Tree().setFocus();
    connect(FMaterialSelectionFrame, &TfrmMaterialSelection::MaterialSelectionUpdate, this,
            &TfrmOutputMaterials::ShowSelectedSet);
    // The connection only reports later changes, so the selection that already exists is shown
    // here.
    ShowSelectedSet();
}

TfrmOutputMaterials::~TfrmOutputMaterials()
{
    // The members of this class are about to go, so a selection signal sent during the rest of the
    // teardown must not reach ShowSelectedSet.
    FMaterialSelectionFrame->disconnect(this);
}

void TfrmOutputMaterials::ClearList()
{
    FMaterialSelectionFrame->Clear();
}

void TfrmOutputMaterials::RefillList()
{
    FMaterialSelectionFrame->Refill();
}

void TfrmOutputMaterials::ShowSelectedSet()
{
    TSvkMaterial* Set = FMaterialSelectionFrame->SelectedMaterial();
    ShowSets(Set ? TSvkMaterialListFilter{Set} : TSvkMaterialListFilter());
}

void TfrmOutputMaterials::PrintAll(TPrintJob& Job) const
{
    // With no set shown the loop body never runs and nothing is printed.
    for (const TSvkMaterial* Shown : ShownSets())
        for (const TMaterialsGroup& Group :
             GroupMaterials(FilterMaterials(FProjectMaterials, {&Shown->Class()})))
            PrintSets(Job, Group.ModelsList, MultiSetColumns());
}
