#pragma once

#include "framework/core/properties/property_listener.h"
#include "framework/widgets/custom_item.h"

// Shows the eyedropper colour, and lets the user choose another at a click.
class ForegroundColorSwatch : public Trellis::BaseKVXItem, private LPropertyListener {
 public:
  explicit ForegroundColorSwatch(KVXItemRef item);

 private:
  void Draw(KVXDrawer& drawer) override;
  bool Track(const KVXTracker& tracker) override;
  void PropertyChanged() override { Invalidate(); }
};
