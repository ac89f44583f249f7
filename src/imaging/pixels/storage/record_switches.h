// Five switches of the whole process that go with layer records, for code that composites such layers. All are on to
// begin with, and nothing in the library turns them off or draws otherwise for them. Any thread may call.
#pragma once

namespace Tamarind {

enum class RecordSwitch { kBit0, kBit1, kBit2, kBit3, kByte };

bool GetRecordSwitch(RecordSwitch which);
void SetRecordSwitch(RecordSwitch which, bool on);
void ResetRecordSwitches();

}  // namespace Tamarind
