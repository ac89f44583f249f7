#include "target_settings/legacy_settings.h"

#include "foundation/file_exceptions.h"
#include "foundation/rounding.h"
#include "imaging/persistence/image_resources.h"
#include "target_settings/settings_format.h"

namespace {

constexpr int32_t kSettingsVersion = 1;
constexpr int32_t kShiftsVersion = 0;
constexpr int64_t kFullWebShift = 30;
constexpr uint32_t kMostShifts = 16 * ColorTable::kMaxCount;  // shifts of earlier palettes stay in the list

void ReadPalette(SReadStream& stream, TargetSettings& settings) {
  const uint32_t count = stream.ReadULong();
  if (count > ColorTable::kMaxCount) ThrowUnknownSettingsFormat();
  ColorTable& table = settings.color_table;
  table.SetCount(int(count));
  for (int i = 0; i < ColorTable::kMaxCount; ++i) table.SetColor(i, ReadColor(stream));
  for (int i = 0; i < ColorTable::kMaxCount; ++i)
    if (stream.ReadBoolean()) settings.color_table_control.Lock(table.GetColor(i));
  table.SetExact(stream.ReadBoolean());
}

void ReadSettings(SReadStream& stream, TargetSettings& settings) {
  if (stream.GetLength() == 0 || stream.ReadLong() != kSettingsVersion) return;
  settings = ReadOldestLeadingFields(stream);
  settings.web_shift_percent = Saturate<int32_t>(int64_t{settings.web_shift_percent} * 100 / kFullWebShift);
  settings.dither_algorithm = DitherAlgorithm::kDiffusion;
  settings.transparency_dither_amount = 100;
  if (settings.reduction_algorithm == ReductionAlgorithm::kFileBased) {
    settings.named_palette = stream.ReadUnicodeString();
    if (!IsKnownPalette(settings.named_palette)) settings.reduction_algorithm = ReductionAlgorithm::kCustom;
  }
  settings.matte_color = ReadColor(stream);
  stream.Skip(stream.ReadCount());
  ReadPalette(stream, settings);
}

void ReadShifts(SReadStream& stream, ColorTableControl& control) {
  constexpr uint64_t kHeaderSize = 8;
  if (stream.GetLength() <= kHeaderSize || stream.ReadLong() != kShiftsVersion) return;
  const uint32_t count = stream.ReadULong();
  if (count > kMostShifts) ThrowUnknownSettingsFormat();
  for (uint32_t i = 0; i < count; ++i) {
    const ShiftEntry entry{ReadColor(stream), ReadColor(stream), ReadColor(stream)};
    control.Lock(entry.range_start);
    control.AddShiftEntry(entry);
  }
}

}  // namespace

TargetSettings ReadLegacyResources(const ImageResources& resources) {
  const std::vector<uint8_t> choices = resources.FindPlugin(FourCC("mtar"), 0).GetBytes();
  const std::vector<uint8_t> shifts = resources.FindPlugin(FourCC("mshi"), 0).GetBytes();
  SReadStream choices_stream(choices, std::endian::big), shifts_stream(shifts, std::endian::big);
  TargetSettings settings;
  try {
    ReadSettings(choices_stream, settings);
    ReadShifts(shifts_stream, settings.color_table_control);
  } catch (const ReadOffEndException&) {
    ThrowUnknownSettingsFormat();
  }
  settings.Normalize();
  return settings;
}
