/*
 * Installs the hook through which host services edit a document's slice options.
 */
#include "ui/register_ui.h"

#include "document/host_services.h"
#include "ui/output/slices/slice_options_dialog.h"

void RegisterUI() {
  HostServices::SetSliceOptionsHook([](CImageDocument& document) { EditSliceOptions(document); });
}
