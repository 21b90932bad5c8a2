#pragma once

#include <cstdint>
#include <optional>

// The kernel's plastic-point codes. A code is a TPlasticState, plus InaccurateCodeOffset at a plastic point
// that did not reach the tolerated error. Its sign in the files has no meaning here.
enum class TPlasticState : std::uint8_t { Elastic, Failure, TensionCutOff, Cap, CapHardening, Hardening };

inline constexpr int InaccurateCodeOffset = 10;

// The code without flags: only its low 7 bits count.
constexpr int PlainPlasticCode(int Code)
{
    return Code & 0x7F;
}

constexpr bool IsInaccuratePlasticCode(std::int64_t Code)
{
    return Code >= InaccurateCodeOffset + int(TPlasticState::Failure) &&
           Code <= InaccurateCodeOffset + int(TPlasticState::Hardening);
}

// The code that a value of a result file stands for, or nullopt if it is not a valid one.
constexpr std::optional<std::uint8_t> ReadPlasticCode(std::int64_t FileValue)
{
    const std::int64_t Code = FileValue < 0 ? -FileValue : FileValue;
    if (Code <= int(TPlasticState::Hardening) || IsInaccuratePlasticCode(Code))
        return std::uint8_t(Code);
    return std::nullopt;
}

// The plastic history of a stress point has one bit for each state that the point has been in.
constexpr std::uint16_t PlasticHistoryBit(TPlasticState State)
{
    return std::uint16_t(1 << int(State));
}
