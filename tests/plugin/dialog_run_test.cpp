#include "plugin/dialog_run.h"

#include <gtest/gtest.h>

#include "api/export_terms.h"
#include "document/image_document.h"
#include "plugin/editor/host_color_picker.h"
#include "plugin/editor/host_image_source.h"
#include "plugin/startup.h"
#include "tests/plugin/fake_editor.h"
#include "ui/main_dialog/main_dialog.h"

namespace {

TEST(DialogRun, IsACancelUnlessSomethingWasDone) {
  using enum DialogEndCode;
  const struct {
    DialogEndCode code;
    bool remembers;
    bool is_cancel;
  } cases[] = {{kSaved, false, false},  {kDone, true, false}, {kCancelled, true, false},
               {kJumped, false, false}, {kDone, false, true}, {kCancelled, false, true}};
  RegisterFolders();
  for (const auto& test : cases) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    const TMWTrellisHost host(editor.record.plugin, editor.record.basic_suite);
    HostImageSource source(editor.record);
    bool was_cancel = false;
    try {
      RunDialogExport(editor.record, source, [&](CImageDocument& document, const FilePath&) {
        if (test.remembers) document.WriteBackResourcesOrFail();
        return DialogEnding{test.code, MakeAbsoluteFilePath("/site/proposed.gif")};  // as after a load that failed
      });
    } catch (const CancelException&) {
      was_cancel = true;
    }
    EXPECT_EQ(was_cancel, test.is_cancel) << int(test.code);
  }
}

// Suites that take a recording, and note its enumerated values. A name's code is its place among those asked for.
struct RecordingSuites {
  static inline std::vector<std::string> names;
  static inline std::map<VDCode, std::pair<VDCode, VDCode>> enumerated;
  static inline VDHandleBody handle;

  static VDError Acquire(const char* name, int32_t, const void** suite) {
    static const VDActionControlSuite control{sizeof control, 1, [](const char* name, VDCode* code) -> VDError {
                                                names.push_back(name);
                                                *code = VDCode(names.size());
                                                return kVDNoError;
                                              }};
    static VDDescriptorSuite descriptors{};
    const auto accept = [](auto&... procedures) {
      ((procedures = [](auto...) -> VDError { return kVDNoError; }), ...);
    };
    accept(descriptors.Make, descriptors.Free, descriptors.PutInteger, descriptors.PutFloat, descriptors.PutBoolean,
           descriptors.PutString);
    descriptors.PutEnumerated = [](VDDescriptor, VDCode key, VDCode type, VDCode value) -> VDError {
      return enumerated[key] = {type, value}, kVDNoError;
    };
    descriptors.ToHandle = [](VDDescriptor, VDHandle* made) -> VDError { return *made = &handle, kVDNoError; };

    *suite = nullptr;
    if (std::string_view(name) == kVDActionControlSuiteName) *suite = &control;
    if (std::string_view(name) == kVDDescriptorSuiteName) *suite = &descriptors;
    return *suite ? VDError{kVDNoError} : VDError{kVDErrorSuiteNotFound};
  }
};

TEST(DialogRun, RecordsAJumpAloneOrWithWhatWasRemembered) {
  RegisterFolders();
  for (const bool remembers : {false, true}) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    VDDescriptorParameters parameters{sizeof parameters, 1, kVDPlayWithDialog, 0, nullptr};
    editor.record.descriptor_parameters = &parameters;
    VDBasicSuite suites = *editor.record.basic_suite;
    suites.AcquireSuite = RecordingSuites::Acquire;
    const TMWTrellisHost host(editor.record.plugin, &suites);
    HostImageSource source(editor.record);
    RunDialogExport(editor.record, source, [&](CImageDocument& document, const FilePath&) {
      if (remembers) document.WriteBackResourcesOrFail();
      return DialogEnding{DialogEndCode::kJumped, {}};
    });

    const auto names = std::exchange(RecordingSuites::names, {});
    const auto recorded = std::exchange(RecordingSuites::enumerated, {});
    ASSERT_FALSE(recorded.empty());
    const auto [key, item] = *recorded.begin();  // four letters come later
    EXPECT_EQ(names.at(key - 1) + ' ' + names.at(item.first - 1) + ' ' + names.at(item.second - 1),
              "jumpto jumpToDestination editInCoppice");
    EXPECT_EQ(recorded.contains(export_terms::kFormat), remembers);
    EXPECT_EQ(parameters.descriptor, &RecordingSuites::handle);
  }
}

TEST(HostColorPicker, SpeaksInBytes) {
  VandelColorPickerHandler picker([](VDColorRequest* request) -> VDError {
    EXPECT_EQ(std::string(request->prompt).size(), 254u);
    std::swap(request->components[0], request->components[1]);
    return 0;
  });
  RGBColor chosen;
  EXPECT_TRUE(picker.ChooseColor(ZString::FromNativeBytes(std::string(300, 'a')), {65535, 32768, 0}, chosen));
  EXPECT_EQ(chosen, RGBColor(32896, 65535, 0));
  EXPECT_EQ(GetEditorColor(nullptr, kVDColorForeground).ToNumber(), 0xFFFFFFFF);
}

}  // namespace
