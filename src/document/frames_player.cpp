#include "document/frames_player.h"

#include <algorithm>

#include "framework/core/error_reporter.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "platform/clock.h"
#include "webdoc/layers/layer_image_map.h"

namespace {

constexpr const char* kPlayingProperty = "AnimationsPlaying";

void PublishState(bool playing) {
  if (GetGlobalProperties().GetInteger(kPlayingProperty, -1) != playing)
    GetGlobalProperties().SetInteger(kPlayingProperty, playing);
}

}  // namespace

CFramesPlayer::CFramesPlayer() : CFramesPlayer([] { return uint64_t(platform::SteadyNanoseconds() / 1000000); }) {}
CFramesPlayer::CFramesPlayer(Clock clock) : clock_(std::move(clock)) { PublishState(false); }

CFramesPlayer::~CFramesPlayer() {
  try {
    if (playing_) Stop();
  } catch (...) {
    UDeferredErrorReporter().ReportCurrentException();  // of a listener
  }
}

void CFramesPlayer::SetImage(CImage* image) {
  Stop();
  if (image_) image_->RemoveListener(this);
  image_ = image;
  frame_ = 0;
  if (!image_) return;
  image_->AddListener(this);
  frame_ = Tamarind::GetAnimation(*image_).GetCurrentFrame();
}

int32_t CFramesPlayer::CountFrames() const { return image_ ? Tamarind::GetAnimation(*image_).GetFrameCount() : 0; }

bool CFramesPlayer::SetCurrentFrame(int32_t frame) {
  if (!image_ || frame < -1 || frame >= CountFrames()) return false;
  frame_ = frame;
  return true;
}

void CFramesPlayer::Play() {
  if (!image_ || playing_) return;
  const Tamarind::Animation& animation = Tamarind::GetAnimation(*image_);
  frame_before_ = animation.GetCurrentFrame();
  loops_left_ = std::max(animation.GetLoopCount(), 0);
  if (loops_left_ > 0) ShowFrame(0);
  playing_ = true;
  PublishState(true);
  if (CountFrames() < 2) return;
  Refresh();
  if (!playing_) return;  // stopped meanwhile
  StartIdling();
  next_at_ = clock_();
  ScheduleNextFrame();
}

void CFramesPlayer::Stop(bool restore_frame) {
  if (restore_frame && playing_ && image_) ShowFrame(frame_before_);
  StopIdling();
  playing_ = false;
  PublishState(false);
}

void CFramesPlayer::Step(int direction) {
  const int32_t count = CountFrames();
  if (direction == 0 || count < 2) return;
  ShowFrame((frame_ + (direction > 0 ? 1 : count - 1)) % count);
  Refresh();
}

// What fails for this frame would fail for each of the next.
void CFramesPlayer::Refresh() {
  try {
    if (refresh_) refresh_();
  } catch (...) {
    Stop();
    throw;
  }
}

void CFramesPlayer::SpendTime() {
  if (!playing_ || clock_() < next_at_) return;
  if (loops_left_ > 0 && frame_ == CountFrames() - 1 && --loops_left_ == 0) return Stop();
  Step(1);
  if (playing_) ScheduleNextFrame();
}

// The making of a frame and the pauses between idle passes count as part of its time. What a slow machine loses is
// lost.
void CFramesPlayer::ScheduleNextFrame() {
  constexpr uint64_t kMillisecondsOfDelay = 10;
  const int32_t delay = Tamarind::GetAnimation(*image_).GetFrameDelay(std::max(frame_, 0));
  next_at_ = std::max(next_at_ + kMillisecondsOfDelay * uint64_t(std::max(delay, 0)), clock_());
}

// The image reports the new frame, which must not stop the player.
void CFramesPlayer::ShowFrame(int32_t frame) {
  const StChangeListening deaf(*this, false);
  const StSuspendImageMapChanges no_refits;
  frame_ = frame;
  Tamarind::GetAnimation(*image_).SetCurrentFrame(frame);
}

void CFramesPlayer::ListenToMessage(MessageId message, void*) {
  if (message == kBroadcasterDeletedMessage) image_ = nullptr;
  if (playing_) Stop();
}
