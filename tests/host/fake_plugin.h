// A plug-in that does what a test tells it, and a folder with pictures for it.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "api/entry_point.h"
#include "host/actions/action_descriptor.h"
#include "tests/scoped_variable.h"

// What the plug-in does when an export starts; its answer is the result of the call.
extern std::function<int16_t(VDExportRecord&)> fake_start;

void CallFakePlugin(int16_t selector, void* record, intptr_t* data, int16_t* result);

// Steps for such a function.
EditorDescriptor GetRecording(const VDExportRecord& record);
std::filesystem::path GetDestination(const VDExportRecord& record);
std::string GetDocumentName(const VDExportRecord& record);

// Saves one file, named after the document, that holds its red samples, and records the run as it came.
int16_t SaveRedSamples(VDExportRecord& record);
int16_t DropRedSamples(VDExportRecord& record);  // gives the save up when the file is written

// A folder that goes away at the end of a test, and a user without settings.
class TestFolder {
 public:
  TestFolder();
  ~TestFolder();
  std::filesystem::path operator/(const std::string& name) const { return path_ / name; }

  // Makes a file with ImageMagick: `arguments` say what is in it.
  std::string MakePicture(const std::string& name, const std::string& arguments) const;
  std::string MakeText(const std::string& name, const std::string& text) const;

 private:
  std::filesystem::path path_;
  std::optional<ScopedVariable> configuration_;
};

std::string ReadText(const std::filesystem::path& path);
