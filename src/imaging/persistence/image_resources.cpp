/*
 * Keeps a document's resources in two maps, numbered ones by key and those of plug-ins by type,
 * and turns them into a section of a file and back. In the file both kinds are numbered blocks, so
 * the writer gives plug-in data numbers of a reserved range and the reader sorts them out by it.
 * Changes go through the shared body's Write(), while lookups read it directly. Block sizes are
 * worked out before writing, and must match what WriteHeader() and the padded data then take.
 */
#include "imaging/persistence/image_resources.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/file_exceptions.h"
#include "platform/locale.h"
#include "platform/text/code_units.h"

namespace {

constexpr size_t kLongestName = 255;
// In files, resources of plug-ins are numbered ones of this range whose data begin with the type code.
constexpr uint16_t kFirstPluginID = 4000, kLastPluginID = 4999;
constexpr size_t kTypeCodeSize = 4;

uint64_t RoundUpToEven(uint64_t size) { return size + size % 2; }

uint64_t GetBlockSize(std::string_view name, uint64_t data_size) {
  constexpr uint64_t kSignatureIDAndSize = 10;
  // The name counts with its length byte before rounding, so an empty one takes 2 bytes. A name of
  // 3 bytes with 5 bytes of data makes 10 + 4 + 6 = 20.
  return kSignatureIDAndSize + RoundUpToEven(1 + name.size()) + RoundUpToEven(data_size);
}

void WriteHeader(SWriteStream& stream, ImageResources::Key key, std::string_view name, uint64_t data_size) {
  stream.WriteLong(key.signature);
  stream.WriteShort(key.id);
  stream.WritePaddedCountedString(name);
  stream.WriteCount(data_size);
}

std::string_view CutName(std::string_view name) { return platform::CutBetweenCharacters(name, kLongestName); }

[[noreturn]] void FailFile() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/VandelFormat/BadVandelFile=This file does not appear to be a Vandel file.");
}

}  // namespace

const ImageResources::Resource* ImageResources::Find(Key key) const {
  const auto found = body_->numbered.find(key);
  return found == body_->numbered.end() ? nullptr : &found->second;
}

VMBuffer ImageResources::GetData(Key key) const {
  const Resource* resource = Find(key);
  return resource ? resource->data : VMBuffer();
}

std::string ImageResources::GetText(Key key) const {
  const std::vector<uint8_t> bytes = GetData(key).GetBytes();
  // Without a zero byte the whole data is the text.
  return {bytes.begin(), std::ranges::find(bytes, 0)};
}

void ImageResources::Set(Key key, const VMBuffer& data, std::string_view name) {
  body_.Write().numbered.insert_or_assign(key, Resource{data, std::string(CutName(name))});
}

void ImageResources::Remove(Key key) {
  // Asking first keeps a table that lacks the key from touching the body it may share with copies.
  if (Has(key)) body_.Write().numbered.erase(key);
}

const std::vector<VMBuffer>& ImageResources::GetPlugins(uint32_t type) const {
  // Gives callers something to refer to for a type without entries, so that a lookup doesn't add
  // the type.
  static const std::vector<VMBuffer> none;
  const auto found = body_->plugins.find(type);
  return found == body_->plugins.end() ? none : found->second;
}

const VMBuffer& ImageResources::GetPlugin(uint32_t type, size_t index) const {
  NanoTrellis::Require(index < CountPlugin(type));
  return GetPlugins(type)[index];
}

VMBuffer ImageResources::FindPlugin(uint32_t type, size_t index) const {
  return HasPlugin(type, index) ? GetPlugin(type, index) : VMBuffer();
}

void ImageResources::AppendPlugin(uint32_t type, const VMBuffer& data) { body_.Write().plugins[type].push_back(data); }

void ImageResources::ReplacePlugin(uint32_t type, const VMBuffer& data) { body_.Write().plugins[type] = {data}; }

void ImageResources::RemovePlugin(uint32_t type, size_t index) {
  if (index >= CountPlugin(type)) return;
  Body& body = body_.Write();
  std::vector<VMBuffer>& entries = body.plugins[type];
  entries.erase(entries.begin() + index);
  // Keeps the rule that no type is without entries.
  if (entries.empty()) body.plugins.erase(type);
}

void ImageResources::Write(SWriteStream& stream, LProgressScope& progress) const {
  // The section's length stands before its blocks, so a first pass adds up the sizes and a second
  // one writes.
  uint64_t size = 0;
  size_t count = 0, written = 0;
  for (const auto& [key, resource] : body_->numbered) {
    size += GetBlockSize(resource.name, resource.data.GetSize());
    ++count;
  }
  for (const auto& [type, entries] : body_->plugins) {
    // The type code belongs to the data, but can be added after rounding because 4 is even: 5
    // bytes of data make 10 + 2 + 6 + 4 = 22.
    for (const VMBuffer& data : entries) size += GetBlockSize("", data.GetSize()) + kTypeCodeSize;
    count += entries.size();
  }
  if (count > 0) stream.WriteCount(size);

  for (const auto& [key, resource] : body_->numbered) {
    progress.SetProgress(double(written++) / count);
    WriteHeader(stream, key, resource.name, resource.data.GetSize());
    resource.data.WriteToStreamPadded(stream);
  }
  // Numbers are given out anew in the order of the type codes, whatever they were in the file that
  // was read. Within a type the entries keep their order, as the reader appends them.
  uint16_t plugin_id = kFirstPluginID;
  for (const auto& [type, entries] : body_->plugins) {
    for (const VMBuffer& data : entries) {
      progress.SetProgress(double(written++) / count);
      WriteHeader(stream, Key(plugin_id++), "", data.GetSize() + kTypeCodeSize);
      stream.WriteLong(type);
      data.WriteToStreamPadded(stream);
    }
  }
  progress.SetProgress(1);
}

void ImageResources::Read(uint64_t length, SReadStream& stream, LProgressScope& progress) {
  const uint64_t start = stream.GetPosition(), end = start + length;
  // A length of 0 skips the loop, and with it the division by `length`.
  while (stream.GetPosition() < end) {
    progress.SetProgress(double(stream.GetPosition() - start) / length);
    ReadBlock(body_.Write(), stream, end);
  }
  progress.SetProgress(1);
}

void ImageResources::ReadBlock(Body& body, SReadStream& stream, uint64_t section_end) {
  const uint32_t signature = stream.ReadULong();
  const Key key(stream.ReadUShort(), signature);
  std::string name = stream.ReadPaddedCountedString();
  uint64_t size = CheckStoredLength(stream.ReadLong());
  // A section may claim to reach beyond the stream, so the nearer end counts.
  const uint64_t data_limit = std::min(section_end, stream.GetLength());
  // The header may already have led past the limit. This is tested first, because the unsigned
  // subtraction would wrap around then.
  if (stream.GetPosition() > data_limit || size > data_limit - stream.GetPosition()) FailFile();

  // A block in the range with fewer than 4 bytes has no room for a type code and stays a numbered
  // resource.
  const bool is_plugin =
      signature == kEditorSignature && key.id >= kFirstPluginID && key.id <= kLastPluginID && size >= kTypeCodeSize;
  if (is_plugin) {
    const uint32_t type = stream.ReadULong();
    // Taking off 4 leaves an odd size odd, so the test for the pad byte below still holds.
    size -= kTypeCodeSize;
    body.plugins[type].push_back(ReadVMBufferFromStream(stream, size));
  } else {
    body.numbered.insert_or_assign(key, Resource{ReadVMBufferFromStream(stream, size), std::move(name)});
  }
  // The last resource of a section may lack its pad byte.
  if (size % 2 != 0 && stream.GetPosition() < section_end) stream.Skip(1);
}

void WriteResolutionInfo(SWriteStream& stream) {
  constexpr int32_t kResolution = 72 << 16;  // with 16 bits behind the point
  constexpr int16_t kPixelsPerInch = 1, kInches = 1, kCentimetres = 2;
  // Both directions get the same 8 bytes, 16 in all. The resolution itself stays per inch; the
  // user's country decides just the unit of the sizes.
  for (int direction = 0; direction < 2; ++direction) {
    stream.WriteLong(kResolution);
    stream.WriteShort(kPixelsPerInch);
    stream.WriteShort(platform::UsesMetricUnits() ? kCentimetres : kInches);
  }
}
