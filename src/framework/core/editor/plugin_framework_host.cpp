#include "framework/core/editor/plugin_framework_host.h"

#include "foundation/text/four_char_code.h"
#include "framework/core/error_reporter.h"
#include "framework/core/texts/string_file.h"
#include "platform/resources.h"
#include "platform/standard_folders.h"

TMWTrellisHost::TMWTrellisHost(VDPluginReference plugin, const VDBasicSuite* basic_suite)
    : globals_(plugin, basic_suite) {
  ReserveMemoryForAlerts();
  const char* const kTexts = "TrimwellStrings.txt";
  LoadStringDictionary(kTexts, platform::GetProgramFolder(),
                       platform::FindResource(FourCC("TEXT"), kTexts).value_or(std::span<const uint8_t>()));
}

// Messages that no dialog came to show would else appear in that of the next call.
TMWTrellisHost::~TMWTrellisHost() { DeleteDeferredErrorManager(); }
