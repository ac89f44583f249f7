#include "document/image_document_records.h"

#include <cstdlib>

#include "document/image_source.h"
#include "document/interpolation_method.h"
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

constexpr int32_t kOptimizationVersion = 3;

template <class Content>
std::optional<Content> ReadRecord(const ImageSource& source, DocumentRecord record,
                                  std::optional<Content> (*read)(SReadStream&)) {
  const MemBlockRef block = source.ReadRecord(record);
  if (!block) return std::nullopt;
  SReadStream stream(*block, std::endian::big);
  return read(stream);
}

std::optional<SliceList> ReadSlices(SReadStream& stream) { return ReadSlicesData(stream); }
std::optional<OutputSettings> ReadOutput(SReadStream& stream) { return ReadOutputSettings(stream); }
std::optional<COptimizationSettings> ReadOptimization(SReadStream& stream) {
  if (stream.ReadLong() != kOptimizationVersion) return std::nullopt;
  return COptimizationSettings::Read(stream);
}

template <class Writer>
void WriteRecord(ImageSource& source, DocumentRecord record, const Writer& write) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  write(stream);
  stream.Finish();
  source.WriteRecord(record, *port.GetBlock());
}

bool IsNear(const GRect& a, const GRect& b) {
  const auto near = [](int32_t first, int32_t second) { return std::abs(first - second) <= 1; };
  return near(a.left, b.left) && near(a.top, b.top) && near(a.right, b.right) && near(a.bottom, b.bottom);
}

// The automatic slice of the document that was where a slice is now; null when there is none.
const Slice* FindAutomaticSlice(const SliceList& slices, const GRect& bounds) {
  for (const Slice& slice : slices.GetSlices())
    if (slice.IsAutomatic() && IsNear(slice.GetBounds(), bounds)) return &slice;
  return nullptr;
}

}  // namespace

ImageDocumentRecords ImageDocumentRecords::Read(const ImageSource& source) {
  ImageDocumentRecords records;
  records.slices = ReadRecord(source, DocumentRecord::kSlices, ReadSlices);
  records.optimization = ReadRecord(source, DocumentRecord::kOptimization, ReadOptimization);
  records.output = ReadRecord(source, DocumentRecord::kOutput, ReadOutput);
  if (const MemBlockRef block = source.ReadRecord(DocumentRecord::kInterpolation))
    records.interpolation = ReadInterpolationRecord(*block);
  return records;
}

void ImageDocumentRecords::WriteChanges(const ImageDocumentRecords& stored, ImageSource& source) const {
  if (optimization && optimization != stored.optimization) {
    WriteRecord(source, DocumentRecord::kOptimization, [&](SWriteStream& stream) {
      stream.WriteLong(kOptimizationVersion);
      optimization->Write(stream);
    });
  }
  if (output && output != stored.output) {
    WriteRecord(source, DocumentRecord::kOutput, [&](SWriteStream& stream) { WriteOutputSettings(*output, stream); });
  }
  if (slices && !(stored.slices && slices->IsEqual(*stored.slices, true))) {
    WriteRecord(source, DocumentRecord::kSlices, [&](SWriteStream& stream) { WriteSlicesData(*slices, stream); });
  }
  if (interpolation && interpolation != stored.interpolation) {
    source.WriteRecord(DocumentRecord::kInterpolation, *MakeInterpolationRecord(*interpolation));
  }
}

SliceList MapSlicesToDocumentSize(const SliceList& scaled, const std::optional<SliceList>& stored,
                                  const ImageSource& source) {
  const GRect document = GRect::FromSize(source.GetSize().width, source.GetSize().height);
  const SliceList unscaled =
      TransformSlices(scaled, document, FloatMatrix::Scale(1 / source.GetScaleX(), 1 / source.GetScaleY()));
  if (!stored) return unscaled;
  SliceList result = *stored;
  for (Slice slice : SliceIterator(unscaled, SliceDepth::kAll, SliceMask::kNotSets)) {
    if (slice.IsAutomatic()) continue;
    if (const Slice* old = stored->FindSlice(slice.GetSliceID())) {
      slice.SetBounds(old->GetBounds());
      result.ReplaceSliceAnywhere(slice);
    } else {
      if (const Slice* automatic = FindAutomaticSlice(*stored, slice.GetBounds()))
        slice.SetBounds(automatic->GetBounds());
      result.AddSlice(slice);
    }
  }
  result.Update();
  return result;
}
