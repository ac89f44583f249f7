#include "api/save_procedures.h"

#include <utility>

#include "host/documents/stored_background.h"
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

// What the plug-in has stored for this save; null when it hasn't.
const Bytes* FindOutputSettings() {
  const auto records = CurrentSession().records.find(kOutputRecord);
  return records == CurrentSession().records.end() || records->second.empty() ? nullptr : &records->second[0]->bytes;
}

// In a window the user may type any image folder. The one that the document named as it was opened isn't his.
bool HasTypedImageFolder(const Bytes& settings) {
  const Session& session = CurrentSession();
  const auto opened = session.document.records.find(kOutputRecord);
  const std::string own = opened == session.document.records.end() ? "" : GetImageFolder(opened->second.at(0));
  return session.window != nullptr && GetImageFolder(settings) != own;
}

VDError Finish(int32_t keep, const char** text) {
  return Answer(text, [&](SaveSession& save) {
    const std::unique_ptr<StagingFolder> staging = std::move(save.staging);
    if (!staging) throw Failure("no save has begun");
    if (!keep) return std::string();
    SaveRules rules = save.rules;
    if (const Bytes* settings = FindOutputSettings()) {
      // A picture that the page refers to where it lies may be among the files that would be replaced.
      save.output.AddSources({GetBackgroundImage(*settings)});
      rules.is_image_folder_chosen |= HasTypedImageFolder(*settings);
    }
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
