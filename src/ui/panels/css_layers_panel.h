#pragma once

#include "ui/context/dialog_context.h"

// The page for editors whose layers become the layers of a web page. Its items have no content here, and no tab leads
// to it.
class CSSLayersPanel {
 public:
  explicit CSSLayersPanel(DialogContext& context) : context_(context) {}

  void ShowItems(bool visible) const {
    for (int32_t id = ItemID::kFirstLayersItem; id <= ItemID::kLastLayersItem; ++id) context_.Item(id).Show(visible);
  }

 private:
  DialogContext& context_;
};
