/*
 * Builds the default name of a slice by joining the texts of a configurable row of components.
 * GetDefaultSliceName hands the slice's base name, number, type and layer to BuildSliceName, which
 * asks the helper back for the components and for the layer's name. The helper thus decides where
 * names come from, while the joining is the same for documents and samples. The document's helper
 * looks up settings and layers at the time of the call and keeps nothing itself.
 */
#include "webdoc/slices/slice_name_helper.h"

#include <string>

#include "foundation/text/string_key.h"
#include "imaging/core/image/image.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice.h"

using enum EFileNameComponent;
using NanoTrellis::LocalizeStringKey;
using NanoTrellis::UnicodeString;

namespace {

// The numbers are the values of ESliceType, which GetDefaultSliceName casts to int32_t. Any other
// number gives an empty text, which BuildSliceName passes over.
UnicodeString GetSliceTypeText(int32_t type) {
  switch (type) {
    case 0:
      return LocalizeStringKey("$$$/Preference/Slice/NameComponent/SliceType/NoImage=NoImage");
    case 1:
      return LocalizeStringKey("$$$/Preference/Slice/NameComponent/SliceType/Image=Image");
    case 2:
      return LocalizeStringKey("$$$/Preference/Slice/NameComponent/SliceType/Rollover=Rollover");
    case 3:
      return LocalizeStringKey("$$$/Preference/Slice/NameComponent/SliceType/Table=Table");
    default:
      return {};
  }
}

UnicodeString GetLayerText(EFileNameComponent type, int32_t slice_number, LayerID layer,
                           const Vireo::SliceNameHelper& names) {
  if (std::optional<UnicodeString> name = names.FindLayerName(layer)) return *name;
  // Comes before the test for the sample layer, so a sample shows the number for this component
  // and the words "LayerName" for kLayerName alone.
  if (type == kLayerNameOrSliceNumber) return FormatFileNameComponent(kTwoDigits, slice_number, kNone);
  if (layer == kSampleLayer) return LocalizeStringKey("$$$/Preference/Slice/NameComponent/LayerName=LayerName");
  return {};
}

}  // namespace

UnicodeString BuildSliceName(const UnicodeString& document_name, int32_t slice_number, int32_t slice_type,
                             LayerID layer, const Vireo::SliceNameHelper& names) {
  auto get_text = [&](const FileNameComponent& component, EFileNameComponent previous) -> UnicodeString {
    switch (component.GetType()) {
      case kDocName:
        return document_name;
      case kSliceType:
        return GetSliceTypeText(slice_type);
      case kSlice:
        return LocalizeStringKey("$$$/Preference/Slice/NameComponent/Slice=Slice");
      case kUserText:
        return component.GetText();
      case kLayerName:
      case kLayerNameOrSliceNumber:
        return GetLayerText(component.GetType(), slice_number, layer, names);
      default:
        return FormatFileNameComponent(component.GetType(), slice_number, previous);
    }
  };
  std::u16string name;
  EFileNameComponent previous = kNone;
  for (const FileNameComponent& component : names.GetSliceNameComponents()) {
    UnicodeString text = get_text(component, previous);
    // A component without text doesn't become `previous`, so a separator before it still counts as
    // the last one. For "page", a separator and a layer without a name, the separator is then
    // taken off below and "page" remains.
    if (text.IsEmpty()) continue;
    name += text.UTF16();
    previous = component.GetType();
  }
  // Removes one UTF-16 unit, so a separator's text must be exactly that long. The name can't be
  // empty here, since `previous` is set only after text was added.
  if (IsSeparatorComponent(previous)) name.pop_back();
  return name.empty() ? UnicodeString(kEmptyNameText) : UnicodeString(name);
}

namespace Vireo {

UnicodeString SliceNameHelper::GetDefaultSliceName(const Slice& slice) const {
  return BuildSliceName(slice.GetBaseName(), slice.GetSliceNumber(), int32_t(slice.GetType()),
                        slice.GetAssociatedLayer(), *this);
}

const FileNameComponents& ImageDocDataSliceNameHelper::GetSliceNameComponents() const {
  return document_.GetOutputSettings().html.file_saving.slice_names;
}

std::optional<UnicodeString> ImageDocDataSliceNameHelper::FindLayerName(LayerID id) const {
  const CLayer* layer = document_.GetImage().FindLayerByID(id);
  // A layer with an empty name counts as not found, which lets GetLayerText fall back to the
  // slice's number.
  if (!layer || layer->GetName().text.IsEmpty()) return {};
  return layer->GetName().text;
}

}  // namespace Vireo
