#include "host/documents/caption_property.h"

#include "platform/text/code_units.h"

namespace {

constexpr uint8_t kMarker = 0x1C;
constexpr uint8_t kRecordVersion = 0;
constexpr uint8_t kKeyword = 25;

struct Field {
  std::string DocumentTexts::*text;
  uint8_t dataset;
  size_t limit;  // bytes
};

constexpr Field kFields[] = {
    {&DocumentTexts::title, 5, 64},
    {&DocumentTexts::author, kIptcAuthor, 32},
    {&DocumentTexts::headline, 105, 255},
    {&DocumentTexts::credit, 110, 32},
    {&DocumentTexts::source, 115, 32},
    {&DocumentTexts::copyright, kIptcCopyright, 255},
    {&DocumentTexts::caption, kIptcCaption, 2000},
};
constexpr size_t kKeywordLimit = 31;

void PutDataset(BigEndianWriter& out, uint8_t dataset, std::string_view text) {
  if (text.empty()) return;
  out.Put8(kMarker);
  out.Put8(kIptcApplicationRecord);
  out.Put8(dataset);
  out.Put16(uint16_t(text.size()));
  out.PutText(text);
}

}  // namespace

Bytes MakeCaptionProperty(const DocumentTexts& texts) {
  BigEndianWriter out;
  PutDataset(out, kRecordVersion, std::string_view("\0\2", 2));
  for (const Field& field : kFields)
    PutDataset(out, field.dataset, platform::CutBetweenCharacters(texts.*field.text, field.limit));
  for (const std::string& keyword : texts.keywords)
    PutDataset(out, kKeyword, platform::CutBetweenCharacters(keyword, kKeywordLimit));
  return out.Take();
}
