#pragma once

#include "framework/dialogs/kvx_item.h"
#include "framework/widgets/custom_item.h"

// Items that draw much and must never be seen half drawn. The dialog manager keeps the picture of every user item and
// shows it only when it is finished, so they need no image of their own.

namespace Trellis {

class BaseKVXImageItem : public BaseKVXItem {
 public:
  using BaseKVXItem::BaseKVXItem;
};

}  // namespace Trellis

// The same for an item of a layout.
class LKVXImageItem : public LKVXItem {
 public:
  explicit LKVXImageItem(const ValueDictionary& description) : LKVXItem(description) {}

 protected:
  virtual void DrawContents(KVXDrawer& drawer) = 0;

 private:
  void Draw(KVXDrawerHandle handle) final {
    KVXDrawer drawer(handle);
    DrawContents(drawer);
  }
};
