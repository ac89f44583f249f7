/*
 * Decides from one switch, the wish for sRGB, which colours and which ICC profile the pictures
 * get. With it on, pixels are converted and page colours pass unchanged; with it off, pixels keep
 * the document's colours and page colours are converted instead. All four functions must read the
 * switch alike, or the pixels and their profile would disagree.
 */
#include "optimise/targets/sources/output_profile.h"

#include "imaging/colors/srgb_choice.h"
#include "imaging/persistence/image_resources.h"
#include "webdoc/image_doc_data.h"

namespace {

platform::ColorProfile GetDocumentProfile(const CImageDocData& document) {
  return platform::ColorProfile(document.GetImageResources().GetData(ResourceID::kColorProfile).GetBytes());
}

}  // namespace

platform::SRGBTransform MakeOutputTransform(const CImageDocData& document) {
  // The empty profile stands for the case in which the pixels keep the document's colours.
  return platform::SRGBTransform(IsConvertToSRGBOn() ? GetDocumentProfile(document) : platform::ColorProfile());
}

MemBlockRef GetOutputProfile(const CImageDocData& document) {
  const platform::ColorProfile profile = GetDocumentProfile(document);
  // Tested before the switch, so a document without a profile gets none even when sRGB is wanted.
  if (profile.IsNone()) return nullptr;
  return NewMemBlockFromBytes(IsConvertToSRGBOn() ? platform::ColorProfile::SRGB().GetBytes() : profile.GetBytes());
}

NativeQuad FitPageColor(NativeQuad color, const CImageDocData& document) {
  if (IsConvertToSRGBOn()) return color;
  const auto [red, green, blue] =
      platform::ConvertFromSRGB({color.red, color.green, color.blue}, GetDocumentProfile(document));
  return {.blue = blue, .green = green, .red = red, .alpha = color.alpha};
}

NativeQuad MakePageColor(NativeQuad color, const CImageDocData& document) {
  // The reverse of FitPageColor: pictures converted to sRGB already have page colours.
  if (!IsConvertToSRGBOn())
    platform::SRGBTransform(GetDocumentProfile(document)).Convert(&color.red, &color.green, &color.blue, 1);
  return color;
}
