/*
 * Reads and writes a caption record as a chain of datasets, each with a marker, a record number, a
 * dataset number and a length. Known datasets go into fields, lists or the urgency, and unknown
 * ones of the application record are kept as they are for the next writing. The envelope is
 * skipped in reading, so a caller who wants it in the output has to write it.
 */
#include "imaging/persistence/iptc_record.h"

#include <algorithm>

#include "foundation/file_exceptions.h"
#include "platform/text/ascii.h"

namespace {

constexpr uint8_t kMarker = 0x1C;  // begins each dataset
constexpr uint8_t kEnvelopeRecord = 1, kApplicationRecord = 2;
constexpr uint8_t kRecordVersion = 0, kUrgency = 10, kSupplementalCategory = 20, kKeyword = 25;
constexpr size_t kDateLength = 8;

struct FieldForm {
  uint8_t dataset;
  size_t longest;
};
// An entry's place is the index of its field in `fields_`, so the order must match the field
// numbers of the class.
constexpr FieldForm kFieldForms[IPTCRecord::kFieldCount] = {
    {120, 2000}, {122, 32}, {105, 255}, {40, 255}, {80, 32},  {85, 32},  {110, 32}, {115, 32},
    {5, 64},     {55, 8},   {90, 32},   {95, 32},  {101, 64}, {103, 32}, {15, 3},   {116, 255},
};

// A length that needs more than 15 bits stands behind the number of its bytes, which this bit marks.
constexpr uint16_t kExtended = 0x8000;

uint64_t ReadLength(SReadStream& stream) {
  const uint16_t length = stream.ReadUShort();
  if (length < kExtended) return length;
  uint64_t extended = 0;
  // After 0x8004 the length stands in 4 bytes: 0, 1, 0, 0 give 65536.
  for (int bytes = length - kExtended; bytes > 0; --bytes) {
    extended = extended << 8 | stream.ReadByte();
    // Testing after each byte stops a long run of them before the shift can overflow.
    if (extended > stream.GetLength()) throw ReadOffEndException();
  }
  return extended;
}

void WriteDataset(SWriteStream& stream, uint8_t dataset, std::string_view data, uint8_t record = kApplicationRecord) {
  stream.WriteByte(kMarker);
  stream.WriteByte(record);
  stream.WriteByte(dataset);
  // Up to 32767 bytes the length fits into the short form. For 40000 the short is 0x8004, and the
  // count follows in 4 bytes.
  if (data.size() < kExtended) {
    stream.WriteShort(int16_t(data.size()));
  } else {
    stream.WriteShort(int16_t(kExtended | sizeof(uint32_t)));
    stream.WriteCount(data.size());
  }
  stream.WriteCString(data);
}

void WriteText(SWriteStream& stream, uint8_t dataset, std::string_view text) {
  // An empty field needs no dataset, as Read() clears the fields before it begins.
  if (!text.empty()) WriteDataset(stream, dataset, text);
}

}  // namespace

size_t IPTCRecord::GetLongest(size_t field) { return kFieldForms[field].longest; }

void IPTCRecord::Read(SReadStream& stream) {
  *this = {};
  // The first byte that is no marker ends the record, for instance padding behind the last
  // dataset.
  while (stream.GetRemaining() > 0 && stream.ReadByte() == kMarker) {
    const uint8_t record = stream.ReadByte();
    const uint8_t dataset = stream.ReadByte();
    const uint64_t length = ReadLength(stream);
    if (record == kApplicationRecord) {
      ReadDataset(dataset, stream.ReadText(length));
    } else {
      stream.Skip(length);
    }
  }
}

void IPTCRecord::ReadDataset(uint8_t dataset, const std::string& data) {
  const auto form = std::ranges::find(kFieldForms, dataset, &FieldForm::dataset);
  if (form != std::end(kFieldForms)) {
    // When a dataset of a field comes twice, the later one wins; categories and keywords are
    // gathered instead.
    fields_[form - kFieldForms] = data.substr(0, form->longest);
    // Together with the cut to 8 bytes, this leaves a date that has exactly 8 bytes or is empty.
    if (fields_[kDateCreated].size() < kDateLength) fields_[kDateCreated].clear();
  } else if (dataset == kUrgency) {
    // Anything but a single digit leaves the urgency as it was.
    if (data.size() == 1 && platform::IsASCIIDigit(data[0])) urgency = data[0] - '0';
  } else if (dataset == kSupplementalCategory) {
    supplemental_categories.push_back(data.substr(0, kLongestCategory));
  } else if (dataset == kKeyword) {
    keywords.push_back(data.substr(0, kLongestKeyword));
  } else if (dataset != kRecordVersion) {
    // The version is not kept, because Write() puts its own in front and would otherwise write
    // two.
    others_.emplace_back(dataset, data);
  }
}

void IPTCRecord::WriteUTF8Envelope(SWriteStream& stream) {
  constexpr uint8_t kCharacterSet = 90;
  // The length is given because the text begins with a zero byte, which would end it at once.
  WriteDataset(stream, kRecordVersion, {"\0\4", 2}, kEnvelopeRecord);
  WriteDataset(stream, kCharacterSet, "\x1B%G", kEnvelopeRecord);  // its escape sequence of ISO 2022
}

void IPTCRecord::Write(SWriteStream& stream) const {
  WriteDataset(stream, kRecordVersion, {"\0\2", 2});
  for (size_t i = 0; i < kCopyright; ++i) WriteText(stream, kFieldForms[i].dataset, fields_[i]);
  for (const std::string& category : supplemental_categories) WriteDataset(stream, kSupplementalCategory, category);
  // One character is written, so the urgency must be from 0 to 9 for Read() to take it back.
  if (urgency != kNoUrgency) WriteDataset(stream, kUrgency, std::string(1, char('0' + urgency)));
  for (const std::string& keyword : keywords) WriteDataset(stream, kKeyword, keyword);
  WriteText(stream, kFieldForms[kCopyright].dataset, fields_[kCopyright]);
  for (const auto& [dataset, data] : others_) WriteDataset(stream, dataset, data);
}
