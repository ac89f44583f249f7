#pragma once

// Whether dialogs take a Roman font on Chinese, Japanese, Korean and Vietnamese systems too. The translation decides,
// once for the process.
bool ForceRomanFontOnCJKV();
