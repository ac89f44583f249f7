#pragma once

#include <cstdint>
#include <functional>
#include <vector>

// What must be done once before the plug-in works, and undone afterwards.
struct SInitializer {
  // Higher numbers run first; equal ones in the order in which they were added.
  static constexpr int kBeforeAll = 100;
  static constexpr int kPreferences = 90;  // saved preferences, which the defaults of others fill up
  static constexpr int kConstants = 1;
  static constexpr int kNormal = 0;

  int priority = kNormal;
  std::function<void()> initialize;
  std::function<void()> terminate;  // may be empty, as may `initialize`
};

// The start-up list. Starts may be nested: only the first one initialises, and only the last end terminates, in exactly
// the reverse order.
class InitializerList {
 public:
  enum class Ticket : uint32_t {};

  Ticket Add(SInitializer initializer);
  void Remove(Ticket ticket);  // later passes skip it

  // When one fails, those before it are undone, the failure reaches the caller and the start doesn't count.
  void StartUp();
  // All are terminated, whatever fails; the first failure then reaches the caller.
  void ShutDown();

 private:
  void TerminateFirst(size_t count);

  struct Entry : SInitializer {
    Ticket ticket;
  };

  std::vector<Entry> initializers_;  // in the order in which they run
  uint32_t added_ = 0;
  int starts_ = 0;
};

// Hears how the start-up goes, as a splash screen would. There is at most one; it listens as long as it lives.
class SInitStatusListener {
 public:
  SInitStatusListener();
  virtual ~SInitStatusListener();
  SInitStatusListener(const SInitStatusListener&) = delete;
  SInitStatusListener& operator=(const SInitStatusListener&) = delete;

  static void Send(uint32_t status);  // to the listener, if there is one

 private:
  virtual void ReceiveStatus(uint32_t status) = 0;
};
