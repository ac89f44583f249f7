#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "webdoc/output/output_settings.h"
#include "webdoc/slices/slice.h"

class CImageDocData;

// Texts that a page takes from its document, ready to go into it.

// The document's title, or else the page's file name without its extension.
std::u16string MakePageTitle(const CImageDocData& document, std::u16string_view page_name);

// A comment on a line of its own.
std::u16string MakeComment(std::u16string_view text, const HTMLSettings& settings);

// The copyright notice as such a comment; empty without one.
std::u16string MakeNoticeComment(const CImageDocData& document, const HTMLSettings& settings);

bool AnySliceHasStatusMessage(const CImageDocData& document);

// The page's background colour, if it is to have one: "#FF8000".
std::optional<std::u16string> MakeBackgroundColorText(const CImageDocData& document);

// What stands in the cell of a slice without an image.
std::u16string MakeCellText(const Vireo::Slice& slice, const HTMLSettings& settings);

// The background colour of a slice, if it has one.
std::optional<std::u16string> MakeSliceColorText(const CImageDocData& document, const Vireo::Slice& slice);
