#include "ui/panes/slices/slice_badge.h"

#include <string>
#include <vector>

#include "document/host_services.h"
#include "ui/panes/slices/line_colors.h"
#include "ui/panes/slices/slice_badge_glyphs.h"
#include "webdoc/slices/slice_list.h"

namespace {

constexpr int32_t kSignPadding = 2;
constexpr int32_t kBoxGap = 1;

struct Box {
  const GlyphStrip* strip;
  std::vector<int32_t> cells;
  int32_t padding;  // left and right

  int32_t GetWidth() const { return int32_t(cells.size()) * strip->GetCellWidth() + 2 * padding; }
};

SliceKindGlyph GetKindGlyph(const Vireo::Slice& slice) {
  if (slice.GetOrigin() == ESliceOrigin::kLayer) return SliceKindGlyph::kLayer;
  if (slice.GetType() != ESliceType::kNoImage) return SliceKindGlyph::kImage;
  const HostServices* host = HostServices::GetInstance();
  const bool is_markup = slice.GetCellTextIsHTML() && host && host->GetHostKind() == HostKind::kLayerEditor;
  return is_markup ? SliceKindGlyph::kMarkup : SliceKindGlyph::kNoImage;
}

bool IsLinked(const Vireo::Slice& slice, const Vireo::SliceList& slices) {
  const auto group = slices.GetSliceIDs().find(slice.GetGroupID());
  return group != slices.GetSliceIDs().end() && group->second.size() > 1;
}

BadgeColors GetColors(const Vireo::Slice& slice, bool is_linked) {
  if (slice.IsAutomatic() || slice.GetGroupID() == kDefaultSliceGroup) return GetAutomaticBadgeColors();
  return is_linked ? GetLinkedBadgeColors(int64_t(slice.GetGroupID().value) - 1) : GetUnlinkedBadgeColors();
}

std::vector<int32_t> GetDigits(int32_t number) {
  std::vector<int32_t> digits(number < 10 ? 1 : 0);
  for (char digit : std::to_string(number)) digits.push_back(digit - '0');
  return digits;
}

void DrawBox(const Box& box, BadgeColors colors, const QuadPixels& pixels) {
  FillQuadRect(pixels, colors.box);
  const GlyphStrip& strip = *box.strip;
  GRect place =
      GRect::FromSize(strip.GetCellWidth(), strip.GetHeight())
          .MovedBy(pixels.bounds.Origin() + GPoint{box.padding, (pixels.bounds.Height() - strip.GetHeight()) / 2});
  for (int32_t cell : box.cells) {
    if (pixels.bounds.Contains(place))
      BlendRectDispatch(place, colors.glyph, strip.GetMask(cell), pixels.At(place.Origin()), pixels.row_bytes,
                        BlendMode::kNormal, false);
    place.Offset({strip.GetCellWidth(), 0});
  }
}

}  // namespace

void DrawSliceBadge(const Vireo::Slice& slice, const Vireo::SliceList& slices, const GRect& rect, BadgeSize size,
                    uint8_t opacity, const QuadPixels& pixels) {
  if (slice.GetSliceNumber() < 0 || size == BadgeSize::kNone || opacity == 0) return;
  const BadgeGlyphs& glyphs = GetBadgeGlyphs(size);
  const int32_t padding = size == BadgeSize::kLarge ? 3 : 2;
  const bool is_linked = IsLinked(slice, slices);
  std::vector<Box> boxes{{&glyphs.digits, GetDigits(slice.GetSliceNumber()), padding},
                         {&glyphs.kinds, {int32_t(GetKindGlyph(slice))}, kSignPadding}};
  if (is_linked) boxes.push_back({&glyphs.link, {0}, kSignPadding});

  const QuadPixels room = pixels.Clipped(rect);
  GPoint corner = rect.Origin() + GPoint{1, 1};
  std::vector<NativeQuad> scratch;
  for (const Box& box : boxes) {
    const GRect place = GRect::FromSize(box.GetWidth(), glyphs.digits.GetHeight() + 2 * padding).MovedBy(corner);
    corner.x = place.right + kBoxGap;
    if (!place.Overlaps(room.bounds)) continue;
    scratch.resize(size_t(place.Area()));
    const auto drawn = QuadPixels::Packed(place, scratch.data());
    DrawBox(box, GetColors(slice, is_linked), drawn);
    ScaleAlphaByOpacity(drawn, opacity);
    CompositeOverChannels(drawn, room);
  }
}
