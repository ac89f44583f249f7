/*
 * Links listeners and broadcasters through two lists that mirror each other, and sends messages
 * along them. Adding and removing change both sides, so whichever object dies first can detach
 * itself from the other.
 */
#include "framework/core/listener.h"

#include "foundation/exceptions.h"

SListener::~SListener() {
  while (broadcasters_.Count() != 0) broadcasters_[0]->RemoveListener(this);
}

SBroadcaster* SListener::GetBroadcaster(size_t index) const {
  if (index >= broadcasters_.Count()) NanoTrellis::ThrowAssertionFailed();
  return broadcasters_[index];
}

SBroadcaster::~SBroadcaster() {
  // Sent while the links still stand, and without throwing, as this is a destructor.
  BroadcastMessageNoThrow(kBroadcasterDeletedMessage, this);
  for (size_t i = 0; i < listeners_.Count(); ++i) listeners_[i]->broadcasters_.Remove(this);
}

void SBroadcaster::AddListener(SListener* listener) {
  if (!listener) NanoTrellis::ThrowNullPointerException();
  if (listeners_.Contains(listener)) return;
  listener->broadcasters_.Append(this);
  // If the second list can't grow, the first entry must go again, or the listener would point to a
  // broadcaster that doesn't know it.
  try {
    listeners_.Append(listener);
  } catch (...) {
    listener->broadcasters_.Remove(this);
    throw;
  }
}

void SBroadcaster::RemoveListener(SListener* listener) {
  if (!listener) NanoTrellis::ThrowNullPointerException();
  listener->broadcasters_.Remove(this);
  listeners_.Remove(listener);
}

void SBroadcaster::BroadcastMessage(MessageId message, void* parameter) {
  if (!broadcasting_) return;
  // Past the first check only the walk is used, because a listener may destroy this broadcaster;
  // Next() then answers null.
  for (TLiveArray<SListener>::Walk walk(listeners_); SListener* listener = walk.Next();) {
    if (listener->listening_) listener->ListenToMessage(message, parameter);
  }
}

void SBroadcaster::BroadcastMessageNoThrow(MessageId message, void* parameter) noexcept {
  if (!broadcasting_) return;
  for (TLiveArray<SListener>::Walk walk(listeners_); SListener* listener = walk.Next();) {
    try {
      if (listener->listening_) listener->ListenToMessage(message, parameter);
    } catch (...) {  // one listener's trouble is no reason to leave the others uninformed
    }
  }
}
