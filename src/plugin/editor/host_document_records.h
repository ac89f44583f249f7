#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "api/export_record.h"
#include "document/image_source.h"
#include "foundation/streams/mem_block.h"

// A simple property; nothing when the editor doesn't know it.
std::optional<intptr_t> GetHostNumber(const VDExportRecord& record, VDCode property);

// A property of several numbers. Editors that don't know it do without.
void TellHost(const VDExportRecord& record, VDCode property, std::span<const int32_t> numbers);

// What the editor knows about the open document beside its pixels, and what it keeps in it for the plug-in.
class HostDocumentRecords {
 public:
  explicit HostDocumentRecords(VDExportRecord& record) : record_(record) {}  // which must outlive it

  // Properties; nothing, or false, when the editor doesn't know them.
  std::optional<intptr_t> GetNumber(VDCode property) const { return GetHostNumber(record_, property); }
  std::optional<std::vector<uint8_t>> GetData(VDCode property) const;
  bool SetData(VDCode property, std::span<const uint8_t> bytes) const;

  MemBlockRef Read(DocumentRecord record) const;             // null when there is none, and only then
  bool Write(DocumentRecord record, const MemBlock& block);  // false when the editor keeps none; a failure is thrown
  bool Delete(DocumentRecord record);                        // not the slices, which are the editor's

 private:
  MemBlockRef ReadSlices() const;
  bool WriteResource(VDCode type, std::span<const uint8_t> bytes) const;

  VDExportRecord& record_;
};
