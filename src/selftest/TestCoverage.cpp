/*
 * Keeps a list of tests for each entry of the report catalogue and turns it into a text that shows
 * what is still untested. The Add methods file a test under its entry's position in the catalogue.
 * ToString then goes through the entries twice, for model views and for cross sections, and sets
 * the combinations that an entry needs against those recorded. Both sides rely on the catalogue
 * keeping its order and size while the record exists.
 */
#include "selftest/TestCoverage.h"

#include "catalogue/ReportCatalogue.h"
#include "loading/projects/ProjectManager.h"

#include <QFileInfo>

namespace {

constexpr TCallType ExaminedCallTypes[] = {catGeneratedMesh, catPreview, catCalculationResults};
constexpr TProjectType ExaminedProjectTypes[] = {ptSorvik3DKanvo, ptSorvik2DVanilla, ptSorvik2DVibra,
                                                 ptSorvik2DFlow, ptSorvik3DMerla};
// Indexed by TCrossSectionType, so the order must follow that enumeration.
constexpr const char* CrossSectionNames[] = {"None", "Horizontal", "Vertical", "Free", "2D", "3DLine"};

QString CombinationText(const TTestData& Test)
{
    const QString Text = '\t' + CaptionOf(Test.CallType) + '\t' + CaptionOf(Test.ProjectType);
    return Test.TestType == ttCrossSection ? '\t' + QString(CrossSectionNames[Test.CrossSectionType]) + Text
                                           : Text;
}

bool IsListed(const TReportInformation& Entry, TTestType Section)
{
    const TCrossSectionSet& Modes = Entry.CrossSectionModeSet;
    // An entry that allows both no cut and a vertical one is listed in both sections.
    return Entry.StructureTypeSet.Has(fsSoil) &&
           (Section == ttModel ? Modes.Has(cstNone) : Modes != TCrossSectionSet{cstNone});
}

// The plain 2D kind covers the dynamic one.
bool Needs(const TReportInformation& Entry, TProjectType Type)
{
    // An entry for both 2D kinds asks for a test with the plain one alone; an entry for just the
    // dynamic kind still needs its own.
    return Entry.ProjectTypeSet.Has(Type) &&
           !(Type == ptSorvik2DVibra && Entry.ProjectTypeSet.Has(ptSorvik2DVanilla));
}

TCrossSectionSet CutsOf(TProjectType Type, TTestType Section)
{
    if (Section == ttModel)
        return {cstNone};
    return InfoOf(Type).Is2D ? TCrossSectionSet{cst2D}
                             : TCrossSectionSet{cstHorizontal, cstVertical, cstFree, cst3DLine};
}

QStringList MissingLines(const TReportInformation& Entry, TTestType Section, std::span<const TTestData> Tests)
{
    const auto Key = [](const TTestData& Test) {
        // The project's name and step are left out: one test with whatever project covers the
        // combination.
        return std::tuple(Test.TestType, Test.CallType, Test.ProjectType, Test.CrossSectionType);
    };
    QStringList Lines;
    for (const TCallType CallType : ExaminedCallTypes)
        for (const TProjectType Type : ExaminedProjectTypes)
            if (Entry.CallTypeSet.Has(CallType) && Needs(Entry, Type))
                CutsOf(Type, Section).ForEach([&](TCrossSectionType Cut) {
                    const TTestData Needed{.TestType = Section,
                                           .CallType = CallType,
                                           .ProjectType = Type,
                                           .CrossSectionType = Cut};
                    // The same key is taken from the needed test, whose other fields stay at their
                    // defaults, and from each recorded one.
                    if (std::ranges::find(Tests, Key(Needed), Key) == Tests.end())
                        Lines += "***" + CombinationText(Needed);
                });
    return Lines;
}

QStringList Sorted(QStringList Lines)
{
    Lines.sort(Qt::CaseInsensitive);
    return Lines;
}

} // namespace

QString TTestData::ToString() const
{
    return CombinationText(*this) + '\t' + ModelName + '\t' + QString::number(Step);
}

// One empty list per entry, so that entries without a test can be reported, too.
TTestCoverage::TTestCoverage() : FModelTest(ReportCatalogue().Entries().size()) {}

void TTestCoverage::AddModelTest(const TReportInformation& Entry, const TProjectManager& Project)
{
    Add(Entry, Project, ttModel, cstNone);
}

void TTestCoverage::AddCrossSectionTest(const TReportInformation& Entry, const TProjectManager& Project,
                                        TCrossSectionType CrossSectionType)
{
    Add(Entry, Project, ttCrossSection, CrossSectionType);
}

void TTestCoverage::Add(const TReportInformation& Entry, const TProjectManager& Project, TTestType TestType,
                        TCrossSectionType CrossSectionType)
{
    // The caller may pass a copy, whose address says nothing about its position. The entry is
    // therefore looked up by its ID, and its distance from the first one is the index.
    const TReportInformation* Own = ReportCatalogue().FindID(Entry.ID);
    Q_ASSERT(Own);
    // The values follow the order of TTestData's members.
    FModelTest[Own - ReportCatalogue().Entries().data()].push_back(
        {TestType, QFileInfo(Project.FileName()).fileName(), Project.Step(), Project.CallType(),
         Project.DataModel().GenInfo.AnalysisType, Project.ProjectType(), CrossSectionType});
}

QString TTestCoverage::ToString() const
{
    const auto Entries = ReportCatalogue().Entries();
    QStringList Lines;
    for (const auto& [Section, Heading] :
         {std::pair{ttModel, "............. Model ........................."},
          {ttCrossSection, "............. Cross Section ........................."}}) {
        Lines += Heading;
        for (std::size_t Index = 0; Index < Entries.size(); ++Index) {
            if (!IsListed(Entries[Index], Section))
                continue;
            QStringList Recorded;
            for (const TTestData& Test : FModelTest[Index])
                Recorded += Test.ToString();
            // Sorted apart, so that the missing combinations stay ahead of the recorded tests.
            Lines << Entries[Index].DescriptionWithUnits()
                  << Sorted(MissingLines(Entries[Index], Section, FModelTest[Index])) << Sorted(Recorded);
        }
    }
    return Lines.join('\n');
}
