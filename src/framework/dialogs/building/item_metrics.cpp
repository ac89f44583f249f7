/*
 * Works out the size of dialog items from their descriptions and writes it into the metrics of the
 * layout. ItemMetrics is the way in: it fixes the font, has FitSize weigh the wish from
 * MeasureItem against the given size, and sets the margins of frames. MeasureItem adds to the size
 * of the text what the type of control needs around it. Fonts and glyphs are measured by the
 * dialog manager, so its suite has to be available. The default font is shared by the whole
 * process and is read anew at each measurement.
 */
#include "framework/dialogs/building/item_metrics.h"

#include <algorithm>
#include <sstream>

#include "foundation/exceptions.h"
#include "foundation/text/text_editing.h"
#include "framework/core/description_values.h"
#include "framework/dialogs/kvx_item.h"
#include "framework/dialogs/kvx_suites.h"

namespace {

constexpr int32_t kLeading = 5;      // what the manager's lines are higher than their font
constexpr int32_t kLineGap = 2;      // on top of that for "heightInLines"
constexpr int32_t kFieldBorder = 6;  // above and below the text of a field together
constexpr int32_t kLabelBorder = 2;  // even like that, so that a label centred beside a field shares its baseline
constexpr int32_t kButtonPadding = 24;
constexpr int32_t kFrameMargin = 10;
constexpr int32_t kHeadingGap = 6;

// What fields need in width beside their text. All are equally high, so that they line up in a row.
constexpr std::pair<std::string_view, int32_t> kFieldPaddings[] = {{kKVXTextEditType, 16},
                                                                   {kKVXTextEditReadOnlyType, 16},
                                                                   {kKVXPasswordTextEditType, 16},
                                                                   {kKVXTextEditMultiLineType, 16},
                                                                   {kKVXTextEditMultiLineReadOnlyType, 16},
                                                                   {kKVXTextEditPopupType, 42},
                                                                   {kKVXTextEditScrollingPopupType, 42},
                                                                   {kKVXPopupControlType, 31},
                                                                   {kKVXSpinEditType, 32},
                                                                   {kKVXSpinEditPopupType, 47},
                                                                   {kKVXSpinEditScrollingPopupType, 47},
                                                                   {kKVXPopupSpinEditControlType, 47}};
constexpr int32_t kPopupPadding = 30;

// Their text doesn't count. The height of 0 leaves that of the popup button to the layout.
constexpr std::pair<std::string_view, ItemSize> kFixedSizes[] = {
    {kKVXPopupControlButtonType, {15, 0}}, {kKVXSliderType, {101, 10}}, {kKVXDialType, {36, 36}}};

int32_t default_font = kKVXDialogFont;

int32_t Metric(int32_t metric) { return KVXBasic().GetMetric(metric); }
int32_t FontOf(const ValueDictionary& description) { return GetIntProperty(description, "font", default_font); }

// Anything but an integer counts as 0, which means not given, and so does a negative number. The
// upper limit keeps the products with character sizes small.
int32_t GetCount(const ValueDictionary& description, Atom key) {
  constexpr int32_t kMost = 10'000;
  const Value& count = description.Get(key);
  return count.GetType() == ValueType::kLong ? std::clamp(count.GetLong(), 0, kMost) : 0;
}

// The two counts add up. With an M 11 wide and a 0 7 wide, 10 characters and 2 digits make 124.
int32_t FieldWidth(const ValueDictionary& description) {
  const auto width = [&](Atom count, const char* sample) {
    return GetCount(description, count) * TextWidth(ZString::FromKey(sample), FontOf(description));
  };
  return width("widthInChars", "$$$/Metrics/CharForFieldWidth=M") +
         width("widthInDigits", "$$$/Metrics/DigitForFieldWidth=0");
}

ItemSize MeasurePopup(const ValueDictionary& description) {
  const int32_t font = FontOf(description);
  int32_t width = FieldWidth(description);
  // The popup is as wide as its widest entry, or as the field width when that is more. Entries
  // that aren't dictionaries are passed over.
  if (const Value& entries = description.Get("entries"); entries.GetType() == ValueType::kList) {
    for (const Value& entry : entries.GetList()) {
      if (entry.GetType() == ValueType::kDictionary)
        width = std::max(width, TextWidth(GetTitle(entry.GetDictionary()), font));
    }
  }
  return {width + kPopupPadding, LineHeight(font) + kFieldBorder};
}

ItemSize MeasureWithGlyph(ItemSize text, int32_t glyph_metric) {
  const int32_t glyph = Metric(glyph_metric);
  // A glyph of 14 with a gap of 4 beside a text of 60 by 16 gives 78 by 18.
  return {glyph + Metric(kKVXMetricGlyphGap) + text.width, std::max(text.height, glyph) + kLabelBorder};
}

// The lines of a text that is broken between words.
int32_t CountLines(const std::string& text, int32_t font, int32_t width) {
  int32_t lines = 0;
  std::istringstream paragraphs(text);
  // Each paragraph adds one line for itself, even an empty one; the breaks inside it add the rest.
  for (std::string paragraph; std::getline(paragraphs, paragraph); ++lines) {
    std::istringstream words(paragraph);
    for (std::string word, line; std::getline(words, word, ' ');) {
      // The first word of a line never breaks, so one that is too wide stands alone and can't add
      // empty lines. Where five characters fit, "aa bb cc" breaks once, before "cc", and makes two
      // lines.
      const bool breaks = !line.empty() && LabelWidth(ZString::FromNativeBytes(line + word), font) > width;
      lines += breaks;
      line = (breaks ? "" : line) + word + ' ';
    }
  }
  // An empty text still takes up one line.
  return std::max(lines, 1);
}

void FitSize(Trellis::MetricAdjustor& metrics, std::string_view type, const ValueDictionary& description) {
  // Has to come before MeasureItem, which fails for a picture with a name. With both sides given
  // there is nothing to measure.
  if (type == kKVXPictureStaticType && metrics.width && metrics.height) return;
  ItemSize size = MeasureItem(type, description);
  if (type == kKVXTextStaticMultiLineType && metrics.width) {
    const int32_t font = FontOf(description);
    const int32_t lines = CountLines(GetTitle(description).ToNativeString(), font, *metrics.width);
    // The given width stays and the height grows. Three lines of 16 make 50, unless
    // "heightInLines" asks for more.
    size = {*metrics.width, std::max(size.height, lines * LineHeight(font) + kLabelBorder)};
  }
  // With a wish of 95, a given 80 becomes 95 and a given 120 stays. A wish of 0 leaves the width
  // as it was, perhaps unset.
  if (size.width != 0) metrics.width = std::max(metrics.width.value_or(0), size.width);
  if (size.height != 0 && !metrics.height) metrics.height = size.height;
}

void FitFrameMargins(Trellis::MetricAdjustor& metrics, bool has_heading) {
  if (has_heading) {
    if (!metrics.margin_top) metrics.margin_top = Metric(kKVXMetricHeadingHeight) + kHeadingGap;
    // Under a heading there is no box to stay clear of: the contents end where the dialog's other items do.
    if (!metrics.margin && !metrics.margin_width && !metrics.margin_right) metrics.margin_right = 0;
  }
  if (!metrics.margin) metrics.margin = kFrameMargin;
}

}  // namespace

int32_t GetDefaultItemFont() { return default_font; }
void SetDefaultItemFont(int32_t font) { default_font = font; }

int32_t TextWidth(const ZString& text, int32_t font) {
  return KVXBasic().TextWidth(font, text.ToNativeString().c_str());
}
int32_t LineHeight(int32_t font) { return KVXBasic().LineHeight(font); }
int32_t FontPointSize(int32_t font) { return LineHeight(font) - kLeading; }

int32_t LabelWidth(const ZString& label, int32_t font) {
  // The shortcut marks are taken out first, so "&Open" is as wide as "Open".
  return TextWidth(ZString(StripMnemonics(label.ToStdWString(), true)), font);
}

ItemSize MeasureText(const ValueDictionary& description) {
  const int32_t font = FontOf(description);
  const int32_t field_width = FieldWidth(description), lines = GetCount(description, "heightInLines");
  // A field width replaces the title, however long that is. Three lines of 16 make 3 * 18 = 54,
  // while a single line without "heightInLines" stays at 16.
  return {field_width != 0 ? field_width : LabelWidth(GetTitle(description), font),
          lines != 0 ? lines * (LineHeight(font) + kLineGap) : LineHeight(font)};
}

ItemSize MeasureItem(std::string_view type, const ValueDictionary& description) {
  const ItemSize text = MeasureText(description);
  for (const auto& [field, padding] : kFieldPaddings) {
    // With a line of 16 a field is 22 high and a label 18: centred, the label sits 2 lower, and
    // its text, with 1 above it instead of 3, meets that of the field.
    if (type == field) return {text.width + padding, text.height + kFieldBorder};
  }
  for (const auto& [fixed, size] : kFixedSizes) {
    if (type == fixed) return size;
  }
  if (type == kKVXTextStaticType || type == kKVXTextStaticMultiLineType)
    return {text.width, text.height + kLabelBorder};
  if (type == kKVXPopupListType || type == kKVXScrollingPopupListType) return MeasurePopup(description);
  if (type == kKVXTextCheckBoxType) return MeasureWithGlyph(text, kKVXMetricCheckBoxGlyph);
  if (type == kKVXTextRadioButtonType) return MeasureWithGlyph(text, kKVXMetricRadioGlyph);
  if (type == kKVXTextPushButtonType) {
    // The manager's button height is a minimum, and a large font makes the button higher.
    return {text.width + kButtonPadding, std::max(text.height + 9, Metric(kKVXMetricButtonHeight))};
  }
  if (type == kKVXFrameType && (HasValue(description, "title") || HasValue(description, "text"))) {
    return {text.width + 40, text.height};
  }
  if (type == kKVXPictureStaticType) {
    // A picture item that names no picture passes and has no wish, like the types that aren't
    // known here.
    for (Atom picture : {"pictureName", "pictureID", "rolloverPictureName"})
      NanoTrellis::Require(!HasValue(description, picture));
  }
  return {};
}

// Since items are no enclosures here, the generator lists the items inside a frame beside it and
// not as its children. Their bounds are therefore wanted in the coordinates of the dialog.
void ItemMetrics(Trellis::MetricAdjustor& metrics, ValueDictionary& description) {
  metrics.wants_global_coords = true;
  metrics.is_enclosure = false;
  metrics.post_construct = true;
  description.Set("font", FontOf(description));  // it is shown in the font that it was measured in

  const std::string type = GetStringProperty(description, "kvxItemType");
  FitSize(metrics, type, description);
  if (type == kKVXFrameType) FitFrameMargins(metrics, !GetTitle(description).IsEmpty());
  // Tells ReadBounds that the height already includes the field border, so that it adds nothing
  // more.
  if (type == kKVXTextEditPopupType || type == kKVXTextEditScrollingPopupType) description.Set("wasAutoLayout", true);
}

GPoint LKVXItem::MeasureOwnText() const {
  // The description holds only a title, so the default font is used, whatever font the item itself
  // has.
  const ItemSize size = MeasureItem(GetItemType(), {{"title", GetText().GetUnicodeString()}});
  return {size.width, size.height};
}

GPoint MeasureStaticText(const std::u16string& text) {
  const ItemSize size = MeasureItem(kKVXTextStaticType, {{"title", NanoTrellis::UnicodeString(text)}});
  return {size.width, size.height};
}
