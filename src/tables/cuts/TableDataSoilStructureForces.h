#pragma once

#include "entities/states/VisibilityManager.h"
#include "forces/SectionForces.h"
#include "tables/results/TableDataBase.h"

#include <QPointer>

// N, Q and M at the stations of some centre lines.
class TTableDataSoilStructureForces : public TTableDataBase
{
public:
    explicit TTableDataSoilStructureForces(TOutputProjectManager& ProjectManager);
    static std::unique_ptr<TTableDataSoilStructureForces> CreateEmpty(TOutputProjectManager& ProjectManager);

    // The lines and the soil of its plot.
    void TakeFrom(const TVisibilityManager& Soil, const TCenterLines& CenterLines);
    bool ShowsSame(const TVisibilityManager& Soil, TCenterLines CenterLines);
    // The window of its plot while that is open, whose changes call Following.
    QPointer<QObject> Plot;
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
    TElementChoice ShownIn(const TVisibilityManager& Soil) const;

    TVisibilityManager FVisibilityManager;
    std::uint64_t FSoilRevision = 0; // of the view that it follows
    TCenterLines FCenterLines;
    TSectionForces FForces; // of all segments; the table refers to its stations
};
