#pragma once

#include "foundation/files/file_path.h"
#include "foundation/initializer.h"
#include "webdoc/output/output_settings.h"

// The output settings of documents that have none of their own. They are read from a file when they are first asked
// for; a file that can't be read leaves the built-in ones.
const OutputSettings& GetDefaultOutputSettings();
// All but the picture behind the page, which is that document's own.
void SetDefaultOutputSettings(const OutputSettings& settings);

// Does nothing unless they were changed; throws.
void SaveDefaultOutputSettings();

// Forgets them at the end of a run. The next one reads them anew: its settings may lie elsewhere.
SInitializer MakeDefaultOutputSettingsInitializer();
