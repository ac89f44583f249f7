// Reports of what changed in an image.
#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/message_id.h"
#include "imaging/core/image_ids.h"

enum class ChangeReason : uint32_t {
  kUnspecified = FourCC("none"),
  kWholeImage = FourCC("all "),
  kWholeLayer = FourCC("lpal"),
  kPixels = FourCC("pixl"),
  kName = FourCC("lpnm"),
  kVisibility = FourCC("lpvs"),
  kBlendMode = FourCC("lpbm"),
  kOpacity = FourCC("lpop"),
  kPosition = FourCC("lpps"),
  kClipping = FourCC("lpcg"),
  kLocks = FourCC("lplk"),
  kLayerMask = FourCC("lplm"),
  kVectorMask = FourCC("lpvm"),
  kLinkGroup = FourCC("lpdg"),
  kEffects = FourCC("lpfx"),
  kEffectsView = FourCC("lpxv"),  // the global light, or whether effects are shown
  kFloatingPixels = FourCC("lpfs"),
  kTransform = FourCC("lptr"),
  kLayerSettings = FourCC("lpst"),
  kBackground = FourCC("lpbk"),
  kExtraChannels = FourCC("ipxc"),
  kFrameProperty = FourCC("apfr"),
  kLoopCount = FourCC("aplc"),
};

// One change; the parameter of kImageChangedMessage.
struct ImageInvalidation {
  GRect rect = {};  // in image coordinates; may be empty
  LayerID layer = kNoLayer;
  int32_t position = -1;        // of that layer in the stack; the image fills it in
  bool pixels_changed = false;  // the composite looks different inside `rect`
  bool empty_change = false;    // a layer came that shows nothing
  bool all_frames = false;      // not only in the current frame of the animation
  ChangeReason reason = ChangeReason::kUnspecified;

  // Takes another change in, so that one report tells of both.
  void MergeWith(const ImageInvalidation& other);
};

// What an image broadcasts.
inline constexpr MessageId kImageChangedMessage{FourCC("img1")};      // ImageInvalidation*
inline constexpr MessageId kLayerListChangedMessage{FourCC("img3")};  // layers came, went or moved
inline constexpr MessageId kLayerIDsChangedMessage{FourCC("img4")};   // after an assignment
inline constexpr MessageId kImageSizeChangedMessage{FourCC("img5")};  // CImage*
inline constexpr MessageId kExtraChannelsChangedMessage{FourCC("img6")};
inline constexpr MessageId kLayerMaskChangedMessage{FourCC("img7")};  // LayerID*; of either kind
inline constexpr MessageId kIndexedChangedMessage{FourCC("img8")};    // an assignment brought or took indexed layers
inline constexpr MessageId kImageAssignedMessage{FourCC("img9")};
inline constexpr MessageId kLayerReplacedMessage{FourCC("imga")};  // LayerID*
inline constexpr MessageId kLayerRemovedMessage{FourCC("imgb")};   // LayerID*
