#pragma once

#include "document/image_source.h"
#include "framework/core/listener.h"
#include "framework/dialogs/item_ref.h"

class DialogContext;

// The page on which the user chooses the size that is optimised and saved. The fields follow each other while one is
// typed in. The size waits for Apply; the switches and the method of resampling are preferences, stored at once.
// A save asks about a size that still waits.
class ImageSizePanel : private SListener {
 public:
  explicit ImageSizePanel(DialogContext& context);

  void ShowItems(bool visible);

 private:
  void SetUpFields();
  void SetUpMethods();
  void SetUpSwitch(int32_t id, const char* preference, const char* tip);
  void ListenToMessage(MessageId message, void* parameter) override;

  void FollowField(int32_t id, double number);
  void ConstraintChanged();
  bool Apply();  // false when the user declines a large size
  bool SettleTypedSize();

  void ShowOriginalSize();
  void ShowAppliedSize();
  void ShowPercent();
  void ShowConstraint();
  void UpdateApplyButton();

  KVXItemRef Item(int32_t id) const;
  ImageSource& GetSource() const;
  ImageSize GetWantedSize() const;

  DialogContext& context_;
  ResampleMethod applied_method_;  // that the picture was made with
};
