#include "target_settings/color_tables/color_table.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor.h"
#include "target_settings/settings_format.h"

namespace {

// Compares the first `count` elements of two runs.
template <class Elements>
std::strong_ordering CompareRuns(const Elements& a, const Elements& b, int count) {
  return std::lexicographical_compare_three_way(a.begin(), a.begin() + count, b.begin(), b.begin() + count);
}

}  // namespace

ColorTable::ColorTable(std::span<const NativeQuad> colors) {
  SetCount(int(colors.size()));
  std::ranges::copy(colors, body_.Write().colors.begin());
}

void ColorTable::SetCount(int count) {
  NanoTrellis::Require(count >= 0 && count <= kMaxCount);
  body_.Write().count = count;
}

void ColorTable::Append(NativeQuad color, uint64_t weight) {
  int index = GetCount();
  SetCount(index + 1);
  SetColor(index, color);
  SetWeight(index, weight);
}

ColorTable::Range ColorTable::GetPinnedRange() const {
  int end = GetCount();
  if (end > 0 && GetColor(end - 1).alpha == 0) --end;
  return {std::max(0, end - GetPinnedCount()), end};
}

ValueDictionary ColorTable::ToDescriptor() const {
  ValueList colors;
  for (NativeQuad color : GetColors()) colors.Append(ColorToDescriptor(color));
  ValueDictionary descriptor = NewDescriptor("ColorTable");
  SetDescriptorList(descriptor, "colors", colors);
  SetDescriptorBoolean(descriptor, "isExact", IsExact());
  return descriptor;
}

ColorTable ColorTable::FromDescriptor(const ValueDictionary& descriptor) {
  ColorTable table;
  Body& body = table.body_.Write();
  if (DescriptorHasKey(descriptor, "colors")) {
    const ValueList& colors = GetDescriptorList(descriptor, "colors");
    if (colors.GetCount() > kMaxCount) ThrowUnknownSettingsFormat();
    for (const Value& color : colors) body.colors[size_t(body.count++)] = ColorFromDescriptor(color.GetDictionary());
  }
  ReadDescriptorKey(descriptor, "isExact", body.is_exact);
  return table;
}

// All 256 entries are stored, whatever the count.
void ColorTable::Write(SWriteStream& stream) const {
  stream.WriteLong(GetCount());
  for (NativeQuad color : body_->colors) WriteColor(stream, color);
  stream.WriteBoolean(IsExact());
}

ColorTable ColorTable::Read(SReadStream& stream) {
  ColorTable table;
  Body& body = table.body_.Write();
  uint32_t count = stream.ReadULong();
  if (count > kMaxCount) ThrowUnknownSettingsFormat();
  body.count = int32_t(count);
  for (NativeQuad& color : body.colors) color = ReadColor(stream);
  body.is_exact = stream.ReadBoolean();
  return table;
}

std::strong_ordering operator<=>(const ColorTable& a, const ColorTable& b) {
  if (a.body_.SharesBodyWith(b.body_)) return std::strong_ordering::equal;
  const ColorTable::Body& x = *a.body_;
  const ColorTable::Body& y = *b.body_;
  if (auto order = x.count <=> y.count; order != 0) return order;
  if (auto order = x.is_exact <=> y.is_exact; order != 0) return order;
  if (auto order = x.pinned_count <=> y.pinned_count; order != 0) return order;
  if (auto order = CompareRuns(x.colors, y.colors, x.count); order != 0) return order;
  return CompareRuns(x.weights, y.weights, x.count);
}
