/*
 * Keeps, for each thread, which frames the changes under way concern: a constructor alters the
 * state in force, and the destructor restores what was saved before it.
 */
#include "imaging/core/animation/frame_edit_scope.h"

constinit thread_local StFrameEditScope::State StFrameEditScope::current_{};

StFrameEditScope::StFrameEditScope(Mode mode) {
  // The outer flags and selection stay in force, so showing a frame in the midst of an edit
  // doesn't hide that edit.
  if (mode == kApplyingFrame) {
    current_.applying_frame = true;
    return;
  }
  current_.all_frames |= mode == kAllFrames;
  current_.selected_frames = !current_.all_frames;
  current_.selection = nullptr;
}

StFrameEditScope::StFrameEditScope(const FrameIndexes& selection) : StFrameEditScope(kSelectedFrames) {
  if (current_.selected_frames) current_.selection = &selection;
}
