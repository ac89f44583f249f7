#pragma once

#include <cstdint>

#include "foundation/values/native_quad.h"
#include "framework/core/texts/zstring.h"

// The named colours that slice lines can have, each with one that stands out against it.
class CLineColors {
 public:
  static constexpr int kNotFound = -1;

  static int GetCount();
  static NativeQuad GetColor(int index);  // the first is the default
  static NativeQuad GetContrastColor(int index);
  static ZString GetName(int index);

  // The entry of that very colour, or without `exact` the first of the nearest ones.
  static int FindColor(NativeQuad color, bool exact);
};

struct BadgeColors {
  NativeQuad glyph;
  NativeQuad box;
};

BadgeColors GetUnlinkedBadgeColors();
BadgeColors GetAutomaticBadgeColors();
BadgeColors GetLinkedBadgeColors(int64_t group_number);  // from 0; the colours repeat
