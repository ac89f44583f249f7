// Followed by the name of a PNG file, this shell command says in the file that its samples are amounts of light, so
// that its colours are others than those of sRGB. Not all versions of ImageMagick write that.
#pragma once

inline constexpr char kMakeLinear[] = "exiftool -q -q -overwrite_original -PNG:Gamma=1 ";
