/*
 * Makes fill layers from records and answers reads of their pixels by computing them. The factory
 * picks a generator by key, lets it read its descriptor and only then gives it to a layer, which
 * holds it as a constant. Reads are clipped to the layer's bounds before the generator fills what
 * is left. The bounds that the masks leave are remembered behind a mutex, together with the state
 * they were computed from.
 */
#include "imaging/colors/layers/generated_layer.h"

#include "foundation/exceptions.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {
namespace {

// Has to accept the same keys as KnowsKey; one added only there would end in the exception.
std::shared_ptr<LayerContentGenerator> MakeGenerator(uint32_t key) {
  if (key == SolidColorGenerator::kKey) return std::make_shared<SolidColorGenerator>();
  if (key == GradientGenerator::kKey) return std::make_shared<GradientGenerator>();
  if (key == PatternGenerator::kKey) return std::make_shared<PatternGenerator>();
  NanoTrellis::ThrowOperationFailedText("$$$/Err/GeneratedLayer/UnknownGeneratedLayer=Unknown generated layer type.");
}

}  // namespace

GeneratedLayer::GeneratedLayer(const LayerBasics& basics, std::shared_ptr<const LayerContentGenerator> generator)
    : RecordLayer(LayerType::kFill, basics), generator_(std::move(generator)) {
  if (!generator_) NanoTrellis::ThrowNullPointerException();
}

Color GeneratedLayer::GetSolidColor() const {
  const auto* solid = dynamic_cast<const SolidColorGenerator*>(generator_.get());
  return solid ? solid->GetColor() : Color();
}

void GeneratedLayer::SetSolidColor(const Color& color) {
  // Puts a new generator in place of the old, of whatever kind, so that copies of the layer which
  // share the old one keep their content.
  ChangeLayer(ChangeReason::kWholeLayer, [&] { generator_ = std::make_shared<const SolidColorGenerator>(color); });
}

void GeneratedLayer::LinkPattern(const VDPatternList& patterns) {
  if (auto linked = generator_->WithPatternOf(patterns)) generator_ = std::move(linked);
}

bool GeneratedLayer::Shape::IsSameAs(const Shape& other) const {
  return mask.SharesBodyWith(other.mask) && mask.GetBounds() == other.mask.GetBounds() &&
         mask_default == other.mask_default && vector_mask == other.vector_mask && settings == other.settings &&
         canvas == other.canvas && is_background == other.is_background;
}

GRect GeneratedLayer::GetShapeBounds() const {
  Shape shape{GetLayerMask(), GetLayerMaskDefaultColor(), GetVectorMask(), GetSettings(), GetBounds(), IsBackground()};
  const std::scoped_lock lock(memo_.mutex);
  // The lock is held while the bounds are computed, so a second thread waits and then reuses them.
  // The shape is stored last: if ComputeBounds throws, the old pair still matches.
  if (!memo_.shape || !memo_.shape->IsSameAs(shape)) {
    memo_.bounds = ComputeBounds(/*skip_extensions=*/true, /*tight=*/true);
    memo_.shape = std::move(shape);
  }
  return memo_.bounds;
}

GRect GeneratedLayer::GetPixelBounds(const CLayerSettings& settings) const {
  // If the settings have the origin (10, 5) and the layer has (0, 0), the bounds move by (-10,
  // -5).
  return GetBounds().MovedBy(GetOrigin() - settings.Origin());
}

void GeneratedLayer::GetTile(ImageTile& tile) const {
  const GRect inside = tile.GetBounds().Intersection(GetBounds());
  // Only a tile that reaches over the edge needs clearing, as the generator fills just the inside
  // part.
  if (inside != tile.GetBounds()) tile.Clear();
  if (inside.IsEmpty()) return;
  ImageTile part = tile.GetPart(inside);
  generator_->FillTile(*this, part);
}

void GeneratedLayer::GetChannelBuffer(ChannelBuffer& buffer, int channel) const {
  if (GetBounds().Contains(buffer.GetBounds())) return generator_->FillChannel(*this, buffer, channel);
  buffer.SetConstant(channel == kAlphaChannel ? 0 : 255);
  const GRect inside = buffer.GetBounds().Intersection(GetBounds());
  if (inside.IsEmpty()) return;
  ChannelBuffer part = buffer.GetPartForWriting(inside);
  generator_->FillChannel(*this, part, channel);
  // The generator may leave the part constant, which the outer buffer wouldn't learn; this puts
  // the values into its pixels.
  part.Materialize();
}

void GeneratedLayer::WriteRecordData(SWriteStream& stream) const {
  // Since this is the descriptor as it was read, entries that no generator understands survive
  // until the settings change.
  WriteActionDescriptor(stream, generator_->GetDescriptor());
}

bool GeneratedLayerFactory::KnowsKey(uint32_t key) const {
  return key == SolidColorGenerator::kKey || key == GradientGenerator::kKey || key == PatternGenerator::kKey;
}

std::unique_ptr<CLayer> GeneratedLayerFactory::ReadLayer(const LayerBasics& basics, uint32_t key,
                                                         SReadStream& data) const {
  const std::shared_ptr<LayerContentGenerator> generator = MakeGenerator(key);
  generator->ReadDescriptor(ReadActionDescriptor(data));
  return std::make_unique<GeneratedLayer>(basics, generator);
}

void InitGeneratedLayer() {
  static const GeneratedLayerFactory factory;
  RegisterLayerFactory(factory);
}

}  // namespace Tamarind
