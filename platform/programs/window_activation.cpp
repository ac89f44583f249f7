#include "platform/programs/window_activation.h"

#include <xcb/xcb.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/late_library.h"

// A function of the library, which is loaded only now: a machine without X needs none.
#define XCB(name) LATE_FUNCTION(library_, xcb_##name)

namespace platform {
namespace {

struct Free {
  void operator()(void* reply) const { std::free(reply); }
};
template <class T>
std::unique_ptr<T, Free> Own(T* reply) {
  return std::unique_ptr<T, Free>(reply);
}

class Display {
 public:
  Display() : library_(LoadLateLibrary("libxcb.so.1")) {
    if (!library_) return;
    int screen = 0;
    connection_ = XCB(connect)(nullptr, &screen);
    if (XCB(connection_has_error)(connection_)) return;
    xcb_screen_iterator_t screens = XCB(setup_roots_iterator)(XCB(get_setup)(connection_));
    for (; screen > 0; --screen) XCB(screen_next)(&screens);
    root_ = screens.data->root;
  }
  Display(const Display&) = delete;
  Display& operator=(const Display&) = delete;
  ~Display() {
    if (!library_) return;
    XCB(disconnect)(connection_);
    dlclose(library_);
  }

  bool IsOpen() const { return root_ != XCB_NONE; }

  // The window manager lists the windows that it has put into frames; without one they are the root's children.
  std::vector<xcb_window_t> ListWindows() const {
    std::vector<xcb_window_t> windows = GetWindows(root_, GetAtom("_NET_CLIENT_LIST"));
    if (!windows.empty()) return windows;
    const auto tree = Own(XCB(query_tree_reply)(connection_, XCB(query_tree)(connection_, root_), nullptr));
    if (!tree) return {};
    const xcb_window_t* const children = XCB(query_tree_children)(tree.get());
    return {children, children + tree->children_len};
  }

  // The property holds two names, each with a zero behind it.
  bool HasClass(xcb_window_t window, const std::string& name) const {
    return ('\0' + GetProperty(window, XCB_ATOM_WM_CLASS)).find('\0' + name + '\0') != std::string::npos;
  }

  xcb_window_t GetOwnerOrItself(xcb_window_t window) const {
    const std::vector<xcb_window_t> owner = GetWindows(window, XCB_ATOM_WM_TRANSIENT_FOR);
    return owner.empty() || owner[0] == XCB_NONE || owner[0] == root_ ? window : owner[0];
  }

  bool RequestActivation(xcb_window_t window) const {
    constexpr uint32_t kOnBehalfOfUser = 2;  // window managers refuse a program that pushes itself forward
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = GetAtom("_NET_ACTIVE_WINDOW");
    event.data.data32[0] = kOnBehalfOfUser;
    const xcb_void_cookie_t request = XCB(send_event_checked)(
        connection_, false, root_, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
        reinterpret_cast<const char*>(&event));
    return !Own(XCB(request_check)(connection_, request));
  }

 private:
  xcb_atom_t GetAtom(std::string_view name) const {
    const auto request = XCB(intern_atom)(connection_, false, uint16_t(name.size()), name.data());
    const auto reply = Own(XCB(intern_atom_reply)(connection_, request, nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
  }

  std::string GetProperty(xcb_window_t window, xcb_atom_t name) const {
    constexpr uint32_t kMostWords = 1 << 16;
    const auto request = XCB(get_property)(connection_, false, window, name, XCB_ATOM_ANY, 0, kMostWords);
    const auto reply = Own(XCB(get_property_reply)(connection_, request, nullptr));
    if (!reply) return {};
    return {static_cast<const char*>(XCB(get_property_value)(reply.get())),
            size_t(XCB(get_property_value_length)(reply.get()))};
  }

  std::vector<xcb_window_t> GetWindows(xcb_window_t window, xcb_atom_t name) const {
    const std::string bytes = GetProperty(window, name);
    std::vector<xcb_window_t> windows(bytes.size() / sizeof(xcb_window_t));
    if (!windows.empty()) std::memcpy(windows.data(), bytes.data(), windows.size() * sizeof(xcb_window_t));
    return windows;
  }

  void* library_;
  xcb_connection_t* connection_ = nullptr;
  xcb_window_t root_ = XCB_NONE;
};

}  // namespace

bool ActivateWindowByClass(const std::string& window_class, ActivatedWindow which) {
  if (window_class.empty() || !std::getenv("DISPLAY")) return false;
  const Display display;
  if (!display.IsOpen()) return false;
  for (const xcb_window_t window : display.ListWindows()) {
    if (!display.HasClass(window, window_class)) continue;
    return display.RequestActivation(which == ActivatedWindow::kOwner ? display.GetOwnerOrItself(window) : window);
  }
  return false;
}

}  // namespace platform
