#include "host/command_line/program.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sstream>

#include "api/export_terms.h"
#include "host/actions/term_values.h"
#include "host/command_line/sources.h"
#include "host/documents/document_file.h"
#include "host/export/export_document.h"
#include "host/interrupt.h"
#include "host/suites/procedures.h"
#include "tests/host/fake_plugin.h"
#include "tests/source_folder.h"

using testing::AnyOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

class Program : public testing::Test {
 protected:
  Program() { fake_start = SaveRedSamples; }

  int Run(std::vector<std::string> arguments) {
    out_.str("");
    errors_.str("");
    return RunProgram(arguments, out_, errors_, CallFakePlugin);
  }

  // Names of everything in the folder of results.
  std::vector<std::string> ListResults() const {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(site_)) names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
  }

  TestFolder folder_;
  std::string photo_ = folder_.MakePicture("photo.png", "-size 4x2 xc:'#400000'");
  std::string site_ = folder_ / "site";
  std::ostringstream out_;
  std::ostringstream errors_;
};

TEST_F(Program, ExportsAndReports) {
  const std::string other = folder_.MakePicture("other.jpg", "-size 8x8 xc:white");
  EXPECT_EQ(Run({photo_, other, "--out", site_}), kDone);
  EXPECT_EQ(ReadText(folder_ / "site/photo.gif"), std::string(8, '\x40'));
  EXPECT_THAT(ListResults(), testing::ElementsAre("other.gif", "photo.gif"));
  EXPECT_THAT(out_.str(), HasSubstr("site/photo.gif"));
  EXPECT_THAT(out_.str(), HasSubstr("2 documents, 2 files"));
  EXPECT_THAT(errors_.str(), IsEmpty());
  EXPECT_EQ(CountHeldObjects(), 0);
}

TEST_F(Program, NeverReplacesASource) {
  std::filesystem::create_hard_link(photo_, folder_ / "photo.gif");
  EXPECT_EQ(Run({photo_, "--out", folder_ / ""}), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("is a source and would be replaced"));
  EXPECT_EQ(ReadText(folder_ / "photo.gif"), ReadText(photo_));
  const std::string other = folder_.MakePicture("other.png", "-size 4x2 xc:white");
  EXPECT_EQ(Run({other, photo_, "--format", "gif", "--out", folder_ / ""}), kWrongUsage)
      << "before anything is written";
  EXPECT_FALSE(std::filesystem::exists(folder_ / "other.gif"));
}

TEST_F(Program, RespectsPermissionsOfOlderResults) {
  ASSERT_EQ(Run({photo_, "--out", site_}), kDone);
  const std::string result = folder_ / "site/photo.gif";
  using std::filesystem::perms;
  std::filesystem::permissions(result, perms(06640));
  EXPECT_EQ(Run({photo_, "--out", site_}), kDone);
  EXPECT_EQ(std::filesystem::status(result).permissions(), perms(0640));
  std::filesystem::permissions(result, perms(0444));
  EXPECT_EQ(Run({photo_, "--out", site_}), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("write-protected"));
}

// Whoever may rename files in the folder of results can put a link in the place of our hidden one.
TEST_F(Program, WritesNothingThroughAnExchangedFolder) {
  std::filesystem::create_directories(folder_ / "planted/new");
  std::filesystem::create_directory(folder_ / "private");
  std::filesystem::create_symlink(folder_ / "private", folder_ / "planted/new/site");
  folder_.MakeText("private/photo.gif", "private");
  fake_start = [](VDExportRecord& record) {
    static const VDSaveProcs* real;
    real = record.save;
    VDSaveProcs exchanging = *real;
    exchanging.Begin = [](const char* folder, const char** text) {
      const VDError error = real->Begin(folder, text);
      const std::filesystem::path hidden = std::filesystem::directory_iterator(folder)->path();
      std::filesystem::rename(hidden, std::filesystem::path(folder) / "moved");
      std::filesystem::create_symlink("../planted", hidden);
      return error;
    };
    record.save = &exchanging;
    return SaveRedSamples(record);
  };
  EXPECT_EQ(Run({photo_, "--out", site_}), kDone);
  EXPECT_EQ(ReadText(folder_ / "private/photo.gif"), "private");
  EXPECT_EQ(ReadText(folder_ / "site/photo.gif"), std::string(8, '\x40'));
  EXPECT_THAT(ListResults(), testing::ElementsAre(testing::StartsWith(".trimwell-"), "photo.gif"));
}

TEST_F(Program, RefusesTwoDifferentResultsOfOneName) {
  std::filesystem::create_directory(folder_ / "b");
  const std::string other = folder_.MakePicture("b/photo.png", "-size 4x2 xc:white");
  EXPECT_EQ(Run({photo_, photo_, "--out", site_}), kDone) << "the same bytes may be written twice";
  EXPECT_THAT(out_.str(), Not(HasSubstr("replaced")));
  EXPECT_EQ(Run({photo_, other, "--out", site_}), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("already written for another document"));
  EXPECT_EQ(ReadText(folder_ / "site/photo.gif"), std::string(8, '\x40'));

  // Where the disk ignores case, another name leads to the same file.
  std::filesystem::rename(other, folder_ / "b/PHOTO.png");
  fake_start = [&](VDExportRecord& record) {
    if (GetDocumentName(record).ends_with("PHOTO.png"))
      std::filesystem::create_hard_link(folder_ / "site/photo.gif", folder_ / "site/PHOTO.gif");
    return SaveRedSamples(record);
  };
  EXPECT_EQ(Run({photo_, folder_ / "b/PHOTO.png", "--out", site_}), kFailed);
  EXPECT_EQ(ReadText(folder_ / "site/PHOTO.gif"), std::string(8, '\x40'));
}

TEST_F(Program, OneBadPictureDoesNotStopTheOthers) {
  const std::string whole = ReadText(photo_);
  const std::string bad = folder_.MakeText("bad.png", whole.substr(0, whole.size() - 20));
  EXPECT_EQ(Run({bad, folder_ / "missing.png", folder_ / "missing.json", photo_, "--out", site_}), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("bad.png: the PNG data is damaged"));
  for (const char* name : {"missing.png", "missing.json"})
    EXPECT_THAT(errors_.str(),
                HasSubstr("trimwell: " + (folder_ / name).string() + ": can't be read: there is no such file"));
  EXPECT_THAT(ListResults(), testing::ElementsAre("photo.gif"));
}

TEST_F(Program, CancelLeavesNothing) {
  CatchInterrupts();
  fake_start = [](VDExportRecord& record) {
    DropRedSamples(record);
    for (int i = 0; i < 2; ++i) std::raise(SIGTERM);  // as `timeout` does
    return record.cancel_query() ? int16_t(kVDResultCanceled) : int16_t(kVDResultDone);
  };
  EXPECT_EQ(Run({photo_, photo_, "--out", site_}), kInterrupted);
  EXPECT_THAT(errors_.str(), HasSubstr("cancelled: 0 of 2 documents were written"));
  EXPECT_THAT(ListResults(), IsEmpty());
  CatchInterrupts();
  std::signal(SIGTERM, SIG_DFL);
}

TEST_F(Program, CancelKeepsWhatWasWrittenAndHow) {
  CatchInterrupts();
  fake_start = [](VDExportRecord& record) {
    const int16_t result = SaveRedSamples(record);
    std::raise(SIGINT);
    return result;
  };
  const std::string action = folder_ / "web.action";
  EXPECT_EQ(Run({photo_, photo_, "--out", site_, "--record", action}), kInterrupted);
  EXPECT_THAT(errors_.str(), HasSubstr("cancelled: 1 of 2 documents were written"));
  EXPECT_THAT(ListResults(), testing::ElementsAre("photo.gif"));
  EXPECT_THAT(ReadText(action), HasSubstr("destination = " + site_));
  CatchInterrupts();
  std::signal(SIGINT, SIG_DFL);
}

TEST_F(Program, ShowsWhatThePluginSays) {
  fake_start = [](VDExportRecord& record) {
    record.message(kVDMessageError, nullptr, ("Could not write " + GetDestination(record).string()).c_str());
    return int16_t(kVDResultFailed);
  };
  EXPECT_EQ(Run({photo_, "--out", site_}), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("Could not write " + site_));
  EXPECT_THAT(ListResults(), IsEmpty());
}

TEST_F(Program, NeedsNoFolderForSettingsWithoutAWindow) {
  const ScopedVariable nowhere("XDG_CONFIG_HOME", photo_);
  EXPECT_EQ(Run({photo_, "--out", site_}), kDone);
  EXPECT_THAT(errors_.str(), IsEmpty());
}

TEST_F(Program, RecordsAnActionThatReplaysTheSame) {
  const std::string action = folder_ / "web.action";
  std::vector<EditorDescriptor> recordings;
  fake_start = [&](VDExportRecord& record) {
    recordings.push_back(GetRecording(record));
    recordings.back().Remove(kVDKeyDestination);
    return SaveRedSamples(record);
  };
  EXPECT_EQ(Run({photo_, "--colors", "32", "--scale", "50", "--out", site_, "--record", action}), kDone);
  EXPECT_THAT(ReadText(action), HasSubstr("\ncolors = 32\n"));
  EXPECT_THAT(ReadText(action), HasSubstr("\ndestination = " + site_));
  std::filesystem::remove_all(site_);
  EXPECT_EQ(Run({photo_, "--replay", action}), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("site: the folder of the recorded export is gone"));
  std::filesystem::create_directory(site_);
  EXPECT_EQ(Run({photo_, "--replay", action}), kDone);
  ASSERT_EQ(recordings.size(), 2u);
  EXPECT_EQ(recordings[0], recordings[1]);
}

// A name that was recorded for one picture is no name for several, nor for one of another format.
TEST_F(Program, FitsRecordedNamesToTheResults) {
  const std::string other = folder_.MakePicture("other.png", "-size 8x8 xc:white");
  const std::string action = folder_.MakeText("a", "format = gif\ndestination = " + site_ + "/logo.gif\n");
  std::vector<std::string> names;
  fake_start = [&](VDExportRecord& record) {
    names.push_back(GetDestination(record).filename());
    return SaveRedSamples(record);
  };
  std::filesystem::create_directory(site_);
  EXPECT_EQ(Run({photo_, "--replay", action}), kDone);
  EXPECT_EQ(Run({photo_, "--replay", action, "--format", "jpeg"}), kDone);
  EXPECT_EQ(Run({photo_, other, "--replay", action}), kDone);
  EXPECT_THAT(names, testing::ElementsAre("logo.gif", "logo.jpg", "", ""));
}

// The end of a recorded name says what is in the file, unless options ask for what that format hasn't.
TEST_F(Program, TakesTheFormatOfARecordedName) {
  const std::string action = folder_.MakeText("a", "destination = " + site_ + "/logo.gif\n");
  std::vector<std::string> results;
  fake_start = [&](VDExportRecord& record) {
    const ActionValue format = *GetRecording(record).Find(kVDKeyFormat);
    results.push_back(GetDestination(record).filename().string() + " " + *FormatTermValue(*FindTerm("format"), format));
    return SaveRedSamples(record);
  };
  std::filesystem::create_directory(site_);
  EXPECT_EQ(Run({photo_, "--replay", action}), kDone);
  EXPECT_EQ(Run({photo_, "--replay", action, "--quality", "9"}), kDone);
  EXPECT_THAT(results, testing::ElementsAre("logo.gif gif", "logo.jpg jpeg"));
}

TEST_F(Program, ConvertsColorsThatLoseTheirProfile) {
  using namespace export_terms;
  Document document = MakeDocument(photo_);
  document.profile = {1};
  std::vector<intptr_t> converted;
  fake_start = [&](VDExportRecord& record) {
    intptr_t answer = 0;
    record.properties->Get(kVDSignature, kVDPropertyConvertToSRGB, 0, &answer, nullptr);
    converted.push_back(answer);
    return SaveRedSamples(record);
  };
  ExportRequest request;
  request.folder = folder_ / "";
  OutputFiles output({});
  const auto run = [&] {
    ExportDocument(CallFakePlugin, document, MakeDocumentRequest(request, document, output, {}), {}, output);
  };
  run();
  request.convert_to_srgb = true;
  run();
  EXPECT_EQ(converted, std::vector<intptr_t>({kVDConvertUnlessEmbedded, 1}));
}

// Editors save a file under a new number, and disks give the old one to the next file.
TEST_F(Program, KnowsFilesByTheirPlace) {
  const std::string photo = folder_.MakeText("a", ""), duplicate = folder_ / "b", next = folder_ / "c";
  std::filesystem::create_hard_link(photo, duplicate);
  FileSet files;
  files.Add(photo);
  files.Add(duplicate);
  std::filesystem::rename(photo, next);
  std::filesystem::remove(duplicate);
  EXPECT_TRUE(files.Contains(folder_.MakeText("a", "edited")));
  EXPECT_TRUE(files.Contains(folder_.MakeText("b", "edited, too")));
  EXPECT_FALSE(files.Contains(next));
}

TEST_F(Program, OptionsGoBeforeRecordedSettings) {
  const std::string action = folder_.MakeText("a", "format = gif\ncolors = 32\ndither = pattern\n");
  EditorDescriptor recording;
  fake_start = [&](VDExportRecord& record) {
    recording = GetRecording(record);
    return SaveRedSamples(record);
  };
  EXPECT_EQ(Run({photo_, "--replay", action, "--colors", "8", "--out", site_}), kDone);
  EXPECT_EQ(*recording.Find(kVDKeyColors), ActionValue(8));
  EXPECT_EQ(std::get<Enumerated>(*recording.Find(kVDKeyDither)).value, kVDDitherPattern);
}

TEST_F(Program, TellsOfWhatDoesNothing) {
  folder_.MakeText("page.json", R"({"layers": [{"file": "photo.png"}], "slices": [{"width": 2}]})");
  folder_.MakeText("stored.json", R"({"layers": [{"file": "photo.png"}], "records": {"mine": ["AAAA"]}})");
  folder_.MakePicture("wide.png", "-size 8x2 xc:white");
  folder_.MakeText("lossy.action", "format = gif\ninterlaced = yes\nlossy = 40");
  folder_.MakeText("palette.action", "format = gif\nreduction = selective\npalette = #fff #000");
  folder_.MakeText("jpeg.action", "format = jpeg\ninterlaced = yes\ntransparency = no");
  const struct {
    std::string source;
    std::vector<std::string> options;
    std::string complaint;  // nothing else is told
  } kCases[] = {
      {"photo.png", {"--xhtml"}, "--xhtml is about the page, and none is written: add --html"},
      {"photo.png", {"--delay", "5"}, "--delay is about animations, and none is made: add --animate"},
      {"photo.png", {"--delay", "5", "--loops", "2"}, "add --animate\ntrimwell: --loops is about animations"},
      {"photo.png", {"--dither-text", "--dither", "pattern"}, "--dither-text needs --dither diffusion"},
      {"photo.png", {"--dither-text"}, ""},
      {"photo.png", {"--lossy", "5", "--lossy-floor", "5"}, "--lossy-floor needs --lossy-channel"},
      {"stored.json", {"--lossy", "5", "--lossy-floor", "5"}, ""},
      {"photo.png", {"--width", "2", "--scale", "50"}, "--scale does nothing beside --width or --height"},
      {"photo.png", {"--slice-names", "abc"}, "--slice-names is about slices, and there are none"},
      {"page.json", {"--slice-names", "abc"}, ""},
      {"page.json", {"--html", "--styles", "class"}, "--styles needs --layout layers"},
      {"page.json", {"--html", "--styles", "class", "--layout", "layers"}, ""},
      {"photo.png", {"--update"}, "--update is about document files: pictures keep no settings"},
      {"photo.png", {"--replay", folder_ / "lossy.action"}, "lossy.action: --lossy needs --no-interlaced"},
      {"photo.png", {"--replay", folder_ / "palette.action"}, "palette goes before reduction = selective"},
      {"photo.png", {"--replay", folder_ / "jpeg.action"}, "the format has no such setting: interlaced\n"},
      {"photo.png", {"--record", folder_ / "new", "--loops", "2"}, "new doesn't hold what these say: --loops"},
      {"photo.png", {folder_ / "wide.png", "--record", folder_ / "new", "--width", "2"}, ""},
      {"photo.png", {"--record", folder_ / "new.bin", "--width", "2"}, "new.bin: it holds the size in percent"},
  };
  for (const auto& [source, options, complaint] : kCases) {
    std::vector<std::string> arguments = {folder_ / source, "--out", site_};
    arguments.insert(arguments.end(), options.begin(), options.end());
    EXPECT_EQ(Run(arguments), kDone) << errors_.str();
    EXPECT_THAT(errors_.str(), complaint.empty() ? testing::Matcher<std::string>(IsEmpty()) : HasSubstr(complaint));
  }
}

TEST_F(Program, TheOrderOfOptionsDoesNotMatter) {
  std::vector<Bytes> pages;
  fake_start = [&](VDExportRecord& record) {
    const VDHandle stored = record.resources->Get(VD_CODE('t', 'e', 's', 'm'), 1);
    pages.push_back(stored->bytes);
    return SaveRedSamples(record);
  };
  EXPECT_EQ(Run({photo_, "--out", site_, "--html", "--zero-margins", "--xhtml"}), kDone);
  EXPECT_EQ(Run({photo_, "--out", site_, "--html", "--xhtml", "--zero-margins"}), kDone);
  EXPECT_EQ(Run({photo_, "--out", site_, "--html", "--xhtml"}), kDone);
  EXPECT_TRUE(pages[0] == pages[1]);
  EXPECT_FALSE(pages[0] == pages[2]);
}

TEST_F(Program, AnimatesAFolderInTheOrderOfItsNumbers) {
  for (const char* name : {"film/f10.png", "film/f9.png", "film/f100.png"}) {
    std::filesystem::create_directory(folder_ / "film");
    folder_.MakePicture(name, "-size 1x1 xc:red");
  }
  std::vector<std::string> names;
  for (const std::filesystem::path& file : ExpandFolders({folder_ / "film"}, {}).files) names.push_back(file.stem());
  EXPECT_THAT(names, testing::ElementsAre("f9", "f10", "f100"));
}

TEST_F(Program, KeepsStoredRecordsInTheDocumentFile) {
  const std::string document = folder_.MakeText("page.json", R"({"layers": [{"file": "photo.png"}], "mine": 1})");
  constexpr VDCode kType = VD_CODE('t', 'p', 'o', 'm');
  int64_t found = -1;
  fake_start = [&](VDExportRecord& record) {
    const VDHandle stored = record.resources->Get(kType, 1);
    found = record.handles->GetSize(stored);
    if (stored == nullptr) {
      const VDHandle handle = record.handles->New(5);
      record.resources->Add(kType, handle);
      record.handles->Dispose(handle);
    }
    return record.save == nullptr ? int16_t(kVDResultDone) : SaveRedSamples(record);
  };
  EXPECT_EQ(Run({document, "--out", site_, "--quality", "9", "--update"}), kDone);
  EXPECT_THAT(ReadText(document), HasSubstr("\"mine\": 1"));
  EXPECT_EQ(Run({document, "--out", site_}), kDone);
  EXPECT_EQ(found, 5);
  EXPECT_EQ(Run({document, "--out", site_, "--format", "gif"}), kDone);
  EXPECT_EQ(found, 0) << "stored settings would win over the option";
}

TEST_F(Program, TellsWhichSlicesKeepSettingsOnceTheyAreKept) {
  const std::string document = folder_.MakeText("page.json", R"({"layers": [{"file": "photo.png"}], "slices":
    [{"name": "lake", "width": 1, "settings": "a"}, {"left": 1, "width": 1, "settings": "a"}, {"left": 2}]})");
  const std::vector<std::string> arguments = {document, "--slices", "2", "--quality", "5", "--remember"};
  fake_start = [](VDExportRecord&) { return kVDResultDone; };
  EXPECT_EQ(Run(arguments), kDone) << errors_.str();
  EXPECT_EQ(out_.str(), "page.json: the settings are kept for 2 (at 1,0), and 1 (lake), which shares them\n");
  fake_start = [&](VDExportRecord&) {
    std::filesystem::remove(document);
    return kVDResultDone;
  };
  EXPECT_EQ(Run(arguments), kFailed);
  EXPECT_THAT(errors_.str(), HasSubstr("the settings weren't stored"));
  EXPECT_THAT(out_.str(), IsEmpty());
}

TEST_F(Program, KeepsHowAnAnimationPlaysInTheDocumentFile) {
  const std::string document = folder_.MakeText(
      "two.json", R"({"loops": 5, "frames": [{"file": "photo.png", "delay": 8}, {"file": "photo.png"}]})");
  for (const char* update : {"--no-update", "--update"}) {
    EXPECT_EQ(Run({document, "--loops", "1", "--delay", "20", "--out", site_, update}), kDone);
    const bool is_kept = update == std::string("--update");
    const Document kept = ReadDocumentFile(document);
    EXPECT_EQ(kept.loops, is_kept ? 1 : 5);
    EXPECT_EQ(kept.frames[0].delay, is_kept ? 20 : 8);
    EXPECT_EQ(kept.frames[1].delay, is_kept ? 20 : 10);
  }
}

TEST_F(Program, WrongUsageNamesTheOption) {
  const struct {
    std::vector<std::string> arguments;
    std::string complaint;
  } kCases[] = {
      {{}, "which pictures?"},
      {{"a.png", "--qualty", "3"}, "did you mean --quality?"},
      {{"a.png", "--quality", "101"}, "--quality takes a whole number from 0 to 100, not '101'"},
      {{"a.png", "--colors=2.5"}, "--colors takes a whole number from 2 to 256"},
      {{"a.png", "--quality"}, "--quality takes a value"},
      {{"a.png", "--format", "gif", "--quality", "3"}, "--quality is no setting of gif but of jpeg"},
      {{"a.png", "--format", "jpeg", "--colors", "3"}, "--colors is no setting of jpeg but of gif, png-8"},
      {{"a.png", "--format", "gif", "--progressive"}, "--progressive is no setting of gif but of jpeg"},
      {{"a.png", "--colors", "3", "--quality", "3"}, "no format has all"},
      {{"a.png", "--replay", ""}, "--replay takes a name, not ''"},
      {{"a.png", "--slices="}, "--slices takes numbers like 1,3, not ''"},
      {{"a.png", "--no-quality"}, "there is no option --no-quality"},
      {{"a.png", "--dither", "much"}, "or noise, not 'much'"},
      {{"a.png", "--layout", "flat"}, "--layout takes table|layers, not 'flat'"},
      {{"a.png", "b.png", "--out", "c.gif"}, "--out needs a folder"},
      {{"a.png", "--out", "c.gif", "--format", "jpeg"}, "--out takes a name that ends in .jpg"},
      {{"a.png", "b.png", "--animate", "--format", "jpeg"}, "--animate makes GIF files"},
      {{"a.png", "--out", "b.webp"}, "--out takes a folder or the name of"},
      {{"a.png", "--out", "-"}, "--out takes a folder or the name of"},
      {{"a.png", "--out", "b.jpg.tmp"}, "--out takes a folder or the name of"},
      {{"a.png", "--out", "b.php"}, "--out takes a folder or the name of"},
      {{"a.png", "--out", ".jpg"}, "--out takes a folder or the name of"},
      {{"a.png", "--record", photo_}, "which is no recorded export"},
      {{"a.png", "--lossy", "9", "--interlaced"}, "--lossy needs --no-interlaced"},
      {{"a.png", "--lossy", "9", "--dither", "noise"}, "--lossy needs --dither none or diffusion"},
      {{"a.png", "--reduction", "file"}, "--reduction file needs --palette-name"},
      {{"a.png", "--reduction", "web", "--palette", "#fff"}, "--palette needs --reduction custom"},
      {{"a.png", "--palette", "#fff", "--reduction", "web"}, "--palette needs --reduction custom"},
      {{"a.png", "--palette", "missing.txt"}, "--palette finds no file 'missing.txt'"},
      {{"a.json", "--remember", "--no-update", "--colors", "3"}, "--remember doesn't go with --no-update"},
      {{"a.json", "--remember"}, "there are no settings to remember"},
      {{"--help", "pages"}, "there is no help on 'pages' but on 'page'"},
  };
  for (const auto& [arguments, complaint] : kCases) {
    EXPECT_EQ(Run(arguments), kWrongUsage) << complaint;
    EXPECT_THAT(errors_.str(), HasSubstr(complaint));
  }
}

TEST_F(Program, HelpAndDocumentationCoverEverySetting) {
  EXPECT_EQ(Run({"--help"}), kDone);
  std::string help = out_.str();
  EXPECT_EQ(Run({"--help", "channels"}), kDone);
  help += out_.str();
  const std::string page = ReadText(SourceFolder() / "docs/files.md");
  for (const export_terms::Term& term : export_terms::kSettings) {
    if (term.name.starts_with("matte-")) continue;  // parts of another one
    const std::string name(term.name), steering = "`…" + name.substr(std::min(name.size(), name.rfind('-'))) + "`";
    EXPECT_THAT(page, AnyOf(HasSubstr("| `" + name + "` |"), HasSubstr(steering)));
    const std::string option = term.key == kVDKeyPasses ? "progressive" : name;
    EXPECT_THAT(help, HasSubstr("--" + option));
  }
}

}  // namespace
