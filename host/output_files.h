#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/file_saving.h"

struct WrittenFile {
  std::filesystem::path path;
  uintmax_t size;
  bool has_replaced = false;  // a file of before this run
};

// What is known about the files of a save.
struct SaveRules {
  bool is_place_named = false;               // by --out in this run, or the user was asked
  bool is_image_folder_chosen = false;       // by the user: only then it may lie beside the folder of a save
  std::filesystem::path typed_name = {};     // of the page or the lone picture; empty where the plug-in's name holds
  std::filesystem::path reserved_file = {};  // that a recording keeps for another source
  std::vector<std::filesystem::path> followers = {};  // pictures whose results will lie beside them
};

std::string GetLowerExtension(const std::filesystem::path& file);  // with its dot
bool IsPageName(const std::filesystem::path& file);

// The name that the picture of a source usually gets.
std::filesystem::path NameResult(const std::filesystem::path& source, std::string_view extension);

// Files of the disk, whatever name leads to them. A file is what lies at its place now: editors save it anew under
// another number, and disks give its old one to the next file.
class FileSet {
 public:
  void Add(const std::filesystem::path& file);  // nothing when there is none
  bool Contains(const std::filesystem::path& file) const;

 private:
  // By what names of one file can share. As paths, the places of thousands of files would take megabytes.
  std::multimap<std::u16string, std::string> places_;
};

// The files of one run of the program. Where the user has named the place everything gives way to them. Everywhere else
// a file stays unless it is an earlier result that nobody has changed, or holds the same already. Sources always stay,
// and so do other programs' notes on pictures, and what lies behind a link and isn't an earlier result.
class OutputFiles {
 public:
  explicit OutputFiles(const std::vector<std::filesystem::path>& sources) { AddSources(sources); }

  // Files that must stay as they are: pictures, and whatever else the run reads.
  void AddSources(const std::vector<std::filesystem::path>& sources);

  bool IsSource(const std::filesystem::path& path) const { return sources_.Contains(path); }

  // Throws a Failure for a file that can't be replaced whatever the user says, and where a follower's result would
  // replace a source.
  void RequireMayWrite(const std::filesystem::path& target, const SaveRules& rules) const;

  bool IsResult(const std::filesystem::path& path) const { return written_.Contains(path); }

  // Moves all staged files into the folder, or none of them and throws a Failure.
  // No file may replace a different one that this run has written, nor lie outside the folder unless the user has
  // chosen such an image folder: a document may come from anybody.
  std::vector<WrittenFile> Accept(StagingFolder& staging, const std::filesystem::path& folder, const SaveRules& rules);

 private:
  // Why a file can't be replaced and what to do, for the end of a sentence; empty when it can.
  std::string FindReasonToStay(const std::filesystem::path& target, bool is_behind_link, const SaveRules& rules) const;

  FileSet sources_;
  FileSet written_;
  std::set<std::filesystem::path> tidied_folders_;
};
