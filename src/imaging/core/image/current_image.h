// The one image of the program that commands are meant for when they name none.
#pragma once

#include "foundation/text/four_char_code.h"
#include "framework/core/message_id.h"

class CImage;
class SListener;

inline constexpr MessageId kCurrentImageChangedMessage{FourCC("img0")};

CImage* GetCurrentImage();  // null when there is none
// The image that was current commits its edits first. If that fails, the change is made all the same.
void SetCurrentImage(CImage* image);
// Afterwards the image isn't the current one. Every image does this at its end, on whichever thread.
void ForgetCurrentImage(const CImage& image) noexcept;
void AddCurrentImageListener(SListener* listener);
