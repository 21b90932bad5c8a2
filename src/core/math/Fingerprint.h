#pragma once

#include <QString>

// Tells whether two contents are the same, in one session and in files: equal on every machine.
class TFingerprint
{
public:
    void Add(std::uint64_t Value)
    {
        FValue = (FValue ^ Value) * 0x9E3779B97F4A7C15; // an odd number with well-mixed bits
        FValue ^= FValue >> 32;
    }
    QString Text() const { return QString::number(FValue, 16); }

private:
    std::uint64_t FValue = 0;
};
