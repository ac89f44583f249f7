// Works dialogs as a person does, on the real window module and without a screen.
//
//   Drive([&] { result = dialog.Run(); }, [](Driver& user) {
//     user.Enter("Width", "120");
//     EXPECT_EQ(user.Read("Height").text, "80");
//     user.Click("OK");
//   });
//
// A dialog that is only shown needs no second thread: use a Driver on the test's own, as long as no step opens a menu
// or a dialog that waits. program_driver.h runs the whole program.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "api/basic_suite.h"
#include "api/kvx_types.h"

// Starts the window module on the calling thread, once, with a screen of 1920 x 1200 that nobody sees. The basic suite
// hands out the module's six. QT_SCALE_FACTOR=2 in the environment gives a screen of twice the resolution, and
// QT_QPA_PLATFORM=wayland that of a compositor.
const VDBasicSuite& StartWindowModule();

// A step that can't be taken, or a wait without end. The text names a screenshot.
struct StepFailure : std::runtime_error {
  using runtime_error::runtime_error;
};

// Something in the topmost dialog: an item by its ID, or what is shown under a name. That is the accessible name, the
// text of a button, label or row, or a text that a user item has drawn; "&" and a final ":" don't count.
struct Control {
  Control(int32_t item_id) : id(item_id) {}
  Control(const char* text) : name(text) {}
  Control(std::string text) : name(std::move(text)) {}

  int32_t id = 0;
  std::string name;
};

struct Reading {
  int32_t id = 0;    // 0 for what isn't an item of the plug-in
  std::string type;  // kKVX…Type, or the class of the widget
  std::string name;
  std::string text;  // of a user item: the texts that it drew, a line each
  std::string tip;
  double value = 0;
  std::vector<std::string> entries;  // of a popup or a list that can be chosen
  KVXRect bounds = {};               // in the dialog
  bool visible = false;
  bool enabled = false;
  bool focused = false;
  bool known = true;
};

// Device pixels, as 0xRRGGBB.
struct Snapshot {
  int32_t width = 0;
  int32_t height = 0;
  int32_t scale = 1;
  std::vector<uint32_t> pixels;

  uint32_t At(int32_t x, int32_t y) const { return pixels.at(size_t(y) * size_t(width) + size_t(x)); }
};

// Every step acts on the topmost dialog (alerts, file and colour dialogs too), waits for one if there is none yet, and
// returns when all that it caused is done, or has opened a menu or a dialog. Points are logical pixels from the
// control's corner; without one its middle is meant.
class Driver {
 public:
  using Place = std::optional<KVXPoint>;

  Driver() { StartWindowModule(); }

  // ---- Pointer ----
  void Click(const Control& control, Place at = {});
  void DoubleClick(const Control& control, Place at = {});
  void RightClick(const Control& control, Place at = {});
  void Drag(const Control& control, KVXPoint from, KVXPoint to);
  // Upwards and away from the user is positive.
  void Turn(const Control& control, int notches, Place at = {});
  // The parts of a drag, to look in between.
  void Move(const Control& control, Place at = {});
  void Press();
  void Release();

  // ---- Keys ----
  void Type(const std::string& text);
  void Key(const std::string& key);  // "Return", "Esc", "Tab", "Shift+Tab", "Ctrl+A", "Left", "Space" …
  // "Shift", "Ctrl+Alt", "Space", "S": down until the next Hold; "" lets all go. Also before the program starts.
  void Hold(const std::string& keys);
  // Replaces the text of a field and leaves it with Tab.
  void Enter(const Control& field, const std::string& text);

  // ---- Entries and files ----
  void Choose(const Control& control, const std::string& entry);  // of a popup, a menu's button or a list
  void Choose(const std::string& entry);                          // of the menu that is open
  void ChooseFile(const std::filesystem::path& path);             // names it in the file dialog, and confirms

  // ---- The window ----
  void Resize(int32_t width, int32_t height);
  void Close();  // as the button in its frame does
  void Maximize();
  void Minimize();
  void SetDark(bool dark);

  // ---- Looking ----
  bool Find(const Control& control);     // whether it is shown
  Reading Read(const Control& control);  // by its ID also a hidden item
  std::vector<Reading> ReadAll();        // all that is shown
  std::vector<std::string> ReadMenu();   // the entries that can be chosen in the open menu
  std::string GetTitle();
  int CountDialogs();
  bool IsMenuOpen();
  bool IsFileDialogOpen();
  Snapshot Grab(const Control& control);
  // What an area of the dialog looked like after each painting while the steps were taken; no picture twice in a row.
  std::vector<Snapshot> Film(KVXRect area, const std::function<void()>& steps);
  void Screenshot(const std::filesystem::path& png);  // with the dialogs below and the open menu
  // What the program asked the desktop to open, as "URL" or "PROGRAM URL". Nothing is started.
  std::vector<std::string> GetOpenedURLs();

  // ---- Waiting ----
  // Until the timers have no work and nothing is invalid or held back. Work without end, as of an animation that plays,
  // counts as none.
  void WaitForIdle();
  void WaitForDialog(const std::string& title = "");  // until the topmost one's title or a label of it has this text
  void WaitForWork();                                 // until long work asks whether to go on
  // Steps that don't wait return as soon as they have been handed over, so that the next may come during their work.
  void SetWaiting(bool waiting) { waiting_ = waiting; }
  bool HasProgramEnded();
  // Takes `steps`, and answers the seconds until the windows had painted their last; the wait for rest is longer.
  double TimeUntilShown(const std::function<void()>& steps);

  // Runs `call` on the thread of the windows, where the suites may be used. It mustn't open a dialog.
  void OnWindowThread(const std::function<void()>& call);

 private:
  friend void Drive(const std::function<void()>&, const std::function<void(Driver&)>&);

  void AwaitWindow();
  void Post(std::function<void()> action);
  void Act(std::function<void()> action);
  void Aim(const Control& control, Place at, bool must_be_enabled);
  void ClickWith(int button, int times);
  void CloseAll() noexcept;
  void Tap(int key, int modifiers, const std::string& text);
  void WaitUntil(const std::string& what, const std::function<bool()>& condition);
  [[noreturn]] void Fail(const std::string& why);

  bool waiting_ = true;
  bool started_ = false;  // a step has waited for the first dialog to come to rest
};

// Runs `program`, which opens dialogs, on the calling thread and `steps` on a second one. Dialogs that the steps leave
// open are closed. What either throws is thrown on.
void Drive(const std::function<void()>& program, const std::function<void(Driver&)>& steps);
