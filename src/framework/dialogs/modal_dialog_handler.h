#pragma once

#include <memory>
#include <string_view>

#include "foundation/regions/gregion.h"
#include "framework/core/listener.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/dialogs/kvx_item.h"
#include "framework/dialogs/window.h"

// Runs the dialog of a layout. Its items usually bind themselves to the default properties, so:
//
//   PropertyScope scope("settings");
//   StDefaultPropertyScope while_it_runs(scope);
//   … fill the scope …
//   if (StKVXDialogHandler("Example.lom").DoDialog() == msg_OK) … read the scope …
//
// The dialog lives as long as the handler, and comes up where the user left it the last time.
class StKVXDialogHandler : public SListener {
 public:
  // Without `keep_position` the dialog is shown at once. A layout that makes no window throws NullPointerException.
  explicit StKVXDialogHandler(std::string_view layout_name, bool keep_position = true);
  ~StKVXDialogHandler() override;

  // Answers the last message that an item broadcast, else that of the item that ended the dialog, else 0. A dialog
  // that was closed and has no cancel button answers msg_Cancel. It may be run again.
  virtual MessageId DoDialog();
  void ListenToMessage(MessageId message, void* parameter) override;

  // These throw NullPointerException when there is no such item, or the dialog has been destroyed.
  LKVXWindow& GetDialog() const;
  LKVXItem& GetItem(int32_t id) const;

  // While the dialog runs the commands of an application are swallowed, and all but the first are disabled.
  virtual bool ObeyCommand(int32_t /*command*/) { return true; }
  virtual bool IsCommandEnabled(int32_t command) const { return command == 1; }

 private:
  struct DeleteUnlessGone {  // a window deletes itself when somebody else destroys its dialog
    void operator()(LKVXWindow* window) const;
    std::weak_ptr<const void> life;
  };

  bool HasDialog() const { return !dialog_.get_deleter().life.expired(); }
  void RestorePosition();
  void StorePosition();

  std::unique_ptr<LKVXWindow, DeleteUnlessGone> dialog_;
  Atom position_key_;  // none when the position isn't kept
  MessageId message_;
};

// For a dialog with further ways out: every item that broadcasts ends it.
class StMultiButtonKVXDialogHandler : public StKVXDialogHandler {
 public:
  using StKVXDialogHandler::StKVXDialogHandler;

  void ListenToMessage(MessageId message, void* parameter) override;
};

// Listens to the LKVXItems among the items that the dialog has now.
void ListenToAllItems(SListener& listener, KVXDialogRef dialog);

// Whether the user could take hold of a window there: some of its top edge and a tenth of its area are on the desktop.
bool IsWithinReach(const GRect& window, const GRegion& desktop);
