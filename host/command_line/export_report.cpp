#include "host/command_line/export_report.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <ostream>
#include <set>

#include "host/actions/term_values.h"
#include "host/command_line/terminal_text.h"
#include "host/documents/document_file.h"
#include "platform/text/code_units.h"

namespace {

constexpr int kSizeWidth = 10;

// A document file holds no pictures, but may hold settings that an export has stored there.
uintmax_t SumPictureSizes(const std::vector<std::filesystem::path>& sources) {
  uintmax_t sum = 0;
  for (const std::filesystem::path& path : std::set(sources.begin(), sources.end())) {
    if (IsDocumentFile(path)) continue;
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (!error) sum += size;
  }
  return sum;
}

size_t CountCharacters(const std::string& utf8) {
  return size_t(std::count_if(utf8.begin(), utf8.end(), [](char c) { return !platform::IsContinuationByte(c); }));
}

std::string CompareSizes(uintmax_t size, uintmax_t source_size) {
  if (source_size == 0) return "";
  const double change = 100.0 * (double(size) - double(source_size)) / double(source_size);
  constexpr double kLeastChange = -99;  // "100 % less" would be no file at all
  const std::string percent = std::to_string(std::lround(std::abs(std::max(change, kLeastChange)))) + " % ";
  return percent + (change > 0 ? "more than " : "less than ") + FormatSize(source_size);
}

std::string CountFiles(size_t files, size_t replaced) {
  return std::to_string(files) + (files == 1 ? " file" : " files") +
         (replaced == 0 ? "" : ", " + std::to_string(replaced) + " replaced");
}

// What makes such a file smaller.
std::string_view AdviseOn(const std::filesystem::path& result) {
  const std::string_view format = GetFormatOfExtension(GetLowerExtension(result));
  return format == "jpeg" ? "a lower --quality" : format == "gif" ? "fewer --colors, --lossy" : "another --format";
}

}  // namespace

std::string FormatSize(uintmax_t bytes) {
  if (bytes < 1000) return std::to_string(bytes) + " bytes";
  constexpr std::array kUnits = {"kB", "MB", "GB"};
  double size = double(bytes) / 1000;
  size_t unit = 0;
  for (; size >= 999.95 && unit + 1 < kUnits.size(); size /= 1000) ++unit;
  std::array<char, 32> text;
  std::snprintf(text.data(), text.size(), "%.1f %s", size, kUnits[unit]);
  return text.data();
}

void ExportReport::MakeRoomFor(const std::filesystem::path& file) {
  name_width_ = std::max(name_width_, int(CountCharacters(file.lexically_normal())) + 1);
}

void ExportReport::PrintLine(const std::string& raw_name, uintmax_t size, const std::string& remark) {
  const std::string name = MakeTerminalText(raw_name);
  const std::string text = FormatSize(size);
  const auto pad = [](size_t length, int width) { return std::string(size_t(std::max(1, width - int(length))), ' '); };
  out_ << name << pad(CountCharacters(name), name_width_) << pad(text.size(), kSizeWidth) << text;
  if (!remark.empty()) out_ << "   " << remark;
  out_ << std::endl;
}

void ExportReport::Add(const Document& document, const std::vector<WrittenFile>& files) {
  const uintmax_t source_size = SumPictureSizes(document.sources);
  uintmax_t size = 0;
  const size_t replaced = size_t(std::ranges::count(files, true, &WrittenFile::has_replaced));
  for (const WrittenFile& file : files) {
    size += file.size;
    MakeRoomFor(file.path);
  }
  std::string remark = files.size() == 1 ? CompareSizes(size, source_size) : "";
  if (files.size() == 1 && replaced == 1) remark += remark.empty() ? "replaced" : ", replaced";
  for (const WrittenFile& file : files) PrintLine(file.path.lexically_normal(), file.size, remark);
  if (files.size() > 1)
    PrintLine(document.name + ": " + CountFiles(files.size(), replaced), size, CompareSizes(size, source_size));
  if (files.size() == 1 && size > source_size) {
    ++larger_results_;
    if (advice_.empty()) advice_ = AdviseOn(files[0].path);
  }
  ++documents_;
  files_ += files.size();
  replaced_ += replaced;
  size_ += size;
  source_size_ += source_size;
}

void ExportReport::Finish(size_t failed) {
  const size_t all = documents_ + failed;
  if (all > 1)
    PrintLine((failed == 0 ? "" : std::to_string(documents_) + " of ") + std::to_string(all) + " documents, " +
                  CountFiles(files_, replaced_),
              size_, CompareSizes(size_, source_size_));
  if (larger_results_ == 0) return;
  out_ << (larger_results_ == 1 ? "A result is larger than its source"
                                : std::to_string(larger_results_) + " results are larger than their sources")
       << ": keep what you had, or try " << advice_ << " or a smaller --width." << std::endl;
}
