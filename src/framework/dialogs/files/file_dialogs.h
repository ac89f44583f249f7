#pragma once

#include <memory>
#include <vector>

#include "framework/dialogs/files/file_dialog_imp.h"

// The dialogs that open and save files. An object serves one dialog: set it up, call DoDialog, read the result. Dialogs
// with the same four-character key start in the folder where the last of them ended.

class StGetFileDialog {
 public:
  StGetFileDialog(FileTypes types, uint32_t key);
  StGetFileDialog(std::unique_ptr<SGetFileDialogImp> imp, FileTypes types, uint32_t key);

  // The key, as a word of flags.
  void SetFlags(uint32_t flags) { imp_->folder_key = flags; }
  uint32_t GetFlags() const { return imp_->folder_key; }
  void SetFlag(uint32_t mask, bool on) { SetFlags(on ? GetFlags() | mask : GetFlags() & ~mask); }
  bool HasFlag(uint32_t mask) const { return (GetFlags() & mask) != 0; }

  void SetPrompt(const KVXText& title);
  void SetInitialFolder(const DirectoryPath& folder) { imp_->start_folder = folder; }
  void DisableExtendedLayout() { imp_->show_preview = false; }
  void AllowMultipleSelection() { imp_->allow_several = true; }
  void SetCustomizer(std::unique_ptr<SCustomFileItemHandler> handler) {
    imp_->SetCustomItemHandler(std::move(handler));
  }

  bool DoDialog();  // true when the user confirmed

  int32_t CountFiles() const { return int32_t(imp_->results.size()); }
  const FilePath& GetFile(int32_t index) const;
  const std::vector<FilePath>& GetFiles() const { return imp_->results; }

 private:
  std::unique_ptr<SGetFileDialogImp> imp_;
};

// Starts with the type that was last chosen under its key, unless that is 0; else with the type of the name.
class StPutFileDialog {
 public:
  StPutFileDialog(FileTypes types, const NanoTrellis::UnicodeString& name, uint32_t key);
  StPutFileDialog(std::unique_ptr<SPutFileDialogImp> imp, FileTypes types, const NanoTrellis::UnicodeString& name,
                  uint32_t key);
  ~StPutFileDialog();

  void SetPrompt(const KVXText& title);
  void SetInitialFolder(const DirectoryPath& folder) { imp_->start_folder = folder; }
  void SetName(const NanoTrellis::UnicodeString& name) { imp_->proposed_name = name; }
  void SetTypeIndex(int32_t index) { imp_->type_index = index; }
  int32_t GetTypeIndex() const { return imp_->type_index; }
  void SetFolderOption(uint32_t option) { imp_->folder_option = option; }
  void SetNoReplacePrompt(bool caller_asks) { imp_->caller_confirms_replacement = caller_asks; }
  void SetCustomizer(std::unique_ptr<SCustomFileItemHandler> handler) {
    imp_->SetCustomItemHandler(std::move(handler));
  }

  bool DoDialog();

  const FilePath& GetFileSpec() const { return imp_->result; }
  NanoTrellis::UnicodeString GetFileName() const;

 private:
  std::unique_ptr<SPutFileDialogImp> imp_;
  int32_t& remembered_index_;  // found beforehand, so that the destructor needs no memory
};

// For the end of a run: the next one may be for other preferences. No save dialog may be alive.
void ForgetChosenFileTypes();

// The usual cases. They answer whether the user confirmed, and change their first arguments only then.
bool ChooseFilesToOpen(std::vector<FilePath>& files, bool allow_several, FileTypes types, uint32_t key,
                       const KVXText& prompt, const DirectoryPath& folder = {}, bool extended_layout = true);
bool ChooseFileToOpen(FilePath& file, FileTypes types, uint32_t key, const KVXText& prompt,
                      const DirectoryPath& folder = {}, bool extended_layout = true);
bool ChooseFileToSaveWithTypes(FilePath& file, int32_t& type_index, FileTypes types,
                               const NanoTrellis::UnicodeString& name, uint32_t key, const KVXText& prompt,
                               const DirectoryPath& folder = {});
bool ChooseFileToSave(FilePath& file, const NanoTrellis::UnicodeString& name, uint32_t key, const KVXText& prompt,
                      const DirectoryPath& folder = {});
