#pragma once

#include "framework/core/listener.h"

class CImageDocument;

// Publishes in the preference "SlicePreviewIndicator" whether every selected slice can be shown as an optimised
// picture, for as long as a dialog shows the document.
class SlicePreviewStateIndicator : private SListener {
 public:
  explicit SlicePreviewStateIndicator(CImageDocument& document);

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void Update();

  CImageDocument& document_;
};
