#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/text/unicode_string.h"
#include "foundation/values/uuid.h"

namespace Tamarind {

class Channel;
class ColorSpace;
class ImageTileArray;
enum class ImageMode : int32_t;

// A small picture that fills and effects repeat over a layer; `pattern_paint.h` does that. Settings refer to a pattern
// by its identifier: one that has only an identifier and a name is empty, and stands for the pattern of the image's
// list.
//
// Copies cost nothing and don't see each other's changes. Several threads may read one pattern at a time.
class VDPattern {
 public:
  VDPattern();  // empty, RGB, with the nil identifier
  explicit VDPattern(const ColorSpace* space);

  const UUID& GetID() const { return id_; }
  void SetID(const UUID& id) { id_ = id; }
  const NanoTrellis::UnicodeString& GetName() const { return name_; }
  void SetName(const NanoTrellis::UnicodeString& name);  // a pattern without an identifier gets one

  // The mode of the pixels' colour space, except for multichannel patterns, whose pixels are grey.
  ImageMode GetImageMode() const { return mode_; }
  void SetImageMode(ImageMode mode) { mode_ = mode; }

  bool IsEmpty() const;
  const ImageTileArray& GetTile() const;
  // Takes their mode, too. Whatever has other pixels afterwards is another pattern, and gets an identifier of its own.
  void SetTile(const ImageTileArray& pixels);
  void SetPixels(const ImageTileArray& pixels);  // changes nothing else

  // The brightness, and the same over white where the pattern is transparent. Each is made once, when first asked for.
  const Channel& GetLuminanceChannel() const;
  const Channel& GetWhiteMatteChannel() const;

  // Whether both paint alike: by their identifiers, else by their pixels.
  bool IsEquivalent(const VDPattern& other) const;
  // The same identifier, name and mode, and both empty or neither; pixels aren't compared.
  friend bool operator==(const VDPattern& a, const VDPattern& b);

 private:
  struct Picture;

  void RequireID();

  ImageMode mode_;
  std::shared_ptr<const Picture> picture_;  // never null
  UUID id_;
  NanoTrellis::UnicodeString name_;
};

// The patterns of an image, each identifier once.
using VDPatternList = std::vector<VDPattern>;

const VDPattern* FindPattern(const VDPatternList& list, const UUID& id);  // null when there is none
bool AddPattern(VDPatternList& list, const VDPattern& pattern);           // false when it is empty or known

}  // namespace Tamarind
