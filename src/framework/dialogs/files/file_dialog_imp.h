#pragma once

#include <memory>
#include <vector>

#include "framework/dialogs/files/file_dialog_items.h"
#include "framework/dialogs/files/file_dialog_request.h"

// What runs behind the file dialogs of file_dialogs.h. The fields are set, then it is begun, run and ended, then the
// results are read. A cancelled run changes none of them.
class SFileDialogImp {
 public:
  virtual ~SFileDialogImp() = default;

  virtual void BeginDialog() {}
  virtual bool RunDialog() = 0;  // true when the user confirmed
  virtual void EndDialog() {}

  void SetCustomItemHandler(std::unique_ptr<SCustomFileItemHandler> handler) { item_handler_ = std::move(handler); }

  std::vector<FileTypeFilter> file_types;
  uint32_t folder_key = 0;
  NanoTrellis::UnicodeString title;
  DirectoryPath start_folder;  // when it doesn't exist, the one remembered under the key

 protected:
  std::unique_ptr<SCustomFileItemHandler> item_handler_;  // only save dialogs show its items
};

class SGetFileDialogImp : public SFileDialogImp {
 public:
  bool show_preview = true;  // where the dialog has one
  bool allow_several = false;
  std::vector<FilePath> results;
};

class SPutFileDialogImp : public SFileDialogImp {
 public:
  void BeginDialog() override;  // settles the type index

  int32_t type_index = -1;  // -1 goes by the proposed name
  NanoTrellis::UnicodeString proposed_name;
  bool caller_confirms_replacement = false;
  uint32_t folder_option = 0;  // for dialogs that offer a folder of their own choosing
  FilePath result;
};

class FileDialogImpFactory {
 public:
  virtual ~FileDialogImpFactory() = default;
  virtual std::unique_ptr<SGetFileDialogImp> CreateGetFileDialogImp() = 0;
  virtual std::unique_ptr<SPutFileDialogImp> CreatePutFileDialogImp() = 0;
};

// The dialog manager's dialogs. This is the factory at first.
class KVXFileDialogImpFactory : public FileDialogImpFactory {
 public:
  std::unique_ptr<SGetFileDialogImp> CreateGetFileDialogImp() override;
  std::unique_ptr<SPutFileDialogImp> CreatePutFileDialogImp() override;
};

FileDialogImpFactory& GetFileDialogImpFactory();  // NanoTrellis::NullPointerException after none was set
void SetFileDialogImpFactory(std::unique_ptr<FileDialogImpFactory> factory);
