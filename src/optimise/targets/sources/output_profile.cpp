#include "optimise/targets/sources/output_profile.h"

#include "imaging/colors/srgb_choice.h"
#include "imaging/persistence/image_resources.h"
#include "webdoc/image_doc_data.h"

platform::SRGBTransform MakeOutputTransform(const CImageDocData& document) {
  if (!IsConvertToSRGBOn()) return platform::SRGBTransform({});
  return platform::SRGBTransform(
      platform::ColorProfile(document.GetImageResources().GetData(ResourceID::kColorProfile).GetBytes()));
}

MemBlockRef GetOutputProfile(const CImageDocData& document) {
  // Without a profile of their own the pixels stay as they are, and count as sRGB.
  if (IsConvertToSRGBOn()) return NewMemBlockFromBytes(platform::ColorProfile::SRGB().GetBytes());
  const std::vector<uint8_t> bytes = document.GetImageResources().GetData(ResourceID::kColorProfile).GetBytes();
  return bytes.empty() ? nullptr : NewMemBlockFromBytes(bytes);
}

NativeQuad FitPageColor(NativeQuad color, const CImageDocData& document) {
  if (IsConvertToSRGBOn()) return color;
  const platform::ColorProfile profile(document.GetImageResources().GetData(ResourceID::kColorProfile).GetBytes());
  const auto [red, green, blue] = platform::ConvertFromSRGB({color.red, color.green, color.blue}, profile);
  return {.blue = blue, .green = green, .red = red, .alpha = color.alpha};
}
