#pragma once

#include <array>
#include <cstdint>

#include "imaging/pixels/planes/pixel_plane.h"
#include "imaging/pixels/tiles/channel_bit_set.h"

// All planes of a layer by their slot: colours and further channels, then the mask and the transparency. Copies share
// the planes.
class PlaneArray {
 public:
  static constexpr int kMaskSlot = 56;
  static constexpr int kTransparencySlot = 57;
  static constexpr int kSlots = 58;

  // The slot of an image's channel, counted so that the transparency follows the colours.
  static constexpr int SlotOf(int channel, int color_channels) {
    return channel < color_channels ? channel : kTransparencySlot;
  }

  const CountedBlockRef& operator[](int slot) const { return planes_.at(size_t(slot)); }  // null when absent
  ChannelBitSet GetChannelSet() const;                                                    // the slots that are present
  CountedBlockRef FirstPlane(int* slot = nullptr) const;                                  // null and -1 without one
  VRect GetBounds() const;                                                                // of the first plane

  void Set(int slot, CountedBlockRef plane) { planes_.at(size_t(slot)) = std::move(plane); }
  void SetConstantLike(int slot, uint8_t value) { Set(slot, MakeConstantPlaneLike(value, FirstPlane())); }
  void SetConstant(int slot, uint8_t value, const VRect& bounds);  // the bounds serve an empty array only
  void ClearSlot(int slot) { Set(slot, nullptr); }
  void ReleaseAll() { planes_ = {}; }
  void KeepOnly(ChannelBitSet slots);

  // These change the slots that the other one has.
  void AssignPresent(const PlaneArray& other);
  void SwapPresent(PlaneArray& other);

  // Afterwards it holds nothing but new planes in these slots, with the bounds of `like`.
  void MakeZeroPlanes(ChannelBitSet slots, const PlaneArray& like);

 private:
  std::array<CountedBlockRef, kSlots> planes_;
};

int FirstSlotOf(ChannelBitSet slots);  // `PlaneArray::kSlots` for none
