/*
 * Runs the save dialog with the items that SaveOptimizedItemHandler adds to it and follows the
 * popup of output settings. EditorWithPresets supplies a folder holding one readable and one
 * broken preset; both must be there before the dialog opens and lists them.
 */
#include "ui/output/saving/save_dialog_items.h"

#include <fstream>

#include "document/image_document.h"
#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "framework/dialogs/files/file_dialogs.h"
#include "tests/document/fake_services.h"
#include "tests/document/fake_source.h"
#include "tests/framework/dialogs/layout_fixture.h"
#include "webdoc/output/output_settings_io.h"

namespace {

class EditorWithPresets : public FakeServices {
 public:
  ~EditorWithPresets() override { std::filesystem::remove_all(folder_.GetText()); }
  DirectoryPath GetOutputSettingsFolder(bool) const override { return folder_; }
  FilePath GetPreset(const char* name) const { return {folder_, name}; }

 private:
  // The process id keeps test programs that run at the same time out of each other's folder, which
  // the destructor removes.
  const DirectoryPath folder_ = CreateFolder(GetTemporaryFolder(), "save-items-" + std::to_string(getpid()));
};

using SaveDialogItems = LayoutTest;

TEST_F(SaveDialogItems, APresetHoldsAfterCancelAndOnlyTheLastEntryEdits) {
  const EditorWithPresets editor;
  OutputSettings preset;
  preset.html.use_long_html_extension = false;
  // Cannot be read as settings, so the popup has to leave it out.
  std::ofstream(editor.GetPreset("A broken one.cpos").GetText()) << "?";
  StSafeFileWriter writer(editor.GetPreset("Short.cpos"), std::endian::big);
  WriteOutputSettings(preset, writer.GetStream());
  writer.Commit();

  RegisterImages();
  FakeSource source;
  CImageDocument document(source);
  int edits = 0;
  SaveOptimizedChoices choices;
  choices.document = &document;
  // Counts the call and answers false, as if the user had cancelled the editor. The preset chosen
  // before must then stay.
  choices.edit_output_settings = [&](CImageDocument*) { return ++edits, false; };
  StPutFileDialog dialog({}, {}, 0);
  dialog.SetCustomizer(std::make_unique<SaveOptimizedItemHandler>(choices));
  Drive([&] { EXPECT_FALSE(dialog.DoDialog()); },
        [](Driver& user) {
          EXPECT_EQ(user.Read("Settings").entries, (std::vector<std::string>{"Custom", "Short", "Other..."}));
          for (const char* entry : {"Custom", "Short", "Other..."}) user.Choose("Settings", entry);
          EXPECT_EQ(user.Read("Settings").text, "Short");
        });
  EXPECT_EQ(edits, 1);
  // The dialog itself was cancelled, yet the chosen preset remains in the document.
  EXPECT_TRUE(document.GetOutputSettings() == preset);
}

}  // namespace
