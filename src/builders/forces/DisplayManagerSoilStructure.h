#pragma once

#include "forces/SectionForces.h"
#include "visualization/settings/DisplayManagerModel.h"

// The display manager of the view of structural forces in volumes: which force its diagrams show.
class TDisplayManagerSoilStructure final : public TDisplayManagerModel
{
public:
    // Source may be null.
    TDisplayManagerSoilStructure(const TDisplayManager* Source, const TDisplayManProjectData& ProjectData);

    TSectionForce SectionForce() const { return FSectionForce; }
    void SetSectionForce(TSectionForce Value);

    void SetPlotTypes() override { SetAvailablePlotTypes({}, ptNone); }
    bool IsScalable() const override { return true; }
    TScaleGroup GetScaleGroup() const override
    {
        return TScaleGroup(sgStructuralForcesNormalForce + int(FSectionForce));
    }

private:
    void SaveExtraToXML(QXmlStreamWriter& Writer) const override;
    void LoadExtraFromXML(const TXmlNode& Node) override;

    TSectionForce FSectionForce = TSectionForce::M;
};
