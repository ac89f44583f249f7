#pragma once

#include <cstdint>
#include <span>

#include "host/documents/picture.h"

// Any JPEG as RGB, with its profile and resolution, turned the way its camera was held. Throws a Failure for damaged or
// incomplete data.
Picture DecodeJPEG(std::span<const uint8_t> bytes);
