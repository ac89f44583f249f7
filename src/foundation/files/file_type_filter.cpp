#include "foundation/files/file_type_filter.h"

#include <algorithm>

#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"

bool FileTypeFilter::MatchesCodes(uint32_t creator, uint32_t type, const NanoTrellis::UnicodeString& extension) const {
  const auto pair_fits = [&](const CodePair& pair) {
    if (pair.creator == creator) return pair.type == type || pair.type == kAnyCode;
    return pair.creator == kAnyCode && pair.type == type;
  };
  return std::ranges::any_of(code_pairs, pair_fits) ||
         std::ranges::any_of(types, [&](uint32_t own) { return own == type || own == kAnyCode; }) ||
         std::ranges::find(extensions, extension) != extensions.end();
}

bool FileTypeFilter::Matches(const FilePath& file) const {
  const FileInfo info = GetFileInfo(file);
  return MatchesCodes(info.creator, info.type, UnicodeStringFromNative(file.GetExtension()));
}
