#pragma once

#include "crosssections/CrossSection.h"
#include "tables/results/ListedSoil.h"
#include "tables/results/TableDataBase.h"

// A table of a quantity at the points of a cut through the soil. For principal values and plastic points it
// lists the stress points of the cut elements instead.
class TTableDataCrossSection final : public TTableDataBase
{
public:
    TTableDataCrossSection(TOutputProjectManager& ProjectManager, const TCrossSectionPoints& Points,
                           TResultParameter Parameter, int CrossSectionNumber,
                           const TReportInformation& Entry);
    static std::unique_ptr<TTableDataCrossSection> CreateEmpty(TOutputProjectManager& ProjectManager);

    // Lists what a view of the cut shows: its layers, without the soil that the user has hidden there.
    void FollowView(const TBaseCrossSection& Cut, std::vector<int> VisibleSoil);

    // Keeps the entry of a plot if its quantity can be interpolated.
    void SetTableType(const TReportInformation& Entry) override;
    bool IsCrossection() const override { return true; }
    TCrossSectionType CrossSectionType() const override { return FCrossSectionData.CrossSectionType(); }
    const TBaseCrossSection& CrossSectionData() const { return FCrossSectionData; }
    void SetCrossSectionNumber(int Number) { FCrossSectionData.SetCrossSectionNumber(Number); }

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    std::unique_ptr<TTableConstructor> CreateConstructor() override;
    QStringList HiddenParts() const override;
    // The primary quantity, and the extremes that the step has of it.
    std::vector<TResultColumn> PointColumns() const;
    QString Caption() const override;
    // Those of the elements that it cuts, instead of points on the cut.
    bool ListsStressPoints() const;

    TBaseCrossSection FCrossSectionData;
    TListedSoil FSoil;
};
