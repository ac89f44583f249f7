#include "plugin/export_run.h"

#include "api/entry_point.h"
#include "document/settings/color_table_provider.h"
#include "document/settings/default_output_settings.h"
#include "document/settings/recently_used_settings.h"
#include "framework/core/editor/procedure_table.h"
#include "framework/core/error_reporter.h"
#include "framework/core/framework_host.h"
#include "platform/desktop.h"
#include "plugin/action/replay.h"
#include "plugin/bootstrap.h"
#include "plugin/dialog_run.h"
#include "plugin/editor/editor_host_services.h"
#include "plugin/editor/editor_preferences.h"
#include "plugin/editor/host_image_source.h"
#include "plugin/editor/pixel_reader.h"
#include "plugin/editor/progress_adapter.h"
#include "plugin/result_code.h"
#include "plugin/support/support_library.h"

namespace {

int32_t ToMessageKind(platform::MessageKind kind) {
  switch (kind) {
    case platform::MessageKind::kNote:
      return kVDMessageNote;
    case platform::MessageKind::kWarning:
      return kVDMessageWarning;
    default:
      return kVDMessageError;
  }
}

// Shows messages where the editor shows its own, for the length of a run.
class StMessagesInEditor {
 public:
  explicit StMessagesInEditor(VDMessageProc show) {
    if (!show) return;
    before_ = platform::SetMessageHandler(
        [show](platform::MessageKind kind, const std::string& title, const std::string& text) {
          show(ToMessageKind(kind), title.c_str(), text.c_str());
        });
    replaced_ = true;
  }
  ~StMessagesInEditor() {
    if (replaced_) platform::SetMessageHandler(std::move(before_));
  }
  StMessagesInEditor(const StMessagesInEditor&) = delete;
  StMessagesInEditor& operator=(const StMessagesInEditor&) = delete;

 private:
  platform::MessageHandler before_;
  bool replaced_ = false;
};

bool HasNames(const VDChannel* channels) {
  for (; channels; channels = channels->next)
    if (!channels->name) return false;
  return true;
}

// Editors forget a pointer before they get anything else wrong.
void CheckContent(const VDExportRecord& record) {
  const bool is_complete = HasAllProcedures(record.basic_suite) && record.plugin && record.document_file_name &&
                           record.document && record.cancel_query && record.progress &&
                           HasAllProcedures(record.handles) && HasAllProcedures(record.properties) &&
                           HasAllProcedures(record.resources) && HasAllProcedures(record.channels) &&
                           (!record.buffers || HasAllProcedures(record.buffers)) &&
                           (!record.save || HasAllProcedures(record.save)) && HasNames(record.document->alphas);
  if (!is_complete || record.image_width < 1 || record.image_height < 1) throw ResultCodeException(kVDResultBadRecord);
  if (!IsExportableMode(record.image_mode)) throw ResultCodeException(kVDResultModeNotSupported);
}

bool IsScripted(const VDExportRecord& record) {
  return record.descriptor_parameters && record.descriptor_parameters->play != kVDPlayWithDialog;
}

// The export is done, whatever the next one begins with.
void SaveUserSettings(StLastUsedSettings& last_used) {
  std::string reasons;
  const auto try_to = [&](const auto& save) {
    try {
      save();
    } catch (const NanoTrellis::StringException& failure) {
      const std::string reason = '\n' + LocalizeStringKey(failure.GetMessageKey()).UTF8();
      if (reason != reasons) reasons += reason;
    }
  };
  try_to([&] { last_used.Save(); });
  try_to(SaveDefaultOutputSettings);
  if (!reasons.empty())
    DisplayWarning("$$$/Err/Trimwell/SettingsNotKept=Your settings could not be kept for the next picture.^0", reasons);
}

void Export(VDExportRecord& record) {
  record.properties->Set(kVDSignature, kVDPropertyBusyPointer, 0, 1, nullptr);
  TakeOverEditorPreferences(HostDocumentRecords(record));
  HostImageSource source(record);
  CCLUTJuggler palettes(FindColorTableFolders());
  if (!IsScripted(record)) {
    StLastUsedSettings last_used;  // a replay is the same for every user
    RunDialogExport(record, source);
    return SaveUserSettings(last_used);
  }
  LProgressScope progress;
  const VandelProgressAdapter shown_progress(progress, record.progress, record.cancel_query);
  ReplayExport(record, source, progress);
}

}  // namespace

void RunExport(VDExportRecord& record) {
  CheckContent(record);
  const StMessagesInEditor messages(record.message);
  ForgetLastMessage();
  const EditorHostServices services(record);
  const StSupportLibrary support;
  const Bootstrap bootstrap(record.plugin, record.basic_suite, !IsScripted(record));
  try {
    Export(record);
  } catch (...) {
    UErrorDialog().ReportCurrentException();
    throw;
  }
}
