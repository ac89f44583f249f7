#include "platform/colors/xyz_pixels.h"

#include <algorithm>
#include <cmath>

namespace platform {

namespace {

using Vector = std::array<double, 3>;
using Matrix = std::array<Vector, 3>;

constexpr int kOne = 32768;
constexpr Vector kWhite = {0.96422, 1, 0.82521};
// The primaries of sRGB, adapted to D50.
constexpr Matrix kRGBToXYZ = {
    {{0.4360747, 0.3850649, 0.1430804}, {0.2225045, 0.7168786, 0.0606169}, {0.0139322, 0.0971045, 0.7141733}}};
constexpr Matrix kXYZToRGB = {
    {{3.1338561, -1.6168667, -0.4906146}, {-0.9787684, 1.9161415, 0.0334540}, {0.0719453, -0.2289914, 1.4052427}}};

Vector Multiply(const Matrix& matrix, const Vector& v) {
  const auto dot = [&](const Vector& row) { return row[0] * v[0] + row[1] * v[1] + row[2] * v[2]; };
  return {dot(matrix[0]), dot(matrix[1]), dot(matrix[2])};
}

int RoundWithin(int top, double value) { return int(std::clamp(value, 0.0, double(top)) + 0.5); }
uint8_t ToByte(double value) { return uint8_t(RoundWithin(UINT8_MAX, value)); }

XYZPixel Pack(const Vector& xyz) {
  const auto part = [](double value) { return uint16_t(RoundWithin(UINT16_MAX, value * kOne)); };
  return {0, part(xyz[0]), part(xyz[1]), part(xyz[2])};
}

Vector Unpack(const XYZPixel& pixel) {
  return {double(pixel[1]) / kOne, double(pixel[2]) / kOne, double(pixel[3]) / kOne};
}

// The transfer curve of sRGB, in both directions.
struct TransferTables {
  std::array<double, 256> light;
  std::array<uint8_t, kOne + 1> level;

  TransferTables() {
    for (size_t i = 0; i < light.size(); ++i) {
      const double v = double(i) / 255;
      light[i] = v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4);
    }
    for (size_t i = 0; i < level.size(); ++i) {
      const double v = double(i) / kOne;
      level[i] = ToByte(255 * (v <= 0.0031308 ? v * 12.92 : 1.055 * std::pow(v, 1 / 2.4) - 0.055));
    }
  }
};

const TransferTables& GetTransferTables() {
  static const TransferTables tables;
  return tables;
}

// Lab is made of cube roots, which near black give way to a straight line.
constexpr double kKnee = 6.0 / 29;
constexpr double kBlack = 4.0 / 29;

double Compress(double v) { return v > kKnee * kKnee * kKnee ? std::cbrt(v) : v / (3 * kKnee * kKnee) + kBlack; }
double Expand(double v) { return v > kKnee ? v * v * v : (v - kBlack) * (3 * kKnee * kKnee); }

}  // namespace

void ConvertSRGBToXYZ(std::span<const BytePixel> source, XYZPixel* destination) {
  const auto& light = GetTransferTables().light;
  for (const BytePixel& pixel : source)
    *destination++ = Pack(Multiply(kRGBToXYZ, {light[pixel[1]], light[pixel[2]], light[pixel[3]]}));
}

void ConvertXYZToSRGB(std::span<const XYZPixel> source, BytePixel* destination) {
  const auto& levels = GetTransferTables().level;
  const auto level = [&](double light) { return levels[size_t(RoundWithin(kOne, light * kOne))]; };
  for (const XYZPixel& pixel : source) {
    const Vector rgb = Multiply(kXYZToRGB, Unpack(pixel));
    *destination++ = {0, level(rgb[0]), level(rgb[1]), level(rgb[2])};
  }
}

void ConvertLabToXYZ(std::span<const BytePixel> source, XYZPixel* destination) {
  for (const BytePixel& pixel : source) {
    const double y = (pixel[1] / 2.55 + 16) / 116;
    const double x = y + (pixel[2] - 128) / 500.0, z = y - (pixel[3] - 128) / 200.0;
    *destination++ = Pack({kWhite[0] * Expand(x), Expand(y), kWhite[2] * Expand(z)});
  }
}

void ConvertXYZToLab(std::span<const XYZPixel> source, BytePixel* destination) {
  for (const XYZPixel& pixel : source) {
    const Vector xyz = Unpack(pixel);
    const double x = Compress(xyz[0] / kWhite[0]), y = Compress(xyz[1]), z = Compress(xyz[2] / kWhite[2]);
    *destination++ = {0, ToByte((116 * y - 16) * 2.55), ToByte(500 * (x - y) + 128), ToByte(200 * (y - z) + 128)};
  }
}

}  // namespace platform
