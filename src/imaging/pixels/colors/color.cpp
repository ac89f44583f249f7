#include "imaging/pixels/colors/color.h"

#include <algorithm>

#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

// A component as kept, which for ink and Lab is signed.
int32_t Signed(uint16_t component) { return int16_t(component); }

uint16_t InkTo16Bit(uint16_t ink) {
  return uint16_t(((10000 - std::clamp(Signed(ink), 0, 10000)) * 65535 + 5000) / 10000);
}
uint16_t InkFrom16Bit(uint16_t light) { return uint16_t(10000 - (light * 10000 + 32768) / 65535); }

uint16_t LightnessTo16Bit(uint16_t lightness) {
  return uint16_t((std::clamp(Signed(lightness), 0, 10000) * 65535 + 5000) / 10000);
}
uint16_t LightnessFrom16Bit(uint16_t lightness) { return uint16_t((lightness * 10000 + 32768) / 65535); }

uint16_t LabAxisTo16Bit(uint16_t axis) {
  return uint16_t((std::clamp(Signed(axis), -12800, 12800) * 65535 + 838860800) / 25600);
}
uint16_t LabAxisFrom16Bit(uint16_t axis) { return uint16_t((axis * 25600 + 32768) / 65535 - 12800); }

uint8_t To8Bit(uint16_t value) { return uint8_t((value * 255u + 32768) / 65535); }

}  // namespace

Color::Color(uint8_t red, uint8_t green, uint8_t blue)
    : record_{ColorCode::kRGB, {uint16_t(red * 257), uint16_t(green * 257), uint16_t(blue * 257), 0}} {}

bool operator==(const Color& a, const Color& b) {
  if (a.record_ != b.record_) return false;
  return a.book_ == b.book_ || (a.book_ && b.book_ && *a.book_ == *b.book_);
}

void Color::Set(const ColorRecord& record) {
  if (record == record_) return;
  record_ = record;
  book_.reset();
}

ColorRecord Color::Get16Bit() const {
  const auto& c = record_.components;
  switch (record_.code) {
    case ColorCode::kCMYK:
      return {record_.code, {InkTo16Bit(c[0]), InkTo16Bit(c[1]), InkTo16Bit(c[2]), InkTo16Bit(c[3])}};
    case ColorCode::kGray:
    case ColorCode::kInk:
      return {record_.code, {InkTo16Bit(c[0]), 0, 0, 0}};
    case ColorCode::kLab:
      return {record_.code, {LightnessTo16Bit(c[0]), LabAxisTo16Bit(c[1]), LabAxisTo16Bit(c[2]), 0}};
    default:
      return record_;
  }
}

void Color::SetFrom16Bit(const ColorRecord& record) {
  const auto& c = record.components;
  switch (record.code) {
    case ColorCode::kCMYK:
      return Set({record.code, {InkFrom16Bit(c[0]), InkFrom16Bit(c[1]), InkFrom16Bit(c[2]), InkFrom16Bit(c[3])}});
    case ColorCode::kGray:
    case ColorCode::kInk:
      return Set({record.code, {InkFrom16Bit(c[0]), 0, 0, 0}});
    case ColorCode::kLab:
      return Set({record.code, {LightnessFrom16Bit(c[0]), LabAxisFrom16Bit(c[1]), LabAxisFrom16Bit(c[2]), 0}});
    default:
      return Set(record);
  }
}

Color Color::ConvertTo(ColorCode code) const {
  if (code == record_.code) return *this;
  Color result;
  result.SetFrom16Bit(ConvertColorRecord(Get16Bit(), code));
  return result;
}

std::array<uint8_t, 3> Color::GetRGB8() const {
  const auto rgb = ConvertTo(ColorCode::kRGB).record_.components;
  return {uint8_t(rgb[0] >> 8), uint8_t(rgb[1] >> 8), uint8_t(rgb[2] >> 8)};
}

std::array<uint8_t, 4> Color::GetCMYK8() const {
  const auto cmyk = ConvertTo(ColorCode::kCMYK).Get16Bit().components;
  return {To8Bit(cmyk[0]), To8Bit(cmyk[1]), To8Bit(cmyk[2]), To8Bit(cmyk[3])};
}

uint8_t Color::GetGray8() const {
  if (record_.code == ColorCode::kGray) return To8Bit(Get16Bit().components[0]);
  const auto rgb = GetRGB8();
  return uint8_t(Luminance(rgb[0], rgb[1], rgb[2]));
}

std::array<uint8_t, 3> Color::GetLab8() const {
  const auto lab = ConvertTo(ColorCode::kLab).record_.components;
  return {Clamp8(Signed(lab[0]) * 255 / 10000), Clamp8(Signed(lab[1]) / 100 + 128), Clamp8(Signed(lab[2]) / 100 + 128)};
}

NativeQuad Color::GetNativeQuadPixel() const {
  const auto rgb = GetRGB8();
  return {rgb[2], rgb[1], rgb[0], 255};
}

void Color::SetBookInfo(const BookColorInfo& info) {
  if (info != (book_ ? *book_ : BookColorInfo())) book_ = std::make_shared<const BookColorInfo>(info);
}

ColorWithAlpha::ColorWithAlpha(NativeQuad pixel, uint8_t opacity) : color(pixel), alpha(Mul8(pixel.alpha, opacity)) {}

bool ColorsEqualInColorSpace(const Color& a, const Color& b, const ColorSpace& space) {
  const PixelImageTile a_pixel(a, &space, false), b_pixel(b, &space, false);
  for (int i = 0; i < space.GetChannelCount(); ++i) {
    if (*a_pixel.GetPlane(i) != *b_pixel.GetPlane(i)) return false;
  }
  return true;
}

}  // namespace Tamarind
