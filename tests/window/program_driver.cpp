#include "tests/window/program_driver.h"

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "host/command_line/program.h"
#include "tests/source_folder.h"

namespace fs = std::filesystem;

TemporaryHome::TemporaryHome() {
  std::string name = fs::temp_directory_path() / "trimwell-home-XXXXXX";
  if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder can be made");
  path_ = name;
  StartWindowModule();  // while it still finds the fonts' cache
  home_.emplace("HOME", path_);
  configuration_.emplace("XDG_CONFIG_HOME", path_ / ".config");
  data_.emplace("XDG_DATA_HOME", path_ / ".local/share");
}

TemporaryHome::~TemporaryHome() {
  std::error_code ignored;
  fs::remove_all(path_, ignored);
}

fs::path TemporaryHome::CopySample(const std::string& name) const { return Copy(SourceFolder() / "samples" / name); }

// A document's pictures have its name, or lie in a folder that has.
fs::path TemporaryHome::Copy(const fs::path& file) const {
  fs::copy(file, path_ / file.filename(), fs::copy_options::skip_existing);
  if (file.extension() == ".json")
    for (const fs::directory_entry& entry : fs::directory_iterator(fs::absolute(file).parent_path()))
      if (entry.path().stem() == file.stem())
        fs::copy(entry, path_ / entry.path().filename(), fs::copy_options::recursive | fs::copy_options::skip_existing);
  return path_ / file.filename();
}

ProgramResult TemporaryHome::RunWindow(std::vector<std::string> arguments,
                                       const std::function<void(Driver&)>& steps) const {
  arguments.push_back("--window");
  ProgramResult result;
  try {
    Drive([&] { result = Run(arguments); }, steps);
  } catch (const StepFailure& failure) {
    throw StepFailure(failure.what() + ('\n' + result.err));
  }
  return result;
}

ProgramResult TemporaryHome::Run(const std::vector<std::string>& arguments) const {
  std::ostringstream out, err;
  const int status = RunProgram(arguments, out, err, plugin);
  return {status, out.str(), err.str()};
}

Files ReadFiles(const fs::path& folder) {
  Files files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    std::ifstream file(entry.path(), std::ios::binary);
    files[entry.path().lexically_relative(folder)] = {std::istreambuf_iterator<char>(file), {}};
  }
  return files;
}
