#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "webdoc/slices/slice.h"

// How empty areas are filled with automatic slices: into as few rectangles as possible, in columns or in rows.
enum class EAutoSliceMethod : int32_t { kFavorNeither = 0, kFavorRowspan = 1, kFavorColspan = 2 };

// Into which nested lists a search, count or walk goes.
enum class SliceDepth { kOwn = 0, kSets = 1, kAll = 2 };

namespace Vireo {

// What a list consists of; see SliceList.
struct SliceListRecord {
  std::vector<Slice> slices;
  std::vector<Slice> cells;
  std::map<SliceGroupID, std::vector<SliceID>> groups;

  SliceID list_id = kNullSlice;  // 0 for the root list, else the ID of the slice that owns the list
  GRect bounds{0, 0, 30000, 30000};
  NanoTrellis::UnicodeString base_name;
  EAutoSliceMethod auto_slice_method = EAutoSliceMethod::kFavorNeither;

  // How a nested list is shown as a table.
  NanoTrellis::UnicodeString list_name;
  uint32_t table_number = 1;
  int32_t percent_width = 100;
  int32_t percent_height = 100;
  bool percent_width_on = false;
  bool percent_height_on = false;
  int32_t table_border = 0;
  int32_t table_padding = 0;
  int32_t table_spacing = 0;

  ValueDictionary preserved_keys;  // what the stored form held that we don't know

  bool IsRoot() const { return list_id == kNullSlice; }
};

// The slices of a page, or of a table or set within it. The list keeps its own slices in order, front-most first, fills
// what they leave free with automatic slices, and cuts everything into cells: pieces that don't overlap, cover the
// whole area and stand in reading order. What is written to files are the cells; a slice that others partly hide has
// several.
//
// Every edit brings automatic slices, cells, groups and numbers up to date before it returns, unless it says otherwise.
// Copies share one record until one of them is changed. Pointers and references into a list are good until its next
// edit.
class SliceList {
 public:
  static constexpr size_t kMaxSlices = 2500;

  SliceList();  // holds the null slice alone, which covers the whole list

  const std::vector<Slice>& GetSlices() const { return record_->slices; }  // own slices, front-most first
  const std::vector<Slice>& GetCells() const { return record_->cells; }    // own cells, in reading order
  std::vector<Slice> GetAllCells() const;  // with the cells of nested tables in place of the tables

  const GRect& GetBounds() const { return record_->bounds; }
  SliceID GetListID() const { return record_->list_id; }
  const NanoTrellis::UnicodeString& GetBaseName() const { return record_->base_name; }
  EAutoSliceMethod GetAutoSliceMethod() const { return record_->auto_slice_method; }
  NanoTrellis::UnicodeString GetTableName() const;
  int32_t GetTableBorder() const { return record_->table_border; }
  int32_t GetTablePadding() const { return record_->table_padding; }
  int32_t GetTableSpacing() const { return record_->table_spacing; }
  bool IsPercentWidthOn() const { return record_->percent_width_on; }
  int32_t GetPercentWidthValue() const { return record_->percent_width; }
  bool IsPercentHeightOn() const { return record_->percent_height_on; }
  int32_t GetPercentHeightValue() const { return record_->percent_height; }

  const Slice* FindSlice(SliceID id, SliceDepth depth = SliceDepth::kAll) const;  // kSets searches own slices only
  Slice FindSliceOrFail(SliceID id, SliceDepth depth = SliceDepth::kAll) const;
  bool ContainsSlice(SliceID id, SliceDepth depth = SliceDepth::kAll) const { return FindSlice(id, depth) != nullptr; }
  size_t CountSlices(SliceDepth depth) const;  // a set counts as its members
  SliceID GetParentListID(SliceID id) const;   // of the list that holds the slice; kNoSlice when none does
  bool IsTable(SliceID id) const;
  bool IsTableOrSet(SliceID id) const;
  bool IsSliceShown(SliceID id) const;    // unless it or a table or set around it is hidden
  bool IsSliceInGroup(SliceID id) const;  // it shares its settings with another slice

  // Positions count in a walk through all lists. A slice that isn't there stands behind all others.
  size_t GetSlicePosition(SliceID id) const;
  bool IsSliceBefore(SliceID first, SliceID second) const;  // or the same; false when `first` isn't there

  // The one slice that makes up the whole page; kNoSlice as soon as there are several or an automatic one.
  SliceID GetFirstUserSliceID() const;
  bool HasUserSlice() const { return GetFirstUserSliceID() != kNoSlice; }

  const std::map<SliceGroupID, std::vector<SliceID>>& GetSliceIDs() const { return record_->groups; }  // by group

  // Puts a slice in front of all others. Fails, and changes nothing, when the list is full.
  void AddSlice(const Slice& slice);
  // Replaces the slice with the same ID and returns it as it is kept: an automatic slice that is edited becomes a
  // user's slice with settings of its own, and the null slice also gets a new ID.
  Slice UpdateSlice(const Slice& slice);
  // The same for those of `ids` that are automatic, where the new IDs take the place of the old; false when none is.
  bool PromoteAutoSlices(std::vector<SliceID>& ids);
  void RemoveSlice(SliceID id, bool update = true);          // an own slice; nothing happens when there is none
  void RemoveSliceAnywhere(SliceID id, bool update = true);  // must exist
  void Offset(GPoint offset);  // the list with its slices; those that follow a layer stay with it
  void Clear();
  void SetBounds(const GRect& bounds);
  void SetBaseName(const NanoTrellis::UnicodeString& name);
  void SetListID(SliceID id);  // updates nothing
  void SetAutoSliceMethod(EAutoSliceMethod method);

  // These update nothing, so that callers can change several slices at once.
  void ReplaceSliceAnywhere(const Slice& slice);
  void SetNestedList(SliceID owner, const SliceList& list);  // which must exist; this list's own ID replaces all

  void Update();                 // everything that is derived from the own slices
  void RefreshGroupsAndCells();  // when bounds are as before: automatic slices keep their IDs
  void RefreshCells();           // cells, numbers and base names, when bounds and groups are as before

  // Whether one is a copy of the other, and neither was edited since.
  bool SharesRecordWith(const SliceList& other) const { return record_.SharesBodyWith(other.record_); }
  // Numbers, cells and unknown keys don't count.
  bool IsEqual(const SliceList& other, bool ignore_automatic_ids) const;
  friend bool operator==(const SliceList& a, const SliceList& b) { return a.IsEqual(b, false); }

  int32_t GetRequiredVersion() const;  // of the slices data: 6 or 8
  ValueDictionary ToDescriptor(int32_t version) const;
  // Reads what ToDescriptor gave. A slice that can't be read is left out, the others stay.
  void ReadDescriptor(const ValueDictionary& descriptor, int depth = 0);  // `depth`: lists around this one

  // For the functions that keep lists up to date, and for readers: they change the record piece by piece and see to it
  // that it is sound again.
  SliceListRecord& WriteRecord() { return record_.Write(); }

 private:
  // A record that the search for unused IDs knows as long as it lives.
  struct LiveRecord : SliceListRecord {
    LiveRecord();
    LiveRecord(const LiveRecord& other);
    ~LiveRecord();
  };

  Slice* WriteSlice(SliceID id);  // wherever it is; null when it isn't there
  static void PromoteSlice(Slice& slice);

  SharedHandle<LiveRecord> record_;
};

}  // namespace Vireo
