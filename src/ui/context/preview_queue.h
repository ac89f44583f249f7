#pragma once

#include <deque>

class LProgressScope;
class PreviewQueue;

// What has a preview to make: a pane. It leaves the queue when it is destroyed.
class PreviewClient {
 public:
  virtual void GenerateTarget(LProgressScope& progress) = 0;
  virtual void TargetDropped() {}  // it failed or was cancelled, if only while it waited

 protected:
  PreviewClient() = default;
  ~PreviewClient();
  PreviewClient(const PreviewClient&) = delete;
  PreviewClient& operator=(const PreviewClient&) = delete;

 private:
  friend class PreviewQueue;

  PreviewQueue* queue_ = nullptr;  // while it waits
};

// The panes that wait for their optimised picture, in the order in which they asked. The dialog makes one at each idle
// pass. A pane is taken out before its turn, so one that fails is dropped; a cancel drops all that wait, too, and one
// that gives way stays the first. All three reach the caller.
class PreviewQueue {
 public:
  PreviewQueue() = default;
  ~PreviewQueue() { Clear(); }
  PreviewQueue(const PreviewQueue&) = delete;
  PreviewQueue& operator=(const PreviewQueue&) = delete;

  void Add(PreviewClient& client);  // nothing when it waits already
  void Remove(PreviewClient& client);
  void Clear();
  bool IsEmpty() const { return waiting_.empty(); }

  void GenerateNext(LProgressScope& progress);
  void GenerateAll(LProgressScope& progress);  // as many as wait now

 private:
  PreviewClient* TakeFirst();  // null when none waits

  std::deque<PreviewClient*> waiting_;
};
