#pragma once

#include "api/display_procedure.h"
#include "ui/panes/image_drawer.h"

class KVXImage;

// Has the editor draw the previews that are to look as on another screen. Making it asks the editor, once, whether it
// takes transparency and what its checkerboard looks like, which then is the plug-in's too.
class VDImageDrawer : public ImageDrawer {
 public:
  explicit VDImageDrawer(VDDisplayPixelsProc display_pixels);  // may be null

  bool CanDraw(ColorCompMethod method) const override;
  void Draw(KVXDrawer& drawer, const ImagePortion& portion, ColorCompMethod method) override;
  bool CanDrawMasked() const { return can_draw_masked_; }

 private:
  void DrawThroughHost(KVXDrawer& drawer, const ImagePortion& portion, ColorCompMethod method) const;
  bool ProbeHost() const;
  static void ReadCheckerboard(const KVXImage& image);

  const VDDisplayPixelsProc display_pixels_;
  const bool can_draw_masked_;
};
