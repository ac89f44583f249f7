#pragma once

#include <filesystem>

// Runs that replace a file take turns, also from several machines: one has it as long as the object lives. Links to the
// file share its turn.
class FileTurn {
 public:
  // Waits up to ten seconds: a killed run never ends its turn. Throws a Failure when the user wants to wait no longer.
  explicit FileTurn(const std::filesystem::path& file);
  ~FileTurn();
  FileTurn(const FileTurn&) = delete;
  FileTurn& operator=(const FileTurn&) = delete;

 private:
  std::filesystem::path mark_;
};
