#include "host/documents/document_file.h"

#include <algorithm>

#include "api/animation_suite.h"
#include "host/documents/color_conversion.h"
#include "host/documents/file_slices.h"
#include "host/documents/json_text.h"
#include "host/documents/name_number.h"
#include "host/documents/picture_import.h"
#include "host/documents/stored_background.h"
#include "host/documents/visible_slices.h"
#include "host/file_bytes.h"
#include "host/file_saving.h"
#include "host/file_turn.h"
#include "platform/standard_folders.h"
#include "platform/text/base64.h"
#include "platform/text/text_bytes.h"

namespace {

constexpr char kRecords[] = "records";
constexpr int kLargestSide = 1 << 20;
constexpr int kLongestDelay = 65535;

// Builds the document out of the file's parts; picture files are found beside it.
class Builder {
 public:
  Builder(Document& document, const std::filesystem::path& folder, DeepColors deep_colors)
      : document_(document), folder_(folder), deep_colors_(deep_colors) {}

  void Build(const Node& root) {
    root.ForEach("layers", [&](const Node& node) { base_.push_back(ReadLayer(node)); });
    std::vector<std::vector<Layer>> frames;  // what each shows over the shared layers
    if (root.Has("frames")) {
      root.ForEach("frames", [&](const Node& node) { frames.push_back(ReadFrame(node)); });
    } else {
      frames.emplace_back();
      document_.frames.emplace_back();
    }
    for (const std::vector<Layer>& own : frames) MakeRoomFor(base_.empty() ? own : base_);
    if (document_.width == 0)
      throw Failure("it shows nothing: it needs layers or frames, and the lowest must reach into it");
    for (size_t i = 0; i < frames.size(); ++i) document_.frames[i].picture = Flatten(std::move(frames[i]));
    document_.loops = root.GetInteger("loops", 0, 0, kLongestDelay);
    FinishFrames(document_);
    ReadMasks(root);
    ReadTexts(root);
    for (const char* others : {"slices", kRecords}) root.Has(others);
    root.WarnOfOthers();
  }

 private:
  struct Layer {
    Picture picture;
    int left;
    int top;
    double opacity;
  };

  Picture Open(const Node& node, DeepColors deep_colors) {
    const std::string file = node.GetText("file");
    if (file.empty()) node.Fail("needs a \"file\"");
    return Read(file, deep_colors);
  }

  // One small picture may be named a thousand times.
  Picture Read(const std::string& file, DeepColors deep_colors) {
    Picture picture = ReadPicture(folder_ / file, deep_colors);
    const std::string warning = file + picture.warning;
    if (!picture.warning.empty() && std::ranges::count(document_.warnings, warning) == 0)
      document_.warnings.push_back(warning);
    return picture;
  }

  Layer ReadLayer(const Node& node) {
    return {Open(node, deep_colors_), node.GetInteger("left", 0, -kLargestSide, kLargestSide),
            node.GetInteger("top", 0, -kLargestSide, kLargestSide), node.GetNumber("opacity", 100, 0, 100) / 100};
  }

  // The document is as large as the lowest layers reach into it. One may slide into an animation, or out of it.
  void MakeRoomFor(const std::vector<Layer>& layers) {
    if (layers.empty()) return;
    const Layer& lowest = layers[0];
    const int width = lowest.picture.width + lowest.left, height = lowest.picture.height + lowest.top;
    if (width <= 0 || height <= 0) return;
    document_.width = std::max(document_.width, width);
    document_.height = std::max(document_.height, height);
  }

  // The layers that all frames share, with these over them.
  Picture Flatten(std::vector<Layer> own) {
    std::vector<const Layer*> layers;
    for (const Layer& layer : base_) layers.push_back(&layer);
    for (const Layer& layer : own) layers.push_back(&layer);
    if (layers.empty()) return {};
    Picture canvas(document_.width, document_.height);
    canvas.resolution = layers[0]->picture.resolution;
    canvas.texts = layers[0]->picture.texts;
    const bool one_profile = std::all_of(layers.begin(), layers.end(), [&](const Layer* layer) {
      return layer->picture.profile == layers[0]->picture.profile;
    });
    if (one_profile) canvas.profile = layers[0]->picture.profile;
    for (const Layer* layer : layers) {
      canvas.was_jpeg |= layer->picture.was_jpeg;
      Picture converted;
      if (!one_profile) ConvertToSRGB(converted = layer->picture);
      DrawOver(canvas, one_profile ? layer->picture : converted, layer->left, layer->top, layer->opacity);
    }
    return canvas;
  }

  std::vector<Layer> ReadFrame(const Node& node) {
    std::vector<Layer> own;
    if (node.Has("file")) own.push_back(ReadLayer(node));
    node.ForEach("layers", [&](const Node& layer) { own.push_back(ReadLayer(layer)); });
    document_.frames.push_back(
        {.picture = {}, .delay = node.GetInteger("delay", 10, 0, kLongestDelay), .disposal = ReadDisposal(node)});
    return own;
  }

  static int ReadDisposal(const Node& node) {
    const std::string disposal = node.GetText("disposal", "automatic");
    if (disposal == "automatic") return kVDDisposalAutomatic;
    if (disposal == "keep") return kVDDisposalKeep;
    if (disposal == "background") return kVDDisposalBackground;
    node.Fail("has the disposal \"" + disposal + "\": it can be automatic, keep or background");
  }

  // Their samples are no colours: a mask of 16 bits steers like the same one of eight.
  void ReadMasks(const Node& root) {
    constexpr DeepColors kSamples = DeepColors::kKeepSpace;
    root.ForEach("channels", [&](const Node& node) {
      const std::string name = node.GetText("name");
      std::string unlike_others = name;
      while (std::ranges::count(document_.alphas, NumberOfName(unlike_others), &AlphaChannel::id) > 0)
        unlike_others += '+';
      document_.alphas.push_back({name, NumberOfName(unlike_others), ToMask(Open(node, kSamples))});
    });
    const auto read = [&](const char* key, Mask& mask) {
      if (root.Has(key)) mask = ToMask(Read(root.GetText(key), kSamples));
    };
    read("text-mask", document_.text_mask);
    read("vector-mask", document_.vector_mask);
  }

  // White is full, black and transparent are nothing.
  Mask ToMask(const Picture& picture) {
    Picture canvas(document_.width, document_.height);
    for (size_t i = 3; i < canvas.rgba.size(); i += 4) canvas.rgba[i] = 255;
    DrawOver(canvas, picture, 0, 0, 1);
    Mask mask;
    mask.samples.reserve(canvas.rgba.size() / 4);
    for (size_t i = 0; i < canvas.rgba.size(); i += 4)
      mask.samples.push_back(uint8_t((canvas.rgba[i] * 77 + canvas.rgba[i + 1] * 151 + canvas.rgba[i + 2] * 28) >> 8));
    return mask;
  }

  void ReadTexts(const Node& root) {
    constexpr std::pair<const char*, std::string DocumentTexts::*> kTexts[] = {
        {"title", &DocumentTexts::title},        {"caption", &DocumentTexts::caption},
        {"author", &DocumentTexts::author},      {"headline", &DocumentTexts::headline},
        {"credit", &DocumentTexts::credit},      {"source", &DocumentTexts::source},
        {"copyright", &DocumentTexts::copyright}};
    for (const auto& [key, text] : kTexts) document_.texts.*text = root.GetText(key, document_.texts.*text);
    document_.texts.keywords = root.GetTexts("keywords");
  }

  Document& document_;
  const std::filesystem::path folder_;
  const DeepColors deep_colors_;
  std::vector<Layer> base_;
};

std::string CodeText(uint32_t code) {
  std::string text;
  for (int shift = 24; shift >= 0; shift -= 8) text += char(code >> shift);
  return text;
}

DocumentRecords ReadRecords(const JSON& json) {
  DocumentRecords all;
  if (!json.contains(kRecords)) return all;
  if (!json.at(kRecords).is_object()) throw Failure("records is damaged");
  for (const auto& [name, list] : json.at(kRecords).items()) {
    std::vector<Bytes>& records = all[name.size() == 4 ? VD_CODE(name[0], name[1], name[2], name[3]) : 0];
    for (const JSON& record : list) {
      std::optional<Bytes> bytes;
      if (name.size() == 4 && record.is_string()) bytes = platform::DecodeBase64(record.get<std::string>());
      if (!bytes) throw Failure("records." + name + " is damaged");
      records.push_back(std::move(*bytes));
    }
  }
  return all;
}

// Whether the stored settings of some slice want the profile in its file.
bool EmbedsProfile(const Document& document) {
  constexpr std::string_view kSwitchedOn = "embedICCProfilebool\1";  // name, type and value within the record
  const auto found = document.records.find(kOptimizationRecord);
  return found != document.records.end() && std::ranges::any_of(found->second, [&](const Bytes& record) {
           return platform::AsText(record).find(kSwitchedOn) != std::string_view::npos;
         });
}

// The usual mistake: a button at the end of the list, over a photograph.
void WarnOfHiddenSlices(Document& document) {
  const std::set<int> visible = FindVisibleSlices(document);
  for (const Slice& slice : document.slices)
    if (!visible.contains(slice.id))
      document.warnings.push_back("slices[" + std::to_string(slice.id - 1) + "] is hidden by those before it");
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

JSON Parse(const Bytes& bytes) {
  // Where the library would stop, however much follows.
  if (std::ranges::count(bytes, 0) > 0) throw Failure("it is damaged: there are zero bytes in it");
  // What is written again needs room on the stack for each level.
  const auto limit_depth = [](int depth, JSON::parse_event_t, const JSON&) {
    constexpr int kDeepest = 100;
    if (depth > kDeepest) throw Failure("it is nested too deeply");
    return true;
  };
  try {
    return JSON::parse(bytes.begin(), bytes.end(), limit_depth);
  } catch (const JSON::exception& error) {
    std::string text = error.what();
    text.resize(std::min(text.size(), text.find("; last read: ")));          // which may be long settings
    throw Failure(text.substr(std::min(text.size(), text.find("] ") + 2)));  // after the library's own number
  }
}

// A run may have been given other times than the file had.
void UpdateFrameTimes(JSON& json, const Document& document) {
  const JSON before = Parse(document.file_text);
  const auto update = [](JSON& node, const JSON& then, const char* key, int value, int usual) {
    if (then.value(key, usual) != value) node[key] = value;
  };
  size_t frames = 0;
  Node(json, "").ForEach("frames", [&](const Node&) { ++frames; });
  if (!before.contains("frames") || frames != document.frames.size()) return;
  update(json, before, "loops", document.loops, Document().loops);
  for (size_t i = 0; i < document.frames.size(); ++i)
    update(json["frames"][i], before["frames"][i], "delay", document.frames[i].delay, Frame().delay);
}

// What the file is to say after what was changed in the document.
std::string Update(const Bytes& text, const Document& document, const std::filesystem::path& path,
                   std::vector<std::string>& warnings) {
  JSON json = Parse(text);
  UpdateSlices(document, json, warnings);
  JSON records = JSON::object();
  for (const auto& [type, list] : document.records)
    for (const Bytes& record : list)
      records[CodeText(type)].push_back(
          platform::EncodeBase64(type == kOutputRecord ? TellWayToBackground(record, path.parent_path()) : record));
  if (!records.empty() || json.contains(kRecords)) json[kRecords] = std::move(records);
  UpdateFrameTimes(json, document);
  return UpdateText(platform::AsText(text), json);
}

// Answers where it is: beside the file, as "page (2).json", or else where its user looks next.
std::filesystem::path WriteCopy(const std::filesystem::path& path, std::span<const uint8_t> text) {
  for (const std::filesystem::path& folder : {path.parent_path(), std::filesystem::path(platform::GetDocumentsFolder()),
                                              std::filesystem::path(platform::GetTemporaryFolder())}) {
    std::filesystem::path copy;
    std::error_code unreachable;
    for (int number = 2; copy.empty() || exists(symlink_status(copy, unreachable)); ++number)
      copy = folder / (path.stem().string() + " (" + std::to_string(number) + ").json");
    try {
      WriteFile(copy, text);
      return copy;
    } catch (const Failure&) {
    }
  }
  throw Failure("the settings weren't stored: there is no place for " + path.string() + ", nor for a copy of it");
}

// What is wrong in a file is told with its name.
template <typename Read>
auto ReadNamed(const std::filesystem::path& path, Read read) {
  try {
    return read();
  } catch (const Failure& failure) {
    throw Failure(path.string() + ": " + failure.what());
  }
}

}  // namespace

bool IsDocumentFile(const std::filesystem::path& path) { return path.extension() == ".json"; }

std::vector<std::filesystem::path> ListDocumentSources(const std::filesystem::path& path) {
  std::vector<std::filesystem::path> sources = {path};
  try {
    ListPictures(Parse(ReadTextFile(path)), path.parent_path(), sources);
  } catch (const Failure&) {  // is told when the document is opened
  }
  return sources;
}

Document ReadDocumentFile(const std::filesystem::path& path, DeepColors deep_colors) {
  Document document;
  document.name = path.filename();
  document.sources = {path};
  document.file_text = ReadTextFile(path);
  ReadNamed(path, [&] {
    JSON json = Parse(document.file_text);
    ListPictures(json, path.parent_path(), document.sources);
    document.records = document.stored_records = ReadRecords(json);
    if (deep_colors == DeepColors::kAsStored && EmbedsProfile(document)) deep_colors = DeepColors::kKeepSpace;
    Builder(document, path.parent_path(), deep_colors).Build(Node(json, "", &document.warnings));
    ReadSlices(json, document);
    WarnOfHiddenSlices(document);
  });
  return document;
}

std::vector<std::string> UpdateDocumentFile(const std::filesystem::path& path, Document& document,
                                            const std::function<Document()>& ask_again) {
  constexpr int kMostTries = 100;  // then it replaces what others have stored, as from a window
  std::vector<std::string> warnings;
  try {
    std::optional<FileTurn> turn(path);
    Bytes text = ReadTextFile(path);
    for (int tries = 0; ask_again && text != document.file_text && tries < kMostTries; ++tries) {
      turn.reset();   // it takes long
      document = {};  // there may be no room for two
      document = ask_again();
      turn.emplace(path);
      text = ReadTextFile(path);
    }
    const auto [updated, has_others] = ReadNamed(path, [&] {
      return std::pair(Update(text, document, path, warnings), ReadRecords(Parse(text)) != document.stored_records);
    });
    if (updated == platform::AsText(text)) return warnings;
    if (has_others)
      warnings.push_back("its stored settings were changed meanwhile, and these replace them. The file as it was is " +
                         WriteCopy(path, text).string());
    WriteFile(path, platform::AsBytes(updated));
    return warnings;
  } catch (const Failure& failure) {
    const std::string reason = "the settings weren't stored: " + std::string(failure.what());
    if (ask_again) throw Failure(reason);
    const std::string own = Update(document.file_text, document, path, warnings);
    throw Failure(reason + ". They are in " + WriteCopy(path, platform::AsBytes(own)).string());
  }
}
