/*
 * Maps adjustment kinds to record keys and back, and gives adjustment layers their common bounds
 * and record padding.
 */
#include "imaging/colors/layers/adjustment_layer.h"

#include <algorithm>
#include <array>

#include "foundation/exceptions.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"

namespace Tamarind {
namespace {

// In the order of AdjustmentKind.
constexpr std::array kKeys{FourCC("levl"), FourCC("curv"), FourCC("brit"), FourCC("blnc"), FourCC("hue "),
                           FourCC("selc"), FourCC("thrs"), FourCC("nvrt"), FourCC("post"), FourCC("hue2"),
                           FourCC("mixr"), FourCC("grdm"), FourCC("phfl")};

}  // namespace

// The kind is the index into kKeys, so 4 gives "hue " and 9 gives "hue2". A number past the end
// makes at() throw std::out_of_range.
uint32_t GetAdjustmentKey(AdjustmentKind kind) { return kKeys.at(size_t(kind)); }

std::optional<AdjustmentKind> FindAdjustmentKind(uint32_t key) {
  const auto found = std::ranges::find(kKeys, key);
  if (found == kKeys.end()) return std::nullopt;
  return AdjustmentKind(found - kKeys.begin());
}

GRect AdjustmentLayer::GetBounds() const {
  // A mask whose default colour is 0 hides all outside its rectangle; with another default the
  // adjustment can reach the whole image.
  return HasEnabledLayerMask() && GetLayerMaskDefaultColor() == 0 ? GetMaskRect() : GetImageRect();
}

// Every adjustment's record is filled up to a multiple of four bytes.
void AdjustmentLayer::WriteRecordData(SWriteStream& stream) const {
  const uint64_t start = stream.GetPosition();
  WriteData(stream);
  // The unsigned difference wraps, and its low two bits are the bytes missing: after 10 bytes, -10
  // & 3 is 2, and after 12 it is 0.
  stream.WriteZeros((start - stream.GetPosition()) & 3);
}

void RequireKnownAdjustment(bool known) {
  if (known) return;
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/AdjustmentLayer/UnknownAdjustmentLayer=An unknown adjustment layer format was found.");
}

}  // namespace Tamarind
