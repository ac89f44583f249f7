/*
 * Runs a modal dialog over a private copy of the browser list, and asks for a single program file.
 * RunBrowserListDialog hands the caller's list to the dialog and takes the edited copy back only
 * after msg_OK. In the dialog a button click changes the copy and then rebuilds the visible
 * entries from it, so that the indexes of selected entries can be used on list_.browsers. The
 * dialog's Add and the preview button's menu both get their program from ChooseBrowserFile.
 */
#include "ui/output/preview/browser_list_dialog.h"

#include "foundation/text/native_text.h"
#include "framework/core/framework_host.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/building/standard_classes.h"
#include "framework/dialogs/files/file_dialogs.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "platform/programs/installed_browsers.h"

namespace {

constexpr int32_t kList = 100, kAdd = 200, kRemove = 201, kSetDefault = 202, kFindAll = 203;

class CBrowserListDialog : public LDialogBox {
 public:
  using LDialogBox::LDialogBox;

  const BrowserList& GetBrowsers() const { return list_; }
  void SetBrowsers(const BrowserList& list) {
    list_ = list;
    RebuildList();
  }

 private:
  void FinishCreate() override {
    LDialogBox::FinishCreate();
    ListenToAllItems(*this, *this);
  }

  void ListenToMessage(MessageId message, void* parameter) override {
    if (message != msg_ControlClicked) return LDialogBox::ListenToMessage(message, parameter);
    switch (static_cast<LKVXItem*>(parameter)->GetID()) {
      case kList:
        // A click in the list itself only affects the buttons. A rebuild here would clear the
        // entries, and the new selection with them.
        return EnableButtons();
      case kAdd:
        if (const FilePath browser = ChooseBrowserFile(); !browser.IsEmpty()) list_.Add(browser);
        break;
      case kRemove:
        list_.Remove(GetSelection());
        break;
      case kSetDefault:
        // The set is ordered, so of several selected entries the topmost wins: with 1 and 3
        // selected, browser 1 becomes the default. Without a selection the default stays.
        if (const std::set<size_t> selection = GetSelection(); !selection.empty())
          list_.current = list_.browsers.at(*selection.begin());
        break;
      case kFindAll:
        list_.AddAll(GetInstalledBrowsers());
        break;
    }
    RebuildList();
  }

  std::set<size_t> GetSelection() const {
    std::set<size_t> selection;
    for (const KVXEntryRef& entry : KVXItemList(Item(kList)).GetEntries()) {
      if (entry.IsSelected()) selection.insert(size_t(entry.GetIndex()));
    }
    return selection;
  }

  void RebuildList() {
    const std::u16string mark = ZString::FromKey("$$$/BrowserListDialog/Default= (default)").ToStdWString();
    ClearListEntries(Item(kList));
    for (const FilePath& browser : list_.browsers)
      AppendPopupEntry(Item(kList), GetBrowserTitle(browser) + (list_.IsDefault(browser) ? mark : u""), 0);
    // The fresh entries aren't selected, so Remove and Set Default have to be switched to match.
    EnableButtons();
  }

  void EnableButtons() {
    for (int32_t id : {kRemove, kSetDefault}) Item(id).Enable(!GetSelection().empty());
  }

  BrowserList list_;
};

}  // namespace

bool RunBrowserListDialog(BrowserList& list) {
  // The class has to be registered under this name before the handler builds the dialog. If the
  // resource gave another class, the cast to a reference below would throw.
  RegisterDialogClass<CBrowserListDialog>("CBrowserListDialog");
  StKVXDialogHandler handler("BrowserListDialog.lom");
  auto& dialog = dynamic_cast<CBrowserListDialog&>(handler.GetDialog());
  dialog.SetBrowsers(list);
  if (handler.DoDialog() != msg_OK) return false;
  list = dialog.GetBrowsers();
  return true;
}

FilePath ChooseBrowserFile() {
  const FileTypeFilter programs[] = {{"$$$/PreviewIn/Other/App/FileType=Application", FourCC("APPL"), {}}};
  constexpr uint32_t kFolderKey = FourCC("pibr");
  // As long as no folder is stored under this key the chooser starts in /usr/bin. Later it gets an
  // empty start folder instead.
  const bool has_chosen_before = GetGlobalProperties().HasProperty(MakeSaveDirKey(kFolderKey));
  FilePath file;
  if (!ChooseFileToOpen(file, programs, kFolderKey, "$$$/PreviewIn/Other/Title=Preview In Other Browser",
                        has_chosen_before ? DirectoryPath() : MakeDirectoryPath("/usr/bin")))
    return {};
  if (platform::IsRunnableFile(file.GetText())) return file;
  ZString message = ZString::FromKey("$$$/PreviewIn/Other/NoProgram='^1' is not a program that can be started.");
  message.ReplaceParam(1, ZString(UnicodeStringFromNative(file.GetName())));
  ReportErrorThroughHost(message.GetUnicodeString());
  return {};
}
