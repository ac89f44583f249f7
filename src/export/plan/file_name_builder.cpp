/*
 * Builds file names for images and pages from a list of components, and supplies or splits off
 * extensions. The public builders differ in the components and the extension that they hand to
 * JoinComponents. It asks a PieceMaker for one piece after another, keeps the extension apart and
 * repairs the joined text at the end. The order of components matters, since each piece is made
 * with knowledge of the last one that gave text.
 */
#include "export/plan/file_name_builder.h"

#include "formats/format_helper.h"
#include "foundation/exceptions.h"
#include "foundation/text/text_editing.h"
#include "html/text/output_paths.h"
#include "platform/text/code_units.h"

namespace {

using Component = EFileNameComponent;

std::u16string Localize(const char* key) { return NanoTrellis::LocalizeStringKey(NanoTrellis::StringKey(key)).UTF16(); }

std::u16string GetFirstCharacter(const std::u16string& text) {
  // A character outside the basic plane takes two code units, and half of it would be invalid
  // text. Empty text stays empty.
  const bool begins_with_pair = !text.empty() && platform::IsLeadingSurrogate(text[0]);
  return text.substr(0, begins_with_pair ? 2 : 1);
}

// Makes the pieces of one name in turn.
class PieceMaker {
 public:
  // Keeps a reference to the inputs, so they must outlive it. One object serves one name, because
  // it remembers whether a name was given.
  explicit PieceMaker(const FileNameInputs& inputs) : inputs_(inputs) {}

  std::u16string Make(const FileNameComponent& component, Component previous) {
    switch (component.GetType()) {
      case Component::kDocName:
        return inputs_.document_name;
      case Component::kSliceName:
        return TakeName(inputs_.slice_name);
      case Component::kTriggerName:
        return TakeName(inputs_.trigger_name);
      case Component::kTriggerNumber:
        // The default of -1 stands for an image without a trigger.
        if (inputs_.trigger_number < 0) return {};
        return FormatFileNameComponent(Component::kTwoDigits, inputs_.trigger_number, previous).UTF16();
      case Component::kRolloverState:
        return inputs_.rollover_state;
      case Component::kRolloverAbbreviation:
        return GetFirstCharacter(inputs_.rollover_state);
      case Component::kUserText:
        return component.GetText().UTF16();
      case Component::kLowerExtension:
      case Component::kUpperExtension:
        return {};
      default:
        return FormatFileNameComponent(component.GetType(), inputs_.number, previous).UTF16();
    }
  }

 private:
  // A slice that is its own trigger is named once.
  std::u16string TakeName(const std::u16string& name) {
    // The exchange comes first so that each call sets the flag. With slice and trigger both
    // "home", the first call gives "home" and the second nothing; with different names both
    // appear.
    const bool is_repeated = std::exchange(has_name_, true) && inputs_.slice_name == inputs_.trigger_name;
    return is_repeated ? std::u16string() : name;
  }

  const FileNameInputs& inputs_;
  bool has_name_ = false;
};

std::u16string JoinComponents(const FileNameComponents& components, const FileNameInputs& inputs,
                              const std::u16string& lower_extension) {
  std::u16string name, extension;
  PieceMaker pieces(inputs);
  Component previous = Component::kNone;
  for (const FileNameComponent& component : components) {
    if (component.GetType() == Component::kLowerExtension) extension = lower_extension;
    if (component.GetType() == Component::kUpperExtension) extension = ToUpperString(lower_extension);
    const std::u16string piece = pieces.Make(component, previous);
    // An empty piece leaves `previous` alone, so the next piece and the trimming below look back
    // to the last one that gave text.
    if (piece.empty()) continue;
    name += piece;
    previous = component.GetType();
  }
  // Drops a separator that has nothing after it, such as one before an empty trigger name.
  if (IsSeparatorComponent(previous)) name.pop_back();
  name = RemoveChar(std::move(name), u'/');
  if (name.empty()) name = kEmptyNameText;
  // Added after the repairs, so that an empty name gets its placeholder in front of the extension.
  name += extension;
  if (name.find_first_not_of(u'.') == name.npos) name.insert(0, kEmptyNameText);  // dots alone lead to another folder
  return name;
}

}  // namespace

std::u16string BuildFileName(const FileNameInputs& inputs, const FileSavingSettings& settings) {
  return JoinComponents(settings.image_names, inputs, MakeFormatExtension(inputs.format, settings.use_long_extensions));
}

std::u16string MakePageFileName(const FileNameInputs& inputs, const HTMLSettings& settings) {
  return JoinComponents(settings.file_saving.html_names, inputs,
                        u'.' + GetHTMLExtension(settings.use_long_html_extension));
}

std::u16string BuildSampleFileName(const FileNameComponents& components) {
  const FileNameInputs inputs{.slice_name = Localize("$$$/DocSettings/Saving/FileSample/MySlice=MySlice"),
                              .document_name = Localize("$$$/DocSettings/Saving/FileSample/MyFile=MyFile"),
                              .trigger_name = Localize("$$$/DocSettings/Saving/FileSample/MyTrigger=MyTrigger"),
                              .trigger_number = 1,
                              .rollover_state = Localize("$$$/DocSettings/Saving/FileSample/over=over")};
  // `format` and `number` keep their defaults, so the sample is a GIF with number 1.
  return JoinComponents(components, inputs, MakeFormatExtension(inputs.format, false));
}

std::u16string GetRolloverStateSuffix(EWhichState kind) {
  // Indexed by the value of the kind, so the order must follow the enumeration.
  constexpr const char* kKeys[] = {"$$$/HtmlUtilities/Export/Over=over",   "$$$/HtmlUtilities/Export/Down=down",
                                   "$$$/HtmlUtilities/Export/Click=click", "$$$/HtmlUtilities/Export/Out=out",
                                   "$$$/HtmlUtilities/Export/Up=up",       "$$$/HtmlUtilities/Export/Selected=sel"};
  if (kind == EWhichState::kSelectedOver) return u"selover";
  if (kind == EWhichState::kSelectedDown) return u"seldown";
  // As size_t a negative value becomes huge, so one comparison covers both ends.
  if (size_t(kind) >= std::size(kKeys)) NanoTrellis::ThrowNullPointerException();
  return Localize(kKeys[size_t(kind)]);
}

std::u16string MakeFormatExtension(FileFormat format, bool use_long_extension) {
  if (!CanWriteFormat(format)) return {};
  const FormatDescription& description = GetFormatDescription(format);
  std::u16string extension(1, u'.');
  return extension.append(use_long_extension ? description.long_extension : description.extension);
}

SplitName SplitFileName(std::u16string_view name) {
  // Without a dot rfind gives npos, which min turns into the full length: all base, no extension.
  // "a.tar.gz" splits into "a.tar" and ".gz".
  const size_t dot = std::min(name.rfind(u'.'), name.size());
  return {std::u16string(name.substr(0, dot)), std::u16string(name.substr(dot))};
}
