#pragma once

#include "foundation/files/file_path.h"
#include "foundation/values/value.h"

// Carries the last-used settings of each format, and the last format, from one run to the next. Trouble with the file
// stops nothing: formats that can't be read start with their defaults, and a damaged file is kept under another name.
class PersistLastUsedSettings {
 public:
  void Load(const FilePath& file);  // which may be missing, or the empty path
  bool HasChanged() const;          // since then
  void Save(const FilePath& file);  // what hasn't changed stays as the file has it by now

 private:
  ValueDictionary loaded_;
};

// Loads them from the application's settings folder. Behind the block every format is as by default again.
class StLastUsedSettings {
 public:
  StLastUsedSettings();
  ~StLastUsedSettings();
  StLastUsedSettings(const StLastUsedSettings&) = delete;
  StLastUsedSettings& operator=(const StLastUsedSettings&) = delete;

  void Save();  // there, if they changed; throws

 private:
  PersistLastUsedSettings settings_;
};
