#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>

#include "foundation/shared_handle.h"
#include "foundation/values/native_quad.h"
#include "foundation/values/value.h"

class SReadStream;
class SWriteStream;

// A palette: up to 256 colours in a fixed order, each with a weight that whoever makes the table gives a meaning.
// Copies share one body until one of them changes.
class ColorTable {
 public:
  static constexpr int kMaxCount = 256;

  // A run of entries, the last one excluded.
  struct Range {
    int begin = 0;
    int end = 0;

    bool Contains(int index) const { return index >= begin && index < end; }
  };

  ColorTable() = default;  // empty
  ColorTable(std::initializer_list<NativeQuad> colors) : ColorTable(std::span(colors.begin(), colors.size())) {}
  explicit ColorTable(std::span<const NativeQuad> colors);

  int GetCount() const { return body_->count; }
  bool IsEmpty() const { return GetCount() == 0; }
  NativeQuad GetColor(int index) const { return body_->colors[size_t(index)]; }
  std::span<const NativeQuad> GetColors() const { return std::span(body_->colors).first(size_t(GetCount())); }
  uint64_t GetWeight(int index) const { return body_->weights[size_t(index)]; }

  void SetCount(int count);  // new entries are black, or what stood there before; more than kMaxCount fails
  void SetColor(int index, NativeQuad color) { body_.Write().colors[size_t(index)] = color; }
  void SetWeight(int index, uint64_t weight) { body_.Write().weights[size_t(index)] = weight; }
  void Append(NativeQuad color, uint64_t weight = 0);  // a full table fails an assertion

  // Whether the table holds every colour of its picture exactly.
  bool IsExact() const { return body_->is_exact; }
  void SetExact(bool exact) { body_.Write().is_exact = exact; }

  // Pinned colours stay as they are while a palette is being refined. They stand together at the end of the table, and
  // only a transparent entry may follow them.
  Range GetPinnedRange() const;
  int GetPinnedCount() const { return body_->pinned_count; }
  void SetPinnedCount(int count) { body_.Write().pinned_count = count; }

  // Weights and pinned colours aren't stored.
  ValueDictionary ToDescriptor() const;
  static ColorTable FromDescriptor(const ValueDictionary& descriptor);
  void Write(SWriteStream& stream) const;
  static ColorTable Read(SReadStream& stream);

  friend bool operator==(const ColorTable& a, const ColorTable& b) { return (a <=> b) == 0; }
  friend std::strong_ordering operator<=>(const ColorTable& a, const ColorTable& b);

 private:
  struct Body {
    Body() { colors.fill({.alpha = 255}); }

    int32_t count = 0;
    int32_t pinned_count = 0;
    bool is_exact = false;
    std::array<NativeQuad, kMaxCount> colors;
    std::array<uint64_t, kMaxCount> weights{};
  };

  SharedHandle<Body> body_;
};
