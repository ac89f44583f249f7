#include "host/window/look/fonts.h"

#include <QApplication>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QHash>
#include <cmath>

#include "api/kvx_types.h"

namespace window {
namespace {

constexpr int kDialogSize = 13;
constexpr int kPaletteSize = 12;
constexpr int kSmallSize = 11;
constexpr int kLeading = 5;

// The longest text that a popup of fixed width must show, and the room that it has there.
constexpr char kLongestEntry[] = "Diffusion Transparency Dither";
constexpr int kLongestEntryRoom = 172;
constexpr int kMostReduction = 3;

struct Face {
  int size;
  bool bold = false;
  bool italic = false;
  bool fixed_width = false;
};

Face FaceOf(int32_t font) {
  if (font == kKVXSmallFont) return {kSmallSize};
  if (font >= kKVXFixedWidthFont && font <= kKVXBoldItalicFixedWidthFont) {
    const int form = font - kKVXFixedWidthFont;
    return {kPaletteSize, (form & 2) != 0, (form & 1) != 0, true};
  }
  if (font < kKVXDialogFont || font > kKVXBoldItalicPaletteFont) return {kPaletteSize};
  const int form = font - kKVXDialogFont;
  return {(form & 1) != 0 ? kPaletteSize : kDialogSize, (form & 4) != 0, (form & 2) != 0};
}

QString family;
int reduction = 0;

}  // namespace

void StartFonts() {
  family = QFontDatabase::hasFamily("Inter") ? "Inter" : QApplication::font().family();
  reduction = 0;
  while (reduction < kMostReduction && TextWidth(FontOf(kKVXPaletteFont), kLongestEntry) > kLongestEntryRoom) {
    ++reduction;
  }
}

QFont FontOf(int32_t font) {
  const Face face = FaceOf(font);
  QFont result = face.fixed_width ? QFontDatabase::systemFont(QFontDatabase::FixedFont) : QFont(family);
  result.setPixelSize(face.size - reduction);
  result.setWeight(face.bold ? QFont::DemiBold : QFont::Normal);
  result.setItalic(face.italic);
  result.setHintingPreference(QFont::PreferVerticalHinting);  // widths are the same on every screen
  return result;
}

// Each change of the window measures the same texts again, and measuring means finding and placing all their glyphs.
int32_t TextWidth(const QFont& font, const QString& text) {
  constexpr qsizetype kMostTexts = 2000;
  static QHash<QString, int32_t> widths;
  const QString key = font.key() + '\n' + text;
  if (const auto known = widths.constFind(key); known != widths.cend()) return *known;
  if (widths.size() >= kMostTexts) widths.clear();
  return widths[key] = int32_t(std::ceil(QFontMetricsF(font).horizontalAdvance(text)));
}

int32_t LineHeight(const QFont& font) { return font.pixelSize() + kLeading; }

int32_t LineHeight(int32_t font) { return LineHeight(FontOf(font)); }

QString Elided(const QFont& font, const QString& text, int width, Qt::TextElideMode mode) {
  return TextWidth(font, text) <= width ? text : QFontMetricsF(font).elidedText(text, mode, width);
}

}  // namespace window
