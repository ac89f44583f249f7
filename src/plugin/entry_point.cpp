#include "api/entry_point.h"

#include <algorithm>
#include <atomic>
#include <new>

#include "framework/core/editor/host_errors.h"
#include "framework/core/editor/procedure_table.h"
#include "framework/core/error_reporter.h"
#include "platform/memory.h"
#include "plugin/bootstrap.h"
#include "plugin/export_run.h"
#include "plugin/result_code.h"
#include "ui/main_dialog/about_box.h"

namespace {

// Everything beyond is for the editor's own caches, which read the document for us.
constexpr int64_t kMostMemoryToKeepFree = 2048000;

// What a run needs stands once in the process. A call that comes during another one, from within or on another thread,
// must leave it alone.
class StOnlyRun {
 public:
  StOnlyRun() {
    if (is_running_.test_and_set()) throw ResultCodeException(kVDResultFailed);
    platform::DisregardUntouchedMemory();
  }
  ~StOnlyRun() { is_running_.clear(); }
  StOnlyRun(const StOnlyRun&) = delete;
  StOnlyRun& operator=(const StOnlyRun&) = delete;

 private:
  static inline std::atomic_flag is_running_;
};

// The editor may have been built with a longer record than ours, never with a shorter one.
template <class Record>
Record& CheckRecord(void* record) {
  auto* const checked = static_cast<Record*>(record);
  if (!checked || checked->size < sizeof(Record)) throw ResultCodeException(kVDResultBadRecord);
  return *checked;
}

void DoAbout(const VDAboutRecord& record) {
  if (!HasAllProcedures(record.basic_suite)) throw ResultCodeException(kVDResultBadRecord);
  const StOnlyRun run;
  const Bootstrap bootstrap(record.plugin, record.basic_suite);
  try {
    StAboutBox().Run();
  } catch (...) {
    UErrorDialog().ReportCurrentException();
    throw;
  }
}

void DoStart(VDExportRecord& record) {
  const StOnlyRun run;
  RunExport(record);
}

void HandleSelector(int16_t selector, void* record) {
  switch (selector) {
    case kVDSelectorAbout:
      return DoAbout(CheckRecord<VDAboutRecord>(record));
    case kVDSelectorPrepare: {
      int64_t& requested = CheckRecord<VDExportRecord>(record).requested_memory;
      requested = std::min(requested, kMostMemoryToKeepFree);
      return;
    }
    case kVDSelectorStart:
      return DoStart(CheckRecord<VDExportRecord>(record));
    case kVDSelectorContinue:
    case kVDSelectorFinish:
      return;
    default:
      throw ResultCodeException(kVDResultUnknownSelector);
  }
}

int16_t GetResultOfFailure() {
  try {
    throw;
  } catch (const CancelException&) {
    return kVDResultCanceled;
  } catch (const ResultCodeException& failure) {
    return failure.GetCode();
  } catch (const QZErrException& failure) {
    return IsLackOfMemory(failure.GetCode()) ? kVDResultMemoryFull : kVDResultFailed;
  } catch (const NanoTrellis::MemoryFullException&) {
    return kVDResultMemoryFull;
  } catch (const std::bad_alloc&) {
    return kVDResultMemoryFull;
  } catch (...) {
    return kVDResultFailed;
  }
}

}  // namespace

extern "C" __attribute__((visibility("default"))) void ENTRYPOINT(int16_t selector, void* record, intptr_t* data,
                                                                  int16_t* result) {
  *data = 0;
  *result = kVDResultDone;
  try {
    HandleSelector(selector, record);
  } catch (...) {
    *result = GetResultOfFailure();
  }
}
