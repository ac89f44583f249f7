// The timers of dialogs: they fire also under nested dialogs, but never inside themselves or PollCancel.
#pragma once

#include <cstdint>
#include <functional>

namespace window {

class Dialog;

// Calls `fire`, which answers whether more work waits, until the timer or its owner ends. The number isn't 0.
int32_t StartTimer(Dialog& owner, int32_t milliseconds, std::function<bool()> fire);

// Both may be called from inside a timer.
void StopTimer(int32_t number);
void StopTimers(const Dialog& owner);

// Whether a timer fires now, and whether its dialog lies below another one or a menu.
bool IsTimerOnTop();
bool IsTimerBelow();

// Has the timers fire at their full rate again, because something happened that may have made work for them.
void WakeTimers();

// False when each timer has fired since they were woken, and answered that no work waits.
bool MayTimersHaveWork();

// How often any timer has fired.
int64_t CountTimerCalls();

}  // namespace window
