// The texts and entries of an LKVXItem.
#include <algorithm>
#include <limits>

#include "framework/dialogs/kvx_item.h"
#include "platform/text/encodings.h"

namespace {
constexpr int32_t kUTF8CodePage = 65001;
}

// A KVXText holds UTF-8 whatever it was made from, so that is the code page recorded here.
void LKVXItem::SetText(const KVXText& text) {
  KVXItemRef::SetText(text);
  text_code_page_ = kUTF8CodePage;
}

void LKVXItem::SetTextInCodePage(std::string_view text, int32_t code_page) {
  // The text is decoded before it reaches the item, so text_code_page_ is all that remembers the
  // encoding it came in.
  KVXItemRef::SetText(platform::DecodeText(text, code_page));
  text_code_page_ = code_page;
}

void LKVXItem::SetPathAsText(std::string_view path) { SetText(MakeAbsoluteFilePath(path).GetEntryText()); }

ZString LKVXItem::GetPathFromText() const { return ZString(MakeAbsoluteFilePath(GetNativeText()).GetUnicodePath()); }

int32_t LKVXItem::GetTextAsInteger() const {
  using Limits = std::numeric_limits<int32_t>;
  // Converting a double beyond the range of int32_t is undefined, so it is clamped first: 3e9
  // gives 2147483647. The cast then drops the fraction, and -2.7 gives -2.
  return int32_t(std::clamp<double>(GetTextAsFloat(), Limits::min(), Limits::max()));
}

double LKVXItem::GetTextAsFloat() const {
  const std::string text = GetNativeText();
  const TextToNumberProc parse = GetTextToNumberProc();
  // A parser that was set takes precedence over the default one. With either of them a text that
  // can't be parsed counts as 0.
  if (!parse) return DefaultTextToNumber(text).value_or(0);
  double number = 0;
  return parse(item_, text.c_str(), &number) ? number : 0;
}

KVXEntryRef LKVXItem::AppendEntry(const KVXText& text, int32_t id, int32_t value) const {
  return KVXItemList(*this).Append(text, id, value);
}

void LKVXItem::AppendLayoutEntries(const ValueList& entries) const {
  for (const Value& element : entries) {
    if (element.GetType() != ValueType::kDictionary) continue;
    const ValueDictionary& entry = element.GetDictionary();
    // A separator wins over the rest of its dictionary: a title or an id beside it is ignored.
    if (GetBooleanOption(entry, "separator", false)) {
      AppendSeparator();
      continue;
    }
    AppendEntry(GetTitle(entry), GetIntProperty(entry, "id"), GetIntProperty(entry, "value"))
        .SetPictureID(GetIntProperty(entry, "pictureID"));
  }
}

ZString LKVXItem::GetActiveEntryText() const { return ThrowIfNull(KVXItemList(*this).GetChosen()).GetText(); }

void LKVXItem::SelectEntryByText(const KVXText& text) const { KVXItemList(*this).FindByText(text).Select(); }
