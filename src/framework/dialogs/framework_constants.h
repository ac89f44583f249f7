#pragma once

#include <cstdint>

#include "foundation/initializer.h"
#include "framework/core/message_id.h"

// Numbers that code and layouts share, under the same names.

inline constexpr MessageId msg_OK{900};
inline constexpr MessageId msg_Cancel{901};
inline constexpr MessageId msg_ControlClicked{203};
inline constexpr MessageId msg_ThumbDragged{204};

inline constexpr int32_t dialog_DefaultButtonWidth = 80;
inline constexpr int32_t dialog_DefaultMargin = 15;

// Options of fields that our dialog manager has no need of: all its texts are Unicode.
inline constexpr int32_t kKVXUnicodeEditCreateOption = 4;
inline constexpr int32_t kKVXIgnoreRomanFontForcing = 0x10000;

// Gives layouts the names of messages, item types, styles, units, fonts, window kinds and spacings.
SInitializer MakeFrameworkConstantsInitializer();

// The one that depends on the dialog manager; AcquireKVXSuites calls it.
void RegisterMetricConstants();
