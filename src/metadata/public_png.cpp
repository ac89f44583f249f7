#include "metadata/public_png.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "formats/png/png_writer.h"
#include "metadata/hidden_colors.h"
#include "platform/text/text_bytes.h"

namespace {

using namespace std::string_view_literals;
using Bytes = std::span<const uint8_t>;

// Calls `visit` with the type and the data of each chunk. What follows the last one is no part of the picture: some
// programs leave the end of a longer file there that they have written over.
template <class Visit>
void ForEachChunk(Bytes file, const Visit& visit) {
  constexpr size_t kHeaderSize = 8, kChecksumSize = 4;
  for (Bytes rest = file.subspan(kPngSignature.size()); rest.size() >= kHeaderSize;) {
    const size_t size = std::min<size_t>(LoadBig<uint32_t>(rest.data()), rest.size() - kHeaderSize);
    const std::string_view type = platform::AsText(rest.subspan(4, 4));
    visit(type, rest.subspan(kHeaderSize, size));
    if (type == "IEND") return;
    rest = rest.subspan(std::min(rest.size(), kHeaderSize + size + kChecksumSize));
  }
}

bool IsText(std::string_view type) { return type == "tEXt" || type == "zTXt" || type == "iTXt"; }

// Converters keep the notes of photographs as raw profiles.
bool IsPrivateText(Bytes text) {
  constexpr std::string_view kNames[] = {"Author\0"sv, "Comment\0"sv, kPngXmpKeyword, "Raw profile type "};
  return std::ranges::any_of(kNames, [&](std::string_view name) { return platform::AsText(text).starts_with(name); });
}

// Chunks without which a picture can't be read have a capital in front.
bool BelongsToPicture(std::string_view type) {
  constexpr std::string_view kOthers[] = {"tRNS", "gAMA", "cHRM", "sRGB", "iCCP", "cICP", "mDCV",
                                          "cLLI", "sBIT", "pHYs", "acTL", "fcTL", "fdAT"};
  return (type[0] & 0x20) == 0 || std::ranges::count(kOthers, type) > 0;
}

// Copies the chunks of a PNG file's picture without the colours that it hides. The data of each frame become one chunk.
class PngPictureCopier {
 public:
  PngPictureCopier(const PngHiddenColors& hidden, PngWriter& writer) : hidden_(hidden), writer_(writer) {}

  void Copy(std::string_view type, Bytes data) {
    if (IsNumbered(type)) data = data.subspan(std::min(data.size(), kNumberSize));
    if (type == "IDAT" || type == "fdAT") {
      rows_type_ = type;
      rows_.insert(rows_.end(), data.begin(), data.end());
      return;
    }
    if (type == "fcTL" || type == "IEND") CopyRows();
    if ((type == "IHDR" || type == "fcTL") && data.size() > 2 * sizeof(int32_t)) {
      width_ = LoadBig<int32_t>(data.data());
      height_ = LoadBig<int32_t>(data.data() + sizeof width_);
    }
    Write(type, type == "PLTE" ? hidden_.RemoveFromPalette(data) : std::vector(data.begin(), data.end()));
  }

  void CopyRows() {
    if (!rows_.empty()) Write(rows_type_, hidden_.RemoveFromRows(std::exchange(rows_, {}), width_, height_));
  }

 private:
  static constexpr size_t kNumberSize = 4;

  static bool IsNumbered(std::string_view type) { return type == "fcTL" || type == "fdAT"; }  // what is about frames

  void Write(std::string_view type, std::vector<uint8_t> data) {
    if (IsNumbered(type)) {
      data.insert(data.begin(), kNumberSize, 0);
      StoreBig(data.data(), next_number_++);
    }
    writer_.WriteChunk(type, data);
  }

  const PngHiddenColors& hidden_;
  PngWriter& writer_;
  int32_t width_ = 0;
  int32_t height_ = 0;
  uint32_t next_number_ = 0;
  std::string_view rows_type_;
  std::vector<uint8_t> rows_;  // of one frame
};

}  // namespace

FileNotes ReadPngNotes(Bytes file) {
  FileNotes notes;
  ForEachChunk(file, [&](std::string_view type, Bytes data) {
    if (type == "eXIf") notes.records.Set(ResourceID::kEXIF, VMBuffer(data));
    const size_t packet = platform::AsText(data).find('<');
    if (type == "iTXt" && platform::AsText(data).starts_with(kPngXmpKeyword) && packet != std::string_view::npos)
      notes.records.Set(ResourceID::kXMP, VMBuffer(data.subspan(packet)));
    notes.has_texts |= IsText(type) && IsPrivateText(data);
  });
  return notes;
}

void WritePublicPng(Bytes file, Bytes exif, bool with_copyright, SWriteStream& out) {
  Bytes header, transparency;
  ForEachChunk(file, [&](std::string_view type, Bytes data) {
    if (type == "IHDR") header = data;
    if (type == "tRNS") transparency = data;
  });

  const PngHiddenColors hidden(header, transparency);
  PngWriter writer(out);
  PngPictureCopier picture(hidden, writer);
  out.WriteBytes(kPngSignature);
  ForEachChunk(file, [&](std::string_view type, Bytes data) {
    const bool is_copyright = IsText(type) && platform::AsText(data).starts_with("Copyright\0"sv);
    if (BelongsToPicture(type)) picture.Copy(type, data);
    if (is_copyright && with_copyright) writer.WriteChunk(type, data);
    if (type == "IHDR" && !exif.empty()) writer.WriteChunk("eXIf", exif);
  });
  picture.CopyRows();  // of a file that breaks off
}
