#include "host/documents/stored_background.h"

#include "host/actions/action_descriptor.h"
#include "host/actions/string_ids.h"
#include "platform/picture_files.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kBackground = "HTMLBackgroundSettings", kPath = "BackgroundImagePath";

template <typename T>
T Get(const EditorDescriptor& settings, std::string_view name) {
  return settings.Get<T>(CodeOfName(name));
}

bool LiesIn(const fs::path& folder, const fs::path& file) {
  const fs::path way = fs::weakly_canonical(file).lexically_relative(fs::weakly_canonical(folder));
  return !way.empty() && *way.begin() != "..";
}

}  // namespace

std::string GetBackgroundImage(std::span<const uint8_t> output_record) {
  try {
    const auto background = Get<EditorDescriptor>(ReadDescriptor(output_record), kBackground);
    return Get<bool>(background, "UseImageAsBackground") ? "" : Get<std::string>(background, kPath);
  } catch (const Failure&) {  // then the plug-in finds none either
    return "";
  }
}

void TakeOutForeignBackground(Document& document, const fs::path& folder) {
  const auto found = document.records.find(kOutputRecord);
  if (found == document.records.end() || found->second.empty()) return;
  Bytes& record = found->second[0];
  try {
    EditorDescriptor settings = ReadDescriptor(record);
    if (settings.Find(CodeOfName(kBackground)) == nullptr) return;
    auto background = Get<EditorDescriptor>(settings, kBackground);
    const auto path = Get<std::string>(background, kPath);
    const fs::path here = fs::current_path();                // `folder` is empty for a document in it
    const fs::path file = (here / path).lexically_normal();  // as the plug-in reads it
    const bool is_foreign = !path.empty() && platform::IsPictureFile(file) && !LiesIn(here / folder, file);
    if (is_foreign)
      document.warnings.push_back("the picture behind the page lies outside the document's folder and is left out: " +
                                  path + " (--background-image takes it)");
    if (is_foreign || path.empty()) background.Remove(CodeOfName(kPath));
    settings.Put(CodeOfName(kBackground), std::move(background));
    record = WriteDescriptor(settings);  // says each thing once, whatever it said before
  } catch (const Failure&) {
    document.records.erase(found);
    document.warnings.push_back("its output settings are damaged and left out");
  }
}
