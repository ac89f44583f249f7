// What becomes of an export when the editor refuses something, or calls again while it runs.
#include <gtest/gtest.h>

#include <thread>

#include "api/export_keys.h"
#include "host/export/plugin_call.h"
#include "host/suites/procedures.h"
#include "tests/foundation/files/test_folder.h"

extern "C" void ENTRYPOINT(int16_t selector, void* record, intptr_t* data, int16_t* result);

namespace {

// What the editor answers in place of what was asked for.
struct Refusals {
  std::map<VDCode, VDError> values = {};  // properties, and Booleans of the recording
  std::map<std::string, VDError> suites = {};
  VDError recording = kVDNoError;  // a finished one
  VDError storing = kVDNoError;    // of slices and records in the document
  VDError saving = kVDNoError;     // a save that has to begin
  bool cuts_slices = false;        // gives a record of three that ends behind the first

  VDError Find(const auto& refused, const auto& key) const {
    const auto found = refused.find(key);
    return found == refused.end() ? VDError{kVDNoError} : found->second;
  }
};
Refusals refusals;
VDExportRecord* running;

// In the form that kVDPropertySlices describes.
Bytes MakeCutSlices() {
  BigEndianWriter out;
  for (uint32_t number : {6, 0, 0, 10, 30, 0, 3}) out.Put32(number);        // with the edges, and no name
  for (uint32_t number : {1, 1, 2, 0, 1, 0, 0, 10, 10}) out.Put32(number);  // an image with its edges
  for (int text = 0; text < 4; ++text) out.PutUTF16("");
  out.Put8(1);
  for (int number = 0; number < 4; ++number) out.Put32(0);
  return out.Take();
}

VDError GetProperty(VDCode signature, VDCode key, int32_t index, intptr_t* simple, VDHandle* complex) {
  const VDError refusal = refusals.Find(refusals.values, key);
  const VDError error = refusal ? refusal : kPropertyProcs.Get(signature, key, index, simple, complex);
  if (refusals.cuts_slices && key == kVDPropertySlices) (*complex)->bytes = MakeCutSlices();
  return error;
}

VDError SetProperty(VDCode signature, VDCode key, int32_t index, intptr_t simple, VDHandle complex) {
  return refusals.storing ? refusals.storing : kPropertyProcs.Set(signature, key, index, simple, complex);
}

VDError AddRecord(VDCode type, VDHandle record) {
  return refusals.storing ? refusals.storing : kResourceProcs.Add(type, record);
}

VDError GetBoolean(VDDescriptor descriptor, VDCode key, uint8_t* value) {
  const VDError refusal = refusals.Find(refusals.values, key);
  return refusal ? refusal : kDescriptorSuite.GetBoolean(descriptor, key, value);
}

VDError ToHandle(VDDescriptor descriptor, VDHandle* handle) {
  return refusals.recording ? refusals.recording : kDescriptorSuite.ToHandle(descriptor, handle);
}

VDError AcquireSuite(const char* name, int32_t version, const void** suite) {
  static VDDescriptorSuite descriptors = kDescriptorSuite;
  descriptors.GetBoolean = GetBoolean;
  descriptors.ToHandle = ToHandle;
  if (const VDError refusal = refusals.Find(refusals.suites, std::string(name))) return refusal;
  const VDError error = kBasicSuite.AcquireSuite(name, version, suite);
  if (std::string_view(name) == kVDDescriptorSuiteName) *suite = &descriptors;
  return error;
}

// Stands between the editor and the plug-in.
void CallPluginWithRefusals(int16_t selector, void* record, intptr_t* data, int16_t* result) {
  static const VDPropertyProcs properties = {sizeof properties, 1, GetProperty, SetProperty};
  static VDResourceProcs resources = kResourceProcs;
  resources.Add = AddRecord;
  static VDSaveProcs save = kSaveProcs;
  save.Begin = [](const char*, const char** reason) {
    *reason = nullptr;
    return refusals.saving;
  };
  static const VDBasicSuite suites = {sizeof suites, 1, AcquireSuite, kBasicSuite.ReleaseSuite};
  running = static_cast<VDExportRecord*>(record);
  running->properties = &properties;
  running->resources = &resources;
  if (refusals.saving) running->save = &save;
  running->basic_suite = &suites;
  ENTRYPOINT(selector, record, data, result);
}

// Exports a document with three slices, as images and a page.
class EditorErrors : public TestFolder {
 protected:
  EditorErrors() {
    setenv("XDG_CONFIG_HOME", (folder_.GetText() + "settings").c_str(), 1);
    document_.name = "poster.png";
    document_.frames = {{Picture(30, 10)}};
    FinishFrames(document_);
    for (int id : {1, 2, 3}) {
      Slice& slice = document_.slices.emplace_back();
      slice.id = slice.group = id;
      slice.left = id * 10 - 10;
      slice.width = slice.height = 10;
    }
    session_.show_message = [this](int32_t kind, const std::string&) { message_ = kind; };
  }

  PluginAnswer Export() {
    std::filesystem::remove_all(site_);
    std::filesystem::create_directory(site_);
    EditorDescriptor action;
    PutDestination(action, site_, "");
    action.Put(kVDKeySaveHTML, true);
    message_ = -1;
    return CallPlugin(CallPluginWithRefusals, session_, action);
  }

  int CountFiles() const {
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(site_)) count += entry.is_regular_file();
    return count;
  }

  const std::filesystem::path site_ = folder_.GetText() + "site";
  Document document_;
  Session session_{.document = document_};
  int32_t message_ = -1;
};

TEST_F(EditorErrors, EndTheExportOrChangeNothingThatWasAskedFor) {
  constexpr int kAll = 4;  // three images and the page
  const struct {
    const char* refused;
    Refusals refusals;
    int16_t result;
    int files;
    bool is_recorded = true;
    bool is_warned = !is_recorded;
  } cases[] = {
      {"nothing", {}, kVDResultDone, kAll},
      {"slices, without memory", {{{kVDPropertySlices, kVDErrorMemoryFull}}}, kVDResultMemoryFull, 0},
      {"slices, for another reason", {{{kVDPropertySlices, kVDErrorBadParameter}}}, kVDResultFailed, 0},
      {"slices, which it doesn't know", {{{kVDPropertySlices, kVDErrorUnknownProperty}}}, kVDResultDone, 2},
      {"slices, which it can't have", {{{kVDPropertySlices, kVDErrorUnimplemented}}}, kVDResultDone, 2},
      {"a setting, without memory", {{{kVDKeySaveHTML, kVDErrorOutOfMemory}}}, kVDResultMemoryFull, 0},
      {"a setting, cancelled", {{{kVDKeySaveHTML, kVDErrorStop}}}, kVDResultCanceled, 0},
      {"a setting, of another type", {{{kVDKeySaveHTML, kVDErrorWrongType}}}, kVDResultDone, kAll - 1},
      {"whether it plays, without memory", {{{kVDPropertyPlaying, kVDErrorMemoryFull}}}, kVDResultMemoryFull, 0},
      {"frames, without memory", {{}, {{kVDAnimationSuiteName, kVDErrorMemoryFull}}}, kVDResultMemoryFull, 0},
      {"frames, which it doesn't have", {{}, {{kVDAnimationSuiteName, kVDErrorSuiteNotFound}}}, kVDResultDone, kAll},
      {"the recording", {.recording = kVDErrorMemoryFull}, kVDResultDone, kAll, false},
      {"lists", {{}, {{kVDListSuiteName, kVDErrorSuiteNotFound}}}, kVDResultDone, kAll, false},
      {"settings, without memory", {.storing = kVDErrorMemoryFull}, kVDResultDone, kAll, true, true},
      {"settings, which it doesn't keep", {.storing = kVDErrorUnimplemented}, kVDResultDone, kAll},
      {"the files, without memory", {.saving = kVDErrorMemoryFull}, kVDResultMemoryFull, 0},
      {"the files, for no reason", {.saving = kVDErrorBadParameter}, kVDResultFailed, 0},
      {"the files, cancelled", {.saving = kVDErrorUserCanceled}, kVDResultCanceled, 0},
      {"a part of the slices", {.cuts_slices = true}, kVDResultDone, 3, true, true},
  };
  const int held = CountHeldObjects();
  for (const auto& test : cases) {
    SCOPED_TRACE(test.refused);
    refusals = test.refusals;
    session_.stored_slices.clear();
    document_.records.clear();
    const PluginAnswer answer = Export();
    EXPECT_EQ(answer.result, test.result);
    EXPECT_EQ(CountFiles(), test.files);
    const bool is_done = test.result == kVDResultDone;
    EXPECT_EQ(answer.recorded.size() > 0, is_done && test.is_recorded);
    EXPECT_TRUE((is_done && !test.refusals.cuts_slices) || session_.stored_slices.empty());
    EXPECT_EQ(message_ == kVDMessageWarning, test.is_warned);
    EXPECT_EQ(CountHeldObjects(), held);
  }
}

TEST_F(EditorErrors, ACallDuringAnotherIsRefusedAndLeavesThatAlone) {
  refusals = {};
  const int held = CountHeldObjects();
  std::set<int16_t> results;
  const auto call = [&] {
    intptr_t data = 0;
    int16_t result = kVDResultDone;
    ENTRYPOINT(kVDSelectorStart, running, &data, &result);
    results.insert(result);
  };
  session_.show_progress = [&](int64_t, int64_t) {
    call();
    std::thread(call).join();
  };
  EXPECT_EQ(Export().result, kVDResultDone);
  EXPECT_EQ(results, std::set<int16_t>{kVDResultFailed});
  EXPECT_EQ(CountFiles(), 4);
  EXPECT_EQ(CountHeldObjects(), held);
}

}  // namespace
