/*
 * Keeps two lists shared by the whole program, and gives the entries of one a turn whenever it is
 * pumped. Periodicals join and leave by themselves, and their destructor takes them off both.
 */
#include "framework/core/periodical.h"

#include "framework/core/error_reporter.h"
#include "framework/core/live_array.h"

namespace {

using PeriodicalList = TLiveArray<LPeriodical>;

PeriodicalList& Idlers() {
  static PeriodicalList list;
  return list;
}

PeriodicalList& Repeaters() {
  static PeriodicalList list;
  return list;
}

void Join(PeriodicalList& list, LPeriodical* periodical) {
  // The array itself would accept duplicates. A single entry means one turn a pump, and one
  // Remove() is enough to leave.
  if (!list.Contains(periodical)) list.Append(periodical);
}

void Pump(PeriodicalList& list) {
  for (PeriodicalList::Walk walk(list); LPeriodical* periodical = walk.Next();) {
    try {
      // The object may destroy itself in its turn, so it isn't touched afterwards.
      periodical->SpendTime();
    } catch (...) {
      UErrorDialog().ReportCurrentException();
    }
  }
}

}  // namespace

LPeriodical::LPeriodical() {
  Idlers();  // made first, the lists outlive every periodical, static ones too
  Repeaters();
}

LPeriodical::~LPeriodical() {
  StopIdling();
  StopRepeating();
}

void LPeriodical::StartIdling() { Join(Idlers(), this); }
void LPeriodical::StopIdling() { Idlers().Remove(this); }
void LPeriodical::StartRepeating() { Join(Repeaters(), this); }
void LPeriodical::StopRepeating() { Repeaters().Remove(this); }

void PumpIdlers() { Pump(Idlers()); }
void PumpRepeaters() { Pump(Repeaters()); }
