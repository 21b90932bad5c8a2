#pragma once

#include <QString>

#include <compare>

// Which state parameter of a user-defined soil model, or which of the user's formulas, a quantity stands for.
//
// Each step has its own list of state parameters, and each session its own formulas, so a position there
// means another one the next time. They are known by name instead. Names are kept once: a copy takes four
// bytes, and equal names are the same parameter in every step and project.
class TResultParameter
{
public:
    constexpr TResultParameter() = default; // none
    // A state parameter is called "[Model] Name". Thread-safe.
    explicit TResultParameter(const QString& Name);

    constexpr explicit operator bool() const { return FNumber != 0; }
    QString Name() const;

    friend constexpr auto operator<=>(const TResultParameter&, const TResultParameter&) = default;

private:
    int FNumber = 0; // of the name, from 1
};
