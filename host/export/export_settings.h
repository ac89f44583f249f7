#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "api/export_terms.h"
#include "host/actions/action_descriptor.h"
#include "host/actions/text_terms.h"
#include "host/documents/document.h"

// How a document is exported: what the command line asks for, then what a recorded action says, then the defaults.
class ExportSettings {
 public:
  void Ask(const export_terms::Term& term, ActionValue value) { asked_.Put(term.key, std::move(value)); }
  const EditorDescriptor& GetAsked() const { return asked_; }

  // Takes over what a recording says. A size that was asked for replaces the recorded one, and a recorded palette goes
  // before the recorded reduction: then the return value says so, else it is "". What a recording that only keeps
  // settings says about saving doesn't count, unless the command line names the operation.
  std::string Replay(EditorDescriptor recorded);

  // A palette that was asked for says how colours are reduced, and a number of colours ends "Auto", as in the window.
  // Throws a UsageError for another reduction beside a palette.
  void UseGivenColors();

  // Whether this format, a name of one or "png", has all settings of the command line.
  bool CanBe(std::string_view format) const;

  // Takes this value when neither the command line nor the recorded action has one.
  void Suggest(Key key, std::string_view text);

  // Takes this format, a name of one or "png", when the command line has none. It goes before what a recording says.
  void PreferFormat(std::string_view format);

  // Pictures of few colours then become GIFs, unless anybody says otherwise.
  void AvoidPNG8() { avoids_png8_ = true; }

  // From now on they are only kept in the document, whatever suits the place of a save.
  void OnlyRemember();

  // What the command line says, or else the recorded action, or else what was suggested; null for nothing.
  const ActionValue* Find(Key key) const;

  // Size of the result in percent. Throws a Failure for one that can't be made.
  void AskForScale(double width, double height);

  // False when the settings are only kept in the document.
  bool WritesFiles() const;

  bool WritesPage() const;

  bool ChoosesSlices() const;

  // Whether anything says how pictures are optimised: the command line, the recorded action or the name of the result.
  bool HasTargetSettings() const;

  // Leaves only what the command line says of it. False when the recorded action said nothing.
  bool PassOverRecordedTargetSettings();

  // Whether the command line says one, also by the name of the result.
  bool AsksForFormat() const;

  // A format that is named begins with its usual settings. Without one, slices keep theirs and what they have stored.
  bool NamesFormat() const;

  // Leaves of how a recorded document was optimised only what somebody has said, also for other formats that documents
  // can get.
  void ReduceToNamed(const Document& document, EditorDescriptor& recorded) const;

  // Whether files carry the profile of their document; nothing when its stored settings tell.
  std::optional<bool> EmbedsProfile() const;

  // Whether documents can get different formats.
  bool LeavesFormatOpen() const;

  // End of the file names of images, with its dot; empty while the format depends on the document.
  std::string_view GetExtension() const;

  // The chosen format, or else one that suits the picture and has all settings.
  ActionValue GetFormat(const Document& document) const;

  // The end of file names in that format.
  std::string_view GetExtensionFor(const Document& document) const;

  // The formats that have all settings and fit the name of the result; the first is that of GetFormat().
  ActionList ListFormats(const Document& document) const;

  // Throws a UsageError when no format, or not the chosen one, has all settings that were asked for, or when they leave
  // colours open or rule each other out.
  void Check() const;

  // Why pictures don't change as `lossy` says, or "".
  std::string FindLossyConflict() const;

  // Throws a Failure when the document would be scaled to more than the plug-in makes.
  void CheckSize(const Document& document) const;

  // Throws a Failure when the command line names slices that the document doesn't have. A recording may have been made
  // for another document: it fails only when all of its slices are missing. Answers a warning about the others, or "".
  std::string CheckSlices(const Document& document) const;

  // "6 (lake), 9 (at 480,300)": those of the document that are chosen, so that nobody takes one for another, and those
  // that share their settings.
  std::string DescribeChosenSlices(const Document& document) const;

  // Settings of the recorded action that the document's format lacks: the recording's own one, if it says one.
  std::set<std::string_view> ListUnused(const Document& document) const;

  // The whole recording for this document, without a destination. Nothing is left to what an earlier run used, but to
  // what the document has stored.
  EditorDescriptor MakeAction(const Document& document) const;

  // What a window begins with. Where nothing is said, the document's own settings hold, or else those used last; the
  // latter also for a format that the command line names alone.
  EditorDescriptor MakeProposal(const Document& document) const;

  // Where the recorded action saves; empty when it doesn't say.
  std::filesystem::path GetRecordedDestination() const;

  // The document that the recorded file's name is kept for; empty when it doesn't say.
  std::string GetDestinationOwner() const { return recorded_.Get<std::string>(kTextKeyDestinationOwner); }

  // Whether the command line says how large the result is, in percent or in pixels.
  bool AsksForSize() const;

 private:
  size_t ChooseFormat(const Document& document) const;
  bool HasAllThatIsAsked(const ActionValue* format) const;  // one of those that it stands for
  static bool FormatHasAllOf(const EditorDescriptor& settings, size_t format_row);
  bool HasAllSettings(size_t format_row) const;  // of the command line and the recorded action
  void CheckFormat() const;
  void CheckPalette() const;

  EditorDescriptor asked_;
  EditorDescriptor recorded_;
  EditorDescriptor suggested_;
  bool avoids_png8_ = false;
};

// A side of the result in pixels, before it is rounded. Without a scale it keeps its length.
double GetScaledSide(int side, const ActionValue* scale);

// What says how pictures are optimised.
void RemoveTargetSettings(EditorDescriptor& action);

// Whether two recordings of saves optimise pictures alike.
bool HaveSameTargetSettings(EditorDescriptor a, EditorDescriptor b);

// Leaves the colours of a named palette, since others may have another one of that name, or none.
void RecordColorsOfPalette(EditorDescriptor& recorded);

// Whether half-transparent parts become patterns. No matte is then mixed into them unless one is asked for.
bool DithersTransparency(const EditorDescriptor& action);

// Whether the operation of an action writes files, and doesn't just store settings.
bool IsSave(const ActionValue& operation);
