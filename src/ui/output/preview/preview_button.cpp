/*
 * Keeps the preview button, the menu beside it and the stored browser list in step. The
 * constructor reads the list from the global properties and attaches handlers to both controls. A
 * click on the button, or the choice of a browser, leads to PreviewInBrowser, which writes the
 * page and opens it. Changes to the list go through ListChanged, which refreshes both controls and
 * stores the list.
 */
#include "ui/output/preview/preview_button.h"

#include "document/image_document.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/desktop.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/kvx_image.h"
#include "framework/widgets/icon_popup.h"
#include "ui/context/progress_line.h"
#include "ui/output/preview/browser_list_dialog.h"
#include "ui/output/preview/browser_preview.h"
#include "ui/output/preview/preview_work.h"

namespace {

// The menu's other entries have the indexes of their browsers.
constexpr int32_t kOtherBrowser = -2, kEditList = -3;

constexpr int32_t kGlobePicture = 17042;
constexpr int32_t kIconSize = 16;

}  // namespace

PreviewButton::PreviewButton(DialogContext& context)
    : context_(context),
      menu_(AdoptCustomItem<KVXIconPopup>(context.Item(ItemID::kBrowserMenu))),
      list_(BrowserList::Read(GetGlobalProperties())) {
  menu_.SetTipString("$$$/Trimwell/MainDialog/ToolTips/BrowserSelectionMenu=Select Browser Menu");
  OnUserChange(menu_, [this] { HandleBrowserMenu(menu_.GetIntValue()); });
  // The current browser is looked up at each click, so a new default takes effect without
  // attaching the handler again.
  OnUserChange(context.Item(ItemID::kBrowserPreview), [this] { PreviewInBrowser(list_.current); });
  ShowList();
}

void PreviewButton::PreviewInBrowser(const FilePath& browser) {
  if (!context_.HasImage()) return;
  const StStopIdleWork no_idle_work(context_);
  context_.EndPlaying();
  // The work refers to the parameter and to this object by reference, so it has to run before this
  // method returns.
  RunPreviewWork(context_.GetDocument(), [&] {
    StShownProgress progress(context_.GetDialog(), "$$$/Trimwell/GenPreviewCaption=Generating Preview:");
    OpenFileInBrowser(WritePreviewPage(context_.GetDocument(), progress), browser);
  });
}

void PreviewButton::HandleBrowserMenu(int32_t choice) {
  if (choice == kEditList) {
    if (RunBrowserListDialog(list_)) ListChanged();
  } else if (choice == kOtherBrowser) {
    const FilePath browser = ChooseBrowserFile();
    if (browser.IsEmpty()) return;
    // The choice is shown and stored before the preview starts, so it is kept even if the preview
    // fails.
    list_.Adopt(browser);
    ListChanged();
    PreviewInBrowser(browser);
  } else if (choice >= 0) {
    // The index leads straight into the list and leaves list_.current alone, so this browser is
    // used just once.
    PreviewInBrowser(list_.browsers.at(size_t(choice)));
  }
}

void PreviewButton::ListChanged() {
  ShowList();
  // Stored after ShowList, because SettleCurrent in there may still change the current browser.
  list_.Write(GetGlobalProperties());
}

void PreviewButton::ShowList() {
  // Has to come first: the button's tip and picture and the menu's check mark all depend on the
  // current browser.
  list_.SettleCurrent();
  ShowBrowser();
  menu_.ClearMenu();
  int32_t index = 0;
  // The running index becomes the entry's value, which HandleBrowserMenu uses as an index into the
  // same list: two browsers get 0 and 1. Ampersands in titles are escaped for the menu.
  for (const FilePath& browser : list_.browsers)
    menu_.AppendMenuItem(EscapeAmpersands(GetBrowserTitle(browser)), index++).Check(browser == list_.current);
  if (index > 0) menu_.AppendSeparator();
  menu_.AppendMenuItem("$$$/PreviewButton/OtherBrowser=Other...", kOtherBrowser);
  menu_.AppendMenuItem("$$$/PreviewButton/EditList=Edit List...", kEditList);
}

void PreviewButton::ShowBrowser() {
  const KVXItemRef button = context_.Item(ItemID::kBrowserPreview);
  const FilePath& browser = list_.current;
  ZString tip = ZString::FromKey(browser.IsEmpty()
                                     ? "$$$/Trimwell/MainDialog/ToolTips/NoPreviewInBrowser=Preview in Default Browser"
                                     : "$$$/Trimwell/MainDialog/ToolTips/PreviewInBrowser=Preview In '^1'");
  tip.ReplaceParam(1, ZString(UnicodeStringFromNative(browser.GetName())));
  button.SetTipString(tip);
  // Without a current browser, or when no icon could be made for it, the globe is shown instead.
  const KVXIcon icon(browser.IsEmpty() ? nullptr : KVXImages().MakeProgramIcon(browser.GetText().c_str(), kIconSize));
  icon ? button.SetPicture(icon) : button.SetPictureID(kGlobePicture);
}
