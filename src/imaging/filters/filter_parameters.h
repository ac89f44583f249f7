// The settings of the built-in filters. Each record begins with the filter's defaults, takes what a descriptor has of
// it, within its range, and writes itself into one. Lengths are pixels, whatever unit they name.
#pragma once

#include <array>
#include <cstdint>

class ValueDictionary;

struct NoParameters {
  void Read(const ValueDictionary&) {}
  void Write(ValueDictionary&) const {}
  bool operator==(const NoParameters&) const = default;
};

struct BlurParameters {
  float radius = 1;  // 0.1 to 250

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const BlurParameters&) const = default;
};

struct HighPassParameters : BlurParameters {
  HighPassParameters() : BlurParameters{10} {}
};

struct UnsharpParameters {
  BlurParameters blur;
  uint16_t amount = 50;  // percent
  uint8_t threshold = 0;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const UnsharpParameters&) const = default;
};

struct DustParameters {
  int16_t radius = 1;  // up to 100
  uint8_t threshold = 0;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const DustParameters&) const = default;
};

// Median, minimum and maximum.
struct RadiusParameters {
  int16_t radius = 1;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const RadiusParameters&) const = default;
};

// The radius is the size of a cell.
struct MosaicParameters : RadiusParameters {
  MosaicParameters() : RadiusParameters{8} {}

  void Write(ValueDictionary& descriptor) const;
};

struct ContourParameters {
  uint8_t level = 128;
  bool is_upper_edge = true;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const ContourParameters&) const = default;
};

struct EmbossParameters {
  int16_t angle = 135;   // of the light; 90 is from above
  int16_t height = 3;    // 1 to 100
  int16_t amount = 100;  // 1 to 500 percent

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const EmbossParameters&) const = default;
};

struct CustomParameters {
  std::array<int16_t, 25> matrix{0, 0, 0, 0, 0, 0, 0, -1, 0, 0, 0, -1, 5, -1, 0, 0, 0, -1};  // row by row
  int16_t scale = 1;
  int16_t offset = 0;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const CustomParameters&) const = default;
};

struct NoiseParameters {
  int32_t amount = 1250;  // hundredths of a percent
  bool is_uniform = true;
  bool is_monochromatic = false;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const NoiseParameters&) const = default;
};

struct DiffuseParameters {
  enum Mode { kNormal = 1, kDarkenOnly, kLightenOnly, kAnisotropic };
  Mode mode = kNormal;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const DiffuseParameters&) const = default;
};

struct OffsetParameters {
  enum Fill { kBackground = 1, kRepeat, kWrap };
  int32_t horizontal = 0;
  int32_t vertical = 0;
  Fill fill = kWrap;  // but a descriptor that names none means the background

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const OffsetParameters&) const = default;
};

struct MotionParameters {
  int16_t angle = 0;  // -90 to 90, upwards
  double distance = 10;

  void Read(const ValueDictionary& descriptor);
  void Write(ValueDictionary& descriptor) const;
  bool operator==(const MotionParameters&) const = default;
};
