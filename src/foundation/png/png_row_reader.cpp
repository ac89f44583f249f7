#include "foundation/png/png_row_reader.h"

#include <zlib.h>

#include <algorithm>

#include "foundation/exceptions.h"

using platform::PngFilter;

void PngRowReader::EndInflating::operator()(z_stream* stream) const {
  inflateEnd(stream);
  delete stream;
}

PngRowReader::PngRowReader(std::span<const uint8_t> data, int32_t height, size_t row_bytes, size_t pixel_bytes,
                           const char* bad_file)
    : data_(data), pixel_bytes_(pixel_bytes), bad_file_(bad_file), stream_(new z_stream{}) {
  if (height < 1 || data.size() * platform::kMostUnpacked / uint32_t(height) < row_bytes)
    NanoTrellis::ThrowOperationFailedText(bad_file_);
  if (inflateInit(stream_.get()) != Z_OK) NanoTrellis::ThrowBadAlloc();
}

const std::vector<uint8_t>& PngRowReader::Read(const PngPass* pass, size_t row_bytes) {
  if (pass != pass_) row_.assign(row_bytes, 0);  // the first row of a pass has none above it
  pass_ = pass;
  row_.swap(above_);
  row_.resize(row_bytes);
  uint8_t filter;
  Inflate({&filter, 1});
  Inflate(row_);
  filter_ = filter <= uint8_t(PngFilter::kPaeth) ? PngFilter(filter) : PngFilter::kNone;
  platform::UnfilterRow(filter_, row_, above_.data(), pixel_bytes_);
  return row_;
}

void PngRowReader::Inflate(std::span<uint8_t> out) {
  stream_->next_out = out.data();
  stream_->avail_out = uInt(out.size());
  while (stream_->avail_out > 0) {
    const size_t piece = std::min<size_t>(data_.size(), 1 << 30);
    stream_->next_in = const_cast<Bytef*>(data_.data());
    stream_->avail_in = uInt(piece);
    const int result = inflate(stream_.get(), Z_NO_FLUSH);
    data_ = data_.subspan(piece - stream_->avail_in);
    if (stream_->avail_out > 0 && result != Z_OK) NanoTrellis::ThrowOperationFailedText(bad_file_);
  }
}
