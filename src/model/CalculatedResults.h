#pragma once

#include "core/math/CalcExpress.h"
#include "storage/quantities/ContourTypes.h"

#include <QString>

#include <functional>

struct TStateParameters;

// A user-defined result: a formula over other results.
struct TCalculatedResult
{
    // The quantities that the variables A, B, C ... stand for. Formulas are those of the same list.
    std::vector<TExtendedContourType> Variables;
    QString Description;
    QString Units; // such as "F/L^2"; other texts are shown as they are
    QString Formula;
    bool Enabled = false; // not stored
};

// The user's formulas in display order, validated and compiled once. A formula that is invalid or refers to
// itself evaluates to NaN.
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
    // Returns "Error in formula.", or an empty string for a valid formula.
    QString ProblemOf(int Index) const;

    // ValueOf supplies the values of the variables. Returns NaN for an index outside the list.
    double Evaluate(int Index, const std::function<double(const TExtendedContourType&)>& ValueOf) const;
    // The quantities that a formula depends on, with nested formulas resolved.
    TContourTypeArray GetCalcContourTypes(int Index) const;
    TContourTypeArray GetAllCalcContourTypes() const;

    // --- The user's global list, shared by all projects. It is read and written only with the toggle
    // "FORMULA_EDITOR".
    static QString GetGlobalFilename();
    // Present: the state parameters of the loaded step, to whose positions the file refers. Returns nullopt
    // for a damaged file, which the next save keeps as ".bak". A missing file is no damage.
    static std::optional<TCalculatedResults> LoadFromFile(const QString& FileName,
                                                          const TStateParameters& Present);
    // Returns false if the file could not be written; the old file is then unchanged.
    bool SaveToFile(const QString& FileName, const TStateParameters& Present) const;

private:
    bool IsIndex(int Index) const { return Index >= 0 && Index < Count(); }
    void FindCost(int Index, int Depth);

    std::vector<TCalculatedResult> FItems;
    std::vector<std::optional<TCalcExpress>> FPrograms;
    std::vector<int> FCosts; // number of formulas that one evaluation runs
};
