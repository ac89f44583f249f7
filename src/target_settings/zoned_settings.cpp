#include "target_settings/zoned_settings.h"

#include <algorithm>
#include <vector>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor.h"
#include "imaging/core/image/image.h"
#include "target_settings/stored_channels.h"

namespace {

int32_t LimitFloor(int32_t percent) { return std::clamp(percent, 0, 100); }

}  // namespace

ValueDictionary ZonedInfo::ToDescriptor() const {
  ValueDictionary descriptor = NewDescriptor("ZonedInfo");
  SetDescriptorInteger(descriptor, "channelID", channel_id);
  SetDescriptorInteger(descriptor, "floor", floor);
  SetDescriptorBoolean(descriptor, "emphasizeText", emphasize_text);
  SetDescriptorBoolean(descriptor, "emphasizeVectors", emphasize_vectors);
  return descriptor;
}

ZonedInfo ZonedInfo::FromDescriptor(const ValueDictionary& descriptor) {
  ZonedInfo zone;
  ReadDescriptorKey(descriptor, "channelID", zone.channel_id);
  ReadDescriptorKey(descriptor, "floor", zone.floor);
  zone.floor = LimitFloor(zone.floor);
  ReadDescriptorKey(descriptor, "emphasizeText", zone.emphasize_text);
  ReadDescriptorKey(descriptor, "emphasizeVectors", zone.emphasize_vectors);
  return zone;
}

void ZonedSettings::ValidateChannels(const CImage& image) {
  std::vector<int32_t> channels;
  for (int32_t i = 0; i < image.GetChannelCount(); ++i) channels.push_back(image.GetChannelInfo(i).id);
  for (ZonedInfo& zone : zones)
    if (zone.HasChannel()) zone.channel_id = FindStoredChannel(channels, zone.channel_id);
}

void ZonedSettings::Write(SWriteStream& stream) const {
  stream.WriteCount(zones.size());
  for (const ZonedInfo& zone : zones) {
    stream.WriteLong(zone.channel_id);
    stream.WriteLong(zone.floor);
  }
}

ZonedSettings ZonedSettings::Read(SReadStream& stream) {
  constexpr uint32_t kZoneSize = 8;
  ZonedSettings settings;
  uint32_t count = stream.ReadCount(kZoneSize);
  for (uint32_t i = 0; i < count; ++i) {
    ZonedInfo zone{.channel_id = stream.ReadLong(), .floor = LimitFloor(stream.ReadLong())};
    if (i < settings.zones.size()) settings.zones[i] = zone;  // more than four come from a newer version
  }
  return settings;
}
