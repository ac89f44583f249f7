#include "foundation/files/unique_file.h"

#include <algorithm>

#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_system.h"
#include "foundation/random.h"
#include "foundation/text/native_text.h"

namespace {

constexpr int kMaxNumber = 999;
constexpr int kMaxDigits = 3;

std::string MakeCandidate(std::string_view base, std::string_view extension, int number, int least_digits) {
  if (extension.starts_with('.')) extension.remove_prefix(1);
  const std::string end = "." + std::string(extension.empty() ? "tmp" : extension);
  std::string name = SanitizeName(base, end.size() + kMaxDigits);
  name.erase(name.find_last_not_of(' ') + 1);
  if (number == 0) return name + end;
  const std::string digits = std::to_string(number);
  const int zeros = std::max(0, std::min(least_digits, kMaxDigits) - int(digits.size()));
  return name + (name.empty() ? "" : "_") + std::string(size_t(zeros), '0') + digits + end;
}

}  // namespace

std::string MakeUniqueFileName(const DirectoryPath& folder, std::string_view base, std::string_view extension,
                               int least_digits) {
  for (int number = 0; number <= kMaxNumber; ++number) {
    const FilePath path(folder, MakeCandidate(base, extension, number, least_digits));
    if (!Exists(path) && !IsShortcutFile(path)) return path.GetName();
  }
  throw DuplicateNameException();
}

UniqueFile CreateUniqueFile(const DirectoryPath& folder, std::string_view base, std::string_view extension) {
  const std::string wanted = folder.GetText() + std::string(base);  // what failures name
  for (int number = 0; number <= kMaxNumber; ++number) {
    const FilePath path(folder, MakeCandidate(base, extension, number, 1));
    try {
      return {path, WithFileErrors(FileUse::kWriting, wanted, [&] { return platform::File::Create(path.GetText()); })};
    } catch (const DuplicateNameException&) {
      // Somebody has this name, perhaps since a moment ago: the next one.
    }
  }
  throw DuplicateNameException(UnicodeStringFromNative(wanted));
}

std::string MakeRandomLetters() {
  std::string letters(4, 'a');
  for (char& letter : letters) letter += char(GetProcessRandom().NextBelow(26));
  return letters;
}
