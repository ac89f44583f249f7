#include "api/entry_point.h"

#include <algorithm>
#include <new>

#include "plugin/bootstrap.h"
#include "plugin/export_run.h"
#include "plugin/result_code.h"
#include "ui/main_dialog/about_box.h"

namespace {

// Everything beyond is for the editor's own caches, which read the document for us.
constexpr int64_t kMostMemoryToKeepFree = 2048000;

void DoAbout(const VDAboutRecord& record) {
  const Bootstrap bootstrap(record.plugin, record.basic_suite);
  StAboutBox().Run();
}

void HandleSelector(int16_t selector, void* record) {
  switch (selector) {
    case kVDSelectorAbout:
      return DoAbout(*static_cast<VDAboutRecord*>(record));
    case kVDSelectorPrepare: {
      int64_t& requested = static_cast<VDExportRecord*>(record)->requested_memory;
      requested = std::min(requested, kMostMemoryToKeepFree);
      return;
    }
    case kVDSelectorStart:
      return RunExport(*static_cast<VDExportRecord*>(record));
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
