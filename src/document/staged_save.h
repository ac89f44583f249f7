#pragma once

#include "api/save_procedures.h"
#include "foundation/files/file_path.h"
#include "foundation/text/string_key.h"

// A save whose files the editor puts in their places, all or none. They are written into a folder that stands in for
// the real one, and dropped unless Commit() is called. What the editor refuses is raised with its reason.
class StagedSave {
 public:
  StagedSave(const VDSaveProcs& editor, const DirectoryPath& folder);
  ~StagedSave();
  StagedSave(const StagedSave&) = delete;
  StagedSave& operator=(const StagedSave&) = delete;

  const DirectoryPath& GetStandIn() const { return stand_in_; }
  // For the message of a failure: the user knows the files by the places that they were meant for.
  NanoTrellis::StringKey WithRealPaths(NanoTrellis::StringKey message) const;
  void Commit();

 private:
  const VDSaveProcs& editor_;
  const DirectoryPath folder_;
  DirectoryPath stand_in_;
  bool finished_ = false;
};

// False for a file that the editor keeps, as it does with its documents, and where it takes no new one.
bool EditorLetsWrite(const VDSaveProcs& editor, const FilePath& file);

// Raises the refusal that a save of this file would end with.
void RequireEditorLetsWrite(const VDSaveProcs& editor, const FilePath& file);
