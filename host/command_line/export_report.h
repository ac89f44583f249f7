#pragma once

#include <iosfwd>
#include <string>

#include "host/documents/document.h"
#include "host/output_files.h"

// "999 bytes", "12.3 kB", "4.5 MB"
std::string FormatSize(uintmax_t bytes);

// The table of written files, with their sizes and what was saved against the sources.
class ExportReport {
 public:
  explicit ExportReport(std::ostream& out) : out_(out) {}

  // Lines are printed as the files come, so the column of names must know of the long ones beforehand.
  void MakeRoomFor(const std::filesystem::path& file);

  void Add(const Document& document, const std::vector<WrittenFile>& files);

  // The sum, when there was more than one document with those that failed, and what would help results that have grown.
  void Finish(size_t failed);

 private:
  void PrintLine(const std::string& name, uintmax_t size, const std::string& remark);

  std::ostream& out_;
  int name_width_ = 40;
  size_t documents_ = 0;
  size_t files_ = 0;
  size_t replaced_ = 0;
  uintmax_t size_ = 0;
  uintmax_t source_size_ = 0;
  int larger_results_ = 0;
  std::string_view advice_;
};
