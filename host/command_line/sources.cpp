#include "host/command_line/sources.h"

#include <string.h>

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

#include "host/documents/document_file.h"
#include "host/earlier_results.h"
#include "host/failure.h"
#include "host/output_files.h"

namespace fs = std::filesystem;

namespace {

bool IsVisiblePicture(const fs::path& file) {
  const std::string extension = GetLowerExtension(file);
  return (extension == ".png" || extension == ".jpg" || extension == ".jpeg") &&
         !file.filename().native().starts_with('.');
}

bool IsFolder(const fs::path& path) {
  std::error_code ignored;
  return fs::is_directory(path, ignored);
}

// Throws when the folder holds none, or is closed.
std::vector<fs::path> ListPicturesIn(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code ignored;  // what can't be a source is told when it is opened
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    if (entry.is_regular_file(ignored) && IsVisiblePicture(entry.path())) files.push_back(entry.path());
  if (files.empty()) throw Failure(folder.string() + ": there are no PNG or JPEG pictures in this folder");
  // "frame-2" comes before "frame-10".
  std::ranges::sort(files, [](const fs::path& a, const fs::path& b) { return strverscmp(a.c_str(), b.c_str()) < 0; });
  return files;
}

// Results that lie beside their sources, and would be exported over and over again.
std::set<fs::path> FindResults(const std::vector<fs::path>& pictures, const fs::path& destination) {
  std::map<fs::path, std::vector<fs::path>> by_name;
  for (const fs::path& picture : pictures) by_name[NameResult(picture, "")].push_back(picture);
  std::set<fs::path> results;
  for (auto& [name, files] : by_name) {
    if (files.size() == 1) continue;
    const auto own = std::ranges::partition(files, std::not_fn(BeginsAsOurPicture));
    if (own.begin() != files.begin()) results.insert(own.begin(), own.end());
  }
  std::error_code no_file;
  for (const fs::path& picture : pictures)
    if (results.size() + 1 < pictures.size() && fs::equivalent(picture, destination, no_file) &&
        BeginsAsOurPicture(picture))
      results.insert(picture);
  return results;
}

// The folders that are left in the list are those whose pictures can't be listed.
void RefuseFolder(const fs::path& source) {
  if (IsFolder(source)) ListPicturesIn(source);
}

}  // namespace

std::vector<fs::path> ExpandFolders(const std::vector<fs::path>& sources, const fs::path& destination,
                                    std::set<fs::path>& left_out) {
  std::vector<fs::path> files;
  for (const fs::path& source : sources) {
    try {
      std::vector<fs::path> pictures = IsFolder(source) ? ListPicturesIn(source) : std::vector{source};
      std::set<fs::path> results = FindResults(pictures, destination);
      std::erase_if(pictures, [&](const fs::path& picture) { return results.contains(picture); });
      std::ranges::move(pictures, std::back_inserter(files));
      left_out.merge(results);
    } catch (const std::runtime_error&) {
      files.push_back(source);
    }
  }
  return files;
}

std::vector<fs::path> ListAllSources(const std::vector<fs::path>& sources) {
  std::vector<fs::path> all;
  for (const fs::path& source : sources) {
    if (IsDocumentFile(source)) {
      std::ranges::move(ListDocumentSources(source), std::back_inserter(all));
    } else {
      all.push_back(source);
    }
  }
  return all;
}

Document OpenSource(const fs::path& source, DeepColors deep_colors) {
  RefuseFolder(source);
  return IsDocumentFile(source) ? ReadDocumentFile(source, deep_colors) : MakeDocument(source, deep_colors);
}

Document OpenAnimation(const std::vector<fs::path>& sources, DeepColors deep_colors) {
  std::ranges::for_each(sources, RefuseFolder);
  return MakeAnimation(sources, deep_colors);
}
