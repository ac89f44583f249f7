#pragma once

#include "foundation/text/unicode_string.h"
#include "webdoc/output/output_settings.h"

// What goes into an image file beside its pixels.
struct FormatMetadata {
  NanoTrellis::UnicodeString caption;
  NanoTrellis::UnicodeString copyright;
  MetadataOutputSettings output;
  NanoTrellis::UnicodeString auxiliary = {};  // for formats of others

  friend bool operator==(const FormatMetadata&, const FormatMetadata&) = default;
};
