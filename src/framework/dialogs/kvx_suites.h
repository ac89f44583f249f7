#pragma once

#include "api/kvx_basic.h"
#include "api/kvx_dialog.h"
#include "api/kvx_drawer.h"
#include "api/kvx_image.h"
#include "api/kvx_item.h"
#include "api/kvx_list.h"
#include "framework/core/editor/host_errors.h"

// The six suites of the editor's dialog manager. They are held only while there is a window to show, and for that time
// alerts wait for the user.

void AcquireKVXSuites();           // all or none; throws what ThrowQZErr makes of the editor's refusal
void ReleaseKVXSuites() noexcept;  // does nothing when they aren't held
bool AreKVXSuitesAcquired();

// Holds the suites for the length of a block, unless they are held already.
class StKVXSuites {
 public:
  StKVXSuites() : outermost_(!AreKVXSuitesAcquired()) { AcquireKVXSuites(); }
  ~StKVXSuites() {
    if (outermost_) ReleaseKVXSuites();
  }
  StKVXSuites(const StKVXSuites&) = delete;
  StKVXSuites& operator=(const StKVXSuites&) = delete;

 private:
  bool outermost_;
};

// Each throws NanoTrellis::NullPointerException while the suites aren't held.
const KVXDialogSuite& KVXDialogs();
const KVXItemSuite& KVXItems();
const KVXListSuite& KVXLists();
const KVXDrawerSuite& KVXDrawers();
const KVXImageSuite& KVXImages();
const KVXBasicSuite& KVXBasic();

// The dialog manager failed.
class KVXErrException : public QZErrException {
 public:
  using QZErrException::QZErrException;
};

// The codes of a user's cancel become a CancelException, every other one a KVXErrException.
[[noreturn]] void ThrowKVXErr(VDError code);
