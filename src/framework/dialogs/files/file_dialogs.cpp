/*
 * Runs open and save dialogs through implementation objects that come from a factory or from the
 * caller. Setters write into the implementation, DoDialog runs it, and the getters read its
 * results back. The Choose functions go through that sequence for a single dialog and copy the
 * outcome out after a confirmation. Save dialogs also share a table, kept for the life of the
 * process, that maps a key to the type index the last of them ended with.
 */
#include "framework/dialogs/files/file_dialogs.h"

#include <map>

#include "foundation/text/native_text.h"

using NanoTrellis::UnicodeString;

namespace {

// Built at first use. A std::map keeps its nodes in place, so a reference held by a live save
// dialog survives insertions for other keys.
std::map<uint32_t, int32_t>& RememberedTypeIndexes() {
  static std::map<uint32_t, int32_t> indexes;
  return indexes;
}

// A new key starts at -1; try_emplace leaves an existing entry alone. If a dialog under key 7
// ended with index 2, the next lookup of 7 yields 2.
int32_t& RememberedTypeIndex(uint32_t key) { return RememberedTypeIndexes().try_emplace(key, -1).first->second; }

// The null check comes before the first write, so a missing implementation makes the dialog's
// constructor throw.
void SetUp(SFileDialogImp* imp, FileTypes types, uint32_t key) {
  ThrowIfNull(imp)->file_types.assign(types.begin(), types.end());
  imp->folder_key = key;
}

// BeginDialog stands outside the try: if it throws, EndDialog is not called. Once it has returned,
// EndDialog runs on both ways out.
bool Run(SFileDialogImp& imp) {
  imp.BeginDialog();
  bool confirmed = false;
  try {
    confirmed = imp.RunDialog();
  } catch (...) {
    imp.EndDialog();
    throw;
  }
  imp.EndDialog();
  return confirmed;
}

}  // namespace

StGetFileDialog::StGetFileDialog(FileTypes types, uint32_t key)
    : StGetFileDialog(GetFileDialogImpFactory().CreateGetFileDialogImp(), types, key) {}

StGetFileDialog::StGetFileDialog(std::unique_ptr<SGetFileDialogImp> imp, FileTypes types, uint32_t key)
    : imp_(std::move(imp)) {
  SetUp(imp_.get(), types, key);
}

void StGetFileDialog::SetPrompt(const KVXText& title) { imp_->title = UnicodeStringFromNative(title.UTF8()); }

bool StGetFileDialog::DoDialog() { return Run(*imp_); }

const FilePath& StGetFileDialog::GetFile(int32_t index) const {
  NanoTrellis::Require(index >= 0 && index < CountFiles());
  return imp_->results[size_t(index)];
}

StPutFileDialog::StPutFileDialog(FileTypes types, const UnicodeString& name, uint32_t key)
    : StPutFileDialog(GetFileDialogImpFactory().CreatePutFileDialogImp(), types, name, key) {}

StPutFileDialog::StPutFileDialog(std::unique_ptr<SPutFileDialogImp> imp, FileTypes types, const UnicodeString& name,
                                 uint32_t key)
    : imp_(std::move(imp)), remembered_index_(RememberedTypeIndex(key)) {
  SetUp(imp_.get(), types, key);
  imp_->proposed_name = name;
  // Key 0 has a table entry too, and the destructor writes it, but no dialog starts from it.
  if (key != 0) imp_->type_index = remembered_index_;
}

// Clearing frees the entries that live save dialogs refer to, and their destructors would then
// write into freed memory.
void ForgetChosenFileTypes() { RememberedTypeIndexes().clear(); }

// Stores whatever index the implementation holds at the end, whether the dialog was confirmed,
// cancelled or not run.
StPutFileDialog::~StPutFileDialog() { remembered_index_ = imp_->type_index; }

void StPutFileDialog::SetPrompt(const KVXText& title) { imp_->title = UnicodeStringFromNative(title.UTF8()); }

bool StPutFileDialog::DoDialog() { return Run(*imp_); }

UnicodeString StPutFileDialog::GetFileName() const { return UnicodeStringFromNative(imp_->result.GetName()); }

bool ChooseFilesToOpen(std::vector<FilePath>& files, bool allow_several, FileTypes types, uint32_t key,
                       const KVXText& prompt, const DirectoryPath& folder, bool extended_layout) {
  StGetFileDialog dialog(types, key);
  dialog.SetPrompt(prompt);
  dialog.SetInitialFolder(folder);
  if (!extended_layout) dialog.DisableExtendedLayout();
  if (allow_several) dialog.AllowMultipleSelection();
  if (!dialog.DoDialog()) return false;
  files = dialog.GetFiles();
  return true;
}

bool ChooseFileToOpen(FilePath& file, FileTypes types, uint32_t key, const KVXText& prompt, const DirectoryPath& folder,
                      bool extended_layout) {
  std::vector<FilePath> files;
  if (!ChooseFilesToOpen(files, false, types, key, prompt, folder, extended_layout)) return false;
  // Throws if a confirmed dialog brought no file, and leaves the caller's file as it was.
  file = files.at(0);
  return true;
}

bool ChooseFileToSaveWithTypes(FilePath& file, int32_t& type_index, FileTypes types, const UnicodeString& name,
                               uint32_t key, const KVXText& prompt, const DirectoryPath& folder) {
  StPutFileDialog dialog(types, name, key);
  dialog.SetPrompt(prompt);
  dialog.SetInitialFolder(folder);
  // Replaces the index that the constructor took from the table, so the caller's value decides the
  // starting type.
  dialog.SetTypeIndex(type_index);
  if (!dialog.DoDialog()) return false;
  file = dialog.GetFileSpec();
  type_index = dialog.GetTypeIndex();
  return true;
}

bool ChooseFileToSave(FilePath& file, const UnicodeString& name, uint32_t key, const KVXText& prompt,
                      const DirectoryPath& folder) {
  int32_t type_index = 0;
  return ChooseFileToSaveWithTypes(file, type_index, {}, name, key, prompt, folder);
}
