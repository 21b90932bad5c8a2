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
    bool operator==(const TCalculatedResult&) const = default;
};

// The user's formulas in display order, validated and compiled once. A formula that is invalid or refers to
// itself evaluates to NaN.
//
// What shows or uses a formula knows it by its name, which is its description. A formula without one, or with
// that of an earlier formula, gets a number, too.
class TCalculatedResults
{
public:
    TCalculatedResults() = default;
    explicit TCalculatedResults(std::vector<TCalculatedResult> Items);

    int Count() const { return int(FItems.size()); }
    const TCalculatedResult& operator[](int Position) const
    {
        Q_ASSERT(IsPosition(Position));
        return FItems[Position];
    }
    const std::vector<TCalculatedResult>& Items() const { return FItems; }
    // Returns "Error in formula.", or an empty string for a valid formula.
    QString ProblemOf(int Position) const;
    // Replaces a formula, or appends one at the position behind the last. Formulas that use the former one
    // use the new one.
    void Put(TCalculatedResult Item, int Position);
    void Delete(int Position);
    // Appends a copy of a formula from another list, after those that it uses and this list lacks.
    TResultParameter Append(const TCalculatedResults& From, int Position);

    TResultParameter At(int Position) const;        // none outside the list
    int PositionOf(TResultParameter Formula) const; // -1 if the list lacks it
    const TCalculatedResult* Find(TResultParameter Formula) const;

    // ValueOf supplies the values of the variables. Returns NaN for a formula that the list lacks.
    double Evaluate(TResultParameter Formula,
                    const std::function<double(const TExtendedContourType&)>& ValueOf) const;
    // The quantities that a formula depends on, with nested formulas resolved.
    TContourTypeArray GetCalcContourTypes(TResultParameter Formula) const;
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
    bool IsPosition(int Position) const { return Position >= 0 && Position < Count(); }
    void Compile();
    void FindCost(int Position, int Depth);

    std::vector<TCalculatedResult> FItems;
    std::vector<TResultParameter> FNames;
    std::vector<std::optional<TCalcExpress>> FPrograms;
    std::vector<int> FCosts; // number of formulas that one evaluation runs
};
