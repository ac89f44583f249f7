#include "imaging/core/layers/section_divider_layer.h"

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"

namespace Tamarind {
namespace {

using Kind = SectionDividerLayer::Kind;

constexpr uint32_t kKey = FourCC("lsct");

}  // namespace

void SectionDividerLayer::SetKind(Kind kind) {
  const bool was_folder = IsFolder();
  kind_ = kind;
  // Opening or closing a folder changes no pixel; turning it into an end regroups the layers.
  const bool regrouped = IsFolder() != was_folder;
  Invalidate(regrouped ? GetImageRect() : GRect{}, regrouped, regrouped, ChangeReason::kWholeLayer);
}

uint32_t SectionDividerLayer::AdditionalInfoKey() const { return kKey; }

void SectionDividerLayer::WriteRecordData(SWriteStream& stream) const {
  stream.WriteLong(int32_t(kind_));
  if (kind_ == Kind::kGroupEnd) return;
  const BlendModeKey mode = BlendModeToKey(GetBlendMode());
  stream.WriteLong(int32_t(mode.signature));
  stream.WriteLong(int32_t(mode.key));
}

bool SectionDividerLayerFactory::KnowsKey(uint32_t key) const { return key == kKey; }

std::unique_ptr<CLayer> SectionDividerLayerFactory::ReadLayer(const LayerBasics& basics, uint32_t /*key*/,
                                                              SReadStream& data) const {
  const Kind kind = data.GetRemaining() >= 4 ? Kind(data.ReadLong()) : Kind::kOpenFolder;
  auto divider = std::make_unique<SectionDividerLayer>(kind, basics.color_space, basics.name, basics.id);
  if (kind != Kind::kGroupEnd && data.GetRemaining() >= 8)
    divider->SetBlendMode(KeyToBlendMode({.signature = data.ReadULong(), .key = data.ReadULong()}));
  return divider;
}

void InitSectionDividerLayer() {
  static const SectionDividerLayerFactory factory;
  RegisterLayerFactory(factory);
}

}  // namespace Tamarind
