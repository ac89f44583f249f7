// What the output settings of a document name on the disk: the picture behind the page, by its whole path, and the
// folder for images.
#pragma once

#include <span>
#include <string>

#include "host/documents/document.h"

// The record that holds the output settings.
inline constexpr uint32_t kOutputRecord = VD_CODE('t', 'e', 's', 'm');

// Empty when the page shows none, or the document's own picture.
std::string GetBackgroundImage(std::span<const uint8_t> output_record);

// As it was typed; empty for the usual one. Throws a Failure for a damaged record.
std::string GetImageFolder(std::span<const uint8_t> output_record);

// Finds the picture again that the document's file names. It is taken out, with a warning among the document's, when it
// is gone, or lies neither in `folder` nor below it: a document may come from anybody, and what it names gets
// published.
void FindBackground(Document& document, const std::filesystem::path& folder);

// The output settings as a document's file in `folder` keeps them: they name the picture by the way to it.
Bytes TellWayToBackground(const Bytes& output_record, const std::filesystem::path& folder);
