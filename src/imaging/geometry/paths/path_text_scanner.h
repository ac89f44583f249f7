// The pieces of the reader of path texts: lines, words and the stack of operands.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "imaging/geometry/paths/path_text_reader.h"
#include "platform/text/text_cutting.h"

namespace LWPaths {

[[noreturn]] void Fail(ErrorProcedure fail, const char* message);

// These take what they read off the front of the text.
inline constexpr std::string_view kBlanks = " \t\v";
using platform::SkipAny;
using platform::TakePrefix;
std::string_view TakeWord(std::string_view& text, std::string_view delimiters = "/{}[]()<>%");  // of printable ASCII

std::optional<double> ParseNumber(std::string_view word);  // plain decimals only

// Each of the bytes 0, line feed, form feed and return ends one line.
class PathLineReader {
 public:
  PathLineReader(DataSource& source, ErrorProcedure fail);

  std::optional<std::string_view> ReadLine();  // valid until the next call

 private:
  void FillBuffer();  // from the next line on

  DataSource& source_;
  ErrorProcedure fail_;
  uint64_t length_;
  std::vector<char> buffer_;
  uint64_t buffer_offset_ = 0;
  uint64_t next_line_ = 0;
};

// No operator takes anything but numbers, so other operands only take a place. An array, a procedure or a dictionary is
// one such operand, whatever it holds.
class PathOperandStack {
 public:
  enum Nesting { kArray, kProcedure, kDictionary };

  explicit PathOperandStack(ErrorProcedure fail) : fail_(fail) {}

  size_t GetCount() const { return operands_.size(); }
  bool IsInProcedure() const { return depths_[kProcedure] > 0; }

  void Push(std::optional<double> number);
  double GetNumber(size_t from_top) const;
  void Clear();
  void Begin(Nesting nesting) { ++depths_[nesting]; }
  void End(Nesting nesting);

 private:
  void RequireNoNesting() const;

  ErrorProcedure fail_;
  std::vector<std::optional<double>> operands_;
  std::array<int64_t, 3> depths_{};
};

}  // namespace LWPaths
