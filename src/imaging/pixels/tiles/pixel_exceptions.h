#pragma once

#include "foundation/exceptions.h"
#include "foundation/regions/grect.h"

namespace Tamarind {

// Pixels were asked for that the picture doesn't have.
class OutOfImageBounds : public NanoTrellis::OperationFailedException {
 public:
  OutOfImageBounds()
      : OperationFailedException(
            "$$$/Err/Coppice/ImageUtils/OutOfBounds=A section of the image outside of its bounds was requested.") {}
};

// A tile was asked for a plane that it doesn't have, or for one that doesn't fit.
class ImageTileException : public NanoTrellis::LogicStringException {
 public:
  explicit ImageTileException(const char* text)
      : LogicStringException(NanoTrellis::StringKey(NanoTrellis::UnicodeString(text))) {}
};

inline void RequirePlane(const void* plane) {
  if (!plane) throw ImageTileException("Invalid Channel");
}

inline void RequireSameSize(const GRect& a, const GRect& b) {
  if (a.Width() != b.Width() || a.Height() != b.Height()) throw ImageTileException("Mask doesn't cover rect");
}

}  // namespace Tamarind
