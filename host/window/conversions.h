// The interface's plain values as Qt's, and back.
#pragma once

#include <QColor>
#include <QRect>
#include <QString>

#include "api/kvx_types.h"

namespace window {

inline QPoint ToQt(KVXPoint point) { return {point.x, point.y}; }
inline QRect ToQt(KVXRect rect) { return {QPoint(rect.left, rect.top), QPoint(rect.right - 1, rect.bottom - 1)}; }
inline QColor ToQt(KVXColor color) { return {color.red, color.green, color.blue}; }
inline QString ToQt(const char* text) { return QString::fromUtf8(text); }

inline KVXPoint ToKVX(QPoint point) { return {point.x(), point.y()}; }
inline KVXRect ToKVX(const QRect& rect) { return {rect.left(), rect.top(), rect.right() + 1, rect.bottom() + 1}; }
inline KVXColor ToKVX(const QColor& color) {
  return {uint8_t(color.red()), uint8_t(color.green()), uint8_t(color.blue())};
}

// The text as an operation's answer: it lasts until the next one.
inline const char* AnswerText(const QString& text) {
  static QByteArray answer;
  answer = text.toUtf8();
  return answer.constData();
}

}  // namespace window
