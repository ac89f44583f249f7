/*
 * Keeps both a level map and a curve for each entry, whichever of the two the record held, and
 * hands tables built from the maps to the base class. The form flag is read first, since it
 * decides how entries and version numbers are understood. A first part and an optional extension
 * then fill the same entries, the later ones replacing the earlier. Writing starts from the
 * entries, not from the tables.
 */
#include "imaging/colors/layers/curves_adjustment.h"

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"

namespace {

constexpr uint32_t kCurvesMarker = FourCC("Crv ");
// A marker of 4 bytes, a version of 2 and a count of 4: an extension of just this size has no
// entries and is left unread.
constexpr uint64_t kEmptyExtensionSize = 10;

ContourCurve SampleMap(const ByteTable& map) {
  constexpr int32_t kIntervals = 8;
  ContourCurve curve{.count = kIntervals + 1};
  for (int32_t i = 0; i <= kIntervals; ++i) {
    // Rounded to the nearest level, the nine points lie at 0, 32, 64, 96, 128, 159, 191, 223 and
    // 255.
    const int32_t x = (255 * i + kIntervals / 2) / kIntervals;
    curve.points[size_t(i)] = {x, map[size_t(x)]};
  }
  return curve;
}

}  // namespace

CCurvesAdjustmentLayer::CCurvesAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record)
    : ChannelTablesAdjustmentLayer(basics), map_form_(record.ReadBoolean()) {
  ReadPart(record);
  if (record.GetRemaining() > kEmptyExtensionSize && record.ReadULong() == kCurvesMarker) ReadPart(record);

  ToneTableSet maps;
  for (size_t i = 0; i < maps.size(); ++i) maps[i] = GetMap(i);
  SetTables(BuildCurvesTables(GetColorSpace()->GetChannelCount(), GetColorSpace()->HasCompositeChannel(), maps));
}

const ByteTable& CCurvesAdjustmentLayer::GetMap(size_t index) const {
  return entries_.contains(index) ? entries_.at(index).map : IdentityTable;
}

ContourCurve CCurvesAdjustmentLayer::GetCurve(size_t index) const {
  return entries_.contains(index) ? entries_.at(index).curve : ContourCurve();
}

// The latest version of each form puts an index before each entry, the one before it has a mask of 64 bits, and the
// oldest have one of 32 whose top bit stands for all above it.
void CCurvesAdjustmentLayer::ReadPart(SReadStream& record) {
  const int version = record.ReadUShort();
  Tamarind::RequireKnownAdjustment(version >= 1 && version <= GetIndexedVersion());
  if (version == GetIndexedVersion()) {
    for (int32_t count = record.ReadLong(); count > 0; --count) ReadEntry(record, record.ReadUShort());
    return;
  }
  // The 32-bit mask is sign-extended here: 0x80000001 selects entry 0, entry 31 and those after
  // it.
  const int64_t mask = version == GetIndexedVersion() - 1 ? record.ReadLongLong() : record.ReadLong();
  for (size_t index = 0; index < kToneTableCount; ++index)
    if (mask >> index & 1) ReadEntry(record, index);
}

void CCurvesAdjustmentLayer::ReadEntry(SReadStream& record, size_t index) {
  Entry entry;
  if (map_form_) {
    record.ReadBytes(entry.map);
    entry.curve = SampleMap(entry.map);
  } else {
    entry.curve.Read(record);
    entry.map = BuildContourTable8(entry.curve);
  }
  // Erasing first lets a diagonal in the extension remove what the first part gave. An index
  // beyond the tables is dropped only now, as its data had to be read to reach the next entry.
  entries_.erase(index);
  const bool is_diagonal = map_form_ ? entry.map == IdentityTable : entry.curve.IsLinear();
  if (index < kToneTableCount && !is_diagonal) entries_.emplace(index, entry);
}

void CCurvesAdjustmentLayer::WriteEntry(SWriteStream& stream, const Entry& entry) const {
  map_form_ ? stream.WriteBytes(entry.map) : entry.curve.Write(stream);
}

void CCurvesAdjustmentLayer::WriteData(SWriteStream& stream) const {
  const auto first_part_end = entries_.lower_bound(kFirstPartCount);
  int32_t mask = 0;
  // Entries 0 and 2 give the mask 5. They follow in ascending order, as ReadPart tests the bits.
  for (auto entry = entries_.begin(); entry != first_part_end; ++entry) mask |= 1 << entry->first;
  stream.WriteBoolean(map_form_);
  stream.WriteShort(1);
  stream.WriteLong(mask);
  for (auto entry = entries_.begin(); entry != first_part_end; ++entry) WriteEntry(stream, entry->second);

  stream.WriteLong(int32_t(kCurvesMarker));
  stream.WriteShort(int16_t(GetIndexedVersion()));
  stream.WriteCount(entries_.size());
  for (const auto& [index, entry] : entries_) {
    stream.WriteShort(int16_t(index));
    WriteEntry(stream, entry);
  }
}
