#include "document/image_document_records.h"

#include <cstdlib>
#include <exception>
#include <functional>

#include "document/image_source.h"
#include "document/interpolation_method.h"
#include "export/load_optimization_settings.h"
#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "webdoc/output/output_settings_io.h"
#include "webdoc/slices/slice_iterator.h"
#include "webdoc/slices/slice_transform.h"
#include "webdoc/slices/slices_data.h"

using Vireo::Slice;
using Vireo::SliceList;

namespace {

void ReadRecord(const ImageSource& source, DocumentRecord record, const std::function<void(SReadStream&)>& read) {
  const MemBlockRef block = source.ReadRecord(record);
  if (!block) return;
  SReadStream stream(*block, std::endian::big);
  read(stream);
}

// Without its settings a document can still be exported.
template <class Settings>
std::optional<Settings> ReadSettings(const ImageSource& source, DocumentRecord record, const auto& read,
                                     bool* is_damaged) {
  std::optional<Settings> settings;
  ReadRecord(source, record, [&](SReadStream& stream) {
    try {
      settings = read(stream);
    } catch (const NanoTrellis::BaseException&) {
      if (is_damaged) *is_damaged = true;
    }
  });
  return settings;
}

MemBlockRef MakeRecord(const std::function<void(SWriteStream&)>& write) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  write(stream);
  stream.Finish();
  return port.GetBlock();
}

MemBlockRef MakeRecord(const SliceList& slices) {
  return MakeRecord([&](SWriteStream& stream) { WriteSlicesData(slices, stream); });
}
MemBlockRef MakeRecord(const OutputSettings& settings) {
  return MakeRecord([&](SWriteStream& stream) { WriteOutputSettings(settings, stream); });
}
MemBlockRef MakeRecord(const COptimizationSettings& settings) {
  return MakeRecord([&](SWriteStream& stream) { WriteOptimizationRecord(settings, stream); });
}
MemBlockRef MakeRecord(ResampleMethod method) { return MakeInterpolationRecord(method); }

// Automatic slices get new IDs at every reading.
bool IsSame(const SliceList& a, const SliceList& b) { return a.IsEqual(b, true); }
bool IsSame(const auto& a, const auto& b) { return a == b; }

template <class Content>
bool WriteIfChanged(ImageSource& source, DocumentRecord record, const std::optional<Content>& now,
                    const std::optional<Content>& stored) {
  return !now || (stored && IsSame(*now, *stored)) || source.WriteRecord(record, *MakeRecord(*now));
}

bool IsNear(const GRect& a, const GRect& b, double tolerance) {
  const auto near = [&](int32_t first, int32_t second) { return std::abs(first - second) <= tolerance; };
  return near(a.left, b.left) && near(a.top, b.top) && near(a.right, b.right) && near(a.bottom, b.bottom);
}

// The automatic slice of the document that was where a slice is now; null when there is none.
const Slice* FindAutomaticSlice(const SliceList& slices, const GRect& bounds, double tolerance) {
  for (const Slice& slice : slices.GetSlices())
    if (slice.IsAutomatic() && IsNear(slice.GetBounds(), bounds, tolerance)) return &slice;
  return nullptr;
}

}  // namespace

ImageDocumentRecords ImageDocumentRecords::Read(const ImageSource& source) {
  ImageDocumentRecords records;
  records.slices = ReadSlices(source, &records.has_damaged_slices);
  records.optimization = ReadOptimization(source, &records.has_damaged_settings);
  records.output = ReadOutput(source, &records.has_damaged_settings);
  records.interpolation = ReadSettings<ResampleMethod>(source, DocumentRecord::kInterpolation, ReadInterpolationRecord,
                                                       &records.has_damaged_settings);
  return records;
}

std::optional<SliceList> ImageDocumentRecords::ReadSlices(const ImageSource& source, bool* is_damaged) {
  std::optional<SliceList> slices;
  bool is_cut = false;  // the slices before the damage count
  ReadRecord(source, DocumentRecord::kSlices, [&](SReadStream& stream) { slices = ReadSlicesData(stream, &is_cut); });
  if (is_damaged) *is_damaged = is_cut;
  return slices;
}

std::optional<COptimizationSettings> ImageDocumentRecords::ReadOptimization(const ImageSource& source,
                                                                            bool* is_damaged) {
  return ReadSettings<COptimizationSettings>(source, DocumentRecord::kOptimization, ReadOptimizationRecord, is_damaged);
}

std::optional<OutputSettings> ImageDocumentRecords::ReadOutput(const ImageSource& source, bool* is_damaged) {
  return ReadSettings<OutputSettings>(source, DocumentRecord::kOutput, ReadOutputSettings, is_damaged);
}

bool ImageDocumentRecords::WriteChanges(const ImageDocumentRecords& stored, ImageSource& source) const {
  bool is_kept = true;
  std::exception_ptr failure;
  const auto write = [&](DocumentRecord record, const auto& now, const auto& before) {
    try {
      is_kept &= WriteIfChanged(source, record, now, before);
    } catch (...) {
      failure = std::current_exception();
    }
  };
  write(DocumentRecord::kOptimization, optimization, stored.optimization);
  write(DocumentRecord::kOutput, output, stored.output);
  write(DocumentRecord::kSlices, slices, stored.slices);
  write(DocumentRecord::kInterpolation, interpolation, stored.interpolation);
  if (failure) std::rethrow_exception(failure);
  return is_kept;
}

SliceList MapSlicesToDocumentSize(const SliceList& scaled, const std::optional<SliceList>& stored,
                                  const ImageSource& source) {
  const GRect document = GRect::FromSize(source.GetSize().width, source.GetSize().height);
  const double x = double(document.Width()) / scaled.GetBounds().Width();
  const double y = double(document.Height()) / scaled.GetBounds().Height();
  const double tolerance = std::max(1.0, (std::max(x, y) + 1) / 2);  // rounded on the way there, and on the way back
  const SliceList unscaled = TransformSlices(scaled, document, FloatMatrix::Scale(x, y));
  if (!stored) return unscaled;
  SliceList result = *stored;
  for (Slice slice : SliceIterator(unscaled, SliceDepth::kAll, SliceMask::kNotSets)) {
    if (slice.IsAutomatic()) continue;
    if (const Slice* old = stored->FindSlice(slice.GetSliceID())) {
      slice.SetBounds(old->GetBounds());
      result.ReplaceSliceAnywhere(slice);
    } else {
      if (const Slice* automatic = FindAutomaticSlice(*stored, slice.GetBounds(), tolerance))
        slice.SetBounds(automatic->GetBounds());
      result.AddSlice(slice);
    }
  }
  result.Update();
  return result;
}
