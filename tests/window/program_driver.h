// Runs the whole program, with the real plug-in, under the driver.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "api/entry_point.h"
#include "tests/scoped_variable.h"
#include "tests/window/driver/driver.h"

struct ProgramResult {
  int status = 0;
  std::string out;
  std::string err;
};

// A fresh folder that is the user's home, with all settings in it, for as long as the object lives.
class TemporaryHome {
 public:
  TemporaryHome();
  ~TemporaryHome();
  TemporaryHome(const TemporaryHome&) = delete;
  TemporaryHome& operator=(const TemporaryHome&) = delete;

  const std::filesystem::path& path() const { return path_; }

  // Copies a file here, a document with its pictures, and answers its new path.
  std::filesystem::path Copy(const std::filesystem::path& file) const;
  std::filesystem::path CopySample(const std::string& name) const;  // of samples/

  // `trimwell ARGUMENTS --window`, worked by the steps. Runs in one home share their settings.
  ProgramResult RunWindow(std::vector<std::string> arguments, const std::function<void(Driver&)>& steps) const;
  // `trimwell ARGUMENTS`.
  ProgramResult Run(const std::vector<std::string>& arguments) const;

  VDEntryPoint plugin = nullptr;  // in place of the real one

 private:
  std::filesystem::path path_;
  std::optional<ScopedVariable> home_, configuration_, data_;
};

// The bytes of all files below a folder, by their paths in it.
using Files = std::map<std::string, std::string>;
Files ReadFiles(const std::filesystem::path& folder);
