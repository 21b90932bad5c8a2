#pragma once

#include "core/math/CalcExpress.h"
#include "storage/quantities/ContourTypes.h"

#include <QString>

#include <functional>

// A result that the user defined: a formula over other results.
struct TCalculatedResult
{
    // What the letters of the formula stand for: A, B, C ...
    std::vector<TExtendedContourType> Variables;
    QString Description;
    QString Units; // such as "F/L^2"; other texts are shown as they are
    QString Formula;
    bool Enabled = false; // not kept in files
};

// The user's formulas in their order on display, checked and read once. One that makes no sense, or that
// needs itself for its answer, has no values.
class TCalculatedResults
{
public:
    TCalculatedResults() = default;
    explicit TCalculatedResults(std::vector<TCalculatedResult> Items);

    int Count() const { return int(FItems.size()); }
    const TCalculatedResult& operator[](int Index) const
    {
        Q_ASSERT(IsIndex(Index));
        return FItems[Index];
    }
    const std::vector<TCalculatedResult>& Items() const { return FItems; }
    // "Error in formula." or an empty text.
    QString ProblemOf(int Index) const;

    // ValueOf answers the results that formulas are made of. NaN for an index outside the list.
    double Evaluate(int Index, const std::function<double(const TExtendedContourType&)>& ValueOf) const;
    // The results that a formula is made of in the end; for a formula over formulas, those of all of them.
    TContourTypeArray GetCalcContourTypes(int Index) const;
    TContourTypeArray GetAllCalcContourTypes() const;

    // --- The user's own list, kept from project to project. Nothing is read or written without the toggle
    // "FORMULA_EDITOR".
    static QString GetGlobalFilename();
    // A file that can't be read gives no formulas; it is kept beside the next one that is saved, as ".bak".
    static TCalculatedResults LoadFromFile(const QString& FileName);
    // False when the file couldn't be written; the old one is untouched then.
    bool SaveToFile(const QString& FileName) const;

private:
    bool IsIndex(int Index) const { return Index >= 0 && Index < Count(); }
    void FindCost(int Index, int Depth);

    std::vector<TCalculatedResult> FItems;
    std::vector<std::optional<TCalcExpress>> FPrograms;
    std::vector<int> FCosts; // how many formulas are evaluated for one answer
};
