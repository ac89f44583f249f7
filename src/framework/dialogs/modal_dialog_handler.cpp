/*
 * Builds a window from a layout, runs it as a modal dialog and turns the way it ended into a
 * message. The handler listens to the window's items and remembers their last broadcast, which
 * DoDialog prefers to the item that ended the loop. The window may be destroyed by others at any
 * moment, so its life is watched and checked before use. If the position is kept, it is read from
 * the global properties after building and written back in the destructor.
 */
#include "framework/dialogs/modal_dialog_handler.h"

#include "foundation/byte_order.h"
#include "foundation/null_check.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/desktop.h"
#include "framework/dialogs/modal_state.h"

namespace {

constexpr size_t kPositionSize = 8;  // left and top, least significant byte first

// Further out there is no screen, and a window's far edges might not fit 32 bits.
constexpr GRect kSaneCorners{-(1 << 24), -(1 << 24), 1 << 24, 1 << 24};

}  // namespace

void StKVXDialogHandler::DeleteUnlessGone::operator()(LKVXWindow* window) const {
  if (!life.expired()) delete window;
}

StKVXDialogHandler::StKVXDialogHandler(std::string_view layout_name, bool keep_position) {
  // With a position to restore, the window isn't shown yet, so it can be moved before the user
  // sees it.
  std::unique_ptr<LKVXWindow> window = LKVXWindow::CreateFromLayout(layout_name, !keep_position);
  const DeleteUnlessGone deleter{window->WatchLife()};
  dialog_ = {window.release(), deleter};
  ListenToAllItems(*this, *dialog_);
  if (!keep_position) return;
  // The key takes the name up to its first dot: "Example.lom" gives "Position/Example". Without a
  // dot, find returns npos and the whole name is used.
  position_key_ = Atom("Position/" + std::string(layout_name.substr(0, layout_name.find('.'))));
  RestorePosition();
}

StKVXDialogHandler::~StKVXDialogHandler() {
  try {
    if (position_key_ && HasDialog()) StorePosition();
  } catch (...) {  // the dialog then comes up at its usual place
  }
  const StChangeListening deaf(*this, false);  // a field may commit its text as it goes
  // Reset by hand while `deaf` is still in scope; left to the member's own destruction, it would
  // happen after listening was restored.
  dialog_.reset();
}

MessageId StKVXDialogHandler::DoDialog() {
  const StModalState modal(false);
  // A second run must not answer with the message of the first.
  message_ = {};
  GetDialog().StartTimer();  // the periodicals need their turns even when no dialog below gives them any
  const int32_t ending_item = GetDialog().RunModal();
  // The dialog may have been destroyed during the loop, and then dialog_ must not be followed.
  if (!HasDialog()) return msg_Cancel;
  dialog_->StopTimer();
  if (ending_item == kKVXDialogClosed) return msg_Cancel;
  const LKVXItem* item = dialog_->FindItemObjectByID(ending_item);
  return message_ == MessageId() && item ? item->GetMessage() : message_;
}

void StKVXDialogHandler::ListenToMessage(MessageId message, void*) {
  // The notice of a broadcaster's end would otherwise replace the message that DoDialog is to
  // answer.
  if (message != kBroadcasterDeletedMessage) message_ = message;
}

LKVXWindow& StKVXDialogHandler::GetDialog() const { return *ThrowIfNull(HasDialog() ? dialog_.get() : nullptr); }
LKVXItem& StKVXDialogHandler::GetItem(int32_t id) const { return GetDialog().GetItemByID(id); }

void StKVXDialogHandler::RestorePosition() {
  if (GetGlobalProperties().GetDataSize(position_key_) < kPositionSize) return;
  const ByteArray stored = GetGlobalProperties().GetData(position_key_);
  const uint8_t* bytes = stored.GetBytes().data();
  // The cast back to a signed number restores corners left of or above the origin: 0xFFFFFFF6
  // becomes -10.
  const GPoint corner{int32_t(LoadLittle<uint32_t>(bytes)), int32_t(LoadLittle<uint32_t>(bytes + 4))};
  // The corner is checked first, so that moving the rectangle by it can't overflow.
  if (kSaneCorners.Contains(corner) && IsWithinReach(dialog_->GetLocalRect().MovedBy(corner), GetDesktopRegion())) {
    dialog_->MoveTo(corner);
  }
}

void StKVXDialogHandler::StorePosition() {
  const GPoint corner = dialog_->GetBoundsRect().Origin();
  std::vector<uint8_t> bytes(kPositionSize);
  StoreLittle(&bytes[0], uint32_t(corner.x));
  StoreLittle(&bytes[4], uint32_t(corner.y));
  GetGlobalProperties().SetData(position_key_, ByteArray(std::move(bytes)));
}

void StMultiButtonKVXDialogHandler::ListenToMessage(MessageId message, void* parameter) {
  // Sets message_ before the loop is ended, so DoDialog answers this message and doesn't look for
  // an item.
  StKVXDialogHandler::ListenToMessage(message, parameter);
  const bool ends_by_itself = message == msg_OK || message == msg_Cancel;
  if (!ends_by_itself && message != kBroadcasterDeletedMessage) GetDialog().EndModal(message.GetCode());
}

void ListenToAllItems(SListener& listener, KVXDialogRef dialog) {
  for (KVXItemRef each : dialog.GetItems()) {
    if (LKVXItem* item = LKVXItem::ItemFromRef(each)) item->AddListener(&listener);
  }
}

bool IsWithinReach(const GRect& window, const GRegion& desktop) {
  constexpr int32_t kGrip = 10;
  // The grip is a strip 10 high along the top edge, leaving out 10 at either end: a window from 0
  // to 300 needs some of 10 to 290 on the desktop.
  if (!desktop.Intersects(GRect{window.left + kGrip, window.top, window.right - kGrip, window.top + kGrip}))
    return false;
  const GRegion seen = desktop & window;
  int64_t area = 0;
  for (const GRect& part : seen.GetRects()) area += part.Area();
  // Adds up the visible pieces, which may lie on several screens. A window of 300 by 200 has an
  // area of 60000 and needs 6000 of it in sight.
  return area >= window.Area() / 10;
}
