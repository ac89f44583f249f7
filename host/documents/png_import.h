#pragma once

#include <cstdint>
#include <span>

#include "host/documents/picture.h"

// Any PNG as eight bits a sample, with its alpha, profile and resolution. Throws a Failure for damaged data.
Picture DecodePNG(std::span<const uint8_t> bytes, DeepColors deep_colors = DeepColors::kBecomeSRGB);
