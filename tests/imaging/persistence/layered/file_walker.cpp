/*
 * Walks a layered file independently of the code that writes it and throws when a length,
 * signature, padding byte or row doesn't fit. Range is the unread rest of some part of the file;
 * taking from it yields a smaller Range, so nothing nested can reach beyond what encloses it.
 * Walker goes through the sections in file order and collects sizes, keys, pixels and the
 * positions of length fields in a WalkedFile.
 */
#include "tests/imaging/persistence/layered/file_walker.h"

#include <cstdlib>
#include <stdexcept>

namespace {

void Check(bool holds, const char* what) {
  if (!holds) throw std::runtime_error(what);
}

// What is left of a part of the file.
struct Range {
  // Cuts count bytes off the front and returns them as a part of their own. That part keeps its
  // absolute position in the file, which padding and the recorded length fields rely on.
  Range Take(int64_t count) {
    Check(count >= 0 && size_t(count) <= bytes.size(), "a length reaches beyond the one around it");
    const Range taken{bytes.first(size_t(count)), position};
    bytes = bytes.subspan(size_t(count));
    position += size_t(count);
    return taken;
  }
  // Big-endian, for one to four bytes. The bytes FF FE make 65534, whose top bit is set, so the
  // result is 65534 - 65536 = -2. Callers that need an unsigned value cast the result.
  int32_t Number(int size) {  // signed
    int64_t number = 0;
    for (const uint8_t byte : Take(size).bytes) number = number * 256 + byte;
    return int32_t(number >> (8 * size - 1) ? number - (int64_t{1} << 8 * size) : number);
  }
  std::string Text(int64_t count) {
    const Range text = Take(count);
    return {text.bytes.begin(), text.bytes.end()};
  }
  // Alignment counts from start, not from the beginning of the file.
  void Pad(size_t start, size_t unit) {
    while ((position - start) % unit != 0) Check(Number(1) == 0, "padding isn't 0");
  }
  bool More() const { return !bytes.empty(); }
  void End() const { Check(!More(), "bytes are left over"); }

  std::span<const uint8_t> bytes;
  size_t position = 0;
};

struct Size {
  int32_t width = 0;
  int32_t height = 0;
};

Size ReadRect(Range& range) {
  const int32_t top = range.Number(4), left = range.Number(4), bottom = range.Number(4), right = range.Number(4);
  return {right - left, bottom - top};
}

// Undoes PackBits: a header of 2 is followed by three literal bytes, and a header of -2 by one
// byte to be repeated three times. With a negative header the loop for literals doesn't run.
std::vector<uint8_t> Unpack(Range packed) {
  std::vector<uint8_t> row;
  while (packed.More()) {
    const int header = packed.Number(1);
    if (header < 0) row.insert(row.end(), size_t(1 - header), uint8_t(packed.Number(1)));
    for (int i = 0; i <= header; ++i) row.push_back(uint8_t(packed.Number(1)));
  }
  return row;
}

// Compression 0 stores plain rows of one byte per pixel. With 1, a table of two-byte row lengths
// for all planes comes before the first row; with any other value, each row has its length
// directly in front of it. The data has to be used up exactly.
std::vector<std::vector<uint8_t>> WalkPlanes(Range data, int count, Size size) {
  const int compression = data.Number(2);
  Range table = data.Take(compression == 1 ? 2 * count * size.height : 0);
  std::vector<std::vector<uint8_t>> planes{size_t(count)};
  for (std::vector<uint8_t>& plane : planes) {
    for (int32_t y = 0; y < size.height; ++y) {
      const Range stored =
          data.Take(compression == 0 ? size.width : uint16_t((compression == 1 ? table : data).Number(2)));
      const std::vector row = compression == 0 ? std::vector(stored.bytes.begin(), stored.bytes.end()) : Unpack(stored);
      Check(row.size() == size_t(size.width), "a row has another width");
      plane.insert(plane.end(), row.begin(), row.end());
    }
  }
  data.End();
  return planes;
}

class Walker {
 public:
  WalkedFile Walk(Range range) {
    Check(range.Text(4) == "7QPS", "no signature");
    range.Take(8);
    file_.channels = range.Number(2);
    const int32_t height = range.Number(4), width = range.Number(4);
    range.Take(2);
    file_.mode = range.Number(2);
    TakeSized(range);
    WalkResources(TakeSized(range));
    Range section = TakeSized(range);
    // The section has to hold at least the two length fields read here and on the next line, even
    // if both are 0.
    if (const Range info = TakeSized(section); info.More()) WalkLayerInfo(info);
    TakeSized(section);
    file_.blocks = WalkBlocks(section, 4);
    file_.merged = WalkPlanes(range, file_.channels, {width, height});
    return file_;
  }

 private:
  // Notes where the field stands before reading it. The two-byte row lengths don't pass through
  // here and aren't noted.
  int32_t ReadLength(Range& range) {
    file_.length_fields.push_back(range.position);
    return range.Number(4);
  }
  Range TakeSized(Range& range) { return range.Take(ReadLength(range)); }

  void WalkResources(Range range) {
    for (const size_t start = range.position; range.More(); range.Pad(start, 2)) {
      range.Take(4);
      file_.resource_ids.push_back(range.Number(2));
      range.Take(uint8_t(range.Number(1)));
      range.Pad(start, 2);
      TakeSized(range);
    }
  }

  // Answers the keys in file order, each followed by a space.
  std::string WalkBlocks(Range range, size_t alignment) {
    std::string keys;
    for (const size_t start = range.position; range.More(); range.Pad(start, alignment)) {
      Check(range.Text(4) == "7QIM", "a block has no signature");
      keys += range.Text(4) + ' ';
      TakeSized(range);
    }
    return keys;
  }

  // Answers the size of the mask.
  Size WalkRecord(Range& range, WalkedLayer& layer) {
    const Size size = ReadRect(range);
    layer.width = size.width;
    layer.height = size.height;
    for (int left = range.Number(2); left > 0; --left) {
      layer.channel_ids.push_back(range.Number(2));
      layer.channel_lengths.push_back(ReadLength(range));
    }
    // Drops the four-byte signature in front of the key.
    layer.blend_key = range.Text(8).substr(4);
    range.Take(4);
    Range extra = TakeSized(range);
    Range mask = TakeSized(extra);
    TakeSized(extra);
    // The padding to four bytes includes the length byte: a name of two characters takes 3 bytes
    // and is padded to 4.
    const size_t name_start = extra.position;
    layer.narrow_name = extra.Text(uint8_t(extra.Number(1)));
    extra.Pad(name_start, 4);
    layer.blocks = WalkBlocks(extra, 1);
    return mask.More() ? ReadRect(mask) : Size{};
  }

  void WalkLayerInfo(Range range) {
    const size_t start = range.position;
    file_.layer_count = range.Number(2);
    // The count may be negative; its sign is kept in layer_count, and its absolute value is the
    // number of layers.
    file_.layers.resize(size_t(std::abs(file_.layer_count)));
    std::vector<Size> masks;
    // All records come before the first channel data, so the mask sizes have to be kept until the
    // second loop.
    for (WalkedLayer& layer : file_.layers) masks.push_back(WalkRecord(range, layer));
    for (size_t i = 0; i < masks.size(); ++i) {
      const WalkedLayer& layer = file_.layers[i];
      const bool is_shared = layer.blocks.find("shVE") != std::string::npos;
      // The channels of a layer with a shVE block must be stored without pixels, as 0 by 0.
      // Channel -2 is measured by the mask instead of the layer.
      const Size pixels = is_shared ? Size{} : Size{layer.width, layer.height};
      for (size_t c = 0; c < layer.channel_ids.size(); ++c)
        WalkPlanes(range.Take(layer.channel_lengths[c]), 1, layer.channel_ids[c] == -2 ? masks[i] : pixels);
    }
    range.Pad(start, 2);
    range.End();
  }

  WalkedFile file_;
};

}  // namespace

// Results pile up in the walker's members, so each file gets a new one.
WalkedFile WalkLayeredFile(std::span<const uint8_t> bytes) { return Walker().Walk({bytes}); }
