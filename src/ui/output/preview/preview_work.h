#pragma once

#include <functional>

class CImageDocument;

// Does the work of a button that shows the document in another program. A failure ends it with an alert, a cancel
// without one.
void RunPreviewWork(CImageDocument& document, const std::function<void()>& work);
