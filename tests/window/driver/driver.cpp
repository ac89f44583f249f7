#include "tests/window/driver/driver.h"

#include <QtTest/qtestkeyboard.h>
#include <QtTest/qtestmouse.h>
#include <QtTest/qtestspontaneevent.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QFileInfo>
#include <QLineEdit>
#include <QPointer>
#include <QSettings>
#include <QTemporaryFile>
#include <QThread>
#include <QTimer>
#include <atomic>
#include <future>
#include <iostream>
#include <map>
#include <thread>
#include <utility>

#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/look/theme.h"
#include "host/window/module.h"
#include "host/window/programs.h"
#include "host/window/timers.h"
#include "host/window/wayland.h"
#include "tests/system_leaks.h"
#include "tests/window/driver/scene.h"

namespace {

// Generous, for sanitisers on a busy machine: only a fault waits this long.
constexpr std::chrono::seconds kPatience{90};
// Timers that still have work after so many calls have work without end.
constexpr int64_t kEndlessCalls = 60;

FindWindowSuite find_suite = nullptr;
std::atomic<bool> program_runs = false;
std::atomic<bool> program_ended = false;
std::vector<std::string> opened_urls;

constexpr struct {
  const char* name;
  Qt::Key key;
  Qt::KeyboardModifier modifier;
} kHoldableKeys[] = {{"Shift", Qt::Key_Shift, Qt::ShiftModifier},
                     {"Ctrl", Qt::Key_Control, Qt::ControlModifier},
                     {"Alt", Qt::Key_Alt, Qt::AltModifier},
                     {"Space", Qt::Key_Space, Qt::NoModifier},
                     {"S", Qt::Key_S, Qt::NoModifier}};

// Runs from its making to the end of the latest painting.
class PaintClock : public QObject {
 public:
  PaintClock() : QObject(qApp) {
    qApp->installEventFilter(this);
    running_.start();
  }

  double GetSeconds() const { return seconds_; }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Paint)
      QTimer::singleShot(0, this, [this] { seconds_ = double(running_.nsecsElapsed()) / 1e9; });
    return false;
  }

  QElapsedTimer running_;
  double seconds_ = 0;
};

Snapshot TakePicture(QWidget& window, const QRect& area) {
  const QImage image = window.grab(area).toImage();
  Snapshot snapshot{image.width(), image.height(), int32_t(image.devicePixelRatio()), {}};
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x) snapshot.pixels.push_back(image.pixel(x, y) & RGB_MASK);
  return snapshot;
}

class Camera : public QObject {
 public:
  explicit Camera(const QRect& area) : QObject(qApp), area_(area) { qApp->installEventFilter(this); }

  std::vector<Snapshot> pictures;

 private:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (event->type() != QEvent::UpdateRequest || receiver != window::TopWindow() || std::exchange(painting_, true))
      return false;
    QCoreApplication::sendEvent(receiver, event);
    painting_ = false;
    Snapshot picture = TakePicture(*window::TopWindow(), area_);
    if (pictures.empty() || pictures.back().pixels != picture.pixels) pictures.push_back(std::move(picture));
    return true;
  }

  const QRect area_;
  bool painting_ = false;
};

// The hands of the user. Their events enter Qt where those of a real screen do. Only for the thread of the windows.
struct Hands {
  QPointer<QWindow> window;  // that the pointer is on
  QPoint pointer;            // on the screen
  Qt::MouseButtons buttons;
  Qt::KeyboardModifiers modifiers;
  std::map<int, bool> held_keys;
  int milliseconds = 0;

  void UseMouse(QEvent::Type type, Qt::MouseButton button = Qt::NoButton) {
    buttons.setFlag(button, type == QEvent::MouseButtonPress);
    if (!window || !window->isVisible()) window = GetTopWindow();
    if (window && std::exchange(entered_, window) != window) {
      QEnterEvent enter(window->mapFromGlobal(pointer), window->mapFromGlobal(pointer), pointer);
      QCoreApplication::sendEvent(window, &enter);
    }
    if (window)
      qt_handleMouseEvent(window, window->mapFromGlobal(pointer), pointer, buttons, button, type, modifiers,
                          ++milliseconds);
  }

  void TurnWheel(int notches) const {
    const QPoint turn(0, notches * QWheelEvent::DefaultDeltasPerStep);
    QWheelEvent event(window->mapFromGlobal(pointer), pointer, {}, turn, buttons, modifiers, Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&event);  // else Qt offers it to no parent
    qApp->notify(window, &event);
  }

  void UseKey(QEvent::Type type, int key, Qt::KeyboardModifiers more = {}, const QString& text = {}) const {
    if (type == QEvent::KeyPress) QThread::msleep(1);  // in the same millisecond as a release it would be held on
    if (QWindow* top = GetTopWindow()) return qt_handleKeyEvent(top, type, key, modifiers | more, text);
    QWindow desktop;  // stands for the desktop's answer to a program that has no window yet
    QKeyEvent event(type, key, modifiers | more, text);
    QCoreApplication::sendEvent(&desktop, &event);
  }

  // So that the next press is no double click.
  void Rest() { milliseconds += 2 * QApplication::doubleClickInterval(); }

  static QWindow* GetTopWindow() { return window::TopWindow() ? window::TopWindow()->windowHandle() : nullptr; }

 private:
  QPointer<QWindow> entered_;
} hands;

bool IsWindowThread() { return QThread::currentThread() == qApp->thread(); }

std::string Quote(const Control& control) {
  return control.name.empty() ? "item " + std::to_string(control.id) : '"' + control.name + '"';
}

template <class Query>
auto Ask(Driver& driver, const Query& query) {
  decltype(query()) answer{};
  driver.OnWindowThread([&] { answer = query(); });
  return answer;
}

// There is no window manager that would hand the focus back when a dialog or a menu closes.
bool ActivateTopWindow() {
  QWidget* top = window::TopWindow();
  if (!top || window::IsWayland() || QApplication::activePopupWidget() ||
      QGuiApplication::focusWindow() == top->windowHandle())
    return true;
  top->activateWindow();
  return false;
}

void UseUnseenScreen(QTemporaryFile& settings) {
  if (qEnvironmentVariable("QT_QPA_PLATFORM") == "wayland") return;
  const int scale = std::max(qEnvironmentVariableIntValue("QT_SCALE_FACTOR"), 1);
  settings.open();
  settings.write(QString(R"({"screens": [{"name": "unseen", "width": %1, "height": %2}]})")
                     .arg(1920 * scale)
                     .arg(1200 * scale)
                     .toUtf8());
  settings.flush();
  qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + settings.fileName().toUtf8());
  qunsetenv("QT_QPA_PLATFORMTHEME");
  qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");  // the desktop has no say in the look
}

}  // namespace

const VDBasicSuite& StartWindowModule() {
  static const VDBasicSuite suite = {sizeof(VDBasicSuite), 1,
                                     [](const char* name, int32_t version, const void** table) -> VDError {
                                       return (*table = find_suite(name, version)) ? kVDNoError : kVDErrorSuiteNotFound;
                                     },
                                     [](const char* name, int32_t version) -> VDError {
                                       return find_suite(name, version) ? kVDNoError : kVDErrorSuiteNotFound;
                                     }};
  if (find_suite) return suite;
  QTemporaryFile settings;
  UseUnseenScreen(settings);
  // Qt would report each thing that such a screen can't do.
  static const QtMessageHandler report =
      qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
        if (!text.startsWith("This plugin does not support") && !text.contains("XDG_RUNTIME_DIR"))
          report(type, context, text);
      });
  find_suite = OpenWindowModule([] { return false; });
  window::SetURLOpener([](const QString& url, const QString& program) {
    opened_urls.push_back((program.isEmpty() ? url : program + ' ' + url).toStdString());
    return program.isEmpty() || QFileInfo(program).isExecutable();
  });
  // Nothing that a file dialog remembers goes from one test to the next.
  QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope, "/dev/null");
  for (Qt::UIEffect effect : {Qt::UI_AnimateMenu, Qt::UI_AnimateCombo, Qt::UI_FadeMenu})
    QApplication::setEffectEnabled(effect, false);
  return suite;
}

// ---- Two threads ----

void Driver::Post(std::function<void()> action) {
  QMetaObject::invokeMethod(qApp, std::move(action), Qt::QueuedConnection);
  if (IsWindowThread()) QCoreApplication::processEvents();
}

// What is posted runs in order, also in the loop of a dialog that the action before has opened, and inside PollCancel.
void Driver::OnWindowThread(const std::function<void()>& call) {
  if (IsWindowThread()) return call();
  const auto task = std::make_shared<std::packaged_task<void()>>(call);
  std::future<void> done = task->get_future();
  Post([task] { (*task)(); });
  if (done.wait_for(kPatience) == std::future_status::timeout) {
    std::cerr << "The window hangs: it has taken no event for " << kPatience.count() << " seconds." << std::endl;
    std::abort();  // nothing else ends that thread
  }
  done.get();
}

void Driver::Act(std::function<void()> action) {
  Post(std::move(action));
  if (waiting_) WaitForIdle();
}

void Driver::Fail(const std::string& why) {
  const std::filesystem::path png =
      std::filesystem::temp_directory_path() / ("drive-" + std::to_string(QCoreApplication::applicationPid()) + ".png");
  const bool saved = Ask(*this, [&] { return scene::TakeScreenshot().save(png.c_str()); });
  throw StepFailure(saved ? why + "; see " + png.string() : why);
}

void Driver::WaitUntil(const std::string& what, const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + kPatience;
  while (!Ask(*this, condition)) {
    if (std::chrono::steady_clock::now() > end) Fail("waited in vain for " + what);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // leaves the core to the windows
    if (IsWindowThread()) QCoreApplication::processEvents();
  }
}

void Driver::WaitForIdle() {
  const int64_t calls_before = Ask(*this, [] {
    window::WakeTimers();
    return window::CountTimerCalls();
  });
  int calm_looks = 0;  // two in a row, as the system's events are handled between them
  WaitUntil("the window to come to rest", [&] {
    const bool working = window::MayTimersHaveWork() && window::CountTimerCalls() - calls_before < kEndlessCalls;
    const bool calm = !window::IsPolling() && ActivateTopWindow() && !window::IsAnythingHeld() && !working;
    calm_looks = calm ? calm_looks + 1 : 0;
    return calm_looks >= 2;
  });
}

double Driver::TimeUntilShown(const std::function<void()>& steps) {
  PaintClock* const clock = Ask(*this, [] { return new PaintClock; });
  steps();
  WaitForIdle();
  const double seconds = Ask(*this, [&] { return std::unique_ptr<PaintClock>(clock)->GetSeconds(); });
  if (seconds == 0) Fail("nothing was painted");
  return seconds;
}

void Driver::WaitForWork() { WaitUntil("long work", window::IsPolling); }

void Driver::AwaitWindow() {
  bool shown = Ask(*this, [] { return window::TopWindow() != nullptr; });
  if (!shown) WaitUntil("a dialog", [&] { return (shown = window::TopWindow()) || !program_runs; });
  if (!shown) Fail("no dialog is open");
  if (waiting_ && !std::exchange(started_, true)) WaitForIdle();
}

void Driver::WaitForDialog(const std::string& title) {
  const auto is_open = [&] {
    const QWidget* top = window::TopWindow();
    return top && (title.empty() || top->windowTitle().toStdString() == title || scene::Locate(title));
  };
  bool was_open = false;  // a counter may be further by now
  WaitUntil("the dialog \"" + title + '"', [&] { return (was_open = is_open()) || program_ended; });
  if (!was_open) Fail("the program has ended without the dialog \"" + title + '"');
  if (waiting_) WaitForIdle();
}

bool Driver::HasProgramEnded() { return program_ended; }

void Drive(const std::function<void()>& program, const std::function<void(Driver&)>& steps) {
  Driver driver;
  program_runs = true;
  program_ended = false;
  opened_urls.clear();
  std::exception_ptr failure;
  std::atomic<bool> steps_ended = false;
  std::thread user([&] {
    try {
      steps(driver);
    } catch (...) {
      failure = std::current_exception();
    }
    driver.CloseAll();
    steps_ended = true;
    QMetaObject::invokeMethod(
        qApp, [] {}, Qt::QueuedConnection);  // wakes the loop below
  });
  std::packaged_task<void()> run(program);
  run();
  program_runs = false;
  program_ended = true;
  while (!steps_ended) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  user.join();
  program_ended = false;
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  run.get_future().get();
  if (failure) std::rethrow_exception(failure);
}

// A window that stays open would keep the program from ever ending: then this ends the process.
void Driver::CloseAll() noexcept {
  waiting_ = false;
  Hold("");
  OnWindowThread([] { OpenWindowModule([] { return true; }); });  // else it may ask about changes, again and again
  WaitUntil("the last dialog to close", [this] {
    QWidget* top = QApplication::activePopupWidget() ? QApplication::activePopupWidget() : window::TopWindow();
    if (top && program_runs)
      QMetaObject::invokeMethod(
          qApp, [top = QPointer(top)] { top && top->windowHandle()->close(); }, Qt::QueuedConnection);
    return !program_runs;
  });
  OnWindowThread([] {
    OpenWindowModule([] { return false; });
    hands.buttons = {};
  });
}

// ---- Pointer ----

void Driver::Aim(const Control& control, Place at, bool must_be_enabled) {
  AwaitWindow();
  if (IsFileDialogOpen())  // Qt reads its folder on another thread
    WaitUntil(Quote(control), [&] { return scene::Locate(control).has_value(); });
  const std::string obstacle = Ask(*this, [&]() -> std::string {
    const std::optional<scene::Spot> spot = scene::Locate(control);
    if (!spot || !spot->widget->isVisible()) return " isn't shown";
    if (must_be_enabled && !spot->widget->isEnabled()) return " is disabled";
    if (window::Dialog* dialog = window::Dialog::Of(spot->widget->window())) dialog->Reveal(*spot->widget);
    hands.window = spot->widget->window()->windowHandle();
    hands.pointer = spot->widget->mapToGlobal(at ? spot->rect.topLeft() + window::ToQt(*at) : spot->rect.center());
    return "";
  });
  if (!obstacle.empty()) Fail(Quote(control) + obstacle);
  Post([] {
    hands.Rest();
    hands.UseMouse(QEvent::MouseMove);
  });
}

void Driver::Move(const Control& control, Place at) {
  Aim(control, at, false);
  Act([] {});
}

void Driver::Press() {
  Act([] { hands.UseMouse(QEvent::MouseButtonPress, Qt::LeftButton); });
}

void Driver::Release() {
  Act([] { hands.UseMouse(QEvent::MouseButtonRelease, Qt::LeftButton); });
}

void Driver::ClickWith(int button, int times) {
  for (int click = 0; click < times; ++click)
    for (QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
      Post([=] { hands.UseMouse(type, Qt::MouseButton(button)); });
  Act([] {});
}

void Driver::Click(const Control& control, Place at) {
  Aim(control, at, true);
  ClickWith(Qt::LeftButton, 1);
}

void Driver::DoubleClick(const Control& control, Place at) {
  Aim(control, at, true);
  ClickWith(Qt::LeftButton, 2);
}

void Driver::RightClick(const Control& control, Place at) {
  Aim(control, at, true);
  ClickWith(Qt::RightButton, 1);
}

void Driver::Turn(const Control& control, int notches, Place at) {
  Aim(control, at, true);
  Act([notches] { hands.TurnWheel(notches); });
}

void Driver::Drag(const Control& control, KVXPoint from, KVXPoint to) {
  Aim(control, from, true);
  Press();
  const QPoint way = window::ToQt(to) - window::ToQt(from);
  for (const QPoint part : {way / 2, way - way / 2})
    Post([part] {
      hands.pointer += part;
      hands.UseMouse(QEvent::MouseMove);
    });
  Release();
}

// ---- Keys ----

void Driver::Tap(int key, int modifiers, const std::string& text) {
  for (QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
    Post([=] { hands.UseKey(type, key, Qt::KeyboardModifiers(modifiers), QString::fromStdString(text)); });
  for (const auto& pressed : kHoldableKeys)
    if (modifiers & pressed.modifier)
      Post([pressed] {
        if (!hands.held_keys[pressed.key]) hands.UseKey(QEvent::KeyRelease, pressed.key);
      });
}

void Driver::Type(const std::string& text) {
  AwaitWindow();
  for (const char32_t character : QString::fromStdString(text).toStdU32String())
    Tap(int(QChar::toUpper(character)), QChar::isUpper(character) ? Qt::ShiftModifier : Qt::NoModifier,
        QString::fromUcs4(&character, 1).toStdString());
  Act([] {});
}

void Driver::Key(const std::string& key) {
  AwaitWindow();
  const QKeySequence sequence(QString::fromStdString(key), QKeySequence::PortableText);
  if (sequence.count() != 1 || sequence[0].key() == Qt::Key_unknown) Fail("there is no key \"" + key + '"');
  const Qt::KeyboardModifiers modifiers = sequence[0].keyboardModifiers();
  const bool shifted = modifiers & Qt::ShiftModifier;
  const Qt::Key code = shifted && sequence[0].key() == Qt::Key_Tab ? Qt::Key_Backtab : sequence[0].key();
  const bool writes = code <= Qt::Key_ydiaeresis && !(modifiers & Qt::ControlModifier);
  const QString text = writes ? QString(QChar(int(code))) : QString();
  Tap(code, modifiers.toInt(), (shifted ? text : text.toLower()).toStdString());
  Act([] {});
}

void Driver::Hold(const std::string& keys) {
  if (!keys.empty() && (program_runs || Hands::GetTopWindow())) AwaitWindow();
  for (const auto& [name, key, modifier] : kHoldableKeys)
    Post([down = QString::fromStdString(keys).split('+').contains(name), key = key, modifier = modifier] {
      if (std::exchange(hands.held_keys[key], down) == down) return;
      hands.modifiers.setFlag(modifier, down);
      hands.UseKey(down ? QEvent::KeyPress : QEvent::KeyRelease, key, {}, key == Qt::Key_Space ? " " : "");
    });
  Act([] {});
}

void Driver::Enter(const Control& field, const std::string& text) {
  constexpr KVXPoint kInText = {8, 8};  // clear of an arrow at the other end
  Click(field, kInText);
  Tap(Qt::Key_A, Qt::ControlModifier, "");
  text.empty() ? Key("Backspace") : Type(text);
  Key("Tab");
}

// ---- Entries and files ----

void Driver::Choose(const Control& control, const std::string& entry) {
  const Reading reading = Read(control);
  if (reading.type.find("List Box") != reading.type.npos) return Click(entry);
  // The arrow of a field lies at its right end.
  Click(control,
        KVXPoint{reading.bounds.right - reading.bounds.left - 8, (reading.bounds.bottom - reading.bounds.top) / 2});
  Choose(entry);
}

void Driver::Choose(const std::string& entry) {
  if (!waiting_) WaitUntil("a menu", [] { return QApplication::activePopupWidget() != nullptr; });
  if (!IsMenuOpen()) Fail("no menu is open");
  if (!Ask(*this, [&] { return scene::HighlightInMenu(QString::fromStdString(entry)); }))
    Fail("the menu offers no \"" + entry + '"');
  Key("Return");
}

void Driver::ChooseFile(const std::filesystem::path& path) {
  if (!IsFileDialogOpen()) Fail("no file dialog is open");
  OnWindowThread([&] {
    auto* name = window::TopWindow()->findChild<QLineEdit*>("fileNameEdit");
    name->setFocus();
    name->setText(QString::fromStdString(path));  // not typed, which would open a list of completions
  });
  Key("Return");
}

// ---- The window ----

void Driver::Resize(int32_t width, int32_t height) {
  AwaitWindow();
  Act([=] {
    if (QWindow* top = Hands::GetTopWindow())
      top->resize(QSize(width, height).expandedTo(top->minimumSize()).boundedTo(top->maximumSize()));
  });
}

void Driver::Close() {
  AwaitWindow();
  Act([] {
    if (QWindow* top = Hands::GetTopWindow()) top->close();
  });
}

void Driver::Maximize() {
  AwaitWindow();
  Act([] { Hands::GetTopWindow()->setWindowState(Qt::WindowMaximized); });
}

void Driver::Minimize() {
  AwaitWindow();
  Act([] { Hands::GetTopWindow()->setWindowState(Qt::WindowMinimized); });
}

void Driver::SetDark(bool dark) {
  Act([dark] { window::SetDarkTheme(dark); });
}

// ---- Looking ----

bool Driver::Find(const Control& control) {
  AwaitWindow();
  return Ask(*this, [&] {
    const std::optional<scene::Spot> spot = scene::Locate(control);
    return spot && spot->widget->isVisible();
  });
}

Reading Driver::Read(const Control& control) {
  AwaitWindow();
  const auto reading = Ask(*this, [&] {
    const std::optional<scene::Spot> spot = scene::Locate(control);
    return spot ? std::optional(scene::Describe(*spot->widget)) : std::nullopt;
  });
  if (!reading) Fail("there is no " + Quote(control));
  return *reading;
}

std::vector<Reading> Driver::ReadAll() {
  AwaitWindow();
  return Ask(*this, [] {
    std::vector<Reading> readings;
    for (QWidget* widget : scene::ListControls()) readings.push_back(scene::Describe(*widget));
    return readings;
  });
}

std::vector<std::string> Driver::ReadMenu() {
  std::vector<std::string> entries;
  for (const QString& entry : Ask(*this, scene::ListMenu)) entries.push_back(entry.toStdString());
  return entries;
}

std::string Driver::GetTitle() {
  AwaitWindow();
  return Ask(*this, [] { return window::TopWindow() ? window::TopWindow()->windowTitle().toStdString() : ""; });
}

int Driver::CountDialogs() {
  return Ask(*this, [] { return int(scene::ListDialogs().size()); });
}

bool Driver::IsMenuOpen() {
  return Ask(*this, [] { return QApplication::activePopupWidget() != nullptr; });
}

bool Driver::IsFileDialogOpen() {
  return Ask(*this, [] { return qobject_cast<QFileDialog*>(window::TopWindow()) != nullptr; });
}

Snapshot Driver::Grab(const Control& control) {
  const QRect bounds = window::ToQt(Read(control).bounds);
  return Ask(*this, [&] { return TakePicture(*window::TopWindow(), bounds); });
}

std::vector<Snapshot> Driver::Film(KVXRect area, const std::function<void()>& steps) {
  Camera* const camera = Ask(*this, [&] { return new Camera(window::ToQt(area)); });
  steps();
  return Ask(*this, [&] { return std::unique_ptr<Camera>(camera)->pictures; });
}

void Driver::Screenshot(const std::filesystem::path& png) {
  AwaitWindow();
  if (!Ask(*this, [&] { return scene::TakeScreenshot().save(png.c_str(), "PNG"); }))
    throw StepFailure(png.string() + " can't be written");
}

std::vector<std::string> Driver::GetOpenedURLs() {
  return Ask(*this, [] { return opened_urls; });
}
