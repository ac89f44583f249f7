// A text and a row of buttons, in a dialog like any other.
#pragma once

#include <QStringList>
#include <cstdint>

namespace window {

// `kind` is kKVXAlert…. Answers the index of the button: the first is the default, Escape presses the last. The text is
// item 100, and a button's ID is one more than its index.
int32_t RunAlert(int32_t kind, const QString& text, const QStringList& buttons, const QString& title = {});

}  // namespace window
