#pragma once

class CImage;
class LProgressScope;

// Tells photographs from graphics, so that a format can be chosen: in a photograph most neighbouring pixels differ a
// little, in a graphic they are alike or differ much.
class CPhotoAnalyzer {
 public:
  struct Result {
    bool is_photo = false;
    bool has_transparency = false;  // pixels that are fully transparent; where there are any, the search ends
  };

  static Result Analyze(const CImage& image, LProgressScope* progress = nullptr);
};
