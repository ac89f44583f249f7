#pragma once

// An object that keeps memory which it can rebuild or do without, such as a cache. When memory runs short, the caller
// of a long operation frees what it can with TossAll() before it gives up.
class CTossable {
 public:
  CTossable();
  virtual ~CTossable();
  CTossable(const CTossable&) = delete;
  CTossable& operator=(const CTossable&) = delete;

  // Releases what the object can do without and keeps it usable.
  virtual void Toss() = 0;

  // Whether TossAll() may call the object; not at first. Off while the memory is in use.
  void SetTossable(bool tossable) { tossable_ = tossable; }
  bool IsTossable() const { return tossable_; }

 private:
  bool tossable_ = false;
};

// Keeps an object's memory for the length of a block.
class StKeepMemory {
 public:
  explicit StKeepMemory(CTossable& object) : object_(object), before_(object.IsTossable()) {
    object.SetTossable(false);
  }
  ~StKeepMemory() { object_.SetTossable(before_); }
  StKeepMemory(const StKeepMemory&) = delete;
  StKeepMemory& operator=(const StKeepMemory&) = delete;

 private:
  CTossable& object_;
  bool before_;
};

// Asks every object that allows it to release memory; one that fails doesn't stop the others. For the thread that owns
// the documents, while no work on them runs.
void TossAll();

// Fit to be a new-handler. We don't install it: that would hold for the editor too.
[[noreturn]] void TossAndThrowBadAlloc();
