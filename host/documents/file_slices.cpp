#include "host/documents/file_slices.h"

#include <algorithm>
#include <charconv>

#include "host/actions/term_values.h"
#include "host/documents/name_number.h"

namespace {

struct TextField {
  const char* key;
  std::string Slice::*text;
  std::span<const std::string_view> choices = {};  // without any it takes every text
};

constexpr TextField kTextFields[] = {{"name", &Slice::name},
                                     {"link", &Slice::link},
                                     {"target", &Slice::target},
                                     {"alt", &Slice::alt},
                                     {"message", &Slice::message},
                                     {"text", &Slice::text},
                                     {"align", &Slice::align, kAligns},
                                     {"vertical-align", &Slice::vertical_align, kVerticalAligns}};

uint32_t ReadBackground(const Node& node) {
  const std::string text = node.GetText("background");
  if (text.empty()) return 0;
  if (text == "matte") return kMatteBackground;
  const std::optional<uint32_t> color = ParseColor(text);
  if (!color) node.Fail("has the background \"" + text + "\": it can be a colour like #fdf6e3, or matte");
  return 0xFF000000 | *color;
}

Slice ReadSlice(const Node& node, int width, int height) {
  Slice slice;
  slice.left = node.GetInteger("left", 0, 0, width - 1);
  slice.top = node.GetInteger("top", 0, 0, height - 1);
  slice.width = node.GetInteger("width", width - slice.left, 1, width - slice.left);
  slice.height = node.GetInteger("height", height - slice.top, 1, height - slice.top);
  for (const TextField& field : kTextFields)
    slice.*field.text = field.choices.empty() ? node.GetText(field.key) : node.GetChoice(field.key, field.choices);
  slice.has_image = node.GetFlag("image", !node.Has("text"));
  slice.is_plain_text = node.GetFlag("plain-text", false);
  slice.background = ReadBackground(node);
  slice.settings = node.GetText("settings");
  slice.is_selected = node.GetFlag("selected", false);
  return slice;
}

// What ReadSlice reads back, without the defaults.
JSON WriteFields(const Slice& slice) {
  JSON fields = {{"left", slice.left}, {"top", slice.top}, {"width", slice.width}, {"height", slice.height}};
  for (const TextField& field : kTextFields)
    if (!(slice.*field.text).empty()) fields[field.key] = slice.*field.text;
  fields["image"] = slice.has_image;
  if (slice.is_plain_text) fields["plain-text"] = true;
  if (slice.background != 0)
    fields["background"] = slice.background == kMatteBackground ? "matte" : FormatColor(slice.background);
  if (!slice.settings.empty()) fields["settings"] = slice.settings;
  return fields;
}

// Puts into the file's entry what differs between `before` and `now`. `said` is the entry as it was read.
void Change(JSON& entry, const JSON& said, const JSON& before, const JSON& now) {
  const auto differs = [](const JSON& a, const JSON& b, const std::string& key) {
    return a.value(key, JSON()) != b.value(key, JSON());
  };
  const bool is_image_edited = differs(entry, said, "image");
  for (const auto& [key, value] : now.items())
    if (key != "image" && differs(before, now, key)) entry[key] = value;
  for (const auto& [key, value] : before.items())
    if (!now.contains(key)) entry.erase(key);

  // Where `image` isn't said, `text` tells whether there is one.
  const bool is_new = differs(before, now, "image") || (differs(before, now, "text") && !is_image_edited);
  const auto is_right = [&] { return entry.value("image", !entry.contains("text")) == now.at("image"); };
  if (!is_new || is_right()) return;
  entry.erase("image");
  if (!is_right()) entry["image"] = now.at("image");
}

std::vector<Slice> ReadList(const JSON& json, int width, int height, std::vector<std::string>* warnings = nullptr) {
  std::vector<Slice> slices;
  Node(json, "", warnings).ForEach("slices", [&](const Node& node) {
    slices.push_back(ReadSlice(node, width, height));
    slices.back().id = int(slices.size());
  });
  // Whatever the order of its keys.
  for (Slice& slice : slices) slice.said = nlohmann::json(json.at("slices").at(size_t(slice.id) - 1)).dump();
  return slices;
}

int GetGroup(const std::string& settings) {
  int number = -1;
  const char* end = settings.data() + settings.size();
  const auto [rest, error] = std::from_chars(settings.data(), end, number);
  return error == std::errc() && rest == end && number >= 0 ? number : NumberOfName(settings);
}

// A slice without a word for its settings gets the lowest free number. Where others have words, a slice that is gone
// may have left its settings under that number.
void AssignGroups(std::vector<Slice>& slices, bool has_stored_settings) {
  std::set<int> taken;
  for (Slice& slice : slices)
    if (!slice.settings.empty()) taken.insert(slice.group = GetGroup(slice.settings));
  const bool is_number_sure = taken.empty() || !has_stored_settings;
  int number = 1;
  for (Slice& slice : slices) {
    if (!slice.settings.empty()) continue;
    while (taken.contains(number)) ++number;
    slice.group = is_number_sure ? number++ : NumberOfName(slice.said);
  }
}

// Whether somebody may have edited one into the other: a new slice has another name and another corner.
bool MayBeSame(const Slice& a, const Slice& b) {
  return (!a.name.empty() && a.name == b.name) || (a.left == b.left && a.top == b.top);
}

// Where the slice stands in the file now, or the end of its list. One that was edited since it was read (`before`) is
// known by its place, as long as none came or went, and the place isn't that of another.
size_t FindPlace(const std::vector<Slice>& in_file, const std::vector<Slice>& then, const Slice& slice,
                 const Slice& before) {
  const auto find = [](const std::vector<Slice>& slices, const std::string& said) {
    return size_t(std::ranges::find(slices, said, &Slice::said) - slices.begin());
  };
  const size_t place = size_t(slice.id) - 1;
  if (place < in_file.size() && in_file[place].said == slice.said) return place;
  const size_t same = find(in_file, slice.said);
  const bool is_as_long = in_file.size() + size_t(std::ranges::count(then, "", &Slice::said)) == then.size();
  const bool was_edited = is_as_long && same == in_file.size() && find(then, in_file[place].said) == then.size() &&
                          MayBeSame(in_file[place], before);
  return was_edited ? place : same;
}

}  // namespace

void ReadSlices(const JSON& json, Document& document) {
  document.slices = ReadList(json, document.width, document.height, &document.warnings);
  AssignGroups(document.slices, HasStoredSettings(document));
}

void UpdateSlices(const Document& document, JSON& json, std::vector<std::string>& warnings) {
  const auto [width, height] = std::pair(document.width, document.height);
  const std::vector<Slice> in_file = ReadList(json, width, height);
  const bool has_stored_settings = HasStoredSettings(document);
  JSON entries = json.value("slices", JSON::array());
  for (Slice slice : document.slices) {
    const bool leads_to_settings = !slice.settings.empty() && GetGroup(slice.settings) == slice.group;
    if (has_stored_settings && !leads_to_settings) slice.settings = std::to_string(slice.group);
    const JSON now = WriteFields(slice);
    if (slice.said.empty()) {
      entries.push_back(JSON::object());
      Change(entries.back(), JSON::object(), WriteFields(Slice()), now);
      continue;
    }
    const JSON said = JSON::parse(slice.said);
    const Slice before = ReadSlice(Node(said, ""), width, height);
    if (now == WriteFields(before)) continue;
    const size_t place = FindPlace(in_file, document.slices, slice, before);
    if (place < in_file.size()) {
      Change(entries[place], said, WriteFields(before), now);
    } else {
      warnings.push_back("the slice " + GetLabel(slice) +
                         " was changed by hand, too: what the window has changed in it is left out");
    }
  }
  if (!entries.empty()) json["slices"] = std::move(entries);
}
