#include "ui/output/settings/name_component_fields.h"

#include <algorithm>
#include <initializer_list>

#include "framework/dialogs/popup_list.h"

using NanoTrellis::UnicodeString;

namespace {

using enum EFileNameComponent;

struct NamedComponent {
  EFileNameComponent code;
  const char* text;
};

constexpr NamedComponent kNamedComponents[] = {
    {kDocName, "$$$/PrefsDialog/SavingFiles/Element/DocName=doc. name"},
    {kSliceName, "$$$/PrefsDialog/SavingFiles/Element/SliceName=slice name"},
    {kTriggerName, "$$$/PrefsDialog/SavingFiles/Element/TriggerName=trigger name"},
    {kSliceType, "$$$/PrefsDialog/SavingFiles/Element/SliceType=slice type"},
    {kSlice, "$$$/PrefsDialog/SavingFiles/Element/Slice=\"slice\""},
    {kTriggerNumber, "$$$/PrefsDialog/SavingFiles/Element/TriggerNum=trigger no."},
    {kRolloverState, "$$$/PrefsDialog/SavingFiles/Element/RolloverState=rollover state"},
    {kRolloverAbbreviation, "$$$/PrefsDialog/SavingFiles/Element/RolloverAbbrev=rollover abbr."},
    {kNumber, "$$$/PrefsDialog/SavingFiles/Element/123=slice no. (1, 2, 3 ...)"},
    {kTwoDigits, "$$$/PrefsDialog/SavingFiles/Element/010203=slice no. (01, 02, 03 ...)"},
    {kLowerLetters, "$$$/PrefsDialog/SavingFiles/Element/abc=slice no. (a, b, c ...)"},
    {kUpperLetters, "$$$/PrefsDialog/SavingFiles/Element/ABC=slice no. (A, B, C ...)"},
    {kLayerName, "$$$/PrefsDialog/SavingFiles/Element/layername=layer name"},
    {kLayerNameOrSliceNumber, "$$$/PrefsDialog/SavingFiles/Element/layernameorsliceno=layer name or slice no."},
    {kMonthDayLongYear, "$$$/PrefsDialog/SavingFiles/Element/mmddyyyy=mmddyyyy (date)"},
    {kMonthDayYear, "$$$/PrefsDialog/SavingFiles/Element/mmddyy=mmddyy (date)"},
    {kMonthDay, "$$$/PrefsDialog/SavingFiles/Element/mmdd=mmdd (date)"},
    {kDayMonthYear, "$$$/PrefsDialog/SavingFiles/Element/ddmmyy=ddmmyy (date)"},
    {kDayMonth, "$$$/PrefsDialog/SavingFiles/Element/ddmm=ddmm (date)"},
    {kLongYearMonthDay, "$$$/PrefsDialog/SavingFiles/Element/yyyymmdd=yyyymmdd (date)"},
    {kYearMonthDay, "$$$/PrefsDialog/SavingFiles/Element/yymmdd=yymmdd (date)"},
    {kYearDayMonth, "$$$/PrefsDialog/SavingFiles/Element/yyddmm=yyddmm (date)"},
    {kUnderscore, "$$$/PrefsDialog/SavingFiles/Element/underscore=underscore"},
    {kHyphen, "$$$/PrefsDialog/SavingFiles/Element/hyphen=hyphen"},
    {kSpace, "$$$/PrefsDialog/SavingFiles/Element/space=space"},
    {kLowerExtension, "$$$/PrefsDialog/SavingFiles/Element/ext=.ext"},
    {kUpperExtension, "$$$/PrefsDialog/SavingFiles/Element/EXT=.EXT"},
    {kNone, "$$$/PrefsDialog/SavingFiles/Element/none=none"},
};

const NamedComponent* FindNamed(EFileNameComponent code) {
  const auto found = std::ranges::find(kNamedComponents, code, &NamedComponent::code);
  return found == std::end(kNamedComponents) ? nullptr : found;
}

void FillMenu(KVXItemList menu, std::initializer_list<std::initializer_list<EFileNameComponent>> sections) {
  ClearListEntries(menu);
  for (const auto& section : sections) {
    if (menu.Count() > 0) AppendPopupSeparator(menu);
    for (EFileNameComponent code : section) AppendPopupEntry(menu, GetComponentText(code), int32_t(code));
  }
}

}  // namespace

ZString GetComponentText(EFileNameComponent code) { return ZString::FromKey(ThrowIfNull(FindNamed(code))->text); }

EFileNameComponent FindComponentCode(const UnicodeString& text) {
  for (const NamedComponent& named : kNamedComponents) {
    if (ZString::FromKey(named.text).GetUnicodeString() == text) return named.code;
  }
  return kUserText;
}

FileNameComponent ParseComponent(const UnicodeString& text) {
  const EFileNameComponent code = FindComponentCode(text);
  return code == kUserText ? FileNameComponent(text) : FileNameComponent(code);
}

UnicodeString FormatComponent(const FileNameComponent& component) {
  return FindNamed(component.GetType()) ? GetComponentText(component.GetType()).GetUnicodeString()
                                        : component.GetText();
}

void FillComponentMenu(const KVXItemRef& field) {
  FillMenu(field, {{kSliceName},
                   {kRolloverState, kRolloverAbbreviation},
                   {kTriggerName, kTriggerNumber},
                   {kDocName},
                   {kNumber, kTwoDigits, kLowerLetters, kUpperLetters},
                   {kMonthDayLongYear, kMonthDayYear, kMonthDay, kLongYearMonthDay, kYearMonthDay, kYearDayMonth,
                    kDayMonthYear, kDayMonth},
                   {kUnderscore, kHyphen, kSpace},
                   {kNone}});
}

void FillExtensionMenu(const KVXItemRef& field) { FillMenu(field, {{kLowerExtension, kUpperExtension}}); }

void FillSliceComponentMenu(const KVXItemRef& field) {
  FillMenu(field, {{kDocName},
                   {kSlice},
                   {kNumber, kTwoDigits, kLowerLetters, kUpperLetters},
                   {kMonthDayLongYear, kMonthDayYear, kMonthDay, kDayMonthYear, kDayMonth, kLongYearMonthDay,
                    kYearMonthDay, kYearDayMonth},
                   {kUnderscore, kHyphen, kSpace},
                   {kNone}});
}
