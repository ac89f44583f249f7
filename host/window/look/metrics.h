// Sizes that the style paints by and the basic suite tells the plug-in.
#pragma once

namespace window {

inline constexpr int kGlyphSize = 18;  // of check boxes and radio buttons, with a margin at the right
inline constexpr int kGlyphGap = 4;
inline constexpr int kFieldHeight = 24;
inline constexpr int kFieldIndent = 8;  // from a field's left edge to its text
inline constexpr int kFieldPadding = 14;
inline constexpr int kArrowWidth = 15;
inline constexpr int kButtonHeight = 28;
inline constexpr int kButtonPadding = 14;
inline constexpr int kHeadingHeight = 18;
inline constexpr int kScrollBarWidth = 12;
inline constexpr int kMenuRowHeight = 24;
inline constexpr int kMenuRowIndent = 25;  // room for a tick
inline constexpr int kSeparatorHeight = 9;

}  // namespace window
