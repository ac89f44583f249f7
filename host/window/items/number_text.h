// Numbers as fields show them, and as people type them: with units and a little arithmetic.
#pragma once

#include <QString>
#include <optional>

#include "api/kvx_item.h"

namespace window {

QString FormatNumber(double number, const KVXNumberFormat& format);

// Nothing for a text that is no finite number. The result is neither rounded nor clamped. A point and a comma are
// alike: "1,200" is a whole number in fields that hold no others, and else has decimals.
std::optional<double> ParseNumber(const QString& text, const KVXNumberFormat& format);

// The difference between two neighbouring numbers that the format can show.
double Resolution(const KVXNumberFormat& format);

}  // namespace window
