#ifndef TRIMWELL_HOST_INTERRUPT_H
#define TRIMWELL_HOST_INTERRUPT_H

// From now on Ctrl-C asks the running export to end. A second one ends the program at once.
void CatchInterrupts();

bool WasInterrupted();

#endif
