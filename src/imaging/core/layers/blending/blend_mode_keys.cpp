/*
 * Gives blend modes two outside forms: the signed four-character keys of stored layers, and the
 * names in kBlendModeCodes. The two tables are independent and don't cover the same modes. Keys
 * are searched from the top in both directions, and whatever has no match falls back to normal.
 */
#include "imaging/core/layers/blending/blend_mode_keys.h"

#include "foundation/text/four_char_code.h"
#include "foundation/values/enum_value.h"
#include "imaging/suites/editor_signature.h"

namespace {

// Several entries may share a mode, but a key must appear once, since reading stops at the first
// match. A further key for a mode belongs behind its first one: kVividLight is written as "vLit",
// and "iLit" is only read.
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

// Takes the number from the enumerator itself, so the table follows when BlendMode is renumbered.
constexpr EnumCode Named(BlendMode mode, const char* name) { return {int32_t(mode), name}; }

// Also names modes that have no stored key, such as kBehind, kClear and the dodge and burn modes
// for shadows, midtones and highlights. A mode that is new to BlendMode needs an entry here and,
// if layers are to keep it, one in kStoredModes.
constexpr EnumCode kModeNames[] = {
    Named(BlendMode::kNormal, "_Nrml"),
    Named(BlendMode::kDarken, "_Drkn"),
    Named(BlendMode::kLighten, "_Lghn"),
    Named(BlendMode::kHue, "_H___"),
    Named(BlendMode::kSaturation, "_Strt"),
    Named(BlendMode::kColor, "_Clr_"),
    Named(BlendMode::kLuminosity, "_Lmns"),
    Named(BlendMode::kMultiply, "_Mltp"),
    Named(BlendMode::kScreen, "_Scrn"),
    Named(BlendMode::kDissolve, "_Dslv"),
    Named(BlendMode::kDodgeShadows, "_DdgS"),
    Named(BlendMode::kDodgeMidtones, "_DdgM"),
    Named(BlendMode::kDodgeHighlights, "_DdgH"),
    Named(BlendMode::kBurnShadows, "_BrnS"),
    Named(BlendMode::kBurnMidtones, "_BrnM"),
    Named(BlendMode::kBurnHighlights, "_BrnH"),
    Named(BlendMode::kClear, "_Clar"),
    Named(BlendMode::kOverlay, "_Ovrl"),
    Named(BlendMode::kHardLight, "_HrdL"),
    Named(BlendMode::kSoftLight, "_SftL"),
    Named(BlendMode::kDesaturate, "_Dstt"),
    Named(BlendMode::kSaturate, "_Str_"),
    Named(BlendMode::kDifference, "_Dfrn"),
    Named(BlendMode::kExclusion, "_Xclu"),
    Named(BlendMode::kColorDodge, "_CDdg"),
    Named(BlendMode::kColorBurn, "_CBrn"),
    Named(BlendMode::kBehind, "_Bhnd"),
    Named(BlendMode::kPassThrough, "passThrough"),
    Named(BlendMode::kLinearBurn, "linearBurn"),
    Named(BlendMode::kLinearDodge, "linearDodge"),
    Named(BlendMode::kLinearLight, "linearLight"),
    Named(BlendMode::kVividLight, "vividLight"),
    Named(BlendMode::kPinLight, "pinLight"),
    Named(BlendMode::kHardMix, "hardMix"),
};

}  // namespace

constexpr EnumCodeTable kBlendModeCodes{"_BlnM", kModeNames};

BlendModeKey BlendModeToKey(BlendMode mode) {
  for (const StoredMode& stored : kStoredModes)
    if (stored.mode == mode) return {kEditorSignature, stored.key};
  // Modes that exist only by name end up here: kBehind is written as "norm" and so comes back as
  // kNormal.
  return {kEditorSignature, FourCC("norm")};
}

BlendMode KeyToBlendMode(BlendModeKey key) {
  // A key counts only together with the editor's signature; "mul " under another one is read as
  // kNormal, not as kMultiply.
  if (key.signature != kEditorSignature) return BlendMode::kNormal;
  for (const StoredMode& stored : kStoredModes)
    if (stored.key == key.key) return stored.mode;
  return BlendMode::kNormal;
}
