#include "framework/dialogs/files/file_dialog_imp.h"

#include <algorithm>

#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "framework/core/framework_host.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/modal_state.h"
#include "framework/dialogs/procedure_guard.h"

namespace {

// Completes the request with what opening and saving share, and remembers where the user went. Empty after Cancel.
std::vector<FilePath> Choose(const SFileDialogImp& dialog, KVXFileRequest request, int32_t& filter_index) {
  const std::vector<FileDialogFilter> filters = BuildFilters(dialog.file_types, !request.save);
  std::vector<KVXFileFilter> plain_filters;
  for (const FileDialogFilter& filter : filters)
    plain_filters.push_back({filter.text.c_str(), filter.patterns.c_str()});
  const DirectoryPath folder =
      Exists(dialog.start_folder) ? dialog.start_folder : GetRememberedFolder(dialog.folder_key);
  request.title = dialog.title.UTF8().c_str();
  request.folder = folder.GetText().c_str();
  request.filters = plain_filters.data();
  request.filter_count = int32_t(plain_filters.size());
  request.filter_index = filter_index;

  KVXFileChoice choice = {};
  {
    const StModalState modal(true);
    if (!KVXBasic().ChooseFile(&request, &choice)) return {};
  }
  std::vector<FilePath> paths;
  for (const char* path : std::span(choice.paths, size_t(choice.path_count)))
    paths.push_back(MakeAbsoluteFilePath(path));
  NanoTrellis::Require(!paths.empty() && !paths.front().IsEmpty());
  filter_index = filters.empty() ? 0 : choice.filter_index;
  RememberFolder(dialog.folder_key, paths.front().GetParentDirectory());
  return paths;
}

class GetFileDialogImp : public SGetFileDialogImp {
 public:
  bool RunDialog() override {
    KVXFileRequest request = {};
    request.several = allow_several;
    int32_t filter_index = file_types.size() >= 2 ? int32_t(file_types.size()) : 0;  // all readable formats
    std::vector<FilePath> paths = Choose(*this, request, filter_index);
    if (paths.empty()) return false;
    results = std::move(paths);
    return true;
  }
};

class PutFileDialogImp : public SPutFileDialogImp {
 public:
  bool RunDialog() override {
    const std::string name = MakeProposedName(proposed_name.UTF8(), file_types, type_index);
    const auto items = item_handler_ ? item_handler_->GetItems() : std::vector<SCustomFileItemHandler::Item>();
    std::vector<KVXFileExtra> extras;
    for (const auto& item : items) extras.push_back({item.id, item.type, item.label.ToNativeString().c_str()});

    KVXFileRequest request = {};
    request.save = true;
    request.ask_before_replacing = !caller_confirms_replacement;
    request.name = name.c_str();
    request.extras = extras.data();
    request.extra_count = int32_t(extras.size());
    request.user_data = this;
    request.callback = [](KVXFileEvent* event, void* self) {
      const bool answer = GuardProcedure([&] { return static_cast<PutFileDialogImp*>(self)->Handle(*event); });
      GuardProcedure(ShowDeferredErrors);  // the dialog below may have stopped its timer for the save
      return answer;
    };
    const std::vector<FilePath> paths = Choose(*this, request, type_index);
    if (!paths.empty()) result = paths.front();
    return !paths.empty();
  }

 private:
  static void SetName(KVXFileEvent& event, const std::string& name) {
    event.name[name.copy(event.name, sizeof event.name - 1)] = 0;
  }

  bool Handle(KVXFileEvent& event) {
    switch (event.kind) {
      case kKVXFileReady:
        if (item_handler_) item_handler_->InitItems(event.extras);
        [[fallthrough]];
      case kKVXFileTypeChanged:
        SetName(event, FollowType(event.name, file_types, event.filter_index));
        if (item_handler_) item_handler_->FileTypeChanged(event.extras, event.filter_index);
        return true;
      case kKVXFileExtraChanged:
        item_handler_->ItemCommand(event.extras, event.extra_id);
        return true;
      default:
        return Accept(event);
    }
  }

  // The extension comes first, so that the question about replacing is about the file that will be written.
  bool Accept(KVXFileEvent& event) {
    SetName(event, CompleteName(event.name, file_types, event.filter_index));
    if (!IsPathTooLong(MakeDirectoryPath(event.folder), event.name)) return true;
    ReportErrorThroughHost(NanoTrellis::LocalizeStringKey(
        "$$$/Trellis/PlatformWin/FilePathTooLong=The filename you entered creates a path that is too long. Enter a "
        "shorter filename."));
    return false;
  }
};

std::unique_ptr<FileDialogImpFactory>& InstalledFactory() {
  static std::unique_ptr<FileDialogImpFactory> factory = std::make_unique<KVXFileDialogImpFactory>();
  return factory;
}

}  // namespace

void SPutFileDialogImp::BeginDialog() {
  if (type_index == -1) type_index = FindTypeIndexForName(file_types, proposed_name.UTF8());
  type_index = std::max(0, std::min(type_index, int32_t(file_types.size()) - 1));
}

std::unique_ptr<SGetFileDialogImp> KVXFileDialogImpFactory::CreateGetFileDialogImp() {
  return std::make_unique<GetFileDialogImp>();
}

std::unique_ptr<SPutFileDialogImp> KVXFileDialogImpFactory::CreatePutFileDialogImp() {
  return std::make_unique<PutFileDialogImp>();
}

FileDialogImpFactory& GetFileDialogImpFactory() { return *ThrowIfNull(InstalledFactory().get()); }

void SetFileDialogImpFactory(std::unique_ptr<FileDialogImpFactory> factory) { InstalledFactory() = std::move(factory); }
