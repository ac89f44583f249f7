/*
 * Resolves the folder text of the settings into a list of parts, from which the path and the
 * matching URL prefix are built side by side. The constructors only work out the place; Create
 * later walks the same parts from base_ to make the folders on disk.
 */
#include "export/plan/output_folder.h"

#include <string_view>

#include "foundation/file_exceptions.h"
#include "foundation/files/file_system.h"
#include "foundation/text/unicode_string.h"
#include "html/text/output_paths.h"
#include "platform/text/text_cutting.h"

OutputFolder::OutputFolder(const DirectoryPath& page_folder, const FileSavingSettings& settings, bool use_image_folder)
    : OutputFolder(page_folder,
                   use_image_folder ? NanoTrellis::UTF16ToUTF8(MakeImageFolderURL(settings)) : std::string()) {}

OutputFolder::OutputFolder(const DirectoryPath& page_folder, std::string text)
    : text_(std::move(text)), base_(page_folder) {
  bool above = false;
  for (std::string_view rest = text_; !rest.empty();) {
    const std::string_view part = platform::TakeUpTo(rest, '/');
    if (part.empty() || part == ".") continue;
    if (part != "..") {
      parts_.emplace_back(part);
    } else if (!parts_.empty()) {
      // Cancels the part before it, so "a/../b" leaves only "b".
      parts_.pop_back();
    } else if (!above && !base_.IsRoot()) {
      // Happens once at most: seen from /site/pages, "../../x" moves base_ to /site, ignores the
      // second step up, and gives /site/x and "../x/".
      above = true;
      base_ = base_.GetParentDirectory();
    }
  }
  path_ = base_;
  if (above) url_prefix_ = u"../";
  for (const std::string& part : parts_) {
    path_ = DirectoryPath(path_, part);
    url_prefix_ += NanoTrellis::UTF8ToUTF16(part) + u'/';
  }
}

void OutputFolder::Create() const {
  DirectoryPath folder = base_;
  for (const std::string& part : parts_) {
    if (!ContainsEntry(folder, part)) {
      folder = CreateFolder(folder, part);
    } else if (FindEntry(folder, part).IsFolder()) {
      folder = DirectoryPath(folder, part);
    } else {
      throw DuplicateNameException(FilePath(folder, part).GetUnicodePath());
    }
  }
}
