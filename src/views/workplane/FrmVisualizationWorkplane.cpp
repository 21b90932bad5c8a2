#include "views/workplane/FrmVisualizationWorkplane.h"

#include "tools/NodeStressPointSelector.h"
#include "tools/hint/HintTool.h"
#include "tools/measure/DistanceTool.h"
#include "tools/measure/Scanline.h"
#include "views/model/ModelMenuRules.h"
#include "views/panels/ViewPanels.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

namespace {

std::vector<TMenuRule> WorkplaneMenuRules()
{
    using enum TMenuStage;
    using enum TMenuRule::TEffect;
    return ModelMenuRules({{UpdateMenuEnabling,
                            EnabledExactlyIf,
                            {mnuScanLine},
                            MenuConditions::Holds<&TMenuFacts::CanDisplayScanline>},
                           {UpdateMenuEnabling, Off, {mnuDisplayPhreaticLevel}}});
}

} // namespace

TFrmVisualizationWorkplane::TFrmVisualizationWorkplane(TViewHost& Host,
                                                       std::unique_ptr<TVisualizationDataWorkplane> Document)
    : TFrmVisualizationModel(Host, std::move(Document), WorkplaneMenuRules())
{
}

void TFrmVisualizationWorkplane::BuildManipulatorList()
{
    Tools().AddStartGroup(true);
    Tools().AddSelectionPair();
    Tools().Add<TManipulatorNodeStressPointSelector>();
    Tools().Add<TManipulatorScanline>();
    Tools().Add<TManipulatorDistanceMes>();
    Tools().Add<TManipulatorHint>();
}

void TFrmVisualizationWorkplane::InitializeControls()
{
    TFrmVisualizationModel::InitializeControls();
    SetViewIcon("view-cut");
    ViewMenus().Bind(mnuNextWorkplane, [this] { ShowWorkplane(WorkplaneDocument().Workplane() + 1); });
    ViewMenus().Bind(mnuPreviousWorkplane, [this] { ShowWorkplane(WorkplaneDocument().Workplane() - 1); });
    ViewMenus().Bind(mnuTable, [this] {
        if (IsModelReady())
            Host().ViewFactory().AddModelTableView(ProjectManager(), Document().DisplayManager(),
                                                   WorkplaneDocument().ShownSoilElements());
    });
}

void TFrmVisualizationWorkplane::HandleTableReportInformationClicked(const TReportInformation& Entry)
{
    Host().ViewFactory().AddModelTableView(ProjectManager(), Entry, WorkplaneDocument().SoilElements());
}

void TFrmVisualizationWorkplane::ShowWorkplane(int Index)
{
    if (!IsModelReady() || !IsValidIndex(Index, Document().DataModel().Workplanes.Count()))
        return;
    Document().DisplayManager().SetCurrentWorkplane(Index);
    ReInitializeDisplay();
}
