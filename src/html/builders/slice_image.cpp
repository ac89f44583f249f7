#include "html/builders/slice_image.h"

#include "foundation/exceptions.h"
#include "foundation/text/text_editing.h"
#include "html/text/escaping.h"
#include "html/tree/element_names.h"

namespace Vireo {

namespace {

// XHTML allows neither blanks nor most marks in the names of windows.
std::u16string MakeTargetText(std::u16string target, const HTMLSettings& settings) {
  if (settings.output_xhtml)
    for (char16_t mark : std::u16string_view(u" !\"#$%&'()*+,/;<=>?@[\\]^`{|}~"))
      target = ReplaceChar(target, mark, u'_');
  return EscapeHTMLText(target);
}

// Returns the link, or `parent` for a slice that has none.
UTreeElement& AddSliceLink(UTreeElement& parent, const Slice& slice, const HTMLSettings& settings) {
  if (slice.GetURL().IsEmpty() && slice.GetMessage().IsEmpty()) return parent;
  UTreeElement& link = parent.AppendElement(Tag::kA);
  link.SetAttribute(Attribute::kHref, slice.GetURL().IsEmpty() ? u"#" : EscapeTypedURL(slice.GetURL().UTF16()));
  if (slice.GetTarget().IsNotEmpty())
    link.SetAttribute(Attribute::kTarget, MakeTargetText(slice.GetTarget().UTF16(), settings));
  if (slice.GetMessage().IsNotEmpty()) {
    std::u16string message = EscapeApostrophes(slice.GetMessage().UTF16());
    link.SetAttribute(Attribute::kOnMouseOver, EscapeHandler(u"window.status='" + message + u"';  return true;"));
    link.SetAttribute(Attribute::kOnMouseOut, u"window.status='';  return true;");
  }
  return link;
}

}  // namespace

void AddSliceImage(UTreeElement& parent, const Slice& slice, const StateImageTable& images,
                   const HTMLSettings& settings) {
  auto found = images.find({.slice = slice});
  NanoTrellis::Require(found != images.end());
  const StateImageRecord& file = found->second;

  UTreeElement& holder = AddSliceLink(parent, slice, settings);
  UTreeElement& image = holder.AppendElement(Tag::kImg);
  image.SetAttribute(Attribute::kSrc, file.url);
  image.SetAttribute(Attribute::kWidth, slice.GetBounds().Width());
  image.SetAttribute(Attribute::kHeight, slice.GetBounds().Height());
  if (&holder != &parent) image.SetAttribute(Attribute::kBorder, 0);
  if (settings.always_add_alt_attribute || settings.output_xhtml || slice.GetAltTag().IsNotEmpty())
    image.SetAttribute(Attribute::kAlt, EscapeHTMLText(slice.GetAltTag().UTF16()));
  if (settings.output_xhtml)
    image.SetAttribute(Attribute::kId, file.js_name);
  else if (!file.xmp_url.empty())
    image.SetAttribute(Attribute::kXmpMetaData, file.xmp_url);  // no attribute of XHTML
}

}  // namespace Vireo
