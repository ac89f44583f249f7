#pragma once

#include "foundation/values/value.h"

class CImageDocument;
struct OutputSettings;

// The dialog in which the user chooses how the page is written and how files are named and placed.

// The dialog's pages, in their order.
inline constexpr char kHTMLPage[] = "HTMLDocPanel";
inline constexpr char kSlicesPage[] = "SlicesDocPanel";
inline constexpr char kBackgroundPage[] = "BackgroundDocPanel";
inline constexpr char kSavingPage[] = "SavingDocPanel";

// Opens it on a page, the first when none is named. What the user confirms goes to the document (the current one when
// none is given) and becomes the default for others; the answer is then true.
bool EditOutputSettings(Atom page = {}, CImageDocument* document = nullptr);

// The dialog alone: `settings` change only when the answer is true.
bool RunOutputSettingsDialog(Atom page, OutputSettings& settings);
