// Pictures that items ask for by number. Each is the interface image of that name: 19004 is "19004.png".
#pragma once

#include <cstdint>
#include <string>

namespace PictureID {

inline constexpr int32_t kBoxTicked = 3500;
inline constexpr int32_t kBoxEmpty = 3501;
inline constexpr int32_t kLargeWarning = 16001;
inline constexpr int32_t kGlobe = 17042;
inline constexpr int32_t kFirstFrame = 19004;
inline constexpr int32_t kPreviousFrame = 19005;
inline constexpr int32_t kStop = 19006;
inline constexpr int32_t kPlay = 19007;
inline constexpr int32_t kNextFrame = 19009;
inline constexpr int32_t kLastFrame = 19010;

inline constexpr int32_t kAll[] = {kBoxTicked,     kBoxEmpty, kLargeWarning, kGlobe,     kFirstFrame,
                                   kPreviousFrame, kStop,     kPlay,         kNextFrame, kLastFrame};

}  // namespace PictureID

// The name of the picture's interface image; empty for a number that has none.
std::string GetPictureName(int32_t id);
