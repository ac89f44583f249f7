#include "host/command_line/program.h"

#include <algorithm>
#include <cstdlib>
#include <future>
#include <optional>
#include <ostream>
#include <set>

#include "host/actions/term_values.h"
#include "host/command_line/action_file.h"
#include "host/command_line/command_line.h"
#include "host/command_line/destination.h"
#include "host/command_line/export_report.h"
#include "host/command_line/option_effects.h"
#include "host/command_line/sources.h"
#include "host/command_line/terminal_progress.h"
#include "host/command_line/terminal_text.h"
#include "host/documents/document_file.h"
#include "host/documents/stored_background.h"
#include "host/earlier_results.h"
#include "host/export/plugin_library.h"
#include "host/export/stored_settings.h"
#include "host/export/window_run.h"
#include "host/file_bytes.h"
#include "host/interrupt.h"
#include "host/suites/window_library.h"
#include "host/user_settings.h"

namespace fs = std::filesystem;

namespace {

void Tell(std::ostream& errors, const std::string& text) {
  errors << "trimwell: " << MakeTerminalText(text) << std::endl;
}

// What holds for every document so far, when it also holds for this one.
template <typename Text>
void KeepCommon(std::optional<std::set<Text>>& common, const std::set<Text>& own) {
  if (!common) common = own;
  std::erase_if(*common, [&](const Text& text) { return !own.contains(text); });
}

// One run: the jobs share what was asked for, the files written so far, and the terminal.
class Run {
 public:
  Run(CommandLine command, VDEntryPoint plugin, std::ostream& out, std::ostream& errors)
      : command_(std::move(command)),
        plugin_(plugin),
        sources_(ExpandFolders(command_.sources)),
        output_(ListAllSources(sources_)),
        out_(out),
        errors_(errors),
        report_(out),
        progress_(command_.is_quiet) {
    output_.AddSources(command_.read_files);
  }

  int Execute() {
    RequireMayRecord(command_.record);
    if (!command_.replay.empty()) TellOfReplay(command_.request.settings.Replay(ReadActionFile(command_.replay)));
    ChooseDestination(command_, sources_.size() > 1 && !command_.is_animation);
    CheckSettings();
    if (command_.has_window) {
      LoadWindowModule(GetWindowModulePath(), WasInterrupted);
    } else {
      RefuseToReplaceSources();
    }
    PrepareFolder(command_);
    if (command_.has_window) PrepareSettingsFolder();
    if (plugin_ == nullptr) plugin_ = LoadPlugin(GetPluginPath());
    if (command_.has_window) {
      if (ShowWindow() && !command_.is_animation) ExportFrom(1);
    } else if (command_.is_animation) {
      ExportOne(sources_[0], std::async(std::launch::deferred, OpenAnimation, sources_, GetDeepColors()));
    } else {
      ExportFrom(0);
    }
    TellOfUnusedSettings();
    for (const std::string& text : idle_options_.value_or(std::set<std::string>())) Tell(errors_, text);
    if (!command_.is_quiet) report_.Finish();
    return has_failed_ ? kFailed : kDone;
  }

 private:
  void CheckSettings() {
    ExportSettings& settings = command_.request.settings;
    if (command_.is_animation && sources_.size() < 2) throw UsageError("--animate needs several pictures");
    if (command_.is_animation) settings.Suggest(kVDKeyFormat, "gif");
    settings.Check();
    TellOfReplay(settings.FindLossyConflict());
    if (command_.is_animation && settings.GetExtension() != ".gif")
      throw UsageError("--animate makes GIF files: leave out the other format");
    if (!settings.WritesFiles() && !settings.HasTargetSettings() && command_.request.output.IsEmpty())
      throw UsageError("there are no settings to remember: add some, like --colors 32 or --layout layers");
  }

  void TellOfReplay(const std::string& text) const {
    if (!text.empty()) Tell(errors_, command_.replay.string() + ": " + text);
  }

  // Without it everything works, and nothing is remembered.
  void PrepareSettingsFolder() const {
    try {
      MakeUserSettingsFolder();
    } catch (const Failure& failure) {
      Tell(errors_, failure.what());
    }
  }

  // Finds the usual mistake before anything is written. The names of pages and slices are only known afterwards.
  void RefuseToReplaceSources() const {
    const std::string_view extension = command_.request.settings.GetExtension();
    if (extension.empty() || command_.is_animation || !command_.request.file_name.empty()) return;
    for (const fs::path& source : sources_) {
      const fs::path result = command_.request.folder / source.filename().replace_extension(extension);
      if (!IsDocumentFile(source) && output_.IsSource(result))
        throw UsageError(result.string() + " is a source and would be replaced: choose another folder with --out");
    }
  }

  DeepColors GetDeepColors() const {
    const ActionValue* embeds = command_.request.settings.Find(kVDKeyEmbedProfile);
    const bool embeds_profile = embeds != nullptr && *embeds == ActionValue(true);
    const bool keeps_space = embeds_profile || command_.request.convert_to_srgb == false;
    return keeps_space ? DeepColors::kKeepSpace : DeepColors::kBecomeSRGB;
  }

  // True when the user has saved. What was recorded then is the request for all further sources.
  bool ShowWindow() {
    const fs::path& source = sources_[0];
    const ExportWatcher watcher = MakeWatcher(source.filename());
    Document document =
        command_.is_animation ? OpenAnimation(sources_, GetDeepColors()) : OpenSource(source, GetDeepColors());
    Prepare(document, watcher);
    const int loops = document.loops;
    const WindowResult result = ExportInWindow(plugin_, document, FitRequest(document, watcher), watcher, output_);
    const bool has_saved = !result.files.empty();
    if (has_saved && !command_.is_quiet) report_.Add(document, result.files);
    if (result.has_changed_document && command_.updates_documents.value_or(true) && IsDocumentFile(source))
      Update(source, document, watcher);
    if (has_saved) {
      command_.out = command_.request.folder = result.folder;
      command_.request.file_name.clear();
      command_.request.replaceable = Replaceable::kUnseenResults;
      command_.request.model_records = document.records;
      if (document.loops != loops) command_.loops = document.loops;
      if (IsCut(document)) model_slices_ = document.slices;
      command_.request.settings = {};
      command_.request.settings.Replay(result.recorded);
    }
    Record(result.recorded);
    if (!has_saved && WasInterrupted()) throw Canceled();
    if (result.is_canceled && !command_.is_quiet) out_ << "nothing was saved" << std::endl;
    return has_saved;
  }

  void ExportFrom(size_t first) {
    if (first == sources_.size()) return;
    written_documents_ = first;
    try {
      ExportInTurn(first);
    } catch (const Canceled&) {
      if (sources_.size() == 1) throw;
      throw Canceled(": " + std::to_string(written_documents_) + " of " + std::to_string(sources_.size()) +
                     " documents were written");
    }
  }

  // The next document is opened while the plug-in works on the one before, if the system has a thread for it.
  void ExportInTurn(size_t first) {
    for (const fs::path& source : sources_) report_.MakeRoomFor(command_.request.folder / source.filename());
    std::future<Document> next = std::async(std::launch::deferred, OpenSource, sources_[first], GetDeepColors());
    for (size_t i = first; i < sources_.size(); ++i) {
      std::future<Document> document = std::move(next);
      if (i + 1 < sources_.size())
        next = std::async(std::launch::async | std::launch::deferred, OpenSource, sources_[i + 1], GetDeepColors());
      ExportOne(sources_[i], std::move(document));
    }
  }

  void ExportOne(const fs::path& source, std::future<Document> opened) {
    const std::string label = MakeTerminalText(source.filename().native());
    try {
      progress_.Show(label, 0);
      if (WasInterrupted()) throw Canceled();
      Document document = opened.get();
      Export(source, document, MakeWatcher(label));
      ++written_documents_;
    } catch (const Canceled&) {
      throw;
    } catch (const std::bad_alloc&) {
      Complain(source.string() + ": there is not enough memory");
    } catch (const std::exception& failure) {
      Complain(DescribeFailure(failure));
    }
  }

  // Slices that were tuned in the window have settings of their own, and its recording holds those of one.
  void TakeOverSlices(Document& document, const ExportWatcher& watcher) const {
    if (model_slices_.empty() || HasStoredSettings(document)) return;
    if (TakeSettingsOfSlices(document, model_slices_, command_.request.model_records)) return;
    const auto place = [](const Slice& slice) { return std::pair(slice.top, slice.left); };
    const Slice& recorded = *std::ranges::min_element(model_slices_, {}, place);
    watcher.show_warning("its slices aren't those of " + sources_[0].filename().string() +
                         ": all of it gets the settings of the slice " + recorded.name + " there");
  }

  void Export(const fs::path& source, Document& document, const ExportWatcher& watcher) {
    Prepare(document, watcher);
    TakeOverSlices(document, watcher);
    const ExportRequest request = MakeRequest(source, document, watcher);
    if (!command_.has_window) KeepCommon(idle_options_, ListIdleOptions(command_, request.settings, document));
    ExportResult result = ExportDocument(plugin_, document, request, watcher, output_);
    progress_.Clear();
    if (!command_.is_quiet && !result.files.empty()) report_.Add(document, result.files);
    const std::string slices = result.files.empty() ? request.settings.DescribeChosenSlices(document) : "";
    if (!command_.is_quiet && !slices.empty())
      out_ << MakeTerminalText(document.name + ": the settings are kept for " + slices) << std::endl;
    if (result.files.empty() && !IsDocumentFile(source))
      throw Failure(source.string() + ": only document files keep settings");
    // Each got the format that suits it, and is to get it again.
    const bool chose_formats = sources_.size() > 1 && request.settings.LeavesFormatOpen();
    if (chose_formats) request.settings.RemoveUnnamed(result.recorded);
    Record(result.recorded);
    // A recording may hold something for photographs and something for drawings.
    KeepCommon(unused_settings_, request.settings.ListUnused(document));
    if (request.updates_document) Update(source, document, watcher);
  }

  static void Update(const fs::path& source, const Document& document, const ExportWatcher& watcher) {
    for (const std::string& warning : UpdateDocumentFile(source, document)) watcher.show_warning(warning);
  }

  // In a window the user would see to all this.
  ExportRequest MakeRequest(const fs::path& source, const Document& document, const ExportWatcher& watcher) const {
    ExportRequest request = FitRequest(document, watcher);
    if (request.settings.WritesFiles() && !fs::is_directory(request.folder))
      throw Failure(source.string() + ": the folder " + request.folder.string() + " is gone");
    // A recorded name, whose format hasn't what was asked for beside it.
    if (!request.file_name.empty() && !IsPageName(request.file_name) && request.settings.GetExtension().empty())
      request.file_name = fs::path(request.file_name).replace_extension(request.settings.GetExtensionFor(document));
    if (IsNameForSlices(document))
      throw Failure(document.name + ": its slices become images with names of their own, so there would be no " +
                    request.file_name + ": choose a folder with --out");
    const bool is_name_taken = !request.file_name.empty() && request.replaceable == Replaceable::kOwnResults &&
                               IsResultOfOther(request.folder / request.file_name, document.sources[0]);
    if (is_name_taken) {
      watcher.show_warning("it keeps its own name, since " + request.file_name + " is the result of another source");
      request.file_name.clear();
    }
    if (WouldReplaceSourceAsPNG(document, request)) request.settings.AvoidPNG8();
    const bool updates = command_.updates_documents.value_or(!request.settings.WritesFiles());
    request.updates_document = updates && IsDocumentFile(source);
    return request;
  }

  ExportWatcher MakeWatcher(const std::string& label) {
    return {.is_canceled = WasInterrupted,
            .show_progress = [this, label](double fraction) { progress_.Show(label, fraction); },
            .show_warning =
                [this, label](const std::string& text) {
                  progress_.Clear();
                  Tell(errors_, label + ": " + text);
                }};
  }

  void Prepare(Document& document, const ExportWatcher& watcher) {
    if (!command_.request.output.IsChosen("background-image"))
      FindBackground(document, document.sources[0].parent_path());
    for (const std::string& warning : document.warnings) watcher.show_warning(warning);
    document.loops = command_.loops.value_or(document.loops);
    for (Frame& frame : document.frames) frame.delay = command_.delay.value_or(frame.delay);
  }

  ExportRequest FitRequest(const Document& document, const ExportWatcher& watcher) const {
    ExportRequest request = command_.request;
    ExportSettings& settings = request.settings;
    try {
      ScaleToPixels(document, settings);
      settings.CheckSize(document);
      const std::string warning = settings.CheckSlices(document);
      if (!warning.empty()) watcher.show_warning(warning);
    } catch (const Failure& failure) {
      throw Failure(document.name + ": " + failure.what());
    }
    // A recording holds the settings of one slice, which aren't meant for all.
    const bool keeps_slices = settings.WritesFiles() && HasStoredSettings(document) && IsCut(document);
    const bool passes_over_recording = keeps_slices && settings.DropRecordedTargetSettings();
    if (passes_over_recording && request.model_records.empty())
      watcher.show_warning("its slices keep the settings that they have stored; --remember gives them those of " +
                           command_.replay.string());
    return request;
  }

  bool IsNameForSlices(const Document& document) const {
    const ExportRequest& request = command_.request;
    return IsCut(document) && !command_.out.empty() && !request.file_name.empty() && request.settings.WritesFiles() &&
           !request.settings.WritesPage();
  }

  // This happens to a drawing that is exported beside itself. The images of pages lie in a folder of their own.
  bool WouldReplaceSourceAsPNG(const Document& document, const ExportRequest& request) const {
    return request.file_name.empty() && !IsCut(document) &&
           output_.IsSource(request.folder / fs::path(document.name).replace_extension(".png"));
  }

  // Pictures keep their proportions. Both sides together are a frame, into which small ones fit as they are.
  void ScaleToPixels(const Document& document, ExportSettings& settings) const {
    if (command_.width == 0 && command_.height == 0) return;
    const double across = 100.0 * command_.width / document.width;
    const double down = 100.0 * command_.height / document.height;
    const bool is_frame = command_.width != 0 && command_.height != 0;
    const double scale = is_frame ? std::min({across, down, 100.0}) : std::max(across, down);
    settings.AskForScale(scale, scale);
  }

  // The first export stands for all: they share their settings.
  void Record(EditorDescriptor recorded) {
    if (command_.record.empty() || recorded.size() == 0) return;
    const bool has_destination = !command_.out.empty() || !command_.request.settings.GetRecordedDestination().empty();
    if (!has_destination) {
      recorded.Remove(kVDKeyDestination);
      recorded.Remove(kVDKeyDestinationIsFolder);
    }
    const fs::path file = std::exchange(command_.record, fs::path());
    if (output_.IsResult(file)) throw Failure("--record would replace " + file.string() + ", which is a result");
    WriteActionFile(file, recorded);
    const std::string missing = NameUnrecordedOptions(command_, sources_.size() > 1 && !command_.is_animation);
    if (!missing.empty()) Tell(errors_, file.string() + " doesn't hold what these say: " + missing);
  }

  void TellOfUnusedSettings() const {
    std::string names;
    for (std::string_view name : unused_settings_.value_or(std::set<std::string_view>()))
      names += (names.empty() ? "" : ", ") + std::string(name);
    if (!names.empty())
      Tell(errors_, command_.replay.string() + ": not used, since the format has no such setting: " + names);
  }

  void Complain(const std::string& text) {
    progress_.Clear();
    Tell(errors_, text);
    has_failed_ = true;
  }

  CommandLine command_;
  VDEntryPoint plugin_;
  std::vector<fs::path> sources_;
  std::vector<Slice> model_slices_;  // of the document that was saved in the window
  OutputFiles output_;
  std::ostream& out_;
  std::ostream& errors_;
  ExportReport report_;
  TerminalProgress progress_;
  // What no document so far could use, of the recording and of the command line.
  std::optional<std::set<std::string_view>> unused_settings_;
  std::optional<std::set<std::string>> idle_options_;
  bool has_failed_ = false;
  size_t written_documents_ = 0;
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
    return Run(std::move(command), plugin, out, errors).Execute();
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
