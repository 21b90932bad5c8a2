#pragma once

#include "tables/results/ListedSoil.h"
#include "tables/results/TableDataBase.h"

// A table of results in soil elements. It lists those of its elements that are active in the step.
class TTableDataModel : public TTableDataBase
{
public:
    // SoilElements are indices into the mesh; nullopt stands for all.
    TTableDataModel(TOutputProjectManager& ProjectManager, std::optional<std::vector<int>> SoilElements,
                    const TReportInformation& Entry);
    explicit TTableDataModel(TOutputProjectManager& ProjectManager);
    static std::unique_ptr<TTableDataModel> CreateEmpty(TOutputProjectManager& ProjectManager)
    {
        return std::make_unique<TTableDataModel>(ProjectManager);
    }

    // Also sets the display type to the entry's default.
    void SetTableType(const TReportInformation& Entry) final;
    // For any step. Builds nothing.
    int GetRowHint() override;

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    std::unique_ptr<TTableConstructor> CreateConstructor() override;
    QStringList HiddenParts() const override;

    TListedSoil FSoil;
};
