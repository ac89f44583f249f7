#pragma once

#include <cstdint>

#include "framework/dialogs/kvx_values.h"

// Asks before a picture of more than 2750 x 2750 pixels is worked on. True when the user *declines*.
bool ConfirmLargeImage(int32_t width, int32_t height);

enum class SizeAnswer { kApply, kDontApply, kCancel };
SizeAnswer AskToApplySize(int32_t width, int32_t height);

enum class OKCancel { kOK = 900, kCancel = 901 };
OKCancel AskOKCancel(const KVXText& question);
