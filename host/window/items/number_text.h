// Numbers as fields show them, and as people type them: with units and a little arithmetic.
#pragma once

#include <QString>
#include <optional>

#include "api/kvx_item.h"

namespace window {

QString FormatNumber(double number, const KVXNumberFormat& format);

// Nothing for a text that is no finite number. The result is neither rounded nor clamped. A comma is a point, and in
// fields of whole numbers both can part thousands.
std::optional<double> ParseNumber(const QString& typed, const KVXNumberFormat& format);

// The difference between two neighbouring numbers that the format can show.
double Resolution(const KVXNumberFormat& format);

}  // namespace window
