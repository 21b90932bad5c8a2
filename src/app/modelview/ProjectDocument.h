#pragma once

#include "core/text/Xml.h"
#include "project/views/VisualizationDataBase.h"
#include "render/camera/PlotWorld.h"

// The document of TProjectWindow: its camera. Whatever else a stored view holds is written back when the view
// is stored again.
class TProjectDocument final : public TVisualizationDataBase
{
public:
    // Shows the whole model.
    explicit TProjectDocument(TOutputProjectManager& ProjectManager);
    static std::unique_ptr<TProjectDocument> CreateEmpty(TOutputProjectManager& ProjectManager)
    {
        return std::make_unique<TProjectDocument>(ProjectManager);
    }

    TPlotWorld& PlotWorld() const { return *FPlotWorld; }

    QString GetDescription() const override;
    void ReInitialize() override { UpdatePlotSettings(); }
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;
    std::unique_ptr<TVisualizationDataBase> Clone() const override;

private:
    void UpdatePlotSettings();

    std::unique_ptr<TPlotWorld> FPlotWorld;
    TXmlNode FStored;
};
