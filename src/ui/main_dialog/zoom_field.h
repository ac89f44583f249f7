#pragma once

#include "framework/core/properties/property_listener.h"
#include "framework/widgets/custom_item.h"

class DialogContext;

// Shows the zoom of the previews and sets it. Any beginning of "Fit on Screen" is taken for that.
class ZoomField : public Trellis::BaseKVXItem, private LPropertyListener {
 public:
  explicit ZoomField(DialogContext& context);

  void Init() override;

 private:
  std::optional<double> TextToNumber(const std::string& text) override;
  void Notify(const KVXNotifier& notifier) override;
  void PropertyChanged() override;

  DialogContext& context_;
};
