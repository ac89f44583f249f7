#pragma once

#include <string>

namespace platform {

enum class ActivatedWindow {
  kItself,
  kOwner,  // where the window is a dialog, the one that it belongs to
};

// Asks the window manager to show another program's window and bring it to the front. Either name of its WM_CLASS
// finds it. False without an X display or such a window; Wayland lets no program do this.
bool ActivateWindowByClass(const std::string& window_class, ActivatedWindow which = ActivatedWindow::kItself);

}  // namespace platform
