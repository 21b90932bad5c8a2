#pragma once

#include "documents/VisualizationDataModel.h"
#include "views/window/FrmVisualization.h"

// The window of a model view: the first view of every project.
class TFrmVisualizationModel : public TFrmVisualization
{
    Q_OBJECT
public:
    TFrmVisualizationModel(TViewHost& Host, std::unique_ptr<TVisualizationDataModel> Document);

    TVisualizationDataModel& GetVisualizationData() const
    {
        return static_cast<TVisualizationDataModel&>(Document());
    }

    void HandleTableReportInformationClicked(const TReportInformation& Entry) override;
    void HandleSelection() override { Commands().HandleStructureAction(); }

protected:
    // For views that derive from it. Their rules include those of the model view.
    TFrmVisualizationModel(TViewHost& Host, std::unique_ptr<TVisualizationDataModel> Document,
                           std::span<const TMenuRule> MenuRules);

    void BuildManipulatorList() override;
    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;
    void OnPopupMenuPopup(QMenu& Popup, const QPoint& Pixel) override;
    // Opens a view of the work plane with this index.
    virtual void ShowWorkplane(int Index);

private:
    void FillWorkplaneMenu();
    void OnTableClick();
};
