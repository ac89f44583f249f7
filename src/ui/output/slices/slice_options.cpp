#include "ui/output/slices/slice_options.h"

#include <algorithm>

#include "foundation/text/text_editing.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_name_helper.h"

using NanoTrellis::UnicodeString;
using Vireo::Slice;

namespace {

struct Field {
  const char* key;
  const char* known_key;
  Value (*get)(const CImageDocData& document, const Slice& slice);
  void (*set)(Slice& slice, const Value& value);
};

template <auto Get, auto Set>
constexpr Field TextField(const char* key, const char* known_key) {
  return {key, known_key, [](const CImageDocData&, const Slice& slice) { return Value((slice.*Get)()); },
          [](Slice& slice, const Value& text) { (slice.*Set)(TrimBlanks(text.GetString().UTF16())); }};
}

template <auto Get, auto Set>
constexpr Field ChoiceField(const char* key, const char* known_key) {
  return {key, known_key, [](const CImageDocData&, const Slice& slice) { return Value(int32_t((slice.*Get)())); },
          [](Slice& slice, const Value& code) { (slice.*Set)(decltype((slice.*Get)())(code.GetLong())); }};
}

// The name comes first: a default name may tell the type, and is compared as it was shown.
constexpr Field kFields[] = {
    {"name", "sliceNameKnown",
     [](const CImageDocData& document, const Slice& slice) { return Value(GetSliceDisplayName(document, slice)); },
     [](Slice& slice, const Value& text) { slice.SetName(TrimBlanks(text.GetString().UTF16())); }},
    ChoiceField<&Slice::GetType, &Slice::SetType>("type", "sliceTypeKnown"),
    TextField<&Slice::GetURL, &Slice::SetURL>("url", "sliceURLKnown"),
    TextField<&Slice::GetTarget, &Slice::SetTarget>("target", "sliceTargetKnown"),
    TextField<&Slice::GetMessage, &Slice::SetMessage>("message", "sliceMessageKnown"),
    TextField<&Slice::GetAltTag, &Slice::SetAltTag>("altTag", "sliceAltTagKnown"),
    {"cellText", "sliceCellTextKnown",
     [](const CImageDocData&, const Slice& slice) {
       return Value(UnicodeString(ReplaceChar(slice.GetCellText().UTF16(), u'\r', u'\n')));
     },
     [](Slice& slice, const Value& text) { slice.SetCellText(text.GetString()); }},
    {"textIsHTML", "sliceTextIsHTMLKnown",
     [](const CImageDocData&, const Slice& slice) { return Value(slice.GetCellTextIsHTML()); },
     [](Slice& slice, const Value& truth) { slice.SetCellTextIsHTML(truth.GetBool()); }},
    ChoiceField<&Slice::GetHorzAlign, &Slice::SetHorzAlign>("horizAlign", "sliceHorzAlignKnown"),
    ChoiceField<&Slice::GetVertAlign, &Slice::SetVertAlign>("vertAlign", "sliceVertAlignKnown"),
    ChoiceField<&Slice::GetBGColorType, &Slice::SetBGColorType>("BGColorType", "sliceBGColorKnown"),
    {"BGColorRGB", "sliceBGColorKnown",
     [](const CImageDocData&, const Slice& slice) { return Value(int32_t(slice.GetBGColor().ToNumber())); },
     [](Slice& slice, const Value& color) { slice.SetBGColor(NativeQuad::FromNumber(uint32_t(color.GetLong()))); }},
};

}  // namespace

UnicodeString GetSliceDisplayName(const CImageDocData& document, const Slice& slice) {
  Slice numbered = slice;
  if (document.GetSelectedSlices().size() == 1 && slice.IsNull() && slice.GetSliceNumber() == 0)
    numbered.SetSliceNumber(1);
  return numbered.GetName(Vireo::ImageDocDataSliceNameHelper(document));
}

SliceOptions::SliceOptions(const CImageDocData& document) : document_(document) {
  std::vector<Slice> selection;
  for (SliceID id : document.GetSelectedSlices()) {
    selection.push_back(document.GetSliceLists().FindSliceOrFail(id));
    start_linked_ = start_linked_ && document.GetSliceLists().IsSliceInGroup(id);
    has_auto_slice_ = has_auto_slice_ || selection.back().IsAutomatic();
  }
  NanoTrellis::Require(!selection.empty());
  for (const Field& field : kFields) {
    const Value first = field.get(document, selection.front());
    const bool agree =
        std::ranges::all_of(selection, [&](const Slice& slice) { return field.get(document, slice) == first; });
    properties_.SetValue(field.key, agree || first.GetType() != ValueType::kString ? first : UnicodeString());
    properties_.SetInteger(field.known_key, agree && properties_.GetBoolean(field.known_key, true));
    properties_.AddPropertyListener(field.key, this);
  }
  at_start_ = properties_.GetValues();
  UpdateDerivedProperties();
}

void SliceOptions::ListenToMessage(MessageId message, void* parameter) {
  if (message != PropertyChangedMessage()) return;
  for (const Field& field : kFields) {
    if (Atom(field.key) == ChangedProperty(parameter)) properties_.SetInteger(field.known_key, true);
  }
  UpdateDerivedProperties();
}

void SliceOptions::UpdateDerivedProperties() {
  properties_.SetInteger("linked", start_linked_ && (!has_auto_slice_ || StaysAutomatic()));
  properties_.SetInteger("hasURL",
                         !properties_.GetBoolean("sliceURLKnown") || properties_.GetUnicodeString("url").IsNotEmpty());
}

// An automatic slice that is given anything becomes the user's, with settings of its own.
bool SliceOptions::StaysAutomatic() const {
  return std::ranges::all_of(
      kFields, [&](const Field& field) { return properties_.GetValue(field.key) == at_start_.Get(field.key); });
}

std::vector<SliceID> SliceOptions::WriteBack(Vireo::SliceList& slices) const {
  std::vector<SliceID> selection;
  for (SliceID id : document_.GetSelectedSlices()) {
    Slice slice = slices.FindSliceOrFail(id);
    for (const Field& field : kFields) {
      // A default name that was only shown mustn't become the slice's own.
      const Value value = properties_.GetValue(field.key);
      if (properties_.GetBoolean(field.known_key) && value != field.get(document_, slice)) field.set(slice, value);
    }
    selection.push_back(slices.UpdateSlice(slice).GetSliceID());
  }
  return selection;
}
