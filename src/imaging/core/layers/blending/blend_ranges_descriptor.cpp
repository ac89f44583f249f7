// The two forms that blend ranges have in descriptors.

#include <algorithm>

#include "foundation/values/descriptor.h"
#include "imaging/core/layers/blending/blend_ranges.h"
#include "imaging/core/styles/descriptor_values.h"

namespace {

constexpr char kChannelKey[] = "_Chnl";

// Calls `visit` with the key and the field of each of the eight points.
void ForEachPoint(auto& pair, auto visit) {
  // `pair` is deduced, so this one list of keys serves both the writer with its const pair and the
  // reader that changes the points.
  visit("_SrcB", pair.layer.black_low);
  visit("_Srcl", pair.layer.black_high);
  visit("_SrcW", pair.layer.white_low);
  visit("_Srcm", pair.layer.white_high);
  visit("_DstB", pair.underlying.black_low);
  visit("_Dstl", pair.underlying.black_high);
  visit("_DstW", pair.underlying.white_low);
  visit("_Dstt", pair.underlying.white_high);
}

}  // namespace

ValueList BlendRanges::WriteDescriptorList(Tamarind::ColorCode model) const {
  ValueList list;
  for (size_t i = 0; i < kPairCount; ++i) {
    // Pairs left out here come back as defaults, because the reader resets all of them first.
    if (pairs_[i] == Pair{}) continue;
    const Value channel = MakeChannelValue(int32_t(i) - 1, model);
    if (channel.IsVoid()) continue;
    ValueDictionary descriptor = NewDescriptor("_Blnd");
    descriptor.Set(kChannelKey, channel);
    ForEachPoint(pairs_[i], [&](Atom key, int32_t point) { descriptor.Set(key, point); });
    list.Append(descriptor);
  }
  return list;
}

void BlendRanges::ReadDescriptorList(const ValueList& list, Tamarind::ColorCode model) {
  *this = {};
  for (const Value& element : list) {
    const ValueDictionary& descriptor = element.GetDictionary();
    const Value& channel = descriptor.Get(kChannelKey);
    // Grey is channel -1 and lands in pair 0; a descriptor without a channel key counts as channel
    // 0, in pair 1.
    Pair& pair = pairs_[size_t(1 + (channel.IsVoid() ? 0 : LookupChannel(channel, model)))];
    ForEachPoint(pair, [&](Atom key, uint8_t& point) {
      // A point whose key can't be read keeps its default from the reset above.
      if (int32_t number; ReadDescriptorKey(descriptor, key, number)) point = uint8_t(number);
    });
  }
}

void BlendRanges::ReadRangesList(const ValueDictionary& descriptor) {
  *this = {};
  const Value& ranges = descriptor.Get("_Rngs");
  if (ranges.IsVoid()) return;
  // Ranges come in the order of Entry: grey's layer range, grey's underlying one, then the first
  // channel's. Missing ones stay at their defaults, and those after the tenth are ignored.
  for (size_t i = 0; i < std::min(ranges.GetList().GetCount(), kEntryCount); ++i) {
    const ValueList& points = ranges.GetList().Get(i).GetList();
    const auto point = [&](size_t index) { return uint8_t(points.Get(index).GetLong()); };
    // The lambda fetches points only once the count is known to be four; a list of another length
    // leaves its range unlimited.
    if (points.GetCount() == 4) Entry(i) = {point(0), point(1), point(2), point(3)};
  }
}
