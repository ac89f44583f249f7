#include "target_settings/optimization_settings.h"

#include <algorithm>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "target_settings/settings_comparison.h"

COptimizationSettings::COptimizationSettings() : COptimizationSettings(MakeDefaultSettings(FileFormat::kGIF)) {}

COptimizationSettings::COptimizationSettings(const TargetSettings& settings) {
  entries_.Write().emplace(kDefaultSliceGroup, settings);
}

const TargetSettings& COptimizationSettings::GetTargetSettings(SliceGroupID group) const {
  auto found = entries_->find(group);
  return found != entries_->end() ? found->second : entries_->at(kDefaultSliceGroup);
}

void COptimizationSettings::SetTargetSettings(const TargetSettings& settings, SliceGroupID group) {
  entries_.Write()[group] = settings;
}

void COptimizationSettings::InsertTargetSettings(SliceGroupID group, const TargetSettings& settings) {
  if (!HasTargetSettings(group)) entries_.Write().emplace(group, settings);
}

bool COptimizationSettings::RemoveTargetSettings(SliceGroupID group) {
  if (group == kDefaultSliceGroup || !HasTargetSettings(group)) return false;
  entries_.Write().erase(group);
  return true;
}

void COptimizationSettings::KeepOnly(const std::set<SliceGroupID>& groups) {
  std::erase_if(entries_.Write(),
                [&](const auto& entry) { return entry.first != kDefaultSliceGroup && !groups.contains(entry.first); });
}

void COptimizationSettings::ValidateZoneChannels(const CImage& image) {
  for (auto& [group, settings] : entries_.Write()) settings.zones.ValidateChannels(image);
}

void COptimizationSettings::Write(SWriteStream& stream) const {
  stream.WriteCount(GetCount());
  for (const auto& [group, settings] : GetEntries()) {
    stream.WriteLong(group.value);
    TargetSettings(settings).Write(stream);
  }
}

COptimizationSettings COptimizationSettings::Read(SReadStream& stream) {
  constexpr uint32_t kLeastEntrySize = 8;
  COptimizationSettings result;
  Entries entries;
  for (uint32_t count = stream.ReadCount(kLeastEntrySize); count > 0; --count) {
    SliceGroupID group{stream.ReadLong()};
    entries.emplace(group, TargetSettings::Read(stream));
  }
  entries.merge(result.entries_.Write());  // the default group has settings, whatever the data holds
  result.entries_.Write() = std::move(entries);
  return result;
}

bool operator==(const COptimizationSettings& a, const COptimizationSettings& b) {
  return a.entries_.SharesBodyWith(b.entries_) || *a.entries_ == *b.entries_;
}

std::partial_ordering operator<=>(const COptimizationSettings& a, const COptimizationSettings& b) {
  if (a.entries_.SharesBodyWith(b.entries_)) return std::partial_ordering::equivalent;
  return *a.entries_ <=> *b.entries_;
}

bool AnyTargetEmbedsProfile(const COptimizationSettings& settings) {
  return std::ranges::any_of(settings.GetEntries(), [](const auto& entry) { return EmbedsICCProfile(entry.second); });
}

bool AnyTargetUsesZoneChannel(const COptimizationSettings& settings, int32_t channel_id) {
  return std::ranges::any_of(settings.GetEntries(),
                             [=](const auto& entry) { return UsesZoneChannel(entry.second, channel_id); });
}

bool AnyTargetHasZoneWithoutChannel(const COptimizationSettings& settings) {
  return std::ranges::any_of(settings.GetEntries(),
                             [](const auto& entry) { return HasZoneWithoutChannel(entry.second); });
}
