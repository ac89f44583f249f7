#include "html/builders/slice_image.h"

#include "foundation/exceptions.h"
#include "html/builders/embedded_object.h"
#include "html/hot_spots/image_map_markup.h"
#include "html/text/escaping.h"
#include "html/text/output_paths.h"
#include "html/tree/element_names.h"
#include "html/tree/link_target.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

namespace {

void SetName(UTreeElement& element, const std::u16string& name, const HTMLSettings& settings) {
  if (name.empty()) return;
  element.SetAttribute(Attribute::kName, name);
  if (settings.output_xhtml) element.SetAttribute(Attribute::kId, name);
}

// Answers the name of the browser's map, if the slice has one.
std::u16string AddImageMaps(const SliceImages& page, UTreeElement& parent, const Slice& slice,
                            const std::u16string& image_name) {
  ImageMapMarkup markup = MakeImageMapMarkup(page.context.GetImageDocData(), slice, page.settings, page.scripts);
  page.parts.server_map_text += markup.server_text;
  if (!markup.map) return {};
  const std::u16string name = page.make_unique_identifier(image_name + u"_Map");
  SetName(*markup.map, name, page.settings);
  const bool stands_here = page.settings.image_map_location == ImageMapLocation::kBody;
  (stands_here ? parent : page.parts.image_maps).GetChildren().push_back({std::move(*markup.map)});
  return name;
}

UTreeElement& AddServerMapLink(const SliceImages& page, UTreeElement& parent) {
  UTreeElement& link = parent.AppendElement(Tag::kA);
  link.SetAttribute(Attribute::kHref, MakeFileURL(page.server_map_name, page.settings));
  return link;
}

UTreeElement& AddImageElement(const SliceImages& page, UTreeElement& parent, const Slice& slice,
                              const StateImageRecord& file) {
  const HTMLSettings& settings = page.settings;
  const std::u16string map_name = AddImageMaps(page, parent, slice, file.js_name);
  const bool asks_server =
      !page.parts.server_map_text.empty() && page.context.GetImageDocData().GetSliceLists().HasUserSlice();
  UTreeElement& image = (asks_server ? AddServerMapLink(page, parent) : parent).AppendElement(Tag::kImg);

  const auto opening = page.images.find({slice, page.scripts.GetOpeningLook()});
  const std::u16string& url = opening == page.images.end() ? file.url : opening->second.url;
  if (!url.empty()) image.SetAttribute(Attribute::kSrc, url);
  image.SetAttribute(Attribute::kWidth, slice.GetBounds().Width());
  image.SetAttribute(Attribute::kHeight, slice.GetBounds().Height());
  SetName(image, file.js_name, settings);
  if (parent.GetName() == Tag::kA || asks_server || !map_name.empty()) image.SetAttribute(Attribute::kBorder, 0);
  if (settings.always_add_alt_attribute || settings.output_xhtml || slice.GetAltTag().IsNotEmpty())
    image.SetAttribute(Attribute::kAlt, EscapeHTMLText(slice.GetAltTag().UTF16()));
  if (!map_name.empty()) image.SetAttribute(Attribute::kUseMap, u'#' + map_name);
  if (asks_server) image.SetBareAttribute(Attribute::kIsMap);
  if (!settings.output_xhtml && !file.xmp_url.empty())
    image.SetAttribute(Attribute::kXmpMetaData, file.xmp_url);  // no attribute of XHTML
  return image;
}

}  // namespace

UTreeElement& SliceImages::AddSliceLink(UTreeElement& parent, const Slice& slice) const {
  MouseHandlers handlers = scripts.MakeHandlers(slice.GetSliceID());
  if (slice.GetMessage().IsNotEmpty()) {
    handlers.over.insert(0, u"window.status='" + EscapeApostrophes(slice.GetMessage().UTF16()) + u"'; ");
    handlers.out.insert(0, u"window.status=''; ");
  }
  if (handlers.IsEmpty() && slice.GetURL().IsEmpty()) return parent;
  UTreeElement& link = parent.AppendElement(Tag::kA);
  SetLinkTarget(link, slice.GetURL(), slice.GetTarget(), settings);
  handlers.PutInto(link);
  return link;
}

UTreeElement& SliceImages::AddSliceImage(UTreeElement& parent, const Slice& slice) const {
  const auto found = images.find({.slice = slice});
  NanoTrellis::Require(found != images.end());
  const StateImageRecord& file = found->second;
  if (IsEmbeddedObject(file)) return EmbedObject(parent, slice, file, settings, script_functions);
  return AddImageElement(*this, parent, slice, file);
}

}  // namespace Vireo
