#pragma once

#include "documents/VisualizationDataModel.h"

struct TBodyForces;

// The document of a forces view: the visible soil as a free body.
class TVisualizationDataForces final : public TVisualizationDataModel
{
public:
    // Starts from the settings of DisplayManager, which may be null.
    TVisualizationDataForces(TOutputProjectManager& ProjectManager, const TDisplayManager* DisplayManager);
    static std::unique_ptr<TVisualizationDataForces> CreateEmpty(TOutputProjectManager& ProjectManager);

    // As of the last UpdateScene.
    const TBodyForces& Forces() const { return *FForces; }

    QString GetUnitText() const override;
    TTitleTextArray DetermineTitleText() const override;
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

protected:
    QStringList HiddenParts() const override;

private:
    bool CanBeSmoothed() const override { return true; }
    template <typename TBuilder> void CreateBuilder();
    QString OutOfBalanceText() const;

    const TBodyForces* FForces = nullptr; // the builder's
};
