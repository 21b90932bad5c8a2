#pragma once

#include "entities/states/VisibilityManager.h"
#include "forces/SectionForces.h"
#include "tables/results/TableDataBase.h"

// N, Q and M at the stations of some centre lines.
class TTableDataSoilStructureForces : public TTableDataBase
{
public:
    explicit TTableDataSoilStructureForces(TOutputProjectManager& ProjectManager);
    static std::unique_ptr<TTableDataSoilStructureForces> CreateEmpty(TOutputProjectManager& ProjectManager);

    // The lines and the soil of the view that it was opened from. Following, which that view's changes call,
    // ends with either.
    void TakeFrom(const TVisibilityManager& Soil, const TCenterLines& CenterLines);
    TEventLink Following;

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
    std::uint64_t FSoilRevision = 0; // of the view that it follows
    TCenterLines FCenterLines;
    TSectionForces FForces; // of all segments; the table refers to its stations
};
