#include "host/documents/color_conversion.h"

#include <lcms2.h>

#include <algorithm>
#include <cmath>
#include <future>
#include <memory>

#include "platform/memory.h"

namespace {

struct CloseProfile {
  void operator()(void* profile) const { cmsCloseProfile(profile); }
};
using Profile = std::unique_ptr<void, CloseProfile>;

struct DeleteTransform {
  void operator()(void* transform) const { cmsDeleteTransform(transform); }
};
using Transform = std::unique_ptr<void, DeleteTransform>;

Transform MakeTransform(const Profile& source, cmsUInt32Number source_format, cmsUInt32Number destination_format,
                        cmsUInt32Number flags = cmsFLAGS_COPY_ALPHA) {
  const Profile srgb(cmsCreate_sRGBProfile());
  if (!source || !srgb) return nullptr;
  return Transform(cmsCreateTransform(source.get(), source_format, srgb.get(), destination_format,
                                      INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_BLACKPOINTCOMPENSATION | flags));
}

Profile OpenProfile(const Picture& picture, cmsColorSpaceSignature space) {
  if (picture.profile.empty()) return nullptr;
  Profile profile(cmsOpenProfileFromMem(picture.profile.data(), cmsUInt32Number(picture.profile.size())));
  return profile && cmsGetColorSpace(profile.get()) == space ? std::move(profile) : nullptr;
}

// One row at a time, since lcms counts pixels in 32 bits.
void Apply(const Transform& transform, Picture& picture) {
  for (int y = 0; y < picture.height; ++y)
    cmsDoTransform(transform.get(), picture.Row(y), picture.Row(y), cmsUInt32Number(picture.width));
}

uint8_t ToByte(uint16_t sample) { return uint8_t((sample * 255u + 32895) >> 16); }

// Colours without a usable profile count as sRGB, and alpha has none.
void ConvertDeepRow(const Transform& transform, const uint16_t* samples, uint8_t* row, int width) {
  std::transform(samples, samples + size_t(width) * 4, row, ToByte);
  if (transform) cmsDoTransform(transform.get(), samples, row, cmsUInt32Number(width));
}

uint8_t TakeInk(uint8_t color, uint8_t black) { return uint8_t((color * black + 127) / 255); }

// Many programs write these numbers into every file, and mean sRGB by them.
bool IsMeantAsSRGB(double gamma, const Primaries& primaries) {
  const auto is_near = [](Chromaticity a, Chromaticity b) { return std::hypot(a.x - b.x, a.y - b.y) < 0.01; };
  return std::abs(gamma - 2.2) < 0.05 && std::ranges::equal(primaries, kSRGBPrimaries, is_near);
}

}  // namespace

std::vector<uint8_t> MakeProfile(double gamma, const Primaries& primaries) {
  if (IsMeantAsSRGB(gamma, primaries)) return {};
  const auto to_xyY = [&](size_t i) { return cmsCIExyY{primaries[i].x, primaries[i].y, 1}; };
  const cmsCIExyY white = to_xyY(0);
  const cmsCIExyYTRIPLE colors = {to_xyY(1), to_xyY(2), to_xyY(3)};
  const std::unique_ptr<cmsToneCurve, decltype(&cmsFreeToneCurve)> curve(cmsBuildGamma(nullptr, gamma),
                                                                         cmsFreeToneCurve);
  cmsToneCurve* const curves[] = {curve.get(), curve.get(), curve.get()};
  const Profile profile(curve ? cmsCreateRGBProfile(&white, &colors, curves) : nullptr);
  cmsUInt32Number size = 0;
  if (!profile || !cmsSaveProfileToMem(profile.get(), nullptr, &size)) return {};
  std::vector<uint8_t> bytes(size);
  cmsSaveProfileToMem(profile.get(), bytes.data(), &size);
  // The same picture gives the same bytes on every day.
  constexpr uint8_t kDate[] = {2000 >> 8, 2000 & 255, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0};
  constexpr ptrdiff_t kDateOffset = 24;
  std::ranges::copy(kDate, bytes.begin() + kDateOffset);
  return bytes;
}

void ConvertToSRGB(Picture& picture) {
  const Profile profile = OpenProfile(picture, cmsSigRgbData);
  if (const Transform transform = MakeTransform(profile, TYPE_RGBA_8, TYPE_RGBA_8)) Apply(transform, picture);
  picture.profile.clear();
}

void DropForeignProfile(Picture& picture) {
  if (!OpenProfile(picture, cmsSigRgbData)) picture.profile.clear();
}

void ConvertGrayToSRGB(Picture& picture) {
  const Profile profile = OpenProfile(picture, cmsSigGrayData);
  picture.profile.clear();
  const Transform transform = MakeTransform(profile, TYPE_GRAY_8, TYPE_RGB_8);
  if (!transform) return;
  uint8_t levels[256];
  uint8_t colors[256][3];
  for (int i = 0; i < 256; ++i) levels[i] = uint8_t(i);
  cmsDoTransform(transform.get(), levels, colors, 256);
  for (size_t i = 0; i < picture.rgba.size(); i += 4) std::copy_n(colors[picture.rgba[i]], 3, &picture.rgba[i]);
}

void ConvertDeepToSRGB(std::span<const uint16_t> samples, bool is_gray, Picture& picture) {
  constexpr cmsUInt32Number kFirstOfFour = COLORSPACE_SH(PT_GRAY) | CHANNELS_SH(1) | EXTRA_SH(3) | BYTES_SH(2);
  const Profile profile = OpenProfile(picture, is_gray ? cmsSigGrayData : cmsSigRgbData);
  picture.profile.clear();
  // The library's shortcuts are wrong by up to three levels of eight bits.
  const Transform transform =
      MakeTransform(profile, is_gray ? kFirstOfFour : TYPE_RGBA_16, TYPE_RGBA_8, cmsFLAGS_NOOPTIMIZE);
  const int threads = platform::GetThreadCount();
  std::vector<std::future<void>> bands;
  for (int band = 0; band < threads; ++band)
    bands.push_back(std::async(std::launch::async | std::launch::deferred, [&, band] {
      for (int y = band; y < picture.height; y += threads)
        ConvertDeepRow(transform, &samples[size_t(y) * size_t(picture.width) * 4], picture.Row(y), picture.width);
    }));
  for (std::future<void>& band : bands) band.get();
}

void ConvertInksToSRGB(Picture& picture) {
  const Profile profile = OpenProfile(picture, cmsSigCmykData);
  picture.profile.clear();
  if (const Transform transform = MakeTransform(profile, TYPE_CMYK_8_REV, TYPE_RGBA_8)) {
    Apply(transform, picture);
  } else {
    for (size_t i = 0; i < picture.rgba.size(); i += 4)
      for (size_t c = 0; c < 3; ++c) picture.rgba[i + c] = TakeInk(picture.rgba[i + c], picture.rgba[i + 3]);
  }
  for (size_t i = 3; i < picture.rgba.size(); i += 4) picture.rgba[i] = 255;
}

void ConvertInks(std::span<uint8_t> colors) {
  for (size_t i = 0; i + 4 <= colors.size(); i += 4) {
    uint8_t* color = &colors[i];
    const uint8_t black = color[3];
    for (int c = 3; c > 0; --c) color[c] = TakeInk(color[c - 1], black);
    color[0] = 0;
  }
}

void ConvertLab(std::span<uint8_t> colors) {
  const Profile lab(cmsCreateLab4Profile(nullptr));
  const Transform transform = MakeTransform(lab, TYPE_ALab_8, TYPE_ARGB_8);
  if (transform) cmsDoTransform(transform.get(), colors.data(), colors.data(), cmsUInt32Number(colors.size() / 4));
}
