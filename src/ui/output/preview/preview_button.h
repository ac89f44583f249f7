#pragma once

#include "ui/context/dialog_context.h"
#include "ui/output/preview/browser_list.h"

class KVXIconPopup;

// The main dialog's button that shows the result in a browser, and the menu beside it. A browser that is chosen there
// previews once; "Other..." and "Edit List..." change the button's own, which the preferences keep.
class PreviewButton {
 public:
  explicit PreviewButton(DialogContext& context);

  void PreviewInBrowser(const FilePath& browser);  // the desktop's own for the empty path; reports its failures

 private:
  void HandleBrowserMenu(int32_t choice);
  void ListChanged();
  void ShowList();
  void ShowBrowser();

  DialogContext& context_;
  KVXIconPopup& menu_;
  BrowserList list_;
};
