#include "imaging/pixels/areas/area_buffer.h"

#include <algorithm>

#include "imaging/suites/bit_rows.h"

std::shared_ptr<TVMBuffer> TVMBuffer::Create(size_t size) {
  auto buffer = std::make_shared<TVMBuffer>();
  buffer->page_.emplace(size);
  buffer->size_ = size;
  return buffer;
}

std::shared_ptr<TVMBuffer> TVMBuffer::Create(void* memory, size_t size) {
  if (memory == nullptr) return Create((size + 3) & ~size_t{3});
  auto buffer = std::make_shared<TVMBuffer>();
  buffer->data_ = static_cast<uint8_t*>(memory);
  buffer->size_ = size;
  return buffer;
}

void TVMBuffer::LockData() {
  if (lock_count_ == 0 && page_) data_ = page_->GetDataForWriting();
  ++lock_count_;
}

void TVMBuffer::UnlockData() {
  if (lock_count_ > 0 && --lock_count_ == 0 && page_) data_ = nullptr;
}

void TVMBuffer::Fill(uint8_t value) {
  const Lock lock(*this);
  std::fill_n(data_, size_, value);
}

TAreaBuffer::TAreaBuffer(const VRect& bounds, ptrdiff_t row_bytes, int depth, void* memory)
    : layout_{bounds, nullptr, row_bytes != 0 ? row_bytes : PackedRowBytes(bounds.Width(), depth), depth},
      buffer_(TVMBuffer::Create(memory, bounds.IsEmpty() ? 0 : size_t(bounds.Height() * layout_.row_bytes))) {}

AreaView TAreaBuffer::GetView(ptrdiff_t byte_offset) const {
  AreaView view = layout_;
  view.base = buffer_->GetData() + byte_offset;
  return view;
}

void TAreaBuffer::ReadPlane(const PixelPlane& plane, const AreaLayout& layout, ptrdiff_t byte_offset) {
  const Lock lock(*this);
  ReadAreaFromPlane(plane, GetView(byte_offset), edge_, layout);
}

void TAreaBuffer::WritePlane(PixelPlane& plane, const AreaLayout& layout, ptrdiff_t byte_offset) {
  const Lock lock(*this);
  WriteAreaToPlane(GetView(byte_offset), plane, layout);
}
