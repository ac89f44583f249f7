#pragma once

#include <cstdint>
#include <span>

#include "api/kvx_drawer.h"
#include "framework/dialogs/kvx_values.h"
#include "framework/dialogs/pictures/kvx_image.h"

// Draws into a user item or an image, for the length of one draw procedure. It starts with the text colour and the
// item's font, clipped to what is invalid, which was cleared.
class KVXDrawer {
 public:
  explicit KVXDrawer(KVXDrawerHandle drawer) : drawer_(drawer) {}
  KVXDrawer(const KVXDrawer&) = delete;
  KVXDrawer& operator=(const KVXDrawer&) = delete;

  KVXDrawerHandle GetHandle() const { return drawer_; }
  GRect GetBounds() const;

  GRect GetClipRect() const;
  void SetClipRect(const GRect& clip);
  void IntersectClipRect(const GRect& clip);
  void SetOrigin(GPoint point);  // what was this point becomes (0, 0)

  void SetColor(RGBColor color);
  void SetColor(NativeQuad color) { SetColor(RGBColor(color)); }
  void SetStandardColor(int32_t number) { SetColor(GetStandardColor(number)); }  // kKVXColor…: these follow the theme
  RGBColor GetColor() const;
  static RGBColor GetStandardColor(int32_t number);
  void SetFont(int32_t font);
  int32_t GetFont() const;

  void DrawLine(GPoint from, GPoint to);  // with both ends
  void FrameRect(const GRect& rect);      // its outermost pixels
  void FillRect(const GRect& rect);
  void ClearRect(const GRect& rect);  // to the window's ground
  void FillPolygon(std::span<const GPoint> corners);
  void DrawBevelRect(const GRect& rect);

  int32_t TextWidth(const KVXText& text) const;  // in the current font
  void DrawTextAt(const KVXText& text, GPoint baseline_start);
  void DrawWideTextAt(const std::u16string& text, GPoint baseline_start) { DrawTextAt(text, baseline_start); }
  // One line, centred from top to bottom and elided when it is too long.
  void DrawTextInRect(const KVXText& text, const GRect& rect, int32_t justify = kKVXLeftJustify);

  void DrawIcon(const KVXIcon& icon, GPoint top_left);
  // Draws as many pixels as the rectangle has, laid over what is there by their alpha and never smoothed.
  void DrawPixels(const NativeQuad* pixels, int32_t row_bytes, const GRect& rect);

 private:
  friend class StDrawerState;

  KVXDrawerHandle drawer_;
  GPoint origin_;  // where it was moved to
};

// Puts a drawer's colour, font, clip and origin back at the end of a block.
class StDrawerState {
 public:
  explicit StDrawerState(KVXDrawer& drawer);
  ~StDrawerState();
  StDrawerState(const StDrawerState&) = delete;
  StDrawerState& operator=(const StDrawerState&) = delete;

 private:
  KVXDrawer& drawer_;
  RGBColor color_;
  int32_t font_;
  GRect clip_;
  GPoint origin_;
};

// Draws into an image; the pixels are there when this object is gone.
class KVXImageDrawer : public KVXDrawer {
 public:
  explicit KVXImageDrawer(KVXImage& image);
  ~KVXImageDrawer();

 private:
  KVXImageHandle image_;
};
