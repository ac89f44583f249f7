/*
 * Translates blend modes to the four-character keys of stored layers and back, both by a linear
 * search through one table. Whatever isn't found becomes normal: a mode without an entry is
 * written as "norm", and a foreign signature or an unknown key is read as kNormal.
 */
#include "imaging/core/layers/blend_mode_keys.h"

#include "foundation/text/four_char_code.h"

namespace {

constexpr uint32_t kSignature = FourCC("7QIM");

// The order of entries with the same mode matters, as the search for writing takes the first.
// kLinearBurn is written as "lbrn", while reading accepts "shad" as well; swapping the two would
// change what is saved.
struct StoredMode {
  BlendMode mode;
  uint32_t key;
};

// A mode is written with its first key; the further ones come from older files.
constexpr StoredMode kStoredModes[] = {
    {BlendMode::kNormal, FourCC("norm")},      {BlendMode::kDarken, FourCC("dark")},
    {BlendMode::kLighten, FourCC("lite")},     {BlendMode::kHue, FourCC("hue ")},
    {BlendMode::kSaturation, FourCC("sat ")},  {BlendMode::kColor, FourCC("colr")},
    {BlendMode::kLuminosity, FourCC("lum ")},  {BlendMode::kMultiply, FourCC("mul ")},
    {BlendMode::kScreen, FourCC("scrn")},      {BlendMode::kDissolve, FourCC("diss")},
    {BlendMode::kOverlay, FourCC("over")},     {BlendMode::kHardLight, FourCC("hLit")},
    {BlendMode::kSoftLight, FourCC("sLit")},   {BlendMode::kDifference, FourCC("diff")},
    {BlendMode::kExclusion, FourCC("smud")},   {BlendMode::kColorDodge, FourCC("div ")},
    {BlendMode::kColorBurn, FourCC("idiv")},   {BlendMode::kPassThrough, FourCC("pass")},
    {BlendMode::kLinearBurn, FourCC("lbrn")},  {BlendMode::kLinearBurn, FourCC("shad")},
    {BlendMode::kLinearDodge, FourCC("lddg")}, {BlendMode::kLinearDodge, FourCC("tint")},
    {BlendMode::kLinearLight, FourCC("lLit")}, {BlendMode::kVividLight, FourCC("vLit")},
    {BlendMode::kVividLight, FourCC("iLit")},  {BlendMode::kPinLight, FourCC("pLit")},
    {BlendMode::kHardMix, FourCC("hMix")},
};

}  // namespace

BlendModeKey BlendModeToKey(BlendMode mode) {
  for (const StoredMode& stored : kStoredModes)
    if (stored.mode == mode) return {kSignature, stored.key};
  return {kSignature, FourCC("norm")};
}

BlendMode KeyToBlendMode(BlendModeKey key) {
  // The signature is checked first, so a matching key under another signature doesn't count.
  if (key.signature != kSignature) return BlendMode::kNormal;
  for (const StoredMode& stored : kStoredModes)
    if (stored.key == key.key) return stored.mode;
  return BlendMode::kNormal;
}
