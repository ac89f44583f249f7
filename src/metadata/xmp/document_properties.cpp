#include "metadata/xmp/document_properties.h"

#include <span>

#include "framework/core/framework_host.h"
#include "imaging/colors/srgb_choice.h"
#include "imaging/core/image/image.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/pixels/colors/color_space.h"
#include "metadata/fraction_text.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_identifiers.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "platform/text/text_cutting.h"
#include "webdoc/image_doc_data.h"

using NanoTrellis::UnicodeString;

namespace {

struct TextProperty {
  DocText text;
  std::string_view name;
};

// The texts that a document takes back come first.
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

bool Lacks(const XmpObject& xmp, std::string_view schema, std::string_view name) {
  return xmp.GetText(schema, name).empty();
}

void CompleteIdentifiers(XmpObject& xmp) {
  XmpObject& parent = xmp.EditFields(XmpSchema::kMedia, "DerivedFrom");
  if (Lacks(parent, XmpSchema::kResource, "instanceID"))
    parent.SetText(XmpSchema::kResource, "instanceID", NewInstanceID());
  if (Lacks(xmp, XmpSchema::kMedia, "DocumentID")) xmp.SetText(XmpSchema::kMedia, "DocumentID", NewDocumentID());
  if (Lacks(xmp, XmpSchema::kMedia, "VersionID")) xmp.SetInteger(XmpSchema::kMedia, "VersionID", 1);
}

void CompleteOrigin(XmpObject& xmp) {
  if (Lacks(xmp, XmpSchema::kBasic, "CreatorTool")) SetCreatorTool(xmp);
  if (Lacks(xmp, XmpSchema::kBasic, "CreateDate")) SetCreateDateNow(xmp);
  if (Lacks(xmp, XmpSchema::kBasic, "Format")) SetFormat(xmp, "image/x-vandel");
}

void DescribeSamples(const CImage& image, XmpObject& xmp) {
  const int32_t samples = image.GetColorSpace()->GetChannelCount();
  xmp.SetInteger(XmpSchema::kTIFF, "SamplesPerPixel", samples);
  xmp.Set(XmpSchema::kTIFF, "BitsPerSample",
          {XmpForm::kOrderedList, std::vector<XmpValue>(size_t(samples), XmpValue("8"))});
}

void DescribePicture(const CImageDocData& document, XmpObject& xmp) {
  const CImage& image = document.GetImage();
  xmp.SetInteger(XmpSchema::kEXIF, "PixelXDimension", image.GetWidth());
  xmp.SetInteger(XmpSchema::kEXIF, "PixelYDimension", image.GetHeight());
  xmp.SetText(XmpSchema::kEXIF, "ColorSpace", IsSavedAsSRGB(document) ? "1" : "65535");
  xmp.SetText(XmpSchema::kTIFF, "XResolution", MakeFractionText(image.GetHorizontalResolution(), kResolutionSteps));
  xmp.SetText(XmpSchema::kTIFF, "YResolution", MakeFractionText(image.GetVerticalResolution(), kResolutionSteps));
  xmp.SetText(XmpSchema::kTIFF, "ResolutionUnit", "2");  // pixels an inch
}

}  // namespace

XmpObject MakeXmpOfTexts(const CImageDocData& document, bool full) {
  XmpObject xmp;
  for (const auto& [text, name] : std::span(kTextProperties).first(full ? std::size(kTextProperties) : kSharedCount))
    xmp.SetText(XmpSchema::kEditor, name, document.GetText(text).UTF8());
  // The title in the file information, where there is one, is meant for the picture; the other one is the page's.
  if (const UnicodeString& title = document.GetText(DocText::kFileInfoTitle); full && title.IsNotEmpty())
    xmp.SetText(XmpSchema::kEditor, "Title", title.UTF8());
  const std::string keywords = full ? document.GetText(DocText::kKeywords).UTF8() : "";
  size_t count = 0;
  for (std::string_view rest = keywords; !rest.empty();)
    if (const std::string_view keyword = platform::TakeUpTo(rest, '\n'); !keyword.empty())
      xmp.SetArrayItemBySelector(XmpSchema::kDublinCore, "subject", keyword, count++, XmpForm::kList);
  return xmp;
}

void ReadTextsFromXmp(const XmpObject& xmp, CImageDocData& document, const XmpObject& known) {
  for (const auto& [text, name] : std::span(kTextProperties).first(kSharedCount)) {
    const XmpValue* value = xmp.Find(XmpSchema::kEditor, name);
    const XmpValue* old = known.Find(XmpSchema::kEditor, name);
    if (value && (!old || old->text != value->text)) document.SetText(text, UnicodeString(value->text));
  }
}

void RefreshImageProperties(XmpObject& xmp, const CImageDocData& document) {
  CompleteIdentifiers(xmp);
  DescribeSamples(document.GetImage(), xmp);
  const XmpObject before = xmp;
  DescribePicture(document, xmp);
  CompleteOrigin(xmp);
  if (xmp == before) return;
  const std::string now = GetCurrentXmpDate();
  xmp.SetText(XmpSchema::kBasic, "MetadataDate", now);
  xmp.SetText(XmpSchema::kBasic, "ModifyDate", now);
}

void SetCreateDateNow(XmpObject& xmp) { xmp.SetText(XmpSchema::kBasic, "CreateDate", GetCurrentXmpDate()); }
void SetCreatorTool(XmpObject& xmp) { xmp.SetText(XmpSchema::kBasic, "CreatorTool", GetPluginDisplayName().UTF8()); }
void SetFormat(XmpObject& xmp, std::string_view mime_type) { xmp.SetText(XmpSchema::kBasic, "Format", mime_type); }
