#include "document/staged_save.h"

#include "foundation/exceptions.h"

namespace {

[[noreturn]] void ThrowRefusal(const char* reason) {
  NanoTrellis::ThrowOperationFailed(
      {"$$$/Err/SaveOptimized/Refused=Nothing was saved: ^0.", NanoTrellis::UnicodeString(reason)});
}

}  // namespace

StagedSave::StagedSave(const VDSaveProcs& editor, const DirectoryPath& folder) : editor_(editor) {
  const char* text = "";
  if (editor_.Begin(folder.GetEntryText().c_str(), &text) != kVDNoError) ThrowRefusal(text);
  stand_in_ = MakeDirectoryPath(text);
}

StagedSave::~StagedSave() {
  const char* text = "";
  if (!finished_) editor_.Finish(false, &text);
}

void StagedSave::Commit() {
  finished_ = true;
  const char* text = "";
  if (editor_.Finish(true, &text) != kVDNoError) ThrowRefusal(text);
}
