// What recordings hold in text alone, as their user said it. Editors have no keys for it.
#pragma once

#include "api/export_terms.h"

inline constexpr uint32_t kTextKeyWidth = export_terms::Code("pxWd");  // goes before the percentages
inline constexpr uint32_t kTextKeyHeight = export_terms::Code("pxHt");
inline constexpr uint32_t kTextKeyFormat = export_terms::Code("FmtP");  // "png", before the kind that a picture got
inline constexpr uint32_t kTextKeyDestinationOwner = export_terms::Code("InOf");  // the document with that file's name

inline constexpr int kLargestScaledSide = 30000;

inline constexpr std::array kTextTerms = std::to_array<export_terms::Term>({
    {kTextKeyWidth, "width", export_terms::ValueType::kInteger, export_terms::InAll(0), 1, kLargestScaledSide},
    {kTextKeyHeight, "height", export_terms::ValueType::kInteger, export_terms::InAll(0), 1, kLargestScaledSide},
    {kTextKeyFormat, "format", export_terms::ValueType::kList, export_terms::InAll(0)},
    {kTextKeyDestinationOwner, "destination-for", export_terms::ValueType::kText, export_terms::InAll(0)},
});
