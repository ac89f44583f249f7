#include "foundation/files/unique_file.h"

#include <string>

#include "foundation/file_exceptions.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/text/native_text.h"

namespace {

constexpr int kMaxNumber = 999;

}  // namespace

UniqueFile CreateUniqueFile(const DirectoryPath& folder, std::string_view base, std::string_view extension) {
  std::string end = "." + std::string(extension);
  std::string_view start = TruncateNativeText(base, kMaxNameLength - end.size() - std::string_view("_999").size());
  const FilePath wanted(folder, base);  // what failures name
  for (int number = 0; number <= kMaxNumber; ++number) {
    FilePath path(folder, std::string(start) + (number > 0 ? "_" + std::to_string(number) : "") + end);
    try {
      return {path, WithFileErrors(FileUse::kWriting, wanted.GetText(),
                                   [&] { return platform::File::Create(path.GetText()); })};
    } catch (const DuplicateNameException&) {
      // Somebody has this name, perhaps since a moment ago: the next one.
    }
  }
  throw DuplicateNameException(wanted.GetUnicodePath());
}
