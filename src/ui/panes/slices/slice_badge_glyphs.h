// The digits and signs on the badges of slices.
#pragma once

#include <cstdint>

#include "foundation/values/native_quad_buffer.h"
#include "imaging/editing/blend_rect.h"
#include "ui/panes/slices/slice_display_settings.h"

// A picture of the plug-in that holds a row of equally wide glyphs as its alpha.
class GlyphStrip {
 public:
  GlyphStrip(const char* resource_name, int32_t cell_count);

  int32_t GetCellWidth() const { return cell_width_; }
  int32_t GetHeight() const { return picture_.GetBounds().Height(); }
  ConstBytePlane GetMask(int32_t cell) const;

 private:
  NativeQuadBuffer picture_;
  int32_t cell_width_ = 0;
};

// The cells of the strip of kinds.
enum class SliceKindGlyph : int32_t { kImage, kNoImage, kTable, kLayer, kMarkup, kCount };

struct BadgeGlyphs {
  GlyphStrip digits;
  GlyphStrip kinds;
  GlyphStrip link;
};

const BadgeGlyphs& GetBadgeGlyphs(BadgeSize size);  // read when first asked for
