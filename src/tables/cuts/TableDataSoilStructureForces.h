#pragma once

#include "entities/states/VisibilityManager.h"
#include "forces/SectionForces.h"
#include "tables/results/TableDataBase.h"

// N, Q and M at the stations of some centre lines. It keeps its own copy of the lines and of the visibility.
class TTableDataSoilStructureForces : public TTableDataBase
{
public:
    explicit TTableDataSoilStructureForces(TOutputProjectManager& ProjectManager);
    TTableDataSoilStructureForces(TOutputProjectManager& ProjectManager,
                                  const TVisibilityManager& VisibilityManager, TCenterLines CenterLines);
    static std::unique_ptr<TTableDataSoilStructureForces> CreateEmpty(TOutputProjectManager& ProjectManager);

    // Only visible soil contributes to the forces.
    TVisibilityManager& VisibilityManager() { return FVisibilityManager; }

    // It shows no other entry.
    void SetTableType(const TReportInformation&) override {}
    std::vector<TResultMenuItem> ResultMenus() const override { return {}; }

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    TContourTypeArray ContourTypes() const override { return ForceQuantities(); }
    std::unique_ptr<TTableConstructor> CreateConstructor() override;
    QStringList HiddenParts() const override { return FVisibilityManager.HiddenParts(); }
    QString Caption() const override;

    TVisibilityManager FVisibilityManager;
    TCenterLines FCenterLines;
    TSectionForces FForces; // of all segments; the table refers to its stations
};
