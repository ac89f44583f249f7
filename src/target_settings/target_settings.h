#pragma once

#include <compare>
#include <cstdint>

#include "foundation/text/unicode_string.h"
#include "foundation/values/native_quad.h"
#include "foundation/values/value.h"
#include "target_settings/color_tables/color_table.h"
#include "target_settings/color_tables/color_table_control.h"
#include "target_settings/format_capabilities.h"
#include "target_settings/zoned_settings.h"

class SReadStream;
class SWriteStream;

enum class DitherAlgorithm : int32_t { kNone = 0, kDiffusion = 1, kPattern = 2, kNoise = 4, kFastDiffusion = 5 };

// How a palette is found. The first three and kFast make one for the picture, the others take a given one.
enum class ReductionAlgorithm : int32_t {
  kAdaptive = 0,
  kSelective = 1,
  kPerceptual = 2,
  kMacOSSystem = 3,
  kWindowsSystem = 4,
  kWeb = 5,
  kCustom = 6,     // the settings' own table
  kFileBased = 7,  // a palette known by name
  kBlackWhite = 9,
  kFast = 11,
};

// How a palette is found, and how many colours it may have.
struct PaletteChoice {
  ReductionAlgorithm algorithm = ReductionAlgorithm::kCustom;
  int32_t num_colors = 0;
  bool auto_reduce = false;

  friend bool operator==(const PaletteChoice&, const PaletteChoice&) = default;
  friend auto operator<=>(const PaletteChoice&, const PaletteChoice&) = default;
};

// The choices themselves. Percentages run from 0 to 100, and -1 marks a number that the format has no use for.
struct TargetSettingsFields {
  FileFormat file_format = FileFormat::kNone;
  ValueDictionary extra_options;  // further options of the format, by name

  bool transparency = false;
  DitherAlgorithm transparency_dither_algorithm = DitherAlgorithm::kNone;
  int32_t transparency_dither_amount = 100;
  NativeQuad matte_color = NativeQuad::FromNumber(0xFFFFFFFF);
  bool no_matte_color = false;  // the matte colour isn't used

  int32_t num_colors = 257;
  ReductionAlgorithm reduction_algorithm = ReductionAlgorithm::kPerceptual;
  bool auto_reduce = false;  // leave out what the picture doesn't use of a given palette
  int32_t web_shift_percent = 0;
  NanoTrellis::UnicodeString named_palette;  // for kFileBased
  bool rollover_master_palette = false;      // one palette for all states of the rollovers
  ColorTable color_table;                    // for kCustom, and for a named palette that isn't there
  ColorTableControl color_table_control;
  PaletteChoice before_custom;    // how a kCustom palette was found before; kCustom itself where nobody knows
  bool is_palette_shared = true;  // a kCustom palette is for other pictures, too
  DitherAlgorithm dither_algorithm = DitherAlgorithm::kDiffusion;
  int32_t dither_percent = 100;

  bool interlaced = false;
  int32_t lossy = 80;    // GIF: how much its pixels may change for a smaller file
  int32_t quality = 80;  // JPEG
  bool optimized = false;
  bool progressive = false;
  float blur_amount = 0;  // JPEG: blurred by that much before it is encoded, up to 2
  bool embed_icc_profile = false;
  bool add_metadata = true;
  ZonedSettings zones;

  friend bool operator==(const TargetSettingsFields&, const TargetSettingsFields&) = default;
  friend std::partial_ordering operator<=>(const TargetSettingsFields&, const TargetSettingsFields&) = default;
};

// Every choice that one target (a group of slices, or the whole image) is optimised by: the editor records it, the
// document keeps it, and the optimiser's caches are ordered by it.
//
// A copy is valid for its format: numbers out of range become the format's defaults. An assignment takes over the
// fields as they are.
class TargetSettings : public TargetSettingsFields {
 public:
  TargetSettings() = default;  // of no format yet
  TargetSettings(const TargetSettings& other) : TargetSettingsFields(other) { Normalize(); }
  TargetSettings(TargetSettings&&) = default;
  TargetSettings& operator=(const TargetSettings&) = default;
  TargetSettings& operator=(TargetSettings&&) = default;

  void Normalize();

  bool IsDithering() const;
  int GetColorLimit() const;              // the largest palette that can be asked for
  ColorTable GetFixedColorTable() const;  // what the reduction algorithm takes; empty when it makes one

  PaletteChoice GetPaletteChoice() const { return {reduction_algorithm, num_colors, auto_reduce}; }
  void SetPaletteChoice(const PaletteChoice& choice);
  // The palette becomes kCustom for this picture alone. One that is kCustom for others, too, stays so.
  void EditPalette();
  // As other pictures of the run get them: without edits of colours.
  TargetSettings WithoutPaletteEdits() const;

  // Without transparency no colour is shifted to transparent; such shifts come back with it.
  void SetTransparency(bool on);

  // The descriptor holds what the format uses. Reading either form fails for one that is unknown; what is missing is as
  // by default for the format.
  ValueDictionary ToDescriptor() const;
  static TargetSettings FromDescriptor(const ValueDictionary& descriptor);
  void Write(SWriteStream& stream) const;
  static TargetSettings Read(SReadStream& stream);

  friend bool operator==(const TargetSettings&, const TargetSettings&) = default;
  friend std::partial_ordering operator<=>(const TargetSettings&, const TargetSettings&) = default;
};

TargetSettings MakeDefaultSettings(FileFormat format);  // of kNone: a default-constructed record

// Palettes known by name, from whoever keeps them. The newest provider is asked for as long as it lives; without one
// every name is unknown.
class TargetSettingsCLUTProvider {
 public:
  TargetSettingsCLUTProvider();
  TargetSettingsCLUTProvider(const TargetSettingsCLUTProvider&) = delete;
  TargetSettingsCLUTProvider& operator=(const TargetSettingsCLUTProvider&) = delete;
  virtual ~TargetSettingsCLUTProvider();

  virtual bool HasPalette(const NanoTrellis::UnicodeString& name) const = 0;
  virtual ColorTable GetPalette(const NanoTrellis::UnicodeString& name) const = 0;
};
bool IsKnownPalette(const NanoTrellis::UnicodeString& name);  // to the provider
