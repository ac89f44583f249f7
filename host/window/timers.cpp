#include "host/window/timers.h"

#include <QApplication>
#include <QBasicTimer>
#include <QElapsedTimer>
#include <QPointer>
#include <QScopedValueRollback>
#include <algorithm>
#include <map>

#include "host/window/dialog.h"
#include "host/window/held_input.h"

namespace window {
namespace {

// A timer without work waits this long, until something wakes it.
constexpr int32_t kRestingMilliseconds = 250;

class Timer;
std::map<int32_t, Timer*> timers;
int64_t calls = 0;
QPointer<const Dialog> firing_for;  // which may end meanwhile

class Timer : public QObject {
 public:
  Timer(Dialog& owner, int32_t number, int32_t milliseconds, std::function<bool()> fire)
      : QObject(&owner), owner_(owner), number_(number), milliseconds_(milliseconds), fire_(std::move(fire)) {
    timers[number] = this;
    since_call_.start();
    Wake();
  }
  ~Timer() override { timers.erase(number_); }

  void Wake() {
    if (has_work_) return;
    has_work_ = true;
    if (!firing_) Arm();
  }

  // While it fires, others only look from a dialog that it has opened and waits for.
  bool MayHaveWork() const { return has_work_ && !firing_; }

 private:
  // The pause counts from the end of the last call, so a timer that has rested answers an input at once.
  void Arm() {
    const int64_t pause = has_work_ ? milliseconds_ : std::max(milliseconds_, kRestingMilliseconds);
    clock_.start(int(std::max<int64_t>(pause - since_call_.elapsed(), 1)), this);
  }

  void timerEvent(QTimerEvent*) override {
    // Input that was held goes first. The whole pause, or what Arm left of it would repeat.
    if (IsPolling() || IsUserWaiting()) return clock_.start(milliseconds_, this);
    clock_.stop();
    ++calls;
    firing_ = true;
    has_work_ = false;
    const QPointer<Timer> self(this);
    const QScopedValueRollback firing(firing_for, QPointer(&owner_));
    const bool work_waits = std::function(fire_)();  // a copy, as it may end this timer
    if (!self) return;
    firing_ = false;
    has_work_ |= work_waits;
    since_call_.start();
    Arm();
  }

  const Dialog& owner_;
  const int32_t number_;
  const int32_t milliseconds_;
  const std::function<bool()> fire_;
  QBasicTimer clock_;
  QElapsedTimer since_call_;
  bool has_work_ = false;
  bool firing_ = false;
};

}  // namespace

int32_t StartTimer(Dialog& owner, int32_t milliseconds, std::function<bool()> fire) {
  static int32_t last_number = 0;
  new Timer(owner, ++last_number, std::max(milliseconds, 1), std::move(fire));
  return last_number;
}

void StopTimer(int32_t number) {
  if (const auto found = timers.find(number); found != timers.end()) delete found->second;
}

void StopTimers(const Dialog& owner) {
  for (const auto& [number, timer] : std::map(timers))
    if (timer->parent() == &owner) delete timer;
}

bool IsTimerOnTop() { return firing_for && firing_for->IsActive() && !QApplication::activePopupWidget(); }

bool IsTimerBelow() { return firing_for && !IsTimerOnTop(); }

void WakeTimers() {
  for (const auto& [number, timer] : timers) timer->Wake();
}

int64_t CountTimerCalls() { return calls; }

bool MayTimersHaveWork() {
  return std::ranges::any_of(timers, [](const auto& entry) { return entry.second->MayHaveWork(); });
}

}  // namespace window
