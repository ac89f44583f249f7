// The colours of the light and the dark look, and which of the two the desktop asks for.
#pragma once

#include <QColor>
#include <QPalette>

#include "api/kvx_types.h"

namespace window {

inline constexpr qreal kCornerRadius = 5;

struct Theme {
  bool dark;
  QColor window;
  QColor field;
  QColor text;
  QColor line;
  QColor dim;
  QColor accent;
  QColor accent_text;
  QColor chosen;  // the ground of a chosen tab or tool
};

const Theme& CurrentTheme();
// Takes the look that goes with a window's colours. They are an editor's own where it is made with Qt.
void FollowPalette(const QPalette& palette);

// Sets the application's style and follows the desktop's choice of light or dark from now on.
void StartTheme();
// Every widget gets a palette change; what keeps a picture must draw it again.
void SetDarkTheme(bool dark);

QColor DisabledTextColor();
// The outline of fields and buttons. It stands out from window and field by 3 : 1, so that people see where to click.
QColor OutlineColor(bool hovered);
QColor StandardColor(int32_t number);  // kKVXColor…
QColor SystemColor(int32_t role);      // kKVXSystem…

// `share` of the way from one colour to the other.
QColor Mix(const QColor& from, const QColor& to, qreal share);

}  // namespace window
