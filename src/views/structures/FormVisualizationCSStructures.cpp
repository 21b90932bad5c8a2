/*
 * Adapts the structures window to a cross section: it replaces the menu rules, tools and tables,
 * and adds the place of the cut to the printed subject. The cut's type, number and points are all
 * read through Cut(), so they have a single source in the document.
 */
#include "views/structures/FormVisualizationCSStructures.h"

#include "project/views/CutCaption.h"
#include "tools/hint/HintTool.h"
#include "tools/measure/InteractiveRuler.h"
#include "views/panels/ViewPanels.h"
#include "views/structures/StructureMenuRules.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

TFormVisualizationCSStructures::TFormVisualizationCSStructures(
    TViewHost& Host, std::unique_ptr<TVisualizationDataCSStructures> Document)
    : TFrmVisualizationStructures(Host, std::move(Document), CSStructureMenuRules())
{
}

void TFormVisualizationCSStructures::BuildManipulatorList()
{
    // Asks for the 3D group outright, where the base class asks the document. Cut tools and the
    // selector of nodes and stress points are left out.
    Tools().AddStartGroup(/*Is3D*/ true);
    Tools().AddSelectionPair();
    Tools().Add<TManipulatorHint>();
    Tools().Add<TManipulatorIRuler>();
}

void TFormVisualizationCSStructures::InitializeControls()
{
    ModelTables().FillCSStructureMenus(ViewMenus().Menu(mnuProject));
    SetViewIcon("view-structures");
    FCutControls.Initialize();
    if (Host().ViewFactory().Offers(TViewKind::CSStructuresTable))
        ViewMenus().Bind(mnuTable, [this] { OnTableClick(); });
}

TViewPrintOptions TFormVisualizationCSStructures::PrintOptions() const
{
    TViewPrintOptions Options = TFrmVisualizationStructures::PrintOptions();
    Options.Subject += ", " + PlaceOfCut(Cut().GetCSPoints(), Document().DataModel());
    return Options;
}

void TFormVisualizationCSStructures::AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const
{
    // Has to come first: the base class sets CSType to cstNone and would overwrite the type of the
    // cut.
    TFrmVisualizationStructures::AdjustMenuToCurrentView(Data);
    Data.CSType = Cut().CrossSectionType();
}

void TFormVisualizationCSStructures::HandleTableReportInformationClicked(const TReportInformation& Entry)
{
    Host().ViewFactory().AddCSStructureTableView(ProjectManager(), Entry, VisibleStructures(),
                                                 Cut().CrossSectionNumber(), Cut().GetCSPoints());
}
