#include "html/page/page_texts.h"

#include "foundation/text/text_comparison.h"
#include "foundation/text/text_editing.h"
#include "html/text/color_text.h"
#include "html/text/escaping.h"
#include "html/tree/code_style.h"
#include "html/tree/typed_markup.h"
#include "target_settings/target_settings.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_iterator.h"

namespace {

// Transparent edges were mixed with this colour, so the page shows no seam around the image when it has it too.
NativeQuad GetPageMatteColor(const CImageDocData& document) {
  const Vireo::SliceList& slices = document.GetSliceLists();
  const Vireo::Slice* slice = slices.FindSlice(slices.GetFirstUserSliceID());
  const TargetSettings& target = document.GetTargetSettings(slice ? slice->GetGroupID() : kDefaultSliceGroup);
  bool keeps_alpha = target.file_format == FileFormat::kPNG24 && target.transparency;
  if (!GetFormatCapabilities(target.file_format).matte || target.no_matte_color || keeps_alpha)
    return NativeQuad::FromNumber(0xFFFFFFFF);
  return target.matte_color;
}

}  // namespace

std::u16string MakePageTitle(const CImageDocData& document, std::u16string_view page_name) {
  const std::u16string_view title = document.GetText(DocText::kTitle).UTF16();
  return EscapeHTMLText(IsBlank(title) ? StripExtension(page_name) : title);
}

std::u16string MakeComment(std::u16string_view text, const HTMLSettings& settings) {
  return MakeLineBreak(settings.line_endings) + u"<!-- " + EscapeComment(text) + u" -->";
}

std::u16string MakeNoticeComment(const CImageDocData& document, const HTMLSettings& settings) {
  const NanoTrellis::UnicodeString& notice = document.GetText(DocText::kCopyright);
  return notice.IsEmpty() ? std::u16string() : MakeComment(notice.UTF16(), settings);
}

bool AnySliceHasStatusMessage(const CImageDocData& document) {
  for (const Vireo::Slice& slice : SliceIterator(document.GetSliceLists(), SliceDepth::kAll, SliceMask::kNotSets))
    if (slice.GetMessage().IsNotEmpty()) return true;
  return false;
}

std::optional<std::u16string> MakeBackgroundColorText(const CImageDocData& document) {
  const HTMLBackgroundSettings& background = document.GetOutputSettings().background;
  switch (background.color_state) {
    case BackgroundColorState::kNone:
      return {};
    case BackgroundColorState::kCustom:
      return MakeColorText(background.color.ToPixel());
    default:
      return MakeColorText(GetPageMatteColor(document));
  }
}

std::u16string MakeCellText(const Vireo::Slice& slice, const HTMLSettings& settings) {
  std::u16string text = slice.GetCellText().UTF16();
  ReplaceText(text, u"\r\n", u"\n");
  text = ReplaceChar(std::move(text), u'\r', u'\n');
  const std::u16string line_break = MakeLineBreak(settings.line_endings);
  if (!slice.GetCellTextIsHTML()) {  // whose lines are to be seen as they were typed
    text = EscapeHTMLText(text);
    ReplaceText(text, u"\n", u"<br />" + line_break);
    return text;
  }
  ReplaceText(text, u"\n", line_break);
  if (!settings.output_xhtml) return text;
  std::u16string result;  // browsers take "&#38;" in a script for what it says
  for (const auto& [part, place] : SplitTypedMarkup(text))
    result += place == TextPlace::kMarkup ? EscapeLoneAmpersands(part) : part;
  return result;
}

std::optional<std::u16string> MakeSliceColorText(const CImageDocData& document, const Vireo::Slice& slice) {
  switch (slice.GetBGColorType()) {
    case ESliceBGColorType::kColor:
      return MakeColorText(slice.GetBGColor());
    case ESliceBGColorType::kMatte:
      return MakeColorText(document.GetTargetSettings(slice.GetGroupID()).matte_color);
    default:
      return {};
  }
}
