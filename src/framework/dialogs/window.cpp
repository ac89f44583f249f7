/*
 * Turns a layout's description of a window into a dialog and makes it known to the build context.
 * The constructor reads the description, creates the dialog at its size, applies title and place,
 * and registers it last. ApplyDescription reaches the dialog through that context, and the
 * destructor clears the context if it still names this window.
 */
#include "framework/dialogs/window.h"

#include "foundation/regions/rect_fitting.h"
#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/desktop.h"

namespace {

GRect ReadBounds(const ValueDictionary& bounds) {
  return GRect::FromSize(GetIntProperty(bounds, "w"), GetIntProperty(bounds, "h"))
      .MovedBy({GetIntProperty(bounds, "x"), GetIntProperty(bounds, "y")});
}

void Apply(const WindowDescription& window, KVXDialogRef dialog) {
  dialog.SetTitle(window.title);
  GRect bounds = window.PlaceOn(GetMainScreenWorkArea());
  // Bounds that start at 0, 0 and that the position didn't move say nothing of a place. The dialog
  // then keeps the origin it has, and at most its size changes.
  const bool has_no_place = bounds == window.bounds && bounds.Origin() == GPoint{};
  if (has_no_place) bounds.Offset(dialog.GetBoundsRect().Origin());
  if (bounds != dialog.GetBoundsRect()) dialog.SetBoundsRect(bounds);
}

}  // namespace

// Most sizes are cut to 16 bits. The attributes move to the upper half, so 3 becomes 0x30000.
// Maximum and standard sizes that aren't given become -1, which tells them from 0.
WindowDescription::WindowDescription(const ValueDictionary& description)
    : title(GetZStringProperty(description, "title")),
      bounds(ReadBounds(GetDictionaryProperty(description, "bounds"))),
      position(int16_t(GetIntProperty(description, "position"))),
      attributes(uint32_t(GetIntProperty(description, "attributes")) << 16),
      min_width(int16_t(GetIntProperty(description, "minWidth"))),
      min_height(int16_t(GetIntProperty(description, "minHeight"))),
      max_width(int16_t(GetIntProperty(description, "maxWidth", -1))),
      max_height(int16_t(GetIntProperty(description, "maxHeight", -1))),
      standard_width(int16_t(GetIntProperty(description, "standardWidth", -1))),
      standard_height(int16_t(GetIntProperty(description, "standardHeight", -1))),
      style(GetIntProperty(description, "kvxStyle")),
      options(GetIntProperty(description, "options")) {}

GRect WindowDescription::PlaceOn(const GRect& screen) const {
  if (position == kCenterMainScreen) return CenterIn(bounds, screen);
  if (position != kAlertMainScreen) return bounds;
  // On a screen of 1920 by 1080 a window of 400 by 300 gets 960 - 200 = 760 and 780 / 6 = 130,
  // counted from the screen's origin. The described origin drops out.
  const GPoint offset{screen.Width() / 2 - bounds.Width() / 2, (screen.Height() - bounds.Height()) / 6};
  return bounds.MovedBy(screen.Origin() + offset - bounds.Origin());
}

LKVXWindow::LKVXWindow(const ValueDictionary& description) {
  const WindowDescription window(description);
  Create({window.title, window.bounds.Width(), window.bounds.Height()});
  Apply(window, *this);
  described_ = *this;
  GetBuildContext() = {described_, {}};
}

LKVXWindow::~LKVXWindow() {
  // A later window may have taken the context over, which is then left alone. A window without a
  // description has nothing to clear.
  if (described_ && GetBuildContext().dialog == described_) GetBuildContext() = {};
}

void LKVXWindow::ApplyDescription(const ValueDictionary& description) {
  Apply(WindowDescription(description), ThrowIfNull(GetBuildContext().dialog));
}
