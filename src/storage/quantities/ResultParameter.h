#pragma once

#include <QString>

#include <compare>

// Which state parameter of a user-defined soil model, or which of the user's formulas, a quantity stands for.
//
// Each step has its own list of state parameters, so a position there means another one in the next phase.
// They are known by model and name instead, which are kept once: a copy takes four bytes, and equal names are
// the same parameter in every step and project. Formulas are known by their position in the list that they
// belong to; whoever deletes one corrects the others. One that a file names and the project lacks is kept as
// the file has it.
class TResultParameter
{
public:
    constexpr TResultParameter() = default; // none
    // Name: "[Model] Name". Thread-safe.
    static TResultParameter State(const QString& Name);
    static TResultParameter MissingFormula(const QString& Definition) { return State(Definition); }
    static constexpr TResultParameter Formula(int Index)
    {
        TResultParameter Parameter;
        Parameter.FValue = Index < 0 ? 0 : -1 - Index;
        return Parameter;
    }

    constexpr explicit operator bool() const { return FValue != 0; }
    QString StateName() const; // or the definition of a missing formula; empty for others
    constexpr int FormulaIndex() const { return FValue < 0 ? -1 - FValue : -1; } // -1 for others

    friend constexpr auto operator<=>(const TResultParameter&, const TResultParameter&) = default;

private:
    int FValue = 0;
};
