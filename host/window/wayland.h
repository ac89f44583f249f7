// What Qt leaves undone under Wayland, where a window knows nothing of its place and may have to draw its own frame.
#pragma once

class QDialog;

namespace window {

bool IsWayland();

// Outlines dialogs that stand over others, and brings the tools' cursors back after them. Lets windows be maximised,
// and brings minimised dialogs back. Does nothing elsewhere.
void FitToWayland();

// Shows one of Qt's own dialogs until it is closed. Newer versions of QDialog::exec would end when a minimised one
// comes back.
int Execute(QDialog& dialog);

}  // namespace window
