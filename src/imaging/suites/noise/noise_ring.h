// The noise of `shared_tables.h` as a ring, for those who read it in order. They share one position, so they belong to
// one thread; a reader may run on past the end by the rest of the table before it wraps.
#pragma once

#include <cstddef>
#include <cstdint>

// Replaces the noise, and starts at its beginning. The bytes must stay; a ring that they don't cover is ignored.
void SetNoiseTable(const uint8_t* start, int32_t count, int32_t wrap_length);

const uint8_t* GetRandomTableStart();
const uint8_t* GetRandomTableEnd();
int32_t GetRandomTableSize();   // of the ring
int32_t GetRandomTableCount();  // with the bytes behind its end

const uint8_t* GetRandomTableCursor();
void SetRandomTableCursor(const uint8_t* position);  // one outside the ring stands for its start
const uint8_t** GetRandomTableCursorAddress();       // for clients of the suites, who move it themselves

// A position of its own in the ring, which begins at the shared one. It never reads outside the table: a row that is
// longer than what is left goes on inside the ring.
class NoiseReader {
 public:
  NoiseReader();

  uint8_t operator[](size_t ahead) const {
    const size_t index = offset_ + ahead;
    return start_[index < count_ ? index : index % wrap_length_];
  }
  uint16_t WordAt(size_t ahead) const { return uint16_t((*this)[ahead] | (*this)[ahead + 1] << 8); }
  uint8_t Next() {
    const uint8_t byte = (*this)[0];
    ++offset_;
    return byte;
  }

  size_t GetOffset() const { return offset_; }  // from the start of the table
  void SetOffset(size_t offset) { offset_ = offset; }
  void Advance(size_t count) { offset_ += count; }

  // Go back by whole rings: when the end is reached, or only when it is passed.
  void WrapAtEnd() {
    if (offset_ >= wrap_length_) offset_ %= wrap_length_;
  }
  void WrapBeyondEnd() {
    if (offset_ > wrap_length_) offset_ = (offset_ - 1) % wrap_length_ + 1;
  }

  void Store() const;  // the next reader goes on from here

 private:
  const uint8_t* start_;
  size_t count_;
  size_t wrap_length_;
  size_t offset_;
};
