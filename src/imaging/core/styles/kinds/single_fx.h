#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "imaging/geometry/fixed_point.h"
#include "imaging/suites/blend_mode.h"

class Value;
class ValueDictionary;

enum class EffectState : int32_t {
  kAbsent = 0,  // no part of the layer's style
  kOff = 1,
  kOn = 2,
};

// How a glow or a bevel finds its way from the edge: by blurring, or by measuring the distance.
enum class EffectTechnique : int32_t { kSofter = 1, kPrecise = 2, kSlopeLimit = 3 };

inline constexpr int32_t kMaxEffectSize = 250;  // pixels
inline constexpr int32_t kMaxEffectDistance = 30000;
inline constexpr Fixed kHundredPercent = LongToFixed(100);

// Settings stay as a file had them. Bounds and drawing read them through these limits.
constexpr Fixed ClampEffectSize(Fixed size) { return std::clamp(size, 0, LongToFixed(kMaxEffectSize)); }
constexpr Fixed ClampEffectDistance(Fixed distance) { return std::clamp(distance, 0, LongToFixed(kMaxEffectDistance)); }
constexpr Fixed ClampEffectChoke(Fixed choke) { return std::clamp(choke, 0, kHundredPercent); }

// The range within which setters and tweening keep a number. They store it with single precision.
struct SettingRange {
  double minimum;
  double maximum;

  Fixed Store(double value) const { return DoubleToFixed(float(std::fmin(std::fmax(value, minimum), maximum))); }
  static double Load(Fixed value) { return FixedToDouble(value); }
};
inline constexpr SettingRange kSizeRange{0, kMaxEffectSize};
inline constexpr SettingRange kSatinSizeRange{0, 100};
inline constexpr SettingRange kDistanceRange{0, kMaxEffectDistance};
inline constexpr SettingRange kAngleRange{-180, 180};
inline constexpr SettingRange kDepthRange{1, 1000};
inline constexpr SettingRange kAnyRange{-32768, 32768};

// What the ten effects have in common. Each is a plain value: `==` compares every setting, and `RendersSameAs` only
// those that show. Lengths are pixels and angles degrees; a byte that stands for a percentage has 255 for 100 %.
struct SingleFX {
  virtual ~SingleFX() = default;

  bool IsOn() const { return state == EffectState::kOn; }
  virtual bool IsActive() const { return IsOn() && opacity != 0; }  // whether it changes any pixel
  void SetEnabled(bool on);                                         // switched off, an absent effect stays absent

  // An absent key leaves its setting alone, unless the effect says otherwise, and so does the name of a choice that
  // we don't know. A value of the wrong type fails an assertion.
  virtual void ReadDescriptor(const ValueDictionary& descriptor);
  virtual void WriteDescriptor(ValueDictionary& descriptor) const;

  friend bool operator==(const SingleFX&, const SingleFX&) = default;

  EffectState state = EffectState::kAbsent;
  BlendMode mode;
  uint8_t opacity;

 protected:
  SingleFX(uint8_t initial_opacity, BlendMode initial_mode) : mode(initial_mode), opacity(initial_opacity) {}
  SingleFX(const SingleFX&) = default;
  SingleFX& operator=(const SingleFX&) = default;

  void ReadState(const ValueDictionary& descriptor);
  void WriteState(ValueDictionary& descriptor) const;

  // Inactive effects are all alike. Active ones need the same mode and opacity, and `details_same` for the rest.
  template <class Predicate>
  bool RendersSameGiven(const SingleFX& other, Predicate details_same) const {
    if (!IsActive() || !other.IsActive()) return IsActive() == other.IsActive();
    return mode == other.mode && opacity == other.opacity && details_same();
  }
};

Value MakeEffectDescriptor(const SingleFX& effect);
