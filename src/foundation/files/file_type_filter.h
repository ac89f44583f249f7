#pragma once

#include <cstdint>
#include <vector>

#include "foundation/files/file_path.h"
#include "foundation/text/four_char_code.h"
#include "foundation/text/string_key.h"

// A kind of file: an entry of a file dialog's list of types, or what a scan looks for. Files carry no codes on this
// system, so that in practice the extension decides.
struct FileTypeFilter {
  static constexpr uint32_t kAnyCode = FourCC("    ");

  struct CodePair {
    uint32_t creator;
    uint32_t type;
  };

  FileTypeFilter() = default;
  FileTypeFilter(const NanoTrellis::StringKey& description, uint32_t type, const NanoTrellis::UnicodeString& extension)
      : description(description), types{type}, extensions{extension} {}

  // Whether one of the pairs, types or extensions fits.
  bool MatchesCodes(uint32_t creator, uint32_t type, const NanoTrellis::UnicodeString& extension) const;
  bool Matches(const FilePath& file) const;  // in any letter case; a missing file raises its failure

  NanoTrellis::StringKey description;
  std::vector<uint32_t> types;
  std::vector<NanoTrellis::UnicodeString> extensions;  // in lower case, without the dot
  std::vector<CodePair> code_pairs;
};
