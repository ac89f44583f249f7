#pragma once

#include <optional>

#include "imaging/pixels/scaling/resample_channel.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/output/output_settings.h"
#include "webdoc/slices/slice_list.h"

class ImageSource;

// What an image document keeps in the editor's document from one export to the next. A record that the document doesn't
// have, or has in a form that isn't known, is missing here.
struct ImageDocumentRecords {
  std::optional<Vireo::SliceList> slices;  // in the document's own size
  bool has_damaged_slices = false;         // which are missing there
  bool has_damaged_settings = false;       // of the kinds below, likewise
  std::optional<COptimizationSettings> optimization;
  std::optional<OutputSettings> output;
  std::optional<ResampleMethod> interpolation;

  static ImageDocumentRecords Read(const ImageSource& source);

  // These read one record alone.
  static std::optional<Vireo::SliceList> ReadSlices(const ImageSource& source, bool* is_damaged = nullptr);
  static std::optional<COptimizationSettings> ReadOptimization(const ImageSource& source, bool* is_damaged = nullptr);
  static std::optional<OutputSettings> ReadOutput(const ImageSource& source, bool* is_damaged = nullptr);

  // Writes what differs from the `stored` records. What is missing here stays as it is there. False when the editor
  // doesn't keep a record. A failure is thrown when the others are written.
  bool WriteChanges(const ImageDocumentRecords& stored, ImageSource& source) const;
};

// The slices of a scaled export in the size of the document. Slices that the document has already keep their exact
// place there, whatever rounding did to them.
Vireo::SliceList MapSlicesToDocumentSize(const Vireo::SliceList& scaled, const std::optional<Vireo::SliceList>& stored,
                                         const ImageSource& source);
