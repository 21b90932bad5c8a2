#pragma once

#include <QString>

#include <optional>
#include <span>
#include <vector>

// A formula of the user over variables named A, B, C ..., such as "2*A^2" or "(A>B)*C". It is read once and
// then evaluated for as many values as there are.
//
// The language has its own precedence. From loosest to tightest: + - = < > (comparisons give 1 or 0), * /, a
// sign (only at the start or after a bracket), ^ (its exponent is a single number or variable). Angles are in
// radians, letter case doesn't matter.
class TCalcExpress
{
public:
    static constexpr int MaxVariableCount = 26;

    // Nothing when the formula makes no sense. An unknown name makes sense, but has no value (NaN).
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
    // Works on the last values, in the order of writing them down.
    struct TStep
    {
        TOperation Operation = opNumber;
        int Variable = 0;
        double Number = 0;
        TFunction Function = nullptr;
    };
    static constexpr int MaxBrackets = 30;                // within each other
    static constexpr int MaxValues = 2 * MaxBrackets + 2; // each keeps two waiting, the innermost four

    std::vector<TStep> FSteps;
};
