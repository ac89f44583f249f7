#pragma once

#include <cstdint>
#include <optional>

#include "foundation/text/unicode_string.h"
#include "imaging/core/image_ids.h"
#include "webdoc/output/file_name_components.h"

class CImageDocData;

namespace Vireo {

class Slice;

// Knows how slices without a name of their own are called: from which components, and what their layers are named. Made
// for one task; what it was made from must live longer.
class SliceNameHelper {
 public:
  virtual ~SliceNameHelper() = default;

  NanoTrellis::UnicodeString GetDefaultSliceName(const Slice& slice) const;

  virtual const FileNameComponents& GetSliceNameComponents() const = 0;
  virtual std::optional<NanoTrellis::UnicodeString> FindLayerName(LayerID layer) const = 0;
};

// Names as the document's output settings have them.
class ImageDocDataSliceNameHelper : public SliceNameHelper {
 public:
  explicit ImageDocDataSliceNameHelper(const CImageDocData& document) : document_(document) {}

  const FileNameComponents& GetSliceNameComponents() const override;
  std::optional<NanoTrellis::UnicodeString> FindLayerName(LayerID layer) const override;

 private:
  const CImageDocData& document_;
};

// Names from a list of components alone, for samples: no layer has a name.
class SimpleSliceNameHelper : public SliceNameHelper {
 public:
  explicit SimpleSliceNameHelper(const FileNameComponents& components) : components_(components) {}

  const FileNameComponents& GetSliceNameComponents() const override { return components_; }
  std::optional<NanoTrellis::UnicodeString> FindLayerName(LayerID) const override { return {}; }

 private:
  const FileNameComponents& components_;
};

}  // namespace Vireo

// Stands for the layer of a sample name.
inline constexpr LayerID kSampleLayer{-2};

// A default name: the texts of the components in a row, without a separator at the end; "_" when there are none.
NanoTrellis::UnicodeString BuildSliceName(const NanoTrellis::UnicodeString& document_name, int32_t slice_number,
                                          int32_t slice_type, LayerID layer, const Vireo::SliceNameHelper& names);
