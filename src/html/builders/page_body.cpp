#include "html/builders/page_body.h"

#include <algorithm>
#include <set>

#include "foundation/text/native_text.h"
#include "html/page/page_texts.h"
#include "html/page/side_files.h"
#include "html/text/escaping.h"
#include "html/text/output_paths.h"
#include "html/text/slice_label.h"
#include "html/tree/element_names.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

namespace {

void SetMarginsAndColor(UTreeElement& body, const CImageDocData& document, const HTMLSettings& settings) {
  std::u16string style;
  if (std::optional<std::u16string> color = MakeBackgroundColorText(document)) {
    if (settings.use_css)
      style = u"background-color:" + *color + u";";
    else
      body.SetAttribute(Attribute::kBgColor, *color);
  }
  if (settings.include_zero_margins && (settings.use_css || settings.output_xhtml)) {
    if (!style.empty()) style += u' ';
    style += u"margin-top: 0px; margin-bottom: 0px; margin-left: 0px; margin-right: 0px;";
  } else if (settings.include_zero_margins) {  // XHTML has none of these
    for (std::string_view margin :
         {Attribute::kLeftMargin, Attribute::kTopMargin, Attribute::kMarginWidth, Attribute::kMarginHeight})
      body.SetAttribute(margin, 0);
  }
  if (settings.use_css || !style.empty()) body.SetAttribute(Attribute::kStyle, style);
}

// The address of the image behind the page; empty when there is none.
std::u16string FindBackgroundURL(const CImageDocData& document, const HTMLSettings& settings,
                                 const StateImageTable& images, const FilePath& page) {
  if (IsBackgroundPage(document)) {
    auto is_slice = [](const auto& image) { return image.first.slice.GetSliceID() != kNoSlice; };
    auto found = std::ranges::find_if(images, is_slice);
    return found == images.end() ? u"" : found->second.url;
  }
  const HTMLBackgroundSettings& background = document.GetOutputSettings().background;
  FilePath path = FindBackgroundImage(background);
  if (path.IsEmpty())  // may be an address on the web
    return EscapeTypedURL(MakeLinkURL(background.image_path.UTF16(), settings));
  if (!settings.file_saving.copy_background)
    return MakeFileURL(NativeToWString(FindWayToPicture(page, path)), settings);
  auto copy = images.find(BackgroundFileKey());
  return copy == images.end() ? u"" : copy->second.url;
}

}  // namespace

bool IsBackgroundPage(const CImageDocData& document) {
  return document.GetOutputSettings().background.use_image_as_background &&
         document.GetSliceLists().CountSlices(SliceDepth::kAll) <= 1 && !document.HasRollovers();
}

void SetBodyAttributes(UTreeElement& body, const CImageDocData& document, const HTMLSettings& settings,
                       const StateImageTable& images, const FilePath& page) {
  SetMarginsAndColor(body, document, settings);
  std::u16string background = FindBackgroundURL(document, settings, images, page);
  if (!background.empty()) body.SetAttribute(Attribute::kBackground, background);
}

void PreloadOnLoad(UTreeElement& body) { body.SetAttribute(Attribute::kOnLoad, u"preloadImages();"); }

void PlaceImageMaps(UTreeElement& body, const UTreeElement& maps, ImageMapLocation location) {
  (location == ImageMapLocation::kTop ? PrependChildCopies : AppendChildCopies)(maps, body);
}

std::u16string MakeNameForComments(const TargetGenerationContext& context, const std::vector<SliceID>& selected) {
  std::set<std::u16string> labels;
  for (SliceID id : selected) labels.insert(GetSliceLabel(context.GetImageDocData(), id));
  std::u16string name = context.GetFileName();
  for (const std::u16string& label : labels) name += (label == *labels.begin() ? u" - Slices: " : u", ") + label;
  return name;
}

void MarkSlices(UTreeElement& body, std::u16string_view name, const HTMLSettings& settings) {
  UTreeElement::Children& children = body.GetChildren();
  auto is_element = [](const UTreeNode& child) { return child.AsElement() != nullptr; };
  auto first = std::ranges::find_if(children, is_element);
  if (first == children.end()) return;
  auto behind_last = std::find_if(children.rbegin(), children.rend(), is_element).base();
  body.InsertText(first, MakeComment(u"Coppice Slices (" + std::u16string(name) + u")", settings));
  body.InsertText(behind_last, MakeComment(u"End Coppice Slices", settings));
}

}  // namespace Vireo
