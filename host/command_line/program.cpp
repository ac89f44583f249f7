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
#include "host/command_line/export_report.h"
#include "host/command_line/terminal_progress.h"
#include "host/command_line/terminal_text.h"
#include "host/documents/document_file.h"
#include "host/documents/stored_background.h"
#include "host/export/plugin_call.h"
#include "host/export/plugin_library.h"
#include "host/export/window_run.h"
#include "host/file_bytes.h"
#include "host/interrupt.h"
#include "host/suites/window_library.h"
#include "host/user_settings.h"
#include "platform/text/ascii.h"

namespace fs = std::filesystem;

namespace {

std::string GetLowerExtension(const fs::path& path) { return platform::ToLowerASCII(path.extension().native()); }

bool IsPictureName(const fs::path& path) {
  const std::string extension = GetLowerExtension(path);
  return extension == ".png" || extension == ".jpg" || extension == ".jpeg";
}

// The end of a name of pictures that we don't write.
bool IsOtherPicture(std::string_view extension) {
  constexpr std::string_view kExtensions[] = {".webp", ".avif", ".bmp", ".tif", ".tiff", ".heic", ".svg"};
  return std::find(std::begin(kExtensions), std::end(kExtensions), extension) != std::end(kExtensions);
}

bool IsHidden(const fs::path& path) { return path.filename().native().starts_with('.'); }

// Throws when the folder holds none, or is closed.
std::vector<fs::path> ListPictures(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code ignored;  // what can't be a source is told when it is opened
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    if (entry.is_regular_file(ignored) && IsPictureName(entry.path()) && !IsHidden(entry.path()))
      files.push_back(entry.path());
  if (files.empty()) throw Failure(folder.string() + ": there are no PNG or JPEG pictures in this folder");
  std::ranges::sort(files);
  return files;
}

bool IsFolder(const fs::path& path) {
  std::error_code ignored;
  return fs::is_directory(path, ignored);
}

// A folder stands for the pictures in it. One without any stays in the list, and fails when its turn comes.
std::vector<fs::path> ExpandFolders(const std::vector<fs::path>& sources) {
  std::vector<fs::path> files;
  for (const fs::path& source : sources) {
    try {
      std::ranges::move(IsFolder(source) ? ListPictures(source) : std::vector{source}, std::back_inserter(files));
    } catch (const std::runtime_error&) {
      files.push_back(source);
    }
  }
  return files;
}

Document Open(const fs::path& source) {
  if (IsFolder(source)) ListPictures(source);
  return IsDocumentFile(source) ? ReadDocumentFile(source) : MakeDocument(source);
}

Document OpenAnimation(const std::vector<fs::path>& sources) {
  for (const fs::path& source : sources)
    if (IsFolder(source)) ListPictures(source);
  return MakeAnimation(sources);
}

// Also those that are opened late: an earlier result mustn't replace them.
std::vector<fs::path> ListAllSources(const std::vector<fs::path>& sources) {
  std::vector<fs::path> all;
  for (const fs::path& source : sources) {
    if (IsDocumentFile(source)) {
      std::ranges::move(ListDocumentSources(source), std::back_inserter(all));
    } else {
      all.push_back(source);
    }
  }
  return all;
}

void MakeFolder(const fs::path& folder) {
  std::error_code error, no_file;
  fs::create_directories(folder, error);
  if (!fs::is_directory(folder, no_file))
    throw Failure(folder.string() + ": the folder can't be made: " + SystemReason(error));
}

// Behind a link, ".." leads elsewhere than it reads.
fs::path ResolveStepsBack(const fs::path& folder) {
  if (std::find(folder.begin(), folder.end(), "..") == folder.end()) return folder;
  const fs::path real = fs::weakly_canonical(folder);
  return real == fs::weakly_canonical(folder.lexically_normal()) ? folder.lexically_normal() : real;
}

// Or may become one.
bool IsRecording(const fs::path& file) {
  if (!fs::exists(file) || (fs::is_regular_file(file) && fs::is_empty(file))) return true;
  try {
    return ReadActionFile(file).size() > 0;
  } catch (const Failure&) {
    return false;
  }
}

void Tell(std::ostream& errors, const std::string& text) {
  errors << "trimwell: " << MakeTerminalText(text) << std::endl;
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
    CheckRecording();
    if (!command_.replay.empty()) command_.request.settings.Replay(ReadActionFile(command_.replay));
    ChooseDestination();
    CheckSettings();
    if (command_.has_window) {
      LoadWindowModule(GetWindowModulePath(), WasInterrupted);
    } else {
      RefuseToReplaceSources();
      TellOfMissingPage();
    }
    PrepareFolder();
    PrepareSettingsFolder();
    if (plugin_ == nullptr) plugin_ = LoadPlugin(GetPluginPath());
    if (command_.has_window) {
      if (ShowWindow() && !command_.is_animation) ExportFrom(1);
    } else if (command_.is_animation) {
      ExportOne(sources_[0], std::async(std::launch::deferred, OpenAnimation, sources_));
    } else {
      ExportFrom(0);
    }
    TellOfUnusedSettings();
    if (!command_.is_quiet) report_.Finish();
    return has_failed_ ? kFailed : kDone;
  }

 private:
  // "--record *.png" would lose the first picture.
  void CheckRecording() const {
    const fs::path& file = command_.record;
    if (!IsRecording(file))
      throw UsageError("--record would replace " + file.string() + ", which is no recorded export");
    if (!GetFormatOfExtension(GetLowerExtension(file)).empty())
      throw UsageError("--record takes the name of a text file, not '" + file.string() + "'");
  }

  void ChooseDestination() {
    ExportRequest& request = command_.request;
    const bool is_asked = !command_.out.empty();
    fs::path destination = is_asked ? command_.out : request.settings.GetRecordedDestination();
    if (destination.empty()) return;
    std::error_code no_file;  // as for a name that is too long
    const bool is_folder = !destination.has_filename() || fs::is_directory(destination, no_file);
    if (!destination.has_filename()) destination = destination.parent_path();
    const std::string extension = GetLowerExtension(destination);
    const std::string_view format = GetFormatOfExtension(extension);
    const bool is_page = IsPageName(destination);
    const bool is_file = (is_page || !format.empty()) && !is_folder;
    if (!is_file && !is_folder && IsOtherPicture(extension))
      throw UsageError("--out takes a folder or the name of a GIF, JPEG, PNG or WBMP file, not '" +
                       destination.string() + "'");
    const bool is_for_several = sources_.size() > 1 && !command_.is_animation;
    if (is_file && is_asked && is_for_several)
      throw UsageError("--out needs a folder for several pictures, not the file '" + destination.string() + "'");
    request.folder = ResolveStepsBack(is_file ? destination.parent_path() : destination);
    if (request.folder.empty()) request.folder = ".";
    if (!is_file || is_for_several) return;  // a recorded name suits one document only
    request.file_name = destination.filename();
    if (is_asked) {
      is_page ? request.settings.Suggest(kVDKeySaveHTML, "yes") : request.settings.SuggestFormat(format);
    }
    is_page ? FitPageExtension(extension.substr(1), is_asked) : FitFileName(format, is_asked);
  }

  void FitPageExtension(const std::string& extension, bool is_asked) {
    if (command_.request.output.Suggest("page-extension", extension) != extension && is_asked)
      throw UsageError("--page-extension doesn't fit the name '" + command_.request.file_name + "'");
  }

  // The end of a file's name says what is in it.
  void FitFileName(std::string_view format_of_name, bool is_asked) {
    std::string& name = command_.request.file_name;
    const std::string extension(command_.request.settings.GetExtension());
    if (extension.empty() || GetFormatOfExtension(extension) == format_of_name) return;
    if (is_asked)
      throw UsageError("--out takes a name that ends in " + extension + " for this format, not '" + name + "'");
    name = fs::path(name).replace_extension(extension);
  }

  void CheckSettings() {
    ExportSettings& settings = command_.request.settings;
    if (command_.is_animation && sources_.size() < 2) throw UsageError("--animate needs several pictures");
    if (command_.is_animation) settings.Suggest(kVDKeyFormat, "gif");
    settings.Check();
    if (command_.is_animation && settings.GetExtension() != ".gif")
      throw UsageError("--animate makes GIF files: leave out the other format");
    if (!settings.WritesFiles() && !settings.HasTargetSettings() && command_.request.output.IsEmpty())
      throw UsageError("there are no settings to remember: add some, like --colors 32 or --layout layers");
  }

  // Without a page its settings do nothing, unless documents keep them.
  void TellOfMissingPage() const {
    const ExportSettings& settings = command_.request.settings;
    const bool has_documents = std::ranges::any_of(sources_, IsDocumentFile);
    const bool keeps_settings = has_documents && command_.updates_documents.value_or(false);
    if (settings.WritesPage() || !settings.WritesFiles() || keeps_settings) return;
    for (std::string_view option : command_.request.output.GetPageOptions()) {
      if (has_documents && option == "background-image") continue;  // lies among the images of slices, too
      return Tell(errors_, "--" + std::string(option) + " is about the page, and none is written: add --html");
    }
  }

  // A recording doesn't say that its folder may be made.
  void PrepareFolder() const {
    const fs::path& folder = command_.request.folder;
    if (!command_.out.empty()) return MakeFolder(folder);
    if (!fs::is_directory(folder))
      throw Failure(folder.string() + ": the folder of the recorded export is gone: choose another with --out");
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

  // True when the user has saved. What was recorded then is the request for all further sources.
  bool ShowWindow() {
    const fs::path& source = sources_[0];
    const ExportWatcher watcher = MakeWatcher(source.filename());
    Document document = command_.is_animation ? OpenAnimation(sources_) : Open(source);
    Prepare(document, watcher);
    const WindowResult result = ExportInWindow(plugin_, document, FitRequest(document, watcher), watcher, output_);
    const bool has_saved = !result.files.empty();
    if (has_saved && !command_.is_quiet) report_.Add(document, result.files);
    if (result.has_changed_document && command_.updates_documents.value_or(true) && IsDocumentFile(source))
      UpdateDocumentFile(source, document);
    if (has_saved) {
      command_.out = command_.request.folder = result.folder;
      command_.request.file_name.clear();
      command_.request.model_records = document.records;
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
    std::future<Document> next = std::async(std::launch::deferred, Open, sources_[first]);
    for (size_t i = first; i < sources_.size(); ++i) {
      std::future<Document> document = std::move(next);
      if (i + 1 < sources_.size()) next = std::async(std::launch::async | std::launch::deferred, Open, sources_[i + 1]);
      ExportOne(sources_[i], std::move(document));
    }
  }

  void ExportOne(const fs::path& source, std::future<Document> opened) {
    const std::string label = MakeTerminalText(source.filename().native());
    try {
      progress_.Show(label, 0);
      if (WasInterrupted()) throw Canceled();
      Document document = opened.get();
      const ExportWatcher watcher = MakeWatcher(label);
      Prepare(document, watcher);
      ExportRequest request = FitRequest(document, watcher);
      if (WouldReplaceSourceAsPNG(document)) request.settings.AvoidPNG8();
      if (IsNameForSlices(document))
        watcher.show_warning("its slices become images with names of their own, so there is no " + request.file_name);
      const bool updates = command_.updates_documents.value_or(!request.settings.WritesFiles());
      request.updates_document = updates && IsDocumentFile(source);
      const ExportResult result = ExportDocument(plugin_, document, request, watcher, output_);
      progress_.Clear();
      if (!command_.is_quiet && !result.files.empty()) report_.Add(document, result.files);
      if (result.files.empty() && !IsDocumentFile(source))
        throw Failure(source.string() + ": only document files keep settings");
      Record(result.recorded);
      KeepUnused(request.settings.ListUnused(document));
      if (request.updates_document) UpdateDocumentFile(source, document);
      ++written_documents_;
    } catch (const Canceled&) {
      throw;
    } catch (const std::bad_alloc&) {
      Complain(source.string() + ": there is not enough memory");
    } catch (const std::exception& failure) {
      Complain(DescribeFailure(failure));
    }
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
      TakeOutForeignBackground(document, document.sources[0].parent_path());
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
    const bool keeps_slices = settings.WritesFiles() && HasStoredSettings(document) && !document.slices.empty();
    if (keeps_slices && settings.DropRecordedTargetSettings() && request.model_records.empty())
      watcher.show_warning("its slices keep the settings that they have stored; --remember gives them those of " +
                           command_.replay.string());
    return request;
  }

  bool IsNameForSlices(const Document& document) const {
    const ExportRequest& request = command_.request;
    return !document.slices.empty() && !command_.out.empty() && !request.file_name.empty() &&
           request.settings.WritesFiles() && !request.settings.WritesPage();
  }

  // As a drawing does that is exported beside itself. The images of pages lie in a folder of their own.
  bool WouldReplaceSourceAsPNG(const Document& document) const {
    const ExportRequest& request = command_.request;
    return request.file_name.empty() && document.slices.empty() &&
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
  }

  // A recording may hold something for photographs and something for drawings.
  void KeepUnused(const std::set<std::string_view>& settings) {
    if (!unused_settings_) unused_settings_ = settings;
    std::erase_if(*unused_settings_, [&](std::string_view name) { return !settings.contains(name); });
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
  OutputFiles output_;
  std::ostream& out_;
  std::ostream& errors_;
  ExportReport report_;
  TerminalProgress progress_;
  std::optional<std::set<std::string_view>> unused_settings_;  // of the recording, by all documents so far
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
