/*
 * Declares the result table for structures that a cut crosses. The base class keeps the choice of
 * structures and the table settings; this class adds the cut in FCrossSectionData. That member
 * supplies the pieces to list, the place named in the caption and the ID in the subject name, and
 * it is saved and loaded together with the settings of the base class.
 */
#pragma once

#include "crosssections/CrossSection.h"
#include "tables/results/TableDataStructures.h"

// A table of results at the points where a cut meets some structures.
class TTableDataCSStructures final : public TTableDataStructures
{
public:
    // See TTableDataStructures for the last three arguments.
    TTableDataCSStructures(TOutputProjectManager& ProjectManager, const TCrossSectionPoints& Points,
                           int CrossSectionNumber, std::optional<std::vector<int>> Structures,
                           const TModelComponentSet& StructureTypes, const TReportInformation& Entry);
    // Starts with cut number 0, default points and no choice of structures; LoadFromXML can then
    // read a stored view into it.
    explicit TTableDataCSStructures(TOutputProjectManager& ProjectManager);
    static std::unique_ptr<TTableDataCSStructures> CreateEmpty(TOutputProjectManager& ProjectManager)
    {
        return std::make_unique<TTableDataCSStructures>(ProjectManager);
    }

    bool IsCrossection() const override { return true; }
    TCrossSectionType CrossSectionType() const override { return FCrossSectionData.CrossSectionType(); }
    const TBaseCrossSection& CrossSectionData() const { return FCrossSectionData; }
    void SetCrossSectionNumber(int Number) { FCrossSectionData.SetCrossSectionNumber(Number); }

    QString SubjectName() const override;

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    std::unique_ptr<TTableConstructor> CreateConstructor() override;
    QString Hint() const override { return "CrossSection Table"; }
    QString Caption() const override;

    TBaseCrossSection FCrossSectionData;
};
