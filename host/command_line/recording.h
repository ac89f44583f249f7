// What --record writes.
#pragma once

#include <iosfwd>

#include "host/command_line/command_line.h"
#include "host/export/window_run.h"

// The plug-in records the settings of one slice, and the first document stands for all of a run. Where its slices or
// the documents have different ones, the recording holds only what was asked for, and the user is told. What was chosen
// in the window stays in any case.
class Recording {
 public:
  // All three must outlive it.
  Recording(const CommandLine& command, const OutputFiles& output, std::ostream& errors)
      : command_(command), output_(output), errors_(errors) {}

  void AddWindow(const Document& document, const DocumentRequest& request, const WindowResult& result);
  void Add(const Document& document, const DocumentRequest& request, const ExportResult& result);

  // For those that follow the window, also without --record.
  const EditorDescriptor& GetSettings() const { return settings_; }

 private:
  void RecordSizeAndPlace(const Document& document, const DocumentRequest& request, const ExportResult& result,
                          EditorDescriptor& recorded) const;
  void Write() const;
  void TellOfMissing(bool has_edited_colors, bool has_chosen_loops) const;

  const CommandLine& command_;
  const OutputFiles& output_;
  std::ostream& errors_;
  EditorDescriptor settings_;
  bool are_stored_ = false;  // the settings: in the document, and nobody has asked for them in this run
  bool is_final_ = false;    // whatever further documents say
};
