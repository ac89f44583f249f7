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
    {export_terms::kInterlaced, &TargetSettingsFields::interlaced},
    {export_terms::kAutoReduce, &TargetSettingsFields::auto_reduce},
    {export_terms::kOptimized, &TargetSettingsFields::optimized},
    {export_terms::kEmbedProfile, &TargetSettingsFields::embed_icc_profile},
};

struct NumberTerm {
  uint32_t key;
  int32_t TargetSettingsFields::*field;
};
inline constexpr NumberTerm kNumberTerms[] = {
    {export_terms::kColors, &TargetSettingsFields::num_colors},
    {export_terms::kDitherAmount, &TargetSettingsFields::dither_percent},
    {export_terms::kWebShift, &TargetSettingsFields::web_shift_percent},
    {export_terms::kTransparencyDitherAmount, &TargetSettingsFields::transparency_dither_amount},
    {export_terms::kLossy, &TargetSettingsFields::lossy},
    {export_terms::kQuality, &TargetSettingsFields::quality},
};

struct MatteTerm {
  uint32_t key;
  uint8_t NativeQuad::*component;
};
inline constexpr MatteTerm kMatteTerms[] = {
    {export_terms::kMatteRed, &NativeQuad::red},
    {export_terms::kMatteGreen, &NativeQuad::green},
    {export_terms::kMatteBlue, &NativeQuad::blue},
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
    {Zone::kQuality, export_terms::kQualityChannel, export_terms::kQualityFloor, export_terms::kQualityStrength,
     export_terms::kQualityEmphasizeText, export_terms::kQualityEmphasizeVectors},
    {Zone::kHistogramWeight, export_terms::kReductionChannel, 0, 0, export_terms::kReductionEmphasizeText,
     export_terms::kReductionEmphasizeVectors},
    {Zone::kDither, export_terms::kDitherChannel, export_terms::kDitherFloor, export_terms::kDitherStrength,
     export_terms::kDitherEmphasizeText, export_terms::kDitherEmphasizeVectors},
    {Zone::kLossiness, export_terms::kLossyChannel, export_terms::kLossyFloor, export_terms::kLossyStrength,
     export_terms::kLossyEmphasizeText, export_terms::kLossyEmphasizeVectors},
};

inline const export_terms::Term& FindTerm(uint32_t key) {
  return *std::ranges::find(export_terms::kSettings, key, &export_terms::Term::key);
}
