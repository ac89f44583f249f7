#include "host/documents/slices_property.h"

namespace {

constexpr uint32_t kVersion = 6;
constexpr uint32_t kDrawnByUser = 2;
constexpr uint32_t kHasText = 0;
constexpr uint32_t kHasImage = 1;
constexpr uint32_t kDefaultAlignment = 0;
constexpr uint32_t kNoBackground = 0;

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
  out.Put32(kDefaultAlignment);
  out.Put32(kDefaultAlignment);
  out.Put32(kNoBackground);
}

}  // namespace

Bytes MakeSlicesProperty(const Document& document) {
  BigEndianWriter out;
  out.Put32(kVersion);
  out.Put32(0);
  out.Put32(0);
  out.Put32(uint32_t(document.height));
  out.Put32(uint32_t(document.width));
  out.PutUTF16(NameWithoutExtension(document.name));
  out.Put32(uint32_t(document.slices.size()));
  for (const Slice& slice : document.slices) PutSlice(out, slice);
  return out.Take();
}
