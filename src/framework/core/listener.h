#pragma once

#include <utility>

#include "framework/core/live_array.h"
#include "framework/core/message_id.h"

class SBroadcaster;

// Hears the messages of the broadcasters that it was added to. Whichever of the two is destroyed first detaches itself
// from the other. Listeners may come, go and be destroyed while a message is on its way.
class SListener {
 public:
  SListener() = default;
  virtual ~SListener();
  SListener(const SListener&) = delete;
  SListener& operator=(const SListener&) = delete;

  // What `parameter` points to is settled by the message.
  virtual void ListenToMessage(MessageId message, void* parameter) = 0;

  size_t CountBroadcasters() const { return broadcasters_.Count(); }
  SBroadcaster* GetBroadcaster(size_t index) const;
  bool IsListening() const { return listening_; }

 private:
  friend class SBroadcaster;
  friend class StChangeListening;

  TLiveArray<SBroadcaster> broadcasters_;
  bool listening_ = true;
};

// Sends messages to its listeners, in the order in which they were added.
class SBroadcaster {
 public:
  SBroadcaster() = default;
  virtual ~SBroadcaster();  // sends kBroadcasterDeletedMessage
  SBroadcaster(const SBroadcaster&) = delete;
  SBroadcaster& operator=(const SBroadcaster&) = delete;

  void AddListener(SListener* listener);  // adding it again changes nothing
  void RemoveListener(SListener* listener);
  size_t CountListeners() const { return listeners_.Count(); }

  // A failure of a listener ends the broadcast and reaches the caller.
  void BroadcastMessage(MessageId message, void* parameter = nullptr);
  // A failure of a listener is dropped, and the next one still hears the message.
  void BroadcastMessageNoThrow(MessageId message, void* parameter = nullptr) noexcept;
  bool IsBroadcasting() const { return broadcasting_; }
  bool SetBroadcasting(bool broadcasting) { return std::exchange(broadcasting_, broadcasting); }  // answers what it was

 private:
  TLiveArray<SListener> listeners_;
  bool broadcasting_ = true;
};

// Lets a listener hear messages, or not, for the length of a block.
class StChangeListening {
 public:
  StChangeListening(SListener& listener, bool listening)
      : listener_(listener), before_(std::exchange(listener.listening_, listening)) {}
  ~StChangeListening() { listener_.listening_ = before_; }
  StChangeListening(const StChangeListening&) = delete;
  StChangeListening& operator=(const StChangeListening&) = delete;

 private:
  SListener& listener_;
  bool before_;
};

// Lets a broadcaster send messages, or not, for the length of a block.
class StChangeBroadcasting {
 public:
  StChangeBroadcasting(SBroadcaster& broadcaster, bool broadcasting)
      : broadcaster_(broadcaster), before_(broadcaster.SetBroadcasting(broadcasting)) {}
  ~StChangeBroadcasting() { broadcaster_.SetBroadcasting(before_); }
  StChangeBroadcasting(const StChangeBroadcasting&) = delete;
  StChangeBroadcasting& operator=(const StChangeBroadcasting&) = delete;

 private:
  SBroadcaster& broadcaster_;
  bool before_;
};

// Silences a broadcaster for the length of a block.
class StStopBroadcasting : public StChangeBroadcasting {
 public:
  explicit StStopBroadcasting(SBroadcaster& broadcaster) : StChangeBroadcasting(broadcaster, false) {}
};
