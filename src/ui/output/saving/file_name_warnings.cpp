#include "ui/output/saving/file_name_warnings.h"

#include <algorithm>

#include "document/image_document.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "ui/context/dialog_template.h"

namespace {

constexpr const char* kNoLongNameWarning = "dontShowAgain/LongFilenameWarning";
constexpr const char* kNoNonLatinWarning = "dontShowAgainLatin/LatinCharFilenameWarning";

constexpr int32_t kDontShowAgain = 3;
constexpr TemplateItem kNonLatinItems[] = {
    {4, ItemKind::kLabel, 24, 20, 372, 20, "Some names of the files being saved contain non-Latin "},
    {5, ItemKind::kLabel, 24, 40, 372, 20, "characters. These file names will be incompatible with"},
    {6, ItemKind::kLabel, 24, 60, 372, 20, "some Web browsers and servers."},
    {kDontShowAgain, ItemKind::kCheck, 24, 104, 172, 28, "Don't Show Again"},
    {2, ItemKind::kButton, 212, 104, 88, 28, "&Cancel"},
    {1, ItemKind::kButton, 308, 104, 88, 28, "&OK"},
};
constexpr TemplateSection kNonLatinSections[] = {{kNonLatinItems}};
constexpr DialogTemplate kNonLatinTemplate = {16005, 420, 152, "Trimwell & Devices", kNonLatinSections};

class NonLatinNameWarningDialog : public TemplateDialog {
 public:
  NonLatinNameWarningDialog() : TemplateDialog(kNonLatinTemplate) {}

  void Run() { answer_ = RunTemplate() == kDefaultItem; }
  bool GetAnswer() const { return answer_; }
  bool GetDontShowAgain() const { return dont_show_again_; }

 private:
  void Destroyed() override { dont_show_again_ = Item(kDontShowAgain).GetBooleanValue(); }

  bool answer_ = false;
  bool dont_show_again_ = false;
};

// The folders above the chosen one appear in no address of the page.
bool HasNonLatinName(const DirectoryPath& chosen_folder, const FilePath& file) {
  std::string_view path = file.GetText();
  if (path.starts_with(chosen_folder.GetText())) path.remove_prefix(chosen_folder.GetText().size());
  return std::ranges::any_of(path, [](char byte) { return uint8_t(byte) > 127; });
}

}  // namespace

void ShowLongFilenameWarning(const OutputFilePlan& plan) {
  if (GetDefaultProperties().GetBoolean(kNoLongNameWarning, false) || !plan.HasLongFileNames()) return;
  if (StKVXDialogHandler("LongFilenameWarning.lom").DoDialog() == msg_Cancel) throw CancelException();
}

void ShowNonLatinFilenameWarning(const DirectoryPath& chosen_folder, const OutputFilePlan::Files& files) {
  if (GetDefaultProperties().GetBoolean(kNoNonLatinWarning, false)) return;
  if (std::ranges::none_of(files, [&](const auto& file) { return HasNonLatinName(chosen_folder, file.second.path); }))
    return;
  NonLatinNameWarningDialog dialog;
  dialog.Run();
  GetDefaultProperties().SetValue(kNoNonLatinWarning, Value(dialog.GetDontShowAgain()));
  if (!dialog.GetAnswer()) throw CancelException();
}

void ImageDocTargetSaverHook::DidPlanFiles(const OutputFilePlan& plan, const HTMLSettings& settings) {
  if (!document_.IsNoDialog() && settings.file_saving.name_compatibility.mac) ShowLongFilenameWarning(plan);
}

void ImageDocTargetSaverHook::WillWriteImages(const OutputFilePlan::Files& files) {
  if (!document_.IsNoDialog()) ShowNonLatinFilenameWarning(folder_, files);
}
