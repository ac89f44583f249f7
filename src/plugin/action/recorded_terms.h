#pragma once

#include <algorithm>

#include "api/export_terms.h"
#include "target_settings/target_settings.h"

// Where the terms of a recording stand in the settings of a target. The reader and the writer of recordings share it.

struct BooleanTerm {
  uint32_t key;
  bool TargetSettingsFields::*field;
};
inline constexpr BooleanTerm kBooleanTerms[] = {
    {kVDKeyInterlaced, &TargetSettingsFields::interlaced},
    {kVDKeyAutoReduce, &TargetSettingsFields::auto_reduce},
    {kVDKeyOptimized, &TargetSettingsFields::optimized},
    {kVDKeyEmbedProfile, &TargetSettingsFields::embed_icc_profile},
};

struct NumberTerm {
  uint32_t key;
  int32_t TargetSettingsFields::*field;
};
inline constexpr NumberTerm kNumberTerms[] = {
    {kVDKeyColors, &TargetSettingsFields::num_colors},
    {kVDKeyDitherAmount, &TargetSettingsFields::dither_percent},
    {kVDKeyWebShift, &TargetSettingsFields::web_shift_percent},
    {kVDKeyTransparencyDitherAmount, &TargetSettingsFields::transparency_dither_amount},
    {kVDKeyLossy, &TargetSettingsFields::lossy},
    {kVDKeyQuality, &TargetSettingsFields::quality},
};

struct MatteTerm {
  uint32_t key;
  uint8_t NativeQuad::*component;
};
inline constexpr MatteTerm kMatteTerms[] = {
    {kVDKeyMatteRed, &NativeQuad::red},
    {kVDKeyMatteGreen, &NativeQuad::green},
    {kVDKeyMatteBlue, &NativeQuad::blue},
};

// A zone's channel is recorded by its name. The strength is what the user sees in place of the floor; it is only
// written. 0 stands for a key that there isn't.
struct ZoneTerms {
  Zone zone;
  uint32_t channel;
  uint32_t floor;
  uint32_t strength;
  uint32_t emphasize_text;
  uint32_t emphasize_vectors;
};
inline constexpr ZoneTerms kZoneTerms[] = {
    {Zone::kQuality, kVDKeyQualityChannel, kVDKeyQualityFloor, kVDKeyQualityStrength, kVDKeyQualityEmphasizeText,
     kVDKeyQualityEmphasizeVectors},
    {Zone::kHistogramWeight, kVDKeyReductionChannel, 0, 0, kVDKeyReductionEmphasizeText,
     kVDKeyReductionEmphasizeVectors},
    {Zone::kDither, kVDKeyDitherChannel, kVDKeyDitherFloor, kVDKeyDitherStrength, kVDKeyDitherEmphasizeText,
     kVDKeyDitherEmphasizeVectors},
    {Zone::kLossiness, kVDKeyLossyChannel, kVDKeyLossyFloor, kVDKeyLossyStrength, kVDKeyLossyEmphasizeText,
     kVDKeyLossyEmphasizeVectors},
};

inline const export_terms::Term& FindSetting(uint32_t key) {
  return *std::ranges::find(export_terms::kSettings, key, &export_terms::Term::key);
}
