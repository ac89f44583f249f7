/*
 * Sends the settings for an output format through descriptors, big-endian bytes, copies and format
 * conversions, and checks what survives. Many tests start from MakeDefaultSettings, or from
 * MakeUnusualSettings, which moves fields away from the defaults so that a lost one shows.
 * ReduceToFormat is the yardstick for equality wherever a format has no use for some fields. The
 * later tests cover the settings remembered between runs and those kept by slice group. The format
 * finder and the remembered settings outlive a single test, so tests put them into a known state
 * themselves.
 */
#include "target_settings/target_settings.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <set>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/values/descriptor.h"
#include "target_settings/added_formats.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/optimization_settings.h"
#include "target_settings/settings_comparison.h"
#include "target_settings/settings_names.h"
#include "target_settings/stored_channels.h"
#include "tests/target_settings/written_bytes.h"

namespace {

// kSVG isn't among them; the first test adds it once it has installed a finder that answers for
// it.
constexpr FileFormat kFormats[] = {FileFormat::kGIF, FileFormat::kJPEG, FileFormat::kPNG8, FileFormat::kPNG24,
                                   FileFormat::kWBMP};

// Settings that differ from the default ones in every field that some format uses.
TargetSettings MakeUnusualSettings(FileFormat format) {
  TargetSettings settings = MakeDefaultSettings(format);
  settings.extra_options = NewDescriptor("null");  // as descriptors are read that have no class
  SetDescriptorInteger(settings.extra_options, "depth", 3);
  // Flipped instead of set, here and for optimized below, so that the value differs whatever the
  // format's default is.
  settings.transparency = !settings.transparency;
  settings.transparency_dither_algorithm = DitherAlgorithm::kNoise;
  settings.transparency_dither_amount = 12;
  settings.matte_color = NativeQuad::FromNumber(0xFF123456);
  settings.no_matte_color = true;
  settings.num_colors = 17;
  settings.reduction_algorithm = ReductionAlgorithm::kFileBased;
  settings.named_palette = u"Ocean";
  settings.auto_reduce = true;
  settings.web_shift_percent = 34;
  settings.rollover_master_palette = true;
  settings.color_table = {NativeQuad::FromNumber(0xFF000001)};
  // The locked color is the one in the table, so the table and its control belong together.
  settings.color_table_control.Lock(NativeQuad::FromNumber(0xFF000001));
  settings.dither_algorithm = DitherAlgorithm::kPattern;
  settings.dither_percent = 45;
  settings.interlaced = true;
  settings.lossy = 56;
  settings.quality = 67;
  settings.optimized = !settings.optimized;
  settings.progressive = true;
  settings.blur_amount = 1.5;
  settings.embed_icc_profile = true;
  settings.add_metadata = false;
  // The floor of 6 lies within a percentage, so storing has no reason to change it.
  for (ZonedInfo& zone : settings.zones.zones) zone = {.channel_id = 5, .floor = 6, .emphasize_text = true};
  return settings;
}

// An added format that makes use of every setting.
const AddedFormat* FindDemandingFormat(FileFormat format) {
  // Static, because the caller gets a pointer that has to stay valid after the return. It starts
  // from what GIF can do and adds features that GIF lacks, so one format exercises both kinds.
  static const AddedFormat demanding = [] {
    AddedFormat added{.capabilities = GetFormatCapabilities(FileFormat::kGIF)};
    FormatCapabilities& uses = added.capabilities;
    uses.optimized = uses.progressive = uses.blur = uses.color_profile = uses.zones[size_t(Zone::kQuality)] = true;
    added.default_settings.file_format = FileFormat::kSVG;
    return added;
  }();
  // Null tells the caller that the format isn't an added one.
  return format == FileFormat::kSVG ? &demanding : nullptr;
}

TEST(TargetSettings, AreStoredAsFarAsTheirFormatGoes) {
  SetAddedFormatFinder(FindDemandingFormat);
  std::vector<FileFormat> formats(std::begin(kFormats), std::end(kFormats));
  formats.push_back(FileFormat::kSVG);
  for (FileFormat format : formats) {
    TargetSettings settings = MakeUnusualSettings(format);
    // Done before storing, or a value adjusted on the way would look like one that was lost.
    settings.Normalize();
    TargetSettings read = TargetSettings::FromDescriptor(settings.ToDescriptor());
    // Both sides are reduced, as the descriptor leaves out what the format has no use for.
    EXPECT_EQ(ReduceToFormat(read), ReduceToFormat(settings)) << int(format);
    std::vector<uint8_t> bytes = GetWrittenBytes(settings);
    SReadStream stream(bytes, std::endian::big);
    // Compared with what came from the descriptor, not with the original settings: the two ways of
    // storing must agree with each other.
    EXPECT_EQ(TargetSettings::Read(stream), read) << int(format);
    // A reader that stopped early would leave the next record in a longer stream to start at the
    // wrong place.
    EXPECT_EQ(stream.GetRemaining(), 0u);
  }
  // The finder would otherwise stay in force for the tests that follow.
  SetAddedFormatFinder(nullptr);
}

TEST(TargetSettings, DescriptorsHoldTheKeysOfTheirFormat) {
  // A set names the keys that must be present; the rest of the eight asked for below must be
  // missing. JPEG, for example, has three of them and lacks five.
  const std::pair<FileFormat, std::set<std::string_view>> kCases[] = {
      {FileFormat::kGIF, {"numColors", "colorTable", "ditherAlgorithm", "transparency", "matteColor", "lossy"}},
      {FileFormat::kJPEG, {"quality", "optimized", "matteColor"}},
      {FileFormat::kPNG24, {"transparency", "matteColor"}},
      {FileFormat::kWBMP, {"ditherAlgorithm"}}};
  for (const auto& [format, keys] : kCases) {
    ValueDictionary descriptor = MakeDefaultSettings(format).ToDescriptor();
    for (const char* key :
         {"numColors", "colorTable", "ditherAlgorithm", "transparency", "matteColor", "lossy", "quality", "optimized"})
      EXPECT_EQ(DescriptorHasKey(descriptor, key), keys.contains(key)) << int(format) << " " << key;
  }
}

TEST(TargetSettings, OtherPicturesGetThePaletteFromBeforeItsEdits) {
  const TargetSettings settings = MakeUnusualSettings(FileFormat::kGIF);
  TargetSettings edited = settings;
  // EditPalette turns the algorithm into kCustom and remembers the choice made before. That memory
  // has to go through the descriptor too, since it is the settings read back that are asked for
  // it.
  edited.EditPalette();
  // A change after the edit must not leak into the remembered choice.
  edited.num_colors = 5;
  const TargetSettings read = TargetSettings::FromDescriptor(edited.ToDescriptor());
  EXPECT_EQ(read.reduction_algorithm, ReductionAlgorithm::kCustom);
  EXPECT_EQ(read.WithoutPaletteEdits().GetPaletteChoice(), settings.GetPaletteChoice());
  EXPECT_EQ(read.WithoutPaletteEdits().named_palette, settings.named_palette);

  edited.is_palette_shared = true;  // as one that was chosen for the whole run, and edited later
  edited.EditPalette();
  // The shared palette counts as the choice here, so it stays custom. WithoutPicture goes back
  // further, to what was chosen before either edit.
  EXPECT_EQ(edited.WithoutPaletteEdits().reduction_algorithm, ReductionAlgorithm::kCustom);
  EXPECT_EQ(WithoutPicture(edited).GetPaletteChoice(), settings.GetPaletteChoice());
}

TEST(TargetSettings, CodesAreKnownByName) {
  for (FileFormat format : kFormats) EXPECT_EQ(FileFormatFromName(FileFormatName(format)), format);
  EXPECT_EQ(DitherAlgorithmName(DitherAlgorithm::kFastDiffusion), MakeDescriptorKey("fastDiffusion"));
  EXPECT_EQ(DitherAlgorithmFromName("pattern"), DitherAlgorithm::kPattern);
  EXPECT_EQ(ReductionAlgorithmName(ReductionAlgorithm::kBlackWhite), Atom()) << "it isn't stored";
  // An unknown name isn't an error: it falls back to kAdaptive.
  EXPECT_EQ(ReductionAlgorithmFromName("nobody's"), ReductionAlgorithm::kAdaptive);
  ValueDictionary descriptor = NewDescriptor("null");
  SetReductionAlgorithmEnum(descriptor, "colors", ReductionAlgorithm::kWeb);
  SetDitherAlgorithmEnum(descriptor, "dither", DitherAlgorithm::kNoise);
  // Written by enum value and read back as a number from the list of names: kWeb has code 5 there,
  // and kNoise below has code 4.
  EXPECT_EQ(GetDescriptorEnumCode(descriptor, "colors", GetNames(ReductionAlgorithm())), 5);
  EXPECT_EQ(GetDescriptorEnumCode(descriptor, "dither", GetNames(DitherAlgorithm())), 4);
}

// The fixed fields alone, as programs without descriptors leave them.
TEST(TargetSettings, AreReadWithoutTheirDescriptor) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kPNG8);
  settings.num_colors = 33;
  // NaN equals nothing, itself included, so it has to come back as 0 for comparisons to work.
  settings.blur_amount = std::numeric_limits<float>::quiet_NaN();
  std::vector<uint8_t> bytes = GetWrittenBytes(settings);
  // The parts add up to 1134 bytes. The resize below cuts off what comes after them, and four zero
  // bytes take the place of the descriptor.
  constexpr size_t kFixedSize = 61 + 36 + 1029 + 8;
  bytes.resize(kFixedSize);
  bytes.insert(bytes.end(), 4, 0);
  SReadStream stream(bytes, std::endian::big);
  TargetSettings read = TargetSettings::Read(stream);
  EXPECT_EQ(read.num_colors, 33);
  EXPECT_EQ(read.blur_amount, 0);

  // Byte 3 is the lowest one of the big-endian number that opens the record.
  bytes[3] = 4;  // a version that never was
  SReadStream unknown(bytes, std::endian::big);
  EXPECT_THROW(TargetSettings::Read(unknown), NanoTrellis::OperationFailedException);
}

TEST(TargetSettings, AStoredFloorIsAPercentage) {
  ZonedSettings stored;
  // Far above the range: 2147483647 must come back as 100 from the descriptor as well as from the
  // stream.
  stored[Zone::kDither].floor = std::numeric_limits<int32_t>::max();
  EXPECT_EQ(ZonedInfo::FromDescriptor(stored[Zone::kDither].ToDescriptor()).floor, 100);
  const std::vector<uint8_t> bytes = GetWrittenBytes(stored);
  SReadStream stream(bytes, std::endian::big);
  EXPECT_EQ(ZonedSettings::Read(stream)[Zone::kDither].floor, 100);
}

TEST(TargetSettings, CopiesAreValid) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  // Assigning to a field checks nothing, so settings can hold such values until they are copied.
  settings.num_colors = 300;
  settings.reduction_algorithm = ReductionAlgorithm::kBlackWhite;
  settings.dither_algorithm = DitherAlgorithm(3);
  // The copy constructor puts values right: 300 colors become 256, and kBlackWhite becomes
  // kSelective.
  TargetSettings copy = settings;
  EXPECT_EQ(copy.num_colors, 256);
  EXPECT_EQ(copy.reduction_algorithm, ReductionAlgorithm::kSelective);
  EXPECT_EQ(copy.dither_algorithm, DitherAlgorithm::kNoise);
  copy = settings;
  // Assignment, unlike construction, takes the values as they are, so 300 stays 300.
  EXPECT_EQ(copy.num_colors, 300);

  TargetSettings jpeg = MakeDefaultSettings(FileFormat::kJPEG);
  jpeg.blur_amount = std::numeric_limits<float>::quiet_NaN();
  EXPECT_EQ(TargetSettings(jpeg).blur_amount, 0);
}

// All fields, in their order: one that is added must be named here.
auto TieFields(const TargetSettingsFields& settings) {
  const auto& [format, extra, transparency, transparency_dither, transparency_amount, matte, no_matte, colors,
               reduction, auto_reduce, web_shift, palette_name, master, table, control, before_custom, is_shared,
               dither, dither_amount, interlaced, lossy, quality, optimized, progressive, blur, profile, metadata,
               zones] = settings;
  // The tuple holds references, so the settings must outlive it. The palette's name, the choice
  // before a custom palette and the shared flag are left out. The zones go in one by one, as
  // indices 24 to 27, so that a comparison can tell them apart.
  return std::tie(format, extra, transparency, transparency_dither, transparency_amount, matte, no_matte, colors,
                  reduction, auto_reduce, web_shift, master, table, control, dither, dither_amount, interlaced, lossy,
                  quality, optimized, progressive, blur, profile, metadata, zones.zones[0], zones.zones[1],
                  zones.zones[2], zones.zones[3]);  // a palette's name becomes the palette
}

TEST(SettingsComparison, EachFieldMattersToAFormat) {
  // Gathers the indices of fields that at least one format keeps. A field that no format keeps
  // would be missing at the end, which means that ReduceToFormat drops it everywhere.
  std::set<size_t> kept;
  for (FileFormat format : kFormats) {
    const TargetSettings given = MakeUnusualSettings(format), usual = MakeDefaultSettings(format);
    const TargetSettings reduced = ReduceToFormat(given);
    // The index must be a constant for std::get, so the loop over the fields is a fold over an
    // index sequence.
    [&]<size_t... I>(std::index_sequence<I...>) {
      const auto is_kept = [&](auto index) {
        const auto& value = std::get<index>(TieFields(reduced));
        // Both halves are needed. A value that equals the default proves nothing, as a reduction
        // may have reset it; 17 colors count if the reduced settings still hold 17 and the default
        // is another number.
        return value == std::get<index>(TieFields(given)) && value != std::get<index>(TieFields(usual));
      };
      ((is_kept(std::integral_constant<size_t, I>()) ? void(kept.insert(I)) : void()), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<decltype(TieFields(given))>>());
  }
  // Starts at 1 because index 0 is the format, which is the same in the given and the usual
  // settings and so can't count as kept.
  for (size_t i = 1; i < std::tuple_size_v<decltype(TieFields({}))>; ++i) EXPECT_TRUE(kept.contains(i)) << i;
}

TEST(SettingsComparison, CountsWhatTheFormatUses) {
  TargetSettings a = MakeDefaultSettings(FileFormat::kJPEG);
  TargetSettings b = a;
  b.num_colors = 5;
  // JPEG has no use for a number of colors, so the difference disappears; the quality below does
  // count.
  EXPECT_EQ(ReduceToFormat(a), ReduceToFormat(b));
  b.quality = 5;
  EXPECT_NE(ReduceToFormat(a), ReduceToFormat(b));

  TargetSettings gif = MakeDefaultSettings(FileFormat::kGIF);
  gif.lossy = 10;
  EXPECT_TRUE(UsesLossyGIF(gif));
  gif.interlaced = true;
  // Interlacing rules out lossy compression, although the field still holds 10.
  EXPECT_FALSE(UsesLossyGIF(gif));
}

TEST(LastUsedSettings, ConversionKeepsWhatBothFormatsUse) {
  TargetSettings remembered = MakeDefaultSettings(FileFormat::kGIF);
  remembered.num_colors = 99;
  // Remembered for GIF with 99 colors, to be told apart from the 12 that the converted settings
  // begin with.
  StoreLastUsedTargetSettings(remembered);

  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.num_colors = 12;
  settings.matte_color = NativeQuad::FromNumber(0xFF112233);
  ConvertTargetSettingsToFormat(settings, FileFormat::kPNG8);
  // Both formats have a palette, so the current 12 is carried over.
  EXPECT_EQ(settings.num_colors, 12);
  ConvertTargetSettingsToFormat(settings, FileFormat::kJPEG);
  EXPECT_EQ(settings.quality, 60);
  ConvertTargetSettingsToFormat(settings, FileFormat::kGIF);
  // The 12 was lost on the way through JPEG, so the remembered 99 steps in. The matte color, which
  // GIF and JPEG both use, is still the one set above.
  EXPECT_EQ(settings.num_colors, 99);
  EXPECT_EQ(settings.matte_color, NativeQuad::FromNumber(0xFF112233));
}

TEST(LastUsedSettings, AreNotThoseThatADocumentHadForOneOfItsSlices) {
  // Clears what earlier tests may have stored, such as the 99 colors above.
  ForgetLastUsedSettings();
  const TargetSettings usual = MakeDefaultSettings(FileFormat::kGIF);
  TargetSettings linked = usual;
  linked.num_colors = 12;
  // Holds copies, so the changes to linked in the loop don't reach it.
  const std::vector found = {MakeDefaultSettings(FileFormat::kJPEG), linked};
  for (const bool interlaced : {false, true}) {
    linked.interlaced = interlaced;
    // In the first round the settings are just as they were found, and nothing is remembered. In
    // the second they differ in interlaced, and that alone is kept: the 12 colors came from the
    // document and stay out.
    KeepTargetSettings(found, linked);
    EXPECT_EQ(GetLastFileFormat(), std::nullopt);
    EXPECT_EQ(GetLastUsedTargetSettings(FileFormat::kGIF).num_colors, usual.num_colors);
    EXPECT_EQ(GetLastUsedTargetSettings(FileFormat::kGIF).interlaced, interlaced);
  }
}

TEST(OptimizationSettings, GroupsFallBackToTheDefaultOne) {
  COptimizationSettings settings;
  // Taken before the change, to show that a copy doesn't see what is set later.
  COptimizationSettings before = settings;
  settings.SetTargetSettings(MakeDefaultSettings(FileFormat::kJPEG), SliceGroupID(7));
  EXPECT_EQ(settings.GetTargetSettings(SliceGroupID(7)).file_format, FileFormat::kJPEG);
  // Group 8 has no settings of its own and gets those of the default group, which is still GIF.
  EXPECT_EQ(settings.GetTargetSettings(SliceGroupID(8)).file_format, FileFormat::kGIF);
  EXPECT_EQ(before.GetTargetSettings(SliceGroupID(7)).file_format, FileFormat::kGIF);

  std::vector<uint8_t> bytes = GetWrittenBytes(settings);
  SReadStream stream(bytes, std::endian::big);
  EXPECT_EQ(COptimizationSettings::Read(stream), settings);
  // Four zero bytes are enough to be read as untouched settings.
  std::vector<uint8_t> empty(4);
  SReadStream nothing(empty, std::endian::big);
  EXPECT_EQ(COptimizationSettings::Read(nothing), before);

  // With nothing to keep, group 7 goes, while the default group stays.
  settings.KeepOnly({});
  EXPECT_EQ(settings, before);
}

TEST(OptimizationSettings, AChannelIsInUseOnlyInZonesThatItsGroupsFormatHas) {
  const SliceGroupID group{3};
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.zones[Zone::kDither].channel_id = 5;
  COptimizationSettings all;
  all.SetTargetSettings(settings, group);
  EXPECT_TRUE(AnyTargetUsesZoneChannel(all, 5));
  EXPECT_FALSE(AnyTargetUsesZoneChannel(all, 6));
  EXPECT_TRUE(all.RemoveTargetSettings(group));
  // The default group can't be removed, as the others fall back to it.
  EXPECT_FALSE(all.RemoveTargetSettings(kDefaultSliceGroup));
  EXPECT_FALSE(AnyTargetUsesZoneChannel(all, 5));
  settings.file_format = FileFormat::kJPEG;
  all.SetTargetSettings(settings, group);
  // Channel 5 is still entered in the dither zone, but JPEG has no such zone, so it doesn't count.
  EXPECT_FALSE(AnyTargetUsesZoneChannel(all, 5));
}

TEST(OptimizationSettings, AnswerForAllGroups) {
  // The default group is PNG-24, which adds nothing to either answer, so the results come from
  // group 3 alone.
  COptimizationSettings all(MakeDefaultSettings(FileFormat::kPNG24));
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  const auto expect = [&](bool embeds_profile, bool has_free_zone) {
    // Replaces the settings of the same group at each call, so no earlier case lingers.
    all.SetTargetSettings(settings, SliceGroupID{3});
    EXPECT_EQ(AnyTargetEmbedsProfile(all), embeds_profile);
    EXPECT_EQ(AnyTargetHasZoneWithoutChannel(all), has_free_zone);
  };
  settings.embed_icc_profile = true;  // of no use for GIF
  expect(false, true);
  for (ZonedInfo& zone : settings.zones.zones) zone.channel_id = 5;
  expect(false, false);
  settings.file_format = FileFormat::kJPEG;
  expect(true, false);
}

TEST(StoredChannel, IsFoundByItsNumberOrItsOldPlace) {
  // A place counts from one: with 300000 and 200000, a stored 2 means the second channel, and 3 is
  // past the end. With channels 1 and 3, a stored 2 must not be taken for the second channel.
  const struct {
    std::vector<int32_t> channels;
    int32_t stored, found;
  } kCases[] = {{{1, 3}, 3, 3},
                {{1, 3}, 2, ZonedInfo::kNoChannel},
                {{300000, 200000}, 2, 200000},
                {{300000, 200000}, 3, ZonedInfo::kNoChannel}};
  for (const auto& [channels, stored, found] : kCases) EXPECT_EQ(FindStoredChannel(channels, stored), found) << stored;
}

}  // namespace
