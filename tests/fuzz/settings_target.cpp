/*
 * Turns a string of bytes into a small document and a set of export settings, exports it through
 * the plug-in's entry point and reads the written pictures back. Choices hands out the bytes one
 * decision at a time, so the order of the calls decides what each byte means; moving one gives
 * stored inputs another meaning. The document is made before the request, and files go to a
 * scratch folder that lasts for one run. A Failure on the way leaves as a std::logic_error.
 */
#include "tests/fuzz/settings_target.h"

#include <gif_lib.h>
#include <unistd.h>

#include <random>
#include <stdexcept>

#include "host/actions/term_values.h"
#include "host/command_line/command_line.h"
#include "host/documents/picture_import.h"
#include "host/failure.h"

extern "C" void ENTRYPOINT(int16_t selector, void* record, intptr_t* data, int16_t* result);

namespace fs = std::filesystem;
using namespace export_terms;

namespace {

// Each byte is one decision; behind the end all of them are the first choice.
class Choices {
 public:
  explicit Choices(std::span<const uint8_t> data) : rest_(data) {}

  // Takes one byte and folds it into the range: 45 in 1 to 40 gives 1 + 45 % 40 = 6. Of a range
  // wider than 256 only the first 256 values can be reached. `most` must not be below `least`, or
  // the divisor may become 0.
  int Between(int least, int most) {
    if (rest_.empty()) return least;
    const int byte = rest_.front();
    rest_ = rest_.subspan(1);
    return least + byte % (most - least + 1);
  }
  bool Flag() { return Between(0, 1) != 0; }

 private:
  std::span<const uint8_t> rest_;
};

// Noise of few or many greys or colours. A frame differs from the one before in a run of pixels.
void AddFrames(Choices& choices, Document& document) {
  Picture picture(choices.Between(1, 40), choices.Between(1, 40));
  const int pixels = picture.width * picture.height, levels = choices.Between(1, 256);
  const int transparency = choices.Between(0, 2);  // none, hard, soft
  const bool is_gray = choices.Flag();
  std::minstd_rand random(uint32_t(choices.Between(1, 256)));
  // Spreads the levels over the whole range: two levels give 0 and 128, and 256 levels give each
  // value from 0 to 255.
  const auto level = [&] { return uint8_t(random() % levels * 256 / levels); };
  // The first frame fills the whole picture. Later ones start from the same picture and repaint
  // only the run from `first` to `end`, which may be empty.
  for (int frames = choices.Between(1, 4), first = 0, end = pixels; frames > 0; --frames) {
    for (uint8_t* pixel = &picture.rgba[size_t(first) * 4]; first < end; ++first, pixel += 4) {
      for (int c = 0; c < 3; ++c) pixel[c] = is_gray && c > 0 ? pixel[0] : level();
      // With transparency about half of the pixels stay opaque; the rest are clear if it is hard
      // and take a random level if it is soft.
      pixel[3] = transparency == 0 || random() % 2 ? 255 : transparency == 1 ? 0 : level();
    }
    document.frames.push_back({.picture = picture, .disposal = choices.Between(0, 2)});
    // Dividing by 256 keeps the start inside the picture, and dividing by 255 below lets the run
    // reach its end: of 100 pixels the start is at most 99 and the end at most 100.
    first = choices.Between(0, 255) * pixels / 256;
    end = first + choices.Between(0, 255) * (pixels - first) / 255;
  }
  FinishFrames(document);
  // ChooseValue offers the same name for text settings, so that they can refer to a mask that
  // exists.
  document.alphas.push_back({"mask", 1, {std::vector<uint8_t>(size_t(pixels))}});
  for (uint8_t& sample : document.alphas[0].mask.samples) sample = uint8_t(random());
}

Document MakeSmallDocument(Choices& choices) {
  Document document;
  document.name = "small.json";
  // Must come before the slices, as their places are chosen within the document's width and
  // height.
  AddFrames(choices, document);
  for (int id = 1, count = choices.Between(0, 3); id <= count; ++id) {
    Slice& slice = document.slices.emplace_back();
    slice.id = id;
    // A slice gets its own number or a smaller one as its group, so slices may share a group.
    slice.group = choices.Between(1, id);
    slice.left = choices.Between(0, document.width - 1);
    slice.top = choices.Between(0, document.height - 1);
    // The left edge is at most the width less 1, so at least one pixel remains to choose from, and
    // the slice stays inside the document.
    slice.width = choices.Between(1, document.width - slice.left);
    slice.height = choices.Between(1, document.height - slice.top);
  }
  return document;
}

std::string ChoosePalette(Choices& choices) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string colors;
  for (int count = choices.Between(1, 256), i = 0; i < count; ++i) {
    // Writes an evenly spaced grey as two hexadecimal digits, repeated for the three channels.
    // With four colours the second is 1 * 256 / 4 = 64, or "404040".
    const std::string gray = {kDigits[i * 256 / count / 16], kDigits[i * 256 / count % 16]};
    colors += gray + gray + gray + ' ';
  }
  return colors;
}

std::string ChooseValue(Choices& choices, const Term& term) {
  switch (term.type) {
    case ValueType::kEnumerated:
      return std::string(
          term.enumeration.values[size_t(choices.Between(0, int(term.enumeration.values.size()) - 1))].name);
    case ValueType::kBoolean:
      return choices.Flag() ? "yes" : "no";
    case ValueType::kText:
      return choices.Flag() ? "mask" : "";
    case ValueType::kData:
      return ChoosePalette(choices);
    default:
      return std::to_string(choices.Between(int(term.smallest), int(term.largest)));
  }
}

// As a recording, which may hold settings that rule each other out.
ExportRequest ChooseRequest(Choices& choices) {
  EditorDescriptor recording;
  // Each setting gets a value of its own type and range, without regard to the others.
  for (const Term& term : kSettings) recording.Put(term.key, ParseTermValue(term, ChooseValue(choices, term)));
  recording.Put(kVDKeySaveHTML, choices.Flag());
  ExportRequest request;
  request.settings.Replay(recording);
  if (choices.Flag()) request.settings.AskForScale(choices.Between(1, 250), choices.Between(1, 250));
  // Negated, so that spent data, for which Flag is false, leaves both of these on.
  request.crop_frames = !choices.Flag();
  request.remove_redundant_pixels = !choices.Flag();
  return request;
}

void RequireGif(const fs::path& path) {
  GifFileType* gif = DGifOpenFileName(path.c_str(), nullptr);
  // Decodes the whole file. Afterwards each frame must have a colour table, its own or the shared
  // one, lie within the screen and use no index beyond that table.
  bool is_sound = gif != nullptr && DGifSlurp(gif) == GIF_OK;
  for (int i = 0; is_sound && i < gif->ImageCount; ++i) {
    const GifImageDesc& place = gif->SavedImages[i].ImageDesc;
    const ColorMapObject* colors = place.ColorMap != nullptr ? place.ColorMap : gif->SColorMap;
    const GifByteType* indexes = gif->SavedImages[i].RasterBits;
    is_sound = colors != nullptr && place.Left + place.Width <= gif->SWidth &&
               place.Top + place.Height <= gif->SHeight &&
               *std::max_element(indexes, indexes + place.Width * place.Height) < colors->ColorCount;
  }
  // The verdict is already in is_sound, so the file can be closed before the exception leaves.
  DGifCloseFile(gif, nullptr);
  if (!is_sound) throw Failure(path.string() + " is no sound GIF");
}

struct ScratchFolder {
  ScratchFolder() { fs::create_directories(path); }
  ~ScratchFolder() { fs::remove_all(path); }

  // The process number keeps fuzzers that run side by side out of each other's folders.
  const fs::path path = fs::temp_directory_path() / ("fuzz-settings-" + std::to_string(getpid()));
};

}  // namespace

void ExportWithSettings(std::span<const uint8_t> data) {
  // Made first and so destroyed last, also when the export throws.
  const ScratchFolder folder;
  // Settings that are looked up in the user's configuration folder come from the scratch folder
  // instead, so a run doesn't depend on the user's own.
  setenv("XDG_CONFIG_HOME", folder.path.c_str(), true);
  Choices choices(data);
  Document document = MakeSmallDocument(choices);
  ExportRequest asked = ChooseRequest(choices);
  asked.folder = folder.path;
  try {
    OutputFiles output({});
    const DocumentRequest request = MakeDocumentRequest(asked, document, output, {});
    for (const auto& [path, size, has_replaced] : ExportDocument(ENTRYPOINT, document, request, {}, output).files) {
      if (path.extension() == ".gif") RequireGif(path);
      if (path.extension() == ".png" || path.extension() == ".jpg") ReadPicture(path);
    }
  } catch (const Failure& failure) {
    // Any mix of settings is expected to export, so a Failure here isn't a refusal of bad input
    // and gets a type of its own.
    throw std::logic_error(failure.what());
  }
}
