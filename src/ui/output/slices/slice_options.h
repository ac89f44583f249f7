#pragma once

#include <vector>

#include "framework/core/properties/property_scope.h"
#include "webdoc/slices/slice_list.h"

class CImageDocData;

// What the selected slices have in common, as properties for a dialog to edit. A field in which they differ is unknown
// until it is set, and what is unknown stays as it is in every slice.
//
//   "type" "name" "url" "target" "message" "altTag" "cellText" "textIsHTML" "horizAlign" "vertAlign"
//   "BGColorType" "BGColorRGB"    the fields; each has a flag such as "sliceURLKnown"
//   "linked"                      the slices share their optimisation settings with others, and will go on doing so
//   "hasURL"                      a target may be of use
class SliceOptions : private SListener {
 public:
  // There must be a selected slice, and the document must outlive this.
  explicit SliceOptions(const CImageDocData& document);

  PropertyScope& GetProperties() { return properties_; }

  // Answers the selection's IDs in the changed list: a slice that was automatic may have a new one.
  std::vector<SliceID> WriteBack(Vireo::SliceList& slices) const;

 private:
  void ListenToMessage(MessageId message, void* parameter) override;

  void UpdateDerivedProperties();
  bool StaysAutomatic() const;

  const CImageDocData& document_;
  PropertyScope properties_{"SlicePalette"};
  ValueDictionary at_start_;
  bool start_linked_ = true;
  bool has_auto_slice_ = false;
};

NanoTrellis::UnicodeString GetSliceDisplayName(const CImageDocData& document, const Vireo::Slice& slice);
