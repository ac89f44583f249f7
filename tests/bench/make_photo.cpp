// make_photo WIDTH HEIGHT FILE.png [SHIFT]: a picture with what photographs have: soft gradients, edges, texture and
// noise. Another SHIFT is another frame of a film.
#include <png.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <vector>

namespace {

struct Blob {
  float x, y, radius, strength[3];
  bool is_hard;
};

std::vector<Blob> MakeBlobs(int width, int height) {
  std::mt19937 random(7);
  const auto draw = [&](float from, float to) { return from + (to - from) * float(random() >> 8) / float(1 << 24); };
  std::vector<Blob> blobs(60);
  for (Blob& blob : blobs) {
    blob = {draw(0, float(width)), draw(0, float(height)), draw(0.02f, 0.15f) * float(width), {}, random() % 4 == 0};
    for (float& strength : blob.strength) strength = draw(-60, 60);
  }
  return blobs;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 4) return 2;
  const int width = atoi(arguments[1]), height = atoi(arguments[2]), shift = count > 4 ? atoi(arguments[4]) : 0;
  std::vector<Blob> blobs = MakeBlobs(width, height);
  for (Blob& blob : blobs) blob.x += float(shift);
  std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 3);
  std::minstd_rand noise(unsigned(3 + shift));
  std::vector<float> row(size_t(width) * 3);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x)
      for (int c = 0; c < 3; ++c)
        row[size_t(x * 3 + c)] = 120 + 50 * std::sin(float(x) * 0.002f * float(c + 1) + float(y) * 0.001f) +
                                 8 * std::sin(float(x) * 0.31f) * std::sin(float(y) * 0.27f);
    for (const Blob& blob : blobs) {
      const float dy = float(y) - blob.y;
      if (std::fabs(dy) > 3 * blob.radius) continue;
      const int left = std::max(0, int(blob.x - 3 * blob.radius)),
                right = std::min(width, int(blob.x + 3 * blob.radius));
      for (int x = left; x < right; ++x) {
        const float dx = float(x) - blob.x, distance = (dx * dx + dy * dy) / (blob.radius * blob.radius);
        const float weight = blob.is_hard ? (distance < 1 ? 1.0f : 0.0f) : std::exp(-distance);
        for (int c = 0; c < 3; ++c) row[size_t(x * 3 + c)] += weight * blob.strength[c];
      }
    }
    for (size_t i = 0; i < row.size(); ++i) {
      const int grain = int(noise() >> 8 & 7) + int(noise() >> 8 & 7) - 7;
      pixels[size_t(y) * row.size() + i] = uint8_t(std::clamp(int(row[i]) + grain / 2, 0, 255));
    }
  }
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(width);
  image.height = png_uint_32(height);
  image.format = PNG_FORMAT_RGB;
  image.flags = PNG_IMAGE_FLAG_FAST;
  return png_image_write_to_file(&image, arguments[3], 0, pixels.data(), 0, nullptr) ? 0 : 1;
}
