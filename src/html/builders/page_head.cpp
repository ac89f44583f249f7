#include "html/builders/page_head.h"

#include "html/page/page_texts.h"
#include "html/text/output_charset.h"
#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

UTreeElement& AddHtmlElement(UTreeElement& page, const HTMLSettings& settings) {
  if (!settings.output_xhtml) return page.AppendElement(Tag::kHtml);
  // Without it a page that isn't in UTF-8 can't be read as XML.
  if (const OutputCharset charset = GetOutputCharset(settings); !charset.IsUnicode())
    page.AppendText(u"<?xml version=\"1.0\" encoding=\"" + charset.label + u"\"?>" +
                    MakeLineBreak(settings.line_endings));
  page.AppendText(
      u"<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Transitional//EN\" "
      u"\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd\">" +
      MakeLineBreak(settings.line_endings));
  UTreeElement& html = page.AppendElement(Tag::kHtml);
  html.SetAttribute(Attribute::kXmlns, u"http://www.w3.org/1999/xhtml");
  return html;
}

UTreeElement& AddPageHead(UTreeElement& html, const CImageDocData& document, std::u16string_view file_name,
                          const HTMLSettings& settings) {
  UTreeElement& head = html.AppendElement(Tag::kHead);
  head.AppendElement(Tag::kTitle).AppendText(MakePageTitle(document, file_name));
  if (settings.include_comments) head.AppendText(MakeNoticeComment(document, settings));
  UTreeElement& meta = head.AppendElement(Tag::kMeta);
  meta.SetAttribute(Attribute::kHttpEquiv, u"Content-Type");
  meta.SetAttribute(Attribute::kContent, u"text/html; charset=" + GetOutputCharset(settings).label);
  return head;
}

UTreeElement& AddScript(UTreeElement& head, const RolloverLibrary& script) {
  UTreeElement& element = head.AppendElement(Tag::kScript);
  element.AppendText(script.WriteScript());
  return element;
}

void AddPreloadScriptComments(UTreeElement& head, std::u16string_view name, const HTMLSettings& settings) {
  const auto script = head.FindChild(Tag::kScript);
  if (script == head.GetChildren().end()) return;
  head.InsertText(script, MakeComment(u"Coppice Preload Script (" + std::u16string(name) + u")", settings));
  head.InsertText(std::next(script), MakeComment(u"End Preload Script", settings));
}

namespace {

// A zoomed image may be rounded down to less than its place. Phones scale the finished page, where soft edges let the
// ground shine through unless the images overlap.
std::u16string WriteSeamlessRules() {
  const std::u16string image = u"img." + std::u16string(kSeamlessClass) + u" {";
  return image + kSeamlessStyle + u"} @media (pointer:coarse) {" + image +
         u"width:calc(100% + 1px); height:calc(100% + 1px);}} ";
}

}  // namespace

void AddStyleSheet(UTreeElement& head, std::u16string_view rules, std::u16string_view name,
                   const HTMLSettings& settings) {
  if (settings.include_comments)
    head.AppendText(MakeComment(u"Coppice Styles (" + std::u16string(name) + u")", settings));
  UTreeElement& style = head.AppendElement(Tag::kStyle);
  style.SetAttribute(Attribute::kType, u"text/css");
  style.AppendText(std::u16string(rules) + WriteSeamlessRules());
  if (settings.include_comments) head.AppendText(MakeComment(u"End Coppice Styles", settings));
}

}  // namespace Vireo
