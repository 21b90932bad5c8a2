/*
 * Builds the catalogue of entries from constant content tables and finds entries in it. The
 * constructor turns a flat list of categories with levels into a tree of parent pointers, creates
 * the entries of each category and links alternatives last. After that nothing changes, so entries
 * can point to categories and to each other. Lookups are linear searches, and the order of the
 * entries decides which of several matches is found.
 */
#include "catalogue/ReportCatalogue.h"

#include "catalogue/ContentTable.h"

#include <algorithm>

namespace {

// The seven sets at the end are worked out from the row's details and the values common to its
// category, so a change to Common can reach many entries. AlternativeReportInformation is left to
// the constructor, because the entry it refers to may not exist yet.
TReportInformation MakeEntry(const Content::TEntry& Row, const Content::TCommon& Common,
                             const TReportCategory* Category)
{
    const Content::TDetails& Details = Row.Details;
    TReportInformation Entry;
    Entry.ID = Row.ID;
    Entry.ReportCategory = Category;
    Entry.DescriptionText = Row.Description;
    Entry.CaptionText = Row.MenuText;
    Entry.SortOrder = Row.SortOrder;
    Entry.Shortcut = Details.Shortcut;
    Entry.OutputType = Row.OutputType;
    Entry.ContourTypes = Row.Quantities;
    Entry.HasVector = Details.Vector;
    Entry.ScaleGroup = Row.ScaleGroup;
    Entry.DefaultNSPType = Details.At;
    Entry.EnabledGeometryFlags = Details.Shows;
    Entry.ReadOnlyGeometryFlags = Details.ReadOnly;
    Entry.IsStepDependent = !Details.AnyStep;
    Entry.IsAxissymetricDependent = Details.Axisymmetric;
    Entry.DisabledViewFlags = Details.Hides;
    Entry.ProjectTypeSet = Details.Projects(Common.Projects);
    Entry.CallTypeSet = Details.Calls(Common.Calls);
    Entry.StructureTypeSet = Details.Structures(Common.Structures);
    Entry.NSPTypeSet = Details.NSPTypes(Common.NSPTypes);
    Entry.SoilModelSet = Details.SoilModels(Common.SoilModels);
    Entry.CrossSectionModeSet = Details.CrossSections(Common.CrossSections);
    Entry.TestableCalculationTypeSet = Details.Calculations(Common.Calculations);
    return Entry;
}

// An entry without quantities is identified by none.
bool IsAbout(const TReportInformation& Entry, TOutputType OutputType, TContourType ContourType)
{
    // The check for empty comes before PrimaryContourType, which is then asked only when there is
    // a quantity.
    return Entry.OutputType == OutputType && !Entry.ContourTypes.empty() &&
           Entry.PrimaryContourType() == ContourType;
}

} // namespace

TOutputReportInfoManager::TOutputReportInfoManager()
{
    // Categories are pointed to, so they must not move.
    FCategories.reserve(Content::Categories.size());
    // Holds indexes that fit both FCategories and Content::Categories, because one category is
    // added per row, in order. Its size stands for the level, so a row may be at most one level
    // deeper than the row before it.
    std::vector<std::size_t> Open; // the last category of each level
    std::vector<const Content::TEntry*> Rows;

    // Creates the entries of a category when it is closed, so those of subcategories come before
    // their parent's. Rows A, B, C, D at levels 0, 1, 1, 0 give entries in the order B, C, A, D.
    const auto CloseDownTo = [&](std::size_t Level) {
        for (; Open.size() > Level; Open.pop_back()) {
            const Content::TCategory& Category = Content::Categories[Open.back()];
            for (const Content::TEntry& Row : Category.Entries) {
                FEntries.push_back(MakeEntry(Row, Category.Common, &FCategories[Open.back()]));
                Rows.push_back(&Row);
            }
        }
    };
    for (const Content::TCategory& Row : Content::Categories) {
        CloseDownTo(Row.Level);
        // With deeper levels and the previous sibling closed, the top of the stack is the parent.
        FCategories.push_back({.Parent = Open.empty() ? nullptr : &FCategories[Open.back()],
                               .DescriptionText = Row.Description,
                               .CaptionText = Row.MenuText,
                               .SortOrder = Row.SortOrder,
                               .IsMainMenuItem = Row.Kind == Content::Menu,
                               .IsChildMenuSpawner = Row.Kind != Content::Group});
        Open.push_back(FCategories.size() - 1);
    }
    // Without this, the entries of the categories still open after the last row would be missing.
    CloseDownTo(0);
    // Only now is FEntries complete, so FindID can see every entry and its pointers are not
    // invalidated by growth. An ID that no entry has gives null.
    for (std::size_t Index = 0; Index < Rows.size(); ++Index)
        FEntries[Index].AlternativeReportInformation = FindID(Rows[Index]->Details.Alternative);
}

// Built on the first call. Hold it by reference: the pointers in a copy would still lead into this
// object.
const TOutputReportInfoManager& ReportCatalogue()
{
    static const TOutputReportInfoManager Catalogue;
    return Catalogue;
}

const TReportInformation* TOutputReportInfoManager::FindID(int ID) const
{
    const auto Entry = std::ranges::find(FEntries, ID, &TReportInformation::ID);
    return Entry == FEntries.end() ? nullptr : &*Entry;
}

const TReportInformation* TOutputReportInfoManager::Default(TOutputType OutputType) const
{
    return OutputType == otImage   ? FindID(riConnectivityPlot)
           : OutputType == otTable ? FindID(riTableOfTotalDisplacements)
                                   : nullptr;
}

const TReportInformation*
TOutputReportInfoManager::FindInformationOfContourType(TOutputType OutputType, TContourType ContourType) const
{
    for (const TReportInformation& Entry : FEntries)
        if (IsAbout(Entry, OutputType, ContourType))
            return &Entry;
    return Default(OutputType);
}

const TReportInformation* TOutputReportInfoManager::FindInformationOfContourTypeOrID(TOutputType OutputType,
                                                                                     TContourType ContourType,
                                                                                     int ID) const
{
    if (const TReportInformation* Entry = FindID(ID))
        return Entry;
    // Backwards, unlike FindInformationOfContourType: with matches at 3 and 8 this returns 8 and
    // the other 3. The test comes before the decrement, so the unsigned index can reach 0 and
    // stop.
    for (std::size_t Index = FEntries.size(); Index-- > 0;)
        if (IsAbout(FEntries[Index], OutputType, ContourType))
            return &FEntries[Index];
    return Default(OutputType);
}

const TReportInformation* TOutputReportInfoManager::FindRelatedInformation(
    TOutputType OutputType, const TReportInformation& BaseInformation, TProjectType CurrentProjectType,
    TCallType CurrentCallType, const TStructureTypeSet& CurrentStructureTypeSet) const
{
    // When structures are given, an entry with an empty StructureTypeSet does not suit.
    const auto Suits = [&](const TReportInformation& Entry) {
        return Entry.OutputType == OutputType && (CurrentStructureTypeSet.IsEmpty() ||
                                                  CurrentStructureTypeSet.Intersects(Entry.StructureTypeSet));
    };
    const TReportInformation* Alternative = BaseInformation.AlternativeReportInformation;
    if (Alternative && Suits(*Alternative))
        return Alternative;
    // Looks only at entries directly in the category, then in its parent and so on, not in sibling
    // subcategories. Unlike the alternative, these must also be available for the project and call
    // type. BaseInformation itself can come back when its own output type is asked for.
    for (const TReportCategory* Category = BaseInformation.ReportCategory; Category;
         Category = Category->Parent)
        for (const TReportInformation& Entry : FEntries)
            if (Entry.ReportCategory == Category && Suits(Entry) &&
                Entry.IsAvailable(CurrentProjectType, CurrentCallType))
                return &Entry;
    return Default(OutputType);
}
