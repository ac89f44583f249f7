#include "host/export/export_settings.h"

#include <algorithm>

#include "api/descriptor_suite.h"
#include "host/actions/term_values.h"
#include "host/export/stored_settings.h"

using namespace export_terms;

namespace {

// The row of an enumerated format; the number of formats for others.
size_t FindFormatRow(const ActionValue* value) {
  const Enumerated* format = value == nullptr ? nullptr : std::get_if<Enumerated>(value);
  size_t row = 0;
  while (row < kFormats.size() && (format == nullptr || kFormats[row].id != format->value)) ++row;
  return row;
}

// A photograph in greys has no more colours than a GIF can hold.
bool IsPhotograph(const Picture& picture) {
  constexpr size_t kFlatColors = 32, kPaletteColors = 256;
  return !HasFewColors(picture, kPaletteColors) || (!HasFewColors(picture, kFlatColors) && IsGrainy(picture));
}

// Soft transparency keeps best as PNG-24, photographs as JPEG, flat colours in a table.
FormatRow FindBestFormat(const Document& document, FormatRow with_table) {
  const Picture& picture = document.frames[0].picture;
  if (document.frames.size() > 1) return with_table;
  if (document.has_transparency) return HasSoftTransparency(picture) ? kPNG24 : with_table;
  return IsPhotograph(picture) ? kJPEG : with_table;
}

bool IsEmpty(const ActionValue& value) {
  if (const std::string* text = std::get_if<std::string>(&value)) return text->empty();
  if (const Bytes* bytes = std::get_if<Bytes>(&value)) return bytes->empty();
  return false;
}

// The plug-in writes these down whatever the format.
bool IsAlwaysRecorded(const Term& term) { return term.key == kVDKeyInterlaced || term.name.starts_with("matte"); }

// Recordings name automatic slices by numbers below zero. Only the plug-in knows which there are.
ActionList FindMissingSlices(const ActionList& numbers, int32_t count, bool is_recorded) {
  ActionList missing;
  for (const ActionValue& value : numbers) {
    const int32_t* number = std::get_if<int32_t>(&value);
    const bool is_automatic = is_recorded && number != nullptr && *number < 0;
    if (number != nullptr && !is_automatic && (*number < 1 || *number > count)) missing.push_back(value);
  }
  return missing;
}

}  // namespace

void ExportSettings::Suggest(Key key, std::string_view text) {
  if (Find(key) == nullptr) suggested_.Put(key, ParseTermValue(*FindTerm(key), text));
}

void ExportSettings::SuggestFormat(std::string_view format) {
  const bool is_png8 = format == kFormats[kPNG24].name && !HasAllSettings(kPNG24) && HasAllSettings(kPNG8);
  Suggest(kVDKeyFormat, is_png8 ? kFormats[kPNG8].name : format);
}

void ExportSettings::AskForScale(double width, double height) {
  if (std::min(width, height) < kSmallestScale || std::max(width, height) > kLargestScale)
    throw Failure("that size is out of reach: scaling takes " + DescribeTerm(*FindTerm(kVDKeyHorizontalScale)));
  asked_.Put(kVDKeyHorizontalScale, UnitNumber{kVDUnitPercent, width});
  asked_.Put(kVDKeyVerticalScale, UnitNumber{kVDUnitPercent, height});
}

bool ExportSettings::WritesFiles() const {
  const ActionValue* operation = Find(kVDKeyOperation);
  return operation == nullptr || IsSave(*operation);
}

bool ExportSettings::WritesPage() const {
  const ActionValue* html = Find(kVDKeySaveHTML);
  return WritesFiles() && html != nullptr && *html == ActionValue(true);
}

bool ExportSettings::ChoosesSlices() const {
  const ActionValue* slices = Find(kVDKeySelectedSlices);
  return slices != nullptr && *slices != ActionValue(ActionList());
}

bool ExportSettings::HasTargetSettings() const {
  return std::any_of(kSettings.begin(), kSettings.end(), [&](const Term& term) { return Find(term.key) != nullptr; });
}

bool ExportSettings::DropRecordedTargetSettings() {
  const size_t count_before = recorded_.size();
  RemoveTargetSettings(recorded_);
  return recorded_.size() < count_before;
}

bool ExportSettings::NamesFormat() const {
  return asked_.Find(kVDKeyFormat) != nullptr || recorded_.Find(kVDKeyFormat) != nullptr;
}

void ExportSettings::RemoveUnnamed(EditorDescriptor& recorded) const {
  for (const Term& term : kSettings)
    if (Find(term.key) == nullptr) recorded.Remove(term.key);
}

std::string_view ExportSettings::GetExtension() const {
  const size_t row = FindFormatRow(Find(kVDKeyFormat));
  return row < kFormats.size() ? GetExtensionOfFormat(kFormats[row].name) : "";
}

const ActionValue* ExportSettings::Find(Key key) const {
  for (const EditorDescriptor* settings : {&asked_, &recorded_})
    if (const ActionValue* value = settings->Find(key)) return value;
  return suggested_.Find(key);
}

bool ExportSettings::FormatHasAllOf(const EditorDescriptor& settings, size_t format_row) {
  return std::ranges::all_of(
      kSettings, [&](const Term& term) { return settings.Find(term.key) == nullptr || term.IsUsedBy(format_row); });
}

bool ExportSettings::HasAllSettings(size_t format_row) const {
  return FormatHasAllOf(asked_, format_row) && FormatHasAllOf(recorded_, format_row);
}

void ExportSettings::CheckFormat() const {
  const size_t chosen = FindFormatRow(Find(kVDKeyFormat));
  if (chosen == kFormats.size()) {
    for (size_t row = 0; row < kFormats.size(); ++row)
      if (FormatHasAllOf(asked_, row)) return;
    throw UsageError("no format has all of these settings");
  }
  for (const Term& term : kSettings) {
    if (asked_.Find(term.key) == nullptr || term.IsUsedBy(chosen)) continue;
    std::string formats;
    for (size_t row = 0; row < kFormats.size(); ++row)
      if (term.IsUsedBy(row)) formats += (formats.empty() ? "" : ", ") + std::string(kFormats[row].name);
    const std::string_view option = term.key == kVDKeyPasses ? "progressive" : term.name;
    throw UsageError("--" + std::string(option) + " is no setting of " + std::string(kFormats[chosen].name) +
                     " but of " + formats);
  }
}

void ExportSettings::CheckPalette() const {
  constexpr std::pair<std::string_view, Key> kGivenColors[] = {{"custom", kVDKeyCustomPalette},
                                                               {"file", kVDKeyNamedPalette}};
  const ActionValue* reduction = Find(kVDKeyReduction);
  for (const auto& [name, key] : kGivenColors) {
    if (reduction == nullptr || *reduction != ParseTermValue(*FindTerm(kVDKeyReduction), name)) continue;
    const ActionValue* colors = Find(key);
    if (colors == nullptr || IsEmpty(*colors))
      throw UsageError("--reduction " + std::string(name) + " needs --" + std::string(FindTerm(key)->name));
  }
}

// Pixels change only where rows follow each other and errors are passed on to the next pixel.
void ExportSettings::CheckLossy() const {
  const ActionValue* lossy = asked_.Find(kVDKeyLossy);
  if (lossy == nullptr || *lossy == ActionValue(0)) return;
  const ActionValue* interlaced = Find(kVDKeyInterlaced);
  if (interlaced != nullptr && *interlaced == ActionValue(true)) throw UsageError("--lossy needs --no-interlaced");
  for (Key key : {kVDKeyDither, kVDKeyTransparencyDither}) {
    const Term& dither = *FindTerm(key);
    const ActionValue* value = Find(key);
    if (value != nullptr && *value != ParseTermValue(dither, "none") && *value != ParseTermValue(dither, "diffusion"))
      throw UsageError("--lossy needs --" + std::string(dither.name) + " none or diffusion");
  }
}

void ExportSettings::CheckSize(const Document& document) const {
  for (const auto& [key, side] :
       {std::pair{kVDKeyHorizontalScale, document.width}, {kVDKeyVerticalScale, document.height}}) {
    const UnitNumber* scale = std::get_if<UnitNumber>(Find(key));
    if (scale != nullptr && scale->value != 100 && side * scale->value / 100 >= kLargestScaledSide + 0.5)
      throw Failure("a picture can be scaled to " + std::to_string(kLargestScaledSide) + " pixels a side only");
  }
}

std::string ExportSettings::CheckSlices(const Document& document) const {
  const ActionValue* only = Find(kVDKeySelectedSlicesOnly);
  const ActionList* numbers = std::get_if<ActionList>(Find(kVDKeySelectedSlices));
  const bool are_chosen = ChoosesSlices() && (!WritesFiles() || (only != nullptr && *only == ActionValue(true)));
  if (!are_chosen || numbers == nullptr) return "";
  const bool is_asked = asked_.Find(kVDKeySelectedSlices) != nullptr;
  if (document.slices.empty()) {
    if (is_asked) throw Failure("it has no slices: leave out --slices");
    return "it has no slices to choose from: the whole picture is taken";
  }
  const int32_t count = int32_t(document.slices.size());
  const ActionList missing = FindMissingSlices(*numbers, count, !is_asked);
  if (missing.empty()) return "";
  const std::string names = *FormatTermValue(*FindTerm(kVDKeySelectedSlices), missing);
  if (is_asked)
    throw Failure("it has no slice " + names + ": --slices takes numbers from 1 to " + std::to_string(count));
  if (missing.size() == numbers->size()) throw Failure("it has none of the chosen slices: " + names);
  return "it has no slice " + names + ": only the others that were chosen are taken";
}

void ExportSettings::Check() const {
  CheckFormat();
  CheckPalette();
  CheckLossy();
}

ActionValue ExportSettings::GetFormat(const Document& document) const {
  return DefaultValue(*FindTerm(kVDKeyFormat), ChooseFormat(document));
}

ActionList ExportSettings::ListFormats(const Document& document) const {
  const size_t best = ChooseFormat(document);
  ActionList formats = {int32_t(kFormats[best].id)};
  for (size_t row = 0; row < kFormats.size(); ++row) {
    const bool fits_name = GetExtension().empty() || GetExtension() == GetExtensionOfFormat(kFormats[row].name);
    if (row != best && fits_name && HasAllSettings(row)) formats.emplace_back(int32_t(kFormats[row].id));
  }
  return formats;
}

size_t ExportSettings::ChooseFormat(const Document& document) const {
  const size_t chosen = FindFormatRow(Find(kVDKeyFormat));
  if (chosen < kFormats.size()) return chosen;
  // PNG makes smaller files of colour tables, but doesn't move.
  const bool is_png = document.frames.size() == 1 && !document.has_transparency && !avoids_png8_;
  const FormatRow with_table = is_png ? kPNG8 : kGIF;
  const FormatRow by_preference[] = {
      FindBestFormat(document, with_table), with_table, kGIF, kJPEG, kPNG8, kPNG24, kWBMP};
  const auto find = [&](auto fits) { return std::ranges::find_if(by_preference, fits); };
  const auto* row = find([&](FormatRow format) { return HasAllSettings(format); });
  // A recording may hold something for photographs and something for drawings.
  if (row == std::end(by_preference)) row = find([&](FormatRow format) { return FormatHasAllOf(asked_, format); });
  return row == std::end(by_preference) ? by_preference[0] : *row;
}

std::set<std::string_view> ExportSettings::ListUnused(const Document& document) const {
  const size_t own = FindFormatRow(recorded_.Find(kVDKeyFormat));
  const size_t row = own < kFormats.size() ? own : ChooseFormat(document);
  std::set<std::string_view> names;
  for (const Term& term : kSettings)
    if (recorded_.Find(term.key) != nullptr && !term.IsUsedBy(row) && !IsAlwaysRecorded(term)) names.insert(term.name);
  return names;
}

EditorDescriptor ExportSettings::MakeAction(const Document& document) const {
  const size_t format_row = ChooseFormat(document);
  const bool has_stored = HasStoredSettings(document);
  EditorDescriptor action;
  const auto put = [&](const Term& term) {
    const ActionValue* value = Find(term.key);
    const ActionValue chosen = value != nullptr ? *value : DefaultValue(term, format_row);
    const bool ends_stored_channel = has_stored && term.name.ends_with("-channel");
    if (!IsEmpty(chosen) || ends_stored_channel) action.Put(term.key, chosen);
  };
  put(*FindTerm(kVDKeyOperation));
  const bool leaves_rest = !NamesFormat() && (has_stored || (!WritesFiles() && !HasTargetSettings()));
  if (!leaves_rest) action.Put(kVDKeyFormat, GetFormat(document));
  for (const Term& term : kSettings)
    if (term.key != kVDKeyFormat && term.IsUsedBy(format_row) && (!leaves_rest || Find(term.key) != nullptr)) put(term);
  for (const Term& term : kSaveTerms)
    if (term.key != kVDKeyOperation && term.type != ValueType::kAlias && term.key != kVDKeyDestinationIsFolder)
      put(term);
  return action;
}

EditorDescriptor ExportSettings::MakeProposal(const Document& document) const {
  EditorDescriptor action = HasTargetSettings() ? MakeAction(document) : EditorDescriptor();
  for (const Term& term : kSaveTerms) {
    const ActionValue* value = Find(term.key);
    value != nullptr ? action.Put(term.key, *value) : void(action.Remove(term.key));
  }
  return action;
}

std::filesystem::path ExportSettings::GetRecordedDestination() const {
  const ActionValue* value = recorded_.Find(kVDKeyDestination);
  const Alias* alias = value == nullptr ? nullptr : std::get_if<Alias>(value);
  return alias == nullptr ? "" : GetPath(*alias);
}

void RemoveTargetSettings(EditorDescriptor& action) {
  for (const Term& term : kSettings) action.Remove(term.key);
}

bool IsSave(const ActionValue& operation) {
  return operation == ActionValue(Enumerated{kVDTypeOperation, kVDOperationSave});
}
