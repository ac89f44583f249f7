#include "plugin/editor/host_image_source.h"

#include <algorithm>
#include <array>

#include "api/export_terms.h"
#include "document/recorded_slices.h"
#include "export/plan/output_file_plan.h"
#include "foundation/byte_order.h"
#include "foundation/file_exceptions.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "imaging/core/image/image.h"
#include "plugin/editor/host_handle.h"
#include "plugin/editor/host_suites.h"
#include "plugin/editor/image_builder.h"
#include "target_settings/target_settings.h"
#include "webdoc/slices/slice_iterator.h"

using NanoTrellis::UnicodeString;

namespace {

struct TextField {
  DocText text;
  IPTCRecord::Field field;
};
constexpr TextField kTextFields[] = {
    {DocText::kCaption, IPTCRecord::kCaption},
    {DocText::kCopyright, IPTCRecord::kCopyright},
    {DocText::kTitle, IPTCRecord::kObjectName},
    {DocText::kCaptionWriter, IPTCRecord::kWriter},
    {DocText::kHeadline, IPTCRecord::kHeadline},
    {DocText::kInstructions, IPTCRecord::kInstructions},
    {DocText::kAuthor, IPTCRecord::kByline},
    {DocText::kAuthorsPosition, IPTCRecord::kBylineTitle},
    {DocText::kCredit, IPTCRecord::kCredit},
    {DocText::kSource, IPTCRecord::kSource},
    {DocText::kFileInfoTitle, IPTCRecord::kObjectName},
    {DocText::kDateCreated, IPTCRecord::kDateCreated},
    {DocText::kCity, IPTCRecord::kCity},
    {DocText::kState, IPTCRecord::kState},
    {DocText::kCountry, IPTCRecord::kCountry},
    {DocText::kTransmissionReference, IPTCRecord::kTransmissionReference},
    {DocText::kCategory, IPTCRecord::kCategory},
};

ColorTable MakeColorTable(const VDExportRecord& record) {
  std::array<NativeQuad, ColorTable::kMaxCount> colors;
  for (size_t i = 0; i < colors.size(); ++i) {
    const uint8_t opacity = int32_t(i) == record.transparent_index ? 0 : 255;
    colors[i] = {record.indexed_blue[i], record.indexed_green[i], record.indexed_red[i], opacity};
  }
  return ColorTable(std::span(colors).first(size_t(std::clamp(record.indexed_color_count, 0, ColorTable::kMaxCount))));
}

IPTCRecord ReadTexts(const HostDocumentRecords& records) {
  IPTCRecord texts;
  const auto bytes = records.GetData(kVDPropertyCaption);
  if (!bytes) return texts;
  try {
    SReadStream stream(*bytes, std::endian::big);
    texts.Read(stream);
  } catch (const ReadOffEndException&) {  // the texts before the damage count; the record is never written back
  }
  return texts;
}

// A text as the editor hands it over: UTF-16 in memory, up to a zero unit.
std::u16string ReadNativeUTF16(std::span<const uint8_t> bytes) {
  std::u16string text;
  for (size_t i = 0; i + 2 <= bytes.size(); i += 2) {
    const char16_t unit = LoadLittle<uint16_t>(&bytes[i]);
    if (unit == 0) break;
    text += unit;
  }
  return text;
}

}  // namespace

HostImageSource::HostImageSource(VDExportRecord& record)
    : ImageSource({record.image_width, record.image_height}),
      record_(record),
      records_(record),
      animation_(FindAnimationSuite()),
      texts_(ReadTexts(records_)) {
  if (record.image_mode == kVDImageModeIndexed) color_table_ = MakeColorTable(record);
}

// Editors name a document by its whole path when it has one.
std::u16string HostImageSource::GetNameOrPath() const {
  const auto bytes = records_.GetData(kVDPropertyDocumentName);
  return bytes ? ReadNativeUTF16(*bytes) : NativeToWString(record_.document_file_name);
}

UnicodeString HostImageSource::GetDocumentName() const {
  const std::u16string name = GetNameOrPath();
  return name.find(u'/') == name.npos ? name : TextAfterLast(name, u'/');
}

std::string HostImageSource::GetDocumentPath() const {
  const std::u16string path = GetNameOrPath();
  return path.starts_with(u'/') ? WStringToNativeString(path) : std::string();
}

UnicodeString HostImageSource::GetText(DocText text) const {
  if (text == DocText::kTitle)  // the record's has room for 64 bytes
    if (const auto title = records_.GetData(kVDPropertyTitle)) return ReadNativeUTF16(*title);
  if (text == DocText::kKeywords) {
    std::string lines;
    for (const std::string& keyword : texts_.keywords) lines += keyword + '\n';
    return UnicodeStringFromNative(lines);
  }
  const auto found = std::ranges::find(kTextFields, text, &TextField::text);
  return found == std::end(kTextFields) ? UnicodeString() : UnicodeStringFromNative(texts_.GetField(found->field));
}

bool HostImageSource::HasTransparency() const {
  if (record_.image_mode == kVDImageModeIndexed) return record_.transparent_index != kVDNoTransparentIndex;
  return record_.document->transparency != nullptr;
}

// Only the profile of an RGB document describes the pixels that we get.
MemBlockRef HostImageSource::GetColorProfile() const {
  const bool is_rgb = record_.image_mode == kVDImageModeRGB || record_.image_mode == kVDImageModeRGB16;
  if (!record_.color_profile_allowed || !is_rgb) return nullptr;
  const std::vector<uint8_t> profile = CopyHandleBytes(*record_.handles, record_.color_profile);
  return profile.empty() ? nullptr : NewMemBlockFromBytes(profile);
}

std::vector<SliceID> HostImageSource::GetSelectedSlices(const Vireo::SliceList& slices) const {
  const intptr_t id = records_.GetNumber(kVDPropertySelectedSliceID).value_or(-1);
  if (id < 0) return {};
  if (slices.ContainsSlice(SliceID(int32_t(id)))) return {SliceID(int32_t(id))};
  // Automatic slices have new IDs, but still their numbers.
  const intptr_t number = records_.GetNumber(kVDPropertySelectedSliceNumber).value_or(-1);
  std::vector<SliceID> selected;
  for (const Vireo::Slice& slice : slices.GetSlices())
    if (number >= 0 && slice.GetSliceNumber() == number) selected.push_back(slice.GetSliceID());
  return selected;
}

int32_t HostImageSource::FindAlphaChannel(const UnicodeString& name) const {
  for (const VDChannel* channel = record_.document->alphas; channel; channel = channel->next)
    if (UnicodeStringFromNative(channel->name) == name) return channel->alpha_id;
  return ZonedInfo::kNoChannel;
}

bool HostImageSource::WriteRecord(DocumentRecord record, const MemBlock& block) {
  if (!records_.Write(record, block)) return false;
  SetModified();
  return true;
}

bool HostImageSource::DeleteRecord(DocumentRecord record) {
  if (!records_.Delete(record)) return false;
  SetModified();
  return true;
}

void HostImageSource::WriteAnimationLoop(int32_t count) {
  record_.properties->Set(kVDSignature, kVDPropertyLoopCount, 0, count, nullptr);
}

void HostImageSource::WillSaveImages(const FilePath&, const OutputSettings&, CImageDocData& document,
                                     const OutputFilePlan& plan, LProgressScope&) {
  std::vector<int32_t> formats;
  for (const auto& [key, file] : plan.GetFilesToWrite()) {
    const FileFormat format = document.GetTargetSettings(key.slice.GetGroupID()).file_format;
    for (int32_t name : NameSlices({key.slice.GetSliceID()}, document.GetSliceLists()))  // none for spacers
      formats.insert(formats.end(), {name, int32_t(LookupEnumID(export_terms::kFormats, int32_t(format), 0))});
  }
  TellHost(record_, kVDPropertyImageFormats, formats);
}

void HostImageSource::WillSavePage(const FilePath& background, bool has_typed_image_folder, bool has_changed_output) {
  const std::string path = background.GetText();
  if (!path.empty()) records_.SetData(kVDPropertyPageBackground, std::vector<uint8_t>(path.begin(), path.end()));
  record_.properties->Set(kVDSignature, kVDPropertyTypedImageFolder, 0, has_typed_image_folder, nullptr);
  record_.properties->Set(kVDSignature, kVDPropertyChangedOutput, 0, has_changed_output, nullptr);
}

std::unique_ptr<CImage> HostImageSource::BuildImage(ResampleMethod method, LProgressScope& progress) {
  std::unique_ptr<CImage> image = BuildImageFromHost(record_, animation_, GetScaledSize(), method, progress);
  image->SetResolution(record_.resolution, record_.resolution);
  return image;
}
