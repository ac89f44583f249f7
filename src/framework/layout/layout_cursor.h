#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// A place in a layout text, and its tokens. Each operation passes over blanks first, and reads nothing when what it
// asks for doesn't stand there. A copy is a place to look ahead from, or to come back to.
class LayoutCursor {
 public:
  explicit LayoutCursor(std::string_view text) : rest_(text) {}

  bool AtEnd();
  bool Accept(std::string_view token);
  bool IsAtOneOf(std::string_view characters);

  std::string_view ReadIdentifier();           // empty when there is none
  std::optional<int32_t> ReadNumber();         // decimal digits; wraps at 32 bits
  std::optional<std::string_view> ReadText();  // between apostrophes, without escapes

  // Surrounds whatever reads itself again. Fails with std::logic_error long before the stack would end.
  class Nesting {
   public:
    explicit Nesting(LayoutCursor& cursor);
    ~Nesting() { --cursor_.depth_; }
    Nesting(const Nesting&) = delete;
    Nesting& operator=(const Nesting&) = delete;

   private:
    LayoutCursor& cursor_;
  };

  // Runs `read`, and comes back to this place when its answer says that it failed.
  template <class Read>
  auto Attempt(const Read& read) {
    const std::string_view start = rest_;
    auto result = read();
    if (!result) rest_ = start;
    return result;
  }

 private:
  void SkipBlanks();
  std::string_view Take(size_t count);

  std::string_view rest_;
  int depth_ = 0;
};

inline constexpr std::string_view kLayoutBlanks = " \t\n\v\f\r";
