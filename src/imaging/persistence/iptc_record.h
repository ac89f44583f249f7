#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

// The texts that the editor's file information keeps about a document, in the form of the IPTC information interchange
// model (its record 2). Texts are in the encoding of the record's owner. What it doesn't know is kept and written back.
class IPTCRecord {
 public:
  // In the order of the editor's own numbering.
  enum Field : size_t {
    kCaption,
    kWriter,
    kHeadline,
    kInstructions,
    kByline,
    kBylineTitle,
    kCredit,
    kSource,
    kObjectName,
    kDateCreated,  // YYYYMMDD
    kCity,
    kState,
    kCountry,
    kTransmissionReference,
    kCategory,
    kCopyright,
    kFieldCount
  };
  static constexpr int kNoUrgency = 10;

  // The longest texts, in bytes.
  static constexpr size_t kLongestCategory = 32, kLongestKeyword = 31;
  static size_t GetLongest(size_t field);

  const std::string& GetField(size_t field) const { return fields_.at(field); }
  void SetField(size_t field, std::string text) { fields_.at(field) = std::move(text); }

  // The record is in front; a stream without one gives an empty record. Texts are cut at the model's longest lengths.
  void Read(SReadStream& stream);
  void Write(SWriteStream& stream) const;
  // In front of a record, tells readers that its texts are UTF-8. Without it they assume a code page.
  static void WriteUTF8Envelope(SWriteStream& stream);

  int urgency = kNoUrgency;  // 0 to 9
  std::vector<std::string> keywords;
  std::vector<std::string> supplemental_categories;

 private:
  void ReadDataset(uint8_t dataset, const std::string& data);

  std::array<std::string, kFieldCount> fields_;
  std::vector<std::pair<uint8_t, std::string>> others_;  // datasets without a meaning here
};
