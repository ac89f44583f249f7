// Line drawings for Qt's own file dialog, in the manner of the plug-in's pictures.
#pragma once

#include <QIcon>
#include <QStyle>

namespace window {

// Null for what we don't draw.
QIcon DrawStockIcon(QStyle::StandardPixmap which);

}  // namespace window
