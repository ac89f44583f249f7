// The page "Background" of the output settings: what lies behind the picture on the page.
#include <optional>

#include "document/image_document.h"
#include "formats/format_helper.h"
#include "framework/dialogs/files/file_dialogs.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "framework/widgets/custom_item.h"
#include "ui/color_table/color_popup.h"
#include "ui/output/settings/settings_page.h"

namespace {

constexpr int32_t kAsImage = 25495, kAsBackground = 25496;
constexpr int32_t kPathFrame = 25507, kPathLabel = 25500, kPath = 25501, kChoose = 25502;
constexpr int32_t kPageColorButton = 25505, kPageColorMenu = 25506;

constexpr MessageId kChooseMessage{35000}, kAsBackgroundMessage{35001}, kAsImageMessage{35002};
constexpr MessageId kPathMessage{FourCC("iPth")};

// Puts the state and the colour into the one number that the popup works with. Alpha is dropped,
// so colours that differ only in alpha are the same choice.
int32_t ToColorChoice(const HTMLBackgroundSettings& background) {
  if (background.color_state == BackgroundColorState::kNone) return kColorChoiceNone;
  if (background.color_state == BackgroundColorState::kMatte) return kColorChoiceMatte;
  return ColorWithoutAlpha(background.color.ToPixel());
}

void ApplyColorChoice(int32_t choice, HTMLBackgroundSettings& background) {
  // Items are committed even when the colour wasn't touched; leaving early then keeps the stored
  // colour instead of rebuilding it from the popup's number.
  if (choice == ToColorChoice(background)) return;
  background.color_state = choice == kColorChoiceNone    ? BackgroundColorState::kNone
                           : choice == kColorChoiceMatte ? BackgroundColorState::kMatte
                                                         : BackgroundColorState::kCustom;
  // For none and matte the last custom colour stays in the settings.
  if (background.color_state == BackgroundColorState::kCustom) background.color = RGBColor(MakeOpaqueColor(choice));
}

class DocBackgroundPanel : public DocumentSettingsPanel {
 public:
  using DocumentSettingsPanel::DocumentSettingsPanel;

 private:
  void Initialize() override {
    // The popup pair can't be made in the constructor, because the page's items don't exist before
    // this call.
    color_.emplace(FindItem(kPageColorButton), FindItem(kPageColorMenu),
                   ColorPopupOptions{.offer_none = true, .offer_matte = true});
    // A true answer from CreateItems() counts as failure.
    NanoTrellis::Require(!color_->CreateItems());
    OnUserChange(FindItem(kPageColorButton), [this] { ItemsChanged(); });
    const CImageDocument* document = CImageDocument::GetCurrent();
    // A picture cut into several slices can't serve as the background, so the choice is locked for
    // such a document. Without a document it stays open.
    for (int32_t id : {kAsImage, kAsBackground}) FindItem(id).Enable(!document || !document->HasSeveralSlices());
    LoadFromSettings();
    if (FindItem(kPath).IsEnabled()) FindItem(kPath).Activate();
    // Listening starts after the items are filled, so that filling them isn't taken for an edit.
    ListenToAllItems(*this, GetOwner());
  }

  void LoadFromSettings() override {
    const HTMLBackgroundSettings& background = GetWorkingSettings().background;
    // While the choice is locked, the page shows the picture as an image whatever the settings
    // say, and the next commit stores that.
    const bool is_background = background.use_image_as_background && FindItem(kAsBackground).IsEnabled();
    FindItem(kAsBackground).SetBooleanValue(is_background);
    FindItem(kAsImage).SetBooleanValue(!is_background);
    FindItem(kPath).SetText(background.image_path);
    for (int32_t id : {kPathFrame, kPathLabel, kPath, kChoose}) FindItem(id).Enable(!is_background);
    color_->ShowValue(ToColorChoice(background));
  }

  void DoOK() override {
    // A page that was never shown has no items to read and no colour popup; the settings already
    // hold its values.
    if (IsInitialised()) CommitItems();
  }

  void ListenToMessage(MessageId message, void*) override {
    // The file is chosen first, so that ItemsChanged() below stores the new path. After a
    // cancelled choice it stores the old one again.
    if (message == kChooseMessage) ChooseImage();
    if (message == kChooseMessage || message == kPathMessage || message == kAsImageMessage ||
        message == kAsBackgroundMessage)
      ItemsChanged();
  }

  void ChooseImage() {
    std::vector<FileTypeFilter> types;
    for (FileFormat format : {FileFormat::kGIF, FileFormat::kJPEG, FileFormat::kPNG8})
      types.push_back(GetFormatDescription(format).MakeFileFilter());
    FilePath file;
    if (ChooseFileToOpen(file, types, FourCC("prvi"), "$$$/BackgroundOptions/ChooseImage=Choose Background Image"))
      FindItem(kPath).SetText(file.GetText());
  }

  void CommitItems() {
    HTMLBackgroundSettings& background = GetWorkingSettings().background;
    background.use_image_as_background = FindItem(kAsBackground).GetBooleanValue();
    // The path is stored even while its field is disabled, so it is still there when the user
    // switches back to an image.
    background.image_path = FindItem(kPath).GetText().GetUnicodeString();
    ApplyColorChoice(FindItem(kPageColorButton).GetIntValue(), background);
  }

  void ItemsChanged() {
    // The items must be committed first: the dialog then updates its pages from the settings,
    // which would overwrite what was just entered.
    CommitItems();
    SettingsChanged();
  }

  std::optional<ColorPopupPair> color_;
};

}  // namespace

std::unique_ptr<DialogPanel> MakeBackgroundPage(const SettingsPageOwner& owner) {
  return std::make_unique<DocBackgroundPanel>(owner);
}
