// The page "HTML" of the output settings: how the page is spelled, laid out and encoded.
#include "html/text/output_charset.h"
#include "ui/output/settings/settings_page.h"

namespace {

constexpr int32_t kEncodingPopup = 24031;
constexpr int32_t kAutomaticEncoding = 0;

// The six choices that XHTML leaves nobody.
void CopyChoicesThatXHTMLMakes(const HTMLSettings& from, HTMLSettings& to) {
  // These must be the same fields that ConformToXHTML() sets. One that is set there but not copied
  // here would keep its XHTML value after XHTML is turned off.
  to.tag_case = from.tag_case;
  to.attribute_case = from.attribute_case;
  to.quote_all_attributes = from.quote_all_attributes;
  to.close_all_tags = from.close_all_tags;
  to.always_add_alt_attribute = from.always_add_alt_attribute;
  to.include_zero_margins = from.include_zero_margins;
}

void ConformToXHTML(HTMLSettings& html) {
  html.tag_case = html.attribute_case = LetterCase::kLower;
  html.quote_all_attributes = html.close_all_tags = html.always_add_alt_attribute = true;
  html.include_zero_margins = false;
}

ZString GetEncodingTitle(const OfferedCharset& charset) {
  // The visual variant is told by its name and has a key of its own. Others use the code page:
  // 1252 with the name "Western" gives "$$$/HTML/Mnu/Encodings/1252=Western".
  if (std::string_view(charset.name).find("Visual") != std::string_view::npos)
    return ZString::FromKey("$$$/HTML/Mnu/Encodings/88598Visual=Hebrew (ISO-8859-8 Visual)");
  return ZString::FromKey("$$$/HTML/Mnu/Encodings/" + std::to_string(charset.code_page) + '=' + charset.name);
}

class DocHTMLPanel : public DocumentSettingsPanel {
 public:
  using DocumentSettingsPanel::DocumentSettingsPanel;

 private:
  void Initialize() override {
    // The bindings below keep this reference after the method returns, so it must refer to the
    // dialog's working settings and not to a copy.
    HTMLSettings& html = GetWorkingSettings().html;
    BindField("HTMLPrefs/OutputXHTML", html.output_xhtml, [this] { SwitchXHTML(); });

    BindField("TreeFormatPrefs/TagCase", html.tag_case);
    BindField("TreeFormatPrefs/AttributeCase", html.attribute_case);
    BindField("TreeFormatPrefs/Indent", html.indent);
    BindField("TreeFormatPrefs/LineEndings", html.line_endings);
    for (const OfferedCharset& charset : GetOfferedCharsets())
      KVXItemList(FindItem(kEncodingPopup)).Append(GetEncodingTitle(charset), charset.code_page);
    // Reading goes through GetOutputCharset(), so the popup shows the encoding in effect, while a
    // choice is stored as its plain code page.
    BindProperty(
        "TreeFormatPrefs/Encoding", [&html] { return Value(GetOutputCharset(html).code_page); },
        [&html](const Value& code_page) { html.encoding = code_page.GetLong(); });

    BindField("HTMLPrefs/IncludeComments", html.include_comments);
    BindField("HTMLPrefs/AlwaysAddAltAttribute", html.always_add_alt_attribute);
    BindField("TreeFormatPrefs/QuoteAllAttributes", html.quote_all_attributes);
    BindField("TreeFormatPrefs/CloseAllTags", html.close_all_tags);
    BindField("HTMLPrefs/IncludeZeroMargins", html.include_zero_margins);
    BindField("HTMLPrefs/WeftpageCompatability", html.weftpage_compatible);
    LoadFromSettings();
    // If XHTML is already on, there are no earlier choices to keep, and turning it off brings the
    // defaults of HTMLSettings.
    if (!html.output_xhtml) before_xhtml_ = html;
  }

  void LoadFromSettings() override {
    HTMLSettings& html = GetWorkingSettings().html;
    // The popup lists code pages and has no entry added for automatic, so the one in effect takes
    // its place before the fields are loaded. Showing the page can thus change the working
    // settings.
    if (html.encoding == kAutomaticEncoding) html.encoding = GetOutputCharset(html).code_page;
    DocumentSettingsPanel::LoadFromSettings();
  }

  // Runs when output_xhtml already has its new value. Turning it on saves the choices before
  // overwriting them; turning it off restores them, and edits made to those fields in between are
  // lost.
  void SwitchXHTML() {
    HTMLSettings& html = GetWorkingSettings().html;
    if (!html.output_xhtml) return CopyChoicesThatXHTMLMakes(before_xhtml_, html);
    before_xhtml_ = html;
    ConformToXHTML(html);
  }

  HTMLSettings before_xhtml_;
};

}  // namespace

std::unique_ptr<DialogPanel> MakeHTMLPage(const SettingsPageOwner& owner) {
  return std::make_unique<DocHTMLPanel>(owner);
}
