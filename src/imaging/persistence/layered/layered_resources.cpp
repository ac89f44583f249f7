/*
 * Moves what the format itself needs between the table of image resources and the image or its
 * LayeredFileInfo. Reading fills the table from the stream first; the palette, the resolution and
 * the compatibility warning are then looked up in it, and alpha channels are looked up later, one
 * index at a time. Writing goes the other way: resources are put into the table, and the table is
 * written last. The alpha channel lists run in parallel, so that one index means the same channel
 * in each.
 */
#include "imaging/persistence/layered/layered_resources.h"

#include <algorithm>
#include <optional>
#include <type_traits>

#include "foundation/file_exceptions.h"
#include "foundation/text/native_text.h"
#include "imaging/persistence/image_resource_writers.h"
#include "imaging/pixels/storage/unknown_format.h"

using NanoTrellis::StringKey;
using NanoTrellis::UnicodeString;

namespace Tamarind {
namespace {

constexpr int32_t kSmallestResource = 12;
constexpr int32_t kFileVersion = 1;
constexpr int16_t kNoTransparentIndex = -1;

// A stream over the data of one resource.
class ResourceReader {
 public:
  ResourceReader(const ImageResources& table, ResourceID id) : data_(table.GetData(id)) {}

  uint64_t GetSize() const { return data_.GetSize(); }
  SReadStream& GetStream() { return stream_; }

 private:
  // The members are built in the order of their declaration, which matters because the port is
  // made from the data and the stream from the port.
  VMBuffer data_;
  VMBufferPort port_{data_};
  SReadStream stream_{port_, std::endian::big};
};

// The count is read first, because the transparent index is checked against it: with a count of
// 200, index 199 is accepted and 200 throws. Both values are checked even if the palette is empty,
// and it then stays empty.
void ReadPaletteResources(const ImageResources& table, IndexedLayer::Palette& palette) {
  int count = 256;
  if (ResourceReader resource(table, ResourceID::kPaletteCount); resource.GetSize() >= 2) {
    count = resource.GetStream().ReadUShort();
    if (count < 1 || count > 256) ThrowUnknownLayeredFormat();
    if (!palette.empty()) palette.resize(size_t(count));
  }
  if (ResourceReader resource(table, ResourceID::kTransparentIndex); resource.GetSize() >= 2) {
    const int16_t index = resource.GetStream().ReadShort();
    if (index < kNoTransparentIndex || index >= count) ThrowUnknownLayeredFormat();
    if (index >= 0 && !palette.empty()) palette[size_t(index)] = ImageTileArray::kClearWhite;
  }
}

void ReadResolution(const ImageResources& table, LayeredFileInfo& file) {
  ResourceReader resource(table, ResourceID::kResolution);
  if (resource.GetSize() == 0) return;
  SReadStream& stream = resource.GetStream();
  // Fixed point with 16 bits of fraction: a stored 4718592 gives 72.
  file.horizontal_resolution = float(stream.ReadLong() / 65536.0);
  stream.Skip(4);  // the units in which it is shown
  file.vertical_resolution = float(stream.ReadLong() / 65536.0);
}

StringKey ReadVersionCompatibility(const ImageResources& table) {
  ResourceReader resource(table, ResourceID::kVersionCompatibility);
  if (resource.GetSize() == 0) return {};
  SReadStream& stream = resource.GetStream();
  stream.Skip(5);  // the record's version, and whether there is a real merged image
  // The version lies behind both strings, so they have to be read before it can be compared.
  const UnicodeString writer = stream.ReadUnicodeString(), reader = stream.ReadUnicodeString();
  if (stream.ReadLong() == kFileVersion) return {};
  return {
      "$$$/Dialog/IncompleteReadWarning=This file was written by ^0.  It requires at least ^1 to read it without "
      "losing information.",
      std::vector<NanoTrellis::StringKeyParam>{writer, reader}};
}

// Nothing when the list ends before that entry.
template <class Read>
auto ReadListEntry(const ImageResources& table, ResourceID id, int32_t index, Read read) {
  // Entries may differ in length, so the list is read from its start: index 2 reads three entries
  // and keeps the last.
  ResourceReader list(table, id);
  std::optional<std::invoke_result_t<Read, SReadStream&>> entry;
  try {
    for (int32_t i = 0; i <= index; ++i) entry = std::invoke(read, list.GetStream());
  } catch (const ReadOffEndException&) {
    // Without this the entry before the missing one would be returned, as the loop has already
    // stored it.
    entry.reset();
  }
  return entry;
}

CImageChannelInfo ReadDisplay(SReadStream& stream) {
  CImageChannelInfo info;
  info.color.Read(stream);
  info.opacity = stream.ReadUShort();
  info.kind = stream.ReadByte();
  stream.Skip(1);
  return info;
}

void WriteDisplay(SWriteStream& stream, const CImageChannelInfo& info) {
  info.color.Write(stream);
  stream.WriteShort(int16_t(info.opacity));
  stream.WriteByte(uint8_t(info.kind));
  stream.WriteByte(0);
}

CImageChannelInfo GetAlphaChannelDisplay(const ImageResources& table, int32_t index) {
  return ReadListEntry(table, ResourceID::kAlphaChannelDisplay, index, ReadDisplay)
      .value_or(CImageChannelInfo{.name = {}, .color = {255, 0, 0}});
}

UnicodeString GetAlphaChannelName(const ImageResources& table, int32_t index) {
  // The Unicode list wins, but the choice is made for each index: if it holds two names, index 2
  // is looked up in the native list, and the name is empty if that ends too.
  if (auto name = ReadListEntry(table, ResourceID::kAlphaChannelUnicodeNames, index, &SReadStream::ReadUnicodeString))
    return *name;
  return UnicodeStringFromNative(
      ReadListEntry(table, ResourceID::kAlphaChannelNames, index, &SReadStream::ReadCountedString).value_or(""));
}

int32_t GetAlphaChannelIdentifier(const ImageResources& table, int32_t index) {
  return ReadListEntry(table, ResourceID::kAlphaChannelIDs, index, &SReadStream::ReadLong).value_or(kNoChannelID);
}

void WritePaletteResources(IndexedLayer::Palette palette, ImageResources& table) {
  if (palette.empty()) palette.push_back(ImageTileArray::kClearWhite);  // a file needs one entry
  // Only one transparent entry can be recorded, so the first with alpha 0 is taken: with clear
  // entries at 3 and 7, 3 is written.
  const auto clear = std::ranges::find(palette, 0, &NativeQuad::alpha);
  SetResource(table, ResourceID::kPaletteCount, [&](SWriteStream& out) { out.WriteShort(int16_t(palette.size())); });
  SetResource(table, ResourceID::kTransparentIndex, [&](SWriteStream& out) {
    out.WriteShort(clear == palette.end() ? kNoTransparentIndex : int16_t(clear - palette.begin()));
  });
}

void WriteAlphaChannelResources(const CImage& image, bool merged_transparency, ImageResources& table) {
  if (image.GetChannelCount() == 0) {
    // The table may still hold lists from the file that was opened, and they would describe
    // channels the image no longer has.
    table.Remove(ResourceID::kAlphaChannelNames);
    table.Remove(ResourceID::kAlphaChannelUnicodeNames);
    table.Remove(ResourceID::kAlphaChannelDisplay);
    return;
  }
  std::vector<CImageChannelInfo> entries;
  if (merged_transparency) {
    // Stands first because ReadMergedImage() counts entries from the first channel after the
    // colours. With three colours and transparency, file channel 4 is the first alpha channel and
    // finds its entry at index 1.
    entries.push_back(
        {.name = MakeTransparencyChannelName(), .id = image.NewChannelID(), .color = {255, 0, 0}, .opacity = 100});
  }
  for (int32_t i = 0; i < image.GetChannelCount(); ++i) entries.push_back(image.GetChannelInfo(i));

  SetResource(table, ResourceID::kAlphaChannelNames, [&](SWriteStream& out) {
    for (const CImageChannelInfo& entry : entries) out.WriteCountedString(TruncateNativeText(entry.name.UTF8(), 255));
    out.WriteZeros(out.GetPosition() % 2);
  });
  SetResource(table, ResourceID::kAlphaChannelUnicodeNames, [&](SWriteStream& out) {
    for (const CImageChannelInfo& entry : entries) out.WriteUnicodeStringWithNul(entry.name);
  });
  SetResource(table, ResourceID::kAlphaChannelDisplay, [&](SWriteStream& out) {
    for (const CImageChannelInfo& entry : entries) WriteDisplay(out, entry);
  });
  SetResource(table, ResourceID::kAlphaChannelIDs, [&](SWriteStream& out) {
    for (const CImageChannelInfo& entry : entries) out.WriteLong(entry.id);
  });
}

// The first two fields fill the five bytes that ReadVersionCompatibility() skips. The last must
// stay kFileVersion, or the program would warn about its own files.
void WriteVersionCompatibility(SWriteStream& stream) {
  stream.WriteLong(1);
  stream.WriteBoolean(true);
  stream.WriteUnicodeString(u"Orvane Coppice");
  stream.WriteUnicodeString(u"Orvane Coppice 9.0");
  stream.WriteLong(kFileVersion);
}

}  // namespace

StringKey ReadImageResources(SReadStream& stream, ImageResources& table, LayeredFileInfo& file) {
  if (const int32_t length = stream.ReadLong(); length != 0) {
    if (length < kSmallestResource) ThrowBadVandelType();
    LProgressScope unwatched;
    table.Read(uint64_t(length), stream, unwatched);
  }
  ReadPaletteResources(table, file.palette);
  ReadResolution(table, file);
  return ReadVersionCompatibility(table);
}

CImageChannelInfo GetAlphaChannelInfo(const ImageResources& table, int32_t index) {
  CImageChannelInfo info = GetAlphaChannelDisplay(table, index);
  info.name = GetAlphaChannelName(table, index);
  info.id = GetAlphaChannelIdentifier(table, index);
  return info;
}

// Asks the list itself, since GetAlphaChannelInfo() would hide a missing entry behind the
// defaults.
bool IsAlphaChannelListed(const ImageResources& table, int32_t index) {
  return ReadListEntry(table, ResourceID::kAlphaChannelDisplay, index, ReadDisplay).has_value();
}

void WriteImageResources(SWriteStream& stream, const CImage& image, bool merged_transparency, ImageResources& table,
                         LProgressScope& progress) {
  if (const IndexedLayer* indexed = GetSoleIndexedLayer(image)) WritePaletteResources(indexed->GetPalette(), table);
  WriteAlphaChannelResources(image, merged_transparency, table);
  SetResource(table, ResourceID::kVersionCompatibility, WriteVersionCompatibility);
  // Comes last, so that it takes in what was set above. The resolution is not set here and goes
  // out as the table holds it.
  table.Write(stream, progress);
}

}  // namespace Tamarind
