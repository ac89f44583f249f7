/*
 * Tests the binary streams and the ports beneath them. Written runs a writer on a memory port and
 * returns the bytes, which are compared with fixed forms in both byte orders; longer sequences are
 * written and read back through buffers of several sizes. Further cases cover full disks, absurd
 * counts, filters, and ports that overlap themselves, have a fixed size or only count.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "foundation/file_exceptions.h"
#include "foundation/streams/counting_port.h"
#include "foundation/streams/data_filter.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"

using NanoTrellis::UnicodeString;

namespace {

using Bytes = std::vector<uint8_t>;

template <class Write>
Bytes Written(std::endian order, Write write) {
  MemBlockPort port;
  SWriteStream stream(port, order);
  write(stream);
  // The stream buffers its output, so it must be finished before the port's bytes are looked at.
  stream.Finish();
  return Bytes(port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end());
}

// Fails from its n-th write on, as a full disk does.
class FullPort : public MemBlockPort {
 public:
  explicit FullPort(int writes) : writes_(writes) {}
  void WriteAt(uint64_t offset, std::span<const uint8_t> source) override {
    // With 0 the first write already fails. The count keeps falling, so later writes fail as well.
    if (writes_-- <= 0) throw DiskFullException();
    MemBlockPort::WriteAt(offset, source);
  }

 private:
  int writes_;
};

}  // namespace

TEST(Streams, ByteForms) {
  struct Case {
    void (*write)(SWriteStream&);
    Bytes big, little;
  };
  // Numbers follow the byte order; four-character codes and 8-bit text do not. Unicode counts are
  // in 16-bit units and include the nul if one is written, so "a" counts 1 or 2. Padded strings
  // are filled to an even length together with their count byte: "ab" takes 1 + 2 bytes and one of
  // padding, while "abc" needs none.
  const Case cases[] = {
      {[](SWriteStream& s) { s.WriteShort(0x0102); }, {1, 2}, {2, 1}},
      {[](SWriteStream& s) { s.WriteLong(0x01020304); }, {1, 2, 3, 4}, {4, 3, 2, 1}},
      {[](SWriteStream& s) { s.WriteLongLong(-2); },
       {255, 255, 255, 255, 255, 255, 255, 254},
       {254, 255, 255, 255, 255, 255, 255, 255}},
      {[](SWriteStream& s) { s.WriteFloat(-2.5f); }, {0xC0, 0x20, 0, 0}, {0, 0, 0x20, 0xC0}},
      {[](SWriteStream& s) { s.WriteDouble(1); }, {0x3F, 0xF0, 0, 0, 0, 0, 0, 0}, {0, 0, 0, 0, 0, 0, 0xF0, 0x3F}},
      {[](SWriteStream& s) { s.WriteOSType(FourCC("abcd")); }, {'a', 'b', 'c', 'd'}, {'a', 'b', 'c', 'd'}},
      {[](SWriteStream& s) { s.WriteUnicodeString(u"a"); }, {0, 0, 0, 1, 0, 'a'}, {1, 0, 0, 0, 'a', 0}},
      {[](SWriteStream& s) { s.WriteUnicodeStringWithNul(u"a"); },
       {0, 0, 0, 2, 0, 'a', 0, 0},
       {2, 0, 0, 0, 'a', 0, 0, 0}},
      {[](SWriteStream& s) { s.WriteUnicodeStringWithNul({}); }, {0, 0, 0, 1, 0, 0}, {1, 0, 0, 0, 0, 0}},
      {[](SWriteStream& s) { WriteNativeText(u"a\u00E9", s); }, {'a', 0xC3, 0xA9}, {'a', 0xC3, 0xA9}},
      {[](SWriteStream& s) { s.WritePaddedCountedString(""); }, {0, 0}, {0, 0}},
      {[](SWriteStream& s) { s.WritePaddedCountedString("ab"); }, {2, 'a', 'b', 0}, {2, 'a', 'b', 0}},
      {[](SWriteStream& s) { s.WritePaddedCountedString("abc"); }, {3, 'a', 'b', 'c'}, {3, 'a', 'b', 'c'}},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(Written(std::endian::big, c.write), c.big);
    EXPECT_EQ(Written(std::endian::little, c.write), c.little);
  }
  // The count is a single byte, so 255 characters are the most it can tell.
  EXPECT_THROW(Written(std::endian::big, [](SWriteStream& s) { s.WriteCountedString(std::string(256, 'a')); }),
               NanoTrellis::AssertionFailedException);
}

TEST(Streams, RoundTripAcrossBufferEdges) {
  Bytes block(3000);
  std::iota(block.begin(), block.end(), 0);
  // With the small buffers most values straddle an edge; 4096 holds even the largest block, 19 *
  // 150 = 2850 bytes, whole.
  for (size_t buffer_size : {1, 7, 64, 4096}) {
    MemBlockPort port;
    SWriteStream out(port, std::endian::big, 0, buffer_size);
    for (int i = 0; i < 20; ++i) {
      out.WriteByte(uint8_t(i));
      out.WriteLong(i * 1000003);
      out.WriteDouble(i / 3.0);
      out.WritePaddedCountedString(std::string(i, 'x'));
      // The count takes in the nul, but the reader below gives the text back without it.
      out.WriteUnicodeStringWithNul(u"\u00e9\u20ac");
      out.WriteBytes(std::span(block).first(i * 150));
    }
    out.Finish();

    SReadStream in(port, std::endian::big, 0, buffer_size);
    for (int i = 0; i < 20; ++i) {
      EXPECT_EQ(in.PeekByte(), i);
      EXPECT_EQ(in.ReadByte(), i);
      EXPECT_EQ(in.ReadLong(), i * 1000003);
      EXPECT_EQ(in.ReadDouble(), i / 3.0);
      EXPECT_EQ(in.ReadPaddedCountedString(), std::string(i, 'x'));
      EXPECT_EQ(in.ReadUnicodeString(), UnicodeString(u"\u00e9\u20ac"));
      EXPECT_EQ(in.ReadBlock(i * 150), Bytes(block.begin(), block.begin() + i * 150));
    }
    EXPECT_EQ(in.GetRemaining(), 0u);
    // Byte 0 is the first round's counter, so the long from position 1 is that round's 0 *
    // 1000003.
    in.SetPosition(1);
    EXPECT_EQ(in.ReadLong(), 0);
    // The end itself is a valid position; reading there fails, and so does going one byte further.
    in.SetPosition(in.GetLength());
    EXPECT_THROW(in.ReadByte(), ReadOffEndException);
    EXPECT_THROW(in.SetPosition(in.GetLength() + 1), ReadOffEndException);
  }
}

TEST(Streams, LengthMarker) {
  EXPECT_EQ(Written(std::endian::big,
                    [](SWriteStream& s) {
                      // The length goes before the text but is known only at Close. "hello" with
                      // its nul is 6 bytes, padded to 8; the marker's own four bytes are not
                      // counted, nor is the 9 written after it.
                      StWriteLengthMarker length(s);
                      s.WriteCString("hello");
                      length.PadToFour();
                      length.Close();
                      s.WriteByte(9);
                    }),
            (Bytes{0, 0, 0, 8, 'h', 'e', 'l', 'l', 'o', 0, 0, 0, 9}));
}

TEST(Streams, AbsurdCountsFailBeforeAllocating) {
  // Read as a count, the first four bytes claim over four billion items, while six bytes follow.
  // The count has to be checked against what remains before memory is asked for.
  Bytes bytes{255, 255, 255, 255, 0, 'a', 0, 'b', 0, 'c'};
  EXPECT_THROW(SReadStream(bytes, std::endian::big).ReadUnicodeString(), ReadOffEndException);
  EXPECT_THROW(SReadStream(bytes, std::endian::big).ReadCount(), ReadOffEndException);
  EXPECT_THROW(SReadStream(bytes, std::endian::big).ReadBlock(uint64_t(-1)), ReadOffEndException);
  EXPECT_THROW(SReadStream(bytes, std::endian::big).Skip(11), ReadOffEndException);
}

TEST(Streams, AFullDiskIsReported) {
  for (int writes : {0, 1, 2}) {
    FullPort port(writes);
    // Five longs are 20 bytes, which a buffer of 8 cannot pass on in fewer than three writes. So
    // even a port that allows two must fail, at the latest in Finish.
    SWriteStream stream(port, std::endian::big, 0, 8);
    EXPECT_THROW(
        {
          for (int i = 0; i < 5; ++i) stream.WriteLong(i);
          stream.Finish();
        },
        DiskFullException);
    // Lets the stream go without another Finish, since the port would refuse each further write.
    stream.Discard();
  }
}

TEST(NullFilter, LetsAllThroughThatHasRoom) {
  const Bytes input{1, 2, 3};
  // Room for two of the three bytes: the filter must report the third as not consumed, even though
  // the input is marked as the last.
  Bytes output(2);
  const auto counts = NullFilter().Filter(input, output, true);
  EXPECT_TRUE(counts.consumed == 2 && counts.produced == 2);
  EXPECT_EQ(output, (Bytes{1, 2}));
}

TEST(Ports, OverlappingCopyInsideOnePort) {
  Bytes bytes(40000);
  std::iota(bytes.begin(), bytes.end(), 0);
  // Shifted by 10, the two ranges of 39,000 bytes overlap almost wholly. A copy in the wrong
  // direction would read bytes it had already overwritten, so both directions are tried, and
  // copying onto itself as well.
  for (auto [from, to] : {std::pair{0, 10}, {10, 0}, {5, 5}}) {
    MemBlockPort port(NewMemBlockFromBytes(bytes));
    port.CopyFrom(port, from, to, 39000);
    std::span copy = port.GetBlock()->GetBytes().subspan(to, 39000);
    EXPECT_TRUE(std::equal(copy.begin(), copy.end(), bytes.begin() + from));
  }
}

TEST(Ports, Limits) {
  MemBlockPort memory;
  // Writing past the end of an empty port fills the gap with zeros.
  memory.WriteAt(3, Bytes{7});
  EXPECT_EQ(Bytes(memory.GetBlock()->GetBytes().begin(), memory.GetBlock()->GetBytes().end()), (Bytes{0, 0, 0, 7}));
  uint8_t byte;
  EXPECT_THROW(memory.ReadAt(4, {&byte, 1}), ReadOffEndException);
  EXPECT_NO_THROW(memory.ReadAt(4, {}));
  EXPECT_TRUE(memory.TestWritable());
  EXPECT_EQ(memory.GetLength(), 4u);
  // A port that cannot be written must answer no here and not let its exception out.
  EXPECT_FALSE(FullPort(0).TestWritable());

  Bytes storage(4);
  StaticRamFile fixed(storage);
  // 2 + 3 bytes would end at 5, past the fixed four; such a port cannot grow.
  EXPECT_THROW(fixed.WriteAt(2, Bytes(3)), NanoTrellis::AssertionFailedException);
  EXPECT_THROW(fixed.SetLength(5), NanoTrellis::AssertionFailedException);

  CountingPort counter;
  counter.WriteAt(0, Bytes(100));
  // This write ends at 30, inside the first 100 bytes, so the length is the furthest end reached
  // and not the sum of 120.
  counter.WriteAt(10, Bytes(20));
  EXPECT_EQ(counter.GetLength(), 100u);
  EXPECT_THROW(counter.ReadAt(0, storage), NanoTrellis::AssertionFailedException);
  EXPECT_THROW(counter.SetLength(0), NanoTrellis::AssertionFailedException);
}

TEST(Ports, CopyTheirWholeContent) {
  // The target starts with 9 bytes and must be cut to the source's 3, or old bytes would be left
  // at its end.
  MemBlockPort source(NewMemBlockFromBytes(Bytes{1, 2, 3})), longer(NewMemBlock(9));
  CopyPortContents(source, longer);
  EXPECT_TRUE(std::ranges::equal(longer.GetBlock()->GetBytes(), Bytes{1, 2, 3}));
}
