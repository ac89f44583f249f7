#include "formats/gif/lzw_decoder.h"

#include <algorithm>

namespace {

constexpr uint32_t kNone = ~0u;
constexpr int kMaxRootBits = kMaxCodeBits - 1;  // more would leave no room for the clear code

}  // namespace

LzwDecoder::LzwDecoder(SReadStream& source, LzwOptions options)
    : source_(source), root_bits_(source.ReadByte()), early_change_(options.early_change), run_start_(run_.size()) {
  if (root_bits_ < 1 || root_bits_ > kMaxRootBits) {
    ended_ = true;
    return;
  }
  for (uint32_t i = 0; i < 1u << root_bits_; ++i) table_[i] = {0, uint8_t(i), uint8_t(i)};
  Reset();
}

void LzwDecoder::Reset() {
  next_code_ = (1u << root_bits_) + 2;
  bits_ = root_bits_ + 1;
  previous_ = kNone;
}

bool LzwDecoder::Decode(std::span<uint8_t> indexes) {
  while (!indexes.empty()) {
    if (run_start_ == run_.size() && !ReadRun()) return false;
    const size_t count = std::min(indexes.size(), run_.size() - run_start_);
    std::copy_n(run_.begin() + ptrdiff_t(run_start_), count, indexes.begin());
    run_start_ += count;
    indexes = indexes.subspan(count);
  }
  return true;
}

bool LzwDecoder::ReadRun() {
  if (ended_) return false;
  const uint32_t clear_code = 1u << root_bits_;
  uint32_t code = ReadCode();
  for (; code == clear_code; code = ReadCode()) Reset();
  if (code == kNone || code == clear_code + 1 || code > next_code_ || (code == next_code_ && previous_ == kNone)) {
    ended_ = true;
    return false;
  }
  // A code that is only just being made is the previous run with its own first index behind it.
  if (previous_ != kNone && next_code_ < kMaxCodes) AddEntry(table_[code == next_code_ ? previous_ : code].first);
  previous_ = code;
  for (;; code = table_[code].prefix) {
    run_[--run_start_] = table_[code].last;
    if (code < clear_code) return true;
  }
}

void LzwDecoder::AddEntry(uint8_t last) {
  table_[next_code_++] = {uint16_t(previous_), table_[previous_].first, last};
  if (next_code_ + early_change_ == 1u << bits_ && bits_ < kMaxCodeBits) ++bits_;
}

uint32_t LzwDecoder::ReadCode() {
  while (pending_bits_ < bits_) {
    if (block_left_ == 0) {
      if (!blocks_ended_) block_left_ = source_.ReadByte();
      if (block_left_ == 0) {
        blocks_ended_ = true;
        return kNone;
      }
    }
    --block_left_;
    pending_ |= uint32_t(source_.ReadByte()) << pending_bits_;
    pending_bits_ += 8;
  }
  const uint32_t code = pending_ & ((1u << bits_) - 1);
  pending_ >>= bits_;
  pending_bits_ -= bits_;
  return code;
}
