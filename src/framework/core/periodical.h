#pragma once

// Work that must happen later, or again and again, while a dialog is open. A periodical puts itself on one of two lists
// and gets a turn each time the dialog pumps that list; it decides by itself whether there is something to do.
// Periodicals may come, go and be destroyed during a pump.
class LPeriodical {
 public:
  LPeriodical();
  virtual ~LPeriodical();  // leaves both lists
  LPeriodical(const LPeriodical&) = delete;
  LPeriodical& operator=(const LPeriodical&) = delete;

  void StartIdling();  // once on the list, starting again changes nothing
  void StopIdling();
  void StartRepeating();
  void StopRepeating();

  virtual void SpendTime() = 0;
};

// A failing turn is shown to the user and doesn't keep the others from theirs. Pump the idlers first.
void PumpIdlers();
void PumpRepeaters();
