// Bytes through a table. Compilers can't vectorise that, but some processors hold the whole table in four registers.
#if defined(__x86_64__)
#include <immintrin.h>
#endif

#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"

namespace MemorySuite {
namespace {

#if defined(__x86_64__)
[[gnu::target("avx512bw,avx512vbmi")]] ptrdiff_t PermuteBlocks(const uint8_t* source, uint8_t* destination,
                                                               ptrdiff_t count, const uint8_t table[256]) {
  constexpr ptrdiff_t kBlockSize = sizeof(__m512i);
  __m512i quarters[4];
  for (ptrdiff_t i = 0; i < 4; ++i) quarters[i] = _mm512_loadu_si512(table + i * kBlockSize);
  ptrdiff_t done = 0;
  for (; done + kBlockSize <= count; done += kBlockSize) {
    // Seven bits choose an entry of each half of the table, and the top bit one of the two.
    const __m512i bytes = _mm512_loadu_si512(source + done);
    const __m512i low = _mm512_permutex2var_epi8(quarters[0], bytes, quarters[1]);
    const __m512i high = _mm512_permutex2var_epi8(quarters[2], bytes, quarters[3]);
    _mm512_storeu_si512(destination + done, _mm512_mask_blend_epi8(_mm512_movepi8_mask(bytes), low, high));
  }
  return done;
}
#endif

// Does as much from the start of a run as the processor can do in blocks, and answers how much that was.
ptrdiff_t LookUpBlocks([[maybe_unused]] const uint8_t* source, [[maybe_unused]] uint8_t* destination,
                       [[maybe_unused]] ptrdiff_t count, [[maybe_unused]] const uint8_t table[256]) {
#if defined(__x86_64__)
  if (__builtin_cpu_supports("avx512vbmi")) return PermuteBlocks(source, destination, count, table);
#endif
  return 0;
}

}  // namespace

void Lookup(const uint8_t* source, uint8_t* destination, int32_t count, const uint8_t table[256]) {
  LookupRect(source, destination, 1, count, count, count, table);
}

void LookupRect(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, const uint8_t table[256]) {
  const auto look_up = [table](ptrdiff_t count, const uint8_t* from, uint8_t* to) {
    for (ptrdiff_t i = LookUpBlocks(from, to, count, table); i < count; ++i) to[i] = table[from[i]];
  };
  ForRuns(rows, columns, look_up, PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes});
}

}  // namespace MemorySuite
