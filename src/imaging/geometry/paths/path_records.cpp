/*
 * Converts paths to and from a row of fixed-size records, each a two-byte selector and a body. A
 * path is two flag records, then for each subpath a length record followed by its knots; the first
 * length record of a component also carries its operation and fill rule. `RecordReader` reads one
 * selector ahead and lets its methods ask for the kind they expect. The clipboard form puts a
 * record with the reference rectangle in front, and a vector mask puts a version and flags there.
 */
#include "imaging/geometry/paths/path_records.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

namespace {

constexpr uint64_t kRecordSize = 26;
constexpr uint64_t kRecordBodySize = kRecordSize - 2;

// These numbers are stored, so their order is fixed. `Peek` takes selectors above `kInitialFill`
// for unknown ones, so a kind added behind it must move that limit.
enum Selector : uint16_t {
  kClosedLength,
  kClosedLinkedKnot,
  kClosedKnot,
  kOpenLength,
  kOpenLinkedKnot,
  kOpenKnot,
  kFillRule,
  kClipboard,
  kInitialFill,
};

// Values in length records.
constexpr int16_t kSameComponent = -1;
enum StoredRule : int16_t { kNoRule, kEvenOdd, kNonZeroWinding };
// The position in this table is the stored value; reordering it would change the meaning of
// existing data.
constexpr PathOperation kStoredOperations[] = {PathOperation::kXor, PathOperation::kUnion, PathOperation::kSubtract,
                                               PathOperation::kIntersect};

constexpr int32_t kVectorMaskVersion = 3;
enum VectorMaskFlags : int32_t { kInverted = 1, kUnlinked = 2, kDisabled = 4 };

constexpr double kWholeExtent = 1 << 24;  // coordinates are 8.24 fractions

[[noreturn]] void ThrowBadPath() {
  NanoTrellis::ThrowOperationFailedText("$$$/VDSupport/Err/Paths/IO=A bad path was encountered.");
}

void WriteFlagRecord(Selector selector, bool flag, SWriteStream& stream) {
  stream.WriteShort(int16_t(selector));
  stream.WriteShort(flag);
  stream.WriteZeros(kRecordBodySize - 2);
}

// `starts` is the component that begins with this subpath, if any.
void WriteLengthRecord(const VDSubPath& subpath, const VDPathComponent* starts, SWriteStream& stream) {
  const int32_t count = subpath.GetKnotCount();
  stream.WriteShort(subpath.IsClosed() ? kClosedLength : kOpenLength);
  // 40000 knots are stored as 32767 here and as 40000 in the long field below; 5 knots as 5 and 0.
  // The reader takes the larger.
  stream.WriteShort(Saturate<int16_t>(count));
  stream.WriteShort(starts ? int16_t(std::ranges::find(kStoredOperations, starts->GetOperation()) - kStoredOperations)
                           : kSameComponent);
  stream.WriteShort(!starts ? kNoRule : starts->IsNonZeroWinding() ? kNonZeroWinding : kEvenOdd);
  stream.WriteLong(count > INT16_MAX ? count : 0);
  stream.WriteZeros(kRecordBodySize - 10);
}

void WriteKnotRecord(const VDPathKnot& knot, bool closed, const VRect& reference, SWriteStream& stream) {
  const auto write = [&](double distance, int32_t extent) {
    // A point at 300 in a reference that starts at 100 and is 400 long is stored as 0.5 * 2^24 =
    // 8388608. An empty extent would divide by zero, so it stores 0, which reads back as the
    // reference's edge.
    stream.WriteLong(extent == 0 ? 0 : DoubleToLong(distance / extent * kWholeExtent));
  };
  const Selector linked = closed ? kClosedLinkedKnot : kOpenLinkedKnot, unlinked = closed ? kClosedKnot : kOpenKnot;
  stream.WriteShort(int16_t(knot.IsLinked() ? linked : unlinked));
  for (const FloatPoint point : {knot.in, knot.anchor, knot.out}) {
    write(point.v - reference.top, reference.Height());
    write(point.h - reference.left, reference.Width());
  }
}

// While `pending_` holds a selector, the stream stands at that record's body. A body may therefore
// be read only after `Take` has accepted its selector, and must be consumed to its end before the
// next `Peek`.
class RecordReader {
 public:
  RecordReader(SReadStream& stream, uint64_t end) : stream_(stream), end_(end) {}

  // Whether the next record is of this kind; if so, the stream stands at its body, which the caller must read.
  bool Take(Selector selector) {
    if (Peek() != selector) return false;
    pending_.reset();
    return true;
  }

  VDPathRef ReadPath(const NanoTrellis::UnicodeString& name, const VRect& reference) {
    // Both flag records may be missing and then count as false, but their order matters: a fill
    // rule behind the initial fill stays pending and fails at the check below.
    const bool default_winding = ReadFlagRecord(kFillRule);
    const bool initial_fill = ReadFlagRecord(kInitialFill);
    const auto path = std::make_shared<VDPath>(ReadComponents(reference, default_winding), initial_fill, name);
    // Reading of components stops at the first record that is no length record. If one of a known
    // kind is left, such as a knot beyond its subpath's count, the path is damaged.
    if (Peek()) ThrowBadPath();
    path->SetNonZeroWinding(default_winding);
    return path;
  }

 private:
  struct Length {
    bool closed = false;
    int64_t count = 0;
    std::optional<PathOperation> operation;  // of the component that begins here
    int16_t rule = kNoRule;
  };

  // Passes over records of unknown kinds.
  std::optional<Selector> Peek() {
    // A tail shorter than one record is ignored.
    while (!pending_ && stream_.GetPosition() + kRecordSize <= end_) {
      const uint16_t selector = stream_.ReadUShort();
      selector > kInitialFill ? stream_.Skip(kRecordBodySize) : void(pending_ = Selector(selector));
    }
    return pending_;
  }

  bool ReadFlagRecord(Selector selector) {
    if (!Take(selector)) return false;
    const bool flag = stream_.ReadShort() != 0;
    stream_.Skip(kRecordBodySize - 2);
    return flag;
  }

  std::optional<Length> ReadLengthRecord() {
    Length length;
    length.closed = Take(kClosedLength);
    if (!length.closed && !Take(kOpenLength)) return std::nullopt;
    const int16_t short_count = stream_.ReadShort(), operation = stream_.ReadShort();
    // -1 continues the current component; other values outside 1 to 3 count as 0, which is
    // exclusive or.
    if (operation != kSameComponent)
      length.operation = kStoredOperations[operation >= 1 && operation <= 3 ? operation : 0];
    length.rule = stream_.ReadShort();
    // The long is unsigned, so a negative short loses to it and the count cannot be negative.
    length.count = std::max<int64_t>(short_count, stream_.ReadULong());
    stream_.Skip(kRecordBodySize - 10);
    // Fails on an absurd count before knots are gathered: 260 bytes left hold 10 knots, so 11
    // fail. A count that fits the stream but runs past `end_` fails in `ReadKnotRecord`, where
    // `Take` finds nothing.
    if (uint64_t(length.count) > stream_.GetRemaining() / kRecordSize) ThrowBadPath();
    return length;
  }

  VDPathKnot ReadKnotRecord(const VRect& reference) {
    VDPathKnot knot;
    // The second `Take` must not run once the first succeeds, as it would read a selector out of
    // the knot's body. A knot's open or closed kind is not compared with its subpath's.
    knot.SetLinked(Take(kClosedLinkedKnot) || Take(kOpenLinkedKnot));
    if (!knot.IsLinked() && !Take(kClosedKnot) && !Take(kOpenKnot)) ThrowBadPath();
    for (FloatPoint* point : {&knot.in, &knot.anchor, &knot.out}) {
      point->v = stream_.ReadLong() / kWholeExtent * reference.Height() + reference.top;
      point->h = stream_.ReadLong() / kWholeExtent * reference.Width() + reference.left;
    }
    return knot;
  }

  std::vector<VDPathComponent> ReadComponents(const VRect& reference, bool default_winding) {
    std::vector<VDPathComponent> components;
    std::vector<VDSubPath> subpaths;
    PathOperation operation = PathOperation::kXor;
    bool winding = default_winding, winding_read_last = default_winding;
    const auto finish_component = [&] {
      if (!subpaths.empty()) components.emplace_back(std::exchange(subpaths, {}), winding, operation);
    };
    while (const std::optional<Length> length = ReadLengthRecord()) {
      if (length->rule == kEvenOdd || length->rule == kNonZeroWinding)
        winding_read_last = length->rule == kNonZeroWinding;
      if (length->operation) {
        // The gathered subpaths must be closed off before the operation and rule change, because
        // they still belong to the old ones. Subpaths ahead of any operation form a component with
        // exclusive or and the path's own rule.
        finish_component();
        operation = *length->operation;
        // A component whose record names no rule takes the last one read, even if that stood in a
        // later subpath of the component before.
        winding = winding_read_last;
      }
      std::vector<VDPathKnot> knots;
      for (int64_t i = 0; i < length->count; ++i) knots.push_back(ReadKnotRecord(reference));
      // A subpath of no knots is dropped, and so is a component left without subpaths.
      if (!knots.empty()) subpaths.emplace_back(std::move(knots), length->closed);
    }
    finish_component();
    return components;
  }

  SReadStream& stream_;
  uint64_t end_;
  std::optional<Selector> pending_;
};

}  // namespace

void WritePathRecords(const VDPath& path, const VRect& reference, SWriteStream& stream) {
  WriteFlagRecord(kFillRule, path.IsNonZeroWinding(), stream);
  WriteFlagRecord(kInitialFill, path.HasInitialFill(), stream);
  for (const VDPathComponent& component : path.GetComponents()) {
    const VDPathComponent* starts = &component;
    for (const VDSubPath& subpath : component.GetSubPaths()) {
      // The exchange hands the component to its first subpath; the later ones get null and are
      // marked as continuing it.
      WriteLengthRecord(subpath, std::exchange(starts, nullptr), stream);
      for (const VDPathKnot& knot : subpath.GetKnots()) WriteKnotRecord(knot, subpath.IsClosed(), reference, stream);
    }
  }
  stream.Finish();
}

VDPathRef ReadPathRecords(const NanoTrellis::UnicodeString& name, const VRect& reference, SReadStream& stream,
                          uint64_t end) {
  return RecordReader(stream, end).ReadPath(name, reference);
}

uint64_t SubPathRecordsSize(const VDSubPath& subpath) { return (subpath.GetKnots().size() + 1) * kRecordSize; }

uint64_t ComponentRecordsSize(const VDPathComponent& component) {
  uint64_t size = 0;
  for (const VDSubPath& subpath : component.GetSubPaths()) size += SubPathRecordsSize(subpath);
  return size;
}

uint64_t PathRecordsSize(const VDPath& path) {
  // Two flag records come first: a path of one subpath with 4 knots takes 2 * 26 + 5 * 26 = 182
  // bytes.
  uint64_t size = 2 * kRecordSize;
  for (const VDPathComponent& component : path.GetComponents()) size += ComponentRecordsSize(component);
  return size;
}

void WriteClipboardPathRecords(const VDPath& path, const VRect& reference, double resolution, SWriteStream& stream) {
  stream.WriteShort(kClipboard);
  // Six longs fill the 24 bytes of the body, so the path's records start on a record boundary.
  for (const int32_t field :
       {reference.top, reference.left, reference.bottom, reference.right, RoundToLong(resolution * kFixedOne), 0})
    stream.WriteLong(field);
  WritePathRecords(path, reference, stream);
}

ClipboardPathRecords ReadClipboardPathRecords(SReadStream& stream, uint64_t end) {
  RecordReader reader(stream, end);
  if (!reader.Take(kClipboard)) ThrowBadClipboardPath();
  // Braces guarantee that the reads happen from left to right; parentheses would not. The body
  // must be used up here, reserved long included, before `reader` looks at the stream again.
  const VRect reference{stream.ReadLong(), stream.ReadLong(), stream.ReadLong(), stream.ReadLong()};
  const double resolution = double(stream.ReadULong()) / kFixedOne;
  stream.Skip(4);
  return {reader.ReadPath({}, reference), reference, resolution};
}

void ThrowBadClipboardPath() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/VDSupport/Err/Paths/Clipboard=A bad path was encountered on the clipboard.");
}

void WriteVectorMaskData(const VectorMaskData& mask, SWriteStream& stream, const GRect& document, bool skip_header) {
  NanoTrellis::Require(mask.path != nullptr);
  if (!skip_header) {
    stream.WriteLong(kVectorMaskVersion);
    // The link is stored as its opposite, so that flags of 0 mean a plain mask: linked, enabled
    // and not inverted. An unlinked and disabled one stores 6.
    stream.WriteLong((mask.inverted ? kInverted : 0) | (mask.linked ? 0 : kUnlinked) | (mask.disabled ? kDisabled : 0));
  }
  WritePathRecords(*mask.path, document, stream);
}

VectorMaskData ReadVectorMaskData(SReadStream& stream, uint64_t end, const GRect& document, bool skip_header) {
  int32_t flags = 0;
  if (!skip_header) {
    const int32_t version = stream.ReadLong();
    // For an unknown version the stream is left right behind the version number, so passing over
    // the rest is up to the caller.
    if (version < 1 || version > kVectorMaskVersion) return {};
    if (version == 1) stream.Skip(8);
    // Versions 1 and 2 bring no flags and get the defaults. `skip_header` must match what the
    // writer was given, or path records would be read as a header.
    if (version == kVectorMaskVersion) flags = stream.ReadLong();
  }
  return {ReadPathRecords({}, ToVRect(document), stream, end), (flags & kInverted) != 0, (flags & kUnlinked) == 0,
          (flags & kDisabled) != 0};
}
