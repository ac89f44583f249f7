#include "api/property_procedures.h"

#include <algorithm>
#include <optional>

#include "host/documents/caption_property.h"
#include "host/documents/slices_property.h"
#include "host/suites/procedures.h"
#include "host/suites/session.h"

namespace {

Bytes MakeNativeUTF16(std::string_view text) {
  const std::u16string units = ToUTF16(text) + u'\0';
  const auto* bytes = reinterpret_cast<const uint8_t*>(units.data());
  return Bytes(bytes, bytes + units.size() * sizeof(char16_t));
}

// The name comes with its path when the document is a file as it is.
std::string GetNameOrPath(const Document& document) {
  const bool is_file = !document.sources.empty() && document.sources[0].filename() == document.name;
  return is_file ? std::filesystem::absolute(document.sources[0]).string() : document.name;
}

Bytes MakeSliceLineColor() {
  BigEndianWriter color;
  for (uint16_t component : {79, 128, 255}) color.Put16(component);
  return color.Take();
}

std::optional<intptr_t> MakeMaskPort(const Mask& mask) {
  if (mask.samples.empty()) return std::nullopt;
  return reinterpret_cast<intptr_t>(&CurrentSession().ports.emplace_back(VDChannelPortBody{mask.samples.data(), 1}));
}

std::optional<intptr_t> MakeTextAndVectorPort(Session& session) {
  const std::vector<uint8_t>& texts = session.document.text_mask.samples;
  const std::vector<uint8_t>& vectors = session.document.vector_mask.samples;
  if (vectors.empty()) return MakeMaskPort(session.document.text_mask);
  Mask& both = session.text_and_vector_mask;
  both.samples = vectors;
  for (size_t i = 0; i < texts.size(); ++i) both.samples[i] = std::max(both.samples[i], texts[i]);
  return MakeMaskPort(both);
}

intptr_t GetSelectedSliceID(const Document& document) {
  for (const Slice& slice : document.slices)
    if (slice.is_selected) return slice.id;
  return -1;
}

std::optional<intptr_t> GetSimple(VDCode key) {
  Session& session = CurrentSession();
  switch (key) {
    case kVDPropertySelectedSliceID:
      return GetSelectedSliceID(session.document);
    case kVDPropertySelectedSliceNumber:
      return -1;
    case kVDPropertySliceDisplay:
      return 1;
    case kVDPropertyCropFrames:
      return session.crop_frames;
    case kVDPropertyRemoveRedundantPixels:
      return session.remove_redundant_pixels;
    case kVDPropertyConvertToSRGB:
      return session.convert_to_srgb;
    case kVDPropertyTextAndVectorMask:
      return MakeTextAndVectorPort(session);
    case kVDPropertyTextMask:
      return MakeMaskPort(session.document.text_mask);
    case kVDPropertyVectorMask:
      return MakeMaskPort(session.document.vector_mask);
    case kVDPropertyPlaying:
      return 1;
    case kVDPropertyCopiedSettings:
      return session.document.has_copied_settings;
    case kVDPropertyToolTips:
      return session.window != nullptr;
    default:
      return std::nullopt;
  }
}

std::optional<Bytes> GetComplex(VDCode key) {
  const Session& session = CurrentSession();
  switch (key) {
    case kVDPropertyDocumentName:
      return MakeNativeUTF16(GetNameOrPath(session.document));
    case kVDPropertyTitle:
      return MakeNativeUTF16(session.document.texts.title);
    case kVDPropertyCaption:
      return MakeCaptionProperty(session.document.texts);
    case kVDPropertySliceLineColor:
      return MakeSliceLineColor();
    case kVDPropertySlices:
      if (!session.stored_slices.empty()) return session.stored_slices;
      if (session.document.slices.empty()) return std::nullopt;
      return MakeSlicesProperty(session.document);
    default:
      return std::nullopt;
  }
}

std::vector<ImageFormat> ReadImageFormats(const Bytes& bytes) {
  std::vector<ImageFormat> formats;
  for (BigEndianReader in(bytes); !in.AtEnd();) formats.push_back({std::max(int32_t(in.Get32()), 0), in.Get32()});
  return formats;
}

std::vector<int32_t> ReadNumbers(const Bytes& bytes) {
  std::vector<int32_t> numbers;
  for (BigEndianReader in(bytes); !in.AtEnd();) numbers.push_back(int32_t(in.Get32()));
  return numbers;
}

VDError Get(VDCode signature, VDCode key, int32_t index, intptr_t* simple, VDHandle* complex) {
  if (signature != kVDSignature || index != 0) return kVDErrorUnknownProperty;
  return Guard([&]() -> VDError {
    if (const std::optional<intptr_t> value = GetSimple(key)) {
      if (simple != nullptr) *simple = *value;
      return kVDNoError;
    }
    if (std::optional<Bytes> bytes = GetComplex(key)) {
      if (complex != nullptr) *complex = MakeHandle(std::move(*bytes));
      return kVDNoError;
    }
    return kVDErrorUnknownProperty;
  });
}

VDError Set(VDCode signature, VDCode key, int32_t index, intptr_t simple, VDHandle complex) {
  if (signature != kVDSignature || index != 0) return kVDErrorUnknownProperty;
  return Guard([&]() -> VDError {
    Session& session = CurrentSession();
    if (key == kVDPropertyBusyPointer) return kVDNoError;
    if (key == kVDPropertyLoopCount) {
      session.chosen_loops = session.document.loops = int(simple);
    } else if (key == kVDPropertyConvertToSRGB) {
      session.convert_to_srgb = int(simple);
    } else if (key == kVDPropertyEditedColors && session.save) {
      session.save->has_edited_colors = simple != 0;
    } else if (key == kVDPropertyTypedImageFolder && session.save) {
      session.save->has_typed_image_folder = simple != 0;
    } else if (key == kVDPropertyChangedOutput && session.save) {
      session.save->has_changed_output = simple != 0;
    } else if (complex == nullptr) {
      return kVDErrorUnknownProperty;
    } else if (key == kVDPropertyPageBackground && session.save) {
      session.save->output.AddSources({std::string(complex->bytes.begin(), complex->bytes.end())});
    } else if (key == kVDPropertyImageFormats && session.save) {
      session.save->image_formats = ReadImageFormats(complex->bytes);
    } else if (key == kVDPropertySlices) {
      session.stored_slices = complex->bytes;
    } else if (key == kVDPropertyRecordedSlices && session.save) {
      session.save->recorded_slices = ReadNumbers(complex->bytes);
    } else {
      return kVDErrorUnknownProperty;
    }
    return kVDNoError;
  });
}

}  // namespace

const VDPropertyProcs kPropertyProcs = {kSizeOf<VDPropertyProcs>, 1, Get, Set};
