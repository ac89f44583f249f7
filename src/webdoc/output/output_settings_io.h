#pragma once

#include "webdoc/output/output_settings.h"

class SReadStream;
class SWriteStream;

// Output settings as documents and settings files hold them: a descriptor in a big-endian stream. Settings that are all
// as by default take a few bytes only, and follow the defaults of whoever reads them.
void WriteOutputSettings(const OutputSettings& settings, SWriteStream& stream);

// What the data doesn't tell is as by default, and so is everything when it comes from a newer version. Fails for data
// that is damaged.
OutputSettings ReadOutputSettings(SReadStream& stream);

// The same as files of their own. Writing makes a whole new file or leaves the old one.
OutputSettings ReadOutputSettingsFile(const FilePath& file);
void WriteOutputSettingsFile(const OutputSettings& settings, const FilePath& file);

// `own` with what differs between the other two.
OutputSettings WithChanges(const OutputSettings& own, const OutputSettings& before, const OutputSettings& after);
