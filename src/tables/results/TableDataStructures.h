#pragma once

#include "project/views/StructureIndexList.h"
#include "tables/results/TableDataBase.h"

// A table of results in structure elements.
class TTableDataStructures : public TTableDataBase
{
public:
    // Structures are ids. Without them the table takes the selected structures, or else all of these types.
    TTableDataStructures(TOutputProjectManager& ProjectManager, std::optional<std::vector<int>> Structures,
                         const TModelComponentSet& StructureTypes, const TReportInformation& Entry);
    explicit TTableDataStructures(TOutputProjectManager& ProjectManager);
    static std::unique_ptr<TTableDataStructures> CreateEmpty(TOutputProjectManager& ProjectManager)
    {
        return std::make_unique<TTableDataStructures>(ProjectManager);
    }

    // Also sets the display type to the entry's default.
    void SetTableType(const TReportInformation& Entry) final;
    const TModelComponentSet& StructureTypes() const { return FStructureTypes; }
    // Lists all structures of its types, also those that come later.
    void ListAll();
    // Whether any of its structures exists in the loaded step.
    bool HasEnabledStructures() const;
    bool ShowDisabledStructures() const { return FShowDisabledStructures; }
    void SetShowDisabledStructures(bool Value) { FShowDisabledStructures = Value; }

    QString SubjectName() const override;

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

protected:
    std::unique_ptr<TTableConstructor> CreateConstructor() override;
    QStringList HiddenParts() const override;
    TContourTypeArray ContourTypes() const override;
    TStructureTypeSet ListedKinds() const final
    {
        return ElementTypesToStructureTypes(Is3D(), FStructureTypes);
    }
    QString Caption() const override { return CaptionWith(StructureTypesText()); }
    QString MeshOfNumbers() const override;
    // Those of its structures that the step has and that are to be shown, chain by chain.
    std::vector<int> BuildStructureList() const;
    // "Plate, Interface"
    QString StructureTypesText() const { return GetStructureNames(FStructureTypes); }
    // The attribute "Hint" of a stored view.
    virtual QString Hint() const { return "Structure Table"; }

private:
    void SetStructureTypes(const TModelComponentSet& Value);

    TChosenStructures FStructures;
    TModelComponentSet FStructureTypes;
    bool FShowDisabledStructures = true;
    TEventLink FStepChanged;
};
