/*
 * Decides whether and how a built-in filter can serve a request. GetRequestKind sorts the request
 * by its transparency and selection, SupportsMode looks for the nearest kind that the filter's
 * mode word allows, and GetMode tells which matting that kind needs. MakeCommand leaves the rest
 * to the filter's family.
 */
#include "imaging/filters/filter_description.h"

#include "imaging/filters/commands/filter_command.h"
#include "imaging/pixels/colors/color_space.h"

using Tamarind::ImageMode;
using enum RequestKind;

namespace {

FilterMode DecodeMode(uint32_t bits) {
  if ((bits & 1) == 0) return {};
  // Two bits plus 1 skip kUnsupported and end at kWhite. The word 0x15 has bit 0 set and 1 in both
  // fields, so it means kBlack before and after.
  return {bits & 2 ? Matting::kSpread : Matting(1 + (bits >> 2 & 3)), Matting(1 + (bits >> 4 & 3))};
}

}  // namespace

RequestKind GetRequestKind(const FilterRequest& request) {
  const bool is_selected = request.selection != nullptr;
  // True when no plane of the group is left out. A group of 0b0111 with 0b0011 to filter leaves
  // 0b0100, so the request counts as flat.
  const bool takes_all = (request.planes_that_belong_together.GetBits() & ~request.planes_to_filter.GetBits()) == 0;
  if (!request.planes[PlaneArray::kTransparencySlot] || !takes_all) return is_selected ? kFlatSelected : kFlat;
  if (request.may_change_transparency) return is_selected ? kLayerSelected : kLayer;
  return is_selected ? kProtectedSelected : kProtected;
}

FilterMode TBuiltInFilter::GetMode(RequestKind kind) const {
  if (kind < kFlat || kind > kProtectedSelected) return {};
  // Flat requests are supported whatever the mode word says.
  if (kind <= kFlatSelected) return {Matting::kNone, Matting::kNone};
  return DecodeMode(kind == kLayer || kind == kLayerSelected ? row_.mode_word : row_.mode_word >> 16);
}

RequestKind TBuiltInFilter::SupportsMode(RequestKind kind, bool allows_fallback) const {
  // The order of the list is the order of preference. An entry of kUnsupported is passed over,
  // since GetMode finds no mode for it.
  const auto first_of = [this](std::initializer_list<RequestKind> kinds) {
    const auto found = std::ranges::find_if(kinds, [this](RequestKind each) { return GetMode(each).IsSupported(); });
    return found != kinds.end() ? *found : kUnsupported;
  };
  switch (kind) {
    case kLayer:
      return first_of({kind, kProtected, kFloating});
    case kLayerSelected:
      return first_of({kind, kProtectedSelected});
    case kProtected:
      return first_of({kind, allows_fallback ? kLayer : kUnsupported, kFloating});
    case kProtectedSelected:
      return first_of({kind, allows_fallback ? kLayerSelected : kUnsupported});
    default:
      return first_of({kind});
  }
}

RequestKind TBuiltInFilter::GetRunKind(const FilterRequest& request) const {
  // A protected request has a transparency plane by definition, so here it may fall back to a
  // layer kind.
  return SupportsMode(GetRequestKind(request), request.planes[PlaneArray::kTransparencySlot] != nullptr);
}

// Bits and indexes are no levels.
bool TBuiltInFilter::CanApply(const FilterRequest& request) const {
  const ImageMode mode = request.space->GetImageMode();
  // An indexed image is refused only when its plane 0 is to be filtered; its other planes may
  // still be.
  if (mode == ImageMode::kBitmap || (mode == ImageMode::kIndexed && request.planes_to_filter.Contains(0))) return false;
  return GetRunKind(request) != kUnsupported;
}

std::array<uint8_t, 256> TBuiltInFilter::FillMapping() const {
  std::array<uint8_t, 256> table{};
  // Without a mapping the loop never starts and the table stays 0.
  for (int32_t level = 0; level < 256 && row_.mapping; ++level) table[size_t(level)] = row_.mapping(level);
  return table;
}

std::unique_ptr<TFilterCommand> TBuiltInFilter::MakeCommand(const FilterRequest& request,
                                                            const ValueDictionary& parameters) const {
  return row_.family->make_command(*this, request, parameters);
}
