#include "formats/color_table_file.h"

#include <algorithm>

#include "formats/gif/gif_reader.h"
#include "foundation/as_operation.h"
#include "foundation/exceptions.h"
#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "target_settings/color_tables/color_table_edits.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

using ColorList = std::vector<NativeQuad>;

[[noreturn]] void FailPalette() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/ColorTable/OpenColorTable/Error/NotValidPal=It is not a valid palette file.");
}

NativeQuad ReadRGB(SReadStream& stream) {
  const uint8_t red = stream.ReadByte(), green = stream.ReadByte(), blue = stream.ReadByte();
  return {blue, green, red, 255};
}

void WriteRGB(SWriteStream& stream, NativeQuad color) {
  stream.WriteByte(color.red);
  stream.WriteByte(color.green);
  stream.WriteByte(color.blue);
}

// Old files end behind the colours, later ones have their count and then the transparent one.
ColorTable ReadColorTableFile(SReadStream& stream) {
  ColorTable colors;
  for (int i = 0; i < ColorTable::kMaxCount; ++i) colors.Append(ReadRGB(stream));
  if (stream.GetRemaining() < 2) {
    TrimRepeatedLastColors(colors);
    return colors;
  }
  const uint16_t count = stream.ReadUShort();
  if (count >= 2 && count <= ColorTable::kMaxCount) colors.SetCount(count);
  if (stream.GetRemaining() < 2) return colors;
  const uint16_t transparent = stream.ReadUShort();
  if (transparent >= colors.GetCount()) return colors;
  NativeQuad color = colors.GetColor(transparent);
  color.alpha = 0;
  colors.SetColor(transparent, color);
  return colors;
}

void WriteColorTableFile(SWriteStream& stream, const ColorTable& colors) {
  const int count = colors.GetCount();
  for (int i = 0; i < ColorTable::kMaxCount; ++i)
    WriteRGB(stream, count == 0 ? NativeQuad() : colors.GetColor(std::min(i, count - 1)));
  stream.WriteShort(int16_t(count));
  stream.WriteShort(int16_t(FindTransparentColorIndex(colors)));
}

constexpr uint16_t kSwatchVersion = 1;
constexpr uint16_t kSwatchRGB = 0;
constexpr int kSwatchScale = 257;  // from 8 to 16 bits
constexpr size_t kMostSwatches = 0xFFFF;

ColorList ReadSwatchList(SReadStream& stream, size_t most) {
  if (stream.ReadUShort() != kSwatchVersion) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/ColorTable/OpenColorTable/Error/BadSwatchVersion=The swatch file is in an unknown format.");
  }
  ColorList colors;  // grows with what the file holds, whatever it promises
  for (size_t left = std::min<size_t>(stream.ReadUShort(), most); left > 0; --left) {
    if (stream.ReadUShort() != kSwatchRGB) {
      NanoTrellis::ThrowOperationFailedText(
          "$$$/ColorTable/OpenColorTable/Error/BadSwatchFileColorSpace=The swatch file is not RGB.");
    }
    const auto read = [&] { return uint8_t((stream.ReadUShort() + kSwatchScale / 2) / kSwatchScale); };
    const uint8_t red = read(), green = read(), blue = read();
    stream.Skip(2);  // only other colour spaces have a fourth component
    colors.push_back({blue, green, red, 255});
  }
  return colors;
}

ColorTable ReadSwatchFile(SReadStream& stream) { return ColorTable(ReadSwatchList(stream, ColorTable::kMaxCount)); }

void WriteSwatchFile(SWriteStream& stream, std::span<const NativeQuad> colors) {
  if (colors.size() > kMostSwatches)
    NanoTrellis::ThrowOperationFailedText("$$$/ColorTable/SaveSwatches/Error/TooMany=There are too many colors.");
  stream.WriteShort(kSwatchVersion);
  stream.WriteShort(int16_t(colors.size()));
  for (const NativeQuad& color : colors) {
    stream.WriteShort(kSwatchRGB);
    for (const uint8_t component : {color.red, color.green, color.blue})
      stream.WriteShort(int16_t(component * kSwatchScale));
    stream.WriteShort(0);
  }
}

ColorTable ReadRIFFPalette(SReadStream& stream) {
  const std::string signature = stream.ReadText(4);
  stream.Skip(4);  // the size of the file
  if (signature != "RIFF" || stream.ReadText(4) != "PAL ") FailPalette();
  stream.Skip(10);  // name and size of the only chunk, and the version
  ColorTable colors;
  for (int left = std::min<int>(stream.ReadUShort(), ColorTable::kMaxCount); left > 0; --left) {
    colors.Append(ReadRGB(stream));
    stream.Skip(1);  // flags
  }
  return colors;
}

ColorTable ReadGIFColors(SReadStream& stream) {
  GifReader reader;
  reader.Open(stream);
  return reader.GetColorTable();
}

struct Kind {
  std::string_view extension;
  std::endian byte_order;
  ColorTable (*read)(SReadStream&);
};
constexpr Kind kKinds[] = {{"aco", std::endian::big, ReadSwatchFile},
                           {"act", std::endian::big, ReadColorTableFile},
                           {"pal", std::endian::little, ReadRIFFPalette},
                           {"gif", std::endian::little, ReadGIFColors}};

const Kind* FindKind(const FilePath& path) {
  const std::string extension = path.GetExtension();
  const auto found = std::ranges::find(kKinds, extension, &Kind::extension);
  return found == std::end(kKinds) ? nullptr : found;
}

// Gives `read` the file's kind and its stream.
template <class Read>
void ReadPalette(const FilePath& path, const Read& read) {
  AsOperation("$$$/Oper/ColorTable/Open=Could not open the color table.", [&] {
    const Kind* kind = FindKind(path);
    if (!kind) FailPalette();
    const std::unique_ptr<FilePort> port = OpenPort(path, FileUse::kReading);
    SReadStream stream(*port, kind->byte_order);
    read(*kind, stream);
  });
}

template <class Write>
void WritePalette(const FilePath& path, const char* operation, const Write& write) {
  AsOperation(operation, [&] {
    StSafeFileWriter writer(path, std::endian::big);
    write(writer.GetStream());
    writer.Commit();
  });
}

}  // namespace

bool IsColorTableFile(const FilePath& path) { return FindKind(path) != nullptr; }

ColorTable LoadColorTableFile(const FilePath& path) {
  ColorTable colors;
  ReadPalette(path, [&](const Kind& kind, SReadStream& stream) {
    colors = kind.read(stream);
    if (colors.IsEmpty()) FailPalette();
  });
  return colors;
}

size_t LoadColorList(const FilePath& path, std::vector<NativeQuad>& list) {
  const size_t before = list.size();
  const auto append = [&](std::span<const NativeQuad> colors) {
    list.insert(list.end(), colors.begin(), colors.end());
  };
  ReadPalette(path, [&](const Kind& kind, SReadStream& stream) {
    kind.read == ReadSwatchFile ? append(ReadSwatchList(stream, kMostSwatches)) : append(kind.read(stream).GetColors());
  });
  return list.size() - before;
}

void SaveColorTableFile(const FilePath& path, const ColorTable& colors) {
  WritePalette(path, "$$$/Oper/ColorTable/Save=Could not save the color table.", [&](SWriteStream& stream) {
    path.GetExtension() == "aco" ? WriteSwatchFile(stream, colors.GetColors()) : WriteColorTableFile(stream, colors);
  });
}

void SaveSwatchFile(std::span<const NativeQuad> colors, const FilePath& path) {
  WritePalette(path, "$$$/Oper/ColorTable/SaveSwatches=Could not save the swatches.",
               [&](SWriteStream& stream) { WriteSwatchFile(stream, colors); });
}
