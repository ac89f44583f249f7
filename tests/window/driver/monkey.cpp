#include "tests/window/driver/monkey.h"

#include <ostream>

#include "api/kvx_item.h"
#include "tests/window/driver/steps.h"

namespace {

using Texts = std::vector<std::string>;

bool Says(const std::string& text, std::string_view word) { return text.find(word) != text.npos; }

// Hidden items may share a name, and those of Qt's own dialogs have no ID.
std::string Address(const Reading& control) {
  return control.id != 0 ? std::to_string(control.id) : QuoteWord(control.name);
}

bool IsWorthTouching(const Reading& control) {
  return control.enabled && (control.id != 0 || !control.name.empty()) && !Says(control.type, "Static") &&
         !Says(control.type, "Label") && control.type != kKVXFrameType;
}

}  // namespace

void Monkey::Play(Driver& driver) {
  driver.WaitForDialog();
  for (; steps_left_ > 0 && driver.CountDialogs() > 0; --steps_left_) {
    const std::string step = ChooseStep(driver);
    log_ << step << std::endl;
    RunSteps(driver, step, log_);
  }
}

std::string Monkey::ChooseStep(Driver& driver) {
  if (driver.IsMenuOpen()) {
    const Texts entries = driver.ReadMenu();
    if (entries.empty()) return Pick(Texts{"key Left", "key PgUp", "key End", "key Return", "key Esc"});  // a slider
    return Below(8) == 0 ? "key Esc" : "choose " + QuoteWord(Pick(entries));
  }
  if (driver.IsFileDialogOpen()) {
    const std::filesystem::path name = Pick(Texts{"a", "a.gif", "b c.html", "ä.act", "photo.png"});
    return Below(3) == 0 ? "close" : "file " + QuoteWord(std::filesystem::current_path() / name);
  }
  std::vector<Reading> controls = driver.ReadAll();
  std::erase_if(controls, [](const Reading& control) { return !IsWorthTouching(control); });
  if (controls.empty() || Below(6) == 0) return UseWindow();
  // User items do the most with a click.
  const Reading first = Pick(controls), second = Pick(controls);
  return UseControl(second.type == kKVXUserType ? second : first);
}

std::string Monkey::UseControl(const Reading& control) {
  const std::string address = Address(control);
  if (Says(control.type, "Edit") || Says(control.type, "Control") || Says(control.type, "Spin")) {
    // No text leads out of a folder, and none asks for a size that takes minutes.
    static const Texts kTexts = {"0",  "1",   "2",    "7", "50",  "100", "256",
                                 "-3", "1.5", "1e99", "",  "abc", "3*4", "ä &<>"};
    if (Below(3) != 0) return "enter " + address + ' ' + QuoteWord(Pick(kTexts));
  }
  if (control.type != kKVXUserType && !Says(control.type, "List Box"))
    return "click " + address + ' ' + PickPoint(control, 0);
  const std::string verb =
      Pick(Texts{"click", "click", "click", "drag", "drag", "move", "double-click", "right-click"});
  const std::string step = verb + ' ' + address + ' ' + PickPoint(control, 0);
  return verb == "drag" ? step + ' ' + PickPoint(control, 40) : step;
}

std::string Monkey::UseWindow() {
  static const Texts kKeys = {"Tab",    "Tab", "Shift+Tab", "Space",  "Left",   "Right",     "Up", "Down",
                              "PgDown", "Del", "Backspace", "Ctrl++", "Ctrl+-", "Ctrl+0",    "H",  "K",
                              "Z",      "I",   "Q",         "5",      "Ctrl+A", "Ctrl+Alt+0"};
  const int32_t dice = Below(40);
  if (dice == 0) return Pick(Texts{"key Return", "key Esc", "dark", "light"});
  if (dice < 3) {
    const int32_t width = 200 + Below(1500);
    return "resize " + std::to_string(width) + ' ' + std::to_string(200 + Below(900));
  }
  if (dice < 12)
    return Pick(Texts{"hold", "hold", "hold", "hold", "hold Shift", "hold Ctrl", "hold Alt", "hold Space"});
  return "key " + Pick(kKeys);
}

std::string Monkey::PickPoint(const Reading& control, int32_t beyond) {
  const int32_t x = Below(control.bounds.right - control.bounds.left + 2 * beyond) - beyond;
  const int32_t y = Below(control.bounds.bottom - control.bounds.top + 2 * beyond) - beyond;
  return std::to_string(x) + ' ' + std::to_string(y);
}
