#include "html/builders/embedded_object.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "foundation/text/number_format.h"
#include "html/text/escaping.h"
#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "platform/text/ascii.h"

namespace Vireo {

namespace {

std::u16string SizeText(int32_t pixels) { return NativeToWString(NumberFormatter("%04u").FormatInteger(pixels)); }

// Writes the attributes of an element twice: into it, and as markup.
class EmbedWriter {
 public:
  explicit EmbedWriter(UTreeElement& element) : element_(element) {}

  void AddSizes(const GRect& bounds) {
    element_.SetAttribute(Attribute::kWidth, bounds.Width());
    element_.SetAttribute(Attribute::kHeight, bounds.Height());
    markup_ += u"width=" + SizeText(bounds.Width()) + u"  height=" + SizeText(bounds.Height()) + u"  ";
  }

  // `text` is escaped already.
  void Add(std::string_view name, const std::u16string& text) {
    element_.SetAttribute(name, text);
    const bool is_plain = !text.empty() && std::ranges::all_of(text, [](char16_t unit) {
      return unit == u'/' || unit == u'.' || unit == u'-' || unit == u'_' || platform::IsASCIILetterOrDigit(unit);
    });
    markup_ += ApplyCase(name, name == Attribute::kAlt ? LetterCase::kMixed : LetterCase::kLower) + u'=';
    markup_ += (is_plain ? text : u'"' + text + u'"') + u"  ";
  }

  void AddUnlessEmpty(std::string_view name, const std::u16string& text) {
    if (!text.empty()) Add(name, EscapeTypedURL(text));
  }

  void AddAlt(const Slice& slice, const HTMLSettings& settings) {
    if (slice.GetAltTag().IsNotEmpty() || settings.always_add_alt_attribute)
      Add(Attribute::kAlt, EscapeHTMLText(slice.GetAltTag().UTF16()));
  }

  std::u16string GetTag() const { return u"<embed  " + markup_ + u">"; }

 private:
  UTreeElement& element_;
  std::u16string markup_;
};

std::u16string EmbedSVGImage(EmbedWriter& embed, const Slice& slice, const StateImageRecord& file,
                             const HTMLSettings& settings, const ObjectViewers& viewers) {
  embed.AddSizes(slice.GetBounds());
  embed.AddUnlessEmpty(Attribute::kName, file.js_name);
  embed.AddUnlessEmpty(Attribute::kSrc, file.url);
  embed.AddAlt(slice, settings);
  embed.Add(Attribute::kType, u"image/svg+xml");
  embed.AddUnlessEmpty(Attribute::kPluginsPage, viewers.svg_download_page);
  embed.Add(Attribute::kWMode, u"transparent");
  return embed.GetTag();
}

std::u16string EmbedSWFImage(EmbedWriter& embed, const Slice& slice, const StateImageRecord& file,
                             const HTMLSettings& settings, const ObjectViewers& viewers) {
  const GRect& bounds = slice.GetBounds();
  embed.AddUnlessEmpty(Attribute::kSrc, file.url);
  embed.AddSizes(bounds);
  embed.AddUnlessEmpty(Attribute::kType, viewers.swf_media_type);
  embed.AddUnlessEmpty(Attribute::kPluginsPage, viewers.swf_download_page);
  embed.AddAlt(slice, settings);
  std::u16string object =
      u"<object width=\"" + SizeText(bounds.Width()) + u"\" height=\"" + SizeText(bounds.Height()) + u'"';
  if (!viewers.swf_class_identifier.empty()) object += u" classid=\"clsid:" + viewers.swf_class_identifier + u'"';
  return object + u" > <param name=\"movie\" value=\"" + file.url + u"\" > " + embed.GetTag() + u" </embed></object>";
}

bool IsSWF(const StateImageRecord& file) { return file.url.ends_with(u".swf"); }

}  // namespace

bool IsEmbeddedObject(const StateImageRecord& file) {
  return IsSWF(file) || file.url.ends_with(u".svg") || file.url.ends_with(u".svgz");
}

UTreeElement& EmbedObject(UTreeElement& parent, const Slice& slice, const StateImageRecord& file,
                          const HTMLSettings& settings, ScriptFunctionList* scripts, const ObjectViewers& viewers) {
  if (scripts) parent.AppendText(u"<noscript>");
  UTreeElement& element = parent.AppendElement(Tag::kEmbed);
  EmbedWriter embed(element);
  const std::u16string markup = (IsSWF(file) ? EmbedSWFImage : EmbedSVGImage)(embed, slice, file, settings, viewers);
  if (scripts) parent.AppendText(u"</noscript>" + scripts->AddDocumentWriteFunction(EscapeApostrophes(markup)));
  return element;
}

}  // namespace Vireo
