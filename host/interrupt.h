#pragma once

// From now on Ctrl-C asks the running export to end. A second one ends the program at once.
void CatchInterrupts();

bool WasInterrupted();
