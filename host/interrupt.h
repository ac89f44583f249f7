#pragma once

// From now on Ctrl-C, `kill` and a closed terminal ask the running export to end. A second Ctrl-C ends the program at
// once.
void CatchInterrupts();

bool WasInterrupted();
