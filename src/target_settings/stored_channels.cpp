#include "target_settings/stored_channels.h"

#include <algorithm>

#include "target_settings/zoned_settings.h"

int32_t FindStoredChannel(std::span<const int32_t> channels, int32_t stored) {
  constexpr int32_t kFirstOfNames = 100001;
  if (std::ranges::count(channels, stored) > 0) return stored;
  const bool are_named = std::ranges::all_of(channels, [](int32_t id) { return id >= kFirstOfNames; });
  const bool is_place = stored >= 1 && size_t(stored) <= channels.size();
  return are_named && is_place ? channels[size_t(stored) - 1] : ZonedInfo::kNoChannel;
}
