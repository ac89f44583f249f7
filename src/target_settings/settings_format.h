#pragma once

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/native_quad.h"

// What the byte forms of the settings have in common.

// For stored settings of another version, and for damaged ones.
[[noreturn]] inline void ThrowUnknownSettingsFormat() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/TargetSettings/BadInternalVersion=The target settings are in an unknown format.");
}

class TargetSettings;

// The fields from the format to the reduction algorithm, as the oldest forms hold them; not normalised.
TargetSettings ReadOldestLeadingFields(SReadStream& stream);

// Alpha, red, green, blue, whatever the byte order.
inline void WriteColor(SWriteStream& stream, NativeQuad color) { stream.WriteOSType(color.ToNumber()); }
inline NativeQuad ReadColor(SReadStream& stream) { return NativeQuad::FromNumber(stream.ReadOSType()); }
