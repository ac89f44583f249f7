#include "tests/window/driver/dialog_check.h"

#include <QKeySequence>
#include <QWidget>
#include <set>

#include "host/window/dialog.h"
#include "host/window/items/item.h"
#include "tests/window/driver/driver.h"
#include "tests/window/driver/scene.h"

namespace {

using window::Item;

std::string Name(const Item& item) {
  const QString name = scene::Plain(item.AccessibleName());
  return "item " + std::to_string(item.id()) + (name.isEmpty() ? "" : " \"" + name.toStdString() + '"');
}

QRect Place(const Item& item) { return item.widget()->geometry(); }

// Frames and user items are also the ground that others lie on; a user item is so only if they lie wholly on it.
bool Collide(const Item& lower, const Item& upper) {
  if (!Place(lower).intersects(Place(upper)) || lower.Is(kKVXFrameType) || upper.Is(kKVXFrameType)) return false;
  const auto carries = [](const Item& ground, const Item& item) {
    return ground.Is(kKVXUserType) && Place(ground).contains(Place(item));
  };
  return !carries(lower, upper) && !carries(upper, lower);
}

// What a person can work, unlike labels, frames, and what the pointer goes through.
bool IsControl(const Item& item) {
  for (const char* type :
       {kKVXTextStaticType, kKVXTextStaticMultiLineType, kKVXPictureStaticType, kKVXFrameType, kKVXProgressBarType})
    if (item.Is(type)) return false;
  return item.action_mask() != 0;
}

// Tab follows this chain, and stops where a widget takes it. Among radio buttons it stops at one, and arrows go on.
std::set<const Item*> ListTabStops(QWidget& window) {
  std::set<const Item*> stops;
  for (QWidget* widget = window.nextInFocusChain(); widget != &window; widget = widget->nextInFocusChain())
    if (widget->isVisible() && (widget->focusPolicy() & Qt::TabFocus)) stops.insert(Item::Of(widget));
  return stops;
}

std::vector<std::string> FindFaults() {
  QWidget& top = *window::TopWindow();
  std::vector<const Item*> items;
  for (const QWidget* widget : scene::ListControls())
    if (const Item* item = Item::Of(widget)) items.push_back(item);
  const std::set<const Item*> stops = ListTabStops(top);

  std::vector<std::string> faults;
  std::set<QKeySequence> shortcuts;
  for (size_t i = 0; i < items.size(); ++i) {
    const Item& item = *items[i];
    const bool is_radio = item.Is(kKVXTextRadioButtonType) || item.Is(kKVXPictureRadioButtonType);
    const QKeySequence shortcut = QKeySequence::mnemonic(item.Text());
    if (!shortcut.isEmpty() && !shortcuts.insert(shortcut).second)
      faults.push_back(Name(item) + " shares " + shortcut.toString().toStdString());
    if (item.IsTextCut()) faults.push_back(Name(item) + ": its text is cut");
    if (!item.widget()->parentWidget()->rect().contains(Place(item)))
      faults.push_back(Name(item) + " sticks out of the window");
    if (IsControl(item) && item.AccessibleName().isEmpty()) faults.push_back(Name(item) + " has no name");
    if (IsControl(item) && item.IsUsable() && !is_radio && !stops.contains(&item))
      faults.push_back(Name(item) + " isn't reached by Tab");
    for (size_t below = 0; below < i; ++below)
      if (Collide(*items[below], item)) faults.push_back(Name(item) + " overlaps " + Name(*items[below]));
  }
  return faults;
}

}  // namespace

std::vector<std::string> CheckDialog(Driver& driver) {
  driver.WaitForDialog();
  std::vector<std::string> faults;
  driver.OnWindowThread([&] { faults = FindFaults(); });
  return faults;
}
