/*
 * Tests how file formats are looked up by their number, both built-in ones and one registered at
 * run time. Descriptions, capabilities, default settings and writers come from separate functions,
 * and a registered helper has to feed them all. The last test adds a stub format and walks through
 * these functions in turn.
 */
#include "formats/format_helper.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "target_settings/settings_comparison.h"

namespace {

TEST(FormatRegistry, BuiltInFormatsHaveTypesAndFilters) {
  struct Case {
    FileFormat format;
    uint32_t type;
    std::vector<NanoTrellis::UnicodeString> extensions;
  };
  const Case cases[] = {{FileFormat::kGIF, FourCC("GIFf"), {u"gif"}},
                        {FileFormat::kJPEG, FourCC("JPEG"), {u"jpg", u"jpeg", u"jpe"}},
                        {FileFormat::kPNG8, FourCC("PNGf"), {u"png"}},
                        {FileFormat::kWBMP, FourCC("WBPf"), {u"wbm", u"wbmp"}}};
  for (const Case& row : cases) {
    const FileTypeFilter filter = GetFormatDescription(row.format).MakeFileFilter();
    // Types and extensions are compared as whole lists, so their order counts too.
    EXPECT_EQ(filter.types, std::vector{row.type});
    EXPECT_EQ(filter.extensions, row.extensions);
    // Built-in formats answer false here; the stub below answers true once it is registered.
    EXPECT_FALSE(IsKnownFileFormat(row.format));
  }
}

TEST(FormatRegistry, AWirelessBitmapHasNoPlaceForRecords) {
  // A writer can be made plainly or for target settings, and both ways must agree that there are
  // no image resources.
  const std::unique_ptr<CFileFormat> formats[] = {
      CreateFormat(FileFormat::kWBMP), CreateFormatForTarget(MakeDefaultSettings(FileFormat::kWBMP), {}, nullptr, {})};
  for (const auto& format : formats) {
    EXPECT_FALSE(format->HasImageResources());
    EXPECT_THROW(format->GetImageResources(), NanoTrellis::AssertionFailedException);
  }
}

TEST(FormatRegistry, ARegisteredFormatAnswersAsABuiltInOne) {
  class StubFormat : public CFileFormat {};
  constexpr FileFormat kStub{4};
  // These checks must come before the registration, which this test does not take back.
  EXPECT_THROW(GetFormatDescription(kStub), NanoTrellis::AssertionFailedException);
  EXPECT_THROW(GetFormatCapabilities(kStub), NanoTrellis::AssertionFailedException);

  CFileFormatHelper helper{.description = {"$$$/Format/Stub=Stub", u"st", u"stub", "image/x-stub", 0, std::endian::big},
                           .create_writer = [](auto&&...) { return std::make_unique<StubFormat>(); }};
  // With this capability the quality counts for the format, so the checks below expect it to
  // survive ReduceToFormat and to matter in the comparison.
  helper.settings.capabilities.lossy_or_quality = true;
  RegisterFormatHelper(kStub, helper);
  // A built-in format cannot be replaced by a helper.
  EXPECT_THROW(RegisterFormatHelper(FileFormat::kGIF, helper), NanoTrellis::AssertionFailedException);

  EXPECT_TRUE(IsKnownFileFormat(kStub) && CanWriteFormat(kStub));
  EXPECT_TRUE(GetFormatDescription(kStub).MatchesExtension(u"stub"));
  // The new extension joins the common list once, and the built-in "jpe" is still there once.
  for (const char16_t* extension : {u"st", u"jpe"}) EXPECT_EQ(std::ranges::count(GetImageExtensions(), extension), 1);
  TargetSettings settings = MakeDefaultSettings(kStub);
  EXPECT_EQ(settings.file_format, kStub);
  EXPECT_EQ(settings.quality, 60);
  // Differs from the default of 60, so a lost or ignored quality would be noticed.
  settings.quality = 7;
  EXPECT_EQ(ReduceToFormat(settings).quality, 7);
  EXPECT_FALSE(TargetSettingsEqualForFormat(settings, MakeDefaultSettings(kStub)));
  EXPECT_TRUE(dynamic_cast<StubFormat*>(CreateFormatForTarget(settings, {}, nullptr, {}).get()));
  // The helper supplies a writer for target settings only, so the plain way yields null and does
  // not throw.
  EXPECT_EQ(CreateFormat(kStub), nullptr);
}

}  // namespace
