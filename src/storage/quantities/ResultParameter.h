#pragma once

#include <QString>

#include <compare>

// Which state parameter of a user-defined soil model, or which of the user's formulas, a quantity stands for.
//
// Each step has its own list of state parameters, so a position there means another one in the next phase.
// They are known by model and name instead, which are kept once: a copy takes four bytes, and equal names are
// the same parameter in every step and project. Formulas are known by the index that their list gives them,
// which is no position either.
class TResultParameter
{
public:
    constexpr TResultParameter() = default; // none
    // Name: "[Model] Name". Thread-safe.
    static TResultParameter State(const QString& Name);
    static constexpr TResultParameter Formula(int Index)
    {
        TResultParameter Parameter;
        Parameter.FValue = Index < 0 ? 0 : -1 - Index;
        return Parameter;
    }

    constexpr explicit operator bool() const { return FValue != 0; }
    // Empty or -1 for others.
    QString StateName() const;
    constexpr int FormulaIndex() const { return FValue < 0 ? -1 - FValue : -1; }

    friend constexpr auto operator<=>(const TResultParameter&, const TResultParameter&) = default;

private:
    int FValue = 0;
};
