#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "api/kvx_types.h"
#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"

// Images and icons of the dialog manager, each destroyed with its owner. They must not outlive the suites.

// Pixels that can be read, written and drawn into.
class KVXImage {
 public:
  KVXImage() = default;
  KVXImage(int32_t width, int32_t height, bool has_alpha);  // all bytes 0; std::bad_alloc when the manager makes none

  explicit operator bool() const { return bool(handle_); }
  KVXImageHandle GetHandle() const { return handle_.get(); }

  GRect GetBounds() const { return bounds_; }
  bool HasAlpha() const { return has_alpha_; }
  int32_t GetRowBytes() const { return row_bytes_; }
  // Blue, green, red, alpha; not premultiplied.
  std::span<uint8_t> GetBytes() const { return {pixels_, size_t(row_bytes_) * size_t(bounds_.Height())}; }
  std::span<NativeQuad> GetRow(int32_t y) const;

 private:
  struct Destroyer {
    void operator()(KVXImageHandle image) const;
  };

  std::unique_ptr<KVXImageBody, Destroyer> handle_;
  GRect bounds_;
  bool has_alpha_ = false;
  int32_t row_bytes_ = 0;
  uint8_t* pixels_ = nullptr;
};

// A picture for items, entries and drawers. Items and entries keep a copy of their own.
class KVXIcon {
 public:
  KVXIcon() = default;                                     // no picture
  explicit KVXIcon(KVXIconHandle icon) : handle_(icon) {}  // takes it over
  KVXIcon(const KVXImage& image, int32_t scale);           // `scale` pixels of the image make one unit

  explicit operator bool() const { return bool(handle_); }
  KVXIconHandle GetHandle() const { return handle_.get(); }
  GRect GetBounds() const;  // in units

 private:
  struct Destroyer {
    void operator()(KVXIconHandle icon) const;
  };

  std::unique_ptr<KVXIconBody, Destroyer> handle_;
};
