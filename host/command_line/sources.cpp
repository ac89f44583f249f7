#include "host/command_line/sources.h"

#include <string.h>

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <string_view>

#include "host/actions/term_values.h"
#include "host/documents/document_file.h"
#include "host/earlier_results.h"
#include "host/failure.h"
#include "host/output_files.h"

namespace fs = std::filesystem;

namespace {

// Whether it is called like a picture that can be opened.
bool IsPicture(const fs::path& file) {
  const std::string_view format = GetFormatOfExtension(GetLowerExtension(file));
  return format == "png" || format == "jpeg";
}

bool IsOtherPicture(const fs::path& file) {
  constexpr std::string_view kExtensions[] = {".gif", ".tif", ".tiff", ".bmp", ".webp", ".avif", ".heic"};
  return std::ranges::count(kExtensions, GetLowerExtension(file)) > 0;
}

bool IsFolder(const fs::path& path) {
  std::error_code ignored;
  return fs::is_directory(path, ignored);
}

std::vector<fs::path> ListVisibleFiles(const fs::path& folder, bool (*is_wanted)(const fs::path&)) {
  std::vector<fs::path> files;
  std::error_code ignored;  // what can't be a source is told when it is opened
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    if (entry.is_regular_file(ignored) && !entry.path().filename().native().starts_with('.') && is_wanted(entry.path()))
      files.push_back(entry.path());
  return files;
}

// Throws when the folder holds none, or is closed.
std::vector<fs::path> ListPicturesIn(const fs::path& folder) {
  std::vector<fs::path> files = ListVisibleFiles(folder, IsPicture);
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
    const auto own = std::partition(files.begin(), files.end(), std::not_fn(BeginsAsOurPicture));
    if (own != files.begin()) results.insert(own, files.end());
  }
  std::error_code no_file;
  for (const fs::path& picture : pictures)
    if (results.size() + 1 < pictures.size() && fs::equivalent(picture, destination, no_file) &&
        BeginsAsOurPicture(picture))
      results.insert(picture);
  return results;
}

// Neither results, nor what is called like one of `pictures`: it is the same in another format.
std::set<fs::path> FindOthers(const fs::path& folder, const std::vector<fs::path>& pictures,
                              const fs::path& destination) {
  std::set<fs::path> names, others;
  for (const fs::path& picture : pictures) names.insert(NameResult(picture, ""));
  std::error_code no_file;
  for (const fs::path& file : ListVisibleFiles(folder, IsOtherPicture))
    if (!names.contains(NameResult(file, "")) && !fs::equivalent(file, destination, no_file) &&
        !IsEarlierResult(file, false))
      others.insert(file);
  return others;
}

void AddFolder(const fs::path& folder, const fs::path& destination, SourceList& list) {
  const std::vector<fs::path> pictures = ListPicturesIn(folder);
  std::set<fs::path> results = FindResults(pictures, destination);
  std::ranges::copy_if(pictures, std::back_inserter(list.files),
                       [&](const fs::path& picture) { return !results.contains(picture); });
  list.results.merge(results);
  list.others.merge(FindOthers(folder, pictures, destination));
}

// The folders that are left in the list are those whose pictures can't be listed.
void RefuseFolder(const fs::path& source) {
  if (IsFolder(source)) ListPicturesIn(source);
}

}  // namespace

SourceList ExpandFolders(const std::vector<fs::path>& sources, const fs::path& destination) {
  SourceList list;
  for (const fs::path& source : sources) {
    try {
      IsFolder(source) ? AddFolder(source, destination, list) : list.files.push_back(source);
    } catch (const std::runtime_error&) {
      list.files.push_back(source);
    }
  }
  return list;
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

Document OpenDocument(const std::vector<fs::path>& sources, DeepColors deep_colors) {
  std::ranges::for_each(sources, RefuseFolder);
  if (sources.size() > 1) return MakeAnimation(sources, deep_colors);
  return IsDocumentFile(sources[0]) ? ReadDocumentFile(sources[0], deep_colors) : MakeDocument(sources[0], deep_colors);
}
