#include "api/entry_point.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/plugin/fake_editor.h"

extern "C" void ENTRYPOINT(int16_t selector, void* record, intptr_t* data, int16_t* result);

namespace {

int16_t Call(int16_t selector, void* record) {
  intptr_t data = 7;
  int16_t result = 99;
  ENTRYPOINT(selector, record, &data, &result);
  EXPECT_EQ(data, 0);
  return result;
}

std::string last_message;

TEST(EntryPoint, AnswersEachSelector) {
  FakeEditor editor(kVDImageModeRGB, 1, 1);
  for (const auto& [asked, granted] : {std::pair{5000000, 2048000}, {2048000, 2048000}, {100, 100}, {-1, -1}}) {
    editor.record.requested_memory = asked;
    EXPECT_EQ(Call(kVDSelectorPrepare, &editor.record), kVDResultDone);
    EXPECT_EQ(editor.record.requested_memory, granted);
  }
  EXPECT_EQ(Call(kVDSelectorContinue, nullptr), kVDResultDone);
  EXPECT_EQ(Call(kVDSelectorFinish, nullptr), kVDResultDone);
  EXPECT_EQ(Call(7, nullptr), kVDResultUnknownSelector);
}

TEST(EntryPoint, RefusesRecordsThatItCannotWorkOn) {
  const struct {
    const char* what;
    void (*spoil)(FakeEditor& editor);
    int16_t result = kVDResultBadRecord;
  } cases[] = {
      {"multichannel", [](FakeEditor& editor) { editor.record.image_mode = kVDImageModeMultichannel; },
       kVDResultModeNotSupported},
      {"no width", [](FakeEditor& editor) { editor.record.image_width = 0; }},
      {"height below 0", [](FakeEditor& editor) { editor.record.image_height = -5; }},
      {"basic_suite", [](FakeEditor& editor) { editor.record.basic_suite = nullptr; }},
      {"plugin", [](FakeEditor& editor) { editor.record.plugin = nullptr; }},
      {"document_file_name", [](FakeEditor& editor) { editor.record.document_file_name = nullptr; }},
      {"document", [](FakeEditor& editor) { editor.record.document = nullptr; }},
      {"name of a channel", [](FakeEditor& editor) { editor.AddAlphaChannel(nullptr, 1, {0}); }},
      {"cancel_query", [](FakeEditor& editor) { editor.record.cancel_query = nullptr; }},
      {"progress", [](FakeEditor& editor) { editor.record.progress = nullptr; }},
      {"handles", [](FakeEditor& editor) { editor.record.handles = nullptr; }},
      {"properties", [](FakeEditor& editor) { editor.record.properties = nullptr; }},
      {"resources", [](FakeEditor& editor) { editor.record.resources = nullptr; }},
      {"channels", [](FakeEditor& editor) { editor.record.channels = nullptr; }},
      {"a procedure",
       [](FakeEditor& editor) {
         static VDHandleProcs handles;
         handles = *editor.record.handles;
         handles.SetSize = nullptr;
         editor.record.handles = &handles;
       }},
      {"all procedures of a table that may be null",
       [](FakeEditor& editor) {
         static const VDSaveProcs none = {sizeof none, 1, nullptr, nullptr, nullptr};
         editor.record.save = &none;
       }},
  };
  for (const auto& test : cases) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    test.spoil(editor);
    EXPECT_EQ(Call(kVDSelectorStart, &editor.record), test.result) << test.what;
  }
}

TEST(EntryPoint, TouchesNothingBehindAShorterRecord) {
  FakeEditor editor(kVDImageModeRGB, 1, 1);
  editor.record.requested_memory = 5000000;
  editor.record.size = offsetof(VDExportRecord, requested_memory);
  VDAboutRecord about{offsetof(VDAboutRecord, plugin), 1, editor.record.basic_suite, editor.record.plugin};
  EXPECT_EQ(Call(kVDSelectorPrepare, &editor.record), kVDResultBadRecord);
  EXPECT_EQ(editor.record.requested_memory, 5000000);
  EXPECT_EQ(Call(kVDSelectorStart, &editor.record), kVDResultBadRecord);
  EXPECT_EQ(Call(kVDSelectorAbout, &about), kVDResultBadRecord);
  for (int16_t selector : {kVDSelectorPrepare, kVDSelectorStart, kVDSelectorAbout})
    EXPECT_EQ(Call(selector, nullptr), kVDResultBadRecord);
}

TEST(EntryPoint, TellsWhyARunFailed) {
  setenv("XDG_CONFIG_HOME", "/proc/none", 1);  // that preferences can't be kept is no reason
  FakeEditor editor(kVDImageModeRGB, 1, 1);
  VDDescriptorParameters nothing_recorded{sizeof nothing_recorded, 1, kVDPlaySilently, 0, nullptr};
  editor.record.descriptor_parameters = &nothing_recorded;
  editor.record.message = [](int32_t kind, const char*, const char* text) {
    EXPECT_EQ(kind, kVDMessageError);
    last_message = text;
  };
  EXPECT_EQ(Call(kVDSelectorStart, &editor.record), kVDResultFailed);
  EXPECT_NE(last_message.find("destination folder does not exist"), std::string::npos) << last_message;
}

}  // namespace
