#include "imaging/colors/pattern_stream.h"

#include <algorithm>
#include <array>

#include "foundation/streams/block_padding.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"
#include "imaging/colors/color_space_registry.h"
#include "imaging/colors/gray_color_space.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/quads/native_quad_tiles.h"
#include "imaging/pixels/storage/bounded_record.h"
#include "imaging/pixels/storage/stored_rows.h"

namespace Tamarind {
namespace {

constexpr int32_t kRecordVersion = 1;
constexpr int32_t kOldPixelsVersion = 1;
constexpr int16_t kSetVersion = 1;

using Palette = std::array<NativeQuad, 256>;

// Null for the modes that patterns don't have.
const ColorSpace* GetStoredColorSpace(ImageMode mode) {
  switch (mode) {
    case ImageMode::kGrayscale:
    case ImageMode::kMultichannel:
      return GrayColorSpace::Instance();
    case ImageMode::kIndexed:
    case ImageMode::kRGB:
      return RGBColorSpace::Instance();
    case ImageMode::kCMYK:
    case ImageMode::kLab:
      return GetColorSpaceForMode(mode, 8);
    default:
      return nullptr;
  }
}

// Always 256 colours, however many of them are used.
Palette ReadPalette(SReadStream& stream) {
  Palette palette;
  for (NativeQuad& color : palette) {
    color.red = stream.ReadByte();
    color.green = stream.ReadByte();
    color.blue = stream.ReadByte();
    color.alpha = 255;
  }
  const int used = std::clamp<int>(stream.ReadShort(), 0, 256);
  std::fill(palette.begin() + used, palette.end(), NativeQuad{.alpha = 255});
  const int transparent = stream.ReadShort();
  if (transparent >= 0 && transparent < used) palette[size_t(transparent)].alpha = 0;
  return palette;
}

ImageTileArray ToRGB(const NativeQuadTiles& quads, bool with_alpha) {
  ImageTileArray pixels(quads.GetBounds(), RGBColorSpace::Instance(), 255, 0, with_alpha);
  for (int i = with_alpha ? kAlphaChannel : 0; i < 3; ++i) pixels.SetChannel(quads.ExtractChannel(i), i);
  return pixels;
}

// The indexes are the first channel.
ImageTileArray LookUpColors(const ImageTileArray& indexed, const Palette& palette) {
  const GRect& bounds = indexed.GetBounds();
  const Channel& indexes = indexed.GetChannel(0);
  const std::optional<uint8_t> only_index = indexes.GetKnownValue(bounds);
  NativeQuadTiles quads(bounds, palette[only_index.value_or(0)]);
  if (!only_index) quads.WriteIndexedChannel(indexes, palette, bounds, bounds.Origin());
  return ToRGB(quads, indexed.HasAlpha());
}

}  // namespace

std::optional<VDPattern> MakeFullPatternFromStream(SReadStream& stream, VDPatternList& list) {
  if (stream.ReadLong() != kRecordVersion) ThrowUnknownLayeredFormat();
  const auto mode = ImageMode(stream.ReadLong());
  stream.Skip(4);  // height and width, which the pixels tell again
  const NanoTrellis::UnicodeString name = stream.ReadUnicodeString();
  VDPattern pattern;
  pattern.SetID(UUIDFromString(stream.ReadCountedString()));
  pattern.SetName(name);
  const std::optional<Palette> palette =
      mode == ImageMode::kIndexed ? std::optional(ReadPalette(stream)) : std::nullopt;

  const auto listed = std::ranges::find(list, pattern.GetID(), &VDPattern::GetID);
  const bool is_known = listed != list.end() && !listed->IsEmpty();
  const ColorSpace* space = GetStoredColorSpace(mode);
  if (is_known || !space) {
    SkipTileArrayRecord(stream);
    return is_known ? std::optional(*listed) : std::nullopt;
  }

  ImageTileArray pixels(space);
  pixels.Read(stream);
  pattern.SetTile(palette ? LookUpColors(pixels, *palette) : pixels);
  if (!palette) pattern.SetImageMode(mode);
  if (listed != list.end()) {
    *listed = pattern;
  } else {
    AddPattern(list, pattern);
  }
  return pattern;
}

void WritePatternRecord(const VDPattern& pattern, SWriteStream& stream) {
  const ImageTileArray& pixels = pattern.GetTile();
  stream.WriteLong(kRecordVersion);
  stream.WriteLong(int32_t(pattern.GetImageMode()));
  stream.WriteShort(int16_t(pixels.GetBounds().Height()));
  stream.WriteShort(int16_t(pixels.GetBounds().Width()));
  stream.WriteUnicodeStringWithNul(pattern.GetName());
  stream.WriteCountedString(UUIDToString(pattern.GetID()));
  pixels.Write(stream);
}

void ReadPatterns(SReadStream& stream, uint64_t section_end, VDPatternList& list) {
  const uint64_t start = stream.GetPosition();
  while (stream.GetPosition() + 4 <= section_end) {
    const uint32_t length = stream.ReadULong();
    if (length > section_end - stream.GetPosition()) ThrowUnknownLayeredFormat();
    ReadBoundedRecord(stream, length, [&](SReadStream& record) { MakeFullPatternFromStream(record, list); });
    stream.Skip(std::min(PaddingBehind(stream.GetPosition(), start), section_end - stream.GetPosition()));
  }
}

void WritePatterns(SWriteStream& stream, const VDPatternList& list) {
  const uint64_t start = stream.GetPosition();
  for (const VDPattern& pattern : list) {
    StWriteLengthMarker length(stream);
    WritePatternRecord(pattern, stream);
    length.Close();
    WritePadding(stream, start);
  }
}

void ReadPatternSet(SReadStream& stream, VDPatternList& list) {
  if (stream.ReadOSType() != FourCC("7QPT") || stream.ReadShort() > kSetVersion) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/BadPatternVersion=The pattern is in a format this version of Coppice does not understand.");
  }
  for (uint32_t left = stream.ReadULong(); left > 0; --left) MakeFullPatternFromStream(stream, list);
}

ImageTileArray ReadPatternPixels(SReadStream& stream) {
  if (stream.ReadLong() != kOldPixelsVersion) ThrowUnknownLayeredFormat();
  const GRect bounds = ReadStoredRect(stream, EdgeOrder::kLeftFirst);
  if (bounds.IsEmpty()) return ImageTileArray(RGBColorSpace::Instance());
  if (!AreSoundBounds(bounds)) ThrowUnknownLayeredFormat();
  NativeQuadTiles quads;
  quads.ReadFromStream(stream);
  quads.SetOrigin(bounds.Origin());
  ImageTileArray pixels = ToRGB(quads, !quads.ExtractChannel(kAlphaChannel).IsAllFull(bounds));
  pixels.SetBounds(bounds);
  return pixels;
}

ImageTileArray MakeGrayPattern(const VDPattern& pattern) {
  const ImageTileArray& pixels = pattern.GetTile();
  ImageTileArray gray(pixels.GetBounds(), GrayColorSpace::Instance(), 255, 0, pixels.HasAlpha());
  gray.SetChannel(pattern.GetLuminanceChannel(), 0);
  if (pixels.HasAlpha()) gray.SetChannel(pixels.GetChannel(kAlphaChannel), kAlphaChannel);
  return gray;
}

}  // namespace Tamarind
