#include "api/save_procedures.h"

#include <utility>

#include "host/failure.h"
#include "host/suites/procedures.h"

namespace {

// Runs a step of the save, which gives the text to answer, or throws why it can't.
template <typename Step>
VDError Answer(const char** text, Step step) {
  WindowSession& window = *CurrentSession().window;
  *text = "";
  return Guard([&] {
    VDError result = kVDNoError;
    try {
      window.answer = step(window);
    } catch (const std::runtime_error& failure) {
      window.answer = failure.what();
      // The person at a window has no options to give.
      window.answer.resize(std::min(window.answer.size(), window.answer.rfind(" with --")));
      result = kVDErrorBadParameter;
    }
    *text = window.answer.c_str();
    return result;
  });
}

VDError Begin(const char* folder, const char** text) {
  return Answer(text, [&](WindowSession& window) {
    window.folder = folder;
    if (!window.folder.has_filename()) window.folder = window.folder.parent_path();
    window.staging = std::make_unique<StagingFolder>(window.folder);
    return window.staging->path().string();
  });
}

VDError Finish(int32_t keep, const char** text) {
  return Answer(text, [&](WindowSession& window) {
    const std::unique_ptr<StagingFolder> staging = std::move(window.staging);
    if (!staging) throw Failure("no save has begun");
    if (keep) window.files = window.output.Accept(*staging, window.folder, window.is_image_folder_chosen);
    return std::string();
  });
}

VDError CheckReplace(const char* file, const char** text) {
  return Answer(text, [&](WindowSession& window) {
    window.output.RequireNoSource(file);
    return std::string();
  });
}

}  // namespace

const VDSaveProcs kSaveProcs = {kSizeOf<VDSaveProcs>, 1, Begin, Finish, CheckReplace};
