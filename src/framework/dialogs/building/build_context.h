#pragma once

#include "framework/dialogs/dialog_ref.h"

class LKVXItem;

// Where the objects of a layout go while it is built. A new window becomes the dialog, a new item the attachable.
struct BuildContext {
  KVXDialogRef dialog;             // takes the items
  KVXItemRef group;                // they join it, if there is one
  LKVXItem* attachable = nullptr;  // takes the attachments
};

BuildContext& GetBuildContext();

// Puts the context back at the end of a block, so that builds can nest.
class StBuildContext {
 public:
  StBuildContext() : before_(GetBuildContext()) {}
  // To build into a dialog that exists.
  explicit StBuildContext(KVXDialogRef dialog, KVXItemRef group = {}) : StBuildContext() {
    GetBuildContext() = {dialog, group};
  }
  ~StBuildContext() { GetBuildContext() = before_; }
  StBuildContext(const StBuildContext&) = delete;
  StBuildContext& operator=(const StBuildContext&) = delete;

 private:
  BuildContext before_;
};
