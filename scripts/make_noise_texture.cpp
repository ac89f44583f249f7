// Makes src/optimise/dither/noise_texture.cpp: a blue-noise threshold texture, by Ulichney's void-and-cluster method.
//
//   g++ -std=c++20 -O3 scripts/make_noise_texture.cpp -o /tmp/noise && /tmp/noise >
//   src/optimise/dither/noise_texture.cpp
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdio>
#include <random>
#include <vector>

namespace {

constexpr int kSize = 256;
constexpr int kCells = kSize * kSize;
constexpr int kReach = 9;  // where the bell curve has faded
constexpr double kSigma = 1.5;

// Dots on a plane that continues across its edges, and how crowded each cell is.
class Dots {
 public:
  bool Has(int cell) const { return dots_[size_t(cell)]; }

  void Toggle(int cell) {
    const bool add = !Has(cell);
    dots_[size_t(cell)] = add;
    for (int y = -kReach; y <= kReach; ++y) {
      for (int x = -kReach; x <= kReach; ++x) {
        const int neighbour = (cell / kSize + y + kSize) % kSize * kSize + (cell + x + kSize) % kSize;
        const float crowd = float(std::exp(-(x * x + y * y) / (2 * kSigma * kSigma)));
        crowd_[size_t(neighbour)] += add ? crowd : -crowd;
      }
    }
  }

  // The dot in the tightest cluster and the empty cell in the largest void.
  int FindCluster() const { return Find(true, 1); }
  int FindVoid() const { return Find(false, -1); }

 private:
  int Find(bool dot, float sign) const {
    int best = -1;
    for (int cell = 0; cell < kCells; ++cell) {
      if (Has(cell) == dot && (best < 0 || sign * crowd_[size_t(cell)] > sign * crowd_[size_t(best)])) best = cell;
    }
    return best;
  }

  std::vector<char> dots_ = std::vector<char>(kCells);
  std::vector<float> crowd_ = std::vector<float>(kCells);
};

Dots ScatterEvenly(int count) {
  Dots dots;
  std::mt19937 random(1);
  while (count > 0) {
    const int cell = int(random() % kCells);
    if (!dots.Has(cell)) dots.Toggle(cell), --count;
  }
  for (;;) {
    const int cluster = dots.FindCluster();
    dots.Toggle(cluster);
    const int gap = dots.FindVoid();
    dots.Toggle(gap);
    if (gap == cluster) return dots;
  }
}

}  // namespace

int main() {
  constexpr int kFirst = kCells / 10;
  const Dots start = ScatterEvenly(kFirst);
  std::vector<int> rank(kCells);
  Dots dots = start;
  for (int i = kFirst - 1; i >= 0; --i) {
    const int cell = dots.FindCluster();
    rank[size_t(cell)] = i;
    dots.Toggle(cell);
  }
  dots = start;
  for (int i = kFirst; i < kCells; ++i) {
    const int cell = dots.FindVoid();
    rank[size_t(cell)] = i;
    dots.Toggle(cell);
  }

  std::puts("// Made by scripts/make_noise_texture.cpp.\n#include \"optimise/dither/noise_texture.h\"\n");
  std::puts("// clang-format off\nconst uint8_t kNoiseTexture[256 * 256] = {");
  for (int i = 0; i < kCells; ++i) std::printf("%d,%s", rank[size_t(i)] * 256 / kCells, i % 32 == 31 ? "\n" : "");
  std::puts("};");
}
