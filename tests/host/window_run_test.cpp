// The host's side of --window, with a plug-in that ends at once as a user would end it.
#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "api/export_terms.h"
#include "api/kvx_image.h"
#include "host/command_line/action_file.h"
#include "host/command_line/program.h"
#include "host/documents/slices_property.h"
#include "host/failure.h"
#include "host/suites/procedures.h"
#include "host/suites/window_library.h"
#include "tests/host/fake_plugin.h"
#include "tests/system_leaks.h"

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

class WindowRun : public testing::Test {
 protected:
  WindowRun() {
    setenv("QT_QPA_PLATFORM", "offscreen", true);
    fs::create_directory(folder_ / "chosen");
  }

  int Run(std::vector<std::string> arguments) {
    out_.str("");
    errors_.str("");
    arguments.insert(arguments.end(), {"--window", "--out", folder_ / ""});
    return RunProgram(arguments, out_, errors_, CallFakePlugin);
  }

  // Answers why not.
  static std::string Save(VDExportRecord& record, const fs::path& folder, std::vector<std::string> names) {
    const char* text = nullptr;
    if (record.save->Begin(folder.c_str(), &text) != kVDNoError) return text;
    for (const std::string& name : names) std::ofstream(fs::path(text) / name) << "saved";
    return record.save->Finish(true, &text) == kVDNoError ? "" : text;
  }

  // With a text for the document's slice.
  static void Remember(VDExportRecord& record) {
    Document document;
    document.width = document.height = 2;
    Slice& slice = document.slices.emplace_back();
    slice.id = 1;
    slice.width = slice.height = 2;
    slice.alt = "Photo";
    VDHandleBody slices{MakeSlicesProperty(document)};
    record.properties->Set(kVDSignature, kVDPropertySlices, 0, 0, &slices);
    record.document_changed = 1;
    record.descriptor_parameters->descriptor = MakeHandle(WriteDescriptor(GetRecording(record)));
  }

  TestFolder folder_;
  std::string photo_ = folder_.MakePicture("photo.png", "-size 4x2 xc:'#400000'");
  std::string document_text_ = R"({"layers": [{"file": "photo.png"}], "slices": [{"width": 2}]})";
  std::string document_ = folder_.MakeText("page.json", document_text_);
  std::ostringstream out_, errors_;
};

TEST_F(WindowRun, EndsAsTheUserEndsIt) {
  const struct {
    const char* ending;
    const char* option;
    bool saves, remembers, updates;
  } kCases[] = {{"Cancel", "--update", false, false, false},
                {"Done", "--no-update", false, true, false},
                {"Done", "--no-quiet", false, true, true},
                {"Save", "--no-quiet", true, true, true}};
  for (const auto& [ending, option, saves, remembers, updates] : kCases) {
    SCOPED_TRACE(std::string(ending) + ' ' + option);
    folder_.MakeText("page.json", document_text_);
    fs::remove(folder_ / "web.action");
    fake_start = [&, saves = saves, remembers = remembers](VDExportRecord& record) -> int16_t {
      if (record.descriptor_parameters->play != kVDPlayWithDialog) return SaveRedSamples(record);
      EXPECT_EQ(GetRecording(record).Find(kVDKeyFormat), nullptr) << "nobody asked for one";
      if (saves) {
        EXPECT_EQ(Save(record, folder_ / "chosen", {"page.gif"}), "");
      }
      if (remembers) Remember(record);
      return remembers ? kVDResultDone : kVDResultCanceled;
    };
    EXPECT_EQ(Run({document_, photo_, option, "--record", folder_ / "web.action"}), kDone) << errors_.str();
    EXPECT_EQ(fs::exists(folder_ / "chosen/page.gif"), saves);
    EXPECT_EQ(fs::exists(folder_ / "chosen/photo.gif"), saves) << "the further source";
    EXPECT_EQ(fs::exists(folder_ / "web.action"), remembers);
    EXPECT_EQ(ReadText(document_) != document_text_, updates);
    EXPECT_THAT(out_.str(), HasSubstr(saves ? "chosen/page.gif" : "no pictures were saved"));
  }
}

TEST_F(WindowRun, RefusesAWholeSaveThatWouldReplaceASource) {
  const std::string before = ReadText(photo_);
  fake_start = [&](VDExportRecord& record) {
    EXPECT_THAT(Save(record, folder_ / "", {"a.gif", "photo.png"}),
                testing::EndsWith("would be replaced: choose another name or folder"));
    EXPECT_NE(Save(record, folder_ / "missing", {"a.gif"}), "");
    return kVDResultCanceled;
  };
  EXPECT_EQ(Run({photo_}), kDone);
  EXPECT_EQ(ReadText(photo_), before);
  EXPECT_EQ(std::distance(fs::directory_iterator(folder_ / ""), {}), 3) << "the two sources and \"chosen\"";
}

TEST_F(WindowRun, SavesBesideTheChosenFolderOnlyWhenTheCommandLineSaysSo) {
  for (const bool says_so : {false, true}) {
    fake_start = [&](VDExportRecord& record) {
      EXPECT_THAT(Save(record, folder_ / "chosen", {"../a.gif"}), HasSubstr(says_so ? "" : "image folder"));
      return kVDResultCanceled;
    };
    EXPECT_EQ(Run({document_, says_so ? "--image-folder=.." : "--no-update"}), kDone);
    EXPECT_EQ(fs::exists(folder_ / "a.gif"), says_so);
  }
}

TEST_F(WindowRun, KeepsWhatIsWrittenIntoTheDocumentMeanwhile) {
  const struct {
    const char *slices, *updated, *complaint;
  } kCases[] = {
      {R"([{"width": 2}])", R"([{"width": 2, "alt": "Photo"}])", ""},
      {R"([{"width": 2, "link": "/"}])", R"([{"width": 2, "link": "/", "alt": "Photo"}])", ""},
      {R"([{"left": 3}, {"width": 2}])", R"([{"left": 3}, {"width": 2, "alt": "Photo"}])", ""},
      {R"([{"left": 1, "name": "new"}])", R"([{"left": 1, "name": "new"}])", "the slice 1 was changed by hand, too"},
      {R"([{"left": 3}, {"width": 1}])", R"([{"left": 3}, {"width": 1}])", "the slice 1 was changed by hand, too"},
      {R"([{"width": 2}], "records": {"mine": ["AAAA"]})", R"([{"width": 2, "alt": "Photo"}], "records": {})",
       "its stored settings were changed meanwhile, and these replace them"},
      {"?", "?", "the settings weren't stored: "},
      {R"([], "frames": "x")", R"([], "frames": "x")", "page.json: frames must be a list in [ ]"},
  };
  for (const auto& [slices, updated, complaint] : kCases) {
    folder_.MakeText("page.json", document_text_);
    const auto make_text = [](const std::string& list) {
      return "{\"layers\": [{\"file\": \"photo.png\"}],\n  \"slices\":" + list + "}";
    };
    fake_start = [&, text = make_text(slices)](VDExportRecord& record) {
      Remember(record);
      folder_.MakeText("page.json", text);
      return kVDResultDone;
    };
    const int status = Run({document_});
    EXPECT_EQ(status, errors_.str().find("weren't stored") != std::string::npos ? kFailed : kDone);
    EXPECT_EQ(ReadText(document_), make_text(updated));
    EXPECT_THAT(errors_.str(), HasSubstr(complaint));
    EXPECT_EQ(errors_.str().empty(), *complaint == 0);
    // What gave way is kept, and what found no place.
    const std::string copy = folder_ / "page (2).json";
    const bool gave_way = std::string(complaint).ends_with("these replace them");
    EXPECT_EQ(fs::exists(copy), gave_way || status == kFailed);
    if (!fs::exists(copy)) continue;
    EXPECT_THAT(errors_.str(), HasSubstr(copy));
    EXPECT_EQ(ReadText(copy), gave_way
                                  ? make_text(slices)
                                  : R"({"layers": [{"file": "photo.png"}], "slices": [{"width": 2, "alt": "Photo"}]})");
    fs::remove(copy);
  }
}

TEST_F(WindowRun, KeepsFrameTimesThatAreEditedMeanwhile) {
  folder_.MakeText("page.json", R"({"frames": [{"file": "photo.png", "delay": 8}]})");
  fake_start = [&](VDExportRecord& record) {
    Remember(record);
    folder_.MakeText("page.json", R"({"frames": [{"file": "photo.png", "delay": 33}]})");
    return kVDResultDone;
  };
  EXPECT_EQ(Run({document_}), kDone) << errors_.str();
  EXPECT_THAT(ReadText(document_), AllOf(HasSubstr(R"("delay": 33)"), HasSubstr(R"("alt": "Photo")")));
}

TEST_F(WindowRun, KeepsWhatWasTunedWhereTheDocumentCannotBeReached) {
  const fs::path gone = folder_ / "gone", link = folder_ / "link.json";
  const ScopedVariable home("HOME", folder_ / "chosen");
  fake_start = [&](VDExportRecord& record) {
    Remember(record);
    fs::remove_all(gone);
    fs::create_symlink(gone, gone);  // every call fails there, as on a share whose server is gone
    return kVDResultDone;
  };
  fs::create_symlink(gone / "page.json", link);
  for (const auto& [source, copy] :
       {std::pair(gone / "page.json", folder_ / "chosen/page (2).json"), {link, folder_ / "link (2).json"}}) {
    fs::remove(gone);
    fs::create_directory(gone);
    for (const char* file : {"photo.png", "page.json"}) fs::copy(folder_ / file, gone / file);
    EXPECT_EQ(Run({source}), kFailed);
    EXPECT_THAT(errors_.str(), HasSubstr(copy));
    EXPECT_THAT(ReadText(copy), HasSubstr(R"("alt": "Photo")"));
  }
}

TEST_F(WindowRun, SavesFurtherPicturesAlsoWhereItsSettingsCannotBeKept) {
  const fs::path recording = folder_ / "kept/web.action";
  for (const fs::path& missing : {fs::path(document_), recording.parent_path()}) {
    fs::create_directory(recording.parent_path());
    fake_start = [&](VDExportRecord& record) -> int16_t {
      if (record.descriptor_parameters->play != kVDPlayWithDialog) return SaveRedSamples(record);
      EXPECT_EQ(Save(record, folder_ / "chosen", {"page.gif"}), "");
      Remember(record);
      fs::remove(missing);
      return kVDResultDone;
    };
    EXPECT_EQ(Run({document_, photo_, "--record", recording}), kFailed);
    EXPECT_THAT(errors_.str(), HasSubstr(missing.string()));
    EXPECT_TRUE(fs::remove(folder_ / "chosen/photo.gif"));
    EXPECT_EQ(fs::exists(recording), missing == document_);
    folder_.MakeText("page.json", document_text_);
    fs::remove(recording);
  }
}

TEST_F(WindowRun, LeavesARecordedNameToTheFurtherPictureThatItIsKeptFor) {
  const std::string recording =
      folder_.MakeText("a", "destination = " + (folder_ / "x.gif").string() + "\ndestination-for = photo.png");
  fake_start = [&](VDExportRecord& record) -> int16_t {
    if (record.descriptor_parameters->play != kVDPlayWithDialog) return SaveRedSamples(record);
    EXPECT_EQ(Save(record, fs::path(photo_).parent_path(), {"page.gif"}), "");
    record.descriptor_parameters->descriptor = MakeHandle(WriteDescriptor(ParseAction("format = jpeg")));
    return kVDResultDone;
  };
  EXPECT_EQ(Run({document_, photo_, "--replay", recording}), kDone) << errors_.str();
  EXPECT_TRUE(fs::exists(folder_ / "x.jpg"));
}

TEST_F(WindowRun, OffersTheWholePageWhereOnlySettingsWereRecorded) {
  const std::string recording =
      folder_.MakeText("a", "operation = remember\ncolors = 8\nselected-only = yes\nselected-slices = 1");
  fake_start = [](VDExportRecord& record) -> int16_t {
    if (record.descriptor_parameters->play != kVDPlayWithDialog) return kVDResultDone;
    const EditorDescriptor offered = GetRecording(record);
    EXPECT_EQ(offered.Find(kVDKeySelectedSlicesOnly), nullptr);
    EXPECT_EQ(offered.Get<bool>(kVDKeySaveHTML), true);
    return kVDResultCanceled;
  };
  EXPECT_EQ(Run({document_, "--replay", recording, "--html"}), kDone) << errors_.str();
}

TEST_F(WindowRun, BeginsADocumentWithAFormatThatItCanKeepForAllSizes) {
  folder_.MakePicture("photo.png", "-size 61x40 plasma:red-blue -alpha off");
  for (const auto& [source, format] : {std::pair{document_, kVDFormatJPEG}, {photo_, kVDFormatPNG24}}) {
    fake_start = [&, format = format](VDExportRecord& record) {
      EXPECT_EQ(GetRecording(record).Get<Enumerated>(kVDKeyFirstFormat).value, format);
      return kVDResultCanceled;
    };
    EXPECT_EQ(Run({source, "--width", "9"}), kDone);
  }
}

TEST_F(WindowRun, ShowsPixelsOverItsCheckerboard) {
  fake_start = [](VDExportRecord& record) {
    const auto& images =
        *static_cast<const KVXImageSuite*>(FindSuiteOfWindow(kKVXImageSuiteName, kKVXImageSuiteVersion));
    const uint8_t bgra[] = {0, 0, 0, 0, 0, 0, 0, 0, 128, 128, 10, 255};
    const VDPixelMask mask = {bgra + 3, 12, 4};
    VDPixelMap map = {kVDPixelMapMasked, {0, 0, 1, 3}, kVDImageModeRGB, 12, 4, -1, bgra + 2, &mask, 0, 7,
                      kVDDisplaySRGB};
    const KVXImageHandle image = images.Create(3, 1, false);
    const KVXDrawerHandle drawer = images.BeginDraw(image);
    const auto* shown = reinterpret_cast<const uint32_t*>(images.GetPixels(image, nullptr));
    EXPECT_EQ(record.display_pixels(&map, &map.bounds, 0, 0, drawer), kVDNoError);
    EXPECT_THAT(std::vector(shown, shown + 3), testing::ElementsAre(0xFFFFFFFF, 0xFFD7D7D7, 0xFF0A8080));
    map.mask_kind = kVDDisplayGamma18;
    record.display_pixels(&map, &map.bounds, 0, 0, drawer);
    EXPECT_NEAR(shown[2] & 255, 146, 1) << "lighter";
    const VDRect beyond = {0, 0, 1, 4};
    EXPECT_EQ(record.display_pixels(&map, &beyond, 0, 0, drawer), kVDErrorBadParameter);
    images.Destroy(image);
    return kVDResultCanceled;
  };
  EXPECT_EQ(Run({photo_}), kDone);
}

TEST_F(WindowRun, SaysWhyThereIsNone) {
  EXPECT_EQ(Run({photo_, "--remember"}), kWrongUsage);
  EXPECT_THAT([&] { LoadWindowModule(folder_ / "none.so", nullptr); },
              testing::ThrowsMessage<Failure>(HasSubstr("the window module can't be loaded")));
}

}  // namespace
