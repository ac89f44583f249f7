#pragma once

#include <array>
#include <string>

#include "framework/core/properties/property_listener.h"

class ColorTable;
class DialogContext;
struct CompositeColorSample;

// Red, green, blue, alpha, hexadecimal form, and the index of the nearest colour of the table; "--" for what isn't
// known.
std::array<std::string, 6> DescribeColorSample(const CompositeColorSample& sample, const ColorTable& table);

// The readouts of the status line, which follow the colour under the pointer.
class InfoPanel : private LPropertyListener {
 public:
  explicit InfoPanel(DialogContext& context);

 private:
  void PropertyChanged() override;

  DialogContext& context_;
};
