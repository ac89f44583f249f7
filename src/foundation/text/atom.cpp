#include "foundation/text/atom.h"

#include <deque>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace {

// These are there before any other, so that their order is the same in every run.
constexpr const char* kFirstTexts[] = {"r", "g", "b", "color"};

class AtomTable {
 public:
  AtomTable() {
    for (const char* text : kFirstTexts) Intern(text);
  }

  uint32_t Intern(std::string_view text) {
    {
      std::shared_lock lock(mutex_);
      if (auto found = ids_.find(text); found != ids_.end()) return found->second;
    }
    std::unique_lock lock(mutex_);
    if (auto found = ids_.find(text); found != ids_.end()) return found->second;
    const std::string& stored = texts_.emplace_back(text);
    return ids_[stored] = uint32_t(texts_.size() - 1);
  }

  const std::string& GetText(uint32_t id) const {
    std::shared_lock lock(mutex_);
    return texts_.at(id);
  }

 private:
  mutable std::shared_mutex mutex_;
  std::deque<std::string> texts_{std::string()};  // its elements never move; the first stands for no atom
  std::unordered_map<std::string_view, uint32_t> ids_;
};

// Made by the first atom, whichever global object that belongs to, and never destroyed.
AtomTable& GetAtomTable() {
  static auto* const table = new AtomTable;
  return *table;
}

}  // namespace

Atom::Atom(const char* text) : id_(text ? GetAtomTable().Intern(text) : 0) {}
Atom::Atom(std::string_view text) : id_(GetAtomTable().Intern(text)) {}
const std::string& Atom::GetText() const { return GetAtomTable().GetText(id_); }
