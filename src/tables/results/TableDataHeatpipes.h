#pragma once

#include "tables/results/TableDataBase.h"

// One row per enabled heat pipe: place, energy, temperatures and power.
class TTableDataHeatpipes : public TTableDataBase
{
public:
    explicit TTableDataHeatpipes(TOutputProjectManager& ProjectManager);

    std::vector<TResultMenuItem> ResultMenus() const override { return {}; }

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode&) override {}

private:
    std::unique_ptr<TTableConstructor> CreateConstructor() override;
    QString Caption() const override;
};
