/*
 * Turns a formula into a list of steps in postfix order and runs that list on a small stack of
 * numbers. The parser first strips blanks and lowers the case, then descends from sums through
 * products and powers to single items, adding the step of an operation after those of its
 * operands. Compile gives the list away only if the whole text could be read. Evaluate relies on
 * that: it makes no checks of its own.
 */
#include "core/math/CalcExpress.h"

#include "core/text/LocalNumber.h"
#include "core/text/NumberText.h"

#include <QLocale>

#include <array>
#include <cmath>
#include <limits>
#include <numbers>

namespace {

struct TNamedFunction
{
    const char* Name;
    TCalcExpress::TFunction Function;
};

double Sign(double X)
{
    // Returning X itself for the rest gives 0 for zero and keeps NaN a NaN.
    return X > 0 ? 1 : X < 0 ? -1 : X;
}
double Heaviside(double X)
{
    // The step includes zero: 0 gives 1. NaN gives 0.
    return X >= 0 ? 1 : 0;
}

// Names are in lower case because the parser lowers the formula. ReadName searches this table
// before it thinks of variables, so "h" is a function even where there are eight variables or
// more.
const TNamedFunction Functions[] = {
    {"cos", [](double X) { return std::cos(X); }},
    {"sin", [](double X) { return std::sin(X); }},
    {"tg", [](double X) { return std::tan(X); }},
    {"ctg", [](double X) { return 1 / std::tan(X); }},
    {"abs", [](double X) { return std::abs(X); }},
    {"sgn", Sign},
    {"sign", Sign},
    {"sqrt", [](double X) { return std::sqrt(X); }},
    {"ln", [](double X) { return std::log(X); }},
    {"exp", [](double X) { return std::exp(X); }},
    {"arcsin", [](double X) { return std::asin(X); }},
    {"arccos", [](double X) { return std::acos(X); }},
    {"arctg", [](double X) { return std::atan(X); }},
    {"arctan", [](double X) { return std::atan(X); }},
    {"arcctg", [](double X) { return std::numbers::pi / 2 - std::atan(X); }},
    {"sh", [](double X) { return std::sinh(X); }},
    {"sinh", [](double X) { return std::sinh(X); }},
    {"ch", [](double X) { return std::cosh(X); }},
    {"cosh", [](double X) { return std::cosh(X); }},
    {"th", [](double X) { return std::tanh(X); }},
    {"tanh", [](double X) { return std::tanh(X); }},
    {"cth", [](double X) { return 1 / std::tanh(X); }},
    {"coth", [](double X) { return 1 / std::tanh(X); }},
    {"heaviside", Heaviside},
    {"h", Heaviside},
};

} // namespace

// Parses a formula from left to right; every Read... returns false at the first unexpected token.
class TCalcExpressParser
{
public:
    TCalcExpressParser(const QString& Formula, int VariableCount, std::vector<TCalcExpress::TStep>& Steps)
        : FVariableCount(VariableCount), FSteps(Steps)
    {
        // Blanks don't matter, but two names side by side are no name: the blank between them stays, and
        // nothing accepts it.
        const auto IsWord = [](QChar Char) { return IsLetter(Char) || IsDigit(Char); };
        // "2 * a" becomes "2*a", but "2 3" keeps its blank and is refused instead of being read as
        // 23.
        for (const QString& Word : SplitWords(WithPlainCharacters(Formula).toLower())) {
            if (!FText.isEmpty() && IsWord(FText.back()) && IsWord(Word.front()))
                FText += u' ';
            FText += Word;
        }
    }

    // The whole text must be used up: in "2a" ReadSum succeeds after the 2, and the position short
    // of the end makes it a syntax error.
    bool Read()
    {
        // An "e" at the end waits for an exponent.
        return !FText.endsWith(u'e') && ReadSum() && FPosition == FText.size();
    }

private:
    using TOperation = TCalcExpress::TOperation;

    // Past the end this is the null character, which is no digit, letter or operator, so every
    // loop and test stops there without a check of its own.
    QChar Next() const { return FPosition < FText.size() ? FText[FPosition] : QChar(); }
    bool Take(QChar Char)
    {
        if (Next() != Char)
            return false;
        ++FPosition;
        return true;
    }
    static bool IsDigit(QChar Char) { return Char >= u'0' && Char <= u'9'; }
    static bool IsLetter(QChar Char) { return (Char >= u'a' && Char <= u'z') || Char == u'_'; }
    void Add(TOperation Operation) { FSteps.push_back({Operation, 0, 0, nullptr}); }

    // Reads operands of one precedence level from left to right. The operator is added after its
    // right operand, so "a-b-c" becomes a b - c -, which is (a-b)-c.
    template <typename F>
    bool ReadChain(std::initializer_list<std::pair<char16_t, TOperation>> Operators, F ReadOperand)
    {
        if (!ReadOperand())
            return false;
        for (;;) {
            const auto Found =
                std::ranges::find(Operators, Next().unicode(), &std::pair<char16_t, TOperation>::first);
            if (Found == Operators.end())
                return true;
            ++FPosition;
            if (!ReadOperand())
                return false;
            Add(Found->second);
        }
    }

    // What stands at the start of a formula or after a bracket: only here a sign may lead.
    bool ReadSum()
    {
        // Brackets of groups and of functions both come through here, so the limit bounds the
        // recursion as well as the stack that Evaluate needs. A failure leaves the depth raised,
        // which doesn't matter because it ends the parsing.
        if (++FDepth > TCalcExpress::MaxBrackets)
            return false;
        // A minus before a digit is left for ReadNumber and becomes part of the number: "-2^2" is
        // 4, while "-a^2" is -(a^2).
        const bool IsSignOfNumber =
            Next() == u'-' && FPosition + 1 < FText.size() && IsDigit(FText[FPosition + 1]);
        const bool IsNegative = !IsSignOfNumber && Next() == u'-';
        if (IsNegative || Next() == u'+')
            ++FPosition;
        bool IsFirst = true;
        // Comparisons share the level of plus and minus: "a>b+c" is (a>b)+c.
        const bool Result = ReadChain({{u'+', TCalcExpress::opAdd},
                                       {u'-', TCalcExpress::opSubtract},
                                       {u'=', TCalcExpress::opEqual},
                                       {u'<', TCalcExpress::opLess},
                                       {u'>', TCalcExpress::opGreater}},
                                      [&] {
                                          const bool IsRead = ReadProduct();
                                          // Only the first product is negated, before anything is
                                          // added to it: "-a+b" becomes a, negate, b, add.
                                          if (std::exchange(IsFirst, false) && IsNegative)
                                              Add(TCalcExpress::opNegate);
                                          return IsRead;
                                      });
        --FDepth;
        return Result;
    }

    bool ReadProduct()
    {
        return ReadChain({{u'*', TCalcExpress::opMultiply}, {u'/', TCalcExpress::opDivide}},
                         [this] { return ReadPower(); });
    }

    bool ReadPower()
    {
        if (!ReadItem())
            return false;
        // Powers are taken from left to right: 2^3^2 is (2^3)^2 = 64. A negative exponent needs
        // brackets, as in "a^(-2)", and the brackets hold nothing but one number or variable, so
        // "a^(1/2)" is refused.
        while (Take(u'^')) {
            const bool IsInBrackets = Take(u'(');
            if (!(IsDigit(Next()) || Next() == u'-' ? ReadNumber(IsInBrackets) : ReadVariable()) ||
                (IsInBrackets && !Take(u')')))
                return false;
            Add(TCalcExpress::opPower);
        }
        return true;
    }

    bool ReadItem()
    {
        if (Take(u'('))
            return ReadSum() && Take(u')');
        if (IsLetter(Next()))
            return ReadName(true);
        // A sign belongs to a number only where one may lead.
        return ReadNumber(FPosition == 0 || FText[FPosition - 1] == u'(');
    }

    bool ReadVariable() { return IsLetter(Next()) && ReadName(false); }

    // A function name must be followed by its argument in brackets, and its step comes after those
    // of the argument. Any other name is a variable or NaN. In an exponent, function names are
    // refused.
    bool ReadName(bool MayBeFunction)
    {
        const qsizetype First = FPosition;
        while (IsLetter(Next()) || IsDigit(Next()))
            ++FPosition;
        const QString Name = FText.mid(First, FPosition - First);
        for (const TNamedFunction& Each : Functions)
            if (Name == QLatin1String(Each.Name)) {
                if (!MayBeFunction || !Take(u'(') || !ReadSum() || !Take(u')'))
                    return false;
                FSteps.push_back({TCalcExpress::opFunction, 0, 0, Each.Function});
                return true;
            }
        // The letter is the index: "a" is 0 and "c" is 2. An underscore comes out negative, and
        // like a letter beyond VariableCount it gives NaN.
        const int Variable = Name.size() == 1 ? Name[0].unicode() - u'a' : -1;
        if (Variable >= 0 && Variable < FVariableCount)
            FSteps.push_back({TCalcExpress::opVariable, Variable, 0, nullptr});
        else
            FSteps.push_back({TCalcExpress::opNumber, 0, std::numeric_limits<double>::quiet_NaN(), nullptr});
        return true;
    }

    // Collects the number in the notation of the C locale, whatever decimal separator the user
    // typed. A digit must come first, so ".5" is refused.
    bool ReadNumber(bool MayHaveSign)
    {
        QString Number;
        const auto TakeDigits = [&] {
            const qsizetype First = FPosition;
            while (IsDigit(Next()))
                Number += FText[FPosition++];
            return FPosition > First;
        };
        if (MayHaveSign && Take(u'-'))
            Number += u'-';
        if (!TakeDigits())
            return false;
        if (Next() == u'.' || Next() == DecimalSeparator()) {
            ++FPosition;
            Number += u'.';
            TakeDigits();
        }
        // An "e" directly after a number always opens an exponent; without digits behind it the
        // formula is wrong.
        if (Take(u'e')) {
            Number += u'e';
            if (Next() == u'+' || Next() == u'-')
                Number += FText[FPosition++];
            if (!TakeDigits())
                return false;
        }
        FSteps.push_back({TCalcExpress::opNumber, 0, QLocale::c().toDouble(Number), nullptr});
        return true;
    }

    QString FText;
    qsizetype FPosition = 0;
    int FDepth = 0;
    const int FVariableCount;
    std::vector<TCalcExpress::TStep>& FSteps;
};

// The parser writes straight into the steps of Result, so after an error they are incomplete and
// must not be returned. Variables are single letters, hence the upper limit on their number.
std::optional<TCalcExpress> TCalcExpress::Compile(const QString& Formula, int VariableCount)
{
    TCalcExpress Result;
    if (VariableCount > MaxVariableCount || !TCalcExpressParser(Formula, VariableCount, Result.FSteps).Read())
        return std::nullopt;
    return Result;
}

// Variables must have at least as many values as the VariableCount given to Compile. For "2*a^2"
// and A = 3 the stack goes 2; 2 3; 2 3 2; 2 9; 18.
double TCalcExpress::Evaluate(std::span<const double> Variables) const
{
    // At most 29 outer levels each leave two values waiting, as in "a+b*(", and the innermost
    // "a+b*c^d" needs four: 58 + 4 = 62.
    std::array<double, MaxValues> Values;
    int Count = 0;
    // The right operand is on top and the left one below it; the result replaces the left one. The
    // order matters for minus, division, powers and comparisons.
    const auto Combine = [&](auto Operation) {
        --Count;
        Values[Count - 1] = Operation(Values[Count - 1], Values[Count]);
    };
    for (const TStep& Step : FSteps)
        switch (Step.Operation) {
        case opNumber:
            Values[Count++] = Step.Number;
            break;
        case opVariable:
            Values[Count++] = Variables[Step.Variable];
            break;
        case opFunction:
            Values[Count - 1] = Step.Function(Values[Count - 1]);
            break;
        case opNegate:
            Values[Count - 1] = -Values[Count - 1];
            break;
        case opAdd:
            Combine(std::plus());
            break;
        case opSubtract:
            Combine(std::minus());
            break;
        case opMultiply:
            Combine(std::multiplies());
            break;
        case opDivide:
            Combine(std::divides());
            break;
        case opPower:
            Combine([](double A, double B) { return std::pow(A, B); });
            break;
        case opEqual:
            // The comparison is exact, so "0.1+0.2=0.3" gives 0.
            Combine(std::equal_to());
            break;
        case opLess:
            Combine(std::less());
            break;
        case opGreater:
            Combine(std::greater());
            break;
        }
    // Each operand adds one value and each operation on two removes one, so a compiled formula
    // ends with exactly one.
    return Values[0];
}
