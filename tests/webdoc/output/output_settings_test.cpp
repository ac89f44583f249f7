/*
 * Writes output settings to a memory block as a big-endian stream and reads them back. Write turns
 * settings into bytes; one Read takes such bytes, the other first writes out a dictionary built by
 * hand, so that tests can feed in entries that Write would not produce. Together they check that
 * defaults are left out, that changed fields survive, and how the reader treats incomplete or
 * wrong entries.
 */
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor_stream.h"
#include "webdoc/output/output_settings_io.h"

namespace {

std::string Write(const OutputSettings& settings) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WriteOutputSettings(settings, stream);
  // Finish comes before GetBlock, so the block is taken once writing is over.
  stream.Finish();
  std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}

// The length comes from the view, so zero bytes in the text are read like the rest.
OutputSettings Read(std::string_view text) {
  SReadStream stream(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()), std::endian::big);
  return ReadOutputSettings(stream);
}

OutputSettings Read(const ValueDictionary& dictionary) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WriteActionDescriptor(stream, dictionary);
  stream.Finish();
  SReadStream back(*port.GetBlock(), std::endian::big);
  return ReadOutputSettings(back);
}

TEST(OutputSettings, DefaultsTakeAFewBytes) {
  using namespace std::string_literals;
  // The s suffix keeps the zero bytes, at which a plain literal would end when made into a string.
  // A four-byte length stands before each name: 4 for null, 7 for Version. That one entry is all
  // that default settings leave.
  std::string expected =
      "\0\0\0\x10"s
      "\0\0\0\x01\0\0"s
      "\0\0\0\x04null"s
      "\0\0\0\x01"s
      "\0\0\0\x07Version"s
      "long\0\0\0\0"s;
  EXPECT_EQ(Write({}), expected);
  EXPECT_EQ(Read(expected), OutputSettings());
}

TEST(OutputSettings, EveryFieldIsStored) {
  // Fields need values other than their defaults here, because one left at its default would
  // compare equal even if it were not stored.
  OutputSettings settings;
  settings.html.tag_case = LetterCase::kUpper;
  settings.html.attribute_case = LetterCase::kMixed;
  settings.html.encoding = 1252;
  settings.html.line_endings = LineEndings::kUnix;
  settings.html.indent = 4;
  settings.html.quote_all_attributes = false;
  settings.html.close_all_tags = true;
  settings.html.spacers_vertical = SpacerRule::kNever;
  settings.html.spacers_horizontal = SpacerRule::kAlways;
  settings.html.use_css = true;
  settings.html.styles_format = StylesFormat::kByClass;
  settings.html.include_comments = false;
  settings.html.include_zero_margins = false;
  settings.html.weftpage_compatible = true;
  settings.html.always_add_alt_attribute = false;
  settings.html.output_xhtml = true;
  settings.html.use_long_html_extension = false;
  settings.html.escape_double_byte_url_chars = true;
  settings.html.spacers_empty_cells = EmptyCells::kNoWrapWithCellSize;
  settings.html.td_width_height = CellSizes::kNever;
  settings.html.image_map_type = ImageMapType(77);  // unknown here, but somebody's
  settings.html.image_map_location = ImageMapLocation::kTop;
  FileSavingSettings& saving = settings.html.file_saving;
  saving.name_compatibility = {.mac = true, .windows = false, .unix_like = false};
  saving.image_names.SetComponent(0, FileNameComponent(NanoTrellis::UnicodeString(u"Bild-ü")));
  saving.html_names.SetComponent(1, EFileNameComponent::kDocName);
  saving.slice_names.SetComponent(5, EFileNameComponent::kUpperLetters);
  saving.copy_background = false;
  saving.use_image_subfolder = false;
  saving.output_multiple_files = true;
  saving.use_long_extensions = true;
  saving.include_xmp = true;
  saving.image_subfolder_name = u"pictures";
  saving.duplicate_file_name_behavior = 4;
  settings.background = {.use_image_as_background = true,
                         .color_state = BackgroundColorState::kCustom,
                         .color = RGBColor::FromPacked(0x123456),
                         .image_path = u"/tmp/back.gif"};
  settings.metadata = {.add_copyright = false,
                       .add_exif = true,
                       .add_xmp = true,
                       .write_minimal_xmp = true,
                       .add_xmp_source_file_uri = true,
                       .write_xmp_to_sidecar_files = true};
  EXPECT_EQ(Read(Write(settings)), settings);
}

TEST(OutputSettings, ReaderTakesWhatItUnderstands) {
  // A list shorter than the slots sets the first ones; the rest keep their defaults.
  ValueDictionary names{{"SliceFileNameComponents", ValueList{int32_t(EFileNameComponent::kHyphen)}}};
  ValueDictionary html{{"UseCSS", true}, {"FileSavingSettings", names}};
  // The expected settings have no colour, so red and green without blue are passed over, not half
  // applied.
  ValueDictionary background{{"BackgroundColorRed", 1}, {"BackgroundColorGreen", 2}};  // no blue
  ValueDictionary stored{{"Version", 0}, {"HTMLSettings", html}, {"HTMLBackgroundSettings", background}};

  OutputSettings expected;
  expected.html.use_css = true;
  expected.html.file_saving.slice_names.SetComponent(0, EFileNameComponent::kHyphen);
  EXPECT_EQ(Read(stored), expected);

  // With another version the contents are ignored and defaults come back, without an exception.
  stored.Set("Version", 1);
  EXPECT_EQ(Read(stored), OutputSettings());
  // Version 0 is put back so that the contents are looked at; a number where a dictionary belongs
  // is then an error.
  stored.Set("Version", 0);
  stored.Set("HTMLSettings", 5);
  EXPECT_THROW(Read(stored), NanoTrellis::BaseException);
}

}  // namespace
