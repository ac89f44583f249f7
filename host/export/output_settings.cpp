#include "host/export/output_settings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>

#include "host/actions/string_ids.h"
#include "host/actions/term_values.h"
#include "host/output_files.h"
#include "platform/picture_files.h"
#include "platform/text/ascii.h"
#include "platform/text/text_cutting.h"

namespace {

using Changes = OutputOption::Changes;

// A stored name as a template argument.
template <size_t N>
struct Name {
  char text[N];
  constexpr Name(const char (&literal)[N]) { std::copy_n(literal, N, text); }
  constexpr operator std::string_view() const { return {text, N - 1}; }
};

constexpr Name kPage = "HTMLSettings";
constexpr Name kFiles = "FileSavingSettings";
constexpr Name kNames = "NameCompatibility";
constexpr Name kBackground = "HTMLBackgroundSettings";
constexpr Name kXHTML = "OutputXHTML";
constexpr Name kMetadata = "MetadataOutputSettings";

template <typename Value>
struct Choice {
  std::string_view text;
  Value value;
};

constexpr Choice<bool> kFlags[] = {{"yes", true}, {"no", false}};
constexpr Choice<int32_t> kCases[] = {{"upper", 0}, {"mixed", 1}, {"lower", 3}};
constexpr Choice<int32_t> kLineEndings[] = {{"mac", 0}, {"windows", 1}, {"unix", 2}, {"auto", 3}};
constexpr Choice<bool> kLayouts[] = {{"table", false}, {"layers", true}};
constexpr Choice<int32_t> kStyles[] = {{"id", 0}, {"inline", 1}, {"class", 2}};
constexpr Choice<bool> kExtensions[] = {{"htm", false}, {"html", true}};
constexpr Choice<int32_t> kSpacers[] = {{"always", 0}, {"auto", 1}, {"never", 2}, {"bottom", 3}, {"auto-bottom", 4}};
constexpr Choice<int32_t> kEmptyCells[] = {{"image", 0}, {"cell", 1}, {"no-wrap", 2}};
constexpr Choice<int32_t> kCellSizes[] = {{"always", 0}, {"auto", 1}, {"never", 2}};
constexpr Choice<int32_t> kEncodings[] = {
    {"utf-8", 65001}, {"iso-8859-1", 1}, {"mac-roman", 2}, {"windows-1252", 1252}};

// Puts what a word stands for in its place.
template <const auto& kChoices, Name... kPath>
bool ReadChoice(std::string_view text, Changes& changes) {
  const std::string word = platform::ToLowerASCII(text);
  const auto* choice = std::ranges::find(kChoices, word, [](const auto& each) { return each.text; });
  if (choice == std::end(kChoices)) return false;
  changes.push_back({{kPath...}, choice->value});
  return true;
}

// XHTML asks for more than its own flag. What it has changed gets its usual value back with HTML.
bool ReadXHTML(std::string_view text, Changes& changes) {
  constexpr int32_t kLowerCase = 3;
  if (!ReadChoice<kFlags, kPage, kXHTML>(text, changes)) return false;
  const bool is_xhtml = changes.back().value == ActionValue(true);
  changes.push_back({{kPage, "CloseAllTags"}, is_xhtml});
  changes.push_back({{kPage, "QuoteAllAttributes"}, true});
  changes.push_back({{kPage, "TagCase"}, kLowerCase});
  changes.push_back({{kPage, "AttributeCase"}, kLowerCase});
  changes.push_back({{kPage, "IncludeZeroMargins"}, !is_xhtml});
  changes.push_back({{kPage, "AlwaysAddAltAttribute"}, true});
  return true;
}

bool ReadSpacers(std::string_view text, Changes& changes) {
  return ReadChoice<kSpacers, kPage, "SpacersVertical">(text, changes) &&
         ReadChoice<kSpacers, kPage, "SpacersHorizontal">(text, changes);
}

bool ReadIndent(std::string_view text, Changes& changes) {
  constexpr int32_t kTabs = -1;
  constexpr int kWidest = 16;
  const double spaces = text == "tabs" ? kTabs : ParseNumber(text).value_or(-2);
  if (spaces < kTabs || spaces > kWidest || spaces != std::floor(spaces)) return false;
  changes.push_back({{kPage, "Indent"}, int32_t(spaces)});
  return true;
}

bool ReadImageFolder(std::string_view text, Changes& changes) {
  if (text.empty() || text.find("://") != text.npos) return false;
  const bool used = text != "none";
  changes.push_back({{kPage, kFiles, "UseImageSubfolder"}, used});
  if (used) changes.push_back({{kPage, kFiles, "ImageSubfolderName"}, std::string(text)});
  return true;
}

// A list of words, or "none": each word switches its flag on, and those that are missing are off.
struct FlagWord {
  std::string_view word;
  std::string_view key;
};

template <size_t N>
bool ReadFlagWords(std::string_view text, const FlagWord (&words)[N], std::array<bool, N>& chosen) {
  chosen = {};
  if (text == "none") return true;
  while (!text.empty()) {
    const std::string word = platform::ToLowerASCII(platform::TakeUpTo(text, ','));
    const auto found = std::find_if(words, words + N, [&](const FlagWord& flag) { return flag.word == word; });
    if (found == words + N) return false;
    chosen[size_t(found - words)] = true;
  }
  return true;
}

bool ReadNameRules(std::string_view text, Changes& changes) {
  constexpr FlagWord kSystems[] = {
      {"mac", "NameCompatMac"}, {"windows", "NameCompatWindows"}, {"unix", "NameCompatUNIX"}};
  std::array<bool, std::size(kSystems)> chosen;
  if (!ReadFlagWords(text, kSystems, chosen)) return false;
  for (size_t i = 0; i < chosen.size(); ++i) changes.push_back({{kPage, kFiles, kNames, kSystems[i].key}, chosen[i]});
  return true;
}

constexpr int32_t kExtension = 22;
constexpr int32_t kUpperExtension = 23;
constexpr int32_t kNoPart = 24;
constexpr int32_t kSliceName = 1;
constexpr int32_t kSliceWord = 4;  // in the names of slices that have none

// Parts of file names, by their stored number. Those for rollovers are left out: these documents have none.
constexpr Choice<int32_t> kNameParts[] = {
    {"document", 0},  {"slice", kSliceName}, {"number", 8},       {"number2", 9},           {"abc", 10},
    {"ABC", 11},      {"mmddyy", 12},        {"mmdd", 13},        {"ddmmyy", 14},           {"ddmm", 15},
    {"yyyymmdd", 16}, {"yymmdd", 17},        {"yyddmm", 18},      {"mmddyyyy", 26},         {"_", 19},
    {"-", 20},        {"space", 21},         {"ext", kExtension}, {"EXT", kUpperExtension},
};

// "document,_,number2,ext": anything else between the commas is text.
template <Name kKey, size_t kSlots, int32_t kSlice>
bool ReadNameParts(std::string_view text, Changes& changes) {
  auto is_end = [](const ActionValue& part) {
    return part == ActionValue(kExtension) || part == ActionValue(kUpperExtension);
  };
  std::string last_texts = "x";  // behind all other parts, as a file's name
  ActionList parts;
  while (!text.empty()) {
    const std::string_view word = platform::TakeUpTo(text, ',');
    // In capitals they are other parts, or text.
    if (const auto* part = std::ranges::find(kNameParts, word, &Choice<int32_t>::text); part != std::end(kNameParts)) {
      parts.push_back(part->value == kSliceName ? kSlice : part->value);
      last_texts = "x";
    } else {
      parts.push_back(std::string(word));
      last_texts += word;
    }
  }
  // Few programs and servers know an image whose name has no end.
  const bool names_format = !GetFormatOfExtension(GetLowerExtension(last_texts)).empty();
  if (kSlice == kSliceName && !parts.empty() && !names_format && std::ranges::none_of(parts, is_end))
    parts.push_back(kExtension);
  if (parts.empty() || parts.size() > kSlots) return false;
  // The window has the end of a file's name in the last place, and other parts before it.
  const bool has_end = kSlice == kSliceName && is_end(parts.back());
  parts.insert(parts.end() - has_end, kSlots - parts.size(), kNoPart);
  changes.push_back({{kPage, kFiles, kKey}, std::move(parts)});
  return true;
}

bool ReadBackground(std::string_view text, Changes& changes) {
  constexpr int32_t kNone = 0, kMatte = 1, kOwnColor = 2;
  const std::optional<uint32_t> color = ParseColor(text);
  if (text != "none" && text != "matte" && !color) return false;
  changes.push_back({{kBackground, "BackgroundColorState"},
                     text == "none"    ? kNone
                     : text == "matte" ? kMatte
                                       : kOwnColor});
  if (!color) return true;
  changes.push_back({{kBackground, "BackgroundColorRed"}, int32_t(*color >> 16)});
  changes.push_back({{kBackground, "BackgroundColorGreen"}, int32_t(*color >> 8 & 255)});
  changes.push_back({{kBackground, "BackgroundColorBlue"}, int32_t(*color & 255)});
  return true;
}

bool ReadBackgroundImage(std::string_view text, Changes& changes) {
  const bool is_on_the_web = text.find("://") != text.npos;
  if (!is_on_the_web && !platform::IsPictureFile(std::string(text)))
    throw UsageError("needs a picture that is there, not '" + std::string(text) + "'");
  std::string path = is_on_the_web ? std::string(text) : std::filesystem::absolute(text).string();
  changes.push_back({{kBackground, "BackgroundImagePath"}, std::move(path)});
  return true;
}

bool ReadMetadata(std::string_view text, Changes& changes) {
  constexpr size_t kXMP = 2;
  constexpr FlagWord kKinds[] = {{"copyright", "AddCustomKQ"},
                                 {"exif", "AddEXIF"},
                                 {"xmp", "AddXMP"},
                                 {"short-xmp", "WriteMinimalXMP"},
                                 {"source", "AddXMPSourceFileURI"},
                                 {"sidecar", "WriteXMPToSidecarFiles"}};
  std::array<bool, std::size(kKinds)> chosen;
  if (!ReadFlagWords(text, kKinds, chosen)) return false;
  // What stands behind XMP says how it is written.
  chosen[kXMP] = std::find(chosen.begin() + kXMP, chosen.end(), true) != chosen.end();
  for (size_t i = 0; i < chosen.size(); ++i) changes.push_back({{kMetadata, kKinds[i].key}, chosen[i]});
  changes.push_back({{kPage, kFiles, "IncludeXMP"}, chosen[kXMP]});
  return true;
}

constexpr OutputOption kOptions[] = {
    {"layout", "table|layers", "How the page places its images [table]", ReadChoice<kLayouts, kPage, "UseCSS">},
    {"styles", "id|inline|class", "How layers name their styles [id]", ReadChoice<kStyles, kPage, "StylesFormat">},
    {"xhtml", "", "Write XHTML instead of HTML", ReadXHTML},
    {"page-extension", "html|htm", "End of the page's file name [html]",
     ReadChoice<kExtensions, kPage, "UseLongHTMLExtension">},
    {"encoding", "utf-8|iso-8859-1|mac-roman|windows-1252", "Encoding of the page [utf-8]",
     ReadChoice<kEncodings, kPage, "Encoding">},
    {"comments", "", "Mark the generated part with comments [yes]", ReadChoice<kFlags, kPage, "IncludeComments">},
    {"zero-margins", "", "Page without margins [yes; with --xhtml: no]",
     ReadChoice<kFlags, kPage, "IncludeZeroMargins">},
    {"empty-alt", "", "Empty alternative texts where there is none [yes]",
     ReadChoice<kFlags, kPage, "AlwaysAddAltAttribute">},
    {"escape-links", "", "Escape letters beyond ASCII in links", ReadChoice<kFlags, kPage, "EscapeDoubleByteURLChars">},
    {"spacers", "always|auto|never|bottom|auto-bottom", "Rows and columns that hold a table open [auto-bottom]",
     ReadSpacers},
    {"empty-cells", "image|cell|no-wrap", "How empty cells keep their size [image]",
     ReadChoice<kEmptyCells, kPage, "SpacersEmptyCells">},
    {"cell-sizes", "always|auto|never", "Width and height on table cells [auto]",
     ReadChoice<kCellSizes, kPage, "TDWidthHeight">},
    {"tag-case", "lower|upper|mixed", "Letters of tags [lower]", ReadChoice<kCases, kPage, "TagCase">},
    {"attribute-case", "lower|upper|mixed", "Letters of attributes [lower]",
     ReadChoice<kCases, kPage, "AttributeCase">},
    {"quote-attributes", "", "Quote every attribute [yes]", ReadChoice<kFlags, kPage, "QuoteAllAttributes">},
    {"close-tags", "", "Close every tag", ReadChoice<kFlags, kPage, "CloseAllTags">},
    {"indent", "tabs|0 to 16", "Indentation of the page [tabs]", ReadIndent},
    {"line-endings", "auto|unix|windows|mac", "Ends of lines; auto is as windows [auto]",
     ReadChoice<kLineEndings, kPage, "LineEndings">},
    {"background", "matte|none|COLOR", "Background colour of the page [matte]", ReadBackground},
    {"background-image", "FILE|URL", "Picture behind the page", ReadBackgroundImage},
    {"image-as-background", "", "Use a picture without slices as the page's background",
     ReadChoice<kFlags, kBackground, "UseImageAsBackground">},
    {"copy-background", "", "Copy the background picture beside the page [yes]",
     ReadChoice<kFlags, kPage, kFiles, "CopyBackground">},
    {"image-folder", "NAME|none", "Folder for the images of pages and slices [images]", ReadImageFolder,
     "a folder's name or none"},
    {"image-names", "PARTS", "Names of the images of slices [slice,ext]",
     ReadNameParts<"SavingFileNameComponents", 9, kSliceName>, "up to 9 parts with commas between them"},
    {"slice-names", "PARTS", "Names of slices without one [document,_,number2]",
     ReadNameParts<"SliceFileNameComponents", 6, kSliceWord>, "up to 6 parts with commas between them"},
    {"name-rules", "LIST", "Names must suit these systems: mac, windows, unix [windows,unix]", ReadNameRules,
     "mac, windows and unix with commas between them, or none"},
    {"long-extensions", "", "Images of a page end in .jpeg and .wbmp, not .jpg and .wbm",
     ReadChoice<kFlags, kPage, kFiles, "UseLongExtensions">},
    {"metadata", "LIST", "What images carry: copyright, exif, xmp, short-xmp, source, sidecar or none [copyright]",
     ReadMetadata, "copyright, exif, xmp, short-xmp, source and sidecar with commas between them, or none"},
};

// The other settings are about images and the names of files.
bool IsOfPage(const Changes::value_type& change) {
  return change.path[0] == kBackground || (change.path[0] == kPage && change.path[1] != kFiles);
}

}  // namespace

std::span<const OutputOption> GetOutputOptions() { return kOptions; }

void OutputChoices::Set(const OutputOption& option, std::string_view text) {
  chosen_[option.name] = text;
  Changes changes;
  if (!option.read(text, changes)) {
    const std::string_view takes = option.takes.empty() ? "yes or no" : option.takes;
    throw UsageError("takes " + std::string(option.needs.empty() ? takes : option.needs) + ", not '" +
                     std::string(text) + "'");
  }
  if (std::ranges::all_of(changes, IsOfPage)) page_options_.push_back(option.name);
  if (option.read == ReadXHTML) {
    xhtml_ = std::move(changes);
  } else {
    std::ranges::move(changes, std::back_inserter(changes_));
  }
}

std::string_view OutputChoices::Find(std::string_view name) const {
  const auto found = chosen_.find(name);
  return found == chosen_.end() ? std::string_view() : found->second;
}

void OutputChoices::Suggest(std::string_view name, std::string_view text) {
  if (!IsChosen(name)) Set(*std::ranges::find(kOptions, name, &OutputOption::name), text);
}

void OutputChoices::PutAt(EditorDescriptor& descriptor, std::span<const std::string_view> path,
                          const ActionValue& value) {
  const Key key = CodeOfName(path[0]);
  if (path.size() == 1) return descriptor.Put(key, value);
  auto inner = descriptor.Get<EditorDescriptor>(key);
  PutAt(inner, path.subspan(1), value);
  descriptor.Put(key, std::move(inner));
}

Bytes OutputChoices::ApplyTo(const Bytes& stored) const {
  EditorDescriptor settings = stored.empty() ? EditorDescriptor() : ReadDescriptor(stored);
  settings.Put(CodeOfName("Version"), 0);
  const bool was_xhtml = settings.Get<EditorDescriptor>(CodeOfName(kPage)).Get<bool>(CodeOfName(kXHTML));
  if (!xhtml_.empty() && xhtml_.front().value != ActionValue(was_xhtml))
    for (const Change& change : xhtml_) PutAt(settings, change.path, change.value);
  for (const Change& change : changes_) PutAt(settings, change.path, change.value);
  return WriteDescriptor(settings);
}
