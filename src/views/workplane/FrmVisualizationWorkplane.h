#pragma once

#include "documents/VisualizationDataWorkplane.h"
#include "views/model/FrmVisualizationModel.h"

// The window of a work-plane view. The items of "Work planes" change its plane instead of opening other
// views.
class TFrmVisualizationWorkplane final : public TFrmVisualizationModel
{
    Q_OBJECT
public:
    TFrmVisualizationWorkplane(TViewHost& Host, std::unique_ptr<TVisualizationDataWorkplane> Document);

    void HandleTableReportInformationClicked(const TReportInformation& Entry) override;

private:
    TVisualizationDataWorkplane& WorkplaneDocument() const
    {
        return static_cast<TVisualizationDataWorkplane&>(Document());
    }

    void BuildManipulatorList() override;
    void InitializeControls() override;
    // Ignores an index beyond the first or last plane.
    void ShowWorkplane(int Index) override;
};
