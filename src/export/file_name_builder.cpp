#include "export/file_name_builder.h"

#include "formats/format_helper.h"
#include "foundation/text/text_editing.h"

std::u16string MakeFormatExtension(FileFormat format, bool use_long_extension) {
  const FormatDescription& description = GetFormatDescription(format);
  std::u16string extension(1, u'.');
  return extension.append(use_long_extension ? description.long_extension : description.extension);
}

std::u16string BuildFileName(const FileNameInputs& inputs, const FileSavingSettings& settings) {
  std::u16string name, extension;
  EFileNameComponent previous = EFileNameComponent::kNone;
  for (const FileNameComponent& component : settings.image_names) {
    std::u16string piece;
    switch (component.GetType()) {
      case EFileNameComponent::kDocName:
        piece = inputs.document_name;
        break;
      case EFileNameComponent::kSliceName:
        piece = inputs.slice_name;
        break;
      case EFileNameComponent::kUserText:
        piece = component.GetText().UTF16();
        break;
      // These name the rollover that shows the image; a slice's own look has none.
      case EFileNameComponent::kTriggerName:
      case EFileNameComponent::kTriggerNumber:
      case EFileNameComponent::kRolloverState:
      case EFileNameComponent::kRolloverAbbreviation:
        break;
      case EFileNameComponent::kLowerExtension:
        extension = MakeFormatExtension(inputs.format, settings.use_long_extensions);
        break;
      case EFileNameComponent::kUpperExtension:
        extension = ToUpperString(MakeFormatExtension(inputs.format, settings.use_long_extensions));
        break;
      default:
        piece = FormatFileNameComponent(component.GetType(), inputs.number, previous).UTF16();
    }
    if (piece.empty()) continue;
    name += piece;
    previous = component.GetType();
  }
  if (IsSeparatorComponent(previous)) name.pop_back();
  name = RemoveChar(std::move(name), u'/');
  if (name.empty()) name = kEmptyNameText;
  name += extension;
  if (name.find_first_not_of(u'.') == name.npos) name.insert(0, kEmptyNameText);  // dots alone lead to another folder
  return name;
}

SplitName SplitFileName(std::u16string_view name) {
  const size_t dot = std::min(name.rfind(u'.'), name.size());
  return {std::u16string(name.substr(0, dot)), std::u16string(name.substr(dot))};
}
