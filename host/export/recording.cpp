#include "host/export/recording.h"

#include <algorithm>
#include <cmath>

#include "host/actions/term_values.h"

namespace {

double GetScaledSide(int side, const EditorDescriptor& settings, Key scale) {
  const double percent = settings.Get<UnitNumber>(scale).value;
  return percent == 0 ? side : std::max(1.0, side * percent / 100);
}

// As people read it. Without a matte its colour doesn't count.
std::string DescribeValue(const EditorDescriptor& recorded, const export_terms::Term& term) {
  const ActionValue* value = recorded.Find(term.key);
  const bool is_idle = term.name.starts_with("matte-") && !recorded.Get<bool>(kVDKeyMatte);
  return value == nullptr || is_idle ? "" : FormatTermValue(term, *value).value_or("");
}

}  // namespace

bool HaveSameTargetSettings(EditorDescriptor a, EditorDescriptor b) {
  for (EditorDescriptor* recorded : {&a, &b}) RecordColorsOfPalette(*recorded);
  return std::ranges::all_of(export_terms::kSettings, [&](const export_terms::Term& term) {
    return DescribeValue(a, term) == DescribeValue(b, term);
  });
}

void RecordColorsOfPalette(EditorDescriptor& recorded) {
  if (recorded.Find(kVDKeyNamedPalette) == nullptr || recorded.Find(kVDKeyCustomPalette) == nullptr) return;
  recorded.Put(kVDKeyReduction, ParseTermValue(*FindTerm(kVDKeyReduction), "custom"));
  recorded.Remove(kVDKeyNamedPalette);
}

void RecordFormat(const ExportSettings& settings, EditorDescriptor& recorded) {
  const ActionValue* format = settings.Find(kVDKeyFormat);
  const bool is_open = format != nullptr && std::holds_alternative<ActionList>(*format);
  if (is_open && recorded.Find(kVDKeyFormat) != nullptr) recorded.Put(kTextKeyFormat, *format);
}

void RecordSize(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded) {
  constexpr double kRounding = 0.51;  // to whole pixels
  const auto is_changed = [&](int side, Key scale) {
    const double asked = GetScaledSide(side, settings.GetAsked(), scale);
    return std::abs(asked - GetScaledSide(side, recorded, scale)) > kRounding;
  };
  if (is_changed(document.width, kVDKeyHorizontalScale) || is_changed(document.height, kVDKeyVerticalScale)) return;
  for (Key key : {kTextKeyWidth, kTextKeyHeight})
    if (const ActionValue* pixels = settings.Find(key)) recorded.Put(key, *pixels);
}

void RecordPlace(const std::filesystem::path& folder, const std::string& name, const std::string& owner,
                 EditorDescriptor& recorded) {
  RemovePlace(recorded);
  recorded.Put(kVDKeyDestinationIsFolder, name.empty());
  recorded.Put(kVDKeyDestination, MakeAlias((folder / name).lexically_normal().native()));
  if (!name.empty()) recorded.Put(kTextKeyDestinationOwner, owner);
}

void RemovePlace(EditorDescriptor& recorded) {
  for (Key key : {kVDKeyDestinationIsFolder, kVDKeyDestination, kTextKeyDestinationOwner}) recorded.Remove(key);
}

std::string DescribeRecordedSlices(std::span<const uint8_t> told, const Document& document) {
  std::vector<std::string> names;
  for (BigEndianReader in(told); !in.AtEnd();) {
    const int32_t id = int32_t(in.Get32());
    const auto slice = std::ranges::find(document.slices, id, &Slice::id);
    const std::string name = slice == document.slices.end() ? "the automatic slices" : GetLabel(*slice);
    if (std::ranges::count(names, name) == 0) names.push_back(name);
  }
  if (names.size() < 2) return "";
  std::string text = "the recording holds the settings of " + names[0];
  for (size_t i = 1; i < names.size(); ++i) text += (i == 1 ? "; " : ", ") + names[i];
  const bool is_one = names.size() == 2 && names[1] != "the automatic slices";
  return text + (is_one ? " has others" : " have others");
}
