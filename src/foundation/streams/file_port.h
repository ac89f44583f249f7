#pragma once

#include <cstdint>
#include <span>

// A store of bytes that is read and written at any position: a file, a block of memory, a mere counter.
// The streams sit on top of one. Every failure is an exception; a read is never shorter than asked.
class FilePort {
 public:
  virtual ~FilePort() = default;

  virtual uint64_t GetLength() const = 0;
  virtual void SetLength(uint64_t length) = 0;  // new bytes are zero

  // Fills `destination`; raises ReadOffEndException when the port ends before.
  virtual void ReadAt(uint64_t offset, std::span<uint8_t> destination) = 0;
  // Writing past the end extends the port; a gap before `offset` is zero.
  virtual void WriteAt(uint64_t offset, std::span<const uint8_t> source) = 0;

  // A streaming port has no known length and is read forward only, with ReadAtPartial. That may deliver fewer bytes
  // than asked and says how many; none means the end.
  virtual bool IsStreaming() const { return false; }
  virtual size_t ReadAtPartial(uint64_t offset, std::span<uint8_t> destination) {
    ReadAt(offset, destination);
    return destination.size();
  }

  virtual void Flush() {}  // brings everything written so far to the medium
  virtual uint64_t GetFreeSpace() const { return 16 << 20; }

  // Copies through a small buffer. Source and destination may be the same port, also when the ranges overlap.
  void CopyFrom(FilePort& source, uint64_t source_offset, uint64_t offset, uint64_t count);

  // Whether writing works; tries it and leaves the content as it was.
  bool TestWritable();

 protected:
  FilePort() = default;
  FilePort(const FilePort&) = default;
  FilePort& operator=(const FilePort&) = default;
};

// Makes `destination` a copy of `source`, of the same length.
void CopyPortContents(FilePort& source, FilePort& destination);
