// Documents as readable JSON: which picture files lie over each other or follow each other, and what a page needs to
// know about them.
#pragma once

#include <exception>

#include "host/documents/document.h"

bool IsDocumentFile(const std::filesystem::path& path);

// The document and the pictures that it names, without opening them. Nothing is said about a damaged one.
std::vector<std::filesystem::path> ListDocumentSources(const std::filesystem::path& path);

// Opens the document and the files that it names, which are found beside it. Throws a Failure that names the file and
// the place in it.
Document ReadDocumentFile(const std::filesystem::path& path, DeepColors deep_colors = DeepColors::kBecomeSRGB);

// The document's file has changed since it was opened.
struct OutdatedDocument : std::exception {};

enum class NewSettings {
  kAsked,  // by a command, which can apply them to the file as it is now
  kTuned,  // in a window, and nowhere else
};

// Puts what has changed in the document's slices, records and frame times into its file; everything else there stays as
// its author wrote it. Where the file has changed meanwhile, OutdatedDocument is thrown for what was asked. What was
// tuned goes into it nevertheless, or into a copy that the Failure names; what others have stored there gives way, and
// the file as it was stays as a copy. Answers that, and what had to be left out.
std::vector<std::string> UpdateDocumentFile(const std::filesystem::path& path, const Document& document,
                                            NewSettings kind = NewSettings::kAsked);
