// The picture behind the page, as a document's output settings name it: any file, by its whole path.
#pragma once

#include <span>
#include <string>

#include "host/documents/document.h"

// The record that holds the output settings.
inline constexpr uint32_t kOutputRecord = VD_CODE('t', 'e', 's', 'm');

// Empty when the page shows none, or the document's own picture.
std::string GetBackgroundImage(std::span<const uint8_t> output_record);

// A document may come from anybody, and what it names gets published: a picture that lies neither in `folder` nor below
// it is taken out, with a warning among the document's.
void TakeOutForeignBackground(Document& document, const std::filesystem::path& folder);
