/*
 * Checks that settings stored in two older plugin resources are turned into present
 * TargetSettings, and that names and format codes survive storage or fall back to a default.
 * OldSettings and OldShifts write the old layouts field by field, so the order of their calls is
 * the format itself. Read() puts both byte runs into ImageResources and calls the reader. Damaged
 * variants change one count or cut the end, and must fail with a message key rather than give
 * partial settings.
 */
#include "target_settings/legacy_settings.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor.h"
#include "imaging/persistence/image_resources.h"
#include "target_settings/settings_names.h"
#include "tests/target_settings/written_bytes.h"

namespace {

constexpr uint32_t kRed = 0xFFFF0000, kGreen = 0xFF00FF00, kBlue = 0xFF0000FF;

// The two fields are the counts that the damaged cases change; with their defaults the record is
// valid.
struct OldSettings {
  uint32_t skipped = 0;
  uint32_t colors = 2;

  void Write(SWriteStream& stream) const {
    for (int32_t number : {1, 0}) stream.WriteLong(number);  // version, GIF
    stream.WriteZeros(15);
    for (bool flag : {true, false, true, false, false, false, false}) stream.WriteBoolean(flag);
    for (int32_t number : {15, 16, 20, 0, 0, 0, 0, 7}) stream.WriteLong(number);
    stream.WriteUnicodeString(u"Unknown");
    for (uint32_t number : {kBlue, skipped, colors, kRed, kGreen}) stream.WriteLong(number);
    // The table has a fixed size: two colours are written above, and 254 zero entries of four
    // bytes fill it up to 256.
    stream.WriteZeros(254 * 4);
    // One flag for each of the 256 entries; the one at index 1 locks green.
    for (int i = 0; i < 256; ++i) stream.WriteBoolean(i == 1);
    stream.WriteBoolean(true);
  }
};

// Writes a single entry whatever count says, so that a count of 2 already promises more than the
// bytes hold.
struct OldShifts {
  uint32_t count = 1;

  void Write(SWriteStream& stream) const {
    for (uint32_t number : {0u, count, kRed, kRed, kBlue}) stream.WriteLong(number);
  }
};

TargetSettings Read(const std::vector<uint8_t>& settings, const OldShifts& shifts = {}) {
  ImageResources resources;
  resources.AppendPlugin(FourCC("mtar"), VMBuffer(settings));
  resources.AppendPlugin(FourCC("mshi"), VMBuffer(GetWrittenBytes(shifts)));
  return ReadLegacyResources(resources);
}

TEST(LegacySettings, AreRebuiltFromBothResources) {
  const NativeQuad red = NativeQuad::FromNumber(kRed), green = NativeQuad::FromNumber(kGreen);
  // Fields not set below must have the defaults for GIF.
  TargetSettings expected = MakeDefaultSettings(FileFormat::kGIF);
  expected.interlaced = true;
  expected.web_shift_percent = 50;
  expected.num_colors = 16;
  expected.lossy = 20;
  expected.dither_percent = 0;
  expected.reduction_algorithm = ReductionAlgorithm::kCustom;
  expected.named_palette = u"Unknown";
  expected.matte_color = NativeQuad::FromNumber(kBlue);
  expected.color_table = {red, green};
  expected.color_table.SetExact(true);
  // Green is locked by its flag in the table, red by its shift in the other resource.
  for (NativeQuad color : {green, red}) expected.color_table_control.Lock(color);
  expected.color_table_control.AddShiftEntry(red, expected.matte_color);
  EXPECT_EQ(Read(GetWrittenBytes(OldSettings())), expected);
  // With neither resource there are plain default settings, and no failure.
  EXPECT_EQ(ReadLegacyResources({}), TargetSettings());
}

// In turn: the last byte is missing, the skipped length runs far past the end, the table claims
// one colour more than its 256, and the shifts claim more entries than they have.
TEST(LegacySettings, DamagedOnesFail) {
  const std::vector<uint8_t> whole = GetWrittenBytes(OldSettings());
  const std::pair<std::vector<uint8_t>, OldShifts> cases[] = {
      {{whole.begin(), whole.end() - 1}, {}},
      {GetWrittenBytes(OldSettings{.skipped = 0xFFFFFFF0}), {}},
      {GetWrittenBytes(OldSettings{.colors = 257}), {}},
      {whole, {2}},
      {whole, {0xFFFFFFFF}},
  };
  for (const auto& [settings, shifts] : cases) {
    try {
      Read(settings, shifts);
      // Reached only when the damaged input was read without an exception.
      ADD_FAILURE();
    } catch (const NanoTrellis::StringException& failure) {
      EXPECT_THAT(failure.GetMessageKey().GetKeyText(), testing::HasSubstr("BadInternalVersion"));
    }
  }
}

// Both formats can be written, but the reader gives GIF for their codes. The name of an unknown
// reduction likewise falls back to adaptive.
TEST(SettingsNames, AnyFormatCodeCanBeWritten) {
  for (FileFormat format : {FileFormat::kNone, FileFormat::kSVG}) {
    TargetSettings settings;
    settings.file_format = format;
    SetDescriptorInteger(settings.extra_options, "depth", 3);
    EXPECT_TRUE(DescriptorHasKey(settings.ToDescriptor(), "addMetadata"));
    const std::vector<uint8_t> bytes = GetWrittenBytes(settings);
    SReadStream stream(bytes, std::endian::big);
    EXPECT_EQ(TargetSettings::Read(stream).file_format, FileFormat::kGIF);
  }
  EXPECT_EQ(DitherAlgorithmFromName(DitherAlgorithmName(DitherAlgorithm::kNoise)), DitherAlgorithm::kNoise);
  EXPECT_EQ(ReductionAlgorithmFromName("other"), ReductionAlgorithm::kAdaptive);
}

}  // namespace
