#include "ui/panes/slices/slice_badge_glyphs.h"

#include "foundation/exceptions.h"
#include "foundation/png/ui_png_reader.h"
#include "foundation/streams/memory_port.h"
#include "foundation/text/four_char_code.h"
#include "platform/resources.h"

GlyphStrip::GlyphStrip(const char* resource_name, int32_t cell_count) {
  const auto file = platform::FindResource(FourCC("PNGf"), resource_name);
  NanoTrellis::Require(file.has_value());
  StaticRamFile port(*file);
  ReadPNGToNativeQuadBuffer(port, picture_);
  cell_width_ = picture_.GetBounds().Width() / cell_count;
}

ConstBytePlane GlyphStrip::GetMask(int32_t cell) const {
  constexpr ptrdiff_t kStep = sizeof(NativeQuad);
  return {&picture_.At({cell * cell_width_, 0}).alpha, picture_.GetBounds().Width() * kStep, kStep};
}

const BadgeGlyphs& GetBadgeGlyphs(BadgeSize size) {
  constexpr auto kKinds = int32_t(SliceKindGlyph::kCount);
  if (size == BadgeSize::kLarge) {
    static const BadgeGlyphs large{
        {"SliceDigitsLarge.png", 10}, {"SliceTypesLarge.png", kKinds}, {"SliceLinkLarge.png", 1}};
    return large;
  }
  static const BadgeGlyphs small{
      {"SliceDigitsSmall.png", 10}, {"SliceTypesSmall.png", kKinds}, {"SliceLinkSmall.png", 1}};
  return small;
}
