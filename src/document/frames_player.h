#pragma once

#include <cstdint>
#include <functional>

#include "framework/core/listener.h"
#include "framework/core/periodical.h"

class CImage;

// Plays an image's animation while the dialog is idle: shows each frame for its time, as often as the animation loops,
// and stops by itself when anybody else changes the image. The preference "AnimationsPlaying" tells whether it plays.
class CFramesPlayer : public LPeriodical, private SListener {
 public:
  using Clock = std::function<uint64_t()>;  // milliseconds

  CFramesPlayer();
  explicit CFramesPlayer(Clock clock);
  ~CFramesPlayer() override;  // stops

  void SetImage(CImage* image);  // null for none; stops
  // Called after each new frame, so that previews can follow. When it fails or is cancelled, the player stops.
  void SetRefreshHandler(std::function<void()> refresh) { refresh_ = std::move(refresh); }

  bool SetCurrentFrame(int32_t frame);  // shows nothing yet; -1 is before the first; false when there is no such frame
  bool IsPlaying() const { return playing_; }
  void Play();
  void Stop(bool restore_frame = false);  // with the frame that was shown before, or the last one
  void Step(int direction);               // below 0 backwards; from the last frame to the first

  void SpendTime() override;

 private:
  void ListenToMessage(MessageId message, void* parameter) override;

  int32_t CountFrames() const;
  void ShowFrame(int32_t frame);
  void Refresh();
  void ScheduleNextFrame();

  Clock clock_;
  std::function<void()> refresh_;
  CImage* image_ = nullptr;
  int32_t frame_ = 0;
  int32_t frame_before_ = 0;
  uint64_t next_at_ = 0;
  int32_t loops_left_ = 0;  // 0 without a limit
  bool playing_ = false;
};
