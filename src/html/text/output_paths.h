#pragma once

#include <string>
#include <string_view>

#include "foundation/files/file_path.h"
#include "webdoc/output/output_settings.h"

// The extension without its dot: "html", or "htm" for systems with short extensions.
std::u16string GetHTMLExtension(bool use_long_extension);

// The path of a file to write: base name, infix and extension (with its dot) in a row. The base name is made fit for
// the systems that the file must suit, and cut so that the others keep their place; a "/" in any of them is left out.
FilePath MakeOutputFilePath(const DirectoryPath& folder, std::u16string_view base_name, std::u16string_view infix,
                            std::u16string_view extension, const NameCompatibility& compatibility);

// The image folder as seen from the page: "images/", or nothing when images lie beside the page.
std::u16string MakeImageFolderURL(const FileSavingSettings& settings);

// How the page refers to a file: its path relative to the page, as an address that any encoding of the page can hold.
std::u16string MakeFileURL(std::u16string_view relative_path, const HTMLSettings& settings);

// The same for an address that a user typed: only its letters beyond ASCII may have to be escaped.
std::u16string MakeLinkURL(std::u16string_view url, const HTMLSettings& settings);
