#pragma once

// Letters and digits of all scripts, whatever the system's locale.

// The letter's partner in the other case where it has exactly one; any other character unchanged.
char16_t ToUpperChar(char16_t character);
char16_t ToLowerChar(char16_t character);

// 0 to 9 for a decimal digit of any script, else -1.
int DigitValue(char16_t character);
