#include "host/documents/document_file.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "api/animation_suite.h"
#include "host/documents/base64.h"
#include "host/documents/color_conversion.h"
#include "host/documents/picture_import.h"
#include "host/file_bytes.h"
#include "host/file_saving.h"
#include "platform/text/text_bytes.h"

namespace {

using JSON = nlohmann::ordered_json;

// A place in the file: reads values with defaults, and says where the wrong ones stand.
class Node {
 public:
  Node(const JSON& json, std::string place) : json_(json), place_(std::move(place)) {
    if (!json.is_object()) Fail("must be a group of values in { }");
  }

  [[noreturn]] void Fail(const std::string& problem) const {
    throw Failure((place_.empty() ? "the document" : place_) + " " + problem);
  }

  bool Has(const char* key) const { return json_.contains(key); }

  std::string GetText(const char* key, std::string otherwise = "") const {
    return Get<std::string>(key, std::move(otherwise), &JSON::is_string, "must be a text in quotes");
  }
  bool GetFlag(const char* key, bool otherwise) const {
    return Get<bool>(key, otherwise, &JSON::is_boolean, "must be true or false");
  }
  double GetNumber(const char* key, double otherwise, double smallest, double largest) const {
    const double value = Get<double>(key, otherwise, &JSON::is_number, "must be a number");
    if (value < smallest || value > largest)
      throw Failure(Place(key) + " must lie between " + Plain(smallest) + " and " + Plain(largest));
    return value;
  }
  int GetInteger(const char* key, int otherwise, int smallest, int largest) const {
    return int(std::lround(GetNumber(key, otherwise, smallest, largest)));
  }

  // Calls `read` for each entry of a list; a missing list is empty.
  template <typename Read>
  void ForEach(const char* key, Read read) const {
    if (!Has(key)) return;
    const JSON& list = json_.at(key);
    if (!list.is_array()) throw Failure(Place(key) + " must be a list in [ ]");
    for (size_t i = 0; i < list.size(); ++i) read(Node(list[i], Place(key) + "[" + std::to_string(i) + "]"));
  }

  // The same for a list of texts.
  std::vector<std::string> GetTexts(const char* key) const {
    if (!Has(key)) return {};
    const JSON& list = json_.at(key);
    const bool valid =
        list.is_array() && std::all_of(list.begin(), list.end(), [](const JSON& text) { return text.is_string(); });
    if (!valid) throw Failure(Place(key) + " must be a list of texts");
    return list.get<std::vector<std::string>>();
  }

 private:
  template <typename T>
  T Get(const char* key, T otherwise, bool (JSON::*is_right)() const noexcept, const char* problem) const {
    if (!Has(key)) return otherwise;
    const JSON& value = json_.at(key);
    if (!(value.*is_right)()) throw Failure(Place(key) + " " + problem);
    return value.get<T>();
  }

  std::string Place(const char* key) const { return place_.empty() ? key : place_ + "." + key; }
  static std::string Plain(double value) { return std::to_string(int64_t(value)); }

  const JSON& json_;
  std::string place_;
};

constexpr int kLargestSide = 1 << 20;
constexpr int kLongestDelay = 65535;

// Builds the document out of the file's parts; picture files are found beside it.
class Builder {
 public:
  Builder(Document& document, const std::filesystem::path& folder) : document_(document), folder_(folder) {}

  void Build(const Node& root) {
    root.ForEach("layers", [&](const Node& node) { base_.push_back(ReadLayer(node)); });
    if (root.Has("frames")) {
      root.ForEach("frames", [&](const Node& node) { AddFrame(node); });
    } else {
      document_.frames.push_back({.picture = Flatten({})});
    }
    if (document_.frames.empty() || document_.frames[0].picture.rgba.empty())
      throw Failure("it names no pictures: it needs layers or frames");
    document_.loops = root.GetInteger("loops", 0, 0, kLongestDelay);
    FinishFrames(document_);
    ReadMasks(root);
    ReadTexts(root);
    root.ForEach("slices", [&](const Node& node) { AddSlice(node); });
  }

 private:
  struct Layer {
    Picture picture;
    int left;
    int top;
    double opacity;
  };

  Picture Open(const Node& node) const {
    const std::string file = node.GetText("file");
    if (file.empty()) node.Fail("needs a \"file\"");
    return ReadPicture(folder_ / file);
  }

  Layer ReadLayer(const Node& node) {
    return {Open(node), node.GetInteger("left", 0, -kLargestSide, kLargestSide),
            node.GetInteger("top", 0, -kLargestSide, kLargestSide), node.GetNumber("opacity", 100, 0, 100) / 100};
  }

  // The layers that all frames share, with these over them.
  Picture Flatten(std::vector<Layer> own) {
    std::vector<const Layer*> layers;
    for (const Layer& layer : base_) layers.push_back(&layer);
    for (const Layer& layer : own) layers.push_back(&layer);
    if (layers.empty()) return {};
    Picture canvas(layers[0]->picture.width + std::max(0, layers[0]->left),
                   layers[0]->picture.height + std::max(0, layers[0]->top));
    canvas.resolution = layers[0]->picture.resolution;
    canvas.texts = layers[0]->picture.texts;
    const bool one_profile = std::all_of(layers.begin(), layers.end(), [&](const Layer* layer) {
      return layer->picture.profile == layers[0]->picture.profile;
    });
    if (one_profile) canvas.profile = layers[0]->picture.profile;
    for (const Layer* layer : layers) {
      if (one_profile) {
        DrawOver(canvas, layer->picture, layer->left, layer->top, layer->opacity);
      } else {
        Picture converted = layer->picture;
        ConvertToSRGB(converted);
        DrawOver(canvas, converted, layer->left, layer->top, layer->opacity);
      }
    }
    return canvas;
  }

  void AddFrame(const Node& node) {
    std::vector<Layer> own;
    if (node.Has("file")) own.push_back(ReadLayer(node));
    node.ForEach("layers", [&](const Node& layer) { own.push_back(ReadLayer(layer)); });
    document_.frames.push_back({.picture = Flatten(std::move(own)),
                                .delay = node.GetInteger("delay", 10, 0, kLongestDelay),
                                .disposal = ReadDisposal(node)});
  }

  static int ReadDisposal(const Node& node) {
    const std::string disposal = node.GetText("disposal", "automatic");
    if (disposal == "automatic") return kVDDisposalAutomatic;
    if (disposal == "keep") return kVDDisposalKeep;
    if (disposal == "background") return kVDDisposalBackground;
    node.Fail("has the disposal \"" + disposal + "\": it can be automatic, keep or background");
  }

  void ReadMasks(const Node& root) {
    root.ForEach("channels", [&](const Node& node) {
      document_.alphas.push_back({node.GetText("name"), int(document_.alphas.size()) + 1, ReadMask(node)});
    });
    const auto read = [&](const char* key, Mask& mask) {
      if (root.Has(key)) mask = ToMask(ReadPicture(folder_ / root.GetText(key)));
    };
    read("text-mask", document_.text_mask);
    read("vector-mask", document_.vector_mask);
  }

  Mask ReadMask(const Node& node) { return ToMask(Open(node)); }

  // White is full, black and transparent are nothing.
  Mask ToMask(const Picture& picture) const {
    Picture canvas(document_.width, document_.height);
    for (size_t i = 3; i < canvas.rgba.size(); i += 4) canvas.rgba[i] = 255;
    DrawOver(canvas, picture, 0, 0, 1);
    Mask mask;
    mask.samples.reserve(canvas.rgba.size() / 4);
    for (size_t i = 0; i < canvas.rgba.size(); i += 4)
      mask.samples.push_back(uint8_t((canvas.rgba[i] * 77 + canvas.rgba[i + 1] * 151 + canvas.rgba[i + 2] * 28) >> 8));
    return mask;
  }

  void AddSlice(const Node& node) {
    Slice slice;
    slice.id = int(document_.slices.size()) + 1;
    slice.group = FindGroup(node.GetText("settings"), slice.id);
    slice.left = node.GetInteger("left", 0, 0, document_.width - 1);
    slice.top = node.GetInteger("top", 0, 0, document_.height - 1);
    slice.width = node.GetInteger("width", document_.width - slice.left, 1, document_.width - slice.left);
    slice.height = node.GetInteger("height", document_.height - slice.top, 1, document_.height - slice.top);
    slice.is_selected = node.GetFlag("selected", false);
    slice.name = node.GetText("name");
    slice.link = node.GetText("link");
    slice.target = node.GetText("target");
    slice.message = node.GetText("message");
    slice.alt = node.GetText("alt");
    slice.text = node.GetText("text");
    slice.has_image = !node.Has("text");
    document_.slices.push_back(std::move(slice));
  }

  // Slices that name the same settings share them.
  int FindGroup(const std::string& settings, int id) {
    return settings.empty() ? id : groups_.try_emplace(settings, id).first->second;
  }

  void ReadTexts(const Node& root) {
    document_.texts = {.title = root.GetText("title"),
                       .caption = root.GetText("caption", document_.texts.caption),
                       .author = root.GetText("author", document_.texts.author),
                       .headline = root.GetText("headline"),
                       .credit = root.GetText("credit"),
                       .source = root.GetText("source"),
                       .copyright = root.GetText("copyright", document_.texts.copyright),
                       .keywords = root.GetTexts("keywords")};
  }

  Document& document_;
  const std::filesystem::path folder_;
  std::vector<Layer> base_;
  std::map<std::string, int> groups_;
};

constexpr char kRecords[] = "records";

std::string CodeText(uint32_t code) {
  std::string text;
  for (int shift = 24; shift >= 0; shift -= 8) text += char(code >> shift);
  return text;
}

void ReadRecords(const JSON& json, Document& document) {
  if (!json.contains(kRecords)) return;
  if (!json.at(kRecords).is_object()) throw Failure("records is damaged");
  for (const auto& [name, list] : json.at(kRecords).items()) {
    std::vector<Bytes>& records = document.records[name.size() == 4 ? VD_CODE(name[0], name[1], name[2], name[3]) : 0];
    for (const JSON& record : list) {
      if (name.size() != 4 || !record.is_string()) throw Failure("records." + name + " is damaged");
      records.push_back(FromBase64(record.get<std::string>()));
    }
  }
}

// The record of the slices that a plug-in has stored, then the hash of those that it had been given.
constexpr uint32_t kSlicesRecord = VD_CODE('s', 'l', 'c', 's');

// FNV-1a over the slices, whatever the order of their keys, and the size that they were drawn for.
uint64_t HashSlices(const JSON& json, const Document& document) {
  const nlohmann::json sorted = {nlohmann::json(json.value("slices", JSON::array())), document.width, document.height};
  uint64_t hash = 0xCBF29CE484222325;
  for (char c : sorted.dump()) hash = (hash ^ uint8_t(c)) * 0x100000001B3;
  return hash;
}

Bytes ToRecord(uint64_t hash) {
  BigEndianWriter bytes;
  bytes.Put32(uint32_t(hash >> 32));
  bytes.Put32(uint32_t(hash));
  return bytes.Take();
}

void TakeStoredSlices(const JSON& json, Document& document) {
  document.slices_hash = HashSlices(json, document);
  const auto stored = document.records.extract(kSlicesRecord);
  if (stored.empty()) return;
  if (stored.mapped().size() == 2 && stored.mapped()[1] == ToRecord(document.slices_hash)) {
    document.stored_slices = stored.mapped()[0];
  } else {
    document.warnings.push_back(
        "its slices or its size were changed by hand: slice options and links from the window are left out");
  }
}

// Every picture that the document is made of, as Builder opens them.
void ListPictures(const JSON& json, const std::filesystem::path& folder, std::vector<std::filesystem::path>& pictures) {
  if (!json.is_object()) return;
  for (const char* key : {"file", "text-mask", "vector-mask"})
    if (json.contains(key) && json.at(key).is_string()) pictures.push_back(folder / json.at(key).get<std::string>());
  for (const char* key : {"layers", "frames", "channels"})
    if (json.contains(key))
      for (const JSON& part : json.at(key)) ListPictures(part, folder, pictures);
}

// What can't be a document is refused by its first byte, however long it is.
Bytes ReadTextFile(const std::filesystem::path& path) {
  constexpr std::string_view kBeginnings = " \t\r\n{[\xEF";
  Bytes bytes = ReadFile(path, 1);
  return bytes.empty() || kBeginnings.find(char(bytes[0])) == kBeginnings.npos ? bytes : ReadFile(path);
}

JSON ParseFile(const std::filesystem::path& path) {
  const Bytes bytes = ReadTextFile(path);
  // What is written again needs room on the stack for each level.
  const auto limit_depth = [](int depth, JSON::parse_event_t, const JSON&) {
    constexpr int kDeepest = 100;
    if (depth > kDeepest) throw Failure("it is nested too deeply");
    return true;
  };
  try {
    return JSON::parse(bytes.begin(), bytes.end(), limit_depth);
  } catch (const JSON::exception& error) {
    const std::string text = error.what();  // begins with the library's own number in brackets
    throw Failure(text.substr(std::min(text.size(), text.find("] ") + 2)));
  }
}

}  // namespace

bool IsDocumentFile(const std::filesystem::path& path) { return path.extension() == ".json"; }

std::vector<std::filesystem::path> ListDocumentSources(const std::filesystem::path& path) {
  std::vector<std::filesystem::path> sources = {path};
  try {
    ListPictures(ParseFile(path), path.parent_path(), sources);
  } catch (const Failure&) {  // is told when the document is opened
  }
  return sources;
}

Document ReadDocumentFile(const std::filesystem::path& path) {
  Document document;
  document.name = path.filename();
  document.sources = {path};
  try {
    const JSON json = ParseFile(path);
    ListPictures(json, path.parent_path(), document.sources);
    Builder(document, path.parent_path()).Build(Node(json, ""));
    ReadRecords(json, document);
    TakeStoredSlices(json, document);
  } catch (const Failure& failure) {
    throw Failure(path.string() + ": " + failure.what());
  }
  return document;
}

void UpdateDocumentFile(const std::filesystem::path& path, const Document& document) {
  JSON json = ParseFile(path);
  JSON records = JSON::object();
  for (const auto& [type, list] : document.records)
    for (const Bytes& record : list) records[CodeText(type)].push_back(platform::EncodeBase64(record));
  if (!document.stored_slices.empty())
    records[CodeText(kSlicesRecord)] = {platform::EncodeBase64(document.stored_slices),
                                        platform::EncodeBase64(ToRecord(document.slices_hash))};
  json[kRecords] = std::move(records);
  const std::string text = json.dump(2) + "\n";
  WriteFile(path, platform::AsBytes(text));
}
