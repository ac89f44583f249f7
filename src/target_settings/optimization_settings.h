#pragma once

#include <compare>
#include <cstddef>
#include <map>
#include <set>

#include "foundation/shared_handle.h"
#include "target_settings/slice_id.h"
#include "target_settings/target_settings.h"

class CImage;
class SReadStream;
class SWriteStream;

// How a document is optimised: the settings of each group of slices. Groups without settings of their own have those of
// the default group, which are always there. Copies share one body until one of them changes.
class COptimizationSettings {
 public:
  using Entries = std::map<SliceGroupID, TargetSettings>;

  COptimizationSettings();  // GIF for everything
  explicit COptimizationSettings(const TargetSettings& settings);

  size_t GetCount() const { return entries_->size(); }
  const Entries& GetEntries() const { return *entries_; }
  bool HasTargetSettings(SliceGroupID group) const { return entries_->contains(group); }
  const TargetSettings& GetTargetSettings(SliceGroupID group) const;

  void SetTargetSettings(const TargetSettings& settings, SliceGroupID group);
  void InsertTargetSettings(SliceGroupID group, const TargetSettings& settings);  // unless it has some
  bool RemoveTargetSettings(SliceGroupID group);                                  // not those of the default group
  void KeepOnly(const std::set<SliceGroupID>& groups);                            // and the default group
  void ValidateZoneChannels(const CImage& image);  // forgets channels that the image doesn't have

  void Write(SWriteStream& stream) const;
  static COptimizationSettings Read(SReadStream& stream);

  friend bool operator==(const COptimizationSettings& a, const COptimizationSettings& b);
  friend std::partial_ordering operator<=>(const COptimizationSettings& a, const COptimizationSettings& b);

 private:
  SharedHandle<Entries> entries_;
};

// Whether the settings of any group do so.
bool AnyTargetEmbedsProfile(const COptimizationSettings& settings);
bool AnyTargetUsesZoneChannel(const COptimizationSettings& settings, int32_t channel_id);
bool AnyTargetHasZoneWithoutChannel(const COptimizationSettings& settings);
