#include "ui/panes/slices/line_colors.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "foundation/modulo.h"

namespace {

constexpr NativeQuad Rgb(uint8_t red, uint8_t green, uint8_t blue) { return {blue, green, red, 255}; }

struct LineColor {
  const char* name;
  NativeQuad color;
  NativeQuad contrast;
};
constexpr auto kLineColors = std::to_array<LineColor>({
    {"$$$/SliceLineColors/LightBlue=Light Blue", Rgb(74, 132, 255), Rgb(181, 123, 0)},
    {"$$$/SliceLineColors/LightRed=Light Red", Rgb(255, 74, 74), Rgb(0, 181, 181)},
    {"$$$/SliceLineColors/Green=Green", Rgb(74, 255, 74), Rgb(181, 0, 181)},
    {"$$$/SliceLineColors/MediumBlue=Medium Blue", Rgb(74, 74, 255), Rgb(181, 181, 0)},
    {"$$$/SliceLineColors/Yellow=Yellow", Rgb(255, 255, 74), Rgb(0, 0, 181)},
    {"$$$/SliceLineColors/Magenta=Magenta", Rgb(255, 74, 255), Rgb(0, 181, 0)},
    {"$$$/SliceLineColors/Cyan=Cyan", Rgb(74, 255, 255), Rgb(181, 0, 0)},
    {"$$$/SliceLineColors/LightGray=Light Gray", Rgb(230, 230, 230), Rgb(0, 0, 0)},
    {"$$$/SliceLineColors/Black=Black", Rgb(0, 0, 0), kWhiteQuad},
});

constexpr auto kLinkedBadges = std::to_array<BadgeColors>({
    {kWhiteQuad, Rgb(255, 99, 99)},  {Rgb(0, 99, 49), Rgb(74, 255, 74)},   {Rgb(99, 99, 49), Rgb(255, 255, 74)},
    {kWhiteQuad, Rgb(255, 74, 255)}, {Rgb(49, 99, 99), Rgb(74, 255, 255)}, {kWhiteQuad, Rgb(255, 99, 0)},
    {kWhiteQuad, Rgb(0, 130, 0)},    {kWhiteQuad, Rgb(0, 156, 156)},       {kWhiteQuad, Rgb(206, 156, 99)},
    {kWhiteQuad, Rgb(156, 49, 0)},   {kWhiteQuad, Rgb(156, 49, 255)},      {kWhiteQuad, Rgb(255, 156, 0)},
    {kWhiteQuad, Rgb(0, 0, 140)},    {kWhiteQuad, Rgb(255, 156, 206)},     {kWhiteQuad, Rgb(156, 156, 255)},
    {kWhiteQuad, Rgb(156, 0, 0)},    {kWhiteQuad, Rgb(99, 99, 0)},         {kWhiteQuad, Rgb(255, 156, 156)},
    {kWhiteQuad, Rgb(156, 0, 49)},   {Rgb(49, 99, 0), Rgb(156, 206, 0)},   {kWhiteQuad, Rgb(156, 99, 0)},
    {kWhiteQuad, Rgb(99, 0, 99)},    {kWhiteQuad, Rgb(74, 132, 255)},
});

}  // namespace

int CLineColors::GetCount() { return int(kLineColors.size()); }
NativeQuad CLineColors::GetColor(int index) { return kLineColors.at(size_t(index)).color; }
NativeQuad CLineColors::GetContrastColor(int index) { return kLineColors.at(size_t(index)).contrast; }
ZString CLineColors::GetName(int index) { return ZString::FromKey(kLineColors.at(size_t(index)).name); }

int CLineColors::FindColor(NativeQuad color, bool exact) {
  const auto nearest = std::ranges::min_element(kLineColors, {}, [color](const LineColor& entry) {
    return std::abs(entry.color.red - color.red) + std::abs(entry.color.green - color.green) +
           std::abs(entry.color.blue - color.blue);
  });
  return exact && nearest->color != color ? kNotFound : int(nearest - kLineColors.begin());
}

BadgeColors GetUnlinkedBadgeColors() { return {kWhiteQuad, Rgb(74, 132, 255)}; }
BadgeColors GetAutomaticBadgeColors() { return {kWhiteQuad, Rgb(189, 189, 189)}; }

BadgeColors GetLinkedBadgeColors(int64_t group_number) {
  constexpr auto kCount = int64_t(kLinkedBadges.size());
  return kLinkedBadges[size_t(Modulo(group_number, kCount))];
}
