#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "foundation/text/atom.h"
#include "foundation/values/native_quad.h"
#include "framework/core/listener.h"

// Washes a colour channel out towards white by so many percent.
using ScreenTable = std::array<uint8_t, 256>;
ScreenTable MakeScreenTable(int32_t percent);

enum class BadgeSize { kNone, kSmall, kLarge };

// How slices are drawn over a preview: the preferences, in the form that drawing needs. It follows their changes. One
// that is missing, or holds nonsense, has its default.
class CSliceDisplaySettings : private SListener {
 public:
  static CSliceDisplaySettings& Instance();
  static std::span<const char* const> GetPreferenceKeys();

  // Called at the start of each run: the preferences were read anew, which nobody hears.
  void Reload();

  void SetLineColor(NativeQuad color);
  void SetLinesOnly(bool lines_only) { lines_only_ = lines_only; }  // for this run; stores no preference

  bool IsLinesOnly() const { return lines_only_; }  // no screens and no badges
  NativeQuad GetLineColor() const { return line_color_; }
  NativeQuad GetContrastColor() const { return contrast_color_; }  // of selected slices
  const ScreenTable& GetUserScreen() const { return user_screen_; }
  const ScreenTable& GetAutoScreen() const { return auto_screen_; }
  BadgeSize GetBadgeSize() const { return badge_size_; }
  uint8_t GetBadgeOpacity() const { return badge_opacity_; }

 private:
  CSliceDisplaySettings();

  void ListenToMessage(MessageId message, void* parameter) override;
  void Read(Atom key);

  bool lines_only_ = false;
  NativeQuad line_color_;
  NativeQuad contrast_color_;
  ScreenTable user_screen_{};
  ScreenTable auto_screen_{};
  BadgeSize badge_size_ = BadgeSize::kSmall;
  uint8_t badge_opacity_ = 255;
};

// The two switches of the dialog.
inline constexpr char kShowSlicesKey[] = "ShowSlices";
inline constexpr char kShowAutoSlicesKey[] = "ShowAutoSlices";
bool AreSlicesShown();
bool AreAutoSlicesShown();
