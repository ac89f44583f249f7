// An animation as layered files hold it: which frames there are, with their timing and light, and how they form sets.
// How the layers look in them is in `frame_layer_records.h`, and is read first.
//
// Whatever a file says, every set afterwards names only frames that exist, and the current set and the document's own
// have at least one.
#pragma once

#include <functional>

#include "foundation/values/value.h"
#include "imaging/core/animation/frame_info.h"

class CImage;
class SReadStream;
class SWriteStream;

// A frame without its layers, as it differs from the reference.
ValueDictionary WriteFrameDescriptor(const CFrameInfo& frame, const CFrameInfo& reference = {});
CFrameInfo ReadFrameDescriptor(const ValueDictionary& descriptor, const CFrameInfo& reference = {});

// A set in the older layout.
void WriteFrameSet(SWriteStream& stream, const CFrameSet& frame_set);
CFrameSet ReadFrameSet(SReadStream& stream);

namespace Tamarind {

// Writing adds the patterns of all frames to the image's, and gives up layer states that still wait for other frames.
ValueDictionary WriteAnimationDescriptor(CImage& image);
// Replaces all frames, which take the pending layer states, and the sets that it names.
void ReadAnimationDescriptor(CImage& image, const ValueDictionary& descriptor);

// Takes the origin and the mask offset of each layer into its pixels, as a file will have them. Nothing looks different
// afterwards, in any frame or comp.
void NormalizeLayerOrigins(CImage& image);

// Rollovers travel with the frames, and belong to the caller. The reader's stream holds them and nothing else, but for
// up to three bytes of padding.
using CWriteRolloversProc = std::function<void(SWriteStream&)>;
using CReadRolloversProc = std::function<void(SReadStream&)>;

void WriteFrameInfoBlock(CImage& image, SWriteStream& stream, const CWriteRolloversProc& write_rollovers);

// A layer that came without settings for the frames, since a program that doesn't know them has added it, is shown in
// the other frames with `show_new_layers`; a background always is. After a failure the image has one frame.
void ReadFrameInfoBlock(CImage& image, SReadStream& stream, const CReadRolloversProc& read_rollovers,
                        bool show_new_layers);
// The layout before descriptors, which also holds the layers' settings.
void ReadOldFrameInfo(CImage& image, SReadStream& stream, const CReadRolloversProc& read_rollovers,
                      bool show_new_layers);

}  // namespace Tamarind
