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
  FakeEditor multichannel(kVDImageModeMultichannel, 1, 1);
  EXPECT_EQ(Call(kVDSelectorStart, &multichannel.record), kVDResultModeNotSupported);
  FakeEditor without_suites(kVDImageModeRGB, 1, 1);
  without_suites.record.basic_suite = nullptr;
  EXPECT_EQ(Call(kVDSelectorStart, &without_suites.record), kVDResultBadRecord);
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
