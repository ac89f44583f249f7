/*
 * Tests reading from a port that can only go forward, and editing of memory blocks whose bytes are
 * reachable only under a lock. The same calls run on a trickling port and on plain memory and must
 * agree; likewise the block edits run on ordinary storage and on storage that has to be locked.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "foundation/file_exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"

namespace {

class TricklingPort : public MemBlockPort {
 public:
  using MemBlockPort::MemBlockPort;
  bool IsStreaming() const override { return true; }
  size_t ReadAtPartial(uint64_t offset, std::span<uint8_t> destination) override {
    // Each read must begin where the last one ended, so a stream that went back or skipped without
    // reading would fail here.
    EXPECT_EQ(offset, position_);
    const size_t count = std::min({destination.size(), size_t(3), GetLength() - offset});
    ReadAt(offset, destination.first(count));
    position_ += count;
    return count;
  }

 private:
  uint64_t position_ = 0;
};

TEST(SReadStream, ReadsAStreamingPortLikeMemory) {
  std::vector<uint8_t> bytes(100);
  std::iota(bytes.begin(), bytes.end(), 0);
  TricklingPort port(NewMemBlockFromBytes(bytes));
  // Both start at byte 1: the trickling stream by its start offset, with a buffer of 4, and the
  // other by the skip below.
  SReadStream trickle(port, std::endian::big, 1, 4), memory(bytes, std::endian::big);
  memory.Skip(1);
  EXPECT_EQ(trickle.ReadLongLong(), memory.ReadLongLong());
  EXPECT_EQ(trickle.ReadBlock(30), memory.ReadBlock(30));
  for (SReadStream* stream : {&trickle, &memory}) {
    stream->Skip(20);
    // 1 + 8 + 30 + 20 bytes are behind, so the next one is 59.
    EXPECT_EQ(stream->ReadByte(), 59);
    stream->UngetByte(7);
    EXPECT_EQ(stream->ReadUShort(), 7 << 8 | 60);
    // Bytes 61 to 64 make a count far above the 35 bytes that follow, so it is refused, though its
    // own four bytes stay consumed.
    EXPECT_THROW(stream->ReadCount(), ReadOffEndException);
    EXPECT_EQ(stream->GetRemaining(), 35u);
  }
  // Putting back the 7 must not have written into the caller's bytes.
  EXPECT_EQ(bytes[59], 59);
  EXPECT_THROW(trickle.SetPosition(0), MiscDiskException);
}

// Has its bytes only while it is locked.
class Storage : public MemBlockStorage {
 public:
  // Fails if the storage is locked again before it was unlocked.
  void Lock() override { EXPECT_FALSE(std::exchange(locked, true)); }
  void Unlock() override { locked = false; }
  size_t GetSize() const override { return bytes_.size(); }
  void SetSize(size_t size) override { bytes_.resize(size); }
  const uint8_t* GetReadPointer() const override { return locked ? bytes_.data() : nullptr; }
  uint8_t* GetWritePointer() override { return locked ? bytes_.data() : nullptr; }

  bool locked = false;

 private:
  std::vector<uint8_t> bytes_;
};

TEST(MemBlock, InsertsAndRemovesWhereverItsBytesAre) {
  for (MemBlockRef block : {NewMemBlock(), std::make_shared<MemBlock>(std::make_unique<Storage>())}) {
    block->Insert(std::vector<uint8_t>{1, 2, 3, 4}, 0);
    // Three bytes from offset 1 go in at 2 and give 1 2 2 3 4 3 4; the removal of two at 1 then
    // leaves 1 3 4 3 4.
    block->InsertFrom(*block, 1, 3, 2);
    block->Remove(1, 2);
    EXPECT_THROW(block->Remove(4, 2), NanoTrellis::AssertionFailedException);
    EXPECT_THROW(block->Insert({}, 6), NanoTrellis::AssertionFailedException);
    const MemBlockRef before = block;
    const StMemBlockWriteLock lock(*before);
    // The copy is made while the original is locked, and the 9 written afterwards must reach only
    // the original.
    MakeCopy(block);
    lock.GetWritableBytes()[0] = 9;
    EXPECT_TRUE(std::ranges::equal(block->GetBytes(), std::vector{1, 3, 4, 3, 4}));
  }
}

}  // namespace
