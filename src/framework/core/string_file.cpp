/*
 * Picks a string file for the application and feeds it to the string dictionary, or the built-in
 * bytes when no file is found. Once a load has succeeded, later calls do nothing, whatever they
 * ask for.
 */
#include "framework/core/string_file.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <mutex>
#include <vector>

#include "framework/core/string_dictionary.h"

namespace {

constexpr char kSharedFileName[] = "Nq12508.dat";

std::vector<uint8_t> ReadFile(const std::string& path) {
  // Binary mode keeps line ends and UTF-16 units as they are in the file.
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

std::string FindStringDictionaryFile(const std::string& file_name, const std::string& application_folder) {
  using std::filesystem::path;
  // With an error code the checks below don't throw; a path that can't be examined counts as
  // absent.
  std::error_code no_matter;
  path folder = application_folder;
  path required = folder / "Required";
  path inner = std::filesystem::exists(required, no_matter) ? required : folder;
  for (const path& candidate : {folder / file_name, required / file_name,
                                inner / path(file_name).replace_extension(".dat"), inner / kSharedFileName}) {
    if (std::filesystem::is_regular_file(candidate, no_matter)) return candidate;
  }
  return {};
}

void LoadStringDictionary(const std::string& file_name, const std::string& application_folder,
                          std::span<const uint8_t> built_in) {
  static std::once_flag loaded;
  // Other threads wait here until the load ends; if it throws, the next call tries again.
  std::call_once(loaded, [&] {
    std::string path = FindStringDictionaryFile(file_name, application_folder);
    if (path.empty()) {
      GetStringDictionary().AddFile(built_in);
    } else {
      GetStringDictionary().AddFile(ReadFile(path));
    }
  });
}
