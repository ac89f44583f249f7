// The look of all widgets, those of Qt's file and colour dialogs too: Fusion's behaviour, painted flat in the theme's
// colours. It is code and no style sheet, because a sheet needs picture files for its ticks and arrows.
#pragma once

#include <QStyle>

namespace window {

QStyle* MakeStyle();

// kKVXState… of a widget. The focus shows only once the keyboard was used to move it.
uint32_t StateOf(const QStyleOption& option);

}  // namespace window
