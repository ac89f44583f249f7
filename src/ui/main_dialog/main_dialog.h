#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "foundation/files/file_path.h"
#include "target_settings/optimization_settings.h"
#include "ui/context/dialog_context.h"
#include "ui/context/dialog_template.h"
#include "ui/panes/tools/tool_manager.h"
#include "webdoc/output/output_settings.h"
#include "webdoc/slices/slice_list.h"

enum class ResampleMethod : int32_t;
class IdleWork;

enum class DialogEndCode { kCancelled = 0, kSaved = 1, kDone = 4, kJumped = 5 /* to the web-graphics editor */ };

// The window in which the user optimises a document: previews, tools, panels and the three buttons. It reads the
// picture at its first idle pass. Cancel puts the document's settings back as they were; Done stores them in the
// editor's document. With Alt held the two are Reset and Remember, which do the same and leave the window open.
class MainDialog : public TemplateDialog, private SListener {
 public:
  // Asks where to, beginning at `last_path`, and saves. Answers the file; none when the user gave up.
  using SaveFunction =
      std::function<FilePath(CImageDocument& document, const FilePath& last_path, LProgressScope& progress)>;

  MainDialog(CImageDocument& document, SaveFunction save);
  ~MainDialog() override;

  static MainDialog* GetCurrent();  // null while there is none
  DialogContext& GetContext() { return context_; }

  void SetSingleFormat(FileFormat format) { context_.single_format = format; }  // before the run
  void SetLastSavePath(const FilePath& path) { last_save_path_ = path; }

  bool Run();  // true when it ended with a save
  DialogEndCode GetEndCode() const { return end_code_; }
  const FilePath& GetLastSavePath() const { return last_save_path_; }

 private:
  struct Slices : Vireo::SliceList {
    bool operator==(const Slices& other) const { return IsEqual(other, true); }  // each size has automatic ones anew
  };
  // What the user loses with Cancel. Reset brings back the settings and the loops alone.
  struct Settings {
    COptimizationSettings optimization;
    Slices slices;  // whose groups these settings have
    OutputSettings output;
    int32_t loop_count = 0;
    int32_t width = 0, height = 0;  // also where they aren't applied yet
    ResampleMethod method = {};
    bool converts_to_srgb = false;
    bool operator==(const Settings&) const = default;
  };

  // main_dialog_items.cpp
  void Initialize() override;
  void SetUpButtons();
  void SetUpStatusLine();
  void SetUpPreviews();
  void SetUpAnimationPanel();
  void ShowButtonTexts();
  void FollowPreference(const char* key);
  void ListenToMessage(MessageId message, void* parameter) override;

  // Makes a panel or controller that lives as long as the items do.
  template <class Part, class... Arguments>
  Part& AddPart(Arguments&&... arguments) {
    const auto part = std::make_shared<Part>(std::forward<Arguments>(arguments)...);
    parts_.push_back(part);
    return *part;
  }

  // main_dialog_keys.cpp
  bool Track(const KVXTracker& tracker) override;
  bool TrackPlainKey(const KVXTracker& key);
  bool EndWhatIsUnderWay();  // false: there is nothing, and Escape closes the dialog
  bool TrackControlKey(const KVXTracker& key);
  void SelectTool(ToolID tool);
  static bool GetShowSlices();
  void SetShowSlices(bool shown);

  // main_dialog.cpp
  void Notify(const KVXNotifier& notifier) override;
  bool Idle() override;
  void Destroyed() override { RemoveParts(); }
  void RemoveParts();
  void PressButton(int32_t id);
  bool DoSave();  // true keeps the dialog open
  void End(DialogEndCode code, int32_t result);
  Settings GetSettings() const;
  void RestoreRememberedSettings();
  void UpdateButtonsForModifiers();

  CImageDocument& document_;
  const SaveFunction save_;
  DialogContext context_;
  std::vector<std::shared_ptr<void>> parts_;
  IdleWork* idle_work_ = nullptr;  // these two are parts
  ToolManager* tools_ = nullptr;

  Settings remembered_;
  FilePath last_save_path_;
  DialogEndCode end_code_ = DialogEndCode::kCancelled;
  bool reset_mode_ = false;
  bool was_resized_ = false;
};
