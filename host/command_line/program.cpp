#include "host/command_line/program.h"

#include <cstdlib>
#include <functional>
#include <future>
#include <optional>
#include <ostream>
#include <set>

#include "host/command_line/action_file.h"
#include "host/command_line/command_line.h"
#include "host/command_line/destination.h"
#include "host/command_line/export_report.h"
#include "host/command_line/option_effects.h"
#include "host/command_line/recording.h"
#include "host/command_line/sources.h"
#include "host/command_line/terminal_progress.h"
#include "host/command_line/terminal_text.h"
#include "host/documents/document_file.h"
#include "host/export/document_request.h"
#include "host/export/plugin_library.h"
#include "host/export/window_run.h"
#include "host/file_bytes.h"
#include "host/interrupt.h"
#include "host/names.h"
#include "host/suites/window_library.h"
#include "platform/standard_folders.h"

namespace fs = std::filesystem;

namespace {

std::string NameFiles(const std::set<fs::path>& files) {
  constexpr size_t kMost = 3;
  if (files.size() <= kMost) return JoinNames(files);
  return JoinNames(std::set(files.begin(), std::next(files.begin(), kMost))) + " and " +
         std::to_string(files.size() - kMost) + " more";
}

// What holds for every document so far, when it also holds for this one.
template <typename Text>
void KeepCommon(std::optional<std::set<Text>>& common, const std::set<Text>& own) {
  if (!common) common = own;
  std::erase_if(*common, [&](const Text& text) { return !own.contains(text); });
}

// What the command line, the recording and the number of pictures say together, before anything is opened.
CommandLine Settle(CommandLine command, std::ostream& errors) {
  RequireMayRecord(command.record);
  ExportRequest& request = command.request;
  ExportSettings& settings = request.settings;
  const auto tell_of_replay = [&](const std::string& text) {
    if (!text.empty()) Tell(errors, request.replay.string() + ": " + text);
  };
  if (!request.replay.empty()) tell_of_replay(settings.Replay(ReadActionFile(request.replay)));
  const SourceList list = ExpandFolders(command.sources, GetDestination(request));
  command.sources = list.files;
  const auto tell_of_rest = [&](const std::string& reason, const std::set<fs::path>& files) {
    if (!files.empty() && !command.is_quiet) Tell(errors, "left out, " + reason + ": " + NameFiles(files));
  };
  tell_of_rest("as results that lie beside their sources", list.results);
  tell_of_rest("as only PNG and JPEG pictures are opened", list.others);
  if (command.is_animation) settings.PreferFormat("gif");
  ChooseDestination(request, command.HasSeveralDocuments());
  if (command.is_animation && command.sources.size() < 2) throw UsageError("--animate needs several pictures");
  settings.Check();
  tell_of_replay(settings.FindLossyConflict());
  if (command.is_animation && settings.GetExtension() != ".gif")
    throw UsageError("--animate makes GIF files: leave out the other format");
  const bool has_timing = request.delay || request.loops;  // of an animation, which documents keep, too
  if (!settings.WritesFiles() && !settings.HasTargetSettings() && request.output.IsEmpty() && !has_timing)
    throw UsageError("there are no settings to remember: add some, like --colors 32 or --layout layers");
  return command;
}

// The files of each document.
std::vector<std::vector<fs::path>> ListDocuments(const CommandLine& command) {
  if (command.is_animation) return {command.sources};
  std::vector<std::vector<fs::path>> documents;
  for (const fs::path& source : command.sources) documents.push_back({source});
  return documents;
}

// Plug-ins keep the user's settings here. One that doesn't find the folder takes one that stands beside the program,
// and that is everybody's. Where it can't be made, the plug-in says so once there is something to keep.
void MakeUserSettingsFolder() {
  const fs::path parent = platform::GetConfigurationFolder();
  std::error_code ignored;
  if (!parent.empty())
    create_directories(parent / "Orvane/Orvane Vandel QV3 XJ/Orvane Vandel QV3 XJ Settings", ignored);
}

// One run: the jobs share what was asked for, the files written so far, and the terminal.
class Run {
 public:
  Run(CommandLine command, VDEntryPoint plugin, std::ostream& out, std::ostream& errors)
      : command_(std::move(command)),
        documents_(ListDocuments(command_)),
        plugin_(plugin),
        output_(ListAllSources(command_.sources)),
        out_(out),
        errors_(errors),
        report_(out),
        recording_(command_),
        progress_(command_.is_quiet) {
    output_.AddSources(command_.read_files);
  }

  int Execute() {
    if (command_.has_window) {
      LoadWindowModule(GetWindowModulePath(), WasInterrupted);
      MakeUserSettingsFolder();
    } else if (command_.request.settings.WritesFiles()) {
      RefuseToReplaceSources();
    }
    PrepareFolder(command_);
    if (plugin_ == nullptr) plugin_ = LoadPlugin(GetPluginPath());
    try {
      ExportAll();
    } catch (const Canceled&) {
      Record();  // as all that was saved stays
      throw;
    }
    Record();
    TellOfUnusedSettings();
    for (const std::string& text : idle_options_.value_or(std::set<std::string>())) Tell(errors_, text);
    if (!command_.is_quiet) report_.Finish(command_.request.settings.WritesFiles() ? failed_documents_ : 0);
    if (failed_documents_ == 0 && !lacks_files_) return kDone;
    return WasInterrupted() ? kInterrupted : kFailed;
  }

 private:
  // Finds the usual mistake before anything is written. The names of pages and slices are only known afterwards.
  void RefuseToReplaceSources() const {
    const ExportRequest& request = command_.request;
    const std::string_view extension = request.settings.GetExtension();
    if (extension.empty() || request.settings.WritesPage() || command_.is_animation) return;
    for (const fs::path& source : command_.sources) {
      if (!request.GetFileName(source.filename()).empty()) continue;
      const fs::path result = request.folder / NameResult(source, extension);
      if (!IsDocumentFile(source) && output_.IsSource(result))
        throw UsageError(result.string() + " is a source and would be replaced: choose another folder with --out");
    }
  }

  void ExportAll() {
    if (!command_.has_window) return ExportFrom(0, command_.request);
    if (const std::optional<ExportRequest> next = ShowWindow()) ExportFrom(1, *next);
  }

  // Answers what is asked of all further sources when the user has saved.
  std::optional<ExportRequest> ShowWindow() {
    ExportRequest asked = command_.request;
    const fs::path& source = documents_[0][0];
    for (size_t i = 1; i < documents_.size(); ++i)
      if (!IsDocumentFile(documents_[i][0])) asked.followers.push_back(documents_[i][0]);
    const ExportWatcher watcher = MakeWatcher(source);
    Document document = OpenDocument(documents_[0], GetDeepColors(asked));
    PrepareDocument(document, asked, watcher);
    const DocumentRequest request = MakeWindowRequest(asked, document, watcher);
    const WindowResult result = ExportInWindow(plugin_, document, request, watcher, output_);
    const bool has_saved = !result.files.empty();
    if (has_saved && !command_.is_quiet) report_.Add(document, result.files);
    if (result.has_changed_document && request.updates_file) Store(source, document, watcher);
    recording_.AddWindow(document, request, result);
    if (has_saved) return FollowWindow(asked, document, result);
    if (WasInterrupted()) throw Canceled();
    if (!command_.is_quiet) out_ << "no pictures were saved" << std::endl;
    return std::nullopt;
  }

  void ExportFrom(size_t first, const ExportRequest& asked) {
    const size_t count = documents_.size();
    if (first == count) return;
    written_documents_ = first;
    try {
      ExportInTurn(first, asked);
    } catch (const Canceled&) {
      if (count == 1) throw;
      throw Canceled(": " + std::to_string(written_documents_) + " of " + std::to_string(count) +
                     " documents were written");
    }
  }

  // The next document is opened while the plug-in works on the one before, if the system has a thread for it.
  void ExportInTurn(size_t first, const ExportRequest& asked) {
    const size_t count = documents_.size();
    for (const auto& files : documents_) report_.MakeRoomFor(asked.folder / files[0].filename());
    const DeepColors deep_colors = GetDeepColors(asked);
    const auto open = [&](size_t i, std::launch when) {
      return i < count ? std::async(when, OpenDocument, documents_[i], deep_colors) : std::future<Document>();
    };
    const bool are_several = count > first + 1;
    std::launch ahead = are_several ? std::launch::async | std::launch::deferred : std::launch::deferred;
    std::future<Document> next = open(first, std::launch::deferred);
    for (size_t i = first; i < count; ++i) {
      std::future<Document> document = std::move(next);
      next = open(i + 1, ahead);
      warnings_.clear();
      if (ExportOne(documents_[i][0], std::move(document), asked, ahead == std::launch::deferred)) continue;
      // Two documents at once were too much.
      ahead = std::launch::deferred;
      next = open(i + 1, ahead);
      ExportOne(documents_[i][0], open(i, ahead), asked, true);
    }
  }

  // Answers false where there may be enough memory for a document that is `alone`.
  bool ExportOne(const fs::path& source, std::future<Document> opened, const ExportRequest& asked, bool alone) {
    const auto lacks_memory = [&](const std::string& text) {
      if (alone) Complain(text);
      return alone;
    };
    try {
      progress_.Show(MakeTerminalText(source.filename().native()), 0);
      if (WasInterrupted()) throw Canceled();
      Document document = opened.get();
      Export(source, document, asked, MakeWatcher(source));
      ++written_documents_;
    } catch (const Canceled&) {
      throw;
    } catch (const OutOfMemory& failure) {
      return lacks_memory(failure.what());
    } catch (const std::bad_alloc&) {
      return lacks_memory(source.string() + ": there is not enough memory");
    } catch (const std::exception& failure) {
      Complain(DescribeFailure(failure));
    }
    return true;
  }

  void Export(const fs::path& source, Document& document, const ExportRequest& asked, const ExportWatcher& watcher) {
    PrepareDocument(document, asked, watcher);
    const DocumentRequest request = MakeDocumentRequest(asked, document, output_, watcher);
    if (!command_.has_window) KeepCommon(idle_options_, ListIdleOptions(command_, request.settings, document));
    const ExportResult result = ExportDocument(plugin_, document, request, watcher, output_);
    progress_.Clear();
    if (asked.out.empty() && !command_.HasSeveralDocuments() && asked.IsNameOfOther(document.name))
      watcher.show_warning("it keeps its own name, since " + asked.file_name + " is recorded for " + asked.name_owner);
    if (!command_.is_quiet && !result.files.empty()) report_.Add(document, result.files);
    if (result.files.empty() && !IsDocumentFile(source))
      throw Failure(source.string() + ": only document files keep settings");
    if (!command_.has_window) recording_.Add(document, request, result);
    // A recording may hold something for photographs and something for drawings.
    KeepCommon(unused_settings_, request.settings.ListUnused(document));
    const std::string slices = request.settings.DescribeChosenSlices(document);
    const auto ask_again = [&] { return AskAgain(source, slices, asked, watcher); };
    if (request.updates_file && !Store(source, document, watcher, ask_again)) return;
    if (!command_.is_quiet && result.files.empty() && !slices.empty())
      out_ << MakeTerminalText(document.name + ": the settings are kept for " + slices) << std::endl;
  }

  // What was saved stands, and the run goes on, also where a file that keeps its settings can't be written.
  bool Keep(const std::function<void()>& write) {
    try {
      write();
      return true;
    } catch (const Failure& failure) {
      progress_.Clear();
      Tell(errors_, failure.what());
      lacks_files_ = true;
      return false;
    }
  }

  bool Store(const fs::path& source, Document& document, const ExportWatcher& watcher,
             const std::function<Document()>& ask_again = nullptr) {
    return Keep([&] {
      for (const std::string& text : UpdateDocumentFile(source, document, ask_again)) watcher.show_warning(text);
    });
  }

  // The document as its file is now, with what was asked for stored in it once more. Throws a Failure where the numbers
  // of the chosen slices are those of others by now.
  Document AskAgain(const fs::path& source, const std::string& slices, const ExportRequest& asked,
                    const ExportWatcher& watcher) {
    Document document = OpenDocument({source}, GetDeepColors(asked));
    PrepareDocument(document, asked, watcher);
    DocumentRequest request = MakeDocumentRequest(asked, document, output_, watcher);
    request.settings.OnlyRemember();
    ExportDocument(plugin_, document, request, watcher, output_);
    if (request.settings.DescribeChosenSlices(document) != slices)
      throw Failure(source.string() + ": they are for " + slices + ", and its slices were changed meanwhile");
    return document;
  }

  void Record() {
    Keep([&] { recording_.Write(output_, errors_); });
  }

  ExportWatcher MakeWatcher(const fs::path& source) {
    const std::string label = MakeTerminalText(source.filename().native());
    return {.is_canceled = WasInterrupted,
            .show_progress = [this, label](double fraction) { progress_.Show(label, fraction); },
            .show_warning =
                [this, source](const std::string& text) {
                  if (!warnings_.insert(text).second) return;  // the document is tried a second time
                  progress_.Clear();
                  Tell(errors_, source.string() + ": " + text);
                }};
  }

  void TellOfUnusedSettings() const {
    const std::string names = JoinNames(unused_settings_.value_or(std::set<std::string_view>()));
    if (!names.empty())
      Tell(errors_, command_.request.replay.string() + ": not used, since the format has no such setting: " + names);
  }

  void Complain(const std::string& text) {
    progress_.Clear();
    Tell(errors_, text);
    ++failed_documents_;
  }

  const CommandLine command_;
  const std::vector<std::vector<fs::path>> documents_;
  VDEntryPoint plugin_;
  OutputFiles output_;
  std::ostream& out_;
  std::ostream& errors_;
  ExportReport report_;
  Recording recording_;
  TerminalProgress progress_;
  // What no document so far could use, of the recording and of the command line.
  std::optional<std::set<std::string_view>> unused_settings_;
  std::optional<std::set<std::string>> idle_options_;
  std::set<std::string> warnings_;  // about the document that is being exported
  size_t written_documents_ = 0;
  size_t failed_documents_ = 0;
  bool lacks_files_ = false;  // that keep settings: a document's, or the recording
};

}  // namespace

int RunProgram(std::span<const std::string> arguments, std::ostream& out, std::ostream& errors, VDEntryPoint plugin) {
  try {
    CommandLine command = ParseCommandLine(arguments);
    if (!command.text.empty()) {
      out << command.text;
      return kDone;
    }
    if (!command.settings_folder.empty())
      setenv("XDG_CONFIG_HOME", fs::absolute(command.settings_folder).c_str(), true);
    return Run(Settle(std::move(command), errors), plugin, out, errors).Execute();
  } catch (const Canceled& canceled) {
    Tell(errors, canceled.what());
    return kInterrupted;
  } catch (const UsageError& error) {
    Tell(errors, error.what());
    return kWrongUsage;
  } catch (const std::bad_alloc&) {
    Tell(errors, "there is not enough memory");
    return kFailed;
  } catch (const std::exception& error) {
    Tell(errors, DescribeFailure(error));
    return kFailed;
  }
}
