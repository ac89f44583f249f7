// Reads paths from PostScript text as drawing programs write it: a header of comments, then numbers and the short
// operators that take them. Whatever else the text holds is passed over.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "imaging/geometry/float_rect.h"

namespace LWPaths {

class DataSource {
 public:
  virtual ~DataSource() = default;
  virtual uint64_t GetLength() = 0;
  virtual void Read(std::span<char> destination, uint64_t offset) = 0;
};

// Is told what the text draws, in the text's own coordinates.
class Accumulator {
 public:
  virtual ~Accumulator() = default;
  virtual void EndPath(bool even_odd) = 0;
  virtual void MoveTo(double x, double y) = 0;
  virtual void LineTo(double x, double y) = 0;
  virtual void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3, bool smooth) = 0;
  virtual void CurveToV(double x2, double y2, double x3, double y3, bool smooth) = 0;  // no control point at its start
  virtual void CurveToY(double x1, double y1, double x3, double y3) = 0;               // none at its end
  virtual void ClosePath() = 0;
  virtual void Note(std::string_view text) = 0;
  virtual bool ShouldStop() = 0;  // asked before every line
};

using ErrorProcedure = void (*)(const char* message);  // must throw

struct Box {
  FloatRect rect;  // y grows upward, so the top is the larger
  bool is_from_crop_marks = false;
};

}  // namespace LWPaths

LWPaths::Box ReadLWPaths(LWPaths::DataSource& source, LWPaths::Accumulator& accumulator, LWPaths::ErrorProcedure fail);

// Whether a line of the header, or the first behind it, begins with the marker.
bool ProbePathFile(LWPaths::DataSource& source, std::string_view marker, LWPaths::ErrorProcedure fail);
