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
//
// What shows or uses a formula knows it by its index, which means the same one for as long as the program
// runs. Its position in the list is for the user and for files. The index of a formula that was deleted, or
// that only a file knows, waits for one with the same definition.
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
    // Replaces a formula, or appends one at the position behind the last.
    void Put(TCalculatedResult Item, int Position);
    void Delete(int Position);

    int IndexAt(int Position) const;
    int PositionOf(int Index) const;                // -1 while it waits
    const TCalculatedResult* Find(int Index) const; // null while it waits
    // All that decides on its values, with the formulas that it uses; its name is the first line.
    QString DefinitionOf(int Index) const;
    // The formula may come later. Returns -1 without a definition. For the main thread.
    int IndexOf(const QString& Definition) const;

    // ValueOf supplies the values of the variables. Returns NaN for a formula that the list lacks.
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
    struct TKnown
    {
        int Position;
        QString Definition; // while it waits
    };

    bool IsPosition(int Position) const { return Position >= 0 && Position < Count(); }
    void Compile();
    void FindCost(int Position, int Depth);

    std::vector<TCalculatedResult> FItems;
    std::vector<std::optional<TCalcExpress>> FPrograms;
    std::vector<int> FCosts;            // number of formulas that one evaluation runs
    mutable std::vector<TKnown> FKnown; // by index
};
