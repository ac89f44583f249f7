/*
 * Cuts the text into lines through a buffer that is loaded again from the start of a line whenever
 * that line runs past its end. Words and numbers are then cut from those lines without copying,
 * and the stack keeps a place for each operand, empty if it is no number. All failures go through
 * one function that doesn't return.
 */
#include "imaging/geometry/paths/path_text_scanner.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "platform/text/ascii.h"

namespace LWPaths {
namespace {

constexpr uint64_t kSmallestBuffer = 256;
constexpr uint64_t kLargestBuffer = 8192;
constexpr size_t kMaxOperands = 100;
// The length is given because the literal begins with a zero byte, which would otherwise end it.
constexpr std::string_view kLineEnds{"\0\n\f\r", 4};

}  // namespace

void Fail(ErrorProcedure fail, const char* message) {
  fail(message);
  // Reached only if the procedure returns, so that `[[noreturn]]` holds for the callers.
  NanoTrellis::ThrowAssertionFailed();
}

std::string_view TakeWord(std::string_view& text, std::string_view delimiters) {
  // Works for signed and unsigned `char`: a byte beyond ASCII is either negative or above '~'.
  const auto is_delimiter = [=](char c) { return c < '!' || c > '~' || delimiters.find(c) != delimiters.npos; };
  const std::string_view word(text.begin(), std::ranges::find_if(text, is_delimiter));
  text.remove_prefix(word.size());
  return word;
}

std::optional<double> ParseNumber(std::string_view word) {
  constexpr double kEnoughDigits = 214748363;
  constexpr double kLargestReal = 1e38;  // PostScript's limit; far beyond it, points would end up as no numbers
  const bool is_negative = !TakePrefix(word, "+") && TakePrefix(word, "-");
  double value = 0, divisor = 1;
  bool has_digit = false, is_fraction = false;
  for (const char c : word) {
    if (c == '.' && !is_fraction) {
      is_fraction = true;
      continue;
    }
    if (!platform::IsASCIIDigit(c)) return std::nullopt;
    has_digit = true;
    // Further decimals are dropped from value and divisor alike, but must still be digits. "-12.5"
    // gives value 125 and divisor 10, hence -12.5.
    if (is_fraction && value >= kEnoughDigits) continue;
    value = value * 10 + (c - '0');
    if (is_fraction) divisor *= 10;
  }
  if (!has_digit || value > kLargestReal) return std::nullopt;
  return (is_negative ? -value : value) / divisor;
}

// A byte more than the text, so that its last line needs no end.
PathLineReader::PathLineReader(DataSource& source, ErrorProcedure fail)
    : source_(source),
      fail_(fail),
      length_(source.GetLength()),
      buffer_(std::clamp(length_ + 1, kSmallestBuffer, kLargestBuffer)) {
  FillBuffer();
}

void PathLineReader::FillBuffer() {
  buffer_offset_ = next_line_;
  // The zeros behind the text end its last line.
  std::ranges::fill(buffer_, '\0');
  source_.Read(std::span(buffer_).first(std::min<uint64_t>(buffer_.size(), length_ - next_line_)), next_line_);
}

std::optional<std::string_view> PathLineReader::ReadLine() {
  if (next_line_ >= length_) return std::nullopt;
  for (;; FillBuffer()) {
    const std::string_view rest = std::string_view(buffer_.data(), buffer_.size()).substr(next_line_ - buffer_offset_);
    if (const size_t end = rest.find_first_of(kLineEnds); end != rest.npos) {
      next_line_ += end + 1;
      return rest.substr(0, end);
    }
    // The buffer already starts at this line, so loading again can't help. A line and its end must
    // fit into 8192 bytes.
    if (next_line_ == buffer_offset_) Fail(fail_, "overran buffer");
  }
}

void PathOperandStack::Push(std::optional<double> number) {
  // Inside any bracket operands aren't counted.
  if (depths_ != decltype(depths_){}) return;
  if (operands_.size() == kMaxOperands) Fail(fail_, "stack overflow");
  operands_.push_back(number);
}

double PathOperandStack::GetNumber(size_t from_top) const {
  if (from_top >= operands_.size()) Fail(fail_, "stack underflow");
  RequireNoNesting();
  const std::optional<double>& operand = operands_[operands_.size() - 1 - from_top];
  if (!operand) Fail(fail_, "bad type on stack");
  return *operand;
}

void PathOperandStack::Clear() {
  // Makes an operator fail in an array or dictionary that is still open.
  RequireNoNesting();
  operands_.clear();
}

void PathOperandStack::End(Nesting nesting) {
  constexpr const char* kMessages[] = {"no array in progress", "no procedure in progress", "no dictionary in progress"};
  if (depths_[nesting] == 0) Fail(fail_, kMessages[nesting]);
  // The depth drops before the push, so only the outermost bracket leaves an operand: "[1 [2] 3]"
  // takes one place.
  --depths_[nesting];
  Push(std::nullopt);
}

void PathOperandStack::RequireNoNesting() const {
  if (depths_[kArray] > 0) Fail(fail_, "still building array");
  if (depths_[kProcedure] > 0) Fail(fail_, "still building procedure");
  if (depths_[kDictionary] > 0) Fail(fail_, "still building dictionary");
}

}  // namespace LWPaths
