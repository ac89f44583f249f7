#include "foundation/files/path_block.h"

#include <string>

#include "foundation/files/volume.h"

namespace {

const std::string kEmptyPath = "\\";

std::string GetText(const MemBlock& block) {
  std::span<const uint8_t> bytes = block.GetBytes();
  std::string text(bytes.begin(), bytes.end());
  return text == kEmptyPath ? std::string() : text;
}

}  // namespace

MemBlockRef PathToUTF8Block(const FilePath& path) {
  const std::string& text = path.IsEmpty() ? kEmptyPath : path.GetText();
  return std::make_shared<MemBlock>(std::vector<uint8_t>(text.begin(), text.end()));
}

FilePath FilePathFromUTF8Block(const MemBlock& block) { return MakeAbsoluteFilePath(GetText(block)); }

DirectoryPath DirectoryPathFromUTF8Block(const MemBlock& block) { return MakeDirectoryPath(GetText(block)); }

DirectoryPath VolumeRootFromUTF8Block(const MemBlock& block) {
  return GetVolumeRoot(DirectoryPathFromUTF8Block(block));
}
