// What --record writes.
#pragma once

#include <iosfwd>
#include <set>
#include <string>

#include "host/command_line/command_line.h"
#include "host/export/window_run.h"

// A recording has room for the settings of one image. Of a window it holds what was chosen there. Of any other run it
// holds what all images were saved by; where that differs, as with settings that documents have stored, only what was
// asked for. The user is told of all that it leaves out.
class Recording {
 public:
  explicit Recording(const CommandLine& command);  // which must outlive it

  // Both do nothing without --record.
  void AddWindow(const Document& document, const DocumentRequest& request, const WindowResult& result);
  void Add(const Document& document, const DocumentRequest& request, const ExportResult& result);

  // Nothing when nothing was added. Throws a Failure.
  void Write(const OutputFiles& output, std::ostream& errors) const;

 private:
  // The first document says how large all are, and where they go.
  void Begin(const Document& document, const DocumentRequest& request, const ExportResult& result,
             EditorDescriptor settings);

  const CommandLine& command_;
  EditorDescriptor settings_;
  std::set<std::string> missing_;  // what was asked for or chosen, and no recording holds
  std::set<std::string> remarks_;  // for the user
};
