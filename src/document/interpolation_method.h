#pragma once

#include <optional>

#include "foundation/streams/mem_block.h"
#include "imaging/pixels/scaling/resample_channel.h"

class SReadStream;

// How a document is scaled when it is exported in another size. Documents keep it in a record; those without one begin
// with what the user chose last. While a document is open, this preference holds its method.
inline constexpr char kInterpolationPreference[] = "InterpolationMethod";
inline constexpr ResampleMethod kUsualInterpolationMethod = ResampleMethod::kBicubic;
ResampleMethod GetPreferredInterpolationMethod();
void StoreInterpolationMethod(ResampleMethod method);

// Puts a document's method into the preference. At the end the user's own one is back there, unless another was chosen
// meanwhile.
class StDocumentInterpolation {
 public:
  explicit StDocumentInterpolation(std::optional<ResampleMethod> stored);
  ~StDocumentInterpolation();
  StDocumentInterpolation(const StDocumentInterpolation&) = delete;
  StDocumentInterpolation& operator=(const StDocumentInterpolation&) = delete;

  // What the document keeps. A method that was chosen for another picture isn't stored in one that makes no use of it.
  ResampleMethod GetMethodToStore(bool is_scaled) const;

 private:
  bool IsChosen() const { return GetPreferredInterpolationMethod() != first_; }

  ResampleMethod users_, first_;
  bool was_stored_;
};

MemBlockRef MakeInterpolationRecord(ResampleMethod method);
ResampleMethod ReadInterpolationRecord(SReadStream& stream);
