/*
 * Pairs the kinds of plastic points with their flags and the soils that can have them, and finds
 * out whether a plot shows inaccurate points alone. Each kind has two flags, one for accurate and
 * one for inaccurate points.
 */
#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "core/text/Translate.h"

#include <algorithm>
#include <array>

// A kind of plastic points that the user can hide in a plot of them.
struct TPlasticPointKind
{
    enum TSoil : std::uint8_t { Any, CamClayOrSoftening, Softening };

    TGeometryFlag Accurate, Inaccurate;
    TSoil Soil; // that can have it
    const char* Text;

    QString Caption() const { return TranslateText(Text); }
    bool IsIn(const TGeometryFlagSet& Flags) const { return Flags.Has(Accurate) || Flags.Has(Inaccurate); }
    // HasSoftening makes all kinds exist; Cam Clay without it adds the cap points to those of Any,
    // so three of the five remain.
    bool Exists(bool HasCamClay, bool HasSoftening) const
    {
        return Soil == Any || HasSoftening || (Soil == CamClayOrSoftening && HasCamClay);
    }
};

constexpr std::array<TPlasticPointKind, 5> PlasticPointKinds{
    {{gfPlasticPointsMohrCoulomb, gfPlasticPointsMohrCoulombInaccurate, TPlasticPointKind::Any,
      "Failure points"},
     {gfPlasticPointsTensionCutoff, gfPlasticPointsTensionCutoffInaccurate, TPlasticPointKind::Any,
      "Tension cut-off points"},
     {gfPlasticPointsCap, gfPlasticPointsCapInaccurate, TPlasticPointKind::CamClayOrSoftening, "Cap points"},
     {gfPlasticPointsHardening1, gfPlasticPointsHardening1Inaccurate, TPlasticPointKind::Softening,
      "Cap + hardening points"},
     {gfPlasticPointsHardening2, gfPlasticPointsHardening2Inaccurate, TPlasticPointKind::Softening,
      "Hardening points"}}};

// A stored view may have the flags of kinds that no soil here can have.
inline bool ShowsOnlyInaccuratePoints(const TGeometryFlagSet& Shown, bool HasCamClay, bool HasSoftening)
{
    // The pointer to member lets one search serve both flags.
    const auto Has = [&](TGeometryFlag TPlasticPointKind::*Flag) {
        return std::ranges::any_of(PlasticPointKinds, [&](const TPlasticPointKind& Kind) {
            return Kind.Exists(HasCamClay, HasSoftening) && Shown.Has(Kind.*Flag);
        });
    };
    // False if no existing kind is shown at all. One accurate kind is enough to make it false.
    return Has(&TPlasticPointKind::Inaccurate) && !Has(&TPlasticPointKind::Accurate);
}
