#include "metadata/xmp/document_properties.h"

#include <span>

#include "imaging/colour/srgb_converter.h"
#include "imaging/core/image/image.h"
#include "imaging/core/pixels/color_space.h"
#include "imaging/persistence/image_resources.h"
#include "metadata/fraction_text.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "webdoc/image_doc_data.h"

using NanoTrellis::UnicodeString;

namespace {

struct TextProperty {
  DocText text;
  std::string_view name;
};

// Those that a document takes back come first.
constexpr size_t kSharedCount = 3;
constexpr TextProperty kTextProperties[] = {
    {DocText::kCopyright, "Copyright"},
    {DocText::kCaption, "Caption"},
    {DocText::kTitle, "Title"},
    {DocText::kCaptionWriter, "CaptionWriter"},
    {DocText::kHeadline, "Headline"},
    {DocText::kInstructions, "Instructions"},
    {DocText::kAuthor, "Author"},
    {DocText::kAuthorsPosition, "AuthorsPosition"},
    {DocText::kCredit, "Credit"},
    {DocText::kSource, "Source"},
    {DocText::kDateCreated, "DateCreated"},
    {DocText::kCity, "City"},
    {DocText::kState, "State"},
    {DocText::kCountry, "Country"},
    {DocText::kTransmissionReference, "TransmissionReference"},
    {DocText::kCategory, "Category"},
};

// Editors keep resolutions less exactly than this, so that 118.11 isn't taken for something else.
constexpr uint32_t kResolutionSteps = 10'000;

// Whether the pictures that are saved show their colours as sRGB does. Without a profile RGB counts as such.
bool IsSavedAsSRGB(const CImageDocData& document) {
  if (IsConvertToSRGBOn()) return true;
  const std::vector<uint8_t> profile = document.GetImageResources().GetData(ResourceID::kColorProfile).GetBytes();
  if (profile.empty()) return document.GetImage().GetColorSpace()->GetImageMode() == Tamarind::ImageMode::kRGB;
  return platform::ColorProfile(profile) == platform::ColorProfile::SRGB();
}

}  // namespace

XmpObject MakeXmpOfTexts(const CImageDocData& document) {
  XmpObject xmp;
  for (const auto& [text, name] : kTextProperties) xmp.SetText(XmpSchema::kEditor, name, document.GetText(text).UTF8());
  // The title in the file information, where there is one, is meant for the picture; the other one is the page's.
  if (const UnicodeString& title = document.GetText(DocText::kFileInfoTitle); title.IsNotEmpty())
    xmp.SetText(XmpSchema::kEditor, "Title", title.UTF8());
  return xmp;
}

void ReadTextsFromXmp(const XmpObject& xmp, CImageDocData& document) {
  for (const auto& [text, name] : std::span(kTextProperties).first(kSharedCount))
    if (const XmpValue* value = xmp.Find(XmpSchema::kEditor, name))
      document.SetText(text, UnicodeString(value->GetMainText()));
}

void UpdateXmpOfPicture(const CImageDocData& document, XmpObject& xmp) {
  const CImage& image = document.GetImage();
  const size_t samples = size_t(image.GetColorSpace()->GetChannelCount());
  xmp.SetText(XmpSchema::kEXIF, "PixelXDimension", std::to_string(image.GetWidth()));
  xmp.SetText(XmpSchema::kEXIF, "PixelYDimension", std::to_string(image.GetHeight()));
  xmp.SetText(XmpSchema::kEXIF, "ColorSpace", IsSavedAsSRGB(document) ? "1" : "65535");
  xmp.SetText(XmpSchema::kTIFF, "SamplesPerPixel", std::to_string(samples));
  xmp.Set(XmpSchema::kTIFF, "BitsPerSample", {XmpForm::kOrderedList, std::vector<XmpValue>(samples, XmpValue("8"))});
  xmp.SetText(XmpSchema::kTIFF, "XResolution", MakeFractionText(image.GetHorizontalResolution(), kResolutionSteps));
  xmp.SetText(XmpSchema::kTIFF, "YResolution", MakeFractionText(image.GetVerticalResolution(), kResolutionSteps));
  xmp.SetText(XmpSchema::kTIFF, "ResolutionUnit", "2");  // pixels an inch
}
