#include "plugin/editor/host_document_records.h"

#include "foundation/byte_order.h"
#include "framework/core/editor/host_errors.h"
#include "plugin/editor/host_handle.h"

namespace {

constexpr int32_t kOnlyRecord = 1;

// Documents hold the records under their codes read from the other end.
VDCode GetResourceType(DocumentRecord record) { return SwapBytes32(uint32_t(record)); }

// Only two answers say that an editor keeps no such thing; every other error is a failure.
bool CheckKept(VDError error) {
  if (error == kVDErrorUnknownProperty || error == kVDErrorUnimplemented) return false;
  CheckHostError(error);
  return true;
}

}  // namespace

std::optional<intptr_t> GetHostNumber(const VDExportRecord& record, VDCode property) {
  intptr_t number = 0;
  const VDError error = record.properties->Get(kVDSignature, property, 0, &number, nullptr);
  return CheckOptional(error) ? std::optional(number) : std::nullopt;
}

void TellHost(const VDExportRecord& record, VDCode property, std::span<const int32_t> numbers) {
  std::vector<uint8_t> bytes(numbers.size_bytes());
  for (size_t i = 0; i < numbers.size(); ++i) StoreBig(&bytes[i * sizeof(int32_t)], numbers[i]);
  record.properties->Set(kVDSignature, property, 0, 0, StHostHandle(*record.handles, bytes).Get());
}

std::optional<std::vector<uint8_t>> HostDocumentRecords::GetData(VDCode property) const {
  StHostHandle handle(*record_.handles);
  const VDError error = record_.properties->Get(kVDSignature, property, 0, nullptr, handle.Receive());
  if (!CheckOptional(error) || !handle.Get()) return std::nullopt;
  return handle.GetBytes();
}

bool HostDocumentRecords::SetData(VDCode property, std::span<const uint8_t> bytes) const {
  const StHostHandle handle(*record_.handles, bytes);
  return CheckKept(record_.properties->Set(kVDSignature, property, 0, 0, handle.Get()));
}

// Whatever an export takes for the slices is stored in their place: a failure must not pass for a document without any.
MemBlockRef HostDocumentRecords::ReadSlices() const {
  StHostHandle slices(*record_.handles);
  if (!CheckKept(record_.properties->Get(kVDSignature, kVDPropertySlices, 0, nullptr, slices.Receive())))
    return nullptr;
  return slices.Get() ? NewMemBlockFromBytes(slices.GetBytes()) : nullptr;
}

// The slices belong to the editor, which draws them too: they are a property, not one of our records.
MemBlockRef HostDocumentRecords::Read(DocumentRecord record) const {
  if (record == DocumentRecord::kSlices) return ReadSlices();
  const VDHandle handle = record_.resources->Get(GetResourceType(record), kOnlyRecord);
  return handle ? NewMemBlockFromBytes(CopyHandleBytes(*record_.handles, handle)) : nullptr;
}

bool HostDocumentRecords::Write(DocumentRecord record, const MemBlock& block) {
  if (block.GetSize() == 0) return false;
  const bool written = record == DocumentRecord::kSlices ? SetData(kVDPropertySlices, block.GetBytes())
                                                         : WriteResource(GetResourceType(record), block.GetBytes());
  if (written) record_.document_changed = 1;
  return written;
}

bool HostDocumentRecords::Delete(DocumentRecord record) {
  if (record == DocumentRecord::kSlices) return false;
  record_.resources->Delete(GetResourceType(record), kOnlyRecord);
  record_.document_changed = 1;
  return true;
}

bool HostDocumentRecords::WriteResource(VDCode type, std::span<const uint8_t> bytes) const {
  if (const VDHandle handle = record_.resources->Get(type, kOnlyRecord)) {
    SetHandleBytes(*record_.handles, handle, bytes);
    return true;
  }
  const StHostHandle handle(*record_.handles, bytes);
  return CheckKept(record_.resources->Add(type, handle.Get()));
}
