#include "plugin/dialog_run.h"

#include <gtest/gtest.h>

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
