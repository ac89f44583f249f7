#include "host/documents/stored_background.h"

#include "host/actions/action_descriptor.h"
#include "host/actions/string_ids.h"
#include "platform/picture_files.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kBackground = "HTMLBackgroundSettings", kPath = "BackgroundImagePath";

// How a document's file names a picture: by the way from the document, so that both can be moved.
constexpr std::string_view kWay = "file:";

// `folder` is empty for a document in the current one.
fs::path GetWay(const fs::path& folder, const fs::path& file) {
  return fs::weakly_canonical(file).lexically_relative(fs::weakly_canonical(fs::current_path() / folder));
}

// What doesn't lead to a picture may still be an address on a server, like "/img/paper.png".
bool IsPathOfThisComputer(const fs::path& path) {
  std::error_code ignored;
  const fs::path inside = path.relative_path();
  return path.is_absolute() && !inside.empty() && fs::is_directory("/" / *inside.begin(), ignored);
}

}  // namespace

void FindBackground(Document& document, const fs::path& folder) {
  const auto found = document.records.find(kOutputRecord);
  if (found == document.records.end() || found->second.empty()) return;
  Bytes& record = found->second[0];
  try {
    EditorDescriptor settings = ReadDescriptor(record);
    if (settings.Find(CodeOfName(kBackground)) == nullptr) return;
    auto background = settings.Get<EditorDescriptor>(CodeOfName(kBackground));
    auto path = background.Get<std::string>(CodeOfName(kPath));
    const bool is_way = path.starts_with(kWay) && !path.starts_with("file:/");
    if (is_way) path = (fs::current_path() / folder / path.substr(kWay.size())).lexically_normal();
    const fs::path file = (fs::current_path() / path).lexically_normal();  // as the plug-in reads it
    const char* problem = nullptr;
    if (platform::IsPictureFile(file)) {
      if (*GetWay(folder, file).begin() == "..") problem = "lies outside the document's folder";
    } else if (is_way || IsPathOfThisComputer(path)) {
      problem = "is gone";
    }
    if (problem != nullptr)
      document.warnings.push_back("the picture behind the page " + std::string(problem) + " and is left out: " + path +
                                  " (--background-image takes it)");
    background.Put(CodeOfName(kPath), path);
    if (problem != nullptr || path.empty()) background.Remove(CodeOfName(kPath));
    settings.Put(CodeOfName(kBackground), std::move(background));
    record = WriteDescriptor(settings);  // says each thing once, whatever it said before
  } catch (const Failure&) {
    document.records.erase(found);
    document.warnings.push_back("its output settings are damaged and left out");
  }
}

Bytes TellWayToBackground(const Bytes& output_record, const fs::path& folder) {
  try {
    EditorDescriptor settings = ReadDescriptor(output_record);
    auto background = settings.Get<EditorDescriptor>(CodeOfName(kBackground));
    const fs::path file = fs::current_path() / background.Get<std::string>(CodeOfName(kPath));
    if (!platform::IsPictureFile(file)) return output_record;
    background.Put(CodeOfName(kPath), std::string(kWay) + GetWay(folder, file).string());
    settings.Put(CodeOfName(kBackground), std::move(background));
    return WriteDescriptor(settings);
  } catch (const std::runtime_error&) {  // is told when the document is opened
    return output_record;
  }
}
