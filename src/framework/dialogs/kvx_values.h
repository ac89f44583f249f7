#pragma once

#include <string>

#include "api/kvx_types.h"
#include "foundation/null_check.h"
#include "foundation/regions/grect.h"
#include "foundation/values/rgb_color.h"
#include "framework/core/texts/zstring.h"

// Our points, rectangles, colours and texts in the dialog manager's form, and back.

constexpr KVXPoint ToKVX(GPoint point) { return {point.x, point.y}; }
constexpr KVXRect ToKVX(const GRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
constexpr KVXColor ToKVX(RGBColor color) {
  const NativeQuad pixel = color.ToPixel();
  return {pixel.red, pixel.green, pixel.blue};
}

constexpr GPoint FromKVX(KVXPoint point) { return {point.x, point.y}; }
constexpr GRect FromKVX(const KVXRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
constexpr RGBColor FromKVX(KVXColor color) { return RGBColor(NativeQuad{color.blue, color.green, color.red, 255}); }
inline std::string FromKVX(const char* text) { return text ? text : ""; }

// An argument that is shown to the user. A `const char*` is one of the program's own, and is translated when it is a
// key ("$$$/Dialog/OK=OK"); every other kind of text is shown as it is, whatever it begins with.
class KVXText {
 public:
  KVXText(const char* text) : utf8_(IsLocalisationKey(text) ? ZString::FromKey(text).ToNativeString() : text) {}
  KVXText(const NanoTrellis::StringKey& key) : KVXText(ZString::FromKey(key)) {}
  KVXText(const ZString& text) : utf8_(text.ToNativeString()) {}
  KVXText(const NanoTrellis::UnicodeString& text) : utf8_(text.UTF8()) {}
  KVXText(const std::u16string& text) : utf8_(NanoTrellis::UTF16ToUTF8(text)) {}
  KVXText(std::string utf8) : utf8_(std::move(utf8)) {}

  const std::string& UTF8() const { return utf8_; }
  const char* c_str() const { return utf8_.c_str(); }

 private:
  std::string utf8_;
};
