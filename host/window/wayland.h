// What Qt leaves undone under Wayland, where a window knows nothing of its place and may have to draw its own frame.
#pragma once

namespace window {

bool IsWayland();

// Outlines dialogs that stand over others, and brings the tools' cursors back after them. Lets windows be maximised,
// and brings minimised dialogs back. Does nothing elsewhere.
void FitToWayland();

}  // namespace window
