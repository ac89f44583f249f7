// Documents as readable JSON: which picture files lie over each other or follow each other, and what a page needs to
// know about them.
#pragma once

#include "host/documents/document.h"

bool IsDocumentFile(const std::filesystem::path& path);

// The document and the pictures that it names, without opening them. Nothing is said about a damaged one.
std::vector<std::filesystem::path> ListDocumentSources(const std::filesystem::path& path);

// Opens the document and the files that it names, which are found beside it. Throws a Failure that names the file and
// the place in it.
Document ReadDocumentFile(const std::filesystem::path& path, DeepColors deep_colors = DeepColors::kBecomeSRGB);

// Puts what has changed in the document's slices, records and frame times into its file; everything else there stays as
// its author wrote it. Answers what had to be left out, since the file was edited meanwhile. A copy of it stays where
// its stored settings were changed, which these replace.
std::vector<std::string> UpdateDocumentFile(const std::filesystem::path& path, const Document& document);

// For when that fails: writes the file as it was opened, with the same changes, beside it and under a free name.
// Answers that name, or nothing where this fails, too.
std::filesystem::path WriteUpdatedCopy(const std::filesystem::path& path, const Document& document);
