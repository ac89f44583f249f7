#pragma once

#include <cstdint>

// What the user protected in a layer.
struct LayerLocks {
  enum class Level : uint8_t { kNone = 0, kTransparency = 1, kPixels = 2 };
  enum class Kind { kTransparency, kPixels, kPosition, kEverything };

  Level level = Level::kNone;
  bool all = false;
  bool position = false;

  // The lock word of layer records: the sign bit locks everything.
  static constexpr LayerLocks FromFlags(uint32_t flags) {
    if (flags & kAllFlag) return {.all = true};
    return {.level = flags & 2   ? Level::kPixels
                     : flags & 1 ? Level::kTransparency
                                 : Level::kNone,
            .position = (flags & kPositionFlag) != 0};
  }
  constexpr uint32_t ToFlags() const { return all ? kAllFlag : uint32_t(level) | (position ? kPositionFlag : 0); }

  constexpr bool Lock(Kind kind) const {
    switch (kind) {
      case Kind::kTransparency:
        return all || level >= Level::kTransparency;
      case Kind::kPixels:
        return all || level >= Level::kPixels;
      case Kind::kPosition:
        return all || position;
      case Kind::kEverything:
        return all;
    }
    return false;
  }

  friend constexpr bool operator==(const LayerLocks&, const LayerLocks&) = default;

 private:
  static constexpr uint32_t kPositionFlag = 4;
  static constexpr uint32_t kAllFlag = 0x80000000;
};
