#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// The number of an interned text: equal texts have equal atoms for as long as the program runs. Atoms order by age, the
// first made first; dictionaries keep their entries in that order. May be made on any thread.
class Atom {
 public:
  constexpr Atom() = default;  // no atom
  Atom(const char* text);      // null gives no atom
  explicit Atom(std::string_view text);

  static constexpr Atom FromId(uint32_t id) {
    Atom atom;
    atom.id_ = id;
    return atom;
  }

  constexpr uint32_t GetId() const { return id_; }  // 0 for no atom
  constexpr explicit operator bool() const { return id_ != 0; }
  const std::string& GetText() const;  // lives for ever; empty for no atom

  friend constexpr auto operator<=>(const Atom&, const Atom&) = default;

 private:
  uint32_t id_ = 0;
};

template <>
struct std::hash<Atom> {
  size_t operator()(Atom atom) const noexcept { return atom.GetId(); }
};
