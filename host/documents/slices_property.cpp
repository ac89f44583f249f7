#include "host/documents/slices_property.h"

namespace {

constexpr uint32_t kVersion = 6;
constexpr uint32_t kAutomatic = 0;
constexpr uint32_t kMadeOfLayer = 1;
constexpr uint32_t kDrawnByUser = 2;
constexpr uint32_t kHasText = 0;
constexpr uint32_t kHasImage = 1;

std::string NameWithoutExtension(const std::string& name) { return std::filesystem::path(name).stem(); }

void PutSlice(BigEndianWriter& out, const Slice& slice) {
  out.Put32(uint32_t(slice.id));
  out.Put32(uint32_t(slice.group));
  out.Put32(kDrawnByUser);
  out.PutUTF16(slice.name);
  out.Put32(slice.has_image ? kHasImage : kHasText);
  out.Put32(uint32_t(slice.left));
  out.Put32(uint32_t(slice.top));
  out.Put32(uint32_t(slice.left + slice.width));
  out.Put32(uint32_t(slice.top + slice.height));
  out.PutUTF16(slice.link);
  out.PutUTF16(slice.target);
  out.PutUTF16(slice.message);
  out.PutUTF16(slice.alt);
  out.Put8(1);  // the text may hold markup
  out.PutUTF16(slice.text);
  out.Put32(slice.horizontal_alignment);
  out.Put32(slice.vertical_alignment);
  out.Put32(slice.background);
}

std::string GetText(BigEndianReader& in) { return ToUTF8(in.GetUTF16()); }

// Answers the origin, too.
std::pair<Slice, uint32_t> GetSlice(BigEndianReader& in) {
  Slice slice;
  slice.id = int(in.Get32());
  slice.group = int(in.Get32());
  const uint32_t origin = in.Get32();
  if (origin == kMadeOfLayer) in.Get32();
  slice.name = GetText(in);
  slice.has_image = in.Get32() != kHasText;
  slice.left = int(in.Get32());
  slice.top = int(in.Get32());
  slice.width = int(in.Get32()) - slice.left;
  slice.height = int(in.Get32()) - slice.top;
  for (std::string* text : {&slice.link, &slice.target, &slice.message, &slice.alt}) *text = GetText(in);
  in.Get8();
  slice.text = GetText(in);
  for (uint32_t* number : {&slice.horizontal_alignment, &slice.vertical_alignment, &slice.background})
    *number = in.Get32();
  return {slice, origin};
}

}  // namespace

Bytes MakeSlicesProperty(const Document& document, const std::vector<Slice>& slices) {
  BigEndianWriter out;
  out.Put32(kVersion);
  out.Put32(0);
  out.Put32(0);
  out.Put32(uint32_t(document.height));
  out.Put32(uint32_t(document.width));
  out.PutUTF16(NameWithoutExtension(document.name));
  out.Put32(uint32_t(slices.size()));
  for (const Slice& slice : slices) PutSlice(out, slice);
  return out.Take();
}

std::vector<Slice> ReadSlicesProperty(std::span<const uint8_t> property) {
  BigEndianReader in(property);
  if (in.Get32() != kVersion) throw Failure("the slices have another form");
  for (int edge = 0; edge < 4; ++edge) in.Get32();
  in.GetUTF16();
  std::vector<Slice> slices;
  for (uint32_t count = in.Get32(); count > 0; --count)
    if (const auto [slice, origin] = GetSlice(in); origin != kAutomatic) slices.push_back(slice);
  return slices;
}
