// The fonts of the dialogs: Inter, or else the desktop's family, made small enough for the fixed layouts.
#pragma once

#include <QFont>
#include <cstdint>

namespace window {

// Chooses the family and the sizes.
void StartFonts();

// `font` is kKVX…Font. The default and unknown numbers give the palette font.
QFont FontOf(int32_t font);
int32_t TextWidth(const QFont& font, const QString& text);  // rounded up
int32_t LineHeight(const QFont& font);
int32_t LineHeight(int32_t font);
// The text, shortened with an ellipsis if it is wider than `width`.
QString Elided(const QFont& font, const QString& text, int width, Qt::TextElideMode mode = Qt::ElideRight);

}  // namespace window
