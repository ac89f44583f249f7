#include "plugin/dialog_run.h"

#include "document/settings/settings_manager.h"
#include "foundation/value_restorer.h"
#include "framework/dialogs/kvx_suites.h"
#include "imaging/colors/srgb_choice.h"
#include "plugin/action/export_descriptor_writer.h"
#include "plugin/action/recorded_run.h"
#include "plugin/editor/host_color_picker.h"
#include "plugin/editor/host_document_records.h"
#include "plugin/editor/host_emphasis_channel.h"
#include "plugin/editor/host_image_drawer.h"
#include "plugin/preference_defaults.h"
#include "plugin/user_settings.h"
#include "ui/context/notices.h"
#include "ui/main_dialog/animation_panel.h"
#include "ui/main_dialog/main_dialog.h"
#include "ui/output/saving/save_dialog.h"
#include "ui/output/saving/save_dialog_items.h"

namespace {

void* host_window = nullptr;

// A recorded file was another document's: only its folder is proposed.
FilePath ProposeTarget(const RecordedExport& recorded, const CImageDocument& document) {
  const FilePath& destination = recorded.destination;
  if (destination.IsEmpty()) return {};
  const bool is_kept = destination.IsFolder() || recorded.asks_for_name;
  return GetTargetFile(is_kept ? destination : destination.GetParentDirectory(), document);
}

void RecordEnding(const DialogEnding& ending, const CImageDocument& document, const VDExportRecord& record) {
  const bool saved = ending.code == DialogEndCode::kSaved, jumped = ending.code == DialogEndCode::kJumped;
  const bool remembered = document.GetImageSource().WasModified();
  if (!saved && !remembered && !jumped) throw CancelException();
  VDDescriptorParameters* const parameters = record.descriptor_parameters;
  if (!parameters) return;
  if (saved) return RecordIfPossible([&] { RecordExportDescriptor(document, ending.saved, record); });
  if (!jumped) return RecordIfPossible([&] { RecordRememberDescriptor(document, record, false); });
  // The editor jumps where the recording says so.
  remembered ? RecordRememberDescriptor(document, record, true) : RecordJumpDescriptor(*parameters);
}

SaveWishes GetWishes(const RecordedExport& recorded) {
  SaveWishes wishes;
  if (recorded.chooses_slices && !recorded.remembers_for_all)
    wishes.slices = SaveOptimizedChoices::Slices(recorded.choices.slices);
  // A page of a few slices is made only for somebody who asks for it.
  if (recorded.chooses_files || wishes.slices == SaveOptimizedChoices::Slices::kSelected)
    wishes.type_index = !recorded.choices.images ? kSaveHTMLOnly
                        : recorded.choices.html  ? kSaveHTMLAndImages
                                                 : kSaveImagesOnly;
  return wishes;
}

DialogEnding RunMainDialog(CImageDocument& document, const FilePath& proposed, SaveWishes wishes) {
  SetAnimationPanelFactory(VDAnimationPanel::Create);
  // A save that is cancelled leaves no path, and the next one shall begin in the same folder.
  MainDialog dialog(document, [&](CImageDocument& saved, const FilePath& last, LProgressScope& progress) {
    return SaveOptimizedAs(saved, last.IsEmpty() ? proposed : last, wishes, progress);
  });
  dialog.SetLastSavePath(proposed);
  dialog.Run();
  return {dialog.GetEndCode(), dialog.GetLastSavePath()};
}

}  // namespace

void RunDialogExport(const VDExportRecord& record, ImageSource& source, const DocumentDialog& dialog) {
  if (ConfirmLargeImage(record.image_width, record.image_height)) throw CancelException();
  const RecordedExport recorded = ReadBeforeDocument(record, source);
  CSettingsManager named_settings(FindNamedSettingsFolders());
  source.SetScale(recorded.scale);
  CImageDocument document(source, GetFirstSettings(recorded, source));
  PrepareDocument(record, true, document);
  const StHostEmphasisChannel emphasis(record, document);
  ApplySettings(record, recorded, document);
  UserSettingsKeeper user_settings(document);
  const DialogEnding ending = dialog(document, ProposeTarget(recorded, document), GetWishes(recorded));
  if (ending.code != DialogEndCode::kCancelled) {
    user_settings.Keep();
    record.properties->Set(kVDSignature, kVDPropertyConvertToSRGB, 0, GetConversionToSRGB(), nullptr);
  }
  RecordEnding(ending, document, record);
}

void RunDialogExport(VDExportRecord& record, ImageSource& source) {
  const StValueRestorer window(host_window, record.window);
  const StHostColorPicker picker(record.color_services);
  ResetPreferencesOfOneDocument(GetGlobalProperties());
  KVXBasic().SetToolTips(HostDocumentRecords(record).GetNumber(kVDPropertyToolTips).value_or(1) != 0);
  VDImageDrawer drawer(record.display_pixels);
  RunDialogExport(record, source, RunMainDialog);
}

void* GetHostWindow() { return host_window; }

void* GetAlertParentWindow() {
  const MainDialog* const dialog = MainDialog::GetCurrent();
  return dialog ? dialog->GetHandle() : GetHostWindow();
}
