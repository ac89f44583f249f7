#include "host/export/export_settings.h"

#include <algorithm>
#include <cmath>

#include "api/descriptor_suite.h"
#include "host/actions/term_values.h"
#include "host/export/best_format.h"
#include "host/names.h"

using namespace export_terms;

namespace {

// Whether a value of "format" stands for this one, alone or among others. Nothing stands for all.
bool AllowsFormat(const ActionValue* value, size_t row) {
  if (value == nullptr) return true;
  if (const ActionList* list = std::get_if<ActionList>(value))
    return std::ranges::count(*list, ActionValue(int32_t(kFormats[row].id))) > 0;
  const Enumerated* format = std::get_if<Enumerated>(value);
  return format != nullptr && format->value == kFormats[row].id;
}

template <typename Fits>
bool AllowsFormatThat(const ActionValue* value, Fits fits) {
  for (size_t row = 0; row < kFormats.size(); ++row)
    if (AllowsFormat(value, row) && fits(row)) return true;
  return false;
}

// The row of the only format that a value stands for; the number of formats for others.
size_t FindFormatRow(const ActionValue* value) {
  size_t row = value == nullptr || std::holds_alternative<ActionList>(*value) ? kFormats.size() : 0;
  while (row < kFormats.size() && !AllowsFormat(value, row)) ++row;
  return row;
}

bool IsEmpty(const ActionValue& value) {
  if (const std::string* text = std::get_if<std::string>(&value)) return text->empty();
  if (const Bytes* bytes = std::get_if<Bytes>(&value)) return bytes->empty();
  return false;
}

// Whether a format does as this value says. A "no" to these is what formats without them do anyway.
bool CanFollow(size_t format_row, const Term& term, const ActionValue& value) {
  constexpr Key kFlags[] = {kVDKeyInterlaced, kVDKeyTransparency, kVDKeyAutoReduce};
  return term.IsUsedBy(format_row) || (value == ActionValue(false) && std::ranges::count(kFlags, term.key) > 0);
}

// Recordings name automatic slices by numbers below zero. Only the plug-in knows which there are.
bool IsAutomaticSlice(const ActionValue& name) {
  const int32_t* number = std::get_if<int32_t>(&name);
  return number != nullptr && *number < 0;
}

ActionList FindMissingSlices(const ActionList& numbers, int32_t count, bool is_recorded) {
  ActionList missing;
  for (const ActionValue& value : numbers) {
    const int32_t* number = std::get_if<int32_t>(&value);
    const bool is_automatic = is_recorded && IsAutomaticSlice(value);
    if (number != nullptr && !is_automatic && (*number < 1 || *number > count)) missing.push_back(value);
  }
  return missing;
}

constexpr Key kSizes[] = {kVDKeyHorizontalScale, kVDKeyVerticalScale, kTextKeyWidth, kTextKeyHeight};

// The reductions that take colours from somebody, and where these stand.
constexpr std::pair<std::string_view, Key> kGivenColors[] = {{"custom", kVDKeyCustomPalette},
                                                             {"file", kVDKeyNamedPalette}};

bool HasColorsOf(const EditorDescriptor& settings, Key key) {
  const ActionValue* colors = settings.Find(key);
  return colors != nullptr && !IsEmpty(*colors);
}

// A number of colours goes before "Auto", as in the window.
void EndAuto(EditorDescriptor& settings) {
  if (settings.Find(kVDKeyColors) != nullptr && settings.Find(kVDKeyAutoReduce) == nullptr)
    settings.Put(kVDKeyAutoReduce, false);
}

// As people read it. Without a matte its colour doesn't count, and "png" is either kind.
std::string DescribeValue(const EditorDescriptor& recorded, const export_terms::Term& term) {
  if (term.key == kVDKeyFormat && recorded.Find(kTextKeyFormat) != nullptr) return "png";
  const ActionValue* value = recorded.Find(term.key);
  const bool is_idle = term.name.starts_with("matte-") && !recorded.Get<bool>(kVDKeyMatte);
  return value == nullptr || is_idle ? "" : FormatTermValue(term, *value).value_or("");
}

}  // namespace

std::string ExportSettings::Replay(EditorDescriptor recorded) {
  recorded_ = std::move(recorded);
  EndAuto(recorded_);
  if (AsksForSize())
    for (Key key : kSizes) recorded_.Remove(key);
  if (asked_.Find(kVDKeyOperation) == nullptr && !WritesFiles())
    for (Key key : {kVDKeySaveHTML, kVDKeySaveImages, kVDKeySelectedSlicesOnly}) recorded_.Remove(key);
  const Term& reduction = *FindTerm(kVDKeyReduction);
  const ActionValue* chosen = recorded_.Find(kVDKeyReduction);
  for (const auto& [name, key] : kGivenColors)
    if (chosen != nullptr && *chosen == ParseTermValue(reduction, name)) return "";
  for (const auto& [name, key] : kGivenColors) {
    if (!HasColorsOf(recorded_, key)) continue;
    std::string passed_over;
    if (chosen != nullptr) passed_over = FormatTermValue(reduction, *chosen).value_or("");
    recorded_.Put(kVDKeyReduction, ParseTermValue(reduction, name));
    if (passed_over.empty()) return "";
    return std::string(FindTerm(key)->name) + " goes before reduction = " + passed_over + ": remove one of them";
  }
  return "";
}

void ExportSettings::UseGivenColors() {
  EndAuto(asked_);
  for (const auto& [name, key] : kGivenColors) {
    if (asked_.Find(key) == nullptr) continue;
    const ActionValue reduction = ParseTermValue(*FindTerm(kVDKeyReduction), name);
    const ActionValue* asked = asked_.Find(kVDKeyReduction);
    if (asked != nullptr && *asked != reduction)
      throw UsageError("--" + std::string(FindTerm(key)->name) + " needs --reduction " + std::string(name));
    asked_.Put(kVDKeyReduction, reduction);
  }
}

bool ExportSettings::CanBe(std::string_view format) const {
  const ActionValue value = ParseTermValue(*FindTerm(kVDKeyFormat), format);
  return HasAllThatIsAsked(&value);
}

void ExportSettings::Suggest(Key key, std::string_view text) {
  if (Find(key) == nullptr) suggested_.Put(key, ParseTermValue(*FindTerm(key), text));
}

void ExportSettings::PreferFormat(std::string_view format) {
  if (asked_.Find(kVDKeyFormat) != nullptr) return;
  Suggest(kVDKeyFormat, format);
  if (GetFormatOfExtension(GetExtension()) != format)
    asked_.Put(kVDKeyFormat, ParseTermValue(*FindTerm(kVDKeyFormat), format));
}

void ExportSettings::OnlyRemember() {
  Ask(*FindTerm(kVDKeyOperation), Enumerated{kVDTypeOperation, kVDOperationRemember});
  avoids_png8_ = false;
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

bool ExportSettings::PassOverRecordedTargetSettings() {
  const size_t size = recorded_.size();
  RemoveTargetSettings(recorded_);
  return recorded_.size() < size;
}

bool ExportSettings::AsksForFormat() const {
  return asked_.Find(kVDKeyFormat) != nullptr || suggested_.Find(kVDKeyFormat) != nullptr;
}

bool ExportSettings::NamesFormat() const {
  return asked_.Find(kVDKeyFormat) != nullptr || recorded_.Find(kVDKeyFormat) != nullptr;
}

void ExportSettings::ReduceToNamed(const Document& document, EditorDescriptor& recorded) const {
  const ActionValue *palette = Find(kVDKeyNamedPalette), *saved_palette = recorded.Find(kVDKeyNamedPalette);
  const bool has_its_colors = palette != nullptr && saved_palette != nullptr && *palette == *saved_palette;
  const auto is_used = [&](const Term& term) {
    return AllowsFormatThat(Find(kVDKeyFormat),
                            [&](size_t row) { return FormatHasAllOf(asked_, row) && term.IsUsedBy(row); });
  };
  for (const Term& term : kSettings) {
    const ActionValue* value = is_used(term) ? Find(term.key) : nullptr;
    if (value != nullptr)
      recorded.Put(term.key, term.key == kVDKeyFormat ? GetFormat(document) : *value);
    else if (term.key != kVDKeyCustomPalette || !has_its_colors)
      recorded.Remove(term.key);
  }
}

std::optional<bool> ExportSettings::EmbedsProfile() const {
  const Term& embeds = *FindTerm(kVDKeyEmbedProfile);
  if (!AllowsFormatThat(Find(kVDKeyFormat), [&](size_t row) { return embeds.IsUsedBy(row); })) return false;
  if (const ActionValue* value = Find(embeds.key)) return *value == ActionValue(true);
  return NamesFormat() ? std::optional(false) : std::nullopt;
}

bool ExportSettings::LeavesFormatOpen() const { return FindFormatRow(Find(kVDKeyFormat)) == kFormats.size(); }

std::string_view ExportSettings::GetExtension() const {
  const ActionValue* format = Find(kVDKeyFormat);
  for (size_t row = 0; format != nullptr && row < kFormats.size(); ++row)
    if (AllowsFormat(format, row)) return GetExtensionOfFormat(kFormats[row].name);
  return "";
}

const ActionValue* ExportSettings::Find(Key key) const {
  for (const EditorDescriptor* settings : {&asked_, &recorded_})
    if (const ActionValue* value = settings->Find(key)) return value;
  return suggested_.Find(key);
}

bool ExportSettings::FormatHasAllOf(const EditorDescriptor& settings, size_t format_row) {
  return std::ranges::all_of(kSettings, [&](const Term& term) {
    const ActionValue* value = settings.Find(term.key);
    return value == nullptr || CanFollow(format_row, term, *value);
  });
}

bool ExportSettings::HasAllSettings(size_t format_row) const {
  return FormatHasAllOf(asked_, format_row) && FormatHasAllOf(recorded_, format_row);
}

bool ExportSettings::HasAllThatIsAsked(const ActionValue* format) const {
  return AllowsFormatThat(format, [&](size_t row) { return FormatHasAllOf(asked_, row); });
}

void ExportSettings::CheckFormat() const {
  const ActionValue* chosen = Find(kVDKeyFormat);
  if (HasAllThatIsAsked(chosen)) return;
  if (chosen == nullptr) throw UsageError("no format has all of these settings");
  for (const Term& term : kSettings) {
    const ActionValue* value = asked_.Find(term.key);
    const auto has_it = [&](size_t row) { return CanFollow(row, term, *value); };
    if (value == nullptr || AllowsFormatThat(chosen, has_it)) continue;
    std::vector<std::string_view> formats;
    for (size_t row = 0; row < kFormats.size(); ++row)
      if (has_it(row)) formats.push_back(kFormats[row].name);
    const std::string_view option = term.key == kVDKeyPasses ? "progressive" : term.name;
    throw UsageError("--" + std::string(option) + " is no setting of " +
                     FormatTermValue(*FindTerm(kVDKeyFormat), *chosen).value_or("") + " but of " + JoinNames(formats));
  }
}

void ExportSettings::CheckPalette() const {
  const ActionValue* reduction = Find(kVDKeyReduction);
  for (const auto& [name, key] : kGivenColors) {
    if (reduction == nullptr || *reduction != ParseTermValue(*FindTerm(kVDKeyReduction), name)) continue;
    const ActionValue* colors = Find(key);
    if (colors == nullptr || IsEmpty(*colors))
      throw UsageError("--reduction " + std::string(name) + " needs --" + std::string(FindTerm(key)->name));
  }
}

// Pixels change only where rows follow each other and errors are passed on to the next pixel.
std::string ExportSettings::FindLossyConflict() const {
  const ActionValue* lossy = Find(kVDKeyLossy);
  if (lossy == nullptr || *lossy == ActionValue(0) || !AllowsFormat(Find(kVDKeyFormat), kGIF)) return "";
  const ActionValue* interlaced = Find(kVDKeyInterlaced);
  if (interlaced != nullptr && *interlaced == ActionValue(true)) return "--lossy needs --no-interlaced";
  for (Key key : {kVDKeyDither, kVDKeyTransparencyDither}) {
    const Term& dither = *FindTerm(key);
    const ActionValue* value = Find(key);
    if (value != nullptr && *value != ParseTermValue(dither, "none") && *value != ParseTermValue(dither, "diffusion"))
      return "--lossy needs --" + std::string(dither.name) + " none or diffusion";
  }
  return "";
}

void ExportSettings::CheckSize(const Document& document) const {
  for (const auto& [key, side] :
       {std::pair{kVDKeyHorizontalScale, document.width}, {kVDKeyVerticalScale, document.height}}) {
    const double scaled = GetScaledSide(side, Find(key));
    if (scaled != side && scaled >= kLargestScaledSide + 0.5)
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

std::string ExportSettings::DescribeChosenSlices(const Document& document) const {
  const ActionList* numbers = std::get_if<ActionList>(Find(kVDKeySelectedSlices));
  if (numbers == nullptr || document.slices.empty()) return "";
  const auto is_chosen = [&](const Slice& slice) { return std::ranges::count(*numbers, ActionValue(slice.id)) > 0; };
  std::set<int> groups;
  for (const Slice& slice : document.slices)
    if (is_chosen(slice)) groups.insert(slice.group);
  std::vector<std::string> chosen, sharing;
  for (const Slice& slice : document.slices) {
    if (!groups.contains(slice.group)) continue;
    const std::string place = "at " + std::to_string(slice.left) + "," + std::to_string(slice.top);
    (is_chosen(slice) ? chosen : sharing)
        .push_back(std::to_string(slice.id) + " (" + (slice.name.empty() ? place : slice.name) + ")");
  }
  // What is for one of these is for all of them.
  if (std::ranges::any_of(*numbers, IsAutomaticSlice)) chosen.emplace_back("all automatic slices");
  if (sharing.empty()) return JoinNames(chosen);
  return JoinNames(chosen) + ", and " + JoinNames(sharing) +
         (sharing.size() == 1 ? ", which shares" : ", which share") + " them";
}

void ExportSettings::Check() const {
  CheckFormat();
  CheckPalette();
  const std::string conflict = FindLossyConflict();
  if (!conflict.empty() && asked_.Find(kVDKeyLossy) != nullptr) throw UsageError(conflict);
}

ActionValue ExportSettings::GetFormat(const Document& document) const {
  return DefaultValue(*FindTerm(kVDKeyFormat), ChooseFormat(document));
}

std::string_view ExportSettings::GetExtensionFor(const Document& document) const {
  return GetExtensionOfFormat(kFormats[ChooseFormat(document)].name);
}

ActionList ExportSettings::ListFormats(const Document& document) const {
  const size_t best = ChooseFormat(document);
  ActionList formats = {int32_t(kFormats[best].id)};
  for (size_t row = 0; row < kFormats.size(); ++row)
    if (row != best && AllowsFormat(Find(kVDKeyFormat), row) && HasAllSettings(row))
      formats.emplace_back(int32_t(kFormats[row].id));
  return formats;
}

size_t ExportSettings::ChooseFormat(const Document& document) const {
  const ActionValue* named = Find(kVDKeyFormat);
  const size_t chosen = FindFormatRow(named);
  if (chosen < kFormats.size()) return chosen;
  // PNG makes smaller files of colour tables, but doesn't move.
  const bool prefers_png = document.frames.size() == 1 && !avoids_png8_;
  const bool is_png = named != nullptr;  // of either kind
  const FormatRow with_table = is_png || prefers_png ? kPNG8 : kGIF;
  const auto scaled = [&](int side, Key scale) {  // what a document keeps is for all sizes
    return std::round(GetScaledSide(side, WritesFiles() ? Find(scale) : nullptr));
  };
  const double pixels = scaled(document.width, kVDKeyHorizontalScale) * scaled(document.height, kVDKeyVerticalScale);
  const FormatRow best = FindBestFormat(document, pixels, with_table);
  const FormatRow second = is_png && best != with_table ? kPNG24 : with_table;
  const FormatRow by_preference[] = {best, second, kGIF, kJPEG, kPNG8, kPNG24, kWBMP};
  const auto find = [&](auto fits) {
    return std::ranges::find_if(by_preference, [&](FormatRow row) { return AllowsFormat(named, row) && fits(row); });
  };
  const auto* row = find([&](FormatRow format) { return HasAllSettings(format); });
  // A recording may hold something for photographs and something for drawings.
  if (row == std::end(by_preference)) row = find([&](FormatRow format) { return FormatHasAllOf(asked_, format); });
  return row == std::end(by_preference) ? by_preference[0] : *row;
}

std::set<std::string_view> ExportSettings::ListUnused(const Document& document) const {
  if (recorded_.size() == 0) return {};  // without another look at the picture
  const size_t own = FindFormatRow(recorded_.Find(kVDKeyFormat));
  const size_t row = own < kFormats.size() ? own : ChooseFormat(document);
  std::set<std::string_view> names;
  for (const Term& term : kSettings) {
    const bool is_always_recorded = term.name.starts_with("matte");
    const ActionValue* value = recorded_.Find(term.key);
    if (value != nullptr && !is_always_recorded && !CanFollow(row, term, *value)) names.insert(term.name);
  }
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
  if (!leaves_rest) action.Put(kVDKeyFormat, DefaultValue(*FindTerm(kVDKeyFormat), format_row));
  for (const Term& term : kSettings)
    if (term.key != kVDKeyFormat && term.IsUsedBy(format_row) && (!leaves_rest || Find(term.key) != nullptr)) put(term);
  for (const Term& term : kSaveTerms)
    if (term.key != kVDKeyOperation && term.type != ValueType::kAlias && term.key != kVDKeyDestinationIsFolder)
      put(term);
  // A dither thins out half-transparent parts; the default matte would fade what is left of them once more.
  if (Find(kVDKeyMatte) == nullptr && DithersTransparency(action)) action.Put(kVDKeyMatte, false);
  return action;
}

EditorDescriptor ExportSettings::MakeProposal(const Document& document) const {
  EditorDescriptor action = HasTargetSettings() ? MakeAction(document) : EditorDescriptor();
  const auto is_named = [&](const Term& term) { return term.key != kVDKeyFormat && Find(term.key) != nullptr; };
  if (recorded_.Find(kVDKeyFormat) == nullptr && std::ranges::none_of(kSettings, is_named))
    ReduceToNamed(document, action);
  for (const Term& term : kSaveTerms) {
    const ActionValue* value = Find(term.key);
    value != nullptr ? action.Put(term.key, *value) : void(action.Remove(term.key));
  }
  return action;
}

std::filesystem::path ExportSettings::GetRecordedDestination() const {
  return GetPath(recorded_.Get<Alias>(kVDKeyDestination));
}

bool ExportSettings::AsksForSize() const {
  return std::ranges::any_of(kSizes, [&](Key key) { return asked_.Find(key) != nullptr; });
}

double GetScaledSide(int side, const ActionValue* scale) {
  const auto* percent = std::get_if<UnitNumber>(scale);
  return percent == nullptr ? side : std::max(1.0, side * percent->value / 100);
}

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

void RemoveTargetSettings(EditorDescriptor& action) {
  for (const Term& term : kSettings) action.Remove(term.key);
}

bool DithersTransparency(const EditorDescriptor& action) {
  const Term& dither = *FindTerm(kVDKeyTransparencyDither);
  const ActionValue* chosen = action.Find(dither.key);
  return action.Get<bool>(kVDKeyTransparency) && chosen != nullptr && *chosen != ParseTermValue(dither, "none");
}

bool IsSave(const ActionValue& operation) {
  return operation == ActionValue(Enumerated{kVDTypeOperation, kVDOperationSave});
}
