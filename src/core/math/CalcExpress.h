#pragma once

#include <QString>

#include <optional>
#include <span>
#include <vector>

// A user formula over the variables A, B, C ..., such as "2*A^2" or "(A>B)*C". It is compiled once and
// evaluated many times.
//
// The language has its own precedence. From loosest to tightest: + - = < > (comparisons give 1 or 0), * /, a
// sign (only at the start or after a bracket), ^ (its exponent is a single number or variable). Angles are in
// radians; names are case-insensitive.
class TCalcExpress
{
public:
    static constexpr int MaxVariableCount = 26;

    // Returns nullopt for a syntax error. An unknown name is accepted and evaluates to NaN.
    static std::optional<TCalcExpress> Compile(const QString& Formula, int VariableCount);

    // Variables: one value for each variable, A first.
    double Evaluate(std::span<const double> Variables) const;

    using TFunction = double (*)(double);

private:
    friend class TCalcExpressParser;
    enum TOperation : std::uint8_t {
        opNumber,
        opVariable,
        opFunction,
        opNegate,
        opAdd,
        opSubtract,
        opEqual,
        opLess,
        opGreater,
        opMultiply,
        opDivide,
        opPower
    };
    // One instruction of a stack machine; FSteps is in postfix order.
    struct TStep
    {
        TOperation Operation = opNumber;
        int Variable = 0;
        double Number = 0;
        TFunction Function = nullptr;
    };
    static constexpr int MaxBrackets = 30;                // nesting depth
    static constexpr int MaxValues = 2 * MaxBrackets + 2; // stack size: two per level, four for the innermost

    std::vector<TStep> FSteps;
};
