// Long work of the plug-in runs on the thread of the windows. It asks now and then whether to go on, and in that moment
// Qt does what it can do alone, while all that would call the plug-in is held until the work has returned.
#pragma once

#include <functional>

namespace window {

// Called after StartTracking, so that input is held before it is tracked. An interrupt cancels the work and then every
// open dialog.
void StartHoldingInput(bool (*is_interrupted)());
bool IsInterrupted();

// Procedures of the basic suite.
bool PollCancel();
void SetBusyCursor(bool busy);

// True inside PollCancel, where nothing may call the plug-in.
bool IsPolling();

// Whether half a second without work or other input lay before the last input. An Escape that comes sooner may be meant
// for what has just begun or ended.
bool HadRestedBeforeInput();

// Runs `call` from the event loop, outside PollCancel, after the input and the calls that are held already.
void CallWhenFree(std::function<void()> call);

bool IsAnythingHeld();

// Whether a click, a drag, a key or the wheel is held: something that the user waits for.
bool IsUserWaiting();

}  // namespace window
