#pragma once

#include <cstdint>
#include <memory>

#include "foundation/regions/grect.h"
#include "foundation/shared_handle.h"
#include "foundation/text/unicode_string.h"
#include "foundation/values/native_quad.h"
#include "foundation/values/value.h"
#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"

class SReadStream;
class SWriteStream;

enum class ESliceOrigin : int32_t { kAutomatic = 0, kLayer = 1, kUser = 2 };
// A set stands for the slices in its nested list; a table shows its own as a table within the page's.
enum class ESliceType : int32_t { kNoImage = 0, kImage = 1, kTable = 3, kSet = 4, kBackgroundImage = 5 };
enum class ESliceHorzAlign : int32_t { kDefault = 0, kLeft = 1, kCenter = 2, kRight = 3 };
enum class ESliceVertAlign : int32_t { kDefault = 0, kTop = 1, kMiddle = 2, kBottom = 3, kBaseline = 4 };
enum class ESliceBGColorType : int32_t { kColor = 0, kNone = 1, kMatte = 2 };
enum class ESliceLock : int32_t { kNone = 0, kPosition = 1, kAll = 2 };

// Whether documents may hold tables within the page's table. The plug-in switches them off when it starts: a slice that
// arrives as a table is then shown as an image, and still written back as the table it was.
bool SliceListsEnabled();
void SetSliceListsEnabled(bool enabled);

namespace Vireo {

class SliceList;
class SliceNameHelper;

// Owns the nested list of a slice and is copied with it. It exists because slices and lists hold each other.
class NestedSliceList {
 public:
  NestedSliceList();
  explicit NestedSliceList(const SliceList& list);
  NestedSliceList(const NestedSliceList& other);
  NestedSliceList(NestedSliceList&& other) noexcept;
  NestedSliceList& operator=(NestedSliceList other) noexcept;
  ~NestedSliceList();

  const SliceList* Get() const { return list_.get(); }  // null when there is none
  SliceList* Get() { return list_.get(); }

 private:
  std::unique_ptr<SliceList> list_;
};

// What a slice consists of; see Slice.
struct SliceRecord {
  SliceID id = kNoSlice;
  SliceGroupID group;
  ESliceOrigin origin = ESliceOrigin::kAutomatic;
  LayerID associated_layer = kNoLayer;  // none unless the origin is kLayer
  ESliceType type = ESliceType::kNoImage;
  GRect bounds;

  NanoTrellis::UnicodeString name;
  NanoTrellis::UnicodeString url;
  NanoTrellis::UnicodeString target;
  NanoTrellis::UnicodeString message;
  NanoTrellis::UnicodeString alt_tag;
  NanoTrellis::UnicodeString cell_text;
  bool cell_text_is_html = true;

  ESliceHorzAlign horz_align = ESliceHorzAlign::kDefault;
  ESliceVertAlign vert_align = ESliceVertAlign::kDefault;
  ESliceBGColorType bg_color_type = ESliceBGColorType::kNone;
  NativeQuad bg_color{255, 255, 255, 255};

  // These are kept for the editor.
  GRect outsets;  // how far the slice reaches beyond its layer on each side
  bool auto_snap = false;
  bool visible = true;
  ESliceLock lock = ESliceLock::kNone;
  int32_t percent_width = 100;
  int32_t percent_height = 100;
  bool percent_width_on = false;
  bool percent_height_on = false;

  NestedSliceList nested;          // of tables and sets
  bool was_table = false;          // shown as an image, but stored as a table
  ValueDictionary preserved_keys;  // what the stored form held that we don't know

  // These come from the list that holds the slice.
  int32_t number = -1;
  NanoTrellis::UnicodeString base_name;
};

// A rectangle of the image that becomes one cell of the page: an image file, an empty cell with a text, the page's
// background, or a list of slices of its own; with the link, texts and alignment of that cell. Copies share one record
// until one of them is changed.
class Slice {
 public:
  Slice() = default;
  Slice(SliceID id, SliceGroupID group, ESliceType type, const GRect& bounds);

  SliceID GetSliceID() const { return record_->id; }
  SliceGroupID GetGroupID() const { return record_->group; }
  bool IsNull() const { return GetSliceID() == kNullSlice; }
  ESliceOrigin GetOrigin() const { return record_->origin; }
  bool IsAutomatic() const { return GetOrigin() == ESliceOrigin::kAutomatic; }
  LayerID GetAssociatedLayer() const { return record_->associated_layer; }
  ESliceType GetType() const { return record_->type; }
  const GRect& GetBounds() const { return record_->bounds; }

  // The user's name, or else the default one that `names` makes; empty for a slice without an ID.
  NanoTrellis::UnicodeString GetName(const SliceNameHelper& names) const;
  bool HasName() const { return record_->name.IsNotEmpty(); }
  const NanoTrellis::UnicodeString& GetURL() const { return record_->url; }
  const NanoTrellis::UnicodeString& GetTarget() const { return record_->target; }
  const NanoTrellis::UnicodeString& GetMessage() const { return record_->message; }
  const NanoTrellis::UnicodeString& GetAltTag() const { return record_->alt_tag; }
  const NanoTrellis::UnicodeString& GetCellText() const { return record_->cell_text; }  // lines end with CR alone
  bool GetCellTextIsHTML() const { return record_->cell_text_is_html; }

  ESliceHorzAlign GetHorzAlign() const { return record_->horz_align; }
  ESliceVertAlign GetVertAlign() const { return record_->vert_align; }
  ESliceBGColorType GetBGColorType() const { return record_->bg_color_type; }
  NativeQuad GetBGColor() const { return record_->bg_color; }  // counts only with the type kColor
  bool IsVisible() const { return record_->visible; }
  const GRect& GetOutsets() const { return record_->outsets; }  // one for each side
  GRect AddOutsets(const GRect& rect) const;                    // an empty rectangle stays as it is
  bool GetAutoSnap() const { return record_->auto_snap; }
  ESliceLock GetLockType() const { return record_->lock; }
  bool GetPercentWidthOn() const { return record_->percent_width_on; }
  int32_t GetPercentWidthValue() const { return record_->percent_width; }
  bool GetPercentHeightOn() const { return record_->percent_height_on; }
  int32_t GetPercentHeightValue() const { return record_->percent_height; }

  // Slices count from 1 in reading order, as they appear on the page; 0 is for slices that don't, -1 for those that no
  // list has numbered.
  int32_t GetSliceNumber() const { return record_->number; }
  const NanoTrellis::UnicodeString& GetBaseName() const { return record_->base_name; }

  // The list of a table or set; null for all others.
  const SliceList* FindNestedList() const;
  const SliceList& GetNestedSliceList() const;  // for slices that have one
  SliceList* WriteNestedList();                 // for lists, which change theirs in place

  void SetSliceID(SliceID id);                     // and the nested list's
  void SetBounds(const GRect& bounds);             // likewise
  void Offset(GPoint offset);                      // with the nested list and its slices
  void SetOrigin(ESliceOrigin origin);             // only kLayer keeps the associated layer
  void SetAssociatedLayer(LayerID layer);          // makes the origin kLayer
  void SetType(ESliceType type);                   // gives or takes away the nested list
  void SetNestedSliceList(const SliceList& list);  // which takes this slice's ID and bounds
  void SetCellText(const NanoTrellis::UnicodeString& text);

  void SetGroupID(SliceGroupID group) { record_.Write().group = group; }
  void SetName(const NanoTrellis::UnicodeString& name) { record_.Write().name = name; }
  void SetURL(const NanoTrellis::UnicodeString& url) { record_.Write().url = url; }
  void SetTarget(const NanoTrellis::UnicodeString& target) { record_.Write().target = target; }
  void SetMessage(const NanoTrellis::UnicodeString& message) { record_.Write().message = message; }
  void SetAltTag(const NanoTrellis::UnicodeString& text) { record_.Write().alt_tag = text; }
  void SetCellTextIsHTML(bool is_html) { record_.Write().cell_text_is_html = is_html; }
  void SetHorzAlign(ESliceHorzAlign align) { record_.Write().horz_align = align; }
  void SetVertAlign(ESliceVertAlign align) { record_.Write().vert_align = align; }
  void SetBGColorType(ESliceBGColorType type) { record_.Write().bg_color_type = type; }
  void SetBGColor(NativeQuad color) { record_.Write().bg_color = color; }
  void SetVisible(bool visible) { record_.Write().visible = visible; }
  void SetOutsets(const GRect& outsets) { record_.Write().outsets = outsets; }
  void SetAutoSnap(bool snap) { record_.Write().auto_snap = snap; }
  void SetLockType(ESliceLock lock) { record_.Write().lock = lock; }
  void SetPercentWidth(bool on, int32_t percent);
  void SetPercentHeight(bool on, int32_t percent);
  void SetSliceNumber(int32_t number);
  void SetBaseName(const NanoTrellis::UnicodeString& name);

  // Whether a user would call both slices the same: numbers, base names and unknown keys don't count.
  bool IsEqual(const Slice& other, bool ignore_automatic_ids) const;
  friend bool operator==(const Slice& a, const Slice& b) { return a.IsEqual(b, false); }

  // The form with named values. `version` is that of the slices data: only the full one holds all that a slice
  // can have.
  static constexpr int32_t kVersionWithDescriptor = 6, kFullVersion = 8;
  int32_t GetRequiredVersion() const;  // one of the two
  ValueDictionary ToDescriptor(int32_t version) const;
  static Slice FromDescriptor(const ValueDictionary& descriptor, int depth = 0);  // `depth`: lists around the slice

  // The older form, as versions 5 (only read) and 6 have it.
  void WriteToStream(SWriteStream& stream) const;
  static Slice FromStream(SReadStream& stream, int32_t version);

 private:
  SharedHandle<SliceRecord> record_;
};

}  // namespace Vireo
