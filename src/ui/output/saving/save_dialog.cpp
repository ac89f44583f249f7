#include "ui/output/saving/save_dialog.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/staged_save.h"
#include "document/target_saver.h"
#include "formats/format_helper.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "framework/core/framework_host.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/files/file_dialogs.h"
#include "html/text/output_paths.h"
#include "ui/output/saving/file_name_warnings.h"
#include "ui/output/saving/replace_files_dialog.h"
#include "ui/output/saving/save_dialog_items.h"
#include "ui/output/settings/output_settings_dialog.h"

using NanoTrellis::UnicodeString;

namespace {

constexpr char kTypeOfPagesPreference[] = "SelectedTypeIndex";
constexpr char kTypeOfPicturesPreference[] = "SelectedTypeIndexOfPictures";
constexpr char kSlicesPreference[] = "SaveWhichSlices";

UnicodeString GetPageExtension(const OutputSettings& settings) {
  return GetHTMLExtension(settings.html.use_long_html_extension);
}

// Who has saved a page of slices doesn't want one around the next photograph.
Atom GetTypePreference(const CImageDocument& document) {
  return document.HasSeveralSlices() ? kTypeOfPagesPreference : kTypeOfPicturesPreference;
}

// What the next document's save begins with. A page alone or a few of its images are saved where the other files are
// there already: another page would be without them.
void PreferChoices(const SaveOptimizedChoices& choices) {
  if (!choices.save_images || choices.which_slices == SaveOptimizedChoices::Slices::kSelected) return;
  if (choices.has_chosen_type)
    GetGlobalProperties().SetInteger(GetTypePreference(*choices.document),
                                     choices.save_html ? kSaveHTMLAndImages : kSaveImagesOnly);
  if (choices.has_chosen_slices) GetGlobalProperties().SetInteger(kSlicesPreference, int32_t(choices.which_slices));
}

SaveOptimizedChoices MakeChoices(CImageDocument& document, const SaveWishes& wishes) {
  SaveOptimizedChoices choices;
  choices.slices_choice_enabled = document.HasSeveralSlices();
  choices.selection_available = document.HasSeveralSlices() && document.GetSelectedSliceCount() > 0;
  choices.save_html = document.HasSeveralSlices() || document.GetUseImageAsBackground();
  choices.asked_for_slices = wishes.slices.has_value();
  choices.which_slices =
      wishes.slices.value_or(SaveOptimizedChoices::Slices(GetGlobalProperties().GetInteger(kSlicesPreference, 0)));
  choices.document = &document;
  return choices;
}

// Counts the name on where the editor keeps the file, as it does for a photograph that is open. Where the editor takes
// no new file either, the user needs another folder, and the name can stay.
std::string AvoidKeptFiles(const CImageDocument& document, const DirectoryPath& folder, const std::string& name) {
  const VDSaveProcs* editor = document.GetImageSource().GetSaveProcs();
  const auto is_refused = [&](const std::string& candidate) {
    return editor && !EditorLetsWrite(*editor, FilePath(folder, candidate));
  };
  const size_t dot = name.rfind('.');
  std::string free = name;
  for (int number = 1; is_refused(free); ++number) {
    if (!Exists(FilePath(folder, free))) return name;
    free = name.substr(0, dot) + '-' + std::to_string(number) + name.substr(dot);
  }
  return free;
}

// Empty after Cancel.
FilePath AskForTarget(SaveOptimizedChoices& choices, const FilePath& last_path, SaveWishes& wishes) {
  const CImageDocument& document = *choices.document;
  const std::string name =
      ProposeSaveName(document.GetDefaultFileName().UTF8(), last_path, document.GetOutputSettings());
  const std::vector<FileTypeFilter> types = MakeSaveTypes(
      document.GetOutputSettings(), document.GetFirstSelectedSettings().file_format, last_path.GetExtension());
  StPutFileDialog dialog(types, UnicodeStringFromNative(name), FourCC("svop"));
  const int32_t usual_type = choices.save_html ? kSaveHTMLAndImages : kSaveImagesOnly;
  dialog.SetTypeIndex(
      wishes.type_index.value_or(GetGlobalProperties().GetInteger(GetTypePreference(document), usual_type)));
  dialog.SetCustomizer(std::make_unique<SaveOptimizedItemHandler>(choices));
  dialog.SetPrompt("$$$/ImageDoc/SaveAs/Title=Save Optimized As");
  if (!last_path.IsEmpty()) {
    const DirectoryPath folder =
        last_path.IsFolder() ? MakeDirectoryPath(last_path.GetText()) : last_path.GetParentDirectory();
    dialog.SetInitialFolder(folder);
    const std::string picture = FollowType(name, types, kSaveImagesOnly);
    if (!document.HasSeveralSlices())  // whose images have names of their own
      dialog.SetName(UnicodeStringFromNative(AvoidKeptFiles(document, folder, picture)));
  }
  dialog.SetNoReplacePrompt(true);  // the save asks about all its files at once
  if (!dialog.DoDialog()) return {};
  ApplySaveType(dialog.GetTypeIndex(), choices);
  wishes = {dialog.GetTypeIndex(), choices.which_slices, dialog.GetFileSpec()};
  return wishes.target;
}

}  // namespace

std::string ProposeSaveName(const std::string& default_name, const FilePath& last_path,
                            const OutputSettings& settings) {
  const std::string extension = settings.background.use_image_as_background
                                    ? GetPageExtension(settings).UTF8()
                                    : default_name.substr(default_name.rfind('.') + 1);
  std::string base =
      ReplaceExtension(last_path.IsEmpty() || last_path.IsFolder() ? default_name : last_path.GetName(), "");
  const size_t reserve = extension.size() + 1;  // a name that is cut keeps its extension, which chooses the type
  const NameCompatibility& systems = settings.html.file_saving.name_compatibility;
  if (systems.mac) base = SanitizeShortName(base, reserve);
  if (systems.windows) base = SanitizeName(base, reserve);
  if (systems.unix_like) base = SanitizeWebName(base, reserve);
  return base + '.' + extension;
}

std::vector<FileTypeFilter> MakeSaveTypes(const OutputSettings& settings, FileFormat format,
                                          const std::string& last_extension) {
  const UnicodeString page = GetPageExtension(settings);
  FileTypeFilter all("$$$/SaveOptimized/Format/HTMLAndImages=HTML and Images", FourCC("_H&I"), page);
  all.extensions = GetImageExtensions();
  all.extensions.insert(all.extensions.begin(), {page, GetHTMLExtension(true), GetHTMLExtension(false)});
  FileTypeFilter images = GetFormatDescription(format).MakeFileFilter();
  images.description = "$$$/SaveOptimized/Format/ImagesOnly=Images Only";
  std::stable_partition(images.extensions.begin(), images.extensions.end(),
                        [last = UnicodeString(last_extension)](const auto& own) { return own == last; });
  return {all, images, {"$$$/SaveOptimized/Format/HTMLOnly=HTML Only", FourCC("HTML"), page}};
}

FilePath SaveOptimizedAs(CImageDocument& document, const FilePath& last_path, SaveWishes& wishes,
                         LProgressScope& progress) {
  SaveOptimizedChoices choices = MakeChoices(document, wishes);
  choices.edit_output_settings = [&choices](CImageDocument* holder) {
    return EditOutputSettings(choices.save_html ? kHTMLPage : kSavingPage, holder);
  };
  FilePath target;
  for (;;) {
    const FilePath last = wishes.target.IsEmpty() ? last_path : wishes.target;
    target = AskForTarget(choices, last, wishes);
    if (target.IsEmpty()) return {};
    if (choices.save_html || choices.save_images) break;
    DisplayMessageAlert(NanoTrellis::LocalizeStringKey(
        "$$$/Actions/SaveOptimized/WarningNoSave=There is nothing to save. Please choose Save Images or Save HTML File "
        "in the Save Optimized dialog box."));
  }
  document.SetSaveChoices({choices.save_html, choices.save_images, WhichSlices(choices.which_slices)});
  ImageDocTargetSaverHook warnings(document, target);
  if (!SaveTargets(document, target, progress, RunReplaceFilesDialog, &warnings)) return {};
  PreferChoices(choices);
  return target;
}
