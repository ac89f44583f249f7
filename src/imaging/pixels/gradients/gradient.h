#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/text/unicode_string.h"
#include "imaging/pixels/colors/color.h"
#include "imaging/pixels/gradients/gradient_ramp.h"

namespace Tamarind {

// The numbers of these three are those of stored files.
enum class GradientForm : int32_t { kCustomStops = 0, kColorNoise = 1 };
enum class GradientStopType : int32_t { kUser = 0, kForeground = 1, kBackground = 2 };
enum class GradientStyle : int32_t {
  kLinear = 1,
  kRadial = 2,
  kAngle = 3,
  kReflected = 4,
  kDiamond = 5,
  kShapeBurst = 6,  // follows an edge, so only strokes can draw it
};

// A location runs from 0 to 1 along the gradient. A midpoint says at what fraction of the segment that *ends* at its
// stop the two neighbours are mixed evenly.
struct GradientColorStop {
  double location = 0;
  double midpoint = 0.5;
  Color color{};
  GradientStopType type = GradientStopType::kUser;

  friend bool operator==(const GradientColorStop&, const GradientColorStop&) = default;
};

struct GradientTransparencyStop {
  double location = 0;
  double midpoint = 0.5;
  uint8_t opacity = 255;

  friend bool operator==(const GradientTransparencyStop&, const GradientTransparencyStop&) = default;
};

// What a gradient of colour noise is made from.
struct GradientNoise {
  static constexpr int32_t kRoughest = 4096;
  static constexpr uint16_t kFullRange = 32768;
  using Limits = std::array<uint16_t, 4>;  // the three channels of the colour model, then opacity

  int32_t random_seed = 0;
  bool show_transparency = false;
  bool vector_colors = true;  // the channels are limited together, which keeps them from sticking to their ends
  int32_t roughness = kRoughest / 2;
  ColorCode color_model = ColorCode::kRGB;  // or HSB or Lab
  Limits minimum{};
  Limits maximum{kFullRange, kFullRange, kFullRange, kFullRange};

  friend bool operator==(const GradientNoise&, const GradientNoise&) = default;
};

// A run of colours and opacities, given by stops or made up from noise: the paint of gradient fills, maps and effects.
// Copies share one body until one of them is changed. Any number of threads may ask one gradient for ramps.
class Gradient {
 public:
  static constexpr int16_t kSmoothest = 4096;
  using ColorStops = std::vector<GradientColorStop>;
  using TransparencyStops = std::vector<GradientTransparencyStop>;

  Gradient();  // without stops; its noise is seeded by the clock
  Gradient(const Color& first, const Color& last);
  Gradient(const Color& first, const Color& last, GradientStopType first_type, GradientStopType last_type,
           const NanoTrellis::UnicodeString& name);
  explicit Gradient(const Color& color);  // fades from opaque to clear

  // Transparency stops don't count between opaque gradients, nor noise settings between gradients of stops.
  friend bool operator==(const Gradient& a, const Gradient& b);
  // The same, but names don't count, and colours are equal when they give the same pixels.
  bool EqualsInColorSpace(const Gradient& other, const ColorSpace* space) const;

  const NanoTrellis::UnicodeString& GetName() const { return rep_->name; }
  void SetName(const NanoTrellis::UnicodeString& name) { Change().name = name; }
  GradientForm GetForm() const { return rep_->form; }
  bool IsNoise() const { return rep_->form == GradientForm::kColorNoise; }
  void SetForm(GradientForm form);
  int16_t GetSmoothness() const { return rep_->smoothness; }  // 0 blends in straight lines
  void SetSmoothness(int16_t smoothness) { Change().smoothness = smoothness; }

  // Stops are kept in the order of their locations, a later one behind those that it coincides with. An index outside
  // the list is ignored by the two Set…Stop, and fails an assertion elsewhere.
  const ColorStops& GetColorStops() const { return rep_->color_stops; }
  int32_t GetColorStopCount() const { return int32_t(rep_->color_stops.size()); }
  const GradientColorStop& GetColorStop(int32_t index) const;
  bool HasColorStopAt(double location) const;
  void AddColorStop(const GradientColorStop& stop);
  void SetColorStop(int32_t index, const GradientColorStop& stop);
  void RemoveColorStop(int32_t index);
  void SetColorStops(ColorStops stops);

  const TransparencyStops& GetTransparencyStops() const { return rep_->transparency_stops; }
  int32_t GetTransparencyStopCount() const { return int32_t(rep_->transparency_stops.size()); }
  const GradientTransparencyStop& GetTransparencyStop(int32_t index) const;
  bool HasTransparencyStopAt(double location) const;
  void AddTransparencyStop(const GradientTransparencyStop& stop);
  void SetTransparencyStop(int32_t index, const GradientTransparencyStop& stop);
  void RemoveTransparencyStop(int32_t index);
  void SetTransparencyStops(TransparencyStops stops);

  void ResolveColorTypes();  // foreground stops become white, background stops black

  const GradientNoise& GetNoise() const { return rep_->noise; }
  void SetNoise(const GradientNoise& noise) { Change().noise = noise; }
  void SetRandomSeed(int32_t seed) { Change().noise.random_seed = seed; }
  void SetRoughness(int32_t roughness) { Change().noise.roughness = roughness; }
  void SetVectorColors(bool on) { Change().noise.vector_colors = on; }
  void SetShowTransparency(bool on) { Change().noise.show_transparency = on; }
  void SetColorModel(ColorCode model) { Change().noise.color_model = model; }
  void SetMinimum(int channel, uint16_t value);
  void SetMaximum(int channel, uint16_t value);

  bool IsOpaque() const;
  bool UsesForegroundOrBackground() const;
  bool IsSolidColor() const;
  Color GetFirstColor() const;           // black without stops
  Color GetRepresentativeColor() const;  // the same, and black for noise
  bool IsOpaqueToTransparentFade(bool reversed) const;
  bool AllColorsConvertibleTo(ColorCode code) const;
  bool HasManyColorStops() const;  // more than a plain blend of two
  bool HasManyTransparencyStops() const;

  // The ramp of a colour channel of `space`, or of opacity (-1, for which `space` may be null). It is built once and
  // outlasts changes of the gradient. Files may hold any number of stops: one gives its value everywhere, and no colour
  // stop gives black.
  std::shared_ptr<const GradientRamp> GetRamp(bool reverse, int channel, const ColorSpace* space) const;
  GradientRamp256 GetRamp256(bool reverse, int channel, const ColorSpace* space) const;

 private:
  struct Rep {
    GradientForm form = GradientForm::kCustomStops;
    GradientNoise noise;
    NanoTrellis::UnicodeString name;
    int16_t smoothness = kSmoothest;
    ColorStops color_stops;
    TransparencyStops transparency_stops;
    mutable GradientRampCache ramp_cache;
  };

  Rep& Change();  // a body of its own, without ramps
  bool EqualsButForColorsAndName(const Gradient& other) const;

  SharedHandle<Rep> rep_;
};

}  // namespace Tamarind
