/*
 * Finds the string file, loads it or the built-in texts into the shared dictionary, and remembers
 * the request for a later reload. One mutex is held through the whole load and guards the
 * remembered request and the flag. Once something has been loaded, an ordinary call only changes
 * what "reinit" will read.
 */
#include "framework/core/texts/string_file.h"

#include <filesystem>
#include <mutex>

#include "foundation/exceptions.h"
#include "foundation/files/file_system.h"
#include "framework/core/texts/string_dictionary.h"

namespace {

constexpr char kSharedFileName[] = "Nq12508.dat";
constexpr char kReloadName[] = "reinit";

struct Source {
  std::string file_name;
  std::string folder;
  std::span<const uint8_t> built_in;
};

void Load(const Source& source) {
  const std::string path = FindStringDictionaryFile(source.file_name, source.folder);
  if (path.empty()) return GetStringDictionary().AddFile(source.built_in);
  try {
    // A file that is found but can't be read doesn't lead back to the built-in texts.
    GetStringDictionary().AddFile(ReadWholeFile(MakeAbsoluteFilePath(path)));
  } catch (const NanoTrellis::BaseException&) {  // English texts are better than no export
  }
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
  static std::mutex mutex;
  static Source last;
  static bool loaded = false;

  const std::lock_guard lock(mutex);
  if (file_name == kReloadName) {
    // The dictionary keeps the first text of a key, so without this the old texts would win over
    // the reloaded ones.
    GetStringDictionary().Clear();
  } else {
    // Stored before the early return: after a load of A and a request for B, "reinit" reads B.
    last = {file_name, application_folder, built_in};
    if (loaded) return;
  }
  // Set for a reload as well, so an ordinary call after a first "reinit" is only remembered.
  loaded = true;
  Load(last);
}
