#pragma once

#include "document/optimize_to_size.h"
#include "ui/context/dialog_template.h"

class DialogContext;

// What "Optimize to File Size" lets the user fit into the size.
struct SizeOptions {
  bool current_slice = true;
  bool several_slices = true;

  static SizeOptions Find(bool has_current_slice, bool has_several_slices);
  SliceMode Allow(SliceMode wanted) const;  // that one, or the nearest that can be chosen
};

// Asks for a file size, and has the next idle pass give the document the best settings that fit into it. The main
// dialog shows how the search goes on, and a failure is told to the user. The size and what it is for are kept with the
// preferences.
class OptimizeToSizeDialog : public TemplateDialog {
 public:
  explicit OptimizeToSizeDialog(DialogContext& context);

  void Run(bool fixed_format);  // with `fixed_format` no target gets another format

 private:
  void Initialize() override;
  void Notify(const KVXNotifier& notifier) override;
  void OfferCurrentSettings();
  SliceMode GetSliceMode() const;
  void ReadWish();

  DialogContext& context_;
  OptimizeToSizeEngine engine_;
  bool fixed_format_ = false;
  SizeWish wish_;
};
