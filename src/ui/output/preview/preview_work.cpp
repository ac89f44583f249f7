#include "ui/output/preview/preview_work.h"

#include <new>

#include "document/image_document.h"
#include "framework/core/error_reporter.h"

void RunPreviewWork(CImageDocument& document, const std::function<void()>& work) {
  try {
    work();
  } catch (const std::bad_alloc& failure) {
    document.ReleaseOptimizationCaches();
    UErrorDialog().ReportStdException(failure);
  } catch (...) {
    UErrorDialog().ReportCurrentException();
  }
}
