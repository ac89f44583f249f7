#include "imaging/pixels/planes/plane_array.h"

#include <algorithm>
#include <bit>

ChannelBitSet PlaneArray::GetChannelSet() const {
  ChannelBitSet slots;
  for (uint32_t slot = 0; slot < kSlots; ++slot) {
    if (planes_[slot]) slots.Add(slot);
  }
  return slots;
}

CountedBlockRef PlaneArray::FirstPlane(int* slot) const {
  const int first = FirstSlotOf(GetChannelSet());
  if (slot) *slot = first < kSlots ? first : -1;
  return first < kSlots ? (*this)[first] : nullptr;
}

VRect PlaneArray::GetBounds() const {
  const CountedBlockRef first = FirstPlane();
  return first ? GetPlaneBounds(*first) : VRect{};
}

void PlaneArray::SetConstant(int slot, uint8_t value, const VRect& bounds) {
  Set(slot, MakeConstantPlane(value, FirstPlane() ? GetBounds() : bounds));
}

void PlaneArray::KeepOnly(ChannelBitSet slots) {
  for (uint32_t slot = 0; slot < kSlots; ++slot) {
    if (!slots.Contains(slot)) planes_[slot] = nullptr;
  }
}

void PlaneArray::AssignPresent(const PlaneArray& other) {
  PlaneArray copy = other;
  SwapPresent(copy);
}

void PlaneArray::SwapPresent(PlaneArray& other) {
  for (size_t slot = 0; slot < kSlots; ++slot) {
    if (other.planes_[slot]) planes_[slot].swap(other.planes_[slot]);
  }
}

void PlaneArray::MakeZeroPlanes(ChannelBitSet slots, const PlaneArray& like) {
  const VRect bounds = like.GetBounds();
  for (uint32_t slot = 0; slot < kSlots; ++slot) planes_[slot] = slots.Contains(slot) ? MakeZeroPlane(bounds) : nullptr;
}

int FirstSlotOf(ChannelBitSet slots) { return std::min(std::countr_zero(slots.GetBits()), PlaneArray::kSlots); }
