#pragma once

#include <memory>
#include <mutex>
#include <optional>

#include "imaging/colors/layers/content_generators.h"
#include "imaging/core/layers/record_layer.h"

namespace Tamarind {

// A fill layer: it covers its image with content that is computed whenever it is read, and gets its shape from its
// masks. Copies share the generator.
class GeneratedLayer final : public RecordLayer {
 public:
  // Without a generator it raises a NullPointerException.
  GeneratedLayer(const LayerBasics& basics, std::shared_ptr<const LayerContentGenerator> generator);

  GeneratorKind GetGeneratorKind() const { return generator_->GetKind(); }
  bool IsOpaque() const { return generator_->IsOpaque(*this); }
  bool DependsOnLayerBounds() const { return generator_->DependsOnLayerBounds(); }
  void CollectPatterns(VDPatternList& patterns) const { generator_->CollectPatterns(patterns); }
  void LinkPattern(const VDPatternList& patterns);  // so that it also has it in another image
  Color GetSolidColor() const;                      // black for the other kinds
  void SetSolidColor(const Color& color);

  // What its masks leave of it. The mask is scanned once after each change, not for each tile.
  GRect GetShapeBounds() const;

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<GeneratedLayer>(*this); }
  LayerType GetLayerType() const override { return LayerType::kFill; }
  GRect GetPixelBounds(const CLayerSettings& settings) const override;  // the fill doesn't move with its origin
  bool IsEmpty() const override { return false; }
  bool HasPixels() const override { return true; }
  void GetTile(ImageTile& tile) const override;
  void GetChannelBuffer(ChannelBuffer& buffer, int channel) const override;
  uint32_t AdditionalInfoKey() const override { return generator_->GetKey(); }

 private:
  // All that the bounds follow from. Since this shares the mask's pixels, writing to the mask gives it others.
  struct Shape {
    Channel mask;
    uint8_t mask_default;
    VDPathRef vector_mask;
    CLayerSettings settings;
    GRect canvas;
    bool is_background;

    bool IsSameAs(const Shape& other) const;
  };

  struct ShapeMemo {
    ShapeMemo() = default;
    ShapeMemo(const ShapeMemo&) {}
    ShapeMemo& operator=(const ShapeMemo&) { return *this; }

    std::mutex mutex;
    std::optional<Shape> shape;
    GRect bounds;
  };

  void WriteRecordData(SWriteStream& stream) const override;

  std::shared_ptr<const LayerContentGenerator> generator_;
  mutable ShapeMemo memo_;
};

// A key that it doesn't accept raises an OperationFailedException.
class GeneratedLayerFactory final : public RecordLayerFactory {
 public:
  LayerType GetLayerType() const override { return LayerType::kFill; }

 private:
  bool KnowsKey(uint32_t key) const override;
  std::unique_ptr<CLayer> ReadLayer(const LayerBasics& basics, uint32_t key, SReadStream& data) const override;
};

void InitGeneratedLayer();  // registers the factory

}  // namespace Tamarind
