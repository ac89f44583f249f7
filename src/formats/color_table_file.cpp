#include "formats/color_table_file.h"

#include <algorithm>

#include "formats/gif/gif_reader.h"
#include "foundation/as_operation.h"
#include "foundation/exceptions.h"
#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "target_settings/color_table_edits.h"
#include "target_settings/color_table_search.h"

namespace {

[[noreturn]] void FailPalette() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/ColorTable/OpenColorTable/Error/NotValidPal=it is not a valid palette file");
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
ColorTable ReadColorTable(SReadStream& stream) {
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

void WriteColorTable(SWriteStream& stream, const ColorTable& colors) {
  const int count = colors.GetCount();
  for (int i = 0; i < ColorTable::kMaxCount; ++i)
    WriteRGB(stream, count == 0 ? NativeQuad() : colors.GetColor(std::min(i, count - 1)));
  stream.WriteShort(int16_t(count));
  stream.WriteShort(int16_t(FindTransparentColorIndex(colors)));
}

constexpr uint16_t kSwatchVersion = 1;
constexpr uint16_t kSwatchRGB = 0;
constexpr int kSwatchScale = 257;  // from 8 to 16 bits

ColorTable ReadSwatches(SReadStream& stream) {
  if (stream.ReadUShort() != kSwatchVersion) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/ColorTable/OpenColorTable/Error/BadSwatchVersion=the swatch file is in an unknown format");
  }
  ColorTable colors;
  for (int left = std::min<int>(stream.ReadUShort(), ColorTable::kMaxCount); left > 0; --left) {
    if (stream.ReadUShort() != kSwatchRGB) {
      NanoTrellis::ThrowOperationFailedText(
          "$$$/ColorTable/OpenColorTable/Error/BadSwatchFileColorSpace=the swatch file is not RGB");
    }
    const auto read = [&] { return uint8_t((stream.ReadUShort() + kSwatchScale / 2) / kSwatchScale); };
    const uint8_t red = read(), green = read(), blue = read();
    stream.Skip(2);  // only other colour spaces have a fourth component
    colors.Append({blue, green, red, 255});
  }
  return colors;
}

void WriteSwatches(SWriteStream& stream, const ColorTable& colors) {
  stream.WriteShort(kSwatchVersion);
  stream.WriteShort(int16_t(colors.GetCount()));
  for (const NativeQuad& color : colors.GetColors()) {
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
constexpr Kind kKinds[] = {{"aco", std::endian::big, ReadSwatches},
                           {"act", std::endian::big, ReadColorTable},
                           {"pal", std::endian::little, ReadRIFFPalette},
                           {"gif", std::endian::little, ReadGIFColors}};

const Kind* FindKind(const FilePath& path) {
  const std::string extension = path.GetExtension();
  const auto found = std::ranges::find(kKinds, extension, &Kind::extension);
  return found == std::end(kKinds) ? nullptr : found;
}

}  // namespace

bool IsColorTableFile(const FilePath& path) { return FindKind(path) != nullptr; }

ColorTable LoadColorTableFile(const FilePath& path) {
  ColorTable colors;
  AsOperation("$$$/Oper/ColorTable/Open=Could not open the color table.", [&] {
    const Kind* kind = FindKind(path);
    if (!kind) FailPalette();
    const std::unique_ptr<FilePort> port = OpenPort(path, FileUse::kReading);
    SReadStream stream(*port, kind->byte_order);
    colors = kind->read(stream);
    if (colors.IsEmpty()) FailPalette();
  });
  return colors;
}

void SaveColorTableFile(const FilePath& path, const ColorTable& colors) {
  AsOperation("$$$/Oper/ColorTable/Save=Could not save the color table.", [&] {
    StSafeFileWriter writer(path, std::endian::big);
    path.GetExtension() == "aco" ? WriteSwatches(writer.GetStream(), colors)
                                 : WriteColorTable(writer.GetStream(), colors);
    writer.Commit();
  });
}
