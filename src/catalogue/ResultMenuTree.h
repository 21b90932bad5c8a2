#pragma once

#include "catalogue/ReportInformation.h"
#include "storage/blocks/KernelRecords.h"

#include <functional>
#include <vector>

// One of the quantities that an entry of the catalogue stands for.
struct TEntryParameter
{
    QString Name; // markup
    TResultParameter Parameter{};
};

// The state of a view that decides which results its menus offer.
struct TMenuVisibiltyData
{
    TProjectType ProjectType = ptUndefined;
    TCallType CallType = catUndefined;
    TStructureTypeSet StructureTypeSet; // what the view shows; a model view has fsNone and fsSoil
    TOutputTypeSet OutputTypes;
    TSoilModelTypeSet SoilModelTypes; // those in the project
    TCrossSectionType CSType = cstNone;
    TTestableCalculationType TestableCalculationType = tctOther;
    bool IsAxissymetricDependent = false; // a 3D project or an axisymmetric analysis
    std::vector<TStateParameterRec> StateParameters{};
    std::vector<TEntryParameter> CalcParameters{}; // the user's formulas
    // In the loaded step.
    std::function<bool(TContourType)> IsContourTypePresent = [](TContourType) { return true; };
};

bool IsOffered(const TReportInformation& Entry, const TMenuVisibiltyData& Current);

// Leaves out the tables of a list whose columns are all in another one of the same name.
void RemoveRepeatedTables(std::vector<const TReportInformation*>& Entries);

// An item of the result menus: an entry to choose, or a submenu.
struct TResultMenuItem
{
    QString Caption; // markup; for a submenu, text with an "&" mnemonic
    const TReportInformation* Entry = nullptr;
    TResultParameter Parameter{};
    std::vector<TResultMenuItem> Items{};

    bool operator==(const TResultMenuItem&) const = default;
};

// The menus for a view's menu bar, in order, with exactly the entries that the view offers now.
std::vector<TResultMenuItem> BuildResultMenus(const TMenuVisibiltyData& Current);

// Removes the first item of an entry, and the submenus that this empties. Returns whether there was one.
bool HideMenu(std::vector<TResultMenuItem>& Menus, const TReportInformation& Entry);
// The same for the image and the table that FindInformationOfContourType returns for a quantity.
void HideMenus(std::vector<TResultMenuItem>& Menus, TContourType ContourType);
