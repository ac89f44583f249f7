// What fill layers are filled with: a colour, a gradient or a pattern.
#pragma once

#include <cstdint>
#include <memory>

#include "foundation/text/four_char_code.h"
#include "foundation/values/value.h"
#include "imaging/core/styles/effect_paints.h"

namespace Tamarind {

class ChannelBuffer;
class GeneratedLayer;
class ImageTile;

enum class GeneratorKind : int32_t { kSolidColor = 0, kPattern = 1, kGradient = 2 };

// A generator keeps the descriptor that it was read from, with all that we don't understand in it, until its settings
// change. Layers hold generators as constants; then any number of threads may fill with one.
class LayerContentGenerator {
 public:
  virtual ~LayerContentGenerator() = default;

  virtual uint32_t GetKey() const = 0;  // of its record
  virtual GeneratorKind GetKind() const = 0;
  virtual bool IsOpaque(const GeneratedLayer& layer) const = 0;
  virtual bool DependsOnLayerBounds() const { return false; }         // and so on the layer's masks
  virtual void CollectPatterns(VDPatternList& /*patterns*/) const {}  // of which the descriptor holds only the names
  // A copy that holds the pixels of its pattern; null when it needs none or the list lacks it.
  virtual std::shared_ptr<const LayerContentGenerator> WithPatternOf(const VDPatternList&) const { return nullptr; }

  // The content has no edge. Channel -1 is the opacity; the buffer may be left constant.
  virtual void FillTile(const GeneratedLayer& layer, ImageTile& tile) const = 0;
  virtual void FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const = 0;

  const ValueDictionary& GetDescriptor() const { return descriptor_; }
  // A void value keeps the settings and describes them anew. One of the wrong type inside fails an assertion.
  void ReadDescriptor(const Value& value);

 private:
  virtual void ReadSettings(const ValueDictionary& descriptor) = 0;
  virtual void WriteSettings(ValueDictionary& descriptor) const = 0;

  ValueDictionary descriptor_;
};

class SolidColorGenerator final : public LayerContentGenerator {
 public:
  static constexpr uint32_t kKey = FourCC("SoCo");

  explicit SolidColorGenerator(const Color& color = {}) { SetColor(color); }

  const Color& GetColor() const { return color_; }
  void SetColor(const Color& color);

  uint32_t GetKey() const override { return kKey; }
  GeneratorKind GetKind() const override { return GeneratorKind::kSolidColor; }
  bool IsOpaque(const GeneratedLayer&) const override { return true; }
  void FillTile(const GeneratedLayer& layer, ImageTile& tile) const override;
  void FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const override;

 private:
  void ReadSettings(const ValueDictionary& descriptor) override;
  void WriteSettings(ValueDictionary& descriptor) const override;

  Color color_;
};

class GradientGenerator final : public LayerContentGenerator {
 public:
  static constexpr uint32_t kKey = FourCC("GdFl");

  GradientGenerator();  // from left to right, without stops
  GradientGenerator(const GradientPaint& paint, bool dither);

  uint32_t GetKey() const override { return kKey; }
  GeneratorKind GetKind() const override { return GeneratorKind::kGradient; }
  bool IsOpaque(const GeneratedLayer&) const override { return paint_.gradient.IsOpaque(); }
  bool DependsOnLayerBounds() const override { return paint_.align; }
  void FillTile(const GeneratedLayer& layer, ImageTile& tile) const override;
  void FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const override;

 private:
  void ReadSettings(const ValueDictionary& descriptor) override;
  void WriteSettings(ValueDictionary& descriptor) const override;

  GradientPaint paint_;
  bool dither_;
};

// A pattern without pixels stands for the one of the image's list; where that lacks it, the fill is transparent.
class PatternGenerator final : public LayerContentGenerator {
 public:
  static constexpr uint32_t kKey = FourCC("PtFl");

  explicit PatternGenerator(const PatternPaint& paint = {});

  uint32_t GetKey() const override { return kKey; }
  GeneratorKind GetKind() const override { return GeneratorKind::kPattern; }
  bool IsOpaque(const GeneratedLayer& layer) const override;
  void CollectPatterns(VDPatternList& patterns) const override { AddPattern(patterns, paint_.pattern); }
  std::shared_ptr<const LayerContentGenerator> WithPatternOf(const VDPatternList& patterns) const override;
  void FillTile(const GeneratedLayer& layer, ImageTile& tile) const override;
  void FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const override;

 private:
  const VDPattern& GetPattern(const GeneratedLayer& layer) const;
  EffectsPoint GetOrigin(const GeneratedLayer& layer) const;
  double GetScale() const;
  void ReadSettings(const ValueDictionary& descriptor) override;
  void WriteSettings(ValueDictionary& descriptor) const override;

  PatternPaint paint_;
};

}  // namespace Tamarind
