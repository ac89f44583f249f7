#pragma once

#include "foundation/values/enum_value.h"
#include "target_settings/target_settings.h"

// What descriptors call the codes of the settings, spelled as they are stored. A code without a name has the empty one,
// and a name that isn't known stands for code 0.

EnumCodeTable GetNames(FileFormat);
EnumCodeTable GetNames(DitherAlgorithm);
EnumCodeTable GetNames(ReductionAlgorithm);

Atom FileFormatName(FileFormat format);
Atom DitherAlgorithmName(DitherAlgorithm algorithm);
Atom ReductionAlgorithmName(ReductionAlgorithm algorithm);

FileFormat FileFormatFromName(Atom name);
DitherAlgorithm DitherAlgorithmFromName(Atom name);
ReductionAlgorithm ReductionAlgorithmFromName(Atom name);

void SetDitherAlgorithmEnum(ValueDictionary& descriptor, Atom key, DitherAlgorithm algorithm);
void SetReductionAlgorithmEnum(ValueDictionary& descriptor, Atom key, ReductionAlgorithm algorithm);
