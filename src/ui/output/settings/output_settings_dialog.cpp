/*
 * Lets the user edit a copy of a document's output settings in a modal dialog and stores the copy
 * only once it is confirmed. The pages write into one shared working copy; SettingsChanged() then
 * finds the preset that equals it and refreshes the pages already built. Choosing a preset,
 * loading a file and resetting each replace the whole copy and end in that same step. The property
 * scope has to exist before the dialog and outlive it.
 */
#include "ui/output/settings/output_settings_dialog.h"

#include <filesystem>

#include "document/image_document.h"
#include "foundation/text/native_text.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/building/standard_classes.h"
#include "framework/dialogs/files/file_dialogs.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "platform/picture_files.h"
#include "ui/output/settings/output_settings_presets.h"
#include "ui/output/settings/settings_page.h"

using NanoTrellis::UnicodeString;

namespace {

constexpr int32_t kPresetsPopup = FourCC("stng"), kLoad = FourCC("load"), kSave = FourCC("save");
constexpr uint32_t kFileDialogKey = FourCC("outs");

// The popup's property: this, or the number of a preset from 1 on.
constexpr char kNamedSettings[] = "namedSettings";
constexpr int32_t kCustom = 0;

// Every edit goes straight into the working settings, and the popup always names a preset that equals them.
class DocumentSettingsDialog : public PanelDialog, private EditedOutputSettings {
 public:
  explicit DocumentSettingsDialog(const ValueDictionary& description)
      : PanelDialog(description, "DocumentSettings/MostRecent") {
    // The dialog fills both roles of the owner. The base class holds the pages, so they are
    // destroyed after working_ and must not touch the settings in their destructors.
    const SettingsPageOwner owner{*this, *this};
    AddPanel(kHTMLPage, "DocHTMLPanel.lom", "$$$/DocumentSettings/HTML=HTML", MakeHTMLPage(owner));
    AddPanel(kSlicesPage, "DocSlicePanel.lom", "$$$/DocumentSettings/Slices=Slices", MakeSlicesPage(owner));
    AddPanel(kBackgroundPage, "DocBackgroundPanel.lom", "$$$/DocumentSettings/Background=Background",
             MakeBackgroundPage(owner));
    AddPanel(kSavingPage, "DocSavingFilesPanel.lom", "$$$/DocumentSettings/Saving=Saving Files", MakeSavingPage(owner));
  }

  void SetOutputSettings(const OutputSettings& settings) {
    original_ = settings;
    ApplySettings(settings);
  }

  // The pages keep references into this object, so new settings are assigned into it and it must
  // never be replaced by another.
  OutputSettings& GetWorkingSettings() override { return working_; }

 private:
  void FinishCreate() override {
    BuildPresetsPopup({});
    GetPropertyScope().AddPropertyListener(kNamedSettings, this);
    PanelDialog::FinishCreate();
  }

  void ListenToMessage(MessageId message, void* parameter) override {
    if (message == msg_ControlClicked) {
      const int32_t id = static_cast<LKVXItem*>(parameter)->GetID();
      if (id == kLoad) Load();
      if (id == kSave) Save();
    } else if (message == PropertyChangedMessage()) {
      // "Custom" gives no index and leaves the settings as they are.
      if (const std::optional<size_t> chosen = GetChosenPreset()) ApplySettings(presets_.at(*chosen).settings);
    }
    PanelDialog::ListenToMessage(message, parameter);
  }

  // Unlike the base class, which only updates the pages, this first brings back what
  // SetOutputSettings() was given.
  void Reset() override { ApplySettings(original_); }
  std::string GetSuffixLayoutName() const override { return "DocSuffix.lom"; }

  void SettingsChanged() override {
    // The present choice is passed along so that it survives among equal presets: if the second
    // and fourth are equal and the fourth is chosen, the popup stays on the fourth.
    ShowPreset(MatchOutputSettingsPreset(presets_, working_, GetChosenPreset()));
    ResetPanels();
  }

  // BuildPresetsPopup() may pass working_ itself, so assigning it to itself has to stay harmless.
  void ApplySettings(const OutputSettings& settings) {
    working_ = settings;
    SettingsChanged();
  }

  // Number 3 gives index 2. The index isn't checked against the list here, so callers must do
  // that.
  std::optional<size_t> GetChosenPreset() const {
    const int32_t number = GetPropertyScope().GetInteger(kNamedSettings, kCustom);
    return number == kCustom ? std::nullopt : std::optional(size_t(number - 1));
  }

  void ShowPreset(std::optional<size_t> index) {
    // Setting the property would otherwise come back as a user's choice and apply the preset
    // again.
    const StChangeListening not_a_choice(*this, false);
    GetPropertyScope().SetInteger(kNamedSettings, index ? int32_t(*index + 1) : kCustom);
  }

  void BuildPresetsPopup(const FilePath& preferred) {
    presets_ = ScanOutputSettingsPresets();
    const KVXItemList popup(Item(kPresetsPopup));
    ClearListEntries(popup);
    popup.Append("$$$/DocSettings/Settings/Custom=Custom", kCustom);
    if (!presets_.empty()) AppendPopupSeparator(popup);
    std::optional<size_t> found;
    for (size_t index = 0; index < presets_.size(); ++index) {
      popup.Append(presets_[index].name, int32_t(index + 1));
      if (presets_[index].file == preferred) found = index;
    }
    // The wanted preset is shown before the settings are applied, since matching prefers the one
    // shown. A file just saved as the fifth preset thus stays chosen even if the second has equal
    // settings.
    ShowPreset(found);
    ApplySettings(found ? presets_[*found].settings : working_);
  }

  void Load() {
    const FileTypeFilter types[] = {GetOutputSettingsFileType()};
    FilePath file;
    if (ChooseFileToOpen(file, types, kFileDialogKey, "$$$/OutputSettings/Load/Title=Load Output Settings",
                         FindOutputSettingsPresetsFolder()))
      ApplySettings(LoadOutputSettingsFile(file));
  }

  void Save() {
    const FileTypeFilter types[] = {GetOutputSettingsFileType()};
    const auto name = NanoTrellis::LocalizeStringKey("$$$/OutputSettings/Save/DefaultName=Output Settings");
    FilePath file;
    int32_t type = 0;
    if (!ChooseFileToSaveWithTypes(file, type, types, name, kFileDialogKey,
                                   "$$$/OutputSettings/Save/Title=Save Output Settings",
                                   FindOutputSettingsPresetsFolder()))
      return;
    // Pages may hold values in their items that are written to the settings only on OK; they must
    // arrive before the file is written.
    ConfirmPanels();
    SaveOutputSettingsFile(working_, file);
    BuildPresetsPopup(file);
  }

  OutputSettings original_;  // for Reset
  OutputSettings working_;
  // The popup's numbers are positions in this list, so both are rebuilt together.
  std::vector<OutputSettingsPreset> presets_;
};

// What was typed is the way from the document to a picture, wherever the program was started. Other texts may be
// addresses on the web.
void FindPictureFromDocument(const CImageDocument& document, UnicodeString& path) {
  // In a document's folder /site/src, "../img/b.gif" becomes "/site/img/b.gif". An absolute path
  // replaces the folder. The text stays as typed if the result isn't a picture file.
  const std::filesystem::path place = document.GetImageSource().GetDocumentPath();
  const std::string picture = (place.parent_path() / path.UTF8()).lexically_normal();
  if (platform::IsPictureFile(picture)) path = UnicodeStringFromNative(picture);
}

}  // namespace

bool RunOutputSettingsDialog(Atom page, OutputSettings& settings) {
  RegisterDialogClass<DocumentSettingsDialog>("DocumentSettingsDialog");
  // The dialog takes the default scope by reference when it is constructed, so the scope is made
  // and set as default before the handler, and is destroyed after it.
  PropertyScope scope("settings");
  const StDefaultPropertyScope while_it_runs(scope);
  StKVXDialogHandler handler("DocumentSettingsDialog.lom");
  auto& dialog = dynamic_cast<DocumentSettingsDialog&>(handler.GetDialog());
  dialog.SetOutputSettings(settings);
  dialog.SelectPanel(page);
  if (handler.DoDialog() != msg_OK) return false;
  settings = dialog.GetWorkingSettings();
  return true;
}

bool EditOutputSettings(Atom page, CImageDocument* document) {
  CImageDocument& holder = *ThrowIfNull(document ? document : CImageDocument::GetCurrent());
  const OutputSettings before = holder.GetOutputSettings();
  OutputSettings settings = before;
  if (!RunOutputSettingsDialog(page, settings)) return false;
  UnicodeString& picture = settings.background.image_path;
  // One that came with the document stays what it was: a stranger's must not publish a private picture.
  if (picture != before.background.image_path) FindPictureFromDocument(holder, picture);
  const bool sizes_change = settings.metadata != before.metadata;
  holder.SetOutputSettings(settings);
  // The targets are refreshed only after the document has its new settings.
  if (sizes_change) holder.RefreshTargets();
  return true;
}
