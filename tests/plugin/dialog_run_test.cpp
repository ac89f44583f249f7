#include "plugin/dialog_run.h"

#include <gmock/gmock.h>

#include "api/export_keys.h"
#include "document/image_document.h"
#include "framework/core/editor/host_errors.h"
#include "framework/dialogs/kvx_suites.h"
#include "host/actions/string_ids.h"
#include "plugin/editor/host_color_picker.h"
#include "plugin/editor/host_image_source.h"
#include "plugin/startup.h"
#include "tests/plugin/fake_editor.h"
#include "tests/window/driver/driver.h"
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
      RunDialogExport(editor.record, source, [&](CImageDocument& document, const FilePath&, const SaveWishes&) {
        if (test.remembers) document.WriteBackResourcesOrFail();
        return DialogEnding{test.code, MakeAbsoluteFilePath("/site/proposed.gif")};  // as after a load that failed
      });
    } catch (const CancelException&) {
      was_cancel = true;
    }
    EXPECT_EQ(was_cancel, test.is_cancel) << int(test.code);
  }
}

TEST(DialogRun, ARecordingSaysWhatIsSavedOnlyWhereItApplies) {
  RegisterFolders();
  for (const bool applies : {false, true}) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    editor.numbers[kVDPropertyPlaying] = applies;
    EditorDescriptor recording;
    recording.Put(kVDKeySaveHTML, true);
    recording.Put(kVDKeySelectedSlicesOnly, true);
    VDHandleBody handle{WriteDescriptor(recording)};
    VDDescriptorParameters parameters{sizeof parameters, 1, kVDPlayWithDialog, 0, &handle};
    editor.record.descriptor_parameters = &parameters;
    const TMWTrellisHost host(editor.record.plugin, editor.record.basic_suite);
    HostImageSource source(editor.record);
    const auto look = [&](CImageDocument&, const FilePath&, const SaveWishes& wishes) {
      EXPECT_EQ(wishes.type_index.has_value(), applies);
      EXPECT_EQ(wishes.slices.has_value(), applies);
      return DialogEnding{DialogEndCode::kCancelled, {}};
    };
    EXPECT_THROW(RunDialogExport(editor.record, source, look), CancelException);
  }
}

TEST(DialogRun, AlertsStandOverTheWindowThatIsInFront) {
  RegisterFolders();
  FakeEditor editor(kVDImageModeRGB, 1, 1);
  for (const int32_t type : {kVDChannelBlue, kVDChannelGreen, kVDChannelRed}) editor.AddColorChannel(type, {0});
  editor.record.window = &editor;
  static const VDBasicSuite& windows = StartWindowModule();
  static const VDBasicSuite& others = *editor.record.basic_suite;
  VDBasicSuite suites = windows;
  suites.AcquireSuite = [](const char* name, int32_t version, const void** suite) {
    const VDError error = windows.AcquireSuite(name, version, suite);
    return error == kVDNoError ? error : others.AcquireSuite(name, version, suite);
  };
  const TMWTrellisHost host(editor.record.plugin, &suites);
  const StKVXSuites held;
  HostImageSource source(editor.record);
  const auto run = [&] { EXPECT_THROW(RunDialogExport(editor.record, source), CancelException); };
  Drive(run, [&](Driver& user) {
    user.OnWindowThread([&] {
      EXPECT_EQ(GetHostWindow(), &editor);
      EXPECT_EQ(GetAlertParentWindow(), MainDialog::GetCurrent()->GetHandle());
    });
    user.Click("Cancel");
  });
  EXPECT_EQ(GetAlertParentWindow(), nullptr);
}

std::vector<std::string> GetNames(const ActionItem& item) {
  const Enumerated& value = std::get<Enumerated>(item.value);
  return {NameOfCode(item.key), NameOfCode(value.type), NameOfCode(value.value)};
}

TEST(DialogRun, RecordsAJumpAloneOrWithWhatWasRemembered) {
  RegisterFolders();
  for (const bool remembers : {false, true}) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    VDDescriptorParameters parameters{sizeof parameters, 1, kVDPlayWithDialog, 0, nullptr};
    editor.record.descriptor_parameters = &parameters;
    const TMWTrellisHost host(editor.record.plugin, editor.record.basic_suite);
    HostImageSource source(editor.record);
    RunDialogExport(editor.record, source, [&](CImageDocument& document, const FilePath&, const SaveWishes&) {
      if (remembers) document.WriteBackResourcesOrFail();
      return DialogEnding{DialogEndCode::kJumped, {}};
    });

    ASSERT_NE(parameters.descriptor, nullptr);
    const EditorDescriptor recorded = ReadDescriptor(parameters.descriptor->bytes);
    kHandleProcs.Dispose(parameters.descriptor);
    EXPECT_THAT(GetNames(recorded[recorded.size() - 1]),
                testing::ElementsAre("jumpto", "jumpToDestination", "editInCoppice"));
    EXPECT_EQ(recorded.Find(kVDKeyFormat) != nullptr, remembers);
  }
}

TEST(DialogRun, RecordsTheFolderOfFilesThatAreNamedAfterTheirDocument) {
  RegisterFolders();
  for (const auto& [document, saved, is_folder] : {std::tuple{"", "Untitled.gif", true},
                                                   {"Version 1.0", "Version-1.0.gif", true},
                                                   {"Version 1.0", "Version-1.gif", false}}) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    editor.record.document_file_name = document;
    VDDescriptorParameters parameters{sizeof parameters, 1, kVDPlayWithDialog, 0, nullptr};
    editor.record.descriptor_parameters = &parameters;
    const TMWTrellisHost host(editor.record.plugin, editor.record.basic_suite);
    HostImageSource source(editor.record);
    RunDialogExport(editor.record, source, [&](CImageDocument&, const FilePath&, const SaveWishes&) {
      return DialogEnding{DialogEndCode::kSaved, MakeAbsoluteFilePath("/site/" + std::string(saved))};
    });
    ASSERT_NE(parameters.descriptor, nullptr);
    const EditorDescriptor recorded = ReadDescriptor(parameters.descriptor->bytes);
    kHandleProcs.Dispose(parameters.descriptor);
    EXPECT_EQ(recorded.Get<bool>(kVDKeyDestinationIsFolder), is_folder) << saved;
  }
}

TEST(DialogRun, OnlyAJumpFailsWhenItCannotBeRecorded) {
  const VDBasicSuite none = {sizeof none, 1, [](auto...) -> VDError { return kVDErrorSuiteNotFound; }, nullptr};
  RegisterFolders();
  for (const auto& [code, is_done] :
       {std::pair{DialogEndCode::kSaved, true}, {DialogEndCode::kDone, true}, {DialogEndCode::kJumped, false}}) {
    FakeEditor editor(kVDImageModeRGB, 1, 1);
    VDDescriptorParameters parameters{sizeof parameters, 1, kVDPlayWithDialog, 0, nullptr};
    editor.record.descriptor_parameters = &parameters;
    const TMWTrellisHost host(editor.record.plugin, &none);
    HostImageSource source(editor.record);
    const auto run = [&] {
      RunDialogExport(editor.record, source, [&](CImageDocument& document, const FilePath&, const SaveWishes&) {
        document.WriteBackResourcesOrFail();
        return DialogEnding{code, MakeAbsoluteFilePath("/site/saved.gif")};
      });
    };
    testing::internal::CaptureStderr();
    if (is_done) {
      EXPECT_NO_THROW(run());
    } else {
      EXPECT_THROW(run(), QZErrException);
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("could not be recorded") != std::string::npos, is_done);
    EXPECT_EQ(parameters.descriptor, nullptr);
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
