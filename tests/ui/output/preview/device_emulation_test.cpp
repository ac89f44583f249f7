/*
 * Checks the script that opens a file in the device emulator and the export that makes this file.
 * The script is compared as text for a GIF and for each SVG profile; the export runs on a document
 * from a FakeSource, with TMPDIR set to the test's folder.
 */
#include "ui/output/preview/device_emulation.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "foundation/values/descriptor.h"
#include "framework/core/progress_scope.h"
#include "target_settings/vector_options.h"
#include "tests/document/fake_source.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/scoped_variable.h"

namespace {

TEST(DeviceEmulation, TheScriptNamesTheFileAndItsSVGProfile) {
  const FilePath file = MakeAbsoluteFilePath("/tmp/it's é");
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  EXPECT_EQ(MakeEmulationScript(file, settings), "app.emulate('/tmp/it\\'s é'); ");

  settings.file_format = FileFormat::kSVG;
  // The number rises after each use, so the profiles go with -1 to 4: the first is SVG 1.0 and the
  // last SVG Tiny 1.2.
  int32_t dtd = -1;
  for (const std::string profile :
       {"SVG,1.0", "SVG,1.1", "SVGTINY,1.1", "SVGTINYPLUS,1.1", "SVGBASIC,1.1", "SVGTINY,1.2"}) {
    SetDescriptorEnum(settings.extra_options, Atom("svgDTD"), kSVGDTDCodes, dtd++);
    EXPECT_EQ(MakeEmulationScript(file, settings), "app.emulateVersion('/tmp/it\\'s é',FileType." + profile + ");");
  }
}

class EmulatedFile : public TestFolder {};

TEST_F(EmulatedFile, LiesAmongTheImagesOnlyWhenLayersAreExported) {
  const ScopedVariable temporary("TMPDIR", folder_.GetText());
  RegisterImages();
  FakeSource source;
  CImageDocument document(source);
  LProgressScope loading, first, second;
  document.ReloadFromHost(loading, true);
  const FilePath whole = ExportImageForEmulation(document, first);
  EXPECT_THAT(whole.GetParentDirectory().GetName(), testing::EndsWith(".tmp"));

  // Layers move the file into an images folder. The second export gets a folder of its own, so the
  // first file can still be read below.
  document.GetCSSLayersSettings() = {true, {{1, "sky", true}, {2, "sea", true}}};
  const FilePath layer = ExportImageForEmulation(document, second);
  EXPECT_THAT(layer.GetText(), testing::HasSubstr("_001.tmp/images/"));
  EXPECT_FALSE(Read(whole).empty() || Read(layer).empty());
  EXPECT_TRUE(document.GetOutputSettings().html.file_saving.name_compatibility.unix_like);
  EXPECT_TRUE(source.written.empty());
}

}  // namespace
