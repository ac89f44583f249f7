#include "ui/output/saving/replace_files_dialog.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "framework/dialogs/modal_dialog_handler.h"
#include "framework/dialogs/pictures/picture_ids.h"
#include "framework/dialogs/popup_list.h"
#include "framework/widgets/custom_item.h"

namespace {

constexpr int32_t kListID = 100;
constexpr int32_t kRowHeight = 22;
constexpr int32_t kListFrame = 6;
constexpr int32_t kFewestRows = 3, kMostRows = 20;

class MarkedFileList : public Trellis::BaseKVXItem {
 public:
  MarkedFileList(KVXItemRef item, std::vector<ReplaceFileEntry>& entries) : BaseKVXItem(item), entries_(entries) {}

  void Init() override {
    SetAccessibleName("$$$/ReplaceFilesDialog/Title=Replace Files");
    const KVXItemList rows(*this);
    rows.SetRowHeight(kRowHeight);
    for (int32_t i = 0; i < int32_t(entries_.size()); ++i) {
      rows.Append(NativeToWString(entries_[i].path.GetName()), i);
      Mark(i, entries_[i].replace);
    }
    Activate();  // the arrow keys and Space choose
  }

 private:
  bool Track(const KVXTracker& tracker) override {
    const KVXEntryRef row = KVXItemList(*this).AtPoint(FromKVX(tracker.point));
    if (tracker.action == kKVXActionPress) {
      pressed_ = row ? std::optional(row.GetID()) : std::nullopt;  // else it is the scroll bar's
      if (pressed_) new_mark_ = !entries_[*pressed_].replace;
    }
    if (!pressed_) return false;
    if (row && tracker.action != kKVXActionRelease) {
      for (int32_t i = std::min(*pressed_, row.GetID()); i <= std::max(*pressed_, row.GetID()); ++i) {
        if (entries_[i].replace != new_mark_) Mark(i, new_mark_);
      }
    }
    return true;
  }

  void Mark(int32_t index, bool replace) {
    entries_[index].replace = replace;
    KVXItemList(*this).At(index).SetPictureID(replace ? PictureID::kBoxTicked : PictureID::kBoxEmpty);
  }

  std::vector<ReplaceFileEntry>& entries_;
  std::optional<int32_t> pressed_;
  bool new_mark_ = false;
};

// The buttons and the window's lower edge follow the list.
void FitToRows(KVXDialogRef dialog, size_t count) {
  const KVXItemRef list = dialog.Item(kListID);
  const auto rows = int32_t(std::clamp<size_t>(count, kFewestRows, kMostRows));
  const int32_t growth = rows * kRowHeight + kListFrame - list.GetBoundsRect().Height();
  list.ResizeBy(0, growth);
  for (const int32_t id : {dialog.GetDefaultItem(), dialog.GetCancelItem()}) dialog.Item(id).MoveBy(0, growth);
  GRect window = dialog.GetBoundsRect();
  window.bottom += growth;
  dialog.SetBoundsRect(window);
}

}  // namespace

bool DoReplaceFilesDialog(std::vector<ReplaceFileEntry>& entries) {
  StMultiButtonKVXDialogHandler handler("ReplaceFilesDialog.lom");
  FitToRows(handler.GetDialog(), entries.size());
  AdoptCustomItem<MarkedFileList>(handler.GetDialog().Item(kListID), entries);
  return handler.DoDialog() == msg_OK;
}

std::optional<std::vector<FilePath>> RunReplaceFilesDialog(const std::vector<FilePath>& existing) try {
  std::vector<ReplaceFileEntry> entries;
  for (const FilePath& path : existing) entries.push_back({true, path});
  if (!DoReplaceFilesDialog(entries)) return std::nullopt;
  std::vector<FilePath> to_keep;
  for (const ReplaceFileEntry& entry : entries) {
    if (!entry.replace) to_keep.push_back(entry.path);
  }
  return to_keep;
} catch (...) {
  UErrorDialog().ReportCurrentException();
  return std::nullopt;
}
