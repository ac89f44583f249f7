#include "host/command_line/destination.h"

#include <algorithm>

#include "host/actions/term_values.h"
#include "host/file_bytes.h"
#include "platform/text/ascii.h"

namespace fs = std::filesystem;

namespace {

bool IsResultName(const fs::path& name) {
  return IsPageName(name) || !GetFormatOfExtension(GetLowerExtension(name)).empty();
}

std::string GetFirstWord(const std::string& text) {
  return {text.begin(), std::ranges::find_if_not(text, platform::IsASCIILetterOrDigit)};
}

// Files that we don't write, and what scripts call unfinished ones: "photo.jpg.tmp", "photo.jpg~".
bool IsOtherFileName(const std::string& name) {
  constexpr std::string_view kExtensions[] = {".webp", ".avif", ".bmp", ".tif", ".tiff",
                                              ".heic", ".svg",  ".ico", ".jxl", ".apng"};
  constexpr std::string_view kLastExtensions[] = {".pdf", ".php", ".xhtml", ".part"};  // "www.php.net" is a folder
  if (std::ranges::count(kLastExtensions, GetLowerExtension(name)) > 0) return true;
  for (size_t dot = name.find('.'); dot != name.npos; dot = name.find('.', dot + 1)) {
    const fs::path file = fs::path("x").replace_extension(GetFirstWord(name.substr(dot + 1)));
    if (IsResultName(file) || std::ranges::count(kExtensions, GetLowerExtension(file)) > 0) return true;
  }
  return false;
}

// Whether it names a page or a picture, and not a folder. `said_by` is what gives it.
bool IsFileName(const fs::path& destination, const std::string& said_by) {
  std::error_code no_file;  // as for a name that is too long
  if (!destination.has_filename() || fs::is_directory(destination, no_file)) return false;
  if (IsResultName(destination)) return true;
  if (destination == "-" || IsOtherFileName(destination.filename()))
    throw UsageError(said_by + " takes a folder or the name of a GIF, JPEG, PNG, WBMP or HTML file, not '" +
                     destination.string() + "' (a folder would be '" + destination.string() + "/')");
  return false;
}

// Behind a link, ".." leads elsewhere than it reads.
fs::path ResolveStepsBack(const fs::path& folder) {
  if (std::find(folder.begin(), folder.end(), "..") == folder.end()) return folder;
  const fs::path real = fs::weakly_canonical(folder);
  if (real == fs::weakly_canonical(folder.lexically_normal())) return folder.lexically_normal();
  return folder.is_relative() ? fs::proximate(real) : real;
}

void FitPage(ExportRequest& request, bool is_asked) {
  ExportSettings& settings = request.settings;
  settings.Suggest(kVDKeySaveHTML, "yes");
  if (settings.WritesFiles() && !settings.WritesPage()) {
    if (is_asked) throw UsageError("--out takes no name of a page with --no-html: '" + request.file_name + "'");
    return request.file_name.clear();  // or a picture would replace the page
  }
  request.page_extension = GetLowerExtension(request.file_name).substr(1);
  const std::string_view chosen = request.output.Find("page-extension");
  if (is_asked && !chosen.empty() && chosen != request.page_extension)
    throw UsageError("--page-extension doesn't fit the name '" + request.file_name + "'");
}

// The end of a picture's name says what is in it.
void FitFormat(ExportRequest& request, bool is_asked) {
  const std::string_view format_of_name = GetFormatOfExtension(GetLowerExtension(request.file_name));
  if (is_asked)
    request.settings.PreferFormat(format_of_name);
  else if (request.settings.CanBe(format_of_name))
    request.settings.Suggest(kVDKeyFormat, format_of_name);
  const std::string extension(request.settings.GetExtension());
  if (extension.empty() || GetFormatOfExtension(extension) == format_of_name) return;
  if (is_asked)
    throw UsageError("--out takes a name that ends in " + extension + " for this format, not '" + request.file_name +
                     "'");
  request.file_name = fs::path(request.file_name).replace_extension(extension);
}

void MakeFolder(const fs::path& folder) {
  std::error_code error, no_file;
  fs::create_directories(folder, error);
  if (!fs::is_directory(folder, no_file))
    throw Failure(folder.string() + ": the folder can't be made: " + SystemReason(error));
}

std::string NameRecordedPlace(const ExportRequest& request) { return request.replay.string() + ": destination"; }

}  // namespace

fs::path GetDestination(const ExportRequest& request) {
  const fs::path recorded = request.settings.GetRecordedDestination();
  if (request.out.empty()) return recorded;
  const bool keeps_name = !request.settings.GetDestinationOwner().empty() && !IsFileName(request.out, "--out") &&
                          IsFileName(recorded, NameRecordedPlace(request));
  return keeps_name ? request.out / recorded.filename() : request.out;
}

void ChooseDestination(ExportRequest& request, bool has_several_documents) {
  const fs::path destination = GetDestination(request);
  if (destination.empty()) return;
  const bool is_asked = destination == request.out;
  const bool is_file = IsFileName(destination, is_asked ? "--out" : NameRecordedPlace(request));
  if (is_file && is_asked && has_several_documents)
    throw UsageError("--out needs a folder for several pictures, not the file '" + destination.string() + "'");
  const bool ends_in_folder = is_file || !destination.has_filename();
  request.folder = ResolveStepsBack(ends_in_folder ? destination.parent_path() : destination);
  if (request.folder.empty()) request.folder = ".";
  if (!is_file) return;
  request.file_name = destination.filename();
  const bool is_page = IsPageName(destination);
  ExportSettings& settings = request.settings;
  // A name that was asked for goes before what a recording says.
  if (is_asked && settings.GetAsked().Find(kVDKeySaveHTML) == nullptr && settings.WritesPage() != is_page)
    settings.Ask(*FindTerm(kVDKeySaveHTML), is_page);
  is_page ? FitPage(request, is_asked) : FitFormat(request, is_asked);
  if (!is_asked && !request.file_name.empty()) request.name_owner = settings.GetDestinationOwner();
  if (has_several_documents && request.name_owner.empty()) request.file_name.clear();  // it suits one document only
}

void PrepareFolder(const CommandLine& command) {
  const fs::path& folder = command.request.folder;
  if (!command.request.out.empty() || folder.is_relative()) {
    MakeFolder(folder);
  } else if (!fs::is_directory(folder)) {
    throw Failure(folder.string() + ": the folder of the recorded export is gone: choose another with --out");
  }
  const fs::path record_folder = command.record.parent_path();
  if (!record_folder.empty() && !fs::is_directory(record_folder))
    throw Failure(record_folder.string() + ": there is no such folder for --record");
}
