#pragma once

#include <bit>

#include "foundation/files/file_path.h"
#include "foundation/files/native_file_port.h"
#include "foundation/files/unique_file.h"
#include "foundation/streams/write_stream.h"

// Writes a whole new file or leaves the old one as it was. The bytes go to a new file in the target's folder, which
// takes the target's place in Commit(); without it, nothing remains. The old file's owner and permissions stay as far
// as that is allowed. A target that may not be written to raises FileLockedException at once; where the target is a
// link, the file that it leads to is replaced.
class StSafeFileWriter {
 public:
  // In place there is no second file: the old content is gone at once, and without Commit() so is the file.
  enum class Way { kBeside, kInPlace };

  StSafeFileWriter(const FilePath& target, std::endian order, Way way = Way::kBeside);
  StSafeFileWriter(const StSafeFileWriter&) = delete;
  StSafeFileWriter& operator=(const StSafeFileWriter&) = delete;
  ~StSafeFileWriter();

  SWriteStream& GetStream() { return stream_; }
  void Commit();  // ends the writing; fails when the medium doesn't hold every byte

 private:
  FilePath target_;
  UniqueFile written_;
  NativeFilePort port_;
  SWriteStream stream_;
  bool committed_ = false;
};
