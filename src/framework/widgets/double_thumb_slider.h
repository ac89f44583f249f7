#pragma once

#include <optional>

#include "framework/core/properties/property_scope.h"
#include "framework/widgets/image_item.h"

// One track with two thumbs, each a property of the default scope from 0 to 100; they may pass each other. Its node in
// a layout has the type kKVXUserType and the keys "leftProp", "rightProp", "leftThumb" and "rightThumb".
//
// It broadcasts IntermediateChangeMessage() during a drag, and ChangeMessage() once at the end of a drag and when a
// property is changed from elsewhere. The parameter is the slider, as an LKVXItem*.
class DoubleThumbSlider : public LKVXImageItem, public SListener {
 public:
  static constexpr const char* kClassName = "DoubleThumbSlider";

  static MessageId ChangeMessage();
  static MessageId IntermediateChangeMessage();

  explicit DoubleThumbSlider(const ValueDictionary& description);

  void ListenToMessage(MessageId message, void* parameter) override;

 private:
  struct Thumb {
    Atom key;
    KVXIcon icon;
    int32_t percent = 0;
  };
  struct Drag {
    Thumb* thumb;
    int32_t offset;  // from the pointer to the thumb
    GPoint start;
    bool has_moved = false;
  };

  void DrawContents(KVXDrawer& drawer) override;
  bool Track(const KVXTracker& tracker) override;

  bool ShowsValues() const { return IsEnabled() && IsKnown(); }
  void DrawFlatTrack(KVXDrawer& drawer) const;
  void DrawFramedTrack(KVXDrawer& drawer) const;  // without a theme

  void StartDrag(GPoint point);
  void ContinueDrag(GPoint point);
  void EndDrag();
  void BroadcastChanges(MessageId message);

  void ReadProperty(Thumb& thumb);
  GRect GetTrack() const;
  int32_t PositionOf(const Thumb& thumb) const;

  PropertyScope& scope_ = GetDefaultProperties();
  Thumb left_, right_;
  std::optional<Drag> drag_;
  std::shared_ptr<bool> writing_ = std::make_shared<bool>(false);  // shared with the call, which may outlast us
};
