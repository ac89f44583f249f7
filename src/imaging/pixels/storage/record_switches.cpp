/*
 * Holds the switches as bits of one atomic word in which a set bit means off, so that zero has all
 * of them on and a change to one switch can't lose another thread's change to a second.
 */
#include "imaging/pixels/storage/record_switches.h"

#include <atomic>

namespace Tamarind {
namespace {

constinit std::atomic<unsigned> switched_off = 0;

unsigned BitOf(RecordSwitch which) { return 1u << unsigned(which); }

}  // namespace

bool GetRecordSwitch(RecordSwitch which) { return (switched_off & BitOf(which)) == 0; }

void SetRecordSwitch(RecordSwitch which, bool on) { on ? switched_off &= ~BitOf(which) : switched_off |= BitOf(which); }

void ResetRecordSwitches() { switched_off = 0; }

}  // namespace Tamarind
