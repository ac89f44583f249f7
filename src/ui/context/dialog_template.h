#pragma once

#include <cstdint>
#include <span>

#include "framework/dialogs/dialog_base.h"

// A dialog whose items have fixed places, given as a constant table.

enum class ItemKind {
  kLabel,
  kRightLabel,
  kCenteredLabel,
  kText,  // wraps
  kButton,
  kCheck,
  kRadio,  // those that follow each other exclude each other
  kIcon,   // a button with a picture; the next two likewise a check box and a radio button
  kToggle,
  kTool,
  kPicture,
  kMenu,
  kPopup,
  kEdit,
  kCombo,  // a field with a list
  kSpinCombo,
  kSlide,  // a field with a slider
  kProgress,
  kFrame,
  kUser,
};

struct TemplateItem {
  int32_t id;
  ItemKind kind;
  int32_t x = 0, y = 0, width = 0, height = 0;  // one without a size is hidden
  const char* text = nullptr;  // English; a translation has it under "$$$/Dialogs/<number of the template>/<id>"
};

// How items take a change of the window's size.
enum class Anchor { kStays, kWider, kWiderAndTaller, kRight, kDown, kDownAndWider, kDownAndRight };

struct TemplateSection {
  std::span<const TemplateItem> items;  // in the order of stacking and of the Tab key
  Anchor anchor = Anchor::kStays;
};

struct DialogTemplate {
  int32_t number;
  int32_t width, height;
  const char* title;
  std::span<const TemplateSection> sections;
};

GRect FollowResize(const GRect& bounds, Anchor anchor, GPoint growth);

// Makes the items of a template. Return presses item 1; Escape presses item 2, or 1 when that is the only button. The
// window can be sized when any item follows that. A subclass goes on in Initialize(), after calling this one's.
class TemplateDialog : public Trellis::BaseKVXDialog {
 public:
  static constexpr int32_t kDefaultItem = 1, kCancelItem = 2;

  explicit TemplateDialog(const DialogTemplate& layout) : template_(layout) {}

  int32_t RunTemplate();  // as Modal()

 protected:
  void Initialize() override;
  void LayoutAfterResize();  // moves and grows the items by what the window has gained since the last call

 private:
  const DialogTemplate& template_;
  GPoint laid_out_size_;
};
