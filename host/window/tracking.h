// Turns Qt's mouse and key events into the trackers of the contract, for user and stock items alike.
#pragma once

#include <QKeyEvent>
#include <QWidget>
#include <functional>
#include <optional>

#include "api/kvx_types.h"

namespace window {

// Called once, after the application was made.
void StartTracking();

// kKVXModifier… as of the input that is being handled, Space among them. Before the first input the desktop is asked.
uint32_t GetHeldModifiers();
uint32_t GetHeldCharacter();  // 0 for none; a desktop tells of such keys only those who have a window
bool IsCapsLockOn();          // as of the last key

// Nothing for a key without a character, such as a modifier. The point is the pointer's, in `widget`.
std::optional<KVXTracker> MakeKeyTracker(const QKeyEvent& event, const QWidget& widget);

// The bit of an action in an action mask.
uint32_t GetMaskBit(int32_t action);

// For as long as `widget` lives, `track` gets every action of the pointer on it and on its children, in the widget's
// coordinates; it applies the mask itself. When it answers true the widget doesn't see the event. It may destroy its
// item, provided that the widget goes later.
void TrackPointer(QWidget& widget, std::function<bool(const KVXTracker&)> track);

// The drag that is under way gets no further actions. Every menu and dialog that opens does this by itself.
void EndDrag();

}  // namespace window
