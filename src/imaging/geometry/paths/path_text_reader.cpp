/*
 * Two stages share one line reader: the header stage uses up the lines to the end of the setup and
 * yields the box, and the body stage goes on from the next line. In the body, operands pile up on
 * the stack until an operator takes them, tells the accumulator what it draws and clears the
 * stack. Strings, brackets and groups may run over several lines, so their state is kept between
 * calls. Bad input goes to the error procedure, which throws, so nothing carries on after a
 * failure.
 */
#include "imaging/geometry/paths/path_text_reader.h"

#include <utility>

#include "imaging/geometry/paths/path_text_scanner.h"

namespace LWPaths {
namespace {

constexpr std::string_view kEndOfHeader = "%%EndSetup";
constexpr std::string_view kEndOfFile = "%%EOF";

// A later kind overrides an earlier one.
struct BoxComment {
  std::string_view keyword;
  const char* failure;
};
constexpr BoxComment kBoxComments[] = {{"%%BoundingBox:", "bad bounding box"},
                                       {"%%HiResBoundingBox:", "bad hi-res bounding box"},
                                       {"%LW3_Cropmarks:", "bad hi-res bounding box"}};

// Operators of one letter that say how to paint, by the number of their operands.
constexpr std::pair<std::string_view, size_t> kIgnoredOperators[] = {
    {"HUWu", 0}, {"ADGJMORgij", 1}, {"Kk", 4}, {"Xx", 6}};

bool IsComment(std::string_view line, std::string_view keyword) {
  return TakePrefix(line, keyword) && line.find_first_not_of(kBlanks) == line.npos;
}

class HeaderReader {
 public:
  HeaderReader(PathLineReader& lines, ErrorProcedure fail) : lines_(lines), fail_(fail) {
    // The first line is used up here, so neither a box nor a marker is looked for in it.
    const auto first = lines_.ReadLine();
    if (!first) Fail(fail_, "Could not read first line");
    if (!first->starts_with("%!PS-Orvane-")) Fail(fail_, "Bad initial comment");
  }

  std::string_view ReadLine() {
    auto line = lines_.ReadLine();
    if (!line) Fail(fail_, "Incomplete header");
    SkipAny(*line, kBlanks);
    return *line;
  }

  Box ReadBox() {
    Box box;
    size_t rank = 0;
    for (std::string_view line; !IsComment(line = ReadLine(), kEndOfHeader);) {
      if (IsComment(line, kEndOfFile)) Fail(fail_, "End of file without body section");
      // Starting at `rank` passes over the kinds already read and those before them, so the first
      // comment of a kind stands. After a hi-res box `rank` is 2, and only crop marks can still
      // replace it.
      for (size_t kind = rank; kind < std::size(kBoxComments); ++kind) {
        if (!TakePrefix(line, kBoxComments[kind].keyword)) continue;
        rank = kind + 1;
        box = {ParseBox(line, kBoxComments[kind].failure), rank == std::size(kBoxComments)};
        break;
      }
    }
    if (rank == 0) Fail(fail_, "no bounding box");
    return box;
  }

 private:
  // The text gives left, bottom, right and top in this order. A deferred box such as "(atend)"
  // fails, since the bracket ends the word at once and an empty word is no number. Whatever
  // follows the fourth number is not looked at.
  FloatRect ParseBox(std::string_view text, const char* failure) const {
    FloatRect rect;
    for (double* side : {&rect.left, &rect.bottom, &rect.right, &rect.top}) {
      SkipAny(text, kBlanks);
      const std::optional<double> number = ParseNumber(TakeWord(text));
      if (!number) Fail(fail_, failure);
      *side = *number;
    }
    return rect;
  }

  PathLineReader& lines_;
  ErrorProcedure fail_;
};

class BodyReader {
 public:
  BodyReader(Accumulator& accumulator, ErrorProcedure fail) : accumulator_(accumulator), fail_(fail), stack_(fail) {}

  // Answers false at the end of the body.
  bool ScanLine(std::string_view line) {
    // A string left open by an earlier line goes first, because percent signs and operators inside
    // it mean nothing. What follows its end is scanned as usual.
    if (string_depth_ > 0) ScanString(line);
    if (is_in_hex_string_ && !ScanHexString(line)) Fail(fail_, "bad hex string");
    for (SkipAny(line, kBlanks); !line.empty(); SkipAny(line, kBlanks)) {
      if (line.front() == '%') return ScanComment(line);
      ScanToken(line);
    }
    return true;
  }

 private:
  bool ScanComment(std::string_view comment) {
    if (comment.starts_with("%&EOF") || comment.starts_with("%&Trailer") || comment.starts_with("%&PageTrailer"))
      return false;
    if (TakePrefix(comment, "%LW3_Note:")) accumulator_.Note(comment);
    return true;
  }

  void ScanToken(std::string_view& line) {
    // Has to come before the test for "<", or the start of a dictionary would be taken for a hex
    // string.
    if (ScanBracket(line)) return;
    if (TakePrefix(line, "(")) {
      string_depth_ = 1;
      ScanString(line);
    } else if (TakePrefix(line, "<")) {
      is_in_hex_string_ = true;
      // A bad character on the opening line only drops the rest of that line. The string stays
      // open, and the next line must continue it or fail.
      if (!ScanHexString(line)) line = {};
    } else if (line.front() == ')' || line.front() == '>') {
      Fail(fail_, "unexpected string terminator");
    } else if (TakePrefix(line, "/")) {
      TakeWord(line);
      stack_.Push(std::nullopt);
    } else if (const std::string_view word = TakeWord(line); word.empty()) {
      // Only a control character or a byte beyond ASCII gets here. Dropping it keeps the loop in
      // `ScanLine` moving.
      line.remove_prefix(1);
    } else if (!stack_.IsInProcedure()) {
      // Words inside a procedure are neither stacked nor run. Outside, whatever is no number or
      // truth value counts as an operator, known or not.
      const std::optional<double> number = ParseNumber(word);
      number || word == "true" || word == "false" ? stack_.Push(number) : Execute(word);
    }
  }

  bool ScanBracket(std::string_view& line) {
    struct Brackets {
      std::string_view open, close;
      PathOperandStack::Nesting nesting;
    };
    using enum PathOperandStack::Nesting;
    for (const Brackets& brackets : {Brackets{"[", "]", kArray}, {"{", "}", kProcedure}, {"<<", ">>", kDictionary}}) {
      const bool opens = TakePrefix(line, brackets.open);
      if (!opens && !TakePrefix(line, brackets.close)) continue;
      opens ? stack_.Begin(brackets.nesting) : stack_.End(brackets.nesting);
      return true;
    }
    return false;
  }

  void ScanString(std::string_view& line) {
    // The escape starts afresh on each line, since a backslash at the end of a line escapes the
    // line end itself. In "(a\)b)" the first closing bracket is skipped and the second takes the
    // depth from 1 to 0.
    for (bool is_escaped = false; !line.empty() && string_depth_ > 0; line.remove_prefix(1)) {
      if (std::exchange(is_escaped, false)) continue;
      is_escaped = line.front() == '\\';
      string_depth_ += (line.front() == '(') - (line.front() == ')');
    }
    if (string_depth_ == 0) stack_.Push(std::nullopt);
  }

  // Answers false at a character that can't stand in one.
  bool ScanHexString(std::string_view& line) {
    SkipAny(line, "0123456789abcdefABCDEF \t\v");
    if (!TakePrefix(line, ">")) return line.empty();
    is_in_hex_string_ = false;
    stack_.Push(std::nullopt);
    return true;
  }

  void Execute(std::string_view name) {
    if (name == "*u") {
      ++group_depth_;
    } else if (name == "*U") {
      if (group_depth_-- == 0) Fail(fail_, "group underflow");
      // Painting operators inside a group leave the path open, so the parts of a compound path are
      // ended as one, when the outermost "*U" brings the depth to 0.
      EndPathOutsideGroups();
    } else if (name == "XR") {
      even_odd_ = stack_.GetNumber(0) > 0.005;
    } else if (name.size() == 1) {
      const std::optional<size_t> operands = ExecuteLetter(name.front());
      // For a drawing operator too few operands have already failed in `GetNumbers`, so this finds
      // a surplus. By then the accumulator has been told of the segment.
      if (operands && *operands != stack_.GetCount()) Fail(fail_, "unexpected stack depth");
    }
    // Operators that aren't known end here too, so their operands can't reach the next one.
    stack_.Clear();
  }

  template <size_t kCount>
  std::array<double, kCount> GetNumbers() const {
    std::array<double, kCount> numbers;
    // Index 0 is the top of the stack, so the array is filled from its end: "10 20 m" gives x = 10
    // and y = 20.
    for (size_t i = 0; i < kCount; ++i) numbers[kCount - 1 - i] = stack_.GetNumber(i);
    return numbers;
  }

  // Answers how many operands the operator must have had, if that is fixed.
  std::optional<size_t> ExecuteLetter(char letter) {
    const auto is_among = [letter](std::string_view letters) { return letters.find(letter) != letters.npos; };
    if (is_among("mlL")) {
      const auto [x, y] = GetNumbers<2>();
      letter == 'm' ? accumulator_.MoveTo(x, y) : accumulator_.LineTo(x, y);
      return 2;
    }
    if (is_among("cC")) {
      const auto [x1, y1, x2, y2, x3, y3] = GetNumbers<6>();
      accumulator_.CurveTo(x1, y1, x2, y2, x3, y3, letter == 'c');
      return 6;
    }
    if (is_among("vVyY")) {
      const auto [x, y, x3, y3] = GetNumbers<4>();
      is_among("vV") ? accumulator_.CurveToV(x, y, x3, y3, letter == 'v') : accumulator_.CurveToY(x, y, x3, y3);
      return 4;
    }
    if (is_among("hbfnsBFNS")) {
      // The small letters close the path before it ends, the capitals leave it open, and "h"
      // closes without ending it.
      if (is_among("hbfns")) accumulator_.ClosePath();
      if (letter != 'h') EndPathOutsideGroups();
      return 0;
    }
    // Unlike the painting letters, this ends the path inside a group as well.
    if (letter == '*') accumulator_.EndPath(even_odd_);
    if (is_among("`~")) Fail(fail_, "cannot handle inclusions");
    for (const auto& [letters, operands] : kIgnoredOperators) {
      if (is_among(letters)) return operands;
    }
    return std::nullopt;
  }

  void EndPathOutsideGroups() {
    if (group_depth_ == 0) accumulator_.EndPath(even_odd_);
  }

  Accumulator& accumulator_;
  ErrorProcedure fail_;
  PathOperandStack stack_;
  int64_t group_depth_ = 0;  // of compound paths
  int64_t string_depth_ = 0;
  bool is_in_hex_string_ = false;
  bool even_odd_ = false;
};

}  // namespace
}  // namespace LWPaths

LWPaths::Box ReadLWPaths(LWPaths::DataSource& source, LWPaths::Accumulator& accumulator, LWPaths::ErrorProcedure fail) {
  LWPaths::PathLineReader lines(source, fail);
  const LWPaths::Box box = LWPaths::HeaderReader(lines, fail).ReadBox();
  LWPaths::BodyReader body(accumulator, fail);
  // The trailer, the end of the text and the accumulator's wish to stop all leave the loop without
  // an error, and the box is answered in each case.
  while (!accumulator.ShouldStop()) {
    const auto line = lines.ReadLine();
    if (!line || !body.ScanLine(*line)) break;
  }
  return box;
}

bool ProbePathFile(LWPaths::DataSource& source, std::string_view marker, LWPaths::ErrorProcedure fail) {
  LWPaths::PathLineReader lines(source, fail);
  LWPaths::HeaderReader header(lines, fail);
  // Running out of text is an error here and not a `false`, because `ReadLine` fails. Behind the
  // end of the setup the next line that isn't empty decides.
  for (bool is_behind_header = false;;) {
    const std::string_view line = header.ReadLine();
    if (line.empty()) continue;  // also between a return and a line feed
    if (line.starts_with(marker)) return true;
    if (LWPaths::IsComment(line, LWPaths::kEndOfHeader)) {
      is_behind_header = true;
    } else if (is_behind_header || LWPaths::IsComment(line, LWPaths::kEndOfFile)) {
      return false;
    }
  }
}
