/*
 * Runs random resizes and writes on a paged buffer and on a plain vector side by side and expects
 * equal bytes after every step. Copies taken on the way must keep their old content. A second test
 * fixes what happens at the end of the buffer.
 */
#include "imaging/persistence/vm_buffer.h"

#include <gtest/gtest.h>

#include <random>

#include "foundation/exceptions.h"
#include "foundation/file_exceptions.h"
#include "imaging/persistence/vm_buffer_port.h"

namespace {

TEST(VMBufferTest, BehavesLikeAVectorWhateverItsSize) {
  std::mt19937 random(3);
  VMBuffer buffer;
  std::vector<uint8_t> expected;
  std::vector<std::pair<VMBuffer, std::vector<uint8_t>>> copies;
  VMBufferPort port(buffer);
  for (int i = 0; i < 200; ++i) {
    // About a quarter of the sizes are whole pages, from none to three, to hit the page borders.
    const size_t size = random() % 4 ? random() % 200000 : random() % 4 * VMBuffer::kPageSize;
    if (random() % 2) {
      buffer.SetSize(size);
      expected.resize(size);
    } else {
      std::vector<uint8_t> written(random() % 100000);
      for (uint8_t& byte : written) byte = uint8_t(random());
      port.WriteAt(size, written);
      // A write behind the end grows the buffer, with zeros in the gap.
      expected.resize(std::max(expected.size(), size + written.size()));
      std::copy(written.begin(), written.end(), expected.begin() + size);
    }
    if (i % 20 == 0) copies.emplace_back(buffer, expected);
    ASSERT_EQ(buffer.GetBytes(), expected);
  }
  for (const auto& [copy, bytes] : copies) EXPECT_EQ(copy.GetBytes(), bytes);
}

TEST(VMBufferTest, RefusesWhatLiesBehindTheEnd) {
  VMBuffer buffer(10);
  VMBufferPort port(buffer);
  uint8_t byte = 0;
  port.ReadAt(10, {});
  EXPECT_THROW(port.ReadAt(10, {&byte, 1}), ReadOffEndException);
  // Position plus length would wrap round to 0 here.
  EXPECT_THROW(port.ReadAt(UINT64_MAX, {&byte, 1}), ReadOffEndException);
  EXPECT_THROW(buffer.WriteBytes(10, {&byte, 1}), NanoTrellis::AssertionFailedException);
}

}  // namespace
