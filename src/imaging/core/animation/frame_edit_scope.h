#pragma once

#include <cstdint>
#include <set>

using FrameIndexes = std::set<int32_t>;

// Tells listeners that the changes which they hear of now aren't an edit of the frame that is shown: they concern other
// frames too, or come from showing another one. Scopes nest, and each thread has its own. Inside one for all frames,
// none is for selected ones.
class StFrameEditScope {
 public:
  enum Mode { kAllFrames = 0, kSelectedFrames = 1, kApplyingFrame = 2 };

  explicit StFrameEditScope(Mode mode = kAllFrames);
  explicit StFrameEditScope(const FrameIndexes& selection);  // which must outlive the scope
  ~StFrameEditScope() { current_ = outer_; }
  StFrameEditScope(const StFrameEditScope&) = delete;
  StFrameEditScope& operator=(const StFrameEditScope&) = delete;

  static bool IsActive() { return IsEditingSomeFrames() || IsApplyingFrame(); }
  static bool IsEditingSomeFrames() { return IsEditingAllFrames() || IsEditingSelectedFrames(); }
  static bool IsEditingAllFrames() { return current_.all_frames; }
  static bool IsEditingSelectedFrames() { return current_.selected_frames; }
  static bool IsApplyingFrame() { return current_.applying_frame; }
  static const FrameIndexes* GetSelection() { return current_.selection; }  // null when none was named

 private:
  struct State {
    bool all_frames;
    bool selected_frames;
    bool applying_frame;
    const FrameIndexes* selection;
  };

  static constinit thread_local State current_;
  const State outer_ = current_;
};
