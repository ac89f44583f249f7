#include "optimise/targets/lossy/lossy_lzw_matcher.h"

#include "foundation/rounding.h"

namespace {

int64_t GetDistance(NativeQuad a, NativeQuad b) {
  const int red = a.red - b.red, green = a.green - b.green, blue = a.blue - b.blue;
  return 3 * red * red + 6 * green * green + 2 * blue * blue;
}

}  // namespace

CLossyLzwMatcher::CLossyLzwMatcher(std::span<const NativeQuad> colors, int root_bits)
    : colors_(colors.begin(), colors.end()), codes_(root_bits) {
  runs_.reserve(colors_.size() + kMaxCodes);
  Clear();
}

int CLossyLzwMatcher::FindContinuation(NativeQuad color, int64_t tolerance, int hole) const {
  int found = kNone;
  if (current_ == kNone) return found;
  int64_t least = tolerance - 1;
  // Goes from the youngest run to the eldest, which wins a tie.
  for (int32_t child = runs_[size_t(current_)].last_child; child != kNone; child = runs_[size_t(child)].elder_sibling) {
    const int written = runs_[size_t(child)].entry;
    const int entry = colors_[size_t(written)].alpha == 0 ? hole : written;
    if (entry == kNone || written == hole) continue;
    const int64_t distance = GetDistance(colors_[size_t(entry)], color);
    if (distance > least) continue;
    least = distance;
    found = entry;
  }
  return found;
}

void CLossyLzwMatcher::Take(int entry) {
  const int32_t child = current_ == kNone ? entry : FindChild(entry);
  if (child == kNone) AddChild(entry);
  current_ = child == kNone ? entry : child;
}

int64_t CLossyLzwMatcher::FinishCount() {
  constexpr int64_t kBlockBytes = 255;
  if (current_ != kNone) {
    bits_ += codes_.GetBits();
    codes_.TakeNextCode();
  }
  bits_ += codes_.GetBits();  // the end code
  const int64_t bytes = (bits_ + 7) / 8;
  // Each block has its length in front; the width of the roots comes first and an empty block last.
  return bytes + DivideUp(bytes, kBlockBytes) + 2;
}

void CLossyLzwMatcher::Clear() {
  bits_ += codes_.GetBits();
  codes_.Reset();
  runs_.clear();
  for (size_t entry = 0; entry < colors_.size(); ++entry) runs_.push_back({int32_t(entry)});
}

int32_t CLossyLzwMatcher::FindChild(int entry) const {
  int32_t child = runs_[size_t(current_)].last_child;
  while (child != kNone && runs_[size_t(child)].entry != entry) child = runs_[size_t(child)].elder_sibling;
  return child;
}

// The encoder writes the code of the current run, and clears its table when it is full.
void CLossyLzwMatcher::AddChild(int entry) {
  bits_ += codes_.GetBits();
  if (codes_.GetNextCode() >= kMaxUsedCodes) return Clear();
  codes_.TakeNextCode();
  Run& parent = runs_[size_t(current_)];
  runs_.push_back({entry, kNone, parent.last_child});
  parent.last_child = int32_t(runs_.size()) - 1;
}
