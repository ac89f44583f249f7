/*
 * Asks the basic suite afresh at each call and keeps no state, so two questions in a row may see
 * different moments.
 */
#include "framework/dialogs/input_state.h"

#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/kvx_values.h"

namespace {
bool IsModifierOn(uint32_t modifier) { return (KVXBasic().GetInput().modifiers & modifier) != 0; }
}  // namespace

bool IsAltKeyDown() { return IsModifierOn(kKVXModifierAlt); }
bool IsControlKeyDown() { return IsModifierOn(kKVXModifierControl); }
bool IsShiftKeyDown() { return IsModifierOn(kKVXModifierShift); }
bool IsSpaceKeyDown() { return IsModifierOn(kKVXModifierSpace); }
bool IsCapitalLockOn() { return IsModifierOn(kKVXModifierCapsLock); }

bool IsMouseButtonDown(MouseButton button) {
  // In the order of MouseButton, whose value is the index.
  constexpr uint32_t kButtons[] = {kKVXButtonPrimary, kKVXButtonMiddle, kKVXButtonSecondary};
  return (KVXBasic().GetInput().buttons & kButtons[int(button)]) != 0;
}

GPoint GetMouseLocation() { return FromKVX(KVXBasic().GetInput().pointer); }
// Multiplies first, since 500 / 1000 would be 0: 500 milliseconds give 30 ticks.
int32_t GetDoubleClickTicks() { return KVXBasic().GetInput().double_click_milliseconds * 60 / 1000; }
bool CheckForUserCancel() { return KVXBasic().PollCancel(); }

bool IsUserWaiting() {
  const KVXBasicSuite& basic = KVXBasic();
  // An older, shorter suite may end before this member, so the size is checked before the pointer
  // is read.
  return basic.size >= sizeof basic && basic.IsUserWaiting && basic.IsUserWaiting();
}
