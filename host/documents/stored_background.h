// The picture behind the page, which a document's output settings name by its whole path.
#pragma once

#include "host/documents/document.h"

// The record that holds the output settings.
inline constexpr uint32_t kOutputRecord = VD_CODE('t', 'e', 's', 'm');

// Finds the picture again that the document's file names. It is taken out, with a warning among the document's, when it
// is gone, or lies neither in `folder` nor below it: a document may come from anybody, and what it names gets
// published.
void FindBackground(Document& document, const std::filesystem::path& folder);

// The output settings as a document's file in `folder` keeps them: they name the picture by the way to it.
Bytes TellWayToBackground(const Bytes& output_record, const std::filesystem::path& folder);
