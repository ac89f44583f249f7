/*
 * Turns rows into PackBits packets and back. Encode alone decides where packets begin and end, and
 * hands them to a sink: PacketWriter stores them, PacketCounter adds up their bytes, so sizes and
 * data rest on the same decisions. Both sinks hold a reference, so even when passed by value they
 * advance the caller's own address or size. Decode serves the three decoders, which differ in
 * their Dialect and element type.
 */
#include "imaging/suites/file/packbits.h"

#include <algorithm>
#include <cstring>

namespace FileSuite {
namespace {

constexpr ptrdiff_t kLongestPacket = 128;

struct PacketWriter {
  uint8_t*& out;

  // Takes 1 to 128 elements, for which the header is 0 to 127.
  template <class Element>
  void Literal(const Element* elements, ptrdiff_t count) {
    *out++ = uint8_t(count - 1);
    // The one-byte headers can leave 16-bit elements at odd addresses, hence memcpy instead of an
    // assignment.
    std::memcpy(out, elements, size_t(count) * sizeof(Element));
    out += size_t(count) * sizeof(Element);
  }

  // A count of 128 gives the header -127, stored as 0x81. A count of 1 gives 0, which reads as a
  // literal packet of one element, so PackBitsConstantRows may pass a remainder of 1.
  template <class Element>
  void Repeat(Element element, ptrdiff_t count) {
    *out++ = uint8_t(1 - count);
    std::memcpy(out, &element, sizeof element);
    out += sizeof element;
  }
};

// Must add exactly what PacketWriter writes for bytes, or the sizes no longer match the rows.
struct PacketCounter {
  uint32_t& size;

  void Literal(const uint8_t*, ptrdiff_t count) { size += uint32_t(1 + count); }
  void Repeat(uint8_t, ptrdiff_t) { size += 2; }
};

// A packet that begins with `shortest_run` equal elements repeats them; a literal one ends before three equal ones.
template <class Element, class Packets>
void Encode(const Element* next, const Element* end, ptrdiff_t shortest_run, Packets packets) {
  while (next < end) {
    const ptrdiff_t left = end - next, limit = std::min(left, kLongestPacket);
    ptrdiff_t count = 1;
    while (count < limit && next[count] == next[0]) ++count;
    if (count >= shortest_run) {
      packets.Repeat(next[0], count);
    } else {
      // A pair inside a literal stays there: the bytes a b b c become one packet of 5 bytes, where
      // cutting out the pair would take 2 + 2 + 2.
      const auto starts_run = [=](ptrdiff_t i) {
        return i + 2 < left && next[i] == next[i + 1] && next[i] == next[i + 2];
      };
      while (count < limit && !starts_run(count)) ++count;
      packets.Literal(next, count);
    }
    next += count;
  }
}

// A literal costs one byte more than its elements, and the run of at least three that cuts it
// short saves at least one. So a piece of 128 bytes grows to 129 at most, which MaxPackBitsSize
// counts on.
template <class Packets>
void EncodeRow(const uint8_t* row, ptrdiff_t width, Packets packets) {
  for (ptrdiff_t start = 0; start < width; start += kLongestPacket) {
    Encode(row + start, row + std::min(width, start + kLongestPacket), 2, packets);
  }
}

struct Dialect {
  bool skips_minus_128 = false;
  bool cuts_last_packet = false;
};

// Answers the address behind the last packet, or null for damaged data.
template <class Element>
const uint8_t* Decode(const uint8_t* source, const uint8_t* end, Element* destination, ptrdiff_t room,
                      Dialect dialect) {
  while (room > 0) {
    if (source >= end) return nullptr;
    const int header = int8_t(*source++);
    // Only the header is passed over, and the room stays as it was.
    if (header == -128 && dialect.skips_minus_128) continue;

    ptrdiff_t count = header < 0 ? 1 - header : 1 + header;
    if (count > room && !dialect.cuts_last_packet) return nullptr;
    // Cutting comes before the bytes are counted, so a literal that is cut needs only those
    // elements in the input that still fit.
    count = std::min(count, room);
    const ptrdiff_t bytes = (header < 0 ? 1 : count) * ptrdiff_t{sizeof(Element)};
    if (bytes > end - source) return nullptr;

    std::memcpy(destination, source, size_t(bytes));
    if (header < 0) std::fill_n(destination, count, Element{*destination});
    source += bytes;
    destination += count;
    room -= count;
  }
  return source;
}

}  // namespace

void PackBitsEncodeRows(const uint8_t* source, uint8_t** destinations, int32_t rows, int32_t width,
                        ptrdiff_t source_row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    EncodeRow(source + row * source_row_bytes, width, PacketWriter{destinations[row]});
  }
}

void PackBitsRowSizes(const uint8_t* source, uint32_t* sizes, int32_t rows, int32_t width, ptrdiff_t source_row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row)
    EncodeRow(source + row * source_row_bytes, width, PacketCounter{sizes[row]});
}

void PackBitsConstantRows(uint8_t value, uint8_t** destinations, int32_t rows, int32_t width) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    PacketWriter packets{destinations[row]};
    for (ptrdiff_t left = width; left > 0; left -= kLongestPacket)
      packets.Repeat(value, std::min(left, kLongestPacket));
  }
}

void PackBitsConstantSizes(uint32_t* sizes, int32_t rows, int32_t width) {
  if (width < 1) return;
  // Rounds up to whole packets of two bytes: a width of 300 gives (300 + 127) / 128 = 3 packets,
  // so 6 bytes.
  for (ptrdiff_t row = 0; row < rows; ++row) sizes[row] += uint32_t((width + kLongestPacket - 1) / kLongestPacket * 2);
}

bool PackBitsDecodeRows(const uint8_t* const* sources, uint8_t* destination, int32_t rows, int32_t width,
                        ptrdiff_t destination_row_bytes, const uint8_t* source_end) {
  for (ptrdiff_t row = 0; row < rows && width > 0; ++row) {
    uint8_t* samples = destination + row * destination_row_bytes;
    if (!Decode(sources[row], source_end, samples, width, {.skips_minus_128 = true})) return false;
  }
  return true;
}

bool PackBitsDecodeCounted(const uint8_t* source, uint8_t* destination, int32_t source_length,
                           int32_t destination_length) {
  // A negative length counts as empty input, which fails as long as there is room to fill.
  return destination_length < 1 ||
         Decode(source, source + std::max(source_length, 0), destination, destination_length, {}) != nullptr;
}

void PackBitsEncode16(const uint16_t*& source, uint8_t*& destination, int32_t count) {
  if (count < 1) return;
  // Runs of two stay in literals here, and packets aren't cut at multiples of 128. The writer
  // moves the destination through its reference, while the source is moved below.
  Encode(source, source + count, 3, PacketWriter{destination});
  source += count;
}

bool PackBitsDecode16(const uint8_t*& source, uint16_t*& destination, int32_t count, const uint8_t* source_end) {
  if (count < 1) return true;
  // Kept apart from the source until success is known, so that a failure leaves both addresses
  // alone.
  const uint8_t* end = Decode(source, source_end, destination, count, {.cuts_last_packet = true});
  if (end == nullptr) return false;
  source = end;
  destination += count;
  return true;
}

}  // namespace FileSuite
