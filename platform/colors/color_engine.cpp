#include "platform/colors/color_engine.h"

#include <lcms2.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace platform {

namespace {

struct CloseProfile {
  void operator()(void* profile) const { cmsCloseProfile(profile); }
};
using OpenProfile = std::unique_ptr<void, CloseProfile>;

OpenProfile Open(std::span<const uint8_t> icc) {
  return OpenProfile(icc.empty() ? nullptr : cmsOpenProfileFromMem(icc.data(), cmsUInt32Number(icc.size())));
}

std::shared_ptr<void> MakeTransform(const OpenProfile& source, uint32_t source_format, const OpenProfile& destination,
                                    uint32_t destination_format) {
  if (!source || !destination) return nullptr;
  void* transform =
      cmsCreateTransform(source.get(), source_format, destination.get(), destination_format,
                         INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_BLACKPOINTCOMPENSATION | cmsFLAGS_NOCACHE);
  return transform ? std::shared_ptr<void>(transform, cmsDeleteTransform) : nullptr;
}

// The engine dates a new profile with the current time, which would make every exported file another one.
constexpr size_t kCreationDate = 24;  // six 16-bit numbers, the year first
constexpr std::array<uint8_t, 12> kFixedDate = {0x07, 0xE8, 0, 1, 0, 1};

std::vector<uint8_t> MakeSRGB() {
  const OpenProfile profile(cmsCreate_sRGBProfile());
  cmsUInt32Number size = 0;
  if (!profile || !cmsSaveProfileToMem(profile.get(), nullptr, &size)) return {};
  std::vector<uint8_t> icc(size);
  if (!cmsSaveProfileToMem(profile.get(), icc.data(), &size)) return {};
  std::copy(kFixedDate.begin(), kFixedDate.end(), icc.begin() + kCreationDate);
  return icc;
}

// Colours spread over the whole cube, as an observer sees them.
constexpr int kSteps = 5;
using SampleColors = std::array<cmsCIELab, kSteps * kSteps * kSteps>;

bool MeasureColors(std::span<const uint8_t> icc, SampleColors& colors) {
  const std::shared_ptr<void> transform =
      MakeTransform(Open(icc), TYPE_RGB_8, OpenProfile(cmsCreateLab4Profile(nullptr)), TYPE_Lab_DBL);
  if (!transform) return false;
  for (int i = 0; i < int(colors.size()); ++i) {
    const auto level = [](int step) { return uint8_t(step % kSteps * 255 / (kSteps - 1)); };
    const uint8_t rgb[] = {level(i), level(i / kSteps), level(i / kSteps / kSteps)};
    cmsDoTransform(transform.get(), rgb, &colors[size_t(i)], 1);
  }
  return true;
}

constexpr double kVisibleDifference = 1;  // the smallest distance that people notice

}  // namespace

ColorProfile::ColorProfile(std::span<const uint8_t> icc) {
  const OpenProfile profile = Open(icc);
  if (!profile || cmsGetColorSpace(profile.get()) != cmsSigRgbData) return;
  icc_ = std::make_shared<const std::vector<uint8_t>>(icc.begin(), icc.end());
}

ColorProfile ColorProfile::SRGB() {
  static const ColorProfile srgb(MakeSRGB());
  return srgb;
}

std::span<const uint8_t> ColorProfile::GetBytes() const {
  return icc_ ? std::span<const uint8_t>(*icc_) : std::span<const uint8_t>();
}

bool operator==(const ColorProfile& a, const ColorProfile& b) {
  if (a.icc_ == b.icc_) return true;
  if (!a.icc_ || !b.icc_) return false;
  if (*a.icc_ == *b.icc_) return true;
  SampleColors of_a, of_b;
  if (!MeasureColors(*a.icc_, of_a) || !MeasureColors(*b.icc_, of_b)) return false;
  return std::equal(of_a.begin(), of_a.end(), of_b.begin(), [](const cmsCIELab& first, const cmsCIELab& second) {
    return cmsDeltaE(&first, &second) < kVisibleDifference;
  });
}

std::array<uint8_t, 3> ConvertFromSRGB(std::array<uint8_t, 3> color, const ColorProfile& destination) {
  const std::shared_ptr<void> transform =
      MakeTransform(Open(ColorProfile::SRGB().GetBytes()), TYPE_RGB_8, Open(destination.GetBytes()), TYPE_RGB_8);
  if (transform) cmsDoTransform(transform.get(), color.data(), color.data(), 1);
  return color;
}

SRGBTransform::SRGBTransform(const ColorProfile& source) {
  if (source.IsNone() || source == ColorProfile::SRGB()) return;
  transform_ = MakeTransform(Open(source.GetBytes()), TYPE_RGB_8, Open(ColorProfile::SRGB().GetBytes()), TYPE_RGB_8);
}

void SRGBTransform::Convert(uint8_t* red, uint8_t* green, uint8_t* blue, size_t count) const {
  if (!transform_) return;
  constexpr size_t kRun = 1024;
  uint8_t pixels[kRun * 3];
  for (size_t start = 0; start < count; start += kRun) {
    const size_t run = std::min(kRun, count - start);
    for (size_t i = 0; i < run; ++i) {
      pixels[i * 3] = red[start + i];
      pixels[i * 3 + 1] = green[start + i];
      pixels[i * 3 + 2] = blue[start + i];
    }
    cmsDoTransform(transform_.get(), pixels, pixels, cmsUInt32Number(run));
    for (size_t i = 0; i < run; ++i) {
      red[start + i] = pixels[i * 3];
      green[start + i] = pixels[i * 3 + 1];
      blue[start + i] = pixels[i * 3 + 2];
    }
  }
}

}  // namespace platform
