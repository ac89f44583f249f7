#pragma once

#include <chrono>
#include <optional>

#include "foundation/text/four_char_code.h"
#include "foundation/text/string_key.h"
#include "foundation/tick_clock.h"
#include "framework/core/listener.h"

// Progress of a long operation, from 0 to 1. An operation hands each of its steps a scope that covers a part of its own
// range, so that no step needs to know how the whole is divided:
//
//   LProgressScope reading(&progress, 0.5);  // from where `progress` stands to its half
//   for (int row = 0; row < rows; ++row) { …; reading.SetProgress(double(row + 1) / rows); }
//
// Reporting is also the point where the user can cancel: a listener ends the operation by throwing CancelException.
// It is cheap enough for every row and tile, since only steps that can be seen are broadcast.
class LProgressScope : public SBroadcaster {
 public:
  static constexpr double kIndeterminate = -1;  // busy, but nobody knows for how long
  // Broadcast with the scope as parameter: the progress changed; the text of the current step changed.
  static constexpr MessageId kProgressMessage{FourCC("pscp")};
  static constexpr MessageId kCaptionMessage{FourCC("pcap")};

  LProgressScope() = default;
  // Covers the range of `parent` (may be null) from where it stands to `end`. The parent must outlive the scope.
  explicit LProgressScope(LProgressScope* parent, double end = 1, const NanoTrellis::StringKey& message = {});

  void Reset(LProgressScope* parent, double end, const NanoTrellis::StringKey& message);  // as if made anew

  // Covers the part from `start` to `end` of the parent's range; start 0 means "from where the parent stands".
  void SetParentRange(LProgressScope* parent, double start, double end);

  void SetProgress(double fraction);  // 0 to 1, or kIndeterminate
  double GetProgress() const { return value_; }

  // Listeners hear of a report after this time at the latest, however small its step: how long a cancel may wait.
  void SetLongestSilence(std::chrono::milliseconds time) { longest_silence_ = time; }

  void SetMessage(const NanoTrellis::StringKey& message);
  const NanoTrellis::StringKey& GetMessage() const { return message_; }
  void SetPassUp(bool pass_up) { pass_up_ = pass_up; }  // whether it takes over the messages of its children

  // Time in sixtieths of a second, from the making of the scope.
  void SetStartTick(uint64_t tick = GetTicks()) { start_tick_ = tick; }
  uint64_t GetElapsedTicks() const { return GetTicks() - start_tick_; }
  void Restart(const NanoTrellis::StringKey& message);

  void SetEnabled(bool enabled) { enabled_ = enabled; }
  bool IsEnabled() const { return enabled_ && (!parent_ || parent_->IsEnabled()); }

 private:
  using Clock = std::chrono::steady_clock;

  bool IsWorthTelling(double fraction) const;
  bool WasSilentFor(Clock::duration time) const;
  void BroadcastProgress();
  void TickIndeterminateAncestors();

  LProgressScope* parent_ = nullptr;
  double start_ = 0;
  double end_ = 1;
  bool parent_indeterminate_ = false;
  double value_ = 0;
  double told_value_ = 0;                     // what the listeners heard last
  std::optional<Clock::time_point> told_at_;  // and when
  std::chrono::milliseconds longest_silence_{500};
  NanoTrellis::StringKey message_;
  uint64_t start_tick_ = GetTicks();
  bool pass_up_ = false;
  bool enabled_ = true;
};
