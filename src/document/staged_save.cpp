#include "document/staged_save.h"

#include "foundation/exceptions.h"
#include "framework/core/editor/host_errors.h"

namespace {

// An editor that gives no reason has told at least the number of its error.
void CheckRefusal(VDError error, const char* reason) {
  if (CheckOptional(error)) return;
  if (reason == nullptr || *reason == 0) ThrowQZErr(error);
  NanoTrellis::ThrowOperationFailed(
      {"$$$/Err/SaveOptimized/Refused=Nothing was saved:\n^0.", NanoTrellis::UnicodeString(reason)});
}

}  // namespace

StagedSave::StagedSave(const VDSaveProcs& editor, const DirectoryPath& folder) : editor_(editor), folder_(folder) {
  const char* text = "";
  const VDError error = editor_.Begin(folder.GetEntryText().c_str(), &text);
  CheckRefusal(error, text);
  NanoTrellis::Require(text != nullptr);
  stand_in_ = MakeDirectoryPath(text);
}

StagedSave::~StagedSave() {
  const char* text = "";
  if (!finished_) editor_.Finish(false, &text);
}

NanoTrellis::StringKey StagedSave::WithRealPaths(NanoTrellis::StringKey message) const {
  using Kind = NanoTrellis::StringKeyParam::Kind;
  const std::string& stand_in = stand_in_.GetText();
  for (size_t i = 0; i < message.GetParamCount(); ++i) {
    const NanoTrellis::StringKeyParam param = message.GetParam(i);
    if (param.GetKind() == Kind::kNestedKey) message.SetParam(i, WithRealPaths(param.GetNestedKey()));
    if (param.GetKind() != Kind::kText) continue;
    if (const std::string text = param.GetText().UTF8(); text.starts_with(stand_in))
      message.SetParam(i, NanoTrellis::UnicodeString((folder_.GetText() + text.substr(stand_in.size())).c_str()));
  }
  return message;
}

void StagedSave::Commit() {
  finished_ = true;
  const char* text = "";
  const VDError error = editor_.Finish(true, &text);
  CheckRefusal(error, text);
}

bool EditorLetsWrite(const VDSaveProcs& editor, const FilePath& file) {
  const char* text = "";
  return editor.CheckReplace(file.GetText().c_str(), &text) == kVDNoError;
}

void RequireEditorLetsWrite(const VDSaveProcs& editor, const FilePath& file) {
  const char* text = "";
  const VDError error = editor.CheckReplace(file.GetText().c_str(), &text);
  CheckRefusal(error, text);
}
