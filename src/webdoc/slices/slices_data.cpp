/*
 * Writes and reads the slices of a document as a version number followed by an old record, by
 * named values, or by both. Writing lets the list choose the version. Reading takes the record
 * first, where there is one, and then prefers the named values behind it; the record is what
 * remains when those are absent or can't be read. Links from slices to layers come from a separate
 * stream and are applied to a list that was read before.
 */
#include "webdoc/slices/slices_data.h"

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor_stream.h"
#include "webdoc/slices/auto_slices.h"

using Vireo::Slice;
using Vireo::SliceList;
using Vireo::SliceListRecord;

namespace {

constexpr int32_t kOldestVersion = 5;
constexpr int32_t kLastVersionWithRecord = 6;
constexpr int32_t kNewestVersion = 8;

void WriteRecord(const SliceList& list, SWriteStream& stream) {
  const GRect& bounds = list.GetBounds();
  // The order top, left, bottom, right is part of the format, and ReadRecord must read the edges
  // in the same order.
  for (int32_t edge : {bounds.top, bounds.left, bounds.bottom, bounds.right}) stream.WriteLong(edge);
  stream.WriteUnicodeString(list.GetBaseName());
  stream.WriteCount(list.GetSlices().size());
  for (const Slice& slice : list.GetSlices()) slice.WriteToStream(stream);
}

// Whether the record could be read to its end; the slices before a damaged one are kept.
bool ReadRecord(SReadStream& stream, int32_t version, SliceListRecord& list) {
  for (int32_t* edge : {&list.bounds.top, &list.bounds.left, &list.bounds.bottom, &list.bounds.right})
    *edge = stream.ReadLong();
  list.base_name = stream.ReadUnicodeString();
  list.slices.clear();
  // Only the slices are guarded: a stream that ends within the bounds or the name fails for the
  // caller. A slice is appended after it was read completely, so no half-read one gets into the
  // list. A count of zero or less reads none.
  try {
    for (int32_t left = stream.ReadLong(); left > 0; --left) list.slices.push_back(Slice::FromStream(stream, version));
    return true;
  } catch (const NanoTrellis::BaseException&) {
    return false;
  }
}

SliceList ReadNamedValues(SReadStream& stream) {
  SliceList slices;
  slices.ReadDescriptor(ReadActionDescriptor(stream));
  return slices;
}

}  // namespace

void WriteSlicesData(const SliceList& slices, SWriteStream& stream) {
  int32_t version = slices.GetRequiredVersion();
  stream.WriteLong(version);
  if (version <= kLastVersionWithRecord) WriteRecord(slices, stream);
  WriteActionDescriptor(stream, slices.ToDescriptor(version));
}

SliceList ReadSlicesData(SReadStream& stream, bool* is_damaged) {
  int32_t version = stream.ReadLong();
  if (version < kOldestVersion || version > kNewestVersion)
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Slices/UnsupportedVersion=The slices were in an unsupported format.");
  // From version 7 on there is no record, and the named values follow the version number directly.
  if (version > kLastVersionWithRecord) return ReadNamedValues(stream);
  SliceList slices;
  // Behind a damaged record nobody knows where the named values begin.
  const bool is_whole = ReadRecord(stream, version, slices.WriteRecord());
  if (is_damaged) *is_damaged = !is_whole;
  if (is_whole && stream.GetRemaining() > 0) {
    try {
      // The named values go into a list of their own, so when they fail, what the record gave is
      // still untouched in `slices`.
      return ReadNamedValues(stream);
    } catch (const NanoTrellis::BaseException&) {
      // The record holds the same slices.
    }
  }
  // ReadRecord fills the record directly, so what ReadDescriptor does at its end has to be done
  // here too.
  EnsureBaseSlice(slices.WriteRecord());
  slices.Update();
  return slices;
}

void ReadLayerSliceLinks(SliceList& slices, SReadStream& stream) {
  try {
    for (int32_t left = stream.ReadLong(); left > 0; --left) {
      // Both halves of a pair are read before a slice is touched, so a pair that is cut off in the
      // middle changes nothing.
      const SliceID id(stream.ReadLong());
      const LayerID layer(stream.ReadLong());
      for (Slice& slice : slices.WriteRecord().slices)
        if (slice.GetSliceID() == id) slice.SetAssociatedLayer(layer);
    }
  } catch (const NanoTrellis::BaseException&) {
  }
  // Runs after an early end too, because pairs read before it have changed slices, whose cells
  // must follow.
  slices.RefreshCells();
}
