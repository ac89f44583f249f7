// A filter as the layered image sees it, and what a built-in one is told about the pixels that it gets.
#pragma once

#include <cstdint>

#include "foundation/text/atom.h"
#include "foundation/text/unicode_string.h"
#include "imaging/pixels/colors/color.h"
#include "imaging/pixels/planes/plane_array.h"

class LProgressScope;
class ValueDictionary;

namespace Tamarind {

class ColorSpace;
class ImageTileArray;

// Where and how a filter is to work.
struct FilterTarget {
  GRect area;
  bool may_change_transparency = false;
  const Channel* selection = nullptr;  // the filter acts as far as it is full
  Color foreground{};
  Color background{255, 255, 255};
  GRect reference{};  // what percentages refer to
};

class Filter {
 public:
  virtual ~Filter() = default;

  // Writes the area of `destination`, which has the channels of the source and may be the source. When `full_bounds`
  // has another size, the destination becomes the result scaled onto it instead. Answers the pixels that have taken
  // part. After a failure or a cancel the destination is as it was.
  virtual GRect Execute(const ValueDictionary& parameters, const FilterTarget& target, const ImageTileArray& source,
                        const GRect& full_bounds, ImageTileArray& destination, LProgressScope* progress) const = 0;
  virtual bool Applies(const FilterTarget& target, const ImageTileArray& tiles) const = 0;
  virtual void Notify(int32_t, int32_t) {}  // for filters that keep something between two runs

  virtual ValueDictionary GetParameters() const = 0;  // the defaults, with the identifier as their class
  virtual bool KeepsTransparency() const = 0;         // even where it may change it
  virtual Atom GetID() const = 0;
  virtual NanoTrellis::UnicodeString GetName() const = 0;
  virtual bool GetAdapterFlag() const = 0;  // false for the filters whose result is no likeness of the picture
};

}  // namespace Tamarind

struct FilterRequest {
  VRect area;
  VRect reference;
  int32_t resolution = 72;
  VPoint origin;
  uint8_t interpolation = 1;  // linear
  bool may_change_transparency = false;
  const Tamarind::ColorSpace* space = nullptr;
  Tamarind::Color background{255, 255, 255};
  Tamarind::Color foreground;
  ChannelBitSet planes_to_filter;
  ChannelBitSet planes_that_belong_together;  // the transparency counts only when all of them are filtered
  CountedBlockRef selection;
  PlaneArray planes;
};
