// What the real plug-in makes of recordings and cancels.
#include <gmock/gmock.h>

#include <cstdlib>
#include <sstream>

#include "api/export_terms.h"
#include "host/actions/string_ids.h"
#include "host/command_line/action_file.h"
#include "host/command_line/program.h"
#include "host/export/plugin_library.h"
#include "host/suites/procedures.h"
#include "platform/text/base64.h"
#include "tests/host/fake_plugin.h"

using namespace export_terms;

namespace {

class Export : public testing::Test {
 protected:
  int Run(std::vector<std::string> arguments, VDEntryPoint plugin = nullptr) {
    errors_.str("");
    arguments.insert(arguments.end(), {"--preferences", folder_ / "preferences"});
    const int status = RunProgram(arguments, out_, errors_, plugin);
    EXPECT_EQ(CountHeldObjects(), 0);
    return status;
  }

  // Runs the plug-in on a record that `change` may still change; `look` sees what the run made of it.
  int RunChanged(
      std::vector<std::string> arguments, const std::function<void(VDExportRecord&)>& change,
      const std::function<void(const VDExportRecord&)>& look = [](const VDExportRecord&) {}) {
    fake_start = [=, plugin = LoadPlugin(GetPluginPath())](VDExportRecord& record) {
      change(record);
      intptr_t data = 0;
      int16_t result = 0;
      plugin(kVDSelectorStart, &record, &data, &result);
      look(record);
      return result;
    };
    return Run(std::move(arguments), CallFakePlugin);
  }

  // Runs a program on the results; its output when it succeeds.
  std::string Ask(const std::string& command) const {
    const std::string answer = folder_ / "answer";
    EXPECT_EQ(std::system(("cd " + (folder_ / "").string() + " && " + command + " > answer 2>&1").c_str()), 0)
        << ReadText(answer);
    return ReadText(answer);
  }

  TestFolder folder_;
  std::string photo_ = folder_.MakePicture("photo.png", "-size 61x40 plasma:red-blue -alpha off -depth 8");
  std::ostringstream out_, errors_;
};

TEST_F(Export, RecordingGivesTheSameBytes) {
  const std::string action = folder_ / "web.action";
  for (const auto& [format, name] :
       {std::pair{"gif", "a.gif"}, {"jpeg", "a.jpg"}, {"png-8", "a.png"}, {"png-24", "b.png"}, {"wbmp", "a.wbmp"}}) {
    const std::string result = folder_ / name;
    EXPECT_EQ(Run({photo_, "--format", format, "--scale", "80", "--out", result, "--record", action}), kDone);
    EXPECT_THAT(ReadText(action), testing::HasSubstr("\nscale = 80%\n"));
    const std::string first = ReadText(result);
    std::filesystem::remove(result);
    EXPECT_EQ(Run({photo_, "--replay", action}), kDone) << errors_.str();
    EXPECT_TRUE(ReadText(result) == first) << format;
  }
}

TEST_F(Export, LeavesTheDocumentAloneWhenTheEditorSaysSo) {
  static VDPropertyProcs own, not_playing;
  const auto stop_playing = [](VDExportRecord& record) {
    not_playing = own = *record.properties;
    not_playing.Get = [](VDCode signature, VDCode key, int32_t index, intptr_t* simple, VDHandle* complex) -> VDError {
      return key == kVDPropertyPlaying ? VDError(*simple = 0) : own.Get(signature, key, index, simple, complex);
    };
    record.properties = &not_playing;
  };
  EXPECT_EQ(RunChanged({photo_, "--scale", "50", "--out", folder_ / "a.gif"}, stop_playing), kDone) << errors_.str();
  EXPECT_EQ(Ask("identify -format %w a.gif"), "61");
  RunChanged({photo_, "--format", "jpeg", "--remember", "--record", folder_ / "a.action"}, stop_playing,
             [](const VDExportRecord& record) { EXPECT_FALSE(record.document_changed); });
}

TEST_F(Export, RecordsKeysInTheirOrder) {
  const std::string dither = "DthrDthADChSDCUIDChTDChV", indexed = "RedARChTRChVAuRdNCol" + dither + "WebSTDthTDtA";
  const std::pair<const char*, std::string> cases[] = {
      {"gif", indexed + "LossLChSLCUILChTLChVTrnsMtt "},
      {"jpeg", "QltyQChSQCUIQChTQChVOptmPassblurEICCMtt "},
      {"png-8", indexed + "TrnsMtt "},
      {"png-24", "TrnsMtt "},
      {"wbmp", "Mtt " + dither},
  };
  for (const auto& [format, expected] : cases) {
    ASSERT_EQ(Run({photo_, "--format", format, "--out", folder_ / format, "--record", folder_ / "action.bin"}), kDone);
    const EditorDescriptor recording = ReadActionFile(folder_ / "action.bin");
    std::string keys;
    for (const ActionItem& item : recording)
      for (int shift : {24, 16, 8, 0}) keys += char(item.key >> shift);
    EXPECT_EQ(keys, "Op  Fmt Intr" + expected + "MttRMttGMttBSHTMSImgSSSOSSLtDIDrIn  ");
    // A setting that was added to the table alone would get lost. Here is no palette to record, and no channel.
    const size_t row = size_t(std::ranges::find(kFormats, format, &EnumTerm::name) - kFormats.begin());
    for (const Term& term : kSettings) {
      const bool is_needed = term.IsUsedBy(row) && term.type != ValueType::kText && term.type != ValueType::kData;
      EXPECT_TRUE(!is_needed || recording.Find(term.key) != nullptr) << format << " " << term.name;
    }
  }
}

TEST_F(Export, SavesOnlyChosenSlices) {
  const std::string document = folder_.MakeText("page.json", R"({
    "layers": [{"file": "photo.png"}],
    "slices": [{"name": "left", "left": 0, "top": 0, "width": 30, "height": 40},
               {"name": "right", "left": 30, "top": 0, "width": 31, "height": 40}]})");
  EXPECT_EQ(Run({document, "--slices", "2", "--format", "gif", "--out", folder_ / "one"}), kDone) << errors_.str();
  EXPECT_EQ(Ask("find one -type f"), "one/images/right.gif\n");
}

TEST_F(Export, GivesAPageItsWholeTitle) {
  const std::string title = "夕暮れの湖に浮かぶ小さなボートと遠い山々の写真集";  // more than an IPTC record holds
  const std::string document =
      folder_.MakeText("page.json", R"({"layers": [{"file": "photo.png"}], "title": ")" + title + "\"}");
  EXPECT_EQ(Run({document, "--html", "--out", folder_ / "site/"}), kDone) << errors_.str();
  EXPECT_THAT(ReadText(folder_ / "site/page.html"), testing::HasSubstr("<title>" + title + "</title>"));
}

// As the window's settings can ask for: a name that no file has.
TEST_F(Export, ReplacesNothingWhenTheDocumentWantsFreeNames) {
  EditorDescriptor saving, page, settings;
  saving.Put(CodeOfName("DuplicateFileNameBehavior"), 4);
  page.Put(CodeOfName("FileSavingSettings"), saving);
  settings.Put(CodeOfName("Version"), 0);
  settings.Put(CodeOfName("HTMLSettings"), page);
  const std::string document =
      folder_.MakeText("page.json", R"({"layers": [{"file": "photo.png"}], "records": {"tesm": [")" +
                                        platform::EncodeBase64(WriteDescriptor(settings)) + "\"]}}");
  for (int run = 0; run < 2; ++run)
    EXPECT_EQ(Run({document, "--format", "gif", "--out", folder_ / "site"}), kDone) << errors_.str();
  EXPECT_EQ(Ask("ls site"), "page-001.gif\npage.gif\n");
}

TEST_F(Export, RemembersSettingsWithoutSaving) {
  const std::string document = folder_.MakeText("page.json", R"({
    "layers": [{"file": "photo.png"}],
    "slices": [{"name": "left", "left": 0, "top": 0, "width": 30, "height": 40},
               {"name": "middle", "left": 30, "top": 0, "width": 11, "height": 40},
               {"name": "right", "left": 41, "top": 0, "width": 20, "height": 40}]})");
  const std::string action = folder_.MakeText("a.action", "operation = remember\nformat = gif\ncolors = 5\n");
  EXPECT_EQ(Run({document, "--replay", action, "--update"}), kDone) << errors_.str();
  EXPECT_EQ(Run({document, "--remember", "--slices", "2,3", "--format", "jpeg"}), kDone) << errors_.str();
  EXPECT_FALSE(std::filesystem::exists(folder_ / "images"));
  EXPECT_EQ(Run({document, "--out", folder_ / "site"}), kDone) << errors_.str();
  EXPECT_EQ(Ask("identify -format %k site/images/left.gif"), "5");
  EXPECT_EQ(Ask("ls site/images"), "left.gif\nmiddle.jpg\nright.jpg\n");
}

TEST_F(Export, KeepsNoFormatThatNobodyAskedFor) {
  const std::string document = folder_.MakeText("page.json", R"({"layers": [{"file": "photo.png"}]})");
  const std::tuple<const char*, const char*, const char*> cases[] = {{"--no-quiet", "page.png\n", "page.jpg\n"},
                                                                     {"--colors=9", "page.png\n", "page.png\n"}};
  for (const auto& [option, icon, whole] : cases) {
    EXPECT_EQ(Run({document, "--width", "9", option, "--update", "--out", folder_ / "icon/"}), kDone) << errors_.str();
    EXPECT_EQ(Run({document, "--out", folder_ / "site/"}), kDone) << errors_.str();
    EXPECT_EQ(Ask("ls icon"), icon);
    EXPECT_EQ(Ask("ls site"), whole);
    std::filesystem::remove_all(folder_ / "site");
  }
}

int questions_until_cancel = 0;

TEST_F(Export, CancelInTheMiddleLeavesTheOldFile) {
  const std::string old = folder_.MakeText("old.gif", "old");
  for (int questions : {0, 1, 3}) {
    questions_until_cancel = questions;
    const auto cancel_soon = [](VDExportRecord& record) {
      record.cancel_query = []() -> int32_t { return questions_until_cancel-- <= 0; };
    };
    EXPECT_EQ(RunChanged({photo_, "--format", "gif", "--out", old}, cancel_soon), kFailed);
    EXPECT_TRUE(ReadText(old) == "old") << "after " << questions << " questions";
  }
}

TEST_F(Export, NamesAFolderThatGoesMeanwhile) {
  const std::filesystem::path site = folder_ / "site";
  const auto remove = [&](const VDExportRecord&) { std::filesystem::remove_all(site); };
  const auto keep = [](VDExportRecord&) {};
  EXPECT_EQ(RunChanged({photo_, photo_, "--out", site}, keep, remove), kFailed);
  EXPECT_THAT(errors_.str(), testing::EndsWith(site.string() + " is gone\n"));
}

TEST_F(Export, TakesWhatMakesSenseOfARecording) {
  const auto spoil = [](VDExportRecord& record) {
    EditorDescriptor recording = GetRecording(record);
    recording.Put(kVDKeyColors, 100000);
    recording.Put(kVDKeyDitherAmount, std::string("much"));
    recording.Put(kVDKeyWebShift, -5);
    recording.Put(kVDKeyReduction, Enumerated{kVDTypeReduction, kVDDitherDiffusion});
    recording.Put(kVDKeyCustomPalette, Bytes{1, 2, 3});
    recording.Put(kVDKeyReductionChannel, std::string("no such channel"));
    recording.Put(kVDKeyHorizontalScale, UnitNumber{kVDUnitPercent, -50});
    recording.Put(Code("Zzzz"), 1);
    record.descriptor_parameters->descriptor->bytes = WriteDescriptor(recording);
  };
  const auto look = [](const VDExportRecord& record) {
    const EditorDescriptor recording = GetRecording(record);
    EXPECT_EQ(*recording.Find(kVDKeyColors), ActionValue(256));
    EXPECT_EQ(*recording.Find(kVDKeyDitherAmount), ActionValue(100));
    EXPECT_EQ(*recording.Find(kVDKeyWebShift), ActionValue(0));
    EXPECT_EQ(*recording.Find(kVDKeyReduction), ActionValue(Enumerated{kVDTypeReduction, kVDReductionSelective}));
    EXPECT_EQ(recording.Find(kVDKeyHorizontalScale), nullptr);
  };
  EXPECT_EQ(RunChanged({photo_, "--format", "gif", "--out", folder_ / "a.gif"}, spoil, look), kDone) << errors_.str();
}

TEST_F(Export, TellsWhatAPictureLosesInAFormatThatWasMeantForOthers) {
  const std::string action = folder_.MakeText("web.action", "format = jpeg\n");
  const std::string cutout = folder_.MakePicture("cutout.png", "-size 4x2 xc:'#40000080'");
  const std::string moving =
      folder_.MakeText("moving.json", R"({"frames": [{"file": "photo.png"}, {"file": "b.png"}]})");
  folder_.MakePicture("b.png",
                      photo_ + " -fill red -draw 'rectangle 20,0 45,9' -alpha set -fill none -draw 'color 50,9 point'");
  const std::string page = folder_.MakeText("page.json", R"({
    "frames": [{"file": "photo.png"}, {"file": "b.png"}],
    "slices": [{"name": "still", "width": 20, "height": 40}, {"name": "left", "left": 20, "width": 11, "height": 40},
               {"name": "right", "left": 31, "width": 30, "height": 40}]})");
  EXPECT_EQ(Run({page, "--format", "jpeg", "--remember"}), kDone);
  EXPECT_EQ(Run({page, "--format", "gif", "--slices", "2", "--remember"}), kDone);
  const struct {
    std::vector<std::string> arguments;
    const char* warning;
  } cases[] = {{{moving, "--replay", action}, "only the first frame is saved"},
               {{page}, "only the first frame of right is saved"},
               {{page, "--html", "--no-images"}, ""},
               {{cutout, "--replay", action}, "transparent parts"},
               {{cutout, "--format", "jpeg"}, ""},
               {{photo_, "--replay", action}, ""}};
  for (const auto& [arguments, warning] : cases) {
    std::vector<std::string> all = arguments;
    all.insert(all.end(), {"--out", folder_ / "out/"});
    EXPECT_EQ(Run(all), kDone);
    EXPECT_THAT(errors_.str(), testing::HasSubstr(warning));
    EXPECT_EQ(std::ranges::count(errors_.str(), '\n'), std::string(warning).empty() ? 0 : 1) << errors_.str();
  }
}

TEST_F(Export, WorksWithoutAPlaceForPreferences) {
  folder_.MakeText("preferences", "a file");
  EXPECT_EQ(Run({photo_, "--format", "gif", "--out", folder_ / "new.gif"}), kDone) << errors_.str();
}

}  // namespace
