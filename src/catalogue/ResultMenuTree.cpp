/*
 * Builds the tree of result menus that a view offers in its current state, and takes single
 * entries out of it again. BuildResultMenus goes through the main categories and has TMenuBuilder
 * collect the contents of each one recursively: child categories and the entries that pass
 * IsOffered, sorted together. Menus without contents are left out. The items point to the
 * catalogue's entries rather than copying them, and HideMenu finds an entry by that address.
 */
#include "catalogue/ResultMenuTree.h"

#include "catalogue/EntryData.h"
#include "catalogue/EntryParameters.h"
#include "catalogue/ReportCatalogue.h"

#include <algorithm>

namespace {

struct TSortedItem
{
    // Fractional, so that the items of a group fit between two whole orders of the parent menu.
    double SortOrder;
    TResultMenuItem Item;
};

class TMenuBuilder
{
public:
    explicit TMenuBuilder(const TMenuVisibiltyData& Current) : FCurrent(Current) {}

    std::vector<TResultMenuItem> Contents(const TReportCategory& Category) const
    {
        std::vector<TSortedItem> Sorted = UnsortedContents(Category);
        // Stable, so items with the same order stay as collected: those of child categories before
        // the category's own entries.
        std::ranges::stable_sort(Sorted, {}, &TSortedItem::SortOrder);
        std::vector<TResultMenuItem> Result;
        for (TSortedItem& Item : Sorted)
            Result.push_back(std::move(Item.Item));
        return Result;
    }

private:
    std::vector<TSortedItem> UnsortedContents(const TReportCategory& Category) const
    {
        std::vector<TSortedItem> Result;
        for (const TReportCategory& Child : ReportCatalogue().Categories()) {
            if (Child.Parent != &Category || Child.IsMainMenuItem)
                continue;
            // Dividing by 100 keeps the inner order as a fraction: items 5 and 10 of a group with
            // order 20 get 20.05 and 20.1, before a neighbour with order 21. This holds while the
            // inner orders are from 0 to below 100.
            if (!Child.IsChildMenuSpawner)
                // A group stands together at its own place in the menu of its parent.
                for (TSortedItem& Item : UnsortedContents(Child))
                    Result.push_back({Item.SortOrder / 100 + Child.SortOrder, std::move(Item.Item)});
            else if (std::vector<TResultMenuItem> Items = Contents(Child); !Items.empty())
                Result.push_back(
                    {double(Child.SortOrder), {.Caption = Child.MenuText(), .Items = std::move(Items)}});
        }
        std::vector<const TReportInformation*> Offered;
        for (const TReportInformation& Entry : ReportCatalogue().Entries())
            if (Entry.ReportCategory == &Category && IsOffered(Entry, FCurrent))
                Offered.push_back(&Entry);
        // Comes after the filter, so only a table that is itself offered can displace another one.
        RemoveRepeatedTables(Offered);
        for (const TReportInformation* Entry : Offered)
            AddEntry(*Entry, Result);
        return Result;
    }

    void AddEntry(const TReportInformation& Entry, std::vector<TSortedItem>& Items) const
    {
        const auto Add = [&](const QString& Caption, TResultParameter Parameter = {}) {
            Items.push_back(
                {double(Entry.SortOrder), {.Caption = Caption, .Entry = &Entry, .Parameter = Parameter}});
        };
        // An entry with parameters gives one item for each, all with the same order, so the sort
        // leaves them as listed; an empty list gives no item at all.
        if (const auto Parameters = ParametersOf(Entry, FCurrent))
            for (const auto& [Name, Parameter] : *Parameters)
                Add(Name, Parameter);
        else
            Add(Entry.MenuTextWithUnits());
    }

    const TMenuVisibiltyData& FCurrent;
};

} // namespace

bool IsOffered(const TReportInformation& Entry, const TMenuVisibiltyData& Current)
{
    // The structure type counts only for step-dependent entries, but an entry with fsSoil needs a
    // matching soil model in either case.
    return Entry.IsAvailable(Current.ProjectType, Current.CallType) &&
           Current.OutputTypes.Has(Entry.OutputType) &&
           (!Entry.IsStepDependent || Entry.StructureTypeSet.Intersects(Current.StructureTypeSet)) &&
           (Entry.ID != riTableOfStateParameters || !Current.StateParameters.empty()) &&
           (Entry.ID != riTableOfCalculatedResults || !Current.CalcParameters.empty()) &&
           (!Entry.IsAxissymetricDependent || Current.IsAxissymetricDependent) &&
           Entry.CrossSectionModeSet.Has(Current.CSType) &&
           Entry.TestableCalculationTypeSet.Has(Current.TestableCalculationType) &&
           (!Entry.StructureTypeSet.Has(fsSoil) || Entry.SoilModelSet.Intersects(Current.SoilModelTypes)) &&
           HasData(Entry, Current.IsContourTypePresent);
}

void RemoveRepeatedTables(std::vector<const TReportInformation*>& Entries)
{
    const auto HasColumnsOf = [](const TReportInformation& Table, const TReportInformation& Other) {
        return std::ranges::all_of(Other.ContourTypes, [&](TContourType Quantity) {
            return std::ranges::find(Table.ContourTypes, Quantity) != Table.ContourTypes.end();
        });
    };
    for (auto Entry = Entries.begin(); Entry != Entries.end();) {
        const TReportInformation& Table = **Entry;
        const bool IsRepeated = std::ranges::any_of(Entries, [&](const TReportInformation* Other) {
            return Other != &Table && Table.OutputType == otTable && Other->OutputType == otTable &&
                   Other->MenuText() == Table.MenuText() && HasColumnsOf(*Other, Table);
        });
        // Erasing at once keeps one of two tables with equal columns: the first goes because the
        // second covers it, and the second then finds no other.
        Entry = IsRepeated ? Entries.erase(Entry) : Entry + 1;
    }
}

std::vector<TResultMenuItem> BuildResultMenus(const TMenuVisibiltyData& Current)
{
    std::vector<const TReportCategory*> Menus;
    for (const TReportCategory& Category : ReportCatalogue().Categories())
        if (Category.IsMainMenuItem)
            Menus.push_back(&Category);
    std::ranges::stable_sort(Menus, {}, &TReportCategory::SortOrder);

    // Results in the soil and in structures share menus such as "Deformations".
    std::vector<TResultMenuItem> Result;
    for (const TReportCategory* Category : Menus) {
        std::vector<TResultMenuItem> Items = TMenuBuilder(Current).Contents(*Category);
        if (Items.empty())
            continue;
        // Categories with the same caption are merged into one menu, placed where the first of
        // them that has contents comes in the order.
        auto Menu = std::ranges::find(Result, Category->MenuText(), &TResultMenuItem::Caption);
        if (Menu == Result.end())
            Menu = Result.insert(Menu, {.Caption = Category->MenuText()});
        std::ranges::move(Items, std::back_inserter(Menu->Items));
    }
    return Result;
}

bool HideMenu(std::vector<TResultMenuItem>& Menus, const TReportInformation& Entry)
{
    for (auto Item = Menus.begin(); Item != Menus.end(); ++Item)
        if (Item->Entry == &Entry || HideMenu(Item->Items, Entry)) {
            // The item of an entry has no items of its own and goes here; a submenu goes only if
            // the recursive call emptied it. Erasing invalidates Item, so the loop must end at
            // once.
            if (Item->Items.empty())
                Menus.erase(Item);
            return true;
        }
    return false;
}

void HideMenus(std::vector<TResultMenuItem>& Menus, TContourType ContourType)
{
    for (const TOutputType OutputType : {otImage, otTable})
        HideMenu(Menus, *ReportCatalogue().FindInformationOfContourType(OutputType, ContourType));
}
