#pragma once

#include <cstdint>

#include "foundation/exceptions.h"
#include "foundation/strong_id.h"
#include "target_settings/slice_id.h"

// Numbers are unsigned, with all bits set for no map.
using ImageMapID = StrongId<struct ImageMapIDTag, uint32_t>;
inline constexpr ImageMapID kNoImageMap{UINT32_MAX};

enum class HotSpotType : int32_t { kNone = 0, kSlice = 1, kImageMap = 2 };

// A place of the page that reacts to the mouse: a slice or an image map.
class HotSpotID {
 public:
  constexpr HotSpotID() = default;  // none
  constexpr HotSpotID(SliceID slice) : type_(HotSpotType::kSlice), id_(slice.value) {}
  constexpr HotSpotID(ImageMapID map) : type_(HotSpotType::kImageMap), id_(int32_t(map.value)) {}

  constexpr HotSpotType GetType() const { return type_; }
  constexpr bool IsType(HotSpotType type) const { return type_ == type; }

  // Each is for its own type only.
  SliceID GetSliceID() const {
    NanoTrellis::Require(IsType(HotSpotType::kSlice));
    return SliceID(id_);
  }
  ImageMapID GetImageMapID() const {
    NanoTrellis::Require(IsType(HotSpotType::kImageMap));
    return ImageMapID(uint32_t(id_));
  }

  // Hot spots are sorted by type, then by number; both as signed numbers.
  friend constexpr auto operator<=>(const HotSpotID&, const HotSpotID&) = default;

 private:
  HotSpotType type_ = HotSpotType::kNone;
  int32_t id_ = 0;
};
