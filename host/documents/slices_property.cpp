#include "host/documents/slices_property.h"

#include <algorithm>
#include <tuple>

#include "host/actions/action_descriptor.h"
#include "host/actions/string_ids.h"
#include "platform/lookup.h"
#include "platform/text/text_cutting.h"

namespace {

// Six begins with an older record, and has the named values of eight behind it.
constexpr uint32_t kVersionWithRecord = 6, kVersion = 8;

// The editor's names for what it stores; some of them have had four letters since long ago.
Key KeyOf(std::string_view name) {
  constexpr std::pair<std::string_view, Key> kLetters[] = {
      {"blue", VD_CODE('B', 'l', ' ', ' ')},   {"bottom", VD_CODE('B', 't', 'o', 'm')},
      {"center", VD_CODE('C', 'n', 't', 'r')}, {"color", VD_CODE('C', 'l', 'r', ' ')},
      {"green", VD_CODE('G', 'r', 'n', ' ')},  {"image", VD_CODE('I', 'm', 'g', ' ')},
      {"left", VD_CODE('L', 'e', 'f', 't')},   {"message", VD_CODE('M', 's', 'g', 'e')},
      {"middle", VD_CODE('M', 'd', 'd', 'l')}, {"name", VD_CODE('N', 'm', ' ', ' ')},
      {"none", VD_CODE('N', 'o', 'n', 'e')},   {"red", VD_CODE('R', 'd', ' ', ' ')},
      {"right", VD_CODE('R', 'g', 'h', 't')},  {"target", VD_CODE('n', 'u', 'l', 'l')},
      {"top", VD_CODE('T', 'o', 'p', ' ')},    {"type", VD_CODE('T', 'y', 'p', 'e')}};
  const Key letters = platform::LookUp(kLetters, name);
  return letters != 0 ? letters : CodeOfName(name);
}

constexpr std::pair<std::string_view, std::string Slice::*> kTexts[] = {
    {"name", &Slice::name},       {"url", &Slice::link},   {"target", &Slice::target},
    {"message", &Slice::message}, {"altTag", &Slice::alt}, {"cellText", &Slice::text}};

EditorDescriptor MakeValues(std::initializer_list<std::pair<std::string_view, ActionValue>> values) {
  EditorDescriptor descriptor;
  for (const auto& [name, value] : values) descriptor.Put(KeyOf(name), value);
  return descriptor;
}

EditorDescriptor DescribeArea(int left, int top, int width, int height) {
  return MakeValues({{"left", left}, {"top", top}, {"right", left + width}, {"bottom", top + height}});
}

Enumerated Choose(std::string_view type, std::string_view value) { return {KeyOf(type), KeyOf(value)}; }

EditorDescriptor DescribeSlice(const Slice& slice) {
  const uint32_t background = slice.background;
  const auto aligned = [](const std::string& align) { return align.empty() ? "default" : align; };
  EditorDescriptor values =
      MakeValues({{"sliceID", slice.id},
                  {"groupID", slice.group},
                  {"origin", Choose("ESliceOrigin", "userGenerated")},
                  {"type", Choose("ESliceType", slice.has_image ? "image" : "noImage")},
                  {"bounds", DescribeArea(slice.left, slice.top, slice.width, slice.height)},
                  {"cellTextIsHTML", !slice.is_plain_text},
                  {"horzAlign", Choose("ESliceHorzAlign", aligned(slice.align))},
                  {"vertAlign", Choose("ESliceVertAlign", aligned(slice.vertical_align))},
                  {"bgColorType", Choose("ESliceBGColorType", background == 0                  ? "none"
                                                              : background == kMatteBackground ? "matte"
                                                                                               : "color")},
                  {"bgColor", MakeValues({{"red", int(background >> 16 & 255)},
                                          {"green", int(background >> 8 & 255)},
                                          {"blue", int(background & 255)}})}});
  for (const auto& [name, text] : kTexts) values.Put(KeyOf(name), slice.*text);
  return values;
}

// The word whose name was stored; empty for the default.
std::string FindWord(Key stored, std::span<const std::string_view> words) {
  const auto found = std::ranges::find(words, stored, KeyOf);
  return found == words.end() ? std::string() : std::string(*found);
}

Slice ReadStoredSlice(const EditorDescriptor& values, const Document& document) {
  const auto number = [&](std::string_view name) { return values.Get<int32_t>(KeyOf(name)); };
  const auto choice = [&](std::string_view name) { return values.Get<Enumerated>(KeyOf(name)).value; };
  Slice slice;
  slice.id = number("sliceID");
  slice.group = number("groupID");
  slice.has_image = choice("type") != KeyOf("noImage");
  for (const auto& [name, text] : kTexts) slice.*text = values.Get<std::string>(KeyOf(name));
  slice.is_plain_text = !values.Get<bool>(KeyOf("cellTextIsHTML"));
  slice.align = FindWord(choice("horzAlign"), kAligns);
  slice.vertical_align = FindWord(choice("vertAlign"), kVerticalAligns);
  if (choice("bgColorType") == KeyOf("matte")) slice.background = kMatteBackground;
  if (choice("bgColorType") == KeyOf("color")) {
    slice.background = 0xFF;
    const auto color = values.Get<EditorDescriptor>(KeyOf("bgColor"));
    for (const char* part : {"red", "green", "blue"})
      slice.background = slice.background << 8 | uint8_t(color.Get<int32_t>(KeyOf(part)));
  }
  const auto area = values.Get<EditorDescriptor>(KeyOf("bounds"));
  const auto edge = [&](std::string_view name) { return area.Get<int32_t>(KeyOf(name)); };
  const int left = edge("left"), top = edge("top"), right = edge("right"), bottom = edge("bottom");
  if (left < 0 || top < 0 || left >= right || top >= bottom || right > document.width || bottom > document.height)
    throw Failure("a slice lies outside of the document");
  std::tie(slice.left, slice.top, slice.width, slice.height) = std::tuple(left, top, right - left, bottom - top);
  return slice;
}

void SkipRecord(BigEndianReader& in) {
  constexpr uint32_t kMadeOfLayer = 1;
  in.GetBytes(4 * sizeof(uint32_t));  // the document's edges
  in.GetUTF16();
  for (uint32_t count = in.Get32(); count > 0; --count) {
    in.GetBytes(2 * sizeof(uint32_t));  // ID and group
    if (in.Get32() == kMadeOfLayer) in.Get32();
    in.GetUTF16();                      // the name
    in.GetBytes(5 * sizeof(uint32_t));  // type and edges
    for (int text = 0; text < 4; ++text) in.GetUTF16();
    in.Get8();
    in.GetUTF16();                      // what stands in place of an image
    in.GetBytes(3 * sizeof(uint32_t));  // how it is aligned, and its background
  }
}

std::vector<Slice> ReadStoredSlices(std::span<const uint8_t> property, const Document& document) {
  BigEndianReader in(property);
  const uint32_t version = in.Get32();
  if (version != kVersion && version != kVersionWithRecord) throw Failure("the slices have another form");
  if (version == kVersionWithRecord) SkipRecord(in);
  std::vector<Slice> slices;
  for (const ActionValue& value : ReadDescriptor(in.GetRest()).Get<ActionList>(KeyOf("slices"))) {
    const auto* values = std::get_if<EditorDescriptor>(&value);
    if (values != nullptr && values->Get<Enumerated>(KeyOf("origin")).value != KeyOf("autoGenerated"))
      slices.push_back(ReadStoredSlice(*values, document));
  }
  return slices;
}

}  // namespace

Bytes MakeSlicesProperty(const Document& document) {
  ActionList slices;
  for (const Slice& slice : document.slices) slices.emplace_back(DescribeSlice(slice));
  BigEndianWriter out;
  out.Put32(kVersion);
  out.PutBytes(WriteDescriptor(MakeValues({{"bounds", DescribeArea(0, 0, document.width, document.height)},
                                           {"baseName", std::string(platform::CutExtension(document.name))},
                                           {"slices", std::move(slices)}})));
  return out.Take();
}

void TakeSlicesProperty(std::span<const uint8_t> property, Document& document) {
  for (Slice& slice : ReadStoredSlices(property, document)) {
    std::ranges::replace(slice.text, '\r', '\n');  // the plug-in's line ends
    const auto old = std::ranges::find(document.slices, slice.id, &Slice::id);
    if (old == document.slices.end()) {
      document.slices.push_back(std::move(slice));
    } else {
      slice.is_selected = old->is_selected;
      slice.settings = old->settings;
      slice.said = old->said;
      *old = std::move(slice);
    }
  }
}
