#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "host/file_saving.h"

struct WrittenFile {
  std::filesystem::path path;
  uintmax_t size;
  bool has_replaced = false;  // a file of before this run
};

// What is known about the files of a save.
struct SaveRules {
  // By the user in this run, or he was asked: then everything gives way but sources, other programs' notes, and what
  // lies behind a link. Elsewhere only earlier results do.
  bool is_place_named = false;
  bool is_image_folder_chosen = false;       // by the user: only then it may lie beside the folder of a save
  std::filesystem::path typed_name = {};     // of the page or the lone picture; empty where the plug-in's name holds
  std::filesystem::path reserved_file = {};  // that a recording keeps for another source
  std::vector<std::filesystem::path> followers = {};  // pictures whose results will lie beside them
};

std::string GetLowerExtension(const std::filesystem::path& file);  // with its dot
bool IsPageName(const std::filesystem::path& file);

// The name that the picture of a source usually gets.
std::filesystem::path NameResult(const std::filesystem::path& source, std::string_view extension);

// Files of the disk, whatever name leads to them.
class FileSet {
 public:
  void Add(const std::filesystem::path& file);  // nothing when there is none
  bool Contains(const std::filesystem::path& file) const;

 private:
  using FileID = std::pair<uint64_t, uint64_t>;  // device and number on it

  std::set<FileID> ids_;
  // Disks that ignore case may number a file anew while it isn't in use. By name in lower case.
  std::multimap<std::string, std::filesystem::path> paths_;
};

// The files of one run of the program.
class OutputFiles {
 public:
  explicit OutputFiles(const std::vector<std::filesystem::path>& sources) { AddSources(sources); }

  // Files that must stay as they are: pictures, and whatever else the run reads.
  void AddSources(const std::vector<std::filesystem::path>& sources);

  bool IsSource(const std::filesystem::path& path) const { return sources_.Contains(path); }

  // Throws a Failure for what a save that the user is asked about may not write: over a source, over a file behind a
  // link that is no earlier result, over an .xmp file in which another program keeps the user's work on a picture, and
  // where a follower's result would replace a source.
  void RequireMayWrite(const std::filesystem::path& target, const SaveRules& rules) const;

  bool IsResult(const std::filesystem::path& path) const { return written_.Contains(path); }

  // Moves all staged files into the folder, over older ones as the rules allow, or none of them and throws a Failure.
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
