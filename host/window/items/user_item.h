// The item that the plug-in draws and tracks itself. It keeps its last picture, from which Qt paints it, so that
// painting never calls the plug-in.
#pragma once

#include <QImage>
#include <memory>
#include <vector>

#include "host/window/drawer.h"
#include "host/window/items/item.h"

namespace window {

class UserItem : public Item {
 public:
  explicit UserItem(const ItemSeed& seed);

  bool DefaultTrack(const KVXTracker& tracker) override;
  void SetMagnification(double magnification) override;
  double magnification() const override { return magnification_; }
  void Invalidate(const QRect* part) override;
  void Update() override;
  bool IsTextCut() const override;
  void MeetNeighbours() override;

  // Once, before any is made: screen readers then hear more of these items than Qt tells of a bare widget.
  static void StartAccessibility();

  // Draws all items that wait for it. They do before Qt paints, or one's new picture would stand beside others' old
  // ones.
  static void DrawWaiting();

  // What its picture says, in the widget's coordinates.
  const std::vector<DrawnText>& GetDrawnTexts() const { return texts_; }

 private:
  class View;

  void Show() override { Invalidate(nullptr); }
  void Clicked(QPoint) override { NotifyUserChanged(); }

  bool PictureFits() const;
  void DrawSoon();
  void Draw();  // may destroy the item
  void ReplaceTexts(const QRect& drawn, const std::vector<DrawnText>& texts);

  std::shared_ptr<QImage> picture_;  // shared with a draw procedure that is running
  QRect invalid_;
  std::vector<DrawnText> texts_;
  double magnification_ = 1;
  bool draw_waits_ = false;
  bool drawing_ = false;
};

Item* MakeUserItem(const ItemSeed& seed);

}  // namespace window
