/*
 * Checks how paths are written to and read from 26-byte records, vector masks and clipboard data,
 * and how PostScript text becomes a path. Written and Records produce bytes, Read and ReadText put
 * them through a big-endian stream, and results are compared with the expected path. Damaged input
 * must end in one of two general messages, while the text reader underneath reports a precise
 * cause through a callback.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/geometry/paths/path_import.h"
#include "imaging/geometry/paths/path_records.h"
#include "imaging/geometry/paths/path_text_reader.h"
#include "tests/imaging/geometry/test_paths.h"

namespace {

using Bytes = std::vector<uint8_t>;
using enum PathOperation;

// Records hold coordinates as fractions of this rectangle, so v is divided by 64 and h by 128.
constexpr VRect kReference{0, 0, 64, 128};
constexpr char kBadPath[] = "A bad path was encountered.";
constexpr char kBadClipboard[] = "A bad path was encountered on the clipboard.";

template <class Write>
Bytes Written(Write write) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  write(stream);
  const auto bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}

// Lets a test spell out only the leading bytes; the rest of each 26-byte record becomes zero.
Bytes Records(const std::vector<Bytes>& beginnings) {
  Bytes bytes;
  for (Bytes record : beginnings) {
    record.resize(26);
    bytes.insert(bytes.end(), record.begin(), record.end());
  }
  return bytes;
}

VDPathRef Read(const Bytes& bytes) {
  SReadStream stream(bytes, std::endian::big);
  return ReadPathRecords({}, kReference, stream, bytes.size());
}

TEST(PathRecords, AreTheseBytes) {
  const VDSubPath linked({{{64, 64}, {0, 0}, {-32, 0}, VDPathKnot::kMade | VDPathKnot::kLinked}}, true);
  const VDSubPath open = VDSubPath::Make(1, false);
  const VDPath path({{{linked, open, open}, true, kSubtract}, {{open}, false, kXor}}, true);
  // A knot record holds in, anchor and out, each as v then h with 24 fraction bits: in.v 64 of 64
  // is 01 00 00 00, in.h 64 of 128 is 00 80 00 00, and out.v -32 of 64 is FF 80 00 00. The later
  // sub paths of the first component carry FF FF in place of an operation, which keeps them in it.
  const Bytes expected = Records({{0, 6},
                                  {0, 8, 0, 1},
                                  {0, 0, 0, 1, 0, 2, 0, 2},
                                  {0, 1, 1, 0, 0, 0, 0, 0x80, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0x80},
                                  {0, 3, 0, 1, 0xFF, 0xFF},
                                  {0, 5},
                                  {0, 3, 0, 1, 0xFF, 0xFF},
                                  {0, 5},
                                  {0, 3, 0, 1, 0, 0, 0, 1},
                                  {0, 5}});
  EXPECT_EQ(Written([&](SWriteStream& stream) { WritePathRecords(path, kReference, stream); }), expected);
  EXPECT_EQ(PathRecordsSize(path), expected.size());
  EXPECT_TRUE(*Read(expected) == path);
}

TEST(PathRecords, DamageIsABadPath) {
  Bytes truncated = Records({{0, 0, 0, 1}, {0, 2}});
  truncated.pop_back();
  // Among these are data one byte short, a knot before any sub path, a sub path whose promised
  // knot is missing, and a repeated opening record.
  for (const Bytes& bytes : {truncated, Records({{0, 0, 0, 1, 0, 1, 0, 1, 0xFF, 0xFF, 0xFF, 0xFF}, {0, 2}}),
                             Records({{0, 2}}), Records({{0, 0, 0, 1}, {0, 6}}), Records({{0, 6}, {0, 6}})})
    EXPECT_EQ(FailureOf([&] { Read(bytes); }), kBadPath);
  // A record of unknown type 99 is skipped and reading goes on with the next.
  EXPECT_TRUE(Read(Records({{0, 99}, {0, 8, 0, 1}}))->HasInitialFill());
}

TEST(PathRecords, ServeVectorMasksAndTheClipboard) {
  // 40000 knots exceed a signed 16-bit count but fit an unsigned one.
  const VDPathRef path = MakeVDPathWithSubPath({}, false, VDSubPath::Make(40000, true), false, kUnion, false);
  Bytes bytes = Written([&](SWriteStream& stream) { WriteVectorMaskData({path, true, false, false}, stream, {}); });
  SReadStream masks(bytes, std::endian::big);
  const VectorMaskData mask = ReadVectorMaskData(masks, bytes.size(), {});
  EXPECT_TRUE(*mask.path == *path && mask.inverted && !mask.linked && !mask.disabled);
  masks.SetPosition(8);
  EXPECT_EQ(FailureOf([&] { ReadClipboardPathRecords(masks, bytes.size()); }), kBadClipboard);
  masks.SetPosition(8);
  EXPECT_EQ(ReadVectorMaskData(masks, bytes.size(), {}).path, nullptr);  // of an unknown version

  const VDPath square = FilledPath({SquareOutline(8, 16, 4)});
  bytes = Written([&](SWriteStream& stream) { WriteClipboardPathRecords(square, {4, 8, 36, 72}, 72.5, stream); });
  SReadStream clipboard(bytes, std::endian::big);
  const ClipboardPathRecords read = ReadClipboardPathRecords(clipboard, bytes.size());
  EXPECT_TRUE(*read.path == square);
  EXPECT_EQ(read.resolution, 72.5);
}

const std::string kHeader = "%!PS-Orvane-3.0\r\n%%BoundingBox: 0 0 100 50\r\n%%EndSetup\r\n";

template <class Reader>
auto ReadText(const std::string& text, Reader read) {
  const Bytes bytes(text.begin(), text.end());
  SReadStream stream(bytes, std::endian::big);
  return read(stream);
}

TEST(PathImport, ReadsCurvesGroupsAndNotes) {
  // The comments make a line of the path straddle the end of the reader's buffer.
  const std::string text = kHeader + "%" + std::string(8100, '-') + R"(
/skipped {1 m} (a \) (b)
c) <ab
12> [1 2] <</a 1>> def
0 50 m 10 50 L 20 50 20.5 +40 20 30 c 10 20 0 20 v 0 30 0 50 y f
%LW3_Note: << /foo 12 /operation /subtract /defaultFill true >>
1 XR *u 1 1 m 2 2 L s 3 3 m 4 4 L S *U
%&Trailer
m)";
  // Text counts y upward in a box 50 high, so v = 50 - y: the curve's point 20.5 40 becomes v 10,
  // h 20.5. The y operator ends on the starting point and merges with it, which leaves four knots.
  // *u to *U puts a closed and an open sub path into one component, and the m after the trailer is
  // not read.
  const ClipboardPath read = ReadText(text, ReadClipboardPath);
  EXPECT_EQ(read.box, (FloatRect{0, 0, 50, 100}));
  ASSERT_EQ(read.path->GetComponents().size(), 2u);
  const VDPathComponent &first = read.path->GetComponent(0), &second = read.path->GetComponent(1);
  EXPECT_TRUE(first.GetOperation() == kXor && first.IsNonZeroWinding() && read.path->HasInitialFill());
  EXPECT_EQ(first.GetSubPath(0).GetKnotCount(), 4);
  EXPECT_EQ(first.GetSubPath(0).GetSegment(1), (Cubic{{{0, 10}, {0, 20}, {10, 20.5}, {20, 20}}}));
  // The note's operation and 1 XR stand after f, so they apply to this component and not to the
  // first.
  EXPECT_EQ(second, VDPathComponent({PolygonOutline({{49, 1}, {48, 2}}), PolygonOutline({{47, 3}, {46, 4}}, false)},
                                    false, kSubtract));

  EXPECT_FALSE(ReadText(text, ProbeClipboardPath));
  EXPECT_TRUE(ReadText(kHeader + "%Orvane_Vandel_Path_Begin\r\n", ProbeClipboardPath));
  // The crop marks serve as the box here, since the only bounding box given cannot be read.
  EXPECT_TRUE(ReadText("%!PS-Orvane-\n%LW3_Cropmarks: 0 0 1 1\n%%HiResBoundingBox: x\n%%EndSetup", ReadClipboardPath)
                  .has_crop_marks);
  for (const char* body : {"1 m", "1 1 L"})
    EXPECT_EQ(FailureOf([&] { ReadText(kHeader + body, ReadClipboardPath); }), kBadClipboard);
}

TEST(PathImport, NamesWhatIsWrongWithAText) {
  // One object plays both roles: it hands out text and swallows the path, so each failure comes
  // from the reader itself.
  struct Text : LWPaths::DataSource, LWPaths::Accumulator {
    uint64_t GetLength() override { return text.size(); }
    void Read(std::span<char> to, uint64_t offset) override { text.copy(to.data(), to.size(), offset); }
    void EndPath(bool) override {}
    void MoveTo(double, double) override {}
    void LineTo(double, double) override {}
    void CurveTo(double, double, double, double, double, double, bool) override {}
    void CurveToV(double, double, double, double, bool) override {}
    void CurveToY(double, double, double, double) override {}
    void ClosePath() override {}
    void Note(std::string_view) override {}
    bool ShouldStop() override { return false; }
    std::string text;
  } source;
  // An unknown word such as foo drops the operands before it, so the m in 1 2 foo m finds too few;
  // a 400-digit number leaves m short as well. In [3] 1 2 m the array below the two numbers is one
  // operand too many.
  const std::pair<std::string, const char*> cases[] = {
      {"", "Could not read first line"},
      {"%!PS", "Bad initial comment"},
      {"%!PS-Orvane-", "Incomplete header"},
      {"%!PS-Orvane-\n%%EndSetup", "no bounding box"},
      {"%!PS-Orvane-\n%%BoundingBox: 1 2 3", "bad bounding box"},
      {"%!PS-Orvane-\n %%EOF ", "End of file without body section"},
      {kHeader + "1 2 3 l", "unexpected stack depth"},
      {kHeader + "[3] 1 2 m", "unexpected stack depth"},
      {kHeader + "1 2 foo m", "stack underflow"},
      {kHeader + "1 " + std::string(400, '9') + " m", "stack underflow"},
      {kHeader + "1 true m", "bad type on stack"},
      {kHeader + "[ foo", "still building array"},
      {kHeader + "}", "no procedure in progress"},
      {kHeader + "<a\nx", "bad hex string"},
      {kHeader + ")", "unexpected string terminator"},
      {kHeader + "*U", "group underflow"},
      {kHeader + "~", "cannot handle inclusions"},
      {kHeader + std::string(101, '/'), "stack overflow"},
      {kHeader + std::string(9000, ' '), "overran buffer"},
  };
  for (const auto& [text, message] : cases) {
    source.text = text;
    // Throwing from the callback ends the reading, and the reader must let the exception through
    // unchanged.
    EXPECT_THAT([&] { ReadLWPaths(source, source, [](const char* what) { throw std::runtime_error(what); }); },
                testing::ThrowsMessage<std::runtime_error>(testing::StrEq(message)));
  }
}

}  // namespace
