#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"

// The keyboard and the pointer as they are at this moment. A tracker tells how they were at its own.

bool IsAltKeyDown();
bool IsControlKeyDown();
bool IsShiftKeyDown();
bool IsSpaceKeyDown();
bool IsCapitalLockOn();

// The buttons go by their role, whichever hand the mouse is set up for.
enum class MouseButton { kPrimary, kMiddle, kSecondary };
bool IsMouseButtonDown(MouseButton button = MouseButton::kPrimary);
GPoint GetMouseLocation();      // on the screen
int32_t GetDoubleClickTicks();  // in sixtieths of a second

// The dialog manager has no numbered events to look ahead at.
inline bool IsEventPending(int32_t /*type*/) { return false; }

// For long work: keeps the windows painted and answers whether the user gave up. No procedure of ours runs meanwhile,
// and what else the user types arrives when the work is over.
bool CheckForUserCancel();
// Whether some of that input asks for something, so that work which can begin again later should give way.
bool IsUserWaiting();
