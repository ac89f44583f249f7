/*
 * Makes names unique in repeated passes: each names everything afresh and marks what clashes for a
 * number, until a pass finds no clash.
 */
#include "export/plan/file_name_clashes.h"

#include <map>

#include "foundation/file_exceptions.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"

namespace {

constexpr int kMaxPasses = 999;

}  // namespace

std::u16string GetNameInLowerCase(const FilePath& path) { return ToLowerString(NativeToWString(path.GetName())); }

std::vector<int> NumberEqualNames(size_t count,
                                  const std::function<std::u16string(size_t index, int number)>& make_name,
                                  const std::set<std::u16string>& taken, int first_number) {
  std::vector<bool> is_numbered(count);
  for (int pass = 0; pass < kMaxPasses; ++pass) {
    std::vector<int> numbers(count);
    std::map<std::u16string, size_t> given;
    bool clash = false, progress = false;
    for (size_t i = 0; i < count; ++i) {
      // Three things called "a" get 0, 2 and 3 when counting starts at 1, because the number
      // follows from the index.
      if (is_numbered[i]) numbers[i] = first_number + int(i);
      const auto [holder, is_new] = given.emplace(make_name(i, numbers[i]), i);
      if (is_new && !taken.contains(holder->first)) continue;
      clash = true;
      // A numbered name that clashes all the same has the earlier holder numbered, too.
      const size_t next = is_numbered[i] ? holder->second : i;
      progress |= !is_numbered[next];
      is_numbered[next] = true;
    }
    if (!clash) return numbers;
    // All that clash have numbers already, so only other numbers can help; the next pass shifts
    // them all by one.
    if (!progress) ++first_number;
  }
  throw DuplicateNameException();
}
