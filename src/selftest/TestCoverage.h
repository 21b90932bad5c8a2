#pragma once

#include "catalogue/ReportInformation.h"

class TProjectManager;

enum TTestType : std::uint8_t { ttModel, ttCrossSection };

// One test of a catalogue entry.
struct TTestData
{
    TTestType TestType = ttModel;
    QString ModelName{}; // the project file, without its folder
    int Step = 0;
    TCallType CallType = catUndefined;
    TAnalysisType AnalysisType = atUndefined;
    TProjectType ProjectType = ptUndefined;
    TCrossSectionType CrossSectionType = cstNone; // of ttCrossSection

    // A line of the report, with a tab before each field.
    QString ToString() const;
};

// Records which entries of the result catalogue the built-in tests have exercised, and reports the rest.
class TTestCoverage
{
public:
    TTestCoverage();

    // The entry must be one of the catalogue's, or a copy of one.
    void AddModelTest(const TReportInformation& Entry, const TProjectManager& Project);
    void AddCrossSectionTest(const TReportInformation& Entry, const TProjectManager& Project,
                             TCrossSectionType CrossSectionType);

    // For model views, then for cross sections: every soil entry, with a line "***" per combination of call
    // type, project kind and kind of cut that has no test, and a line per test.
    QString ToString() const;

private:
    void Add(const TReportInformation& Entry, const TProjectManager& Project, TTestType TestType,
             TCrossSectionType CrossSectionType);

    std::vector<std::vector<TTestData>> FModelTest; // by position in the catalogue
};
