#pragma once

#include "foundation/files/safe_file_writer.h"

// Replaces a file by what `write` puts into a stream, or leaves it as it was. Answers the new size.
template <class Write>
uint64_t WriteWholeFile(const FilePath& path, std::endian order, const Write& write) {
  StSafeFileWriter writer(path, order);
  write(writer.GetStream());
  const uint64_t size = writer.GetStream().GetPosition();
  writer.Commit();
  return size;
}
