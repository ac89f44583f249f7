#pragma once

#include <string>
#include <vector>

#include "foundation/files/file_path.h"
#include "webdoc/output/output_settings.h"

// Where the images of a page go: the folder that the saving settings name, seen from the page's own. The text comes out
// of the document, so it can't lead higher than to the neighbours of the page's folder.
class OutputFolder {
 public:
  // `use_image_folder` is off for a single image without a page: it goes beside where the page would be.
  OutputFolder(const DirectoryPath& page_folder, const FileSavingSettings& settings, bool use_image_folder);

  const DirectoryPath& GetPath() const { return path_; }
  const std::u16string& GetURLPrefix() const { return url_prefix_; }  // "images/", or nothing

  // The same for a page in another folder.
  OutputFolder SeenFrom(const DirectoryPath& page_folder) const { return OutputFolder(page_folder, text_); }

  // Makes what is missing. A file in its way raises DuplicateNameException.
  void Create() const;

 private:
  OutputFolder(const DirectoryPath& page_folder, std::string text);

  std::string text_;
  DirectoryPath base_;
  std::vector<std::string> parts_;
  DirectoryPath path_;
  std::u16string url_prefix_;
};
