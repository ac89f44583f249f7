#include "api/save_procedures.h"

#include <utility>

#include "host/failure.h"
#include "host/file_bytes.h"
#include "host/suites/procedures.h"

namespace fs = std::filesystem;

namespace {

// Runs a step of the save, which gives the text to answer, or throws why it can't.
template <typename Step>
VDError Answer(const char** text, Step step) {
  SaveSession& save = *CurrentSession().save;
  *text = "";
  return Guard([&] {
    VDError result = kVDNoError;
    save.refusal.clear();
    try {
      save.answer = step(save);
    } catch (const std::runtime_error& failure) {
      save.answer = save.refusal = DescribeFailure(failure);
      // The person at a window has no options to give.
      save.answer.resize(std::min(save.answer.size(), save.answer.rfind(" with --")));
      result = kVDErrorBadParameter;
    }
    *text = save.answer.c_str();
    return result;
  });
}

// As its user would type it: below the current folder a copy of the project has the same folders.
fs::path ShortenFolder(const fs::path& folder, const fs::path& usual) {
  std::error_code error;
  if (fs::equivalent(folder, usual, error)) return usual;
  const fs::path below = folder.lexically_relative(fs::current_path());
  return below.empty() || *below.begin() == ".." ? folder : below;
}

VDError Begin(const char* folder, const char** text) {
  return Answer(text, [&](SaveSession& save) {
    save.folder = folder;
    if (!save.folder.has_filename()) save.folder = save.folder.parent_path();
    save.staging = std::make_unique<StagingFolder>(save.folder);
    save.folder = ShortenFolder(save.folder, save.usual_folder);
    return save.staging->path().string();
  });
}

VDError Finish(int32_t keep, const char** text) {
  return Answer(text, [&](SaveSession& save) {
    const std::unique_ptr<StagingFolder> staging = std::move(save.staging);
    if (!staging) throw Failure("no save has begun");
    if (!keep) return std::string();
    SaveRules rules = save.rules;
    rules.is_image_folder_chosen |= save.has_typed_image_folder;
    save.files = save.output.Accept(*staging, save.folder, rules);
    return std::string();
  });
}

VDError CheckReplace(const char* file, const char** text) {
  return Answer(text, [&](SaveSession& save) {
    if (CurrentSession().window != nullptr) save.output.RequireMayWrite(file, save.rules);  // else nobody is asked
    return std::string();
  });
}

}  // namespace

const VDSaveProcs kSaveProcs = {kSizeOf<VDSaveProcs>, 1, Begin, Finish, CheckReplace};
