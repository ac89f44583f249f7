#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "foundation/text/unicode_string.h"
#include "foundation/values/native_quad.h"
#include "imaging/pixels/colors/color_record.h"

class SReadStream;
class SWriteStream;
class Value;
class ValueDictionary;

namespace Tamarind {

class ColorSpace;

// Name of a colour out of a printed colour book.
struct BookColorInfo {
  NanoTrellis::UnicodeString book;
  NanoTrellis::UnicodeString name;

  friend bool operator==(const BookColorInfo&, const BookColorInfo&) = default;
};

// A colour in the model in which it was given, converted when another one is asked for.
//
// Components are kept in the units of their model: RGB and HSB from 0 to 65535; CMYK and grey as hundredths of a
// percent of ink; Lab as hundredths, its a and b signed.
class Color {
 public:
  Color() = default;  // black
  Color(uint8_t red, uint8_t green, uint8_t blue);
  Color(ColorCode code, std::array<uint16_t, 4> components) : record_{code, components} {}
  explicit Color(NativeQuad pixel) : Color(pixel.red, pixel.green, pixel.blue) {}

  // Equal when given alike: the same model, components and book colour.
  friend bool operator==(const Color& a, const Color& b);

  ColorCode GetCode() const { return record_.code; }
  const ColorRecord& GetRecord() const { return record_; }
  void Set(const ColorRecord& record);  // another colour loses its book name
  void SetRGB8(uint8_t red, uint8_t green, uint8_t blue) { Set(Color(red, green, blue).record_); }
  void SetFromNativeQuadPixel(NativeQuad pixel) { SetRGB8(pixel.red, pixel.green, pixel.blue); }

  ColorRecord Get16Bit() const;  // components from 0 to 65535, see ColorRecord
  void SetFrom16Bit(const ColorRecord& record);

  Color ConvertTo(ColorCode code) const;
  bool CanConvertTo(ColorCode code) const { return CanConvertColor(record_.code, code); }

  std::array<uint8_t, 3> GetRGB8() const;
  std::array<uint8_t, 4> GetCMYK8() const;  // 255 is no ink
  uint8_t GetGray8() const;
  std::array<uint8_t, 3> GetLab8() const;  // a and b are neutral at 128
  NativeQuad GetNativeQuadPixel() const;   // opaque

  const BookColorInfo* GetBookInfo() const { return book_.get(); }  // null for ordinary colours
  void SetBookInfo(const BookColorInfo& info);

  // The record of layered files and effects. Read() throws when the stream ends early.
  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream);
  void WriteUnconverted(SWriteStream& stream) const;  // inks as they are kept
  void WriteInColorSpace(SWriteStream& stream, const ColorSpace& space) const;
  // Some records hold a colour a second time, converted. That is worked out anew when needed, so its bytes are skipped.
  static void ReadConvertedForm(SReadStream& stream);

  // The form of effect and fill descriptors. Reading keeps the colour when the dictionary's class is no colour model.
  Value WriteToDescriptor() const;
  void ReadFromDescriptor(const ValueDictionary& dictionary);

 private:
  ColorRecord record_;
  std::shared_ptr<const BookColorInfo> book_;
};

struct ColorWithAlpha {
  explicit ColorWithAlpha(NativeQuad pixel, uint8_t opacity = 255);

  Color color;
  uint8_t alpha;  // the pixel's, times the opacity
};

// Whether both colours give the same pixel in a colour space.
bool ColorsEqualInColorSpace(const Color& a, const Color& b, const ColorSpace& space);

}  // namespace Tamarind
