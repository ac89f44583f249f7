// Documents as readable JSON: which picture files lie over each other or follow each other, and what a page needs to
// know about them.
#pragma once

#include <functional>

#include "host/documents/document.h"

bool IsDocumentFile(const std::filesystem::path& path);

// The document and the pictures that it names, without opening them. Nothing is said about a damaged one.
std::vector<std::filesystem::path> ListDocumentSources(const std::filesystem::path& path);

// Opens the document and the files that it names, which are found beside it. Throws a Failure that names the file and
// the place in it.
Document ReadDocumentFile(const std::filesystem::path& path, DeepColors deep_colors = DeepColors::kBecomeSRGB);

// Puts what has changed in the document's slices, records and frame times into its file; everything else there stays as
// its author wrote it. Where others have changed the file meanwhile, `ask_again` opens it anew and does what was asked
// for, and its answer becomes the document. What was tuned in a window can't be asked for again: it replaces what
// others have stored, and the file as it was stays as a copy. Where that fails, a copy that the Failure names holds
// what was tuned. Answers where the old file is, and what had to be left out.
std::vector<std::string> UpdateDocumentFile(const std::filesystem::path& path, Document& document,
                                            const std::function<Document()>& ask_again = nullptr);
